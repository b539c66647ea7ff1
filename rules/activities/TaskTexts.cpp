/*
 * Turns a task condition into the id of its text by a linear search through a constant table. A
 * row matches by the condition's type and, where it asks for one, by ConditionP3 as well. A type
 * without a row still gets a general text, so callers have something to show in every case.
 */
#include "rules/activities/TaskTexts.h"

#include "rules/activities/OwnTaskConditions.h"
#include "tables/rows_task.h"

#include <algorithm>
#include <iterator>

using namespace PROTO_TASKCOND;

std::string_view TaskTextOf(const StdTaskComplete& condition) {
  // Lets a row match whatever ConditionP3 holds. A row therefore can't ask for a ConditionP3 of
  // exactly -1.
  constexpr int kAny = -1;
  // Rows of one type must go from special to general, or the special ones are never reached.
  // ETaskCondType_Killed shows it: a ConditionP3 of 1 stops at its first row and gives
  // ID_Do_DestroyTanks, while 2 passes that row and gives ID_Do_Destroy.
  struct Row {
    // Types may share a text, as the two for logins do, but a row holds just one type.
    ETaskCondType condition;
    int about;  // ConditionP3
    // Views a string literal, which lives as long as the program, so the view that TaskTextOf
    // returns stays valid too.
    std::string_view text;
  };
  // The first matching row counts.
  static constexpr Row kTexts[] = {
      {ETaskCondType_LoginDaySum, kAny, "ID_Do_LogIn"},
      {ETaskCondType_LoginDay, kAny, "ID_Do_LogIn"},
      {ETaskCondType_PlayerLevel, kAny, "ID_Do_Rank"},
      {ETaskCondType_RoleLevel, kAny, "ID_Do_Rank"},
      {ETaskCondType_FightCount, kAny, "ID_Do_Fight"},
      {ETaskCondType_Win, kAny, "ID_Do_Win"},
      {ETaskCondType_MVP, kAny, "ID_Do_Best"},
      {ETaskCondType_TeamFightCount, kAny, "ID_Do_FightTogether"},
      {ETaskCondType_AtkOut, kAny, "ID_Do_Damage"},
      {ETaskCondType_Killed, 1, "ID_Do_DestroyTanks"},
      {ETaskCondType_Killed, kAny, "ID_Do_Destroy"},
      {ETaskCondType_KillFirst, kAny, "ID_Do_DestroyFirst"},
      {ETaskCondType_KillThird, kAny, "ID_Do_DestroyThree"},
      {ETaskCondType_Occupy, kAny, "ID_Do_Capture"},
      {ETaskCondType_WeaponAccuracy, kAny, "ID_Do_Hit"},
      {ETaskCondType_BattleAssists, kAny, "ID_Do_Assist"},
      {ETaskCondType_Online, kAny, "ID_Do_Online"},
      {ETaskCondType_CompletePVE, kAny, "ID_Do_WinMissions"},
      {ETaskCondType_CompleteRacing, kAny, "ID_Do_Race"},
      {ETaskCondType_VehicleFightCount, kAny, "ID_Do_FightWithIt"},
      {ETaskCondType_VehicleDemage, kAny, "ID_Do_DamageWithIt"},
      {ETaskCondType_VehicleDestroy, kAny, "ID_Do_DestroyWithIt"},
      {ETaskCondType_VehicleRankUp, kAny, "ID_Do_RankVehicles"},
      {ETaskCondType_EquipLevelUp, kAny, "ID_Do_LevelWeapons"},
      {ETaskCondType_EquipRemould, kAny, "ID_Do_NewVersions"},
      {ETaskCondType_EquipResolve, kAny, "ID_Do_BreakWeapons"},
      {kForged, kAny, "ID_Do_Forge"},
      {ETaskCondType_SkillLevelUp, kAny, "ID_Do_LevelSkills"},
      {ETaskCondType_Total_Skill, kAny, "ID_Do_LearnSkills"},
      {ETaskCondType_Painting, kAny, "ID_Do_Paint"},
      {ETaskCondType_MemberLevelUp, kAny, "ID_Do_LevelCrew"},
      {ETaskCondType_Total_Member, kAny, "ID_Do_OwnCrew"},
      {ETaskCondType_OwnCommander, kAny, "ID_Do_OwnCommanders"},
      {ETaskCondType_Total_Vehicle, kAny, "ID_Do_OwnVehicles"},
      {ETaskCondType_VehicleFactorySalvage, kAny, "ID_Do_Salvage"},
      {ETaskCondType_ActivityBuy, kAny, "ID_Do_Buy"},
      {kSilverSpent, kAny, "ID_Do_SpendSilver"},
      {ETaskCondType_CostMedals, kAny, "ID_Do_SpendFuel"},
      {ETaskCondType_FightGetGold, kAny, "ID_Do_EarnSilver"},
      {ETaskCondType_UseItem, kAny, "ID_Do_UseItems"},
      {ETaskCondType_FinishedTask, kAny, "ID_Do_FinishTasks"},
      {ETaskCondType_DailyGiveStamina, kAny, "ID_Do_GiveFuel"},
      {ETaskCondType_Share, kAny, "ID_Do_Share"},
      {ETaskCondType_JoinArmy, kAny, "ID_Do_JoinGuild"},
      {ETaskCondType_Friends, kAny, "ID_Do_Friends"},
  };
  const auto found = std::ranges::find_if(kTexts, [&](const Row& row) {
    return row.condition == condition.completeCondition && (row.about == kAny || row.about == condition.ConditionP3);
  });
  // The end of the table means that no row matched, and must not be dereferenced. A new type gets
  // ID_Do_Other until it has a row.
  return found == std::end(kTexts) ? "ID_Do_Other" : found->text;
}
