/*
 * Answers where a vehicle is, where it faces and how fast it goes at a given time on a path.
 * PathMove finds the piece that covers the time, subtracts that piece's StartTime and lets the
 * piece compute the answer from its own start values. Arcs and turns on the spot go through
 * TurnMotion; the other pieces use the distance driven and a blend of two headings. Nothing is
 * carried over between calls, so times can be asked for in any order.
 */
#include "battle/movement/PathMove.h"

#include "base/Enum.h"
#include "battle/lockstep/ControlEvent.h"
#include "core/util/Geometry.h"

#include <algorithm>

using engine::Vec3;
using GameUtil::GetVectorAngle;

float PathMoveOp::EndAngle() const { return GetVectorAngle(DestDir); }

void PathMoveOp::ConnectToPre(const PathMoveOp& pre) {
  StartTime = pre.EndTime();
  StartPos = pre.DestPos;
  StartDir = pre.DestDir;
  StartVS = pre.DestVS;
  StartVA = pre.DestVA;
}

// TurnMotion works with the direction of travel, so a reversing piece hands over its facing
// negated, and DirAt negates the result again.
TurnMotion PathMoveOp::Motion() const {
  return TurnMotion({.speed = StartVS,
                     .turn = StartVA,
                     .accSpeed = AccVSpeed,
                     .accAngle = AccVAngle,
                     .maxSpeed = MaxSpeed,
                     .maxAngle = MaxAngle,
                     .pos = StartPos,
                     .forward = bBackRuning ? -StartDir : StartDir,
                     .dir = TurnDir});
}

float PathMoveOp::WayAt(float t) const {
  if (t < AccTime) return CalcResultDistOfAccMotion(AccVSpeed, StartVS, MaxSpeed, t);
  // The speed at which braking starts. With StartVS 0, AccVSpeed 3, AccTime 2 and MaxSpeed 5 it is
  // 5 and not 6.
  const float full = std::min(MaxSpeed, StartVS + AccTime * AccVSpeed);
  return CalcResultDistOfAccMotion(AccVSpeed, StartVS, MaxSpeed, AccTime) +
         CalcResultDistOfAccMotion(DecVSpeed, full, 0, t - AccTime);
}

Vec3 PathMoveOp::PosAt(float t) const {
  if (Turns()) return Motion().GetDestPos(t);
  return t >= DuringTime ? DestPos : StartPos + GameUtil::Get2DDir(DestPos - StartPos) * WayAt(t);
}

Vec3 PathMoveOp::DirAt(float t) const {
  if (Turns()) return bBackRuning ? -Motion().GetMoveDir(t) : Motion().GetMoveDir(t);
  // A piece without duration counts as finished, which also avoids a division by zero.
  const float share = DuringTime > 0 ? t / DuringTime : 1;
  return GameUtil::GetAngleVector(GameUtil::LerpAngle(GetVectorAngle(StartDir), GetVectorAngle(DestDir), share));
}

float PathMoveOp::SpeedAt(float t) const {
  const float speed = t < AccTime || TurnDir != TurnDir::None
                          ? StartVS + t * AccVSpeed
                          : std::min(MaxSpeed, StartVS + AccTime * AccVSpeed) + DecVSpeed * (t - AccTime);
  return std::max(std::min(speed, MaxSpeed), 0.f);
}

float PathMoveOp::AngleSpeedAt(float t) const { return std::min(MaxAngle, StartVA + AccVAngle * t); }

void PathMove::Append(std::vector<PathMoveOp> ops) {
  for (PathMoveOp& op : ops) {
    // ConnectToPre overwrites both start speeds with the end speeds of the previous piece, so they
    // are kept here and put back.
    const float speed = op.StartVS, angleSpeed = op.StartVA;
    if (!Empty()) op.ConnectToPre(ops_.back());
    op.StartVS = speed;
    op.StartVA = angleSpeed;
    ops_.push_back(op);
  }
}

const PathMoveOp* PathMove::GetMoveOP(float t) const {
  // A time on the border between two pieces belongs to the earlier one, and a time before the
  // start gets the first piece.
  const auto op = std::ranges::find_if(ops_, [t](const PathMoveOp& candidate) { return t <= candidate.EndTime(); });
  return op == ops_.end() ? nullptr : &*op;
}

Vec3 PathMove::GetPathMoveDestPos(float t) const {
  const PathMoveOp* op = GetMoveOP(t);
  return op ? op->PosAt(t - op->StartTime) : Vec3();
}

Vec3 PathMove::GetPathMoveDestDir(float t) const {
  const PathMoveOp* op = GetMoveOP(t);
  return op ? op->DirAt(t - op->StartTime) : Vec3();
}

int PathMove::GetPathMoveVMove(float t) const {
  const PathMoveOp* op = GetMoveOP(t);
  return op ? TruncToInt(op->SpeedAt(t - op->StartTime) * 1000) : 0;
}

int PathMove::GetPathMoveOrder(float t) const {
  const PathMoveOp* op = GetMoveOP(t);
  return !op ? -1 : Num(op->bBackRuning ? ControlEvent::BackwardBegin : ControlEvent::ForwardBegin);
}

int PathMove::GetPathMoveRotOrder(float t) const {
  const PathMoveOp* op = GetMoveOP(t);
  if (!op || op->TurnDir == TurnDir::None) return -1;
  // Steering is mirrored in reverse: a right turn driven backwards shows LeftBegin.
  return Num((op->TurnDir == TurnDir::Right) != op->bBackRuning ? ControlEvent::RightBegin : ControlEvent::LeftBegin);
}
