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

// Rates are shares of the remaining way or angle, a second. Heights and distances are metres.

namespace {

constexpr float kNoGround = -1000;  // a lower `ground_` isn't known yet

}  // namespace

void BodyPose::Snap(Vec3 place, float heading) {
  position = place;
  lastStep_ = {};
  Turn(ToEuler(terrain * engine::AngleAxis(heading, engine::kUp)));
}

void BodyPose::Settle(const Motion& motion, const Feet& feet) {
  if (motion.flies) return Hover(motion);
  // The tilt depends on the ground below the feet, and their positions depend on the tilt, so this takes a few
  // iterations.
  for (int round = 0; round < 4; ++round) {
    Snap(motion.place, motion.heading);
    const Ground ground = SampleGround(1, motion, feet);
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
  constexpr float kPitchRate = 10, kTurnRate = 5, kRollRate = 5;
  const Vec3 wanted = ToEuler(terrain * engine::AngleAxis(motion.heading, engine::kUp));
  if (!motion.turnsSmoothly) return Turn(wanted);
  const auto ease = [&](float from, float to, float rate) {
    return GameUtil::Angle0To360(GameUtil::LerpAngle(from, to, rate * motion.rateScale * time));
  };
  Turn(
      {ease(euler_.x, wanted.x, kPitchRate), ease(euler_.y, wanted.y, kTurnRate), ease(euler_.z, wanted.z, kRollRate)});
}

// The average of this step and the last one.
Vec3 BodyPose::Follow(Vec3 place, float share) {
  const Vec3 step = Lerp(position, place, share) - position;
  const Vec3 next = position + (step + lastStep_) * 0.5f;
  lastStep_ = step;
  return next;
}

void BodyPose::Drive(float time, const Motion& motion, const Feet& feet) {
  constexpr float kPlaceRate = 4, kTiltRate = 5, kLandedTiltRate = 50;
  constexpr float kStandsStill = 0.1f;  // a shorter step keeps the pose on a bridge
  const Vec3 before = position;
  Vec3 place = Follow(motion.place, kPlaceRate * motion.rateScale * time);
  position = place;
  Ground ground = SampleGround(time, motion, feet);
  position = before;
  KeepOnBridge(place, ground, kStandsStill, time, lastStep_, feet);
  if (ground_ < kNoGround) ground_ = ground.height;
  place.y = (ground_ + ground.height) / 2;
  ground_ = ground.height;
  terrain = Nlerp(terrain, ground.tilt, motion.landed ? kLandedTiltRate * time : kTiltRate * motion.rateScale * time);
  position = place;
}

void BodyPose::Fly(float time, const Motion& motion, const Feet& feet) {
  constexpr float kPlaceRate = 7.5f, kWreckPlaceRate = 22.5f, kMostFaster = 15;
  constexpr float kFallsFast = 5;  // m/s; from then on, the body follows its place more closely
  constexpr float kStandsStill = 0.01f, kTouches = 0.033f;  // closer to the ground, it stands on it
  constexpr float kSinks = 2.5f, kSinksBackwards = -1.5f;   // degrees a second
  constexpr float kOwnTilt = 0.33f;  // share of its own tilt close to the ground; from 0.67 m on, only that counts
  constexpr float kTouchingTiltRate = 10;
  const float faster =
      motion.fallSpeed > kFallsFast ? GameUtil::SinInterSlerp(kMostFaster, motion.fallSpeed, false) : 0;
  const Vec3 before = position;
  Vec3 place =
      Follow(motion.place, (motion.fallsDead ? kWreckPlaceRate : kPlaceRate + faster) * motion.rateScale * time);
  position = place;
  Ground ground = SampleGround(time, motion, feet);
  position = before;
  if (!motion.fallsDead) KeepOnBridge(place, ground, kStandsStill, time, lastStep_, feet);
  if (ground_ < kNoGround) ground_ = ground.height;
  ground_ = (ground_ + ground.height) / 2;
  if (place.y < ground_ + kTouches) place.y = ground_;

  // In the air the nose sinks.
  const float drift = motion.backwards ? kSinksBackwards : kSinks;
  const Quat sunk = terrain * engine::AngleAxis(drift * time, Rotation() * engine::kRight);
  terrain = Nlerp(ground.tilt, sunk, engine::Clamp01(place.y - ground_) + kOwnTilt);
  if (TouchesGround(Back(feet), ground_, motion.upright) || TouchesGround(Front(feet), ground_, motion.upright))
    terrain = Nlerp(terrain, ground.tilt, kTouchingTiltRate * time);
  position = place;
}

bool BodyPose::TouchesGround(Vec3 foot, float fallback, bool upright) const {
  constexpr float kTouches = 0.05f;
  float height = fallback;
  GameActor::SampleTerrainHeight(foot, height, 0, upright, true);
  return 2 * foot.y - position.y <= height + kTouches;
}

BodyPose::Ground BodyPose::SampleGround(float time, const Motion& motion, const Feet& feet) const {
  Vec3 point, normal = engine::kUp;
  if (!GameActor::SampleTerrainPosAndNormal(position, point, normal, motion.upright))
    return {position.y + motion.offset, terrain};
  if (motion.upright) normal = engine::kUp;
  float height = point.y;
  if (motion.samplesEnds) {
    Vec3 back, front, backNormal = engine::kUp, frontNormal = engine::kUp;
    GameActor::SampleTerrainPosAndNormal(Back(feet), back, backNormal, motion.upright);
    GameActor::SampleTerrainPosAndNormal(Front(feet), front, frontNormal, motion.upright);
    height = (point.y + (back.y + front.y) / 2) / 2;
    Vec3 along = Normalize(front - back);
    // The mean of both normals, made perpendicular to the line between both feet.
    const auto square = [&along](Vec3 a, Vec3 b) { return Normalize(Cross(Cross(along, Normalize(a + b)), along)); };
    normal = square(backNormal, frontNormal);
    // In races, one end can be over the edge of the road. Then the middle counts, if it is as high as the other end.
    constexpr float kOverEdge = 10, kAsHigh = 1, kHeightRate = 5;
    if (motion.racing && !motion.inAir && std::abs(back.y - front.y) > kOverEdge) {
      Vec3 center, centerNormal = engine::kUp;
      GameActor::SampleTerrainPosAndNormal(position + Rotation() * feet.center, center, centerNormal, motion.upright);
      if (std::abs(center.y - std::max(back.y, front.y)) < kAsHigh) {
        height = Lerp(point.y, (point.y + center.y) / 2, kHeightRate * time);
        along = Normalize(center - back);
        normal = square(backNormal, centerNormal);
      }
    }
    constexpr float kNoseDown = -0.1f;  // sine of the slope from which on a jumping race car lands on its wheels
    if (motion.upright || (motion.racing && motion.inAir && along.y < kNoseDown)) normal = engine::kUp;
  }
  return {height + motion.offset, engine::FromToRotation(engine::kUp, normal)};
}

// On a bridge, a body that hardly moves keeps its height and tilt, whatever is below the bridge.
void BodyPose::KeepOnBridge(Vec3& place, Ground& ground, float gate, float time, Vec3 step, const Feet& feet) const {
  if (GameUtil::DistanceWithoutY(step) >= gate) return;
  constexpr float kAbove = 5, kBelow = 15, kTiltRate = 50;
  const auto bridge = [](Vec3 foot) {
    return engine::Raycast(foot + engine::kUp * kAbove, -engine::kUp, kAbove + kBelow,
                           engine::Layers(GameActor::LAYER_BRIDGE));
  };
  if (bridge(Back(feet)) || bridge(Front(feet))) {
    ground = {place.y, Nlerp(ground.tilt, terrain, kTiltRate * time)};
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
