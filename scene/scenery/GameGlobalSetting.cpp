#include "scene/scenery/GameGlobalSetting.h"

#include "engine/log.h"

void GameGlobalSetting::UpdateGlobalParameters() {
  const auto resources = GameAssetResources::Manager();
  if (!resources) return engine::LogError("UpdateGlobalParameters AssetRes == null");
  const float more = resources->AdditionViewDistance;
  const engine::Vec4 near = resources->LOD0DistanceParameters, far = resources->LOD1DistanceParameters;
  const auto square = [](float f) { return f * f; };
  GlobalViewDistance = resources->GlobalViewDistance + more;
  GlobalViewDistance2 = square(GlobalViewDistance);
  LOD0Distance = {near.x, near.y, near.z};
  LOD1Distance = {far.x, far.y + more, far.z};
  // For trees, the additional distance counts twice.
  LOD0Distance2 = {square(near.x), square(near.y), square(near.z)};
  LOD1Distance2 = {square(far.x), square(far.y + 2 * more), square(far.z)};
}
