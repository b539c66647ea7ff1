#include "battle/vehicle/BodyPose.h"

#include "battle/lockstep/LogicState.h"
#include "core/util/Geometry.h"
#include "engine/physics/query.h"
#include "scene/GameActor.h"

#include <algorithm>
#include <cmath>

using engine::Lerp;
using engine::Nlerp;
using engine::Quat;
using engine::Vec3;

void BodyPose::Snap(Vec3 place, float heading) {
  position = place;
  lastStep_ = {};
  Turn(ToEuler(terrain * engine::AngleAxis(heading, engine::kUp)));
}

void BodyPose::Settle(const Motion& motion, const Feet& feet) {
  if (motion.flies) return Hover(motion);
  // The tilt depends on the ground below the feet, and their positions
  // depend on the tilt, so this takes a few iterations.
  for (int round = 0; round < 4; ++round) {
    Snap(motion.place, motion.heading);
    const Ground ground = FeelGround(1, motion, feet);
    terrain = ground.tilt;
    position.y = ground_ = ground.height;
  }
  Snap(position, motion.heading);
}

void BodyPose::Hover(const Motion& motion) {
  terrain = {};
  Snap(motion.place, motion.heading);
}

void BodyPose::Step(float time, const Motion& motion, const Feet& feet) {
  if (motion.flies) return Hover(motion);
  if (motion.inAir)
    Fly(time, motion, feet);
  else
    Drive(time, motion, feet);
  const Vec3 wanted = ToEuler(terrain * engine::AngleAxis(motion.heading, engine::kUp));
  if (!motion.turnsSoftly) return Turn(wanted);
  const auto ease = [&](float from, float to, float rate) {
    return GameUtil::Angle0To360(GameUtil::LerpAngle(from, to, rate * motion.haste * time));
  };
  Turn({ease(euler_.x, wanted.x, 10), ease(euler_.y, wanted.y, 5), ease(euler_.z, wanted.z, 5)});
}

// The average of this step and the last one.
Vec3 BodyPose::Follow(Vec3 place, float share) {
  const Vec3 step = Lerp(position, place, share) - position;
  const Vec3 next = position + (step + lastStep_) * 0.5f;
  lastStep_ = step;
  return next;
}

void BodyPose::Drive(float time, const Motion& motion, const Feet& feet) {
  const Vec3 before = position;
  Vec3 place = Follow(motion.place, 4 * motion.haste * time);
  position = place;
  Ground ground = FeelGround(time, motion, feet);
  position = before;
  KeepOnBridge(place, ground, 0.1f, time, lastStep_, feet);
  if (ground_ < -1000) ground_ = ground.height;
  place.y = (ground_ + ground.height) / 2;
  ground_ = ground.height;
  terrain = Nlerp(terrain, ground.tilt, motion.landed ? 50 * time : 5 * motion.haste * time);
  position = place;
}

void BodyPose::Fly(float time, const Motion& motion, const Feet& feet) {
  const float faster = motion.fallSpeed > 5 ? GameUtil::SinInterSlerp(15, motion.fallSpeed, false) : 0;
  const Vec3 before = position;
  Vec3 place = Follow(motion.place, (motion.fallsDead ? 22.5f : 7.5f + faster) * motion.haste * time);
  position = place;
  Ground ground = FeelGround(time, motion, feet);
  position = before;
  if (!motion.fallsDead) KeepOnBridge(place, ground, 0.01f, time, lastStep_, feet);
  if (ground_ < -1000) ground_ = ground.height;
  ground_ = (ground_ + ground.height) / 2;
  if (place.y < ground_ + 0.033f) place.y = ground_;

  // In the air the nose sinks.
  const float drift = motion.backwards ? -1.5f : 2.5f;
  const Quat sunk = terrain * engine::AngleAxis(drift * time, Rotation() * engine::kRight);
  terrain = Nlerp(ground.tilt, sunk, engine::Clamp01(place.y - ground_) + 0.33f);
  if (TouchesGround(Back(feet), ground_, motion.upright) || TouchesGround(Front(feet), ground_, motion.upright))
    terrain = Nlerp(terrain, ground.tilt, 10 * time);
  position = place;
}

bool BodyPose::TouchesGround(Vec3 foot, float fallback, bool upright) const {
  float height = fallback;
  GameActor::SampleTerrainHeight(foot, height, 0, upright, true);
  return 2 * foot.y - position.y <= height + 0.05f;
}

BodyPose::Ground BodyPose::FeelGround(float time, const Motion& motion, const Feet& feet) const {
  Vec3 point, normal = engine::kUp;
  if (!GameActor::SampleTerrainPosAndNormal(position, point, normal, motion.upright))
    return {position.y + motion.offset, terrain};
  if (motion.upright) normal = engine::kUp;
  float height = point.y;
  if (motion.feelsAll) {
    Vec3 back, front, backNormal = engine::kUp, frontNormal = engine::kUp;
    GameActor::SampleTerrainPosAndNormal(Back(feet), back, backNormal, motion.upright);
    GameActor::SampleTerrainPosAndNormal(Front(feet), front, frontNormal, motion.upright);
    height = (point.y + (back.y + front.y) / 2) / 2;
    Vec3 along = Normalize(front - back);
    // The mean of both normals, made perpendicular to the line between both feet.
    const auto square = [&along](Vec3 a, Vec3 b) { return Normalize(Cross(Cross(along, Normalize(a + b)), along)); };
    normal = square(backNormal, frontNormal);
    if (motion.racing && !motion.inAir && std::abs(back.y - front.y) > 10) {
      Vec3 center, centerNormal = engine::kUp;
      GameActor::SampleTerrainPosAndNormal(position + Rotation() * feet.center, center, centerNormal, motion.upright);
      if (std::abs(center.y - std::max(back.y, front.y)) < 1) {
        height = Lerp(point.y, (point.y + center.y) / 2, 5 * time);
        along = Normalize(center - back);
        normal = square(backNormal, centerNormal);
      }
    }
    if (motion.upright || (motion.racing && motion.inAir && along.y < -0.1f)) normal = engine::kUp;
  }
  return {height + motion.offset, engine::FromToRotation(engine::kUp, normal)};
}

// On a bridge, a body that hardly moves keeps its height and tilt, whatever is below the bridge.
void BodyPose::KeepOnBridge(Vec3& place, Ground& ground, float gate, float time, Vec3 step, const Feet& feet) const {
  if (GameUtil::DistanceWithoutY(step) >= gate) return;
  const auto bridge = [](Vec3 foot) {
    return engine::Raycast(foot + engine::kUp * 5, -engine::kUp, 20, engine::Layers(GameActor::LAYER_BRIDGE));
  };
  if (bridge(Back(feet)) || bridge(Front(feet))) {
    ground = {place.y, Nlerp(ground.tilt, terrain, 50 * time)};
  } else {
    place.y = ground.height;
  }
}

void BodyPose::DescribeState(LogicState& state) const {
  state("BodyPosition", position);
  state("BodyTerrain", terrain);
  state("BodyEuler", euler_);
  state("BodyStep", lastStep_);
  state("BodyGround", ground_);
}
