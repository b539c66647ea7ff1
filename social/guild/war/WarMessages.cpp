/*
 * Sends what the server tells about the guild war to whoever keeps it: the state and the asks to
 * LegionWarManger, the tasks to its Tasks, the ranking to RankBoards, and errors straight to the
 * player.
 */
#include "core/stage/IStageEventProcessor.h"
#include "match/RankBoard.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "social/guild/war/LegionWarManger.h"
#include "widgets/UIHelper.h"

namespace {
// Lets one handler serve the message types that differ only in which Take overload they reach.
template <class T> void KeepWar(const T& told) { LegionWarManger::Ins().Take(told); }
}  // namespace

std::span<const StageMessage> WarMessages() {
  using namespace PROTO_ARMYBATTLE;
  using namespace PROTO_ARMY_FRAME;
  constexpr auto kGuild = PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_ARMY_FRAME;
  constexpr auto kWar = PROTO_CMD_TYPE::CMD_TYPE_ARMYBATTLE;
  // Static, because the returned span only points into this table.
  static constexpr StageMessage kMessages[] = {
      {kGuild, SM_ARMY_BATTLE_ASK, Told<KeepWar<TSM_ARMY_BATTLE_ASK>>},
      {kGuild, SM_ARMY_BATTLE_RANK, [](const TSM_ARMY_BATTLE_RANK& told) { RankBoards::Ins().Take(told); }},
      {kWar, SM_ARMYBATTLE_INFO, Told<KeepWar<TSM_ARMYBATTLE_INFO>>},
      {kWar, SM_ARMYBATTLE_TASK_LIST,
       [](const TSM_ARMYBATTLE_TASK_LIST& told) { LegionWarManger::Ins().Tasks.Replace(told.TaskList); }},
      {kWar, SM_ARMYBATTLE_TASK_UPDATE,
       [](const TSM_ARMYBATTLE_TASK_UPDATE& told) { LegionWarManger::Ins().Tasks.Update(*told.Task); }},
      {kWar, PROTO_ARMYBATTLE::SM_SEND_ERROR,
       [](const TSM_SEND_ERROR& told) { UIHelper::ShowSvrReceiveErrorMsg(told.error); }},
  };
  return kMessages;
}
