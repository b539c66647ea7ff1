/*
 * Sorts scenery by position into a grid of chunks with four parts each, and tests it from coarse
 * to fine in each frame: first the chunk against the view and distance, then its parts, then
 * single objects. The grid is built once, when the manager is created, and objects are added to it
 * afterwards. A visited part updates only half of its objects per frame, so its two halves take
 * turns.
 */
#include "scene/scenery/DynamicMeshChunkManager.h"

#include "core/Services.h"
#include "core/util/Geometry.h"
#include "engine/engine.h"
#include "engine/render/camera.h"
#include "engine/terrain.h"
#include "scene/EnvorimentSetter.h"
#include "scene/GameActor.h"
#include "scene/camera/CameraView.h"
#include "scene/scenery/StaticDynamicMeshHolder.h"

#include <algorithm>
#include <cmath>

using engine::Vec3;
using Self = DynamicMeshChunkManager;

namespace {

struct Current : RunDatas<Current> {
  Ref<DynamicMeshChunkManager> manager;
};

// The radius is half of the longer side: a cell of 300 by 200 gets a radius of 150 and a box 200
// high, which grows as objects are added.
Self::Cell CellAt(Vec3 center, float width, float depth) {
  const Vec3 half = Vec3{width, std::min(width, depth), depth} * 0.5f;
  return {{center - half, center + half}, std::max(width, depth) / 2};
}

}  // namespace

Self& Self::Manager(engine::Scene& scene) {
  Ref<Self>& manager = Current::Ins().manager;
  if (!manager) {
    engine::Node* node = engine::Node::New("_DynamicMeshManager_").get();
    engine::Engine::Current().MoveToScene({&node, 1}, scene);  // the active scene may still be the loading scene
    manager = node->Add<Self>();
    manager->InitChunkManager();
  }
  return *manager;
}

void Self::EnableDynamicMeshManager(bool Enable) {
  const auto& manager = Current::Ins().manager;
  if (!manager) return;
  manager->Node().SetActive(Enable);
  if (Enable) return;  // the next frames show them again
  // A disabled manager no longer updates, so the meshes must be hidden here.
  for (const DynamicMeshChunk& chunk : manager->Chunks)
    for (const DynamicSubChunk& part : chunk.SubChunks)
      for (const Ref<StaticDynamicMeshHolder>& mesh : part.DynamicMeshes)
        if (mesh) mesh->SetInvisible();
}

// ---- DynamicMeshChunkManager: the grid

void Self::InitChunkManager() {
  const auto terrain = engine::Terrain::Active();
  if (!terrain) return;
  if (!terrain->Data()) return Services::Ins().Toast("Terrain has no valid TerrainData!");
  const Vec3 size = terrain->Data()->size;
  // Cells are a sixth of the map's width but at least 200. For a map of 3000 by 3000 the target is
  // 500; 3000 / 500 + 0.5 is cut to 6, and one more makes 7 columns of about 429. The extra one
  // keeps cells smaller than the target.
  const float cell = float(std::max(200, int(size.x) / 6));
  const int rows = int(size.z / cell + 0.5f) + 1, columns = int(size.x / cell + 0.5f) + 1;
  const float width = size.x / float(columns), depth = size.z / float(rows);
  const Vec3 corner = GameUtil::Flat(terrain->Node().Position()) + Vec3{0, 0, size.z};  // least x, most z
  for (int row = 0; row < rows; ++row)
    for (int column = 0; column < columns; ++column) {
      const Vec3 center = corner + Vec3{width * (float(column) + 0.5f), 0, -depth * (float(row) + 0.5f)};
      DynamicMeshChunk& chunk = Chunks.emplace_back(DynamicMeshChunk{CellAt(center, width, depth), {}});
      for (int i = 0; i < 4; ++i) {
        // Parts 0 and 1 are the left and right ones at greater z, 2 and 3 those at lesser z.
        const Vec3 aside{i % 2 ? width / 4 : -width / 4, 0, i / 2 ? -depth / 4 : depth / 4};
        static_cast<Cell&>(chunk.SubChunks[std::size_t(i)]) = CellAt(center + aside, width / 2, depth / 2);
      }
    }
}

