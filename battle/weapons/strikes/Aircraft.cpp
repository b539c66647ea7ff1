/*
 * Flies the aircraft of a strike. Spawn() clones a model, adds the component, sets its course and
 * callback and places it 200 metres short of the target. OnUpdate() then moves it every frame, and
 * the distance still ahead along its course decides when the callback runs. The aircraft knows
 * nothing of the bombs, which the callback creates, and destroys its own node in the end.
 */
#include "battle/weapons/strikes/Aircraft.h"

#include "battle/sound/SoundManager.h"
#include "battle/weapons/bullets/BulletManager.h"
#include "core/util/Geometry.h"
#include "core/util/Ground.h"
#include "engine/assets/node_file.h"
#include "engine/engine.h"
#include "resources/ResourceSubsystem.h"

#include <algorithm>

using engine::Vec3;

namespace {

constexpr float kFar = 200;  // metres from the target at which aircraft appear

// The caster's height, or a fixed height above the ground if that is too low.
float AirHeight(Vec3 target, float height, float least, float fallback) {
  // For the cluster bomb, a caster 5 metres above the target's ground is below the least height of
  // 9, so 30 is used; one at 12 metres keeps 12.
  const float ground = GameUtil::GetTerrainHeight(target, false);
  return height - ground < least ? ground + fallback : height;
}

}  // namespace

Ref<engine::Node> Aircraft::Make(const char* model) {
  constexpr float kScale = 5;
  const auto made = ResourceSubsystem::LoadResourceSync<engine::NodeTemplate>(model);
  // Without a model both Spawn() functions give up, and their callbacks are never called.
  if (!made) return {};
  const Ref<engine::Node> node = engine::Clone(*made->Root(), BulletManager::GetTransform());
  node->SetLocalScale(engine::kOne * kScale);
  return node;
}

void Aircraft::OnAwake() { sound_ = SoundManager::CreateAudioSource("aircraft", true, 1, &Node(), 40, 300); }

void Aircraft::MoveTo(Vec3 at, Vec3 way) {
  Node().SetPose(at, engine::LookRotation(way));
  SoundManager::PlaySound(sound_, 1, true);
}

// ---- ClusterBomb

void ClusterBomb::Spawn(Vec3 VehiclePos, Vec3 TargetPos, Opened opened) {
  constexpr float kDive = 80;  // metres; how far it dives
  const Ref<engine::Node> model = Make(kModel);
  if (!model) return;
  const Ref<ClusterBomb> bomb = model->Add<ClusterBomb>();
  const Vec3 from = TargetPos - GameUtil::Get2DDir(TargetPos - VehiclePos) * kFar;
  // With caster and target on level ground at height 0 it starts 110 metres up and about 228
  // metres away. At 65 metres per second it opens after about 2.6 s, which leaves the bombs about
  // 0.9 s of the strike's 3.5.
  const Vec3 start{from.x, AirHeight(TargetPos, VehiclePos.y, 9, 30) + kDive, from.z};
  bomb->targetPos_ = TargetPos;
  bomb->airDir_ = Normalize(TargetPos - start);
  bomb->onFireCallback_ = std::move(opened);
  bomb->MoveTo(start, bomb->airDir_);
}

void ClusterBomb::OnUpdate() {
  constexpr float kSpeed = 65, kOpens = 60, kGone = 47;  // metres per second; metres before the place
  const Vec3 at = Node().Position() + airDir_ * (kSpeed * engine::Time().delta);
  MoveTo(at, airDir_);
  // Measured along the flight, so it goes negative beyond the place, and the tests below hold even
  // if a slow frame jumps over a limit.
  const float ahead = Dot(targetPos_ - at, airDir_);
  // Taking the callback out before calling it makes it run once, although the condition holds in
  // the following frames too. Opening comes before destruction in case one frame passes both
  // limits.
  if (ahead <= kOpens)
    if (const Opened opened = std::exchange(onFireCallback_, {})) opened(at, airDir_);
  if (ahead <= kGone) engine::Destroy(&Node());
}

// ---- AirBomb: the bomber

void AirBomb::Spawn(Vec3 VehiclePos, Vec3 TargetPos, Rand& random, Dropped dropped) {
  const auto draw = [&](float min, float max) { return FRandom::RangedRandom(random, min, max); };
  // With the 20 metres added, the fallback of 40 applies only if the caster is more than 8 metres
  // below the target's ground.
  const float height = AirHeight(TargetPos, VehiclePos.y + 20, 12, 40);
  const Vec3 way = GameUtil::Get2DDir(TargetPos - VehiclePos);
  // All random draws come before the model is loaded, so a missing model doesn't change how far
  // the generator advances here.
  const float angle = draw(-50, 50);
  const Vec3 leaves = TargetPos + GameUtil::RotateAroundAxis(way, angle, engine::kUp) * draw(150, 210);
  const float climbs = draw(25, 45);
  const Ref<engine::Node> model = Make(kModel);
  if (!model) return;
  const Ref<AirBomb> bomber = model->Add<AirBomb>();
  bomber->targetPos_ = {TargetPos.x, height, TargetPos.z};
  bomber->airDir_ = way;
  bomber->airDir1_ = Normalize(Vec3{leaves.x, height + climbs, leaves.z} - bomber->targetPos_);
  bomber->angle_ = angle;
  bomber->onFireCallback_ = std::move(dropped);
  bomber->MoveTo(bomber->targetPos_ - way * kFar, way);
}

void AirBomb::OnUpdate() {
  constexpr float kSpeed = kFar / 1.1f, kBetween = 20;  // metres per second; metres between two rows
  const float time = engine::Time().delta;
  // The turn waits for the last row, so all rows fall on the straight course. The weights are
  // capped at 1 so that a long frame can't overshoot.
  if (dropBombIndex_ >= m_iDropBombCount) {
    airDir_ = Normalize(Lerp(airDir_, airDir1_, std::min(1.f, time / 3)));
    oldAngle_ = engine::Lerp(oldAngle_, -angle_, std::min(1.f, time));
  }
  const Vec3 at = Node().Position() + airDir_ * (kSpeed * time);
  MoveTo(at, airDir_);
  // MoveTo() has just set a level rotation, so the bank is applied anew each frame and doesn't add
  // up.
  if (oldAngle_ != 0) Node().SetRotation(Node().Rotation() * engine::AngleAxis(oldAngle_, engine::kForward));
  // A slow frame may have passed several rows.
  const float ahead = Dot(targetPos_ - at, airDir_);
  // Rows fall 80, 60, 40 and 20 metres before the place. If a frame ends 35 metres before it, the
  // first three may fall together, from the same position.
  while (dropBombIndex_ < m_iDropBombCount && ahead <= float(m_iDropBombCount - dropBombIndex_) * kBetween)
    onFireCallback_(at, airDir_, dropBombIndex_++);
  if ((timer_ -= time) <= 0) engine::Destroy(&Node());
}
