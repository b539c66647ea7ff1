#pragma once

#include "base/Callback.h"
#include "core/util/Random.h"
#include "engine/component.h"
#include "engine/node.h"

#include <string>

namespace engine {
class AudioSource;
}

// An aircraft that crosses the battlefield once and drops bombs. Each client simulates its own, with the same random
// numbers for the same cast.
class Aircraft : public engine::Component {
public:
  void OnAwake() override;

protected:
  static Ref<engine::Node> Make(const char* model);  // empty when there is none
  void MoveTo(engine::Vec3 at, engine::Vec3 way);

private:
  Ref<engine::AudioSource> sound_;
};

// A big bomb that dives at its place and opens shortly before.
class ClusterBomb final : public Aircraft {
public:
  static constexpr std::string_view kName = "ClusterBomb";
  static constexpr const char* kModel = "Particles/models/jishuzhadan_01/jishuzhadan_01";
  using Opened = Callback<void(engine::Vec3 AirPos, engine::Vec3 AirDir)>;

  static void Spawn(engine::Vec3 VehiclePos, engine::Vec3 TargetPos, Opened opened);
  void OnUpdate() override;

private:
  engine::Vec3 targetPos_, airDir_;
  Opened onFireCallback_;
};

// A bomber in level flight: it drops row after row on its way to the place, then climbs away.
class AirBomb final : public Aircraft {
public:
  static constexpr std::string_view kName = "AirBomb";
  static constexpr const char* kModel = "Particles/models/jineng_hongzhaji";
  static constexpr int m_iDropBombCount = 4;
  using Dropped = Callback<void(engine::Vec3 AirPos, engine::Vec3 AirDir, int DropBombIndex)>;

  static void Spawn(engine::Vec3 VehiclePos, engine::Vec3 TargetPos, Rand& random, Dropped dropped);
  void OnUpdate() override;

private:
  engine::Vec3 targetPos_;          // above the place, at its height
  engine::Vec3 airDir_, airDir1_;   // its way; the one on which it leaves
  float angle_ = 0, oldAngle_ = 0;  // degrees that it turns away by, and banks now
  float timer_ = 10;                // s until it is out of sight
  int dropBombIndex_ = 0;
  Dropped onFireCallback_;
};
