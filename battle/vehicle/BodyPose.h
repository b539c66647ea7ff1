#pragma once

#include "engine/math/types.h"

class LogicState;

// How a heavy body follows its place over the ground: it lags, tilts, flies and comes down. The battle computes with
// one that moves in game frames; the model that is drawn has its own, which moves with the picture.
class BodyPose {
public:
  // Points of the body below which the ground counts, in its own space.
  struct Feet {
    engine::Vec3 front, back, center;
  };

  // One step in seconds. `rateScale`: 1 for factors that are meant for 30 steps a second.
  struct Motion {
    engine::Vec3 place;  // where it should be
    float heading = 0;   // degrees
    float rateScale = 1;
    float fallSpeed = 0;  // units a second
    float offset = 0;     // of its origin over the ground
    bool inAir = false, landed = false, backwards = false;
    bool upright = false;  // it stays upright on any ground
    bool flies = false;    // it has no ground
    bool racing = false;
    bool samplesEnds = true;  // the ground below front and back counts, too
    bool turnsSmoothly = true;
    bool fallsDead = false;  // a wreck that died in the air
  };
  void Step(float time, const Motion& motion, const Feet& feet);
  void Snap(engine::Vec3 place, float heading);         // at once, with the tilt that it has
  void Settle(const Motion& motion, const Feet& feet);  // at once, with the tilt of the ground there

  engine::Vec3 position;
  engine::Quat terrain;  // the tilt alone
  const engine::Quat& Rotation() const { return rotation_; }
  engine::Vec3 Front(const Feet& feet) const { return position + Rotation() * feet.front; }
  engine::Vec3 Back(const Feet& feet) const { return position + Rotation() * feet.back; }

  void DescribeState(LogicState& state) const;

private:
  struct Ground {
    float height = 0;
    engine::Quat tilt;
  };
  Ground SampleGround(float time, const Motion& motion, const Feet& feet) const;
  void KeepOnBridge(engine::Vec3& place, Ground& ground, float gate, float time, engine::Vec3 step,
                    const Feet& feet) const;
  void Hover(const Motion& motion);
  void Fly(float time, const Motion& motion, const Feet& feet);
  void Drive(float time, const Motion& motion, const Feet& feet);
  engine::Vec3 Follow(engine::Vec3 place, float share);
  bool TouchesGround(engine::Vec3 foot, float fallback, bool upright) const;

  void Turn(engine::Vec3 euler) {
    euler_ = euler;
    rotation_ = engine::FromEuler(euler);
  }

  engine::Vec3 euler_;  // degrees
  engine::Quat rotation_;
  engine::Vec3 lastStep_;
  float ground_ = -9999;  // smoothed height; below -1000: none yet
};
