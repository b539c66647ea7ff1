#pragma once

#include "engine/math/types.h"
#include "rules/battle/AccMotion.h"

#include <array>

// Headings from one to another, degrees.
TurnDir GetTurnDir(float curAngle, float destAngle, bool bReverse = false);
float GetTurnDegree(float curAngle, float destAngle);  // that way round: above 0 to the right

// A vehicle that drives an arc or turns on the spot: its speed and its turning grow evenly up to their caps. Seconds,
// metres and degrees.
class TurnMotion {
public:
  struct Start {
    float speed = 0, turn = 0;  // a second
    float accSpeed = 0, accAngle = 0, maxSpeed = 0, maxAngle = 0;
    engine::Vec3 pos, forward;
    TurnDir dir = TurnDir::None;
  };
  explicit TurnMotion(const Start& start);
  engine::Vec3 GetDestPos(float t) const;
  engine::Vec3 GetMoveDir(float t) const;  // its heading

private:
  // The motion at a moment from which on both accelerations stay as they are.
  struct CheckPoint {
    float time = 0, speed = 0, turn = 0, heading = 0;
    engine::Vec3 pos, forward;
  };
  // The motion at a time, seen from its check point.
  struct Moment;
  Moment At(float t) const;
  void AddCheckPoint(float t);

  Start start_;
  float sign_ = 1, fullSpeedAt_ = 0, fullTurnAt_ = 0;
  std::array<CheckPoint, 3> points_;
  int count_ = 1;
};