bool Self::Cell::Contains(Vec3 Pos) const {
  // Height is ignored, and borders count as inside. Neighbours share a border, so an object on it
  // goes to the first cell found.
  const engine::Bounds& box = ChunkBounds;
  return Pos.x >= box.min.x && Pos.x <= box.max.x && Pos.z >= box.min.z && Pos.z <= box.max.z;
}

bool Self::Cell::InRange(Vec3 Pos, float distance) const {
  return GameUtil::DistanceWithoutY(ChunkBounds.Center(), Pos) <= Radius + distance;
}

bool Self::AddDynamicMesh(StaticDynamicMeshHolder& DynamicMesh) {
  const Vec3 at = DynamicMesh.Node().Position();
  const auto holds = [at](const Cell& cell) { return cell.Contains(at); };
  const auto chunk = std::ranges::find_if(Chunks, holds);
  if (chunk == Chunks.end()) return false;
  const auto part = std::ranges::find_if(chunk->SubChunks, holds);
  if (part == chunk->SubChunks.end()) return false;
  part->DynamicMeshes.push_back(&DynamicMesh);
  // Cells must be high enough for objects on hills.
  const engine::Bounds tall{{at.x, at.y - 5, at.z}, {at.x, at.y + 20, at.z}};
  // An object at height 300 stretches the boxes to 320, so the view test doesn't drop them. The
  // column has no width, so outline and centre on the ground stay as they were.
  part->ChunkBounds.Add(tall);
  chunk->ChunkBounds.Add(tall);
  return true;
}

// ---- DynamicMeshChunkManager: each frame

float Self::GetMaxDistance(EQuality Quality) {
  const bool far = EnvorimentSetter::IsViewMagnify() && Quality != EQuality_Low;
  const float half = EnvorimentSetter::GetMapSize() / 2;
  const float most = StaticDynamicMeshHolder::GetLODDistance(Quality, std::max(far ? 500.0f : 400.0f, half));
  if (Quality != EQuality_High || !CameraView::Ins().bTopview) return most;
  // In top view at high quality the distance grows by 60 percent, up to half the map: 500 becomes
  // 800 if half the map is 1000.
  return std::min(most + std::floor(0.6f * most), half);
}

template <class F> void Self::DynamicSubChunk::VisitHalf(F&& visit) {
  // With five objects, one visit takes 0, 2 and 4, the next 1 and 3. Destroyed objects stay in the
  // list as null and are skipped.
  for (std::size_t i = Index; i < DynamicMeshes.size(); i += 2)
    if (StaticDynamicMeshHolder* mesh = DynamicMeshes[i].get()) visit(*mesh);
  Index = 1 - Index;
}

void Self::OnUpdate() {
  // The time is doubled because an object has its turn only in every second visit of its part.
  const float distance = GetMaxDistance(GameSetting::Quality()), time = 2 * engine::Time().delta;
  const Vec3 center = CameraView::Ins().CameraTargetPosition;
  const engine::Frustum sight = GameActor::GetCachedCamera()->Frustum();
  // Objects out of sight keep their level of detail; those that are too far away are hidden.
  for (DynamicMeshChunk& chunk : Chunks) {
    if (!sight.Sees(chunk.ChunkBounds)) continue;
    const bool near = chunk.InRange(center, distance);
    for (DynamicSubChunk& part : chunk.SubChunks) {
      // Parts of a chunk that is too far away skip this test, so they are hidden even when they
      // are out of view themselves.
      if (near && !sight.Sees(part.ChunkBounds)) continue;
      if (near && part.InRange(center, distance))
        part.VisitHalf([&](StaticDynamicMeshHolder& mesh) { mesh.UpdateDynamicHolder(distance, time); });
      else
        part.VisitHalf([](StaticDynamicMeshHolder& mesh) { mesh.SetInvisible(); });
    }
  }
}
