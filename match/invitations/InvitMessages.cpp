#include "core/stage/IStageEventProcessor.h"
#include "core/stage/StageSubsystem.h"
#include "match/invitations/InvitUILogic.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/match/invitations/InvitManager.h"
#include "tables/enums.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "widgets/UIHelper.h"

namespace {

// Friends can invite players as soon as their battle is over, while these still see its end or load the lobby. And a
// change of scene takes the window along.
void ShowInvitations() {
  if (InvitManager::Ins().ListTeamInvit().empty()) return;
  UIHelper::OnLoadingClosed(ShowInvitations);
  if (StageSubsystem::CurStateType() == StageType_Arena || UIHelper::IsLoading()) return;
  UISubsystem::GetUIPlugin<InvitUILogic>([](const Ref<InvitUILogic>& ui) {
    if (ui && !ui->IsVisible()) ui->ShowUI({});
  });
}

void ReceiveMatchTeamINVITATION(const PROTO_TEAM::TSM_TEAM_INVITATION& invitation) {
  // A mode that is newer than this game: the player would be in a team that no screen shows.
  const bool isRoom = EMatchMode(invitation.MatchMode) == EMatchMode::EMatchModeCustom;
  if (!isRoom && !GetMetaData<StdTeamMode>(invitation.StdModeID)) return;
  InvitManager::Ins().AddInvitMessage(invitation);
  ShowInvitations();
}

}  // namespace

std::span<const StageMessage> InvitMessages() {
  static constexpr StageMessage kMessages[] = {
      {PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM, PROTO_TEAM::SM_TEAM_INVITATION, HandledBy<ReceiveMatchTeamINVITATION>}};
  return kMessages;
}
