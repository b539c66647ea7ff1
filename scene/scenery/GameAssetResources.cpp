/*
 * Loads the scenery description of the running map on first request, finds assets in it by hash,
 * and decodes the packed placements. The loaded resources are kept until ResetResource, whatever
 * scene is named meanwhile, so a change of map must call it.
 */
#include "scene/scenery/GameAssetResources.h"

#include "base/Format.h"
#include "core/state/RunDatas.h"
#include "core/util/AssetLoads.h"
#include "engine/log.h"
#include "scene/SceneSubsystem.h"

#include <algorithm>

namespace {

struct Resources : RunDatas<Resources> {
  std::shared_ptr<GameAssetResources> current;
  std::string missing;  // name of a scene without resources
};

}  // namespace

float AssetInfo::AssetMeshRadius() const {
  if (!AssetLOD) return 0;
  const engine::Vec3 half = AssetLOD->bounds.Extents();
  // Averages half the height and the greater horizontal half: extents of 0.5, 1 and 0.3 give (1 +
  // 0.5) / 2 = 0.75. Tiny meshes count as 0.2.
  return std::max(0.2f, (half.y + std::max(half.x, half.z)) / 2);
}

const AssetInfo* GameAssets::GetAssetByGUID(std::int32_t guid) const {
  // A linear search that hashes the id of each asset it passes; the first match wins.
  const auto found = std::ranges::find(Assets, guid, &AssetInfo::AssetGUID);
  return found == Assets.end() ? nullptr : &*found;
}

std::shared_ptr<GameAssetResources> GameAssetResources::Manager() {
  Resources& resources = Resources::Ins();
  const std::string& scene = SceneSubsystem::LoadSceneName();
  if (resources.current || scene.empty() || scene.find("Loading") != scene.npos || scene == resources.missing)
    return resources.current;
  const std::string path = Format("InsAssetRes/GameAssetRes_{0}", scene);
  resources.current = AssetLoads::Load<GameAssetResources>(path);
  if (!resources.current) {
    // Remembering the name keeps later calls from trying to load, and logging the error, again.
    resources.missing = scene;
    engine::LogError("GameAssetReource not Found : {0}", path);
  }
  return resources.current;
}

void GameAssetResources::ResetResource() { Resources::Ins() = {}; }

GameAssetResources::Found GameAssetResources::GetGameAssetInfo(std::int32_t guid) {
  // The result points into the set without owning it, so it must not outlive the resources.
  if (const auto resources = Manager())
    for (const auto& set : resources->mGameAssets)
      if (const AssetInfo* asset = set ? set->GetAssetByGUID(guid) : nullptr) return {asset, set.get()};
  return {};
}

GameAssetLayerItems::Placement GameAssetLayerItems::WPosition(std::size_t i, const GameAssetLayerCell& cell) const {
  // An entry of 123 means place 12 and, from its last digit 3, 6 blades.
  const std::size_t place = std::size_t(Index[i] / 10);
  const auto stored = [place](const std::vector<std::int16_t>& list) {  // damaged files may contain invalid indices
    return place < list.size() ? float(list[place]) : 0;
  };
  // A stored 16383 is 1000 m. Scales are hundredths instead, so 150 is 1.5.
  const auto length = [&](const std::vector<std::int16_t>& list) { return stored(list) * (1 / P_FACTOR); };
  return {.position = {length(cell.Xs), length(cell.Ys), length(cell.Zs)},
          .scaleXY = stored(cell.SXY) / 100,
          .scaleZ = stored(cell.SZ) / 100,
          .angleX = int(length(cell.RX)),
          .angleY = int(length(cell.RY)),
          .angleZ = int(length(cell.RZ)),
          .res = Index[i] % 10 * 2};
}
