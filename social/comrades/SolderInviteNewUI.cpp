/*
 * Shows the veteran their invite code, their newcomers followed by the open requests, and the
 * reward boxes. ReloadDatas fills all of it again on each change of SolderFriendDataManager, and
 * each InviteItem sets its buttons by whether its role is already a comrade. Agreeing, refusing
 * and removing just send a request; the lists change when the server's messages reach the data
 * manager. Taps on a person and looks at awards go to the owner through OnTap and OnAwards.
 */
#include "social/comrades/SolderInviteNewUI.h"

#include "base/Format.h"
#include "engine/platform.h"
#include "social/share/ShareManager.h"
#include "state/social/comrades/ComradeRequests.h"
#include "state/social/comrades/SolderFriendDataManager.h"
#include "state/social/share/ShareRequests.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>

// The dialog is only named as a template argument here, so a declaration is enough.
class TimeDialogUILogic;

namespace {

// Removing a comrade is a serious step, so the button only works after some seconds.
void AskToRemove(const std::string& role) {
  constexpr float kSeconds = 20;
  const auto who = OtherRoles::Ins().GetOtherRoleInfo(role);
  TimeDiaLogData question;
  question.Desc = Format(L("ID_RemoveConfirm"), who ? std::string(who->about.RoleName) : "");
  question.OKStr = L("ID_SolderLetGo");
  // Holds its own copy of the role, because the answer comes long after this function has
  // returned.
  question.OKCallback = [role] { DepotStageEvent::SendToServerSolderDel(role); };
  question.CancelStr = L("ID_Cancel");
  question.mProTime = kSeconds;
  UISubsystem::PushUIPlugin<TimeDialogUILogic>(nullptr, question);
}

}  // namespace

// ---- InviteItem: one newcomer

void InviteItem::ReloadDatas(std::string role) {
  const SolderFriendDataManager& comrades = SolderFriendDataManager::Ins();
  const bool led = comrades.GetInviteType(role) == InviteType::E_Solder, waits = comrades.HaveCanReceiveTask(role);
  UpdateActive("InviteCloseButton", led);
  UpdateActive("RewardParent", led);
  UpdateActive("ApplyParent", !led);
  // Exactly one of these two buttons is active. Both open the newcomer's awards, and the second
  // one tells that a reward is waiting.
  UpdateActive("CheckButton", !waits);
  UpdateActive("CanGetButton", waits);
  // The role is moved away here, so this call stays last.
  PersonCell::ReloadDatas(std::move(role));
}

// ---- SolderInviteNewUI: the panel

void SolderInviteNewUI::LoadResource() {
  need("CopyButton").click(this, &SolderInviteNewUI::OnCopy);
  need("ShareButton").click(this, &SolderInviteNewUI::OnShare);
  mInvited.OnNew([this](InviteItem& card) {
    const PersonCell::Action look = {*this, [this](const std::string& role) { OnAwards(role); }};
    card.OnTap = {*this, [this](PersonCell& tapped) { OnTap(tapped); }};
    card.Does("CheckButton", look);
    card.Does("CanGetButton", look);
    card.Does("InviteCloseButton", &AskToRemove);
    card.Does("AgreeButton", &DepotStageEvent::SendToServerSolderAgree);
    card.Does("RefuseButton", &DepotStageEvent::SendToServerSolderRefuse);
  });
  need("InviteScrollView", mInvited);
  need("Way", mBoxes);
  mBoxes.OnClaim = {*this, [this](std::uint32_t box) {
                      mBoxes.wait.Around([&] { DepotStageEvent::SendToServerSolderProgressAward(box); });
                    }};
}

void SolderInviteNewUI::ShowUI(const Param& param) {
  Listen(SolderFriendDataManager::Ins().changed, &SolderInviteNewUI::ReloadDatas);
  Screen::ShowUI(param);
}

void SolderInviteNewUI::ReloadDatas() {
  const SolderFriendDataManager& comrades = SolderFriendDataManager::Ins();
  // The limit and the totals come with the base data; until then the panel is left as it is.
  if (!comrades.base) return;
  std::vector<std::string> roles = comrades.GetSolderList();
  UpdateLabel("InviteCodeNum", comrades.GetSolderCode());
  // Counted before the requests join the list: 3 newcomers and 2 requests show 3 here, but 5 cells
  // below.
  UpdateLabel("FriendNumLabel", Format(L("ID_SolderFriendNum"), roles.size(), comrades.base->Solder_MAX));
  UpdateLabel("BindingNum",
              Format(L("ID_SolderNumTitle"), comrades.base->Solder_Total, comrades.base->Solder_Total_MAX));
  UpdateActive("ShareButton", ShareManager::GetTotalOnOff());
  // Requests come after all newcomers, whose own order already puts waiting rewards first.
  std::ranges::copy(comrades.GetSolderApplyList(), std::back_inserter(roles));
  UpdateActive("UnBindingPrompt", roles.empty());
  UpdateActive("InviteScrollView", !roles.empty());
  // Moves the roles away, so the checks for an empty list have to come before.
  mInvited.Show(std::move(roles), &InviteItem::ReloadDatas, kKeepPlace);
  UpdateLabel("CurrentActiveValue", std::to_string(comrades.GetProgressValue()));
  mBoxes.Show(comrades.GetActiveBoxList(), comrades.GetProgressValue());
}

void SolderInviteNewUI::OnCopy() {
  engine::Module<engine::Desktop>().copyText(SolderFriendDataManager::Ins().GetSolderCode());
  UIHelper::ShowToast({L("ID_Solder_Copied")});
}
void SolderInviteNewUI::OnShare() { DepotStageEvent::SendToServerVehicleMoment(0); }
