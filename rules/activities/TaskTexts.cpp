#include "rules/activities/TaskTexts.h"

#include "tables/rows_task.h"

#include <algorithm>
#include <iterator>

std::string_view TaskTextOf(const StdTaskComplete& condition) {
  constexpr int kAny = -1;
  struct Row {
    int condition, about;  // ConditionP3
    std::string_view text;
  };
  // The first matching row counts.
  static constexpr Row kTexts[] = {
      {1, kAny, "ID_Do_LogIn"},           {98, kAny, "ID_Do_LogIn"},        {3, kAny, "ID_Do_Rank"},
      {108, kAny, "ID_Do_Rank"},          {9, kAny, "ID_Do_Fight"},         {10, kAny, "ID_Do_Win"},
      {11, kAny, "ID_Do_Best"},           {4, kAny, "ID_Do_FightTogether"}, {14, kAny, "ID_Do_Damage"},
      {15, 1, "ID_Do_DestroyTanks"},      {15, kAny, "ID_Do_Destroy"},      {16, kAny, "ID_Do_DestroyFirst"},
      {18, kAny, "ID_Do_DestroyThree"},   {26, kAny, "ID_Do_Capture"},      {77, kAny, "ID_Do_Hit"},
      {93, kAny, "ID_Do_Assist"},         {124, kAny, "ID_Do_Online"},      {72, kAny, "ID_Do_WinMissions"},
      {104, kAny, "ID_Do_Race"},          {64, kAny, "ID_Do_FightWithIt"},  {114, kAny, "ID_Do_DamageWithIt"},
      {115, kAny, "ID_Do_DestroyWithIt"}, {27, kAny, "ID_Do_RankVehicles"}, {28, kAny, "ID_Do_LevelWeapons"},
      {119, kAny, "ID_Do_NewVersions"},   {34, kAny, "ID_Do_BreakWeapons"}, {122, kAny, "ID_Do_Forge"},
      {33, kAny, "ID_Do_LevelSkills"},    {58, kAny, "ID_Do_LearnSkills"},  {87, kAny, "ID_Do_Paint"},
      {30, kAny, "ID_Do_LevelCrew"},      {57, kAny, "ID_Do_OwnCrew"},      {109, kAny, "ID_Do_OwnCommanders"},
      {55, kAny, "ID_Do_OwnVehicles"},    {63, kAny, "ID_Do_Salvage"},      {66, kAny, "ID_Do_Buy"},
      {121, kAny, "ID_Do_SpendSilver"},   {65, kAny, "ID_Do_SpendFuel"},    {39, kAny, "ID_Do_EarnSilver"},
      {105, kAny, "ID_Do_UseItems"},      {8, kAny, "ID_Do_FinishTasks"},   {59, kAny, "ID_Do_GiveFuel"},
      {67, kAny, "ID_Do_Share"},          {73, kAny, "ID_Do_JoinGuild"},    {80, kAny, "ID_Do_Friends"},
  };
  const auto found = std::ranges::find_if(kTexts, [&](const Row& row) {
    return row.condition == condition.completeCondition && (row.about == kAny || row.about == condition.ConditionP3);
  });
  return found == std::end(kTexts) ? "ID_Do_Other" : found->text;
}
