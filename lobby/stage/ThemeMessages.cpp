/*
 * Takes in the player's titles from the server, renews the player's own summary and, if an
 * equipped title changes the hall's theme, enters the lobby anew.
 */
#include "core/stage/IStageEventProcessor.h"
#include "core/stage/StageSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TITLE.h"
#include "scene/SceneSubsystem.h"
#include "state/social/people/PeopleRequests.h"
#include "state/social/titles/TitleNameManager.h"
#include "widgets/UIHelper.h"

using namespace PROTO_TITLE;

namespace {

// The hall's theme is one of the player's decorations. To change it, the lobby is left and entered again.
void ReceiveTitleInfo(const TSM_TITLE& all) {
  TitleNameManager::Ins().ReceiveTitleInfo(all);
  DepotStageEvent::RenewOwnSummary();
  bool changed = false;
  // The |= doesn't stop at the first change, unlike ||, so every equipped id is offered as a
  // theme.
  for (const std::uint32_t id : all.equip_list) changed |= SceneSubsystem::SetDeportThemeID(int(id));
  // In another stage, such as a battle, the theme is only set and the stage stays as it is.
  if (changed && StageSubsystem::CurStateType() == StageType_Depot) StageSubsystem::EnterReplaceDepotStage();
}

}  // namespace

std::span<const StageMessage> ThemeMessages() {
  static constexpr StageMessage kMessages[] = {
      {PROTO_CMD_TYPE::CMD_TYPE_TITLE, SVR_CMD::SM_TITLE, HandledBy<ReceiveTitleInfo>},
      {PROTO_CMD_TYPE::CMD_TYPE_TITLE, SVR_CMD::SM_SEND_ERROR,
       [](const TSM_SEND_ERROR& refused) { UIHelper::ShowSvrReceiveErrorMsg(refused.error); }}};
  return kMessages;
}
