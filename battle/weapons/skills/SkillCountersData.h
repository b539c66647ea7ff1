#pragma once

#include <cstdint>
#include <string>

struct StdScience;
enum class EVehicleEquipmentType : std::int32_t;
enum class EVehicleType : std::int32_t;

// Counts a vehicle's hits towards a skill that the server gives after a number of hits with one kind of weapon. The
// server decides by itself; this only shows the progress.
struct SkillCountersData {
  explicit SkillCountersData(const StdScience& row);

  int StdID = 0;
  std::string Name;
  int MaxCount = 0, CurHitCount = 0;  // hits needed, and counted so far
  bool IsSameVehicle = false;         // counts again when another one reports
  int HitRemtoID = 0;                 // the last one to report
  ::EVehicleType HitVehicleType;      // of those whose hits count; none: all
  EVehicleEquipmentType HitWeaponType;
  float mIntervalTime = 0;          // s after a trigger in which hits don't count
  double mLastTriggerTime = -1000;  // s
  bool IsDeathReset = false;

  void SetCurHitCount(int count, int _HitRemtoID);
  void TriggerSKill();  // the skill came
  void OnDieResetTime();
};
