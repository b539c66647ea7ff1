// Messages about the player's commanders.
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/crew/commanders/CommanderDataManager.h"
#include "ui/language/StringMessageLoc.h"

namespace {

void ReceiveCommanderUpdate(const PROTO_COMMANDER::TSM_COMMANDER_UPDATE& update) {
  using namespace PROTO_COMMANDER;
  CommanderDataManager& store = CommanderDataManager::Ins();
  // Has to be read before the update. It is a copy, so it keeps the old rank for OnRankUp; for a
  // new commander it holds the table's initial values.
  const auto before = store.GetCommander(update.commander->stdID);
  store.UpdateCommander(*update.commander);
  CommanderEvents::Ins().OnCommandersChanged();
  const bool success = update.rank_up == ECOMMANDER_RANKUP_SUCCESS;
  // Other values of `rank_up` mean an ordinary update, which needs no announcement. `before` is
  // empty if the commander has no table row.
  if (!before || (!success && update.rank_up != ECOMMANDER_RANKUP_FAILED)) return;
  if (const auto& celebrate = CommanderEvents::Ins().OnRankUp) return celebrate(*before, success);
  // The player has left the commanders' screen already.
  Services::Ins().Toast(L(success ? "ID_CommanderRankUpSuccess" : "ID_CommanderUpgradeFail"));
}

}  // namespace

std::span<const StageMessage> CommanderMessages() {
  using namespace PROTO_COMMANDER;
  using PROTO_CMD_TYPE::CMD_TYPE_COMMANDER;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_COMMANDER, SM_COMMANDER_LIST,
       [](const TSM_COMMANDER_LIST& list) {
         // Merges one by one and removes nobody; BeginLogin is what empties the list. Listeners
         // are called after the posts are set as well, so they don't see new commanders with old
         // posts.
         for (const TCommander& one : list.commander_list) CommanderDataManager::Ins().UpdateCommander(one);
         CommanderDataManager::Ins().UpdateCommanderSet(list.cur_commanderID, list.commandersecList);
         CommanderEvents::Ins().OnCommandersChanged();
       }},
      {CMD_TYPE_COMMANDER, SM_COMMANDER_UPDATE,
       [](const TSM_COMMANDER_UPDATE& update) { ReceiveCommanderUpdate(update); }},
      {CMD_TYPE_COMMANDER, SM_COMMANDER_SET_UPDATE,
       [](const TSM_COMMANDER_SET_UPDATE& set) {
         // Brings ids only. GetCommander derives the flags and the status from them, so the
         // commanders' records needn't change.
         CommanderDataManager::Ins().UpdateCommanderSet(set.cur_commanderID, set.commandersecList);
         CommanderEvents::Ins().OnCommandersChanged();
       }},
      {CMD_TYPE_COMMANDER, SM_SEND_ERROR,
       [](const TSM_SEND_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
  };
  return kMessages;
}
