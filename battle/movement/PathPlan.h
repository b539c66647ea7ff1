#pragma once

#include "battle/movement/PathMove.h"

#include <span>

// Limits for driving along a path, and the vehicle's position and speed at its start. Metres, degrees, seconds.
struct PathMotor {
  float accSpeed = 0, accAngle = 0, maxSpeed = 0, maxAngle = 0;
  float decSpeed = 0;  // never above 0
};
struct PathStart {
  engine::Vec3 pos, dir;
  float speed = 0, turn = 0;
};

// The way of a vehicle over some points on the ground: straight on, round the corners without a stop where an arc fits,
// with a short way back where it doesn't, and at rest on the last point. `bRotStayFirst`: it turns towards the first
// point on the spot.
std::vector<PathMoveOp> PlanPath(std::span<const engine::Vec3> path, const PathStart& start, const PathMotor& motor,
                                 bool bRotStayFirst);

// How long an arc takes that turns from one heading to another.
float CalcTGLine(float destAngle, float initAngle, float accAngle, float maxVAngle, TurnDir turnDir);
