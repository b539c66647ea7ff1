#pragma once

#include "base/Tracked.h"

#include <map>

class VehicleBase;

// What a vehicle's science and armour do by themselves. The server decides when; this shows it:
//
//   vehicle.SkillPassiveManager().Trigger(scienceId);
//
// StdScience names a skill, and that a battle effect. Repaired and strengthened armour glows instead: the science says
// which plate, or the server, by the id of another one (`Param`).
class ActorSKillPassiveManager : public Tracked {
public:
  explicit ActorSKillPassiveManager(VehicleBase& vehicle) : mVehicle(vehicle) {}
  void Trigger(int ScienceID, int Param = 0);
  void OnBuff(int StdBufferID);              // it may strengthen plates
  void UpdateSkillManager(float DeltaTime);  // each frame

private:
  bool ShowPlate(int ScienceID);  // false: it repairs none
  void Play(int effect, float seconds, bool whereHit);
  void OutlinePlate(int equipmentType, bool on, bool repaired);

  VehicleBase& mVehicle;
  std::map<int, float> mEffects;   // s left, by StdBattleEffect
  std::map<int, float> mOutlines;  // s left, by the plate's type
};
