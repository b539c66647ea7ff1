/*
 * Shows one newcomer's tasks to the veteran and claims the rewards for them. ShowUI takes the role
 * from its parameter, ReloadDatas reads that newcomer's awards again on each change of
 * SolderFriendDataManager, and a claim is sent with both the role and the task.
 */
#include "social/comrades/SolderAwardUILogic.h"

#include "base/Format.h"
#include "state/social/comrades/ComradeRequests.h"
#include "state/social/comrades/SolderFriendDataManager.h"
#include "state/social/people/OtherRoles.h"
#include "ui/language/StringMessageLoc.h"

#include <functional>

void SolderAwardUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("TaskView", mTasks);
  mTasks.OnClaim = {*this, [this](std::uint32_t task) {
                      mTasks.wait.Around([&] { DepotStageEvent::SendToServerSolderAward(mNewcomer, task); });
                    }};
}

void SolderAwardUILogic::ShowUI(const Param& param) {
  // An empty parameter keeps the newcomer of the last opening.
  if (const std::string role = param.Text(); !role.empty()) mNewcomer = role;
  Listen(SolderFriendDataManager::Ins().changed, &SolderAwardUILogic::ReloadDatas);
  Screen::ShowUI(param);
  UpdateScrollViewReposition("TaskView");
}

void SolderAwardUILogic::ReloadDatas() {
  const auto who = OtherRoles::Ins().GetOtherRoleInfo(mNewcomer);
  // The name stays empty while OtherRoles has no entry for the role.
  UpdateLabel("AwardTitle", Format(L("ID_SolderAwardPreviewTitle"), who ? std::string(who->about.RoleName) : ""));
  mTasks.Show(SolderFriendDataManager::Ins().GetSolderOldAwardList(mNewcomer),
              std::int64_t(std::hash<std::string>()(mNewcomer)));
}
