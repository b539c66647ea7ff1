/*
 * Lists the open invitations and lets the player accept or refuse them. A row keeps its own copy
 * of an invitation and answers through InvitManager, by the role ID of whoever sent it. The
 * manager's OnChange leads back to ReloadDatas, which closes the panel once nothing is left.
 */
#include "match/invitations/InvitExpendUILogic.h"

#include "engine/ui/controls/spending_button.h"
#include "match/team/VehicleRange.h"
#include "resources/looks/Players.h"
#include "rules/lobby/Errors.h"
#include "state/lobby/unlock/Refusals.h"
#include "tables/enums.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/teams/TeamRooms.h"

std::string InvitedTo(const TsTeamInvitation& invitation) {
  // Custom rooms are told by MatchMode, before StdModeId is looked up. A mode without a table row
  // gives an empty text.
  if (EMatchMode(invitation.MatchMode) == EMatchMode::EMatchModeCustom) return L("ID_FreedomModeTitle");
  const auto* mode = GetMetaData<StdTeamMode>(invitation.StdModeId);
  return mode ? WithRange(L(NameOfMode(*mode)), *mode) : "";
}

bool AcceptInvitation(const std::string& from) {
  if (!HasTeammates()) return InvitManager::Ins().Accept(from);
  UIHelper::ShowToast({UICommon::TextOfRefusal(eTeam_InTeam)});
  return false;
}

void ExpendInvitItemUI::LoadUI() {
  need("SureButton").click({*this, [this](const Ref<engine::Node>&) {
                              // Passes a copy of the ID, because the manager's OnChange can refill
                              // this row, and with it mTData, before the call returns.
                              if (AcceptInvitation(std::string(mTData.InvitationRoleID))) OnJoin();
                            }});
  need("CancleButton").click({*this, [this](const Ref<engine::Node>&) {
                                InvitManager::Ins().DelInvitMessage(std::string(mTData.InvitationRoleID));
                              }});
}

void ExpendInvitItemUI::ReloadDatas(TsTeamInvitation invitation) {
  if (mTData.InvitationRoleID != invitation.InvitationRoleID)  // a new one has moved the rows under the finger
    for (const char* button : {"SureButton", "CancleButton"}) Find<engine::SpendingButton>(button)->Restart();
  // Must be set before the request below, since UpdateUserInfo compares the answer with it.
  mTData = std::move(invitation);
  UpdateLabel("ModeLabel", InvitedTo(mTData));
  OtherRoles::Ins().GetOtherRoleInfo(mTData.InvitationRoleID, {this, &ExpendInvitItemUI::UpdateUserInfo});
}
void ExpendInvitItemUI::UpdateUserInfo(const OtherRoleInfo& who) {
  // The answer can arrive when the row already shows somebody else's invitation, and is dropped
  // then.
  if (who.roleId != mTData.InvitationRoleID) return;
  UpdateLabel("UserName", who.about.RoleName);
  UpdateActive("Vip", who.about.vip_level > 0);
  UpdateSprite("Vip", UICommonUtil::GetVipSprite(who.about.vip_level));
  UpdateTexture("RankIcon", UICommonUtil::MilitaryRankPicture(who.about.Level));
  UpdateTexture("FlagIcon", UICommonUtil::CountryFlagPicture(int(who.about.country)));
}

void InvitExpendUILogic::LoadResource() {
  ClosesWith("CloseButton", &InvitExpendUILogic::OnClose);
  // The list would cover the team's room.
  mUIgrid.OnNew([this](ExpendInvitItemUI& row) { row.OnJoin = {this, &InvitExpendUILogic::OnClose}; });
  need("InvitItems", mUIgrid);
}

void InvitExpendUILogic::ShowUI(const Param& param) {
  Listen(InvitManager::Ins().OnChange, &InvitExpendUILogic::ReloadDatas);
  mUIgrid.Clear();  // begins with the newest one again
  Screen::ShowUI(param);
}

void InvitExpendUILogic::ReloadDatas() {
  // A copy, because the grid takes the list over while the manager keeps its own. Expired
  // invitations are already gone from it, so the panel also closes when the last one has run out.
  std::vector<TsTeamInvitation> all = InvitManager::Ins().ListTeamInvit();
  if (all.empty()) return OnClose();
  mUIgrid.Show(std::move(all), &ExpendInvitItemUI::ReloadDatas, kKeepPlace);
}

void InvitExpendUILogic::OnClose() {
  // The owner has pushed this panel, so the owner takes it off. Without one, nothing happens.
  if (GetOwner()) GetOwner()->PopAllUI();
}
