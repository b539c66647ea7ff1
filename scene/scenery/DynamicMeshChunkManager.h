#pragma once

#include "core/setting/GameQuality.h"
#include "engine/component.h"
#include "engine/math/types.h"

#include <array>
#include <vector>

class StaticDynamicMeshHolder;

namespace engine {
struct Scene;
}

// Switches the scenery's levels of detail. It lies in a grid over the map, so that what is out of sight costs nothing.
class DynamicMeshChunkManager : public engine::Component {
public:
  // Of the scene; made for it when it is first asked for.
  static DynamicMeshChunkManager& Manager(engine::Scene& scene);
  static void EnableDynamicMeshManager(bool Enable);

  bool AddDynamicMesh(StaticDynamicMeshHolder& DynamicMesh);  // false beside the grid
  void OnUpdate() override;

  struct Cell {
    engine::Bounds ChunkBounds;
    float Radius = 0;
    bool Contains(engine::Vec3 Pos) const;
    bool InRange(engine::Vec3 Pos, float distance) const;
  };
  struct DynamicSubChunk : Cell {
    std::vector<Ref<StaticDynamicMeshHolder>> DynamicMeshes;
    std::size_t Index = 0;  // 0 or 1: which half of them has its turn
    template <class F> void VisitHalf(F&& visit);
  };
  struct DynamicMeshChunk : Cell {
    std::array<DynamicSubChunk, 4> SubChunks;
  };
  std::vector<DynamicMeshChunk> Chunks;

private:
  void InitChunkManager();
  static float GetMaxDistance(EQuality Quality);
};
