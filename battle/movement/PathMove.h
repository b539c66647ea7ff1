#pragma once

#include "battle/movement/TurnMotion.h"

#include <vector>

// One piece of a path: a straight way with its cruise and its braking, an arc, a turn on the spot, or an approximately
// straight way. Seconds, metres and degrees; speeds and accelerations are per second.
struct PathMoveOp {
  float StartTime = 0, DuringTime = 0;  // on the path's time line
  float AccVAngle = 0, AccVSpeed = 0, MaxSpeed = 0, MaxAngle = 0;
  float DecVSpeed = 0;  // from AccTime on; never above 0
  engine::Vec3 StartPos, StartDir;
  float StartVS = 0, StartVA = 0;
  engine::Vec3 DestPos, DestDir;
  float DestVS = 0, DestVA = 0;
  ::TurnDir TurnDir = TurnDir::None;
  float AccTime = 0;         // since the start: when a straight part begins to brake
  bool bOver = false;        // it ends with the vehicle stopped
  bool bBackRuning = false;  // backwards

  float EndTime() const { return StartTime + DuringTime; }
  float EndAngle() const;
  void ConnectToPre(const PathMoveOp& pre);  // begins at the end of that one, with its speed

  bool Turns() const { return TurnDir == TurnDir::Left || TurnDir == TurnDir::Right; }
  engine::Vec3 PosAt(float t) const;  // since its start
  engine::Vec3 DirAt(float t) const;
  float SpeedAt(float t) const;
  float AngleSpeedAt(float t) const;

private:
  TurnMotion Motion() const;
  float WayAt(float t) const;
};

// A path in time. Every client computes the same places along it.
class PathMove {
public:
  PathMove() = default;
  explicit PathMove(std::vector<PathMoveOp> ops) : ops_(std::move(ops)) {}
  bool Empty() const { return ops_.empty(); }
  float TotalTime() const { return Empty() ? 0 : ops_.back().EndTime(); }
  void Append(std::vector<PathMoveOp> ops);  // continue at the end of the path, with their own start speeds

  // What the vehicle does at a time. Past the end there is nothing: zero vectors, 0 and -1.
  engine::Vec3 GetPathMoveDestPos(float t) const;
  engine::Vec3 GetPathMoveDestDir(float t) const;
  int GetPathMoveVMove(float t) const;  // thousandths
  int GetPathMoveOrder(float t) const;  // the orders that a driver would hold down
  int GetPathMoveRotOrder(float t) const;

  // ---- Nothing in the game calls what follows.
  const std::vector<PathMoveOp>& Ops() const { return ops_; }

private:
  const PathMoveOp* GetMoveOP(float t) const;
  std::vector<PathMoveOp> ops_;
};
