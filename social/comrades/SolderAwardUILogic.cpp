#include "social/comrades/SolderAwardUILogic.h"

#include "base/Format.h"
#include "social/comrades/ComradeRequests.h"
#include "social/people/OtherRoles.h"
#include "ui/language/StringMessageLoc.h"

void SolderAwardItem::LoadUI() {
  need("Items", mItems);
  need("GetButton").click({*this, [this](const Ref<engine::Node>&) { OnReceive(mTData.id); }});
}

void SolderAwardItem::ReloadDatas(SolderAward award) {
  mTData = std::move(award);
  const bool waits = mTData.state == CarnivalTaskFinishState::E_Finish;
  const bool taken = mTData.state == CarnivalTaskFinishState::E_Received;
  UpdateLabel("Process", mTData.text);
  UpdateActive("GetButton", waits);
  UpdateActive("GetButtonLabel", !waits);
  if (!waits) UpdateLabel("GetButtonLabel", L(taken ? "ID_OP_Received" : "ID_OP_UnFinished"));
  mItems.Show(mTData.rewards, [](PublicRewardItem& cell, const ItemCount& reward) {
    cell.RefreshRewardInfo(int(reward.id), std::uint32_t(reward.count));
  });
}

void SolderAwardUILogic::LoadResource() {
  ClosesWith("CloseButton", &SolderAwardUILogic::OnCloseClick);
  mTasks.OnNew([this](SolderAwardItem& cell) {
    cell.OnReceive = {*this, [this](std::uint32_t task) { DepotStageEvent::SendToServerSolderAward(mNewcomer, task); }};
  });
  need("TaskView", mTasks);
}

void SolderAwardUILogic::ShowUI(const Param& param) {
  if (const std::string role = param.Text(); !role.empty()) mNewcomer = role;
  Listen(SolderFriendDataManager::Ins().changed, &SolderAwardUILogic::ReloadDatas);
  Screen::ShowUI(param);
}

void SolderAwardUILogic::ReloadDatas() {
  const auto who = OtherRoles::Ins().GetOtherRoleInfo(mNewcomer);
  UpdateLabel("AwardTitle", Format(L("ID_SolderAwardPreviewTitle"), who ? std::string(who->about.RoleName) : ""));
  mTasks.Show(SolderFriendDataManager::Ins().GetSolderOldAwardList(mNewcomer), &SolderAwardItem::ReloadDatas,
              kKeepPlace);
}
