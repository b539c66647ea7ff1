/*
 * Lets the player pick a gift, select one award in each of its groups and buy them together. Taps
 * on tabs and awards reach the screen through the cells' OnChoose callbacks; the screen changes
 * mGift or mChosen and then calls ReloadDatas, which draws the whole page from these two and the
 * current offers. ShowPrice blocks the button until each group has its award. The choices travel
 * with the purchase, in the price's activity text or in the request of OnBuy.
 */
#include "economy/giftbags/GiftOfChoiceUILogic.h"

#include "base/Format.h"
#include "resources/looks/Items.h"
#include "rules/economy/Crates.h"
#include "state/economy/store/StoreEvents.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/items/PublicItemUI.h"

#include <algorithm>
#include <utility>

class GiftOfChoiceUILogic::GiftTab : public Cell<const StdSelectGift*> {
public:
  using Cell<const StdSelectGift*>::Cell;
  TFunctionCallback<std::int32_t> OnChoose;
  void LoadUI() override {
    // The gift is read at the time of the tap, so one handler serves whatever gift Show has put
    // into the cell last.
    AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { OnChoose(mTData->ID); }});
  }
  void Show(const StdSelectGift* gift, bool chosen) {
    mTData = gift;
    UpdateLabel("GiftItemName", L(gift->GiftName));
    // The tab of the current gift can't be tapped again; OnClickGiftItem would clear the
    // selection.
    UpdateEnabled(RootObj->Get<engine::Button>(), !chosen);
  }
};

// One group of items, of which the player chooses one.
class GiftOfChoiceUILogic::GroupRow : public Cell<GiftOfChoiceDatas::Group> {
public:
  using Cell<GiftOfChoiceDatas::Group>::Cell;
  TFunctionCallback<const StdSelectGiftAward*> OnChoose;

  void LoadUI() override { need("Awards", mAwards); }
  void Show(const GiftOfChoiceDatas::Group& group, int index, std::int32_t chosen) {
    UpdateLabel("GroupName", Format(L("ID_GiftOfChoiceGroup"), index + 1));
    // Here chosen is the row ID of the selected award, and 0 means that the group has none yet.
    mAwards.Show(
        group,
        [this, chosen](Award& cell, const StdSelectGiftAward* award) {
          cell.Show(award, award->ID == chosen, {*this, [this, award] { OnChoose(award); }});
        },
        kKeepPlace);
  }

private:
  // A tap only selects it. What is in a box can be seen before.
  class Tile : public Named<PublicItemUI> {
  public:
    using Named<PublicItemUI>::Named;
    void ShowReward(const ::ItemCount& item) override {
      PublicItemUI::ShowReward(item);
      // This comes after the base call, so that the sign of a box stays on whatever the base has
      // set for it.
      if (IsBox()) UpdateActive("PreviewItem", true);
    }

  protected:
    void OnClickItem(Ref<engine::Node>) override { OnClickCallBack(mData); }
    void OnClickPreviewItem(Ref<engine::Node> sign) override {
      // For a box the sign opens what a tap on an ordinary tile would be expected to show; other
      // items keep the sign's usual action.
      IsBox() ? UIHelper::ClickItem(mData) : PublicItemUI::OnClickPreviewItem(sign);
    }

  private:
    bool IsBox() const { return mData && KindOfBox(mData->mItemData) != BoxKind::None; }
  };
  class Award : public Cell<> {
  public:
    using Cell<>::Cell;
    void LoadUI() override { need("Tile", mTile); }
    void Show(const StdSelectGiftAward* award, bool chosen, VoidFunctionCallback choose) {
      mTile->ShowReward({award->Item, award->Number});
      // Set again on each Show, because the callback holds the award of this particular call.
      mTile->SetItemClickCallBack({*this, [choose](const std::shared_ptr<ItemData>&) { choose(); }});
      UpdateActive("SelectFrame", chosen);
    }

  private:
    std::shared_ptr<Tile> mTile;
  };
  CellList<Award> mAwards;
};

void GiftOfChoiceUILogic::LoadResource() {
  mTabs.OnNew([this](GiftTab& cell) { cell.OnChoose = {this, &GiftOfChoiceUILogic::OnClickGiftItem}; });
  need("TabWrap", mTabs);
  mGroups.OnNew([this](GroupRow& cell) { cell.OnChoose = {this, &GiftOfChoiceUILogic::OnClickSelectItem}; });
  need("Groups", mGroups);
  need("Countdown", mLeft);
  mLeft->OnEnd = {*this, [] { StoreEvents::Ins().changed(); }};  // the store leaves this page
  need("BuyButton", mBuy);
  mBuy->OnPay = {this, &GiftOfChoiceUILogic::OnBuy};
}

