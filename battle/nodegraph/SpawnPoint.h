#pragma once

#include "engine/component.h"
#include "engine/math/types.h"

#include <string>

// A named place of a map, for computer-controlled vehicles.
class SpawnPoint : public engine::Component {
public:
  static constexpr std::string_view kName = "SpawnPoint";
  enum class SpawnType : std::int32_t { OnlyCenterPoint, RandomPosInRange, Count };

  std::string SpawnPointName = "SpawnPointDefault";
  float SpawnRange = 10;  // metres
  SpawnType SpawnMethod = SpawnType::RandomPosInRange;
  engine::Color mC{0, 0, 1, 0.5f};  // of its mark in map editors
  bool bAs3D = false;               // also above and below
  engine::Vec3 Dir;
  static void Describe(auto& v) {
    v("SpawnPointName", &SpawnPoint::SpawnPointName);
    v("SpawnRange", &SpawnPoint::SpawnRange);
    v("SpawnMethod", &SpawnPoint::SpawnMethod);
    v("mC", &SpawnPoint::mC);
    v("bAs3D", &SpawnPoint::bAs3D);
    v("Dir", &SpawnPoint::Dir);
  }

  engine::Vec3 GetSpawnPos() const;
  static engine::Vec3 GetRandomPos(engine::Vec3 center, float range, bool bAs3D);

  void OnEnable() override;
  void OnDisable() override;

  // ---- Nothing in the game calls what follows.
  void SetSpawnMethod(int m);  // an unknown one: somewhere in range
};

// The points of the running scene. Capitals and blanks around a name don't count; of equal names the first one does.
namespace SpawnPointManager {
Ref<SpawnPoint> GetSpawnPointByName(std::string_view SpName, bool bWarning);
}
