/*
 * Collects the matrices of grass, trees and other objects by kind and level of detail, and draws
 * each batch as instances. On the worker thread, FillInstanceBatcher adds what is near enough and
 * in sight in the visible parts of a cell. On the main thread, RenderInstanceBatcher looks up new
 * kinds, draws and empties the batches. Both sides use layerBatchers_ and these methods take no
 * lock, so the caller must keep them from running at the same time.
 */
#include "scene/scenery/AssetInstanceBatcher.h"

#include "core/util/Random.h"
#include "engine/math/trig.h"
#include "engine/render/renderer.h"

#include <algorithm>

using engine::Mat4;
using engine::Vec3;

namespace {

constexpr int kMostBlades = 20;  // at one position

// Squared distances up to which an object is shown in each level of detail.
struct Reach {
  // An asset's own distances are squared here, the global ones are taken as squared already. An
  // LOD1Distance of 100 gives 10000; Grown is then 1 up to 6000, 0.5 at 8000 and 0 from 10000 on.
  float lod0, lod1;
  Reach(const AssetInfo& asset, AssetType type, const GameGlobalSetting& setting)
      : lod0(asset.OverrideGlobalLOD ? asset.LOD0Distance * asset.LOD0Distance : setting.LOD0Distance2[type]),
        lod1(asset.OverrideGlobalLOD ? asset.LOD1Distance * asset.LOD1Distance : setting.LOD1Distance2[type]) {}

  // Objects don't pop up: they grow from the ground to their full size while the camera approaches.
  static float Grown(float distance2, float end2) { return engine::Clamp01((end2 - distance2) / (0.4f * end2)); }
};

// A turn about the vertical axis with an equal scale, written column by column. Sine and cosine
// come from the table, which spares computing them for each blade.
Mat4 Upright(Vec3 position, float sin, float cos, float scale) {
  Mat4 m;
  m.m = {cos * scale, 0, -sin * scale, 0, 0,          scale,      0,          0,
         sin * scale, 0, cos * scale,  0, position.x, position.y, position.z, 1};
  return m;
}

// Scales along the axes of the world.
Mat4 Turned(const GameAssetLayerItems::Placement& place, float grown) {
  const Vec3 angles{float(place.angleX), float(place.angleY), float(place.angleZ)};
  Mat4 m = engine::Compose(place.position, engine::FromEuler(angles), engine::kOne);
  // Multiplying the rows applies the scale after the rotation; multiplying the columns would scale
  // along the object's own axes. scaleXY serves x and z, scaleZ the height.
  for (int column = 0; column < 3; ++column) {
    m(0, column) *= place.scaleXY * grown;
    m(1, column) *= place.scaleZ * grown;
    m(2, column) *= place.scaleXY * grown;
  }
  return m;
}

}  // namespace

AssetInstanceBatcher::AssetInstanceBatcher() {
  Rand random(12345);  // a fixed seed gives all players the same meadow
  for (Scatter& blade : random_) {
    const float angle = float(FRandom::RangedRandom(random, 0, 360));
    blade.sin = trig::SinDegrees(angle);
    blade.cos = trig::CosDegrees(angle);
  }
  // The order of the draws is part of the result: merging these loops would give other values for
  // the same seed.
  for (Scatter& blade : random_) blade.offset = FRandom::RangedRandom(random, -1.0f, 1.0f);
  for (Scatter& blade : random_) blade.scale = float(FRandom::RangedRandom(random, 0, 11)) * 0.1f;
}

// ---- AssetInstanceBatcher: worker thread

void AssetInstanceBatcher::FillInstanceBatcher(const Sight& sight, const HexagonTerrainCell& cell,
                                               const TerrainHeightMapIns& heightmap) {
  const GameGlobalSetting& setting = sight.setting;
  // In the order of the asset types, whose values are the indices.
  const std::array shown{setting.RenderVegetationGrass, setting.RenderVegetationTree, setting.RenderVegetationObject};
  for (const HexagonTerrainCell::SubChunk& part : cell.SubChunks) {
    if (!part.Visible) continue;
    for (const HexagonLayerInstances& instances : part.LayerInstances) {
      // Adds an entry for a kind that is met for the first time. It has no asset yet, so it is
      // skipped until the main thread has resolved it.
      LayerInstanceBatcher& layer = layerBatchers_[instances.CachedLayerItems->AssetGUID];
      const auto type = std::size_t(layer.type);
      if (!layer.asset || !shown[type] || cell.AssetViewLODs[type] == View_InVisible) continue;
      if (layer.type == Asset_Grass)
        FillGrassInstance(layer, sight, instances, heightmap);
      else
        FillInstances(layer, sight, instances);
    }
  }
}

