#pragma once

#include "scene/camera/CameraHelper.h"
#include "scene/scenery/GameGlobalSetting.h"
#include "scene/terrain/HexagonGrid.h"

// All copies of one small object in a quarter of a cell.
struct HexagonLayerInstances {
  const GameAssetLayerCell* CachedLayerCell;
  const GameAssetLayerItems* CachedLayerItems;
  float DelatilHToTerrainW;  // how far its blades scatter, metres
};

// A square of ground with its small scenery. The thread that selects visible scenery works on the cells.
class HexagonTerrainCell {
public:
  explicit HexagonTerrainCell(HexagonCellInfo Info);

  HexagonCellInfo CellInfo;
  struct SubChunk {  // a quarter
    engine::Bounds bounds;
    bool Visible = false;
    std::vector<HexagonLayerInstances> LayerInstances;
  };
  std::array<SubChunk, 4> SubChunks;  // at low x and z, high x, high z, high x and z
  void AddGameAssetLayerItems(const GameAssetLayerCell& LayerCell, float DelatilHToTerrainW);

  // How it looked last time it came near the picture.
  using ViewLODs = std::array<EViewLOD, 3>;  // by AssetType
  ViewLODs AssetViewLODs{View_InVisible, View_InVisible, View_InVisible};
  float DistanceFromCamera = 0;  // of its middle, squared

  // Each kind is shown as the nearest corner asks. False when nothing is.
  bool UpdateVisibleHexagonCellLOD(const CameraHelper& sight, const GameGlobalSetting& setting);
};
