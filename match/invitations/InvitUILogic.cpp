#include "match/invitations/InvitUILogic.h"

#include "base/Clock.h"
#include "match/MatchRequests.h"
#include "match/invitations/InvitManager.h"
#include "tables/rows_match.h"
#include "tables/store.h"
#include "ui/TweenPlayback.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

class MatchTimeUILogic;

namespace {
constexpr double kSeen = 12;  // s
constexpr int kComes = 1;     // tween group
}  // namespace

void InvitUILogic::LoadResource() {
  need("SureButton").click(this, &InvitUILogic::OnAgree);
  need("CancleButton").click(this, &InvitUILogic::OnRefuse);
  need("TeamFlag").click({*this, [this](const Ref<engine::Node>&) { Unfold(true); }});
}

void InvitUILogic::ShowUI(const Param& param) {
  Listen(InvitManager::Ins().OnChange, &InvitUILogic::ReloadDatas);
  Screen::ShowUI(param);
}
void InvitUILogic::HideUI() {
  Unlisten(InvitManager::Ins().OnChange, &InvitUILogic::ReloadDatas);
  mShown.clear();
  Screen::HideUI();
}

void InvitUILogic::ReloadDatas() {
  const auto& all = InvitManager::Ins().ListTeamInvit();
  if (all.empty() || UISubsystem::IsVisible<MatchTimeUILogic>()) return HideUI();
  const TsTeamInvitation& newest = all.front();
  if (std::exchange(mShown, newest.InvitationRoleID) != newest.InvitationRoleID) Unfold(true);
  const auto* mode = GetMetaData<StdTeamMode>(newest.StdModeId);
  UpdateLabel("ModeLabel", mode ? L(mode->dis_name) : "");
  OtherRoles::Ins().GetOtherRoleInfo(newest.InvitationRoleID, {this, &InvitUILogic::UpdateUserInfo});
}

void InvitUILogic::UpdateUserInfo(const OtherRoleInfo& who) {
  if (who.roleId == mShown) UpdateLabel("UserName", who.about.RoleName);
}

void InvitUILogic::Unfold(bool open) {
  mOpen = open;
  mFoldAt = Clock::Now() + kSeen;
  UpdateActive("RightInvitItem", open);
  UpdateActive("TeamFlag", !open);
  if (open) UICommonUtil::PlayTweenByTarget(Find<engine::Node>("RightInvitItem"), kComes, true, {}, false, true);
}

void InvitUILogic::OnUpdate(float) {
  const auto& all = InvitManager::Ins().ListTeamInvit();
  if (all.empty() || all.front().InvitationRoleID != mShown) return ReloadDatas();  // it has ended
  if (!mOpen) return;
  UpdateFillAmount(Find<engine::Sprite>("TimeSprite"), float((mFoldAt - Clock::Now()) / kSeen));
  if (Clock::Now() >= mFoldAt) Unfold(false);
}

void InvitUILogic::OnAgree() {
  const auto& all = InvitManager::Ins().ListTeamInvit();
  if (all.empty()) return HideUI();
  const TsTeamInvitation invitation = all.front();
  DepotStageEvent::SendToServerJoinTeam(invitation.InvitationRoleID, 0, int(invitation.MatchMode), invitation.Password);
  InvitManager::Ins().DelInvitMessage(invitation.InvitationRoleID);
}
void InvitUILogic::OnRefuse() { InvitManager::Ins().DelInvitMessage(std::string(mShown)); }
