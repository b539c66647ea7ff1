#pragma once

#include "ui/Screen.h"
#include "widgets/crew/MemberBigCard.h"
#include "widgets/items/PublicItemUI.h"

#include <set>

// Members without a place in the crews of one kind of vehicle. The player looks at them one by one, or selects those to
// dismiss.
class MemberLeaveSubUILogic : public Screen {
public:
  TFunctionCallback<MemberDataManager::Member> OnSelect;
  VoidFunctionCallback OnDismiss;  // for the selected ones
  void LoadResource() override;
  void ShowUI(const Param& type) override;  // MemberVehicleTypeEnum
  void ReloadDatas() override { ShowList(kKeepPlace); }
  void ShowType(MemberVehicleTypeEnum type);
  MemberDataManager::Members DismissMemList() const;

private:
  void ShowList(const WrapReload& place = {});  // from the start, or where it is
  void OnTick(MemberDataManager::Member member);
  void OnSelectStar(int star);  // lists only those with so many stars; again: all
  void OnSelectAll();           // ticks all who are listed; again: none of them
  MemberDataManager::Members Listed() const;
  void RefresDismissMemberNum();

  MemberVehicleTypeEnum mType{};
  std::set<std::string> mTicked;  // their ids
  int mStar = 0;                  // 0: all are listed
  CellList<MemberLeaveCard> mLeaveMemberList;
};

// The refund for dismissed members, and the final question.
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
