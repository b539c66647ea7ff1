#pragma once

#include "state/crew/club/MemberClubManager.h"
#include "ui/LooseCell.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"

#include <set>

class MemberClubGiveGiftUILogic;

// Somebody of the club.
class MemberClubMemberItemLogic : public LooseCell<MemberClubManager::Member> {
public:
  explicit MemberClubMemberItemLogic(Ref<engine::Node> object, bool clickable = true)
      : LooseCell(std::move(object), clickable) {}
  TFunctionCallback<MemberClubManager::Member> OnClickCardItem;
  void ReloadDatas(MemberClubManager::Member member) override;
  void OnClickItem(Ref<engine::Node>) override { OnClickCardItem(mMember); }

private:
  MemberClubManager::Member mMember;
};

// The members' club: crew members whom the player befriends. The list can be filtered by vehicles, places and stars.
class MemberClubMainUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool EnableGameCamera() const override { return false; }
  bool CanReflesh() const override { return false; }  // would clear the picked gifts

private:
  void OnType(int vehicle);
  void Toggle(std::set<int>& filter, int value);
  bool ShowsAllStars() const;
  void OnFriendSelect();
  void OnClickLottery();
  void OnClickHelp();
  void PushUIGiveGiftUIPanel(MemberClubManager::Member member);
  void UpdateMemberList(const WrapReload& place = {});  // from the start, or where it is

  int mVehicle = 0;               // 0: all
  std::set<int> mStars, mPlaces;  // that are shown
  bool mFriendsFirst = true;
  CellList<MemberClubMemberItemLogic> mMembers;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
  Ref<MemberClubGiveGiftUILogic> mGiveGift;
};
