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

// Switches the scenery's levels of detail. The scenery is in a grid over the map, so that invisible parts cost nothing.
class DynamicMeshChunkManager : public engine::Component {
public:
  // The scene's; created on first use.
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
