#pragma once

// One push that moves a vehicle for some game frames.
class PushImpluseInfo {
public:
  int m_iPredectTurnID = -1;  // the game frame in which it begins
  int m_iPushPower = 0;
  int m_iPushAngle = -1;      // whole degrees; -1: none
  int m_iRotPart = 0;         // thousandths, -600 … 600
  int m_iPusherID = -1;
};
