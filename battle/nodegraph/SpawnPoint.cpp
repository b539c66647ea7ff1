/*
 * Keeps a list of the enabled spawn points and answers lookups by name from it. Points join the
 * list in OnEnable and leave it in OnDisable, so a lookup finds only those enabled at that moment.
 * Both the wanted and the stored names are normalised for the comparison. A point then yields its
 * own place or a random one within its range.
 */
#include "battle/nodegraph/SpawnPoint.h"

#include "base/Split.h"
#include "core/util/EffectRandom.h"
#include "core/util/Geometry.h"
#include "engine/log.h"
#include "engine/node.h"

#include <algorithm>
#include <cctype>
#include <vector>

using engine::Vec3;

namespace {

struct SpawnPoints : RunDatas<SpawnPoints> {
  std::vector<Ref<SpawnPoint>> all;  // all that are enabled, in the scene's order
};

std::string Normalised(std::string_view name) {
  std::string key(Trimmed(name));
  // The parameter is unsigned because std::tolower is undefined for negative values, which a plain
  // char can hold in non-ASCII names.
  std::ranges::transform(key, key.begin(), [](unsigned char c) { return char(std::tolower(c)); });
  return key;
}

Ref<SpawnPoint> Find(const std::string& key) {
  const auto& all = SpawnPoints::Ins().all;
  const auto found = std::ranges::find(all, key, [](const auto& point) { return Normalised(point->SpawnPointName); });
  return found == all.end() ? nullptr : *found;
}

}  // namespace

void SpawnPoint::OnEnable() {
  // The search must come before the point is added, or it would find itself.
  if (Find(Normalised(SpawnPointName)))
    engine::LogWarning("异常:SpawnPoint：《{0}》 出现了重复，请策划解决。", SpawnPointName);
  SpawnPoints::Ins().all.push_back(this);
}

void SpawnPoint::OnDisable() { std::erase(SpawnPoints::Ins().all, this); }

void SpawnPoint::SetSpawnMethod(int m) {
  SpawnMethod = m >= 0 && m <= int(SpawnType::Count) ? SpawnType(m) : SpawnType::RandomPosInRange;
}

Vec3 SpawnPoint::GetSpawnPos() const {
  switch (SpawnMethod) {
    case SpawnType::OnlyCenterPoint: return Node().Position();
    case SpawnType::RandomPosInRange: return GetRandomPos(Node().Position(), SpawnRange, bAs3D);
    default: return {};
  }
}

Vec3 SpawnPoint::GetRandomPos(Vec3 center, float range, bool bAs3D) {
  if (!bAs3D) {
    const float heading = EffectRandom::Between(0, 360), away = EffectRandom::Between(0, range);
    return center + GameUtil::GetAngleVector(heading) * away;
  }
  // Draws from a cube until the point lies in the unit ball: (0.9, 0.9, 0) has squared length 1.62
  // and is drawn again.
  Vec3 inBall;
  do {
    for (const int axis : {0, 1, 2}) inBall[axis] = EffectRandom::Between(-1, 1);
  } while (LengthSquared(inBall) > 1);
  return center + inBall * range;
}

Ref<SpawnPoint> SpawnPointManager::GetSpawnPointByName(std::string_view SpName, bool bWarning) {
  const std::string key = Normalised(SpName);
  const Ref<SpawnPoint> found = Find(key);
  if (!found && bWarning) engine::LogWarning("The map has no spawn point {0}", SpName);
  return found;
}
