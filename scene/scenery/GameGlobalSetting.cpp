/*
 * Copies the draw distances of the map's resources into shared settings together with their
 * squares, which can be compared with squared distances without a root; x, y and z become grass,
 * tree and object.
 */
#include "scene/scenery/GameGlobalSetting.h"

#include "engine/log.h"

void GameGlobalSetting::UpdateGlobalParameters() {
  const auto resources = GameAssetResources::Manager();
  if (!resources) return engine::LogError("UpdateGlobalParameters AssetRes == null");
  const engine::Vec4 near = resources->LOD0DistanceParameters, far = resources->LOD1DistanceParameters;
  const auto square = [](float f) { return f * f; };
  GlobalViewDistance = resources->GlobalViewDistance;
  GlobalViewDistance2 = square(GlobalViewDistance);
  LOD0Distance2 = {square(near.x), square(near.y), square(near.z)};
  LOD1Distance2 = {square(far.x), square(far.y), square(far.z)};
}
