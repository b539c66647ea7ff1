#include "core/stage/IStageEventProcessor.h"
#include "core/stage/StageSubsystem.h"
#include "match/invitations/InvitUILogic.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/match/invitations/InvitManager.h"
#include "ui/UISubsystem.h"
#include "widgets/UIHelper.h"

namespace {

// Players in a battle or on their way into one don't get the invitation.
void ReceiveMatchTeamINVITATION(const PROTO_TEAM::TSM_TEAM_INVITATION& invitation) {
  if (StageSubsystem::CurStateType() == StageType_Arena || UIHelper::IsLoading()) return;
  InvitManager::Ins().AddInvitMessage(invitation);
  UISubsystem::GetUIPlugin<InvitUILogic>([](const Ref<InvitUILogic>& ui) {
    if (ui && !ui->IsVisible()) ui->ShowUI({});
  });
}

}  // namespace

std::span<const StageMessage> InvitMessages() {
  static constexpr StageMessage kMessages[] = {
      {PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM, PROTO_TEAM::SM_TEAM_INVITATION, HandledBy<ReceiveMatchTeamINVITATION>}};
  return kMessages;
}
