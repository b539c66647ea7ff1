/*
 * Routes the server's guild war messages to the state that keeps them. Opening times and records
 * go to LegionWarManger, rankings to RankBoards and tasks to the manager's TaskLog, while an error
 * is only shown. Records and rankings arrive under the guild's command type and the rest under the
 * war's own, so the table needs both.
 */
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/match/RankBoard.h"
#include "state/social/guild/war/LegionWarManger.h"

#include <vector>

namespace {
template <class T> void KeepWar(const T& message) { LegionWarManger::Ins().Take(message); }
}  // namespace

std::span<const StageMessage> WarMessages() {
  using namespace PROTO_ARMYBATTLE;
  using namespace PROTO_ARMY_FRAME;
  constexpr auto kGuild = PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_ARMY_FRAME;
  constexpr auto kWar = PROTO_CMD_TYPE::CMD_TYPE_ARMYBATTLE;
  static constexpr StageMessage kMessages[] = {
      {kGuild, SM_ARMY_BATTLE_ASK, HandledBy<KeepWar<TSM_ARMY_BATTLE_ASK>>},
      {kGuild, SM_ARMY_BATTLE_RANK, [](const TSM_ARMY_BATTLE_RANK& message) { RankBoards::Ins().Take(message); }},
      {kWar, SM_ARMYBATTLE_INFO, HandledBy<KeepWar<TSM_ARMYBATTLE_INFO>>},
      {kWar, SM_ARMYBATTLE_TASK_LIST,
       [](const TSM_ARMYBATTLE_TASK_LIST& message) {
         // Handlers get the message as const, so the list is copied before tasks are dropped from
         // it.
         auto tasks = message.TaskList;
         std::erase_if(tasks, [](const stTask& one) { return one.progress.empty(); });  // they ask for nothing
         LegionWarManger::Ins().Tasks.Replace(tasks);
       }},
      {kWar, SM_ARMYBATTLE_TASK_UPDATE,
       [](const TSM_ARMYBATTLE_TASK_UPDATE& message) { LegionWarManger::Ins().Tasks.Update(*message.Task); }},
      {kWar, PROTO_ARMYBATTLE::SM_SEND_ERROR,
       [](const TSM_SEND_ERROR& message) { Services::Ins().ShowRefusal(message.error); }},
  };
  return kMessages;
}
