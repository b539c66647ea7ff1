#pragma once

#include "core/state/RunDatas.h"
#include "scene/scenery/GameAssetResources.h"

// Which small scenery is drawn, and how far: metres, or their squares, by kind.
struct GameGlobalSetting : RunDatas<GameGlobalSetting> {
  bool RenderVegetationGrass = true, RenderVegetationTree = true, RenderVegetationObject = true;
  float GlobalViewDistance = 0, GlobalViewDistance2 = 0;
  struct ByKind {
    float grass = 0, tree = 0, object = 0;
    float operator[](AssetType kind) const { return kind == Asset_Grass ? grass : kind == Asset_Tree ? tree : object; }
    friend bool operator==(const ByKind&, const ByKind&) = default;
  };
  ByKind LOD0Distance2, LOD1Distance2;

  void UpdateGlobalParameters();  // from the map's resources; without any, all stays
};

// Orders in which the ground and what grows on it draw.
namespace GameShaderRenderQueue {
inline constexpr int RQ_Terrain_Tree = 1800, RQ_Terrain_Grass = 1900, RQ_Terrain_Before = 2090, RQ_Terrain = 2100,
                     RQ_Terrain_After = 2300;
}