void GiftOfChoiceUILogic::ShowUI(const Param& param) {
  const bool returns = GetRootOwner()->IsCovered();
  // On a return from a covering screen the gift, the choices and the tabs' scroll position are
  // kept. Otherwise the 0 matches no gift, and ReloadDatas replaces it with the first one and
  // clears the choices.
  if (!returns) mGift = 0;  // the first one, with nothing chosen
  Listen(GiftOfChoiceDatas::Ins().changed, &GiftOfChoiceUILogic::ReloadDatas);
  Listen(StoreEvents::Ins().changed, &GiftOfChoiceUILogic::ReloadDatas);  // their event has begun, for example
  Screen::ShowUI(param);
  UpdateScrollViewReposition("GroupView");
  if (!returns) UpdateScrollViewReposition("TabView");
}

void GiftOfChoiceUILogic::ReloadDatas() {
  const auto gifts = GiftOfChoiceDatas::Ins().GiftOfChoiceInfo();
  // Without offers there is no first gift to fall back on, so the page stays as it was last drawn.
  if (gifts.empty()) return;
  // A gift can drop out of the offers while the page is open. The choices go with it, since their
  // groups and row IDs belong to that gift.
  if (std::ranges::find(gifts, mGift, &StdSelectGift::ID) == gifts.end()) {
    mGift = gifts[0]->ID;
    mChosen.clear();
  }
  const StdSelectGift& gift = *GetMetaData<StdSelectGift>(mGift);
  const auto* packet = GiftOfChoiceDatas::Ins().GetPacket(mGift);
  // A gift without a packet counts as never bought. The exchange below stores the new count on
  // each pass and compares it with the last one: going from 1 to 2 clears the choices. Another
  // gift may have another count too, but OnClickGiftItem has already cleared them by then.
  const std::uint32_t bought = packet ? packet->count : 0;
  // After each purchase the player chooses again.
  if (std::exchange(mBought, bought) != bought || !GiftOfChoiceDatas::Ins().IsCanBuy(gift)) mChosen.clear();
  mTabs.Show(gifts, [this](GiftTab& cell, const StdSelectGift* one) { cell.Show(one, one->ID == mGift); }, kKeepPlace);
  mGroups.Show(
      GiftOfChoiceDatas::GetGiftAwardGroups(mGift),
      [this](GroupRow& cell, const GiftOfChoiceDatas::Group& group, int index) {
        // The first award gives the key for the whole group, so a group must not be empty.
        const auto chosen = mChosen.find(group[0]->Group);
        cell.Show(group, index, chosen == mChosen.end() ? 0 : chosen->second);
      },
      kKeepPlace);
  // The packet's own activity takes precedence over the one in the table.
  mLeft->UntilChangeOf(packet ? packet->activity_id : std::uint32_t(gift.ActivityID));
  UpdateLabel("GetProgressLabel", Format(L("ID_GiftOfChoiceProgress"), bought, gift.PurchaseLimit));
  ShowPrice(gift);
}

void GiftOfChoiceUILogic::ShowPrice(const StdSelectGift& gift) {
  UpdateLabel("Tip", "");
  if (!GiftOfChoiceDatas::Ins().IsCanBuy(gift)) return mBuy->ShowDone(L("ID_OP_Bought"));
  const std::size_t groups = GiftOfChoiceDatas::GetGiftAwardGroups(gift.ID).size();
  Price price;
  // With 2 awards selected in 3 groups, the text names 2 and 3, and it serves both as the tip and
  // as the reason on the button. With all 3 selected it stays empty.
  if (mChosen.size() < groups) price.blocked = Format(L("ID_GiftOfChoiceSelectTip"), mChosen.size(), groups);
  UpdateLabel("Tip", price.blocked);
  // A product carries the choices in its activity text: gift 5 with awards 12 and 31 gives
  // "1|5|12|31". The map sorts by group, so the order of the taps doesn't matter. A gift with a
  // currency has an item price and a question before the purchase instead.
  if (!gift.Product.empty()) {
    price.tag = gift.Product;
    price.activity = Format("1|{0}", gift.ID);
    for (const auto& [group, award] : mChosen) price.activity += Format("|{0}", award);
  } else if (gift.currency) {
    price.items = {{MoneyItem(std::uint32_t(gift.currency)), gift.Number}};
    price.question = UICommonUtil::BuyQuestion(price.items[0], L(gift.GiftName));
  }
  mBuy->Show(std::move(price));
}

void GiftOfChoiceUILogic::OnClickGiftItem(std::int32_t gift) {
  mGift = gift;
  mChosen.clear();
  ReloadDatas();
  UpdateScrollViewReposition("GroupView");
}

void GiftOfChoiceUILogic::OnClickSelectItem(const StdSelectGiftAward* award) {
  // This replaces an earlier choice in the same group, so mChosen holds at most one award per
  // group. ShowPrice relies on that when it compares the sizes.
  mChosen[award->Group] = award->ID;
  ReloadDatas();
}

void GiftOfChoiceUILogic::OnBuy() {
  using namespace PROTO_SELECT_PACKET;
  TCM_PACKET_BUY request{.packet_id = std::uint32_t(mGift)};
  // The awards go out in ascending order of their groups, not in the order of selection.
  for (const auto& [group, award] : mChosen) request.item_idx.push_back(std::uint32_t(award));
  mBuy->Send(std::move(request));
}
