/*
 * Shows the newcomer either the field for a veteran's code or, once bound, the veteran's card,
 * along with the task rewards in both cases. ReloadDatas picks the state from SolderOldRoleID on
 * each change of the data. Entering a code sends a request but leaves the text in the field, which
 * ForgetCode empties when OnAsked fires.
 */
#include "social/comrades/SolderBindingOldTaskUI.h"

#include "engine/ui/controls/input_field.h"
#include "state/social/comrades/ComradeRequests.h"
#include "state/social/comrades/SolderFriendDataManager.h"

void SolderBindingOldTaskUI::LoadResource() {
  need("CodeInput", mCode);
  if (mCode) mCode->onSubmit += {*this, [this](const std::string&) { OnEnterCode(); }};
  need("InviteCodeConfirmBtn").click(this, &SolderBindingOldTaskUI::OnEnterCode);
  need("SolderFriend", mVeteran);
  mVeteran->OnTap = {*this, [this](PersonCell& card) { OnTap(card); }};
  need("TaskView", mTasks);
  mTasks.OnClaim = {*this, [this](std::uint32_t task) {
                      mTasks.wait.Around([&] { DepotStageEvent::SendToServerSolderOldAward(task); });
                    }};
}

void SolderBindingOldTaskUI::ShowUI(const Param& param) {
  Listen(SolderFriendDataManager::Ins().changed, &SolderBindingOldTaskUI::ReloadDatas);
  // Other updates, such as those after a lost connection, keep what the player is typing.
  Listen(SolderFriendDataManager::Ins().OnAsked, &SolderBindingOldTaskUI::ForgetCode);
  Screen::ShowUI(param);
  UpdateScrollViewReposition("TaskView");
}

void SolderBindingOldTaskUI::ReloadDatas() {
  const SolderFriendDataManager& comrades = SolderFriendDataManager::Ins();
  const std::string veteran = comrades.SolderOldRoleID();
  // An empty role means that no veteran leads this player yet.
  UpdateActive("InviteCodeParent", veteran.empty());
  UpdateActive("InviteCodeDes2", veteran.empty());
  UpdateActive("BindingOldFriend", !veteran.empty());
  if (!veteran.empty()) mVeteran->ReloadDatas(veteran);
  mTasks.Show(comrades.GetSolderNewAwardList());
}

void SolderBindingOldTaskUI::OnEnterCode() {
  // An empty code sends nothing and leaves hasAsked alone.
  if (!mCode || mCode->Value().empty()) return;
  // Set before the request goes out, so the mark already stands when the answer arrives.
  SolderFriendDataManager::Ins().hasAsked = true;
  DepotStageEvent::SendToServerSolderAdd(mCode->Value());
}
void SolderBindingOldTaskUI::ForgetCode() {
  if (mCode) mCode->SetValue("");
}
