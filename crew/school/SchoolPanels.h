#pragma once

#include "crew/members/screens/MemberBigCard.h"
#include "ui/Screen.h"
#include "widgets/obtain/PublicBigItemUI.h"

#include <optional>

// The panels of the school's screen (MemberSchoolMainUILogic.h). They lie over it.

// What a draw has brought: one by one, and whoever is worth it gets a card of their own in between.
class MemberSchoolRewardUILogic : public Screen {
public:
  TFunctionCallback<MemberDataManager::Member> OnMember;  // shows them, and then says PlayRewardItemEffect
  std::shared_ptr<ItemData> MustDropItem;                 // what was certain; null: nothing

  void LoadResource() override;
  void ShowUI(const Param& items) override;  // ObtainItemData
  void HideUI() override;
  bool IsHidePreUI() const override { return false; }

  void PlayRewardItemEffect();
  bool IsCanClose() const { return mNext == mItems.Count() && !mTurned; }

private:
  void OnUpdate(float seconds) override;
  void OnClickClose();
  void Finish();  // of the one that has come last

  CellList<PublicBigItemUI> mItems;
  int mNext = 0;
  std::shared_ptr<ItemData> mTurned;  // it has just come
  float mWait = 0;                    // s until it is looked at
  bool mStopped = false;              // somebody's card lies above
};

// Somebody who has joined, in large.
class MemberGetRewarMemberUIlogic : public Screen {
public:
  VoidFunctionCallback OnClosed;
  void LoadResource() override;
  void ShowUI(const Param& member) override;  // MemberData
  void HideUI() override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void OnClickCloseButton() { GetOwner()->PopUIBase(); }
  void PlayGlow();

  MemberDataManager::Member mMD;
  std::shared_ptr<MemberBigCard> mbc;
};

// Who may come with a draw, as they can become.
class MeberSchoolShopViewUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& preview) override;  // row of StdPreview
  bool IsHidePreUI() const override { return false; }

private:
  void OnClickCloseButton() { GetOwner()->PopUIBase(); }
  CellList<MemberBigCard> mPreviewMemberItems;
};

// All who may come with a draw, the best first.
MemberDataManager::Members MembersOfPreview(int preview);
