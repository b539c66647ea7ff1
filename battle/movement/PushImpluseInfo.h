#pragma once

#include "engine/math/types.h"

#include <cstdint>

class FrameLogicOwner;

// One push that moves a vehicle for some game frames, slower and slower.
class PushImpluseInfo {
public:
  int m_iPredectTurnID = -1;  // the game frame in which it begins
  int m_iPushPower = 0;       // mass × speed
  int m_iPushAngle = -1;      // whole degrees; -1: none
  int m_iRotPart = 0;         // thousandths, -600 … 600
  int m_iPusherID = -1;

  // What it does to its owner in one game frame.
  engine::Vec3 GetMoveDist(FrameLogicOwner& owner, int curGameTurn) const;
  int GetDeltaRot(FrameLogicOwner& owner, int curGameTurn) const;  // thousandths of a degree
  int GetTotalFrameCount(FrameLogicOwner& owner) const;
  bool HasEffect(FrameLogicOwner& owner, int curGameTurn) const;
  int GetMoveSpeed(FrameLogicOwner& owner, int curGameTurn) const;  // thousandths of a unit a second

private:
  std::int64_t GetMaxPushSpeed(FrameLogicOwner& owner) const;
};
