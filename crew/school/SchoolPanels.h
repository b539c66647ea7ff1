#pragma once

#include "ui/Screen.h"
#include "widgets/crew/MemberBigCard.h"
#include "widgets/obtain/PublicBigItemUI.h"

#include <optional>

// The panels of the school's screen (MemberSchoolMainUILogic.h), drawn over it.

// The results of a draw, one by one; special ones are shown on a large card in between.
class MemberSchoolRewardUILogic : public Screen {
public:
  TFunctionCallback<MemberDataManager::Member> OnMember;  // shows them, then calls PlayRewardItemEffect
  std::shared_ptr<ItemData> MustDropItem;                 // what was certain; null: nothing

  void LoadResource() override;
  void ShowUI(const Param& items) override;  // ObtainItemData
  void HideUI() override;
  bool IsHidePreUI() const override { return false; }

  void PlayRewardItemEffect();
  bool IsCanClose() const { return next_ == items_.Count() && !turned_; }

private:
  void OnUpdate(float seconds) override;
  void OnClickClose();
  void Finish();  // of the one that has come last
  void ExplainCopies();

  CellList<PublicBigItemUI> items_;
  std::shared_ptr<ObtainItemData> come_;  // all that is shown
  int next_ = 0;
  std::shared_ptr<ItemData> turned_;  // it has just come
  float wait_ = 0;                    // s until it is looked at
  bool stopped_ = false;              // a large card is above it
};

// A new member, in large.
class MemberGetRewarMemberUIlogic : public Screen {
public:
  VoidFunctionCallback OnClosed;
  void LoadResource() override;
  void ShowUI(const Param& member) override;  // MemberData
  void HideUI() override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void PlayGlow();

  MemberDataManager::Member member_;
  std::shared_ptr<MemberBigCard> card_;
  int cards_ = 0;  // that were shown
};

// Members that a draw can give, fully developed.
class MeberSchoolShopViewUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& preview) override;  // row of StdPreview
  bool IsHidePreUI() const override { return false; }

private:
  CellList<MemberBigCard> previewMemberItems_;
};

// All members that a draw can give, the best first.
MemberDataManager::Members MembersOfPreview(int preview);
