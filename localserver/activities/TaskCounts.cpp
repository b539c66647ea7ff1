/*
 * Turns battles and reported deeds into task progress. Count and Did both give Advance a function
 * that says how much each condition row gains. Advance first raises the lifetime counters in
 * CountEver, then lets AdvanceTask raise the separate counters of each task in the followed books,
 * and tells each book which of its tasks came nearer. Conditions registered with Knows aren't
 * counted: their current value is read whenever it is needed.
 */
#include "localserver/activities/TaskCounts.h"

#include "base/Format.h"
#include "localserver/activities/UnclaimedRewards.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/Score.h"
#include "rules/activities/TaskConditions.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>
#include <map>
#include <string>

namespace localserver {

using namespace PROTO_TASKCOND;

namespace {

// Convoys, defences and floors of the tower. The endless mode can't be completed.
bool CanBeCompleted(EMatchMode mode) {
  using enum EMatchMode;
  return mode == EMatchModePVEEscort || mode == EMatchModePVEDefend || mode == EMatchModeClimbingTower;
}

bool InVehicle(const StdTaskComplete& condition, const BattleResult::Of& of) {
  // A ConditionP3 of 0 accepts any vehicle.
  return !condition.ConditionP3 || std::uint32_t(condition.ConditionP3) == of.report.stdVehicleID;
}
std::int64_t DamageDone(const BattleResult::Of& of) { return of.Stat(BATTLEPROP::EBattleStatAtkOut); }

// What this battle adds to the count of a condition.
std::int64_t ProgressIn(const StdTaskComplete& condition, const BattleResult& result, const BattleResult::Of& of) {
  const bool won = result.Won(of);
  switch (condition.completeCondition) {
    case ETaskCondType_FightCount:
    case ETaskCondType_BattleCount: return 1;
    case ETaskCondType_VehicleFightCount: return InVehicle(condition, of);
    case ETaskCondType_Win: return won;
    case ETaskCondType_Lose: return result.Lost(of);
    case ETaskCondType_NoHurtWin: return won && !of.Stat(BATTLEPROP::EBattleStatTotalDamage);
    case ETaskCondType_AtkOutMaxWin:
      return won && std::ranges::none_of(result.seats, [&](const BattleResult::Of& other) {
               // Only a greater damage in the same camp spoils it, so two winners with 900 each
               // both count.
               return other.camp == of.camp && DamageDone(other) > DamageDone(of);
             });
    case ETaskCondType_VehicleDemage: return InVehicle(condition, of) ? DamageDone(of) : 0;
    case ETaskCondType_VehicleDestroy: return InVehicle(condition, of) ? of.Stat(BATTLEPROP::EBattleStatAtkKill) : 0;
    case ETaskCondType_MVP: return of.report.mvp == 1;
    case ETaskCondType_TeamFightCount:
      return std::ranges::any_of(result.seats, [&](const BattleResult::Of& other) {
        // Without the first check the player's own seat would pass as a team mate. Seats without a
        // role don't count as one either.
        return &other != &of && !other.role.empty() && other.camp == of.camp && of.report.teamMatch &&
               other.report.teamMatch == of.report.teamMatch;
      });
    case ETaskCondType_CompletePVE: return won && CanBeCompleted(result.matchMode);
    case ETaskCondType_CompleteRacing: return of.raceTime > 0;
  }
  // All other conditions add up the battle's stats that the rules count for them, which can be
  // several.
  std::int64_t sum = 0;
  for (const auto& [stat, value] : of.stats)
    if (TaskConditions::Counts(condition, std::uint32_t(stat))) sum += value;
  return sum;
}

// On some floors of the tower players drive several vehicles in turn. The battle counts for each of them.
bool CountsForTask(const TaskBook::Task& task, std::uint32_t vehicle, const BattleResult::Of* battle) {
  // Did passes vehicle 0 and no battle, so a task bound to a vehicle advances through battles
  // only.
  return !task.vehicle || task.vehicle == vehicle || (battle && battle->driven.contains(task.vehicle));
}

// The counter of a condition. Rows that ask for the same thing share it.
std::string NameOf(const StdTaskComplete& condition) {
  // The goal isn't part of the name: rows for 5 and for 10 wins share a counter. Rows to be met
  // within one battle get another, since they keep a best value and not a sum.
  const bool byWeapon = condition.completeCondition == ETaskCondType_WeaponDamage;
  return Format("did {0} {1}{2}", condition.completeCondition, byWeapon ? condition.ConditionP7 : condition.ConditionP3,
                condition.superposition ? "" : " at once");
}

}  // namespace

TaskCounts::TaskCounts(Lobby& lobby) : lobby_(lobby) {
  // Fills the counters with what players had done before these existed.
  const auto had = [](const char* career, int condition) {
    // The name must match what NameOf builds for a row without a vehicle that adds up over
    // battles. OR IGNORE keeps counters that already exist, so running this again doesn't
    // overwrite newer counts.
    return Format(
        "INSERT OR IGNORE INTO tally SELECT role, 'did {0} 0', period, count FROM tally WHERE name = 'career.{1}'",
        condition, career);
  };
  lobby.Tables("task counts", {had("battles", ETaskCondType_FightCount), had("wins", ETaskCondType_Win),
                               had("kills", ETaskCondType_Killed), had("damage", ETaskCondType_AtkOut)});
  lobby.Part<Fights>().OnEnded([this](BattleResult& result) { Count(result); });
  for (const ETaskCondType rank : {ETaskCondType_PlayerLevel, ETaskCondType_RoleLevel})
    Knows(rank, [](const Player& player, const StdTaskComplete&) { return player.Level(); });
  // "@task" completes all tasks, "@task daily" those of one book
  lobby.Cheat("task", [this](Player& player, const Lobby::Words& words) -> std::string {
    Finish(player, words.empty() ? "" : words[0]);
    return "Done: claim the rewards";
  });
}

void TaskCounts::Follow(const TaskBook& book, Moved moved) {
  // The book is copied, but its name and mail text are views, so the text they point to must
  // outlive this object.
  books_.push_back({book, std::move(moved)});
  lobby_.Part<UnclaimedRewards>().Add(book);
}

void TaskCounts::Finish(Player& player, std::string_view name) const {
  // Books share counters: finishing the tasks of one may complete tasks of the next.
  std::vector<std::vector<TaskBook::Task>> running;
  for (const auto& [book, moved] : books_) {
    // Books that weren't asked for get an empty list, so that the indexes of `running` and
    // `books_` stay the same for the second loop.
    running.push_back(name.empty() || name == book.name ? book.tasks(player) : std::vector<TaskBook::Task>());
    std::erase_if(running.back(), [&](const TaskBook::Task& task) { return book.StatusOf(player, task) != kTaskRuns; });
  }
  for (std::size_t i = 0; i < books_.size(); ++i) {
    std::vector<std::uint32_t> done;
    for (const TaskBook::Task& task : running[i]) {
      books_[i].book.Finish(player, task);
      done.push_back(task.id);
    }
    if (!done.empty() && books_[i].moved) books_[i].moved(player, done, nullptr);
  }
}

bool TaskCounts::IsState(const StdTaskComplete& condition) const {
  return states_.contains(condition.completeCondition);
}

std::int64_t TaskCounts::Ever(const Player& player, const StdTaskComplete& condition) const {
  const auto state = states_.find(condition.completeCondition);
  return state != states_.end() ? state->second(player, condition) : std::int64_t(EverOf(player, condition));
}
Counter TaskCounts::EverOf(const Player& player, const StdTaskComplete& condition) const {
  return player.Tally(NameOf(condition), Period::Ever);
}

void TaskCounts::Did(const Player& player, What what, std::int64_t count, std::uint32_t about) {
  Advance(
      player,
      [&](const StdTaskComplete& condition) -> std::int64_t {
        // With ConditionP3 at 0 anything counts; with 12 only a report about 12 does.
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
    // The role is checked before lobby_.Of needs it.
    if (!role || of.report.noFule || !HasFought(of)) continue;
    Advance(
        lobby_.Of(role), [&](const StdTaskComplete& condition) { return ProgressIn(condition, result, of); },
        of.report.stdVehicleID, &of);
  }
}

// What was done for a condition.
struct TaskCounts::Progress {
  const StdTaskComplete* row;
  std::int64_t more;
  bool inBattle;
  bool everNearer = false;  // the count of all the player's time has come nearer to the goal

  // The count after it. If the condition must be met within one battle, the best battle counts.
  std::int64_t AddedTo(std::int64_t count) const {
    // From a count of 3, a battle that adds 2 gives 5 if the row adds up over battles. If it must
    // be met at once the count stays 3, and a battle with 4 makes it 4. Outside of battles the
    // amount is always added.
    return inBattle && !row->superposition ? std::max(count, more) : count + more;
  }
};

void TaskCounts::Advance(const Player& who, const Amount& amount, std::uint32_t vehicle, BattleResult::Of* battle) {
  // Moved takes a Player that can be changed, and callers pass a const one. EndDays has to stay
  // ahead of the counting, so that new progress doesn't fall into a day that is over.
  Player player = who;
  lobby_.EndDays(player);
  // Must run before the books are visited: tasks that use lifetime counts read the new values and
  // the everNearer flags from it.
  const AllProgress progress = CountEver(player, amount, battle != nullptr);
  if (progress.empty()) return;
  for (const auto& [book, moved] : books_) {
    std::vector<std::uint32_t> nearer;
    for (const TaskBook::Task& task : book.tasks(player))
      if (CountsForTask(task, vehicle, battle) && AdvanceTask(player, book, task, progress)) nearer.push_back(task.id);
    if (!nearer.empty() && moved) moved(player, nearer, battle);
  }
}

// Adds to the counts of all the player's time, which no task resets.
TaskCounts::AllProgress TaskCounts::CountEver(const Player& player, const Amount& amount, bool inBattle) const {
  AllProgress progress;
  std::map<std::string, std::pair<std::int64_t, std::int64_t>> counts;  // before and after; conditions can share one
  for (const StdTaskComplete& row : GetMetaDataMap<StdTaskComplete>()) {
    const std::int64_t more = amount(row);
    if (more <= 0) continue;
    // The earlier value of a state isn't known here, so it is always taken as nearer, and its
    // tasks are reported even if the value is the same.
    Progress step{.row = &row, .more = more, .inBattle = inBattle, .everNearer = IsState(row)};
    if (!IsState(row)) {
      // Each shared counter is raised only by the first row that names it. With goals of 5 and 10
      // wins, a count of 4 and one more win, the first row stores 5 and the second reuses 4 and 5.
      // Adding per row would give 6.
      const auto [found, isNew] = counts.try_emplace(NameOf(row));
      auto& [before, after] = found->second;
      if (isNew) {
        Counter count = EverOf(player, row);
        before = count;
        after = step.AddedTo(before);
        if (after != before) count = after;
      }
      // Judged for each row, since rows with one counter differ in their goals. A goal that was
      // already met isn't reported again.
      step.everNearer = after != before && before < row.ConditionP1;
    }
    progress.emplace(row.protoID, step);
  }
  return progress;
}

// Adds to the task's own counts. Returns whether it has come nearer to its goal.
bool TaskCounts::AdvanceTask(const Player& player, const TaskBook& book, const TaskBook::Task& task,
                             const AllProgress& progress) const {
  bool nearer = false;
  for (const int condition : task.conditions) {
    const auto found = progress.find(condition);
    if (found == progress.end()) continue;
    const Progress& step = found->second;
    // There is no separate count to raise: CountEver has already raised the lifetime counter, and
    // adding here would count the same deed twice.
    if (task.always || IsState(*step.row)) {
      nearer |= step.everNearer;
      continue;
    }
    Counter count = book.CountOf(player, task, condition);
    const std::int64_t before = count, after = step.AddedTo(before);
    // A met goal ends the counting, and a battle that doesn't beat the best one changes nothing.
    // The last step may overshoot: with a goal of 10, 9 plus 5 stores 14, which Reached shows as
    // 10.
    if (before >= step.row->ConditionP1 || after == before) continue;
    count = after;
    nearer = true;
  }
  return nearer;
}

}  // namespace localserver