void AssetInstanceBatcher::FillGrassInstance(LayerInstanceBatcher& layer, const Sight& sight,
                                             const HexagonLayerInstances& instances,
                                             const TerrainHeightMapIns& heightmap) const {
  const AssetInfo& asset = *layer.asset;
  const Reach reach(asset, layer.type, sight.setting);
  const engine::Vec2 sizes = asset.ScaleRangle;
  const float radius = asset.AssetMeshRadius() * (sizes.x + sizes.y) / 2;
  const float spread = std::min(1.5f, instances.DelatilHToTerrainW) + asset.GrassOffset;
  const GameAssetLayerItems& items = *instances.CachedLayerItems;
  // A GrassStep of 2 uses every third position. Negative values count as 0, so that the loop
  // always advances.
  const std::size_t step = std::size_t(std::max(asset.GrassStep, 0)) + 1;
  for (std::size_t i = 0; i < items.Index.size(); i += step) {
    const auto place = items.WPosition(i, *instances.CachedLayerCell);
    Vec3 at = place.position + heightmap.TerrainPosition;
    const float distance2 = sight.camera.DistanceFromCamera2WithoutY(at);
    const EViewLOD level = CameraHelper::GetAssetViewLOD(distance2, reach.lod0, reach.lod1);
    if (level == View_InVisible || !layer.batches[std::size_t(level)].mesh) continue;
    const int count = std::min(kMostBlades, int(asset.GrassResolution * float(place.res)));
    // One test for all blades of the position. As they wander away from it, the sphere grows by
    // the spread and by 0.25 for each blade, which is 5 for 20 blades.
    if (!sight.camera.IsSphereInteract(at + Vec3{0, radius, 0}, radius + spread + float(count) * 0.25f, 3)) continue;

    // Each blade is placed next to the previous one. The later ones are visible only closer to the camera.
    for (int blade = 0; blade < count; ++blade) {
      // With 10 blades and a reach of 10000, the first blade is visible up to 10000, and the sixth
      // up to 6000.
      const float grown = Reach::Grown(distance2, reach.lod1 * (1 - 0.8f * float(blade) / float(count)));
      // The reach shrinks from blade to blade, so the following ones would have no size either.
      if (grown == 0) break;
      // Adding i makes neighbouring positions start at different entries. For t = 0 the index used
      // for z is MAX_RANDOM_NUMBER itself, so random_ must have an entry there, too.
      const std::size_t t = (std::size_t(blade) + i) % MAX_RANDOM_NUMBER;
      const Scatter& look = random_[t];
      at.x += look.offset * spread;
      at.z += random_[MAX_RANDOM_NUMBER - t].offset * spread;
      // Sampled again for each blade, since it has moved sideways from the previous one.
      at.y = heightmap.SampleHeight(at.x, 0, at.z) + heightmap.TerrainPosition.y;
      layer.batches[std::size_t(level)].matrices.push_back(
          Upright(at, look.sin, look.cos, engine::Lerp(sizes.x, sizes.y, look.scale) * grown));
    }
  }
}

void AssetInstanceBatcher::FillInstances(LayerInstanceBatcher& layer, const Sight& sight,
                                         const HexagonLayerInstances& instances) {
  const Reach reach(*layer.asset, layer.type, sight.setting);
  const bool tree = layer.type == Asset_Tree;
  const float radius = 1.5f * layer.asset->AssetMeshRadius();
  const GameAssetLayerItems& items = *instances.CachedLayerItems;
  for (std::size_t i = 0; i < items.Index.size(); ++i) {
    const auto place = items.WPosition(i, *instances.CachedLayerCell);
    const float distance2 = sight.camera.DistanceFromCamera2WithoutY(place.position);
    const EViewLOD level = CameraHelper::GetAssetViewLOD(distance2, reach.lod0, reach.lod1);
    if (level == View_InVisible || !layer.batches[std::size_t(level)].mesh) continue;
    // With a mesh radius of 2 and a scale of 1, the radius is 3, and a tree's sphere is centred
    // 0.6 above its position.
    const Vec3 middle = place.position + Vec3{0, tree ? radius * place.scaleXY * 0.2f : 0, 0};
    if (!sight.camera.IsSphereInteract(middle, radius * place.scaleXY, 3)) continue;
    layer.batches[std::size_t(level)].matrices.push_back(Turned(place, Reach::Grown(distance2, reach.lod1)));
  }
}

// ---- AssetInstanceBatcher: main thread

void AssetInstanceBatcher::RenderInstanceBatcher() {
  // Kinds that are resolved here still have empty batches; they appear after the next fill.
  FindNewKinds();
  for (const auto& [guid, layer] : layerBatchers_)
    for (const auto& [mesh, material, matrices] : layer.batches)
      engine::DrawInstances(mesh, 0, material, matrices, layer.asset ? layer.asset->Layer : 0);
  // Filling only appends, so without this the old matrices would be drawn again and pile up.
  Clear();
}

bool AssetInstanceBatcher::FindNewKinds() {
  bool found = false;
  for (auto& [guid, layer] : layerBatchers_) {
    if (layer.asset) continue;
    // A kind that can't be resolved stays without an asset and is tried again at the next call.
    layer.Resolve(guid);
    found |= bool(layer.asset);
  }
  return found;
}

void AssetInstanceBatcher::Clear() {
  for (auto& [guid, layer] : layerBatchers_)
    for (auto& batch : layer.batches) batch.matrices.clear();  // keeps its memory
}

void AssetInstanceBatcher::LayerInstanceBatcher::Resolve(std::int32_t AssetGUID) {
  const auto [info, set] = GameAssetResources::GetGameAssetInfo(AssetGUID);
  // Types outside the range are refused, because the type later serves as an index.
  if (!info || !info->AssetMaterial || set->Type < Asset_Grass || set->Type >= Asset_MAX) return;
  asset = *info;
  type = set->Type;
  // Drawn before the ground, which they hide.
  using namespace GameShaderRenderQueue;
  // Each type starts two numbers after the previous one, and the level is added below: type 1 at
  // level 1 gets the base plus 3.
  const int queue = (type == Asset_Grass ? RQ_Terrain_Grass : RQ_Terrain_Tree) + 2 * int(type);
  for (std::size_t level = 0; level < batches.size(); ++level) {
    // Each level needs its own copy of the material, since the queue differs. The mesh may be
    // null; the fill methods skip such a level.
    batches[level] = {level == 1 ? info->AssetLOD1 : info->AssetLOD, info->AssetMaterial->Copy(), {}};
    batches[level].material->queue = queue + int(level);
  }
}
