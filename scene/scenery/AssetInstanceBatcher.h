#pragma once

#include "scene/terrain/HeightMap.h"
#include "scene/terrain/HexagonTerrainCell.h"

#include <map>
#include <optional>

// Converts the stored places of small scenery to the matrices of one frame, by object and level of detail, and draws
// them. One thread fills it while another one draws a different batch; they never access the same one.
class AssetInstanceBatcher {
public:
  AssetInstanceBatcher();

  // What the filling thread goes by.
  struct Sight {
    CameraHelper camera;
    GameGlobalSetting setting;
  };
  void FillInstanceBatcher(const Sight& sight, const HexagonTerrainCell& cell, const TerrainHeightMapIns& heightmap);

  // On the main thread: adds all to this frame's pictures and restarts.
  void RenderInstanceBatcher();
  // New kinds of objects are left out until the main thread has loaded them. True: there are some.
  bool FindNewKinds();
  void Clear();

private:
  static constexpr std::size_t MAX_RANDOM_NUMBER = 200;
  struct Scatter {  // of one blade
    float sin, cos, offset, scale;
  };
  std::array<Scatter, MAX_RANDOM_NUMBER + 1> random_;

  struct LayerInstanceBatcher {      // of one object
    std::optional<AssetInfo> asset;  // known from its first drawing on; until then nothing is filled
    AssetType type = Asset_MAX;
    struct Batch {
      std::shared_ptr<const engine::Mesh> mesh;
      std::shared_ptr<engine::Material> material;
      std::vector<engine::Mat4> matrices;
    };
    std::array<Batch, 2> batches;  // View_LOD0, View_LOD1
    void Resolve(std::int32_t AssetGUID);
  };
  void FillGrassInstance(LayerInstanceBatcher& layer, const Sight& sight, const HexagonLayerInstances& instances,
                         const TerrainHeightMapIns& heightmap) const;
  static void FillInstances(LayerInstanceBatcher& layer, const Sight& sight, const HexagonLayerInstances& instances);

  std::map<std::int32_t, LayerInstanceBatcher> layerBatchers_;  // by AssetGUID
};
