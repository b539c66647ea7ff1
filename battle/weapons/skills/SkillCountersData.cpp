/*
 * Keeps the progress towards one skill: hits add up to a limit, the skill's arrival clears them
 * and starts a pause, and a death may end both.
 */
#include "battle/weapons/skills/SkillCountersData.h"

#include "core/app/GameManager.h"
#include "tables/enums.h"
#include "tables/rows_science.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

SkillCountersData::SkillCountersData(const StdScience& row)
    : StdID(int(row.id)),
      Name(StringMessageLoc::Loc(row.name)),
      MaxCount(int(row.CountValue)),
      IsSameVehicle(row.IsSameVehicle == 1),
      HitVehicleType(::EVehicleType(row.CountVehicleType)),
      HitWeaponType(EVehicleEquipmentType(row.CountWeaponType)),
      mIntervalTime(float(row.TriggerCD) / 1000),
      IsDeathReset(row.IsDeathReset == 1) {}

void SkillCountersData::SetCurHitCount(int count, int _HitRemtoID) {
  if (GameManager::RealtimeSinceStartup() - mLastTriggerTime < mIntervalTime) {
    CurHitCount = 0;
    return;
  }
  // A new reporter starts from zero with its own hits: 3 from one vehicle, then 2 from another,
  // make 2.
  if (IsSameVehicle && _HitRemtoID != HitRemtoID) CurHitCount = 0;
  HitRemtoID = _HitRemtoID;
  CurHitCount = std::min(MaxCount, CurHitCount + count);
}

void SkillCountersData::TriggerSKill() {
  CurHitCount = 0;
  mLastTriggerTime = GameManager::RealtimeSinceStartup();
}

void SkillCountersData::OnDieResetTime() {
  if (!IsDeathReset) return;
  CurHitCount = 0;
  // Back to the initial value, so that an earlier trigger no longer holds up counting.
  mLastTriggerTime = -1000;
}
