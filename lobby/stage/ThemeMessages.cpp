#include "core/stage/IStageEventProcessor.h"
#include "core/stage/StageSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TITLE.h"
#include "scene/SceneSubsystem.h"
#include "social/titles/TitleNameManager.h"
#include "widgets/UIHelper.h"

using namespace PROTO_TITLE;

namespace {

// Of what the player wears, the hall's look concerns the lobby itself: it leaves for the other hall and comes back.
void ReceiveTitleInfo(const TSM_TITLE& all) {
  TitleNameManager::Ins().ReceiveTitleInfo(all);
  bool changed = false;
  for (const std::uint32_t id : all.equip_list) changed |= SceneSubsystem::SetDeportThemeID(int(id));
  if (changed) StageSubsystem::EnterReplaceDepotStage();
}

}  // namespace

std::span<const StageMessage> ThemeMessages() {
  static constexpr StageMessage kMessages[] = {
      {PROTO_CMD_TYPE::CMD_TYPE_TITLE, SVR_CMD::SM_TITLE, Told<ReceiveTitleInfo>},
      {PROTO_CMD_TYPE::CMD_TYPE_TITLE, SVR_CMD::SM_SEND_ERROR,
       [](const TSM_SEND_ERROR& refused) { UIHelper::ShowSvrReceiveErrorMsg(refused.error); }}};
  return kMessages;
}
