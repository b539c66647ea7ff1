#include "localserver/activities/TaskCounts.h"

#include "base/Format.h"
#include "localserver/battle/Fights.h"
#include "rules/activities/TaskConditions.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>
#include <set>

namespace localserver {

using namespace PROTO_TASKCOND;

namespace {

bool IsMission(EMatchMode mode) {
  using enum EMatchMode;
  return mode == EMatchModePVEEscort || mode == EMatchModePVEDefend || mode == EMatchModeClimbingTower;
}

// What this battle adds to a condition.
std::int64_t Fought(const StdTaskComplete& condition, const BattleResult& result, const BattleResult::Of& of) {
  const bool won = result.Won(of);
  switch (condition.completeCondition) {
    case ETaskCondType_FightCount: return 1;
    case ETaskCondType_VehicleFightCount:
      return !condition.ConditionP3 || std::uint32_t(condition.ConditionP3) == of.report.stdVehicleID;
    case ETaskCondType_Win: return won;
    case ETaskCondType_MVP: return of.report.mvp == 1;
    case ETaskCondType_TeamFightCount:
      return std::ranges::any_of(result.seats, [&](const BattleResult::Of& other) {
        return &other != &of && !other.role.empty() && other.camp == of.camp && of.report.teamMatch &&
               other.report.teamMatch == of.report.teamMatch;
      });
    case ETaskCondType_CompletePVE: return won && IsMission(result.matchMode);
    case ETaskCondType_CompleteRacing: return of.raceTime > 0;
    case ETaskCondType_BattleAssists: return of.Stat(BATTLEPROP::EBattleStatAssistAtk);
  }
  std::int64_t sum = 0;
  for (const auto& [stat, value] : of.stats)
    if (TaskConditions::Counts(condition, std::uint32_t(stat))) sum += value;
  return sum;
}

std::string NameOf(const TaskCounts::Task& task) { return "task " + task.name + " " + std::to_string(task.condition); }

// Rows that ask for the same share their count.
std::string NameOf(const StdTaskComplete& condition) {
  const bool byWeapon = condition.completeCondition == ETaskCondType_WeaponDamage;
  return Format("did {0} {1}{2}", condition.completeCondition, byWeapon ? condition.ConditionP7 : condition.ConditionP3,
                condition.superposition ? "" : " at once");
}

}  // namespace

TaskCounts::TaskCounts(Lobby& lobby) : lobby_(lobby) {
  // What players had done before this was counted.
  const auto had = [](const char* career, int condition) {
    return Format(
        "INSERT OR IGNORE INTO tally SELECT role, 'did {0} 0', period, count FROM tally WHERE name = 'career.{1}'",
        condition, career);
  };
  lobby.Tables("task counts", {had("battles", ETaskCondType_FightCount), had("wins", ETaskCondType_Win),
                               had("kills", ETaskCondType_Killed), had("damage", ETaskCondType_AtkOut)});
  lobby.Part<Fights>().OnEnded([this](BattleResult& result) { Count(result); });
  for (const ETaskCondType rank : {ETaskCondType_PlayerLevel, ETaskCondType_RoleLevel})
    Knows(rank, [](const Player& player, const StdTaskComplete&) { return player.Level(); });
}

std::int64_t TaskCounts::Of(const Player& player, const Task& task) const {
  const auto* condition = GetMetaData<StdTaskComplete>(task.condition);
  if (!condition) return 0;
  const auto state = states_.find(condition->completeCondition);
  const std::int64_t reached = state != states_.end() ? state->second(player, *condition)
                                                      : std::int64_t(player.Tally(NameOf(task), task.period));
  return std::min<std::int64_t>(reached, condition->ConditionP1);
}

bool TaskCounts::Done(const Player& player, const Task& task) const {
  const auto* condition = GetMetaData<StdTaskComplete>(task.condition);
  return condition && Of(player, task) >= condition->ConditionP1;
}

void TaskCounts::Forget(const Player& player, const Task& task) const { player.Tally(NameOf(task), task.period) = 0; }

std::int64_t TaskCounts::Ever(const Player& player, const StdTaskComplete& condition) const {
  const auto state = states_.find(condition.completeCondition);
  if (state != states_.end()) return state->second(player, condition);
  return player.Tally(NameOf(condition), Period::Ever);
}

void TaskCounts::Did(Player& player, ETaskCondType what, std::int64_t count, std::uint32_t about) {
  Advance(
      player,
      [&](const StdTaskComplete& condition) -> std::int64_t {
        const bool counts = condition.completeCondition == what &&
                            (!condition.ConditionP3 || std::uint32_t(condition.ConditionP3) == about);
        return counts ? count : 0;
      },
      0, nullptr);
}

void TaskCounts::Count(BattleResult& result) {
  if (result.matchMode == EMatchMode::EMatchModeCustom || result.matchMode == EMatchMode::EMatchModeTestDrive) return;
  for (BattleResult::Of& of : result.seats) {
    const RoleId role = RoleOf(of.role);
    if (!role || of.report.noFule || of.orders == 0) continue;
    Player player = lobby_.Of(role);
    Advance(
        player, [&](const StdTaskComplete& condition) { return Fought(condition, result, of); }, of.report.stdVehicleID,
        &of);
  }
}

void TaskCounts::Advance(Player& player, const Amount& amount, std::uint32_t vehicle, BattleResult::Of* battle) {
  const auto sum = [battle](const StdTaskComplete& condition, std::int64_t before, std::int64_t more) {
    const bool atOnce = battle && !condition.superposition;  // the best battle counts
    return atOnce ? std::max(before, more) : before + more;
  };
  std::set<std::string> counted;
  for (const StdTaskComplete& condition : GetMetaDataMap<StdTaskComplete>()) {
    const std::int64_t more = amount(condition);
    if (more <= 0 || !counted.insert(NameOf(condition)).second) continue;
    Counter count = player.Tally(NameOf(condition), Period::Ever);
    count = sum(condition, count, more);
  }
  for (const Tasks& tasks : tasks_) {
    bool moved = false;
    for (const Task& task : tasks.open(player)) {
      const auto* condition = GetMetaData<StdTaskComplete>(task.condition);
      const std::int64_t more = condition && (!task.vehicle || task.vehicle == vehicle) ? amount(*condition) : 0;
      if (more <= 0) continue;
      Counter count = player.Tally(NameOf(task), task.period);
      const std::int64_t next = sum(*condition, count, more);
      if (count >= condition->ConditionP1 || next == count) continue;
      count = next;
      moved = true;
    }
    if (moved) tasks.moved(player, battle);
  }
}

}  // namespace localserver
