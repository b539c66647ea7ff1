#pragma once

#include "crew/members/screens/MemberBigCard.h"
#include "ui/Screen.h"
#include "widgets/items/PublicItemUI.h"

#include <set>

// Who has no place in the crews of one kind of vehicle. The player looks at them one by one, or ticks those who should
// leave.
class MemberLeaveSubUILogic : public Screen {
public:
  TFunctionCallback<MemberDataManager::Member> OnSelect;
  VoidFunctionCallback OnDismiss;  // of those who are ticked
  void LoadResource() override;
  void ShowUI(const Param& type) override;  // MemberVehicleTypeEnum
  void HideUI() override;
  void ReloadDatas() override;
  void ShowType(MemberVehicleTypeEnum type);
  MemberDataManager::Members DismissMemList() const;

private:
  void OnTick(MemberDataManager::Member member);
  void OnSelectStar(int star);  // ticks all who have so many, or none of them
  void RefresDismissMemberNum();

  MemberVehicleTypeEnum mType{};
  std::set<std::string> mTicked;  // their ids
  CellList<MemberLeaveCard> mLeaveMemberList;
};

// What those leave who are dismissed, and the last question.
class MemberBreakSubUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& members) override;  // MemberDataManager::Members
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void OnClickDismiss();
  void SendtoServerDismiss();

  MemberDataManager::Members mDataList;
  CellList<PublicItemUI> mListItemUI;
};
