/*
 * Finds the ground under a world position from two sources: a downward ray against collider layers
 * and the height of the active terrain. SetSceneColliders stores which optional colliders the
 * scene has, and the functions that build a layer mask read those flags before they call CastDown.
 * Where the terrain is higher than the surface hit, it wins; without an active terrain the ray
 * decides alone.
 */
#include "core/state/RunDatas.h"
#include "core/util/Geometry.h"
#include "engine/physics/query.h"
#include "engine/terrain.h"
#include "scene/GameActor.h"

using engine::Vec3;

namespace {

struct SceneColliders : RunDatas<SceneColliders> {
  bool bridge = false, jump = false;
};

// Finds the surface below a point. The ray starts a little above it, since the point may be inside the deck of a
// bridge.
bool CastDown(Vec3 point, engine::LayerMask mask, Vec3& pos, Vec3& normal) {
  engine::RayHit hit;
  // An empty mask skips the ray, and a miss leaves pos and normal as they were. With the start 5
  // above the point, a point at height 10 still finds a deck at 14, but not one at 16.
  if (mask == 0 || !engine::Raycast(point + Vec3{0, 5, 0}, -engine::kUp, 1000, mask, &hit)) return false;
  pos = hit.point;
  normal = hit.normal;
  return true;
}

// In the world; Terrain::Height is relative to the terrain's node.
float HeightOf(const engine::Terrain& terrain, Vec3 point) {
  return terrain.Height(point) + terrain.Node().Position().y;
}

}  // namespace

void GameActor::SetSceneColliders(bool HasBridge, bool HasJump) {
  SceneColliders::Ins().bridge = HasBridge;
  SceneColliders::Ins().jump = HasJump;
}

bool GameActor::SampleBunkerTerrain(Vec3 WorldPos, Vec3& Pos, Vec3& Normal, bool SampleBunker, bool SampleJump) {
  const SceneColliders& scene = SceneColliders::Ins();
  engine::LayerMask mask = 0;
  // Asking for bunkers brings in the bridge layer whatever the scene flag says; otherwise bridges
  // count only if the flag is set.
  if (SampleBunker)
    mask = engine::Layers(LAYER_BUNKER, LAYER_BRIDGE);
  else if (scene.bridge)
    mask = engine::Layers(LAYER_BRIDGE);
  if (SampleJump && scene.jump) mask |= engine::Layers(LAYER_JUMP);
  return CastDown(WorldPos, mask, Pos, Normal);
}

bool GameActor::SampleTerrainBunkerTerrain(Vec3 WorldPos, Vec3& Pos, Vec3& Normal) {
  const SceneColliders& scene = SceneColliders::Ins();
  engine::LayerMask mask = 0;
  if (scene.bridge) mask |= engine::Layers(LAYER_BRIDGE, LAYER_TERRAIN_BUNKER);
  if (scene.jump) mask |= engine::Layers(LAYER_JUMP);
  return CastDown(WorldPos, mask, Pos, Normal);
}

bool GameActor::SampleTerrainHeight(Vec3 WorldPos, float& Height, float Offset, bool SampleBunker, bool SampleJump) {
  Vec3 pos, normal;
  const bool hit = SampleBunkerTerrain(WorldPos, pos, normal, SampleBunker, SampleJump);
  if (hit) Height = pos.y + Offset;
  const auto terrain = engine::Terrain::Active();
  if (!terrain) return hit;
  const float ground = HeightOf(*terrain, WorldPos) + Offset;
  // Without a hit, Height still holds what the caller passed in, so it must not be compared. With
  // a hit at 12, terrain at 10 and an offset of 0.5, the result stays 12.5.
  if (!hit || ground > Height) Height = ground;
  return true;
}

bool GameActor::SampleTerrainBunkerHeight(Vec3 WorldPos, float& Height, float Offset) {
  Vec3 pos, normal;
  const bool hit = SampleTerrainBunkerTerrain(WorldPos, pos, normal);
  if (hit) Height = pos.y + Offset;
  const auto terrain = engine::Terrain::Active();
  if (!terrain) return hit;
  const float ground = HeightOf(*terrain, WorldPos) + Offset;
  if (ground > Height) Height = ground;
  return true;
}

bool GameActor::SmpleTerrainBunkerHeightRevise(Vec3 CurWorldPos, Vec3 DestWorldPos, float& ReviseHeight) {
  ReviseHeight = DestWorldPos.y;
  if (GameUtil::DistanceWithoutY(CurWorldPos, DestWorldPos) > 20 || CurWorldPos.y - ReviseHeight < 0.2f) return false;
  if (!engine::Linecast(CurWorldPos, DestWorldPos, engine::Layers(LAYER_BRIDGE, LAYER_JUMP))) return false;
  // The sample is taken at the destination but from the current height. With heights 8 and 1 the
  // ray begins at 13 and finds a deck at 7, which a ray from 6 would miss.
  return SampleTerrainBunkerHeight({DestWorldPos.x, CurWorldPos.y, DestWorldPos.z}, ReviseHeight, 0);
}

bool GameActor::SampleTerrainPosAndNormal(Vec3 WorldPos, Vec3& Pos, Vec3& Normal, bool SampleBunker) {
  const bool hit = SampleBunkerTerrain(WorldPos, Pos, Normal, SampleBunker, true);
  const auto terrain = engine::Terrain::Active();
  if (!terrain) return hit;
  const float ground = HeightOf(*terrain, WorldPos);
  if (hit && ground <= Pos.y) return true;
  // The terrain is higher or the ray missed, so height and normal switch to the terrain together.
  Pos = hit ? Vec3{Pos.x, ground, Pos.z} : Vec3{WorldPos.x, ground, WorldPos.z};
  Normal = terrain->Normal(WorldPos);
  return true;
}

bool GameActor::SampleTerrainNormal(Vec3 WorldPos, Vec3& Normal, bool SampleBunker) {
  Vec3 pos;
  return SampleTerrainPosAndNormal(WorldPos, pos, Normal, SampleBunker);
}
