#pragma once

#include <bitset>

class VehicleBase;

// Effects of skills and the server on a vehicle, as flags. Part of VehicleBase.
class VehicleStatus {
public:
  bool CanMove() const { return canMove_ && !Repairing; }
  void SetCanMove(bool can) { canMove_ = can; }
  bool CanRotate = true, CanFire = true;
  bool CanFireRotate = true;  // the turret
  bool Repairing = false;     // it can't move until that is done
  bool TrackBreak = false;
  bool TraceTarget = false;                                                // drives faster towards its target
  bool RadarDamage = false;                                                // it detects no vehicles
  bool AntiLight = false, DetectionBulletLight = false, UAVLight = false;  // revealed: all players see it
  bool Confusion = false;                                                  // its steering is reversed
  bool VehicleLostControl = false, IgnoreMoveDelta = false;                // doesn't respond to its driver
  bool HalfSpeed = false;
  bool EnabelLOD = true;
  bool AntiDaoDan = false;  // guided rockets miss it
  bool CanceledSkillTriggered = false;
  bool ResetClientJoysticAndFireToStop = false;  // its driver is choosing a buff
  bool IsLastFrameHutBunker = false;             // ran into cover
  bool RaceCompleted = false, RaceOver = false;  // reached the finish; came too late

  bool DisableKickOff() const { return disableKickOff_; }  // may not look through the scope
  void SetDisableKickOff(bool disable) { disableKickOff_ = disable; }

  // Four skills lift a helicopter, gradually.
  void SetHelicopterHigh(std::size_t skill, bool on);
  bool IsSkilledHelicopterHeight() const { return high_.any(); }
  float HelicopterHeightSkillOffset() const;  // metres in this game frame

  void ResetFlag();  // back in the battle

private:
  bool canMove_ = true, disableKickOff_ = false;
  std::bitset<4> high_;
  float maxHelicopterHigh_ = 0;            // metres
  float helicopterHeightSkillOffset_ = 0;  // in the game frame in which a skill began or ended last
  int highSince_ = 0;                      // that game frame
};
