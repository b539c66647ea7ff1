// The daily tasks of the guild war for each member, and their rewards (StdTaskArmyBattle).
#include "localserver/activities/TaskCounts.h"
#include "localserver/activities/UnclaimedRewards.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/Score.h"
#include "localserver/social/guild/GuildWar.h"
#include "protocol/PROTO_ARMYBATTLE.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tables/helpers.h"
#include "tables/rows_guild.h"
#include "tables/store.h"

#include <algorithm>
#include <utility>

using namespace localserver;
using namespace PROTO_ARMYBATTLE;

namespace {

// Values of ConditionP3 in StdTaskComplete's rows for the guild war
enum WarDeed : std::uint32_t { kFought = 1, kWon, kKilled, kFoughtTogether };

// Each row of the table becomes one daily task with a single condition. The list is built anew at
// every call and asks nothing about the player; WarTasks adds that check.
std::vector<TaskBook::Task> TasksOfMembers() {
  std::vector<TaskBook::Task> tasks;
  for (const StdTaskArmyBattle& row : GetMetaDataMap<StdTaskArmyBattle>())
    tasks.push_back({.id = std::uint32_t(row.ID), .conditions = {int(row.StdTaskComplete)}, .period = Period::Day});
  return tasks;
}
// Players without a guild get an empty list, so the task book shows them nothing to do or to
// claim.
std::vector<TaskBook::Task> WarTasks(const Player& player) {
  return player.lobby.Part<Guilds>().Of(player.role) ? TasksOfMembers() : std::vector<TaskBook::Task>();
}
constexpr TaskBook kWarTasks{"war", WarTasks,
                             [](const Player&, std::uint32_t id) {
                               return ReadPairs(*GetMetaData<StdTaskArmyBattle>(id), "item{}", "number{}",
                                                PairRule::SkipEmptyIds);
                             },
                             nullptr, "ID_SourceName_103"};

void SendWarTasks(const Player& player) {
  player.Send(TSM_ARMYBATTLE_TASK_LIST{.TaskList = kWarTasks.Records<stTask>(player)});
}

// Runs once for each battle that ended and looks at each seat separately, so one battle can
// advance several deeds of several players.
void CountDeeds(Lobby& lobby, const BattleResult& result) {
  if (result.matchMode != GuildWar::kMode) return;
  for (const BattleResult::Of& of : result.seats) {
    Player player = lobby.Of(RoleOf(of.role));
    if (!player.role || !HasFought(of)) continue;
    // Zero counts are dropped here, so the calls below can pass a plain condition: a lost battle
    // gives 0 and reports nothing.
    const auto did = [&](WarDeed deed, std::int64_t count) {
      if (count > 0) Did(player, PROTO_TASKCOND::ETaskCondType_ArmyBattle, count, deed);
    };
    did(kFought, 1);
    did(kWon, result.Won(of) && of.present);
    did(kKilled, of.Stat(BATTLEPROP::EBattleStatAtkKill));
    // One such mate is enough and more add nothing: three members of a guild in the same camp each
    // get 1, not 2.
    did(kFoughtTogether, std::ranges::any_of(result.seats, [&](const BattleResult::Of& mate) {
          return &mate != &of && !mate.role.empty() && mate.camp == of.camp &&
                 mate.report.army_name == of.report.army_name;
        }));
  }
}

}  // namespace

void WarTaskFeature(Lobby& lobby) {
  // 'war task ' has nine characters and substr counts from 1, so position 10 is where the rest
  // begins: 'war task 7' becomes 'claimed war 7'.
  lobby.Tables("war tasks",
               {"UPDATE tally SET name = 'claimed war ' || substr(name, 10) WHERE name LIKE 'war task %'"});
  kWarTasks.Open(lobby, SendWarTasks);
  lobby.Part<Fights>().OnEnded([&lobby](BattleResult& result) { CountDeeds(lobby, result); });
  lobby.Part<Guilds>().OnWelcome([](const Player& player, const Guild&) { SendWarTasks(player); });
  lobby.Part<Guilds>().OnLeft([](const Player& player, const Guild&, bool) {
    // The tasks are passed directly because WarTasks gives none to a player without a guild, and
    // their earned rewards would then be missed.
    UnclaimedRewards::Mail(player, kWarTasks.from, kWarTasks.Settle(player, TasksOfMembers()));
    SendWarTasks(player);  // none: otherwise the guild's button would keep their red dot
  });
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_ARMYBATTLE, CM_ARMYBATTLE_TASK_REQUEST, SendWarTasks);
  lobby.On([](Player& player, const TCM_ARMYBATTLE_TASK_REWARD& request) {
    kWarTasks.Take(player, request.TaskID);
    TSM_ARMYBATTLE_TASK_UPDATE update;
    // Filled after Take, so that the answer shows the task as the claim left it.
    kWarTasks.Fill(player, *kWarTasks.Find(player, request.TaskID), update.Task.Make());
    player.Send(std::move(update));
    SendWarTasks(player);
  });
}
