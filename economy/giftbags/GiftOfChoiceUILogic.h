#pragma once

#include "state/economy/giftbags/GiftOfChoiceDatas.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/offers/Countdown.h"
#include "widgets/offers/PriceButton.h"

#include <map>

// A page of the store: the player selects one item of each group, and buys them together.
class GiftOfChoiceUILogic final : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  class GiftTab;
  class GroupRow;
  void OnClickGiftItem(std::int32_t gift);
  void OnClickSelectItem(const StdSelectGiftAward* award);
  void ShowPrice(const StdSelectGift& gift);
  void OnBuy();

  std::int32_t mGift = 0;
  std::uint32_t mBought = 0;                     // how often, when it was last shown
  std::map<std::int32_t, std::int32_t> mChosen;  // row ID of the selected item, by group
  CellList<GiftTab> mTabs;
  CellList<GroupRow> mGroups;
  std::shared_ptr<Countdown> mLeft;
  std::shared_ptr<PriceButton> mBuy;
};
