#pragma once

#include "engine/component.h"
#include "scene/terrain/BoundsOctree.h"
#include "scene/terrain/HeightMap.h"
#include "scene/terrain/HexagonTerrainCell.h"

#include <optional>

// A component of the ground's node that divides it into cells: they hold all grass and small objects of the map, and
// `AssetInstanceManager` shows those that the camera sees.
class HexagonTerrain : public engine::Component {
public:
  static constexpr std::string_view kName = "HexagonTerrain";
  std::shared_ptr<const GameAssetInstances> GrassDatas, TreeDatas, ObjDatas;
  engine::Vec3 TerrainSizeEx, TerrainSizeExOffset;  // see GenerateHexagonTerrainCells
  static void Describe(auto& v) {
    v("GrassDatas", &HexagonTerrain::GrassDatas);
    v("TreeDatas", &HexagonTerrain::TreeDatas);
    v("ObjDatas", &HexagonTerrain::ObjDatas);
    v("TerrainSizeEx", &HexagonTerrain::TerrainSizeEx);
    v("TerrainSizeExOffset", &HexagonTerrain::TerrainSizeExOffset);
  }

  std::vector<HexagonTerrainCell> Cells;
  TerrainHeightMapIns HeightMapData;
  HexagonTerrainCell* GetHexagonCell(std::string_view ChunkID);  // null when there is none
  bool ContantPoint(engine::Vec3 point) const { return chunkBounds_.Holds(point); }

  // On the thread that picks what is seen: the cells that the camera sees, in any order.
  void GetVisibleCells(const CameraHelper& sight, std::vector<HexagonTerrainCell*>& VisibleCells);

  void OnEnable() override;
  void OnDisable() override;

private:
  void InitHexagonTerrain(const engine::Terrain& terrain);
  void AttachScenery(const std::shared_ptr<const GameAssetInstances>& datas);

  Ref<class AssetInstanceManager> manager_;  // that shows it
  engine::Bounds chunkBounds_;
  std::optional<BoundsOctree<HexagonTerrainCell*>> hexagonCellOctree_;
  std::unordered_set<HexagonTerrainCell*> seen_;  // while cells are picked
};
