// What the guild war asks of each member today, and brings him for it (StdTaskArmyBattle).
#include "localserver/activities/TaskCounts.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/Score.h"
#include "localserver/lobby/Errors.h"
#include "localserver/social/guild/GuildWar.h"
#include "protocol/PROTO_ARMYBATTLE.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tables/helpers.h"
#include "tables/rows_guild.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_ARMYBATTLE;

namespace {

enum TaskState : std::uint32_t { kOpen, kDone, kTaken };

// ConditionP3 of the war's rows of StdTaskComplete
enum WarDeed : std::uint32_t { kFought = 1, kWon, kKilled, kFoughtTogether };

std::vector<const StdTaskArmyBattle*> WarTasks() {
  std::vector<const StdTaskArmyBattle*> rows;
  for (const StdTaskArmyBattle& row : GetMetaDataMap<StdTaskArmyBattle>()) rows.push_back(&row);
  std::ranges::sort(rows, {}, &StdTaskArmyBattle::ID);
  return rows;
}

TaskCounts::Task CountOf(const StdTaskArmyBattle& row) {
  return {.name = "war " + std::to_string(row.ID), .condition = int(row.StdTaskComplete), .period = Period::Day};
}
Counter Taken(const Player& player, const StdTaskArmyBattle& row) {
  return player.Tally("war task " + std::to_string(row.ID), Period::Day);
}

stTask Describe(const Player& player, const StdTaskArmyBattle& row) {
  const TaskCounts& counts = player.lobby.Part<TaskCounts>();
  stTask task{.taskstdid = std::uint32_t(row.ID),
              .status = Taken(player, row)                  ? kTaken
                        : counts.Done(player, CountOf(row)) ? kDone
                                                            : kOpen};
  task.progress.push_back({.conditionid = std::uint32_t(row.StdTaskComplete),
                           .progressval = std::uint32_t(counts.Of(player, CountOf(row)))});
  return task;
}

void TellTasks(const Player& player) {
  TSM_ARMYBATTLE_TASK_LIST list;
  for (const StdTaskArmyBattle* row : WarTasks()) list.TaskList.push_back(Describe(player, *row));
  player.Send(std::move(list));
}

void TakeReward(const Player& player, std::uint32_t id) {
  const auto* row = GetMetaData<StdTaskArmyBattle>(id);
  player.lobby.Part<Guilds>().Need(player);
  if (!row || Describe(player, *row).status != kDone) throw Refused(eRoom_NotForSale);
  ++Taken(player, *row);
  player.Give(ReadPairs(*row, "item{}", "number{}", PairRule::SkipEmptyIds));
  player.Send(TSM_ARMYBATTLE_TASK_UPDATE{.Task = Describe(player, *row)});
}

void CountDeeds(Lobby& lobby, const BattleResult& result) {
  if (result.matchMode != GuildWar::kMode) return;
  for (const BattleResult::Of& of : result.seats) {
    Player player = lobby.Of(RoleOf(of.role));
    if (!player.role || !HasFought(of)) continue;
    const auto did = [&](WarDeed deed, std::int64_t count) {
      if (count > 0) lobby.Part<TaskCounts>().Did(player, PROTO_TASKCOND::ETaskCondType_ArmyBattle, count, deed);
    };
    did(kFought, 1);
    did(kWon, result.Won(of) && of.present);
    did(kKilled, of.Stat(BATTLEPROP::EBattleStatAtkKill));
    did(kFoughtTogether, std::ranges::any_of(result.seats, [&](const BattleResult::Of& mate) {
          return &mate != &of && !mate.role.empty() && mate.camp == of.camp &&
                 mate.report.army_name == of.report.army_name;
        }));
  }
}

}  // namespace

void WarTaskFeature(Lobby& lobby) {
  Guilds& guilds = lobby.Part<Guilds>();
  lobby.Part<TaskCounts>().Add({.open =
                                    [&guilds](const Player& player) {
                                      std::vector<TaskCounts::Task> open;
                                      if (guilds.Of(player.role))
                                        for (const StdTaskArmyBattle* row : WarTasks()) open.push_back(CountOf(*row));
                                      return open;
                                    },
                                .moved = [](Player& player, BattleResult::Of*) { TellTasks(player); }});
  lobby.Part<Fights>().OnEnded([&lobby](BattleResult& result) { CountDeeds(lobby, result); });
  guilds.OnWelcome([](const Player& player, const Guild&) { TellTasks(player); });
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_ARMYBATTLE, CM_ARMYBATTLE_TASK_REQUEST, [](Player& player) { TellTasks(player); });
  lobby.On([](Player& player, const TCM_ARMYBATTLE_TASK_REWARD& wish) { TakeReward(player, wish.TaskID); });
}
