#pragma once

#include "crew/club/MemberClubMainUILogic.h"
#include "net/wait/AnswerWait.h"
#include "widgets/growth/CostView.h"
#include "widgets/growth/LessonPicker.h"

class MemberGetRewarMemberUIlogic;

// A gift that the player has, and how many of it are given.
class GiveGiftItem : public LessonItem {
public:
  using LessonItem::LessonItem;
  void Load(const std::uint32_t& gift, E_MemberClubItemType liking);
};

// Choosing gifts for a member of the club.
class MemberClubGiveGiftSubUILogic : public Screen {
public:
  void LoadResource() override;
  void ReloadDatas() override;
  void SetMember(MemberClubManager::Member member);

private:
  void OnCount();  // limits the gifts to those that can still be given today
  void OnClickGiveGiftButton();

  MemberClubManager::Member mMember;
  std::optional<std::uint32_t> mProgress;  // of the friendship, when the gifts were listed
  CellList<GiveGiftItem> mGifts;
  AnswerWait mGiving;
};

// A member of the club: what they like, and how far the friendship has grown. Gifts make friends, who can then be
// invited into the crew.
class MemberClubGiveGiftUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& member) override;  // MemberClubMemberData
  void HideUI() override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void OnClickClose();
  void OnClickInvite();
  void OnAddMember(std::shared_ptr<struct MemberData> member);
  void OnReturnGifts(const PROTO_MEMBER_CLUB::TSM_MEMBER_RETURN_GIFTS& gifts);
  void OnTakeReturned();

  MemberClubManager::Member mMember;
  std::uint32_t mShownProgress = 0;  // of the friendship
  std::shared_ptr<MemberClubMemberItemLogic> mCard;
  std::vector<PROTO_MEMBER_CLUB::TReturnGift> mReturned;
  Ref<MemberClubGiveGiftSubUILogic> mChoice;
  Ref<MemberGetRewarMemberUIlogic> mObtained;
  AnswerWait mInviting;
};

// A lottery for gifts. The first draw of each day is free.
class MemberClubLotteryUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void OnDraw();
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
  std::shared_ptr<CostView> mCost;
};
