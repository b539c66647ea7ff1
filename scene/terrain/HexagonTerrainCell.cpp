/*
 * Splits a cell into four quarters, collects the scenery of each and decides how detailed the cell
 * appears. Scenery is added while the ground is set up; afterwards UpdateVisibleHexagonCellLOD
 * refreshes levels, distance and the quarters' visibility for a given camera.
 */
#include "scene/terrain/HexagonTerrainCell.h"

using engine::Vec3;

HexagonTerrainCell::HexagonTerrainCell(HexagonCellInfo Info) : CellInfo(std::move(Info)) {
  const float half = CellInfo.HexagonInnerRadius / 2;
  for (std::size_t i = 0; i < 4; ++i) {
    // Bit 0 of the index picks the side in x, bit 1 that in z. With an inner radius of 20, quarter
    // 1 has its middle at +10, -10 and spans x 0 to 20 and z -20 to 0.
    const Vec3 middle = CellInfo.Posision + Vec3{i & 1 ? half : -half, 0, i & 2 ? half : -half};
    SubChunks[i].bounds = {middle - engine::kOne * half, middle + engine::kOne * half};
  }
}

void HexagonTerrainCell::AddGameAssetLayerItems(const GameAssetLayerCell& LayerCell, float DelatilHToTerrainW) {
  // Quarter i of the data goes to quarter i here, so both must count in the same order. Only
  // pointers are kept: the layer must outlive the cell.
  for (std::size_t i = 0; i < 4; ++i)
    for (const GameAssetLayerItems& items : *LayerCell.ChunkAssetItems()[i])
      SubChunks[i].LayerInstances.push_back({&LayerCell, &items, DelatilHToTerrainW});
}

bool HexagonTerrainCell::UpdateVisibleHexagonCellLOD(const CameraHelper& sight, const GameGlobalSetting& setting) {
  float nearest = std::numeric_limits<float>::max();
  for (const Vec3 corner : CellInfo.Corners) nearest = std::min(nearest, sight.DistanceFromCamera2WithoutY(corner));
  DistanceFromCamera = sight.DistanceFromCamera2WithoutY(CellInfo.Posision);
  const auto level = [&](AssetType kind) {
    return CameraHelper::GetAssetViewLOD(nearest, setting.LOD0Distance2[kind], setting.LOD1Distance2[kind]);
  };
  // The three names refer to the elements of AssetViewLODs, so the changes below are stored in the
  // cell.
  auto& [grass, tree, object] = AssetViewLODs = {level(Asset_Grass), level(Asset_Tree), level(Asset_Object)};

  // Trees are higher than their cell, so they may be visible even if the cell isn't.
  if (!sight.IsSphereInteract(CellInfo.Posision, 1.5f * CellInfo.HexagonInnerRadius, 4))
    grass = object = View_InVisible;
  if (CellInfo.Contains(sight.CameraPosition)) grass = View_LOD0;
  if (grass == View_InVisible && tree == View_InVisible && object == View_InVisible) return false;

  // Skipped when the cell is hidden, so the quarters' flags count only after a result of true.
  for (SubChunk& part : SubChunks)
    part.Visible = sight.IntersectAABBFrustum(part.bounds.Center(), part.bounds.Extents(), 4);
  return true;
}
