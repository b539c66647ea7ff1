/*
 * Divides the terrain under its node into cells, hangs the map's scenery on them and finds the
 * cells in sight. Enabling builds heights, cells, octree and scenery in that order and only then
 * registers with the manager; disabling goes the other way. The octree holds pointers into
 * `Cells`, so that vector must not grow or shrink while the tree exists.
 */
#include "scene/terrain/HexagonTerrain.h"

#include "scene/GameActor.h"
#include "scene/scenery/AssetInstanceManager.h"

using engine::Vec3;

void HexagonTerrain::OnEnable() {
  const auto terrain = Node().Get<engine::Terrain>();
  if (!terrain || !terrain->Data()) return;
  Node().SetLayer(GameActor::LAYER_TERRAIN);
  InitHexagonTerrain(*terrain);
  // Registered last, when the cells are complete. Without a terrain this isn't reached, and
  // OnDisable finds no manager to leave.
  manager_ = &AssetInstanceManager::Manager(*Node().Scene());
  manager_->RegistHexagonTerrain(*this);
}

void HexagonTerrain::OnDisable() {
  if (manager_) manager_->UnregistHexagonTerrain(*this);
  hexagonCellOctree_.reset();
  Cells.clear();
}

void HexagonTerrain::InitHexagonTerrain(const engine::Terrain& terrain) {
  HeightMapData.SetupHeightmapHelper(terrain);
  for (HexagonCellInfo& info : HexagonTerrainHelper::GenerateHexagonTerrainCells(
           *terrain.Data(), Node().Position(), chunkBounds_, TerrainSizeEx, TerrainSizeExOffset))
    Cells.emplace_back(std::move(info));
  // The side is read from the first cell, so there must be one.
  if (Cells.empty()) return;

  const float side = 2 * Cells.front().CellInfo.HexagonInnerRadius;
  hexagonCellOctree_.emplace(chunkBounds_.Size().x * 1.25f, chunkBounds_.Center() - Vec3{0, side, 0}, 2 * side, 1.0f);
  for (HexagonTerrainCell& cell : Cells) hexagonCellOctree_->Add(&cell, cell.CellInfo.Bound);
  // Half a side is added at each edge in x and z, since a cell's middle may lie right on the
  // border. Otherwise GetVisibleCells could reject the whole ground while an outer cell is in
  // view.
  const Vec3 rim{side / 2, 0, side / 2};  // cells at the edge extend beyond it
  chunkBounds_ = {chunkBounds_.min - rim, chunkBounds_.max + rim};

  if (!GrassDatas) engine::LogError("没有草的数据");
  if (!TreeDatas) engine::LogError("没有树的数据");
  for (const auto& datas : {GrassDatas, TreeDatas, ObjDatas}) AttachScenery(datas);
}

// The cells keep pointers into `datas`, so the component's shared pointers must hold it for as
// long as the cells live. A layer without a cell is logged and skipped.
void HexagonTerrain::AttachScenery(const std::shared_ptr<const GameAssetInstances>& datas) {
  if (!datas) return;
  for (const GameAssetLayerCell& layer : datas->AssetChunks)
    if (HexagonTerrainCell* cell = GetHexagonCell(layer.ChunkID))
      cell->AddGameAssetLayerItems(layer, datas->DelatilHToTerrainW);
    else
      engine::LogError("Layer Instance Cell [{0}] NOT Exsit.", layer.ChunkID);
}

HexagonTerrainCell* HexagonTerrain::GetHexagonCell(std::string_view ChunkID) {
  const auto found =
      std::ranges::find_if(Cells, [ChunkID](const HexagonTerrainCell& cell) { return cell.CellInfo.ID == ChunkID; });
  return found == Cells.end() ? nullptr : &*found;
}

void HexagonTerrain::GetVisibleCells(const CameraHelper& sight, std::vector<HexagonTerrainCell*>& VisibleCells) {
  if (!hexagonCellOctree_ || !sight.IsAABBInteract(chunkBounds_)) return;
  // A member serves as scratch space, so two threads must not call this at once.
  seen_.clear();
  hexagonCellOctree_->GetWithinFrustum(VisibleCells, seen_, sight);
}
