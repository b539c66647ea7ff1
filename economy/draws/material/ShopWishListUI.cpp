/*
 * Lets the player pick the guaranteed result of one or more draws. ShowUI stores a shop and its
 * entries, and ReloadDatas makes one WishItem of each entry. WishItem combines the table rows with
 * the current offer and lists the possible items as WishCells. A tap sends the choice to the
 * server, and the screen changes when a lottery update calls ReloadDatas again.
 */
#include "economy/draws/material/ShopWishListUI.h"

#include "base/Format.h"
#include "economy/draws/material/ShopMaterialNewLotteryManager.h"
#include "rules/economy/Wishes.h"
#include "state/economy/shop/ShopLotteries.h"
#include "ui/LooseCell.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/items/PublicItemUI.h"

#include <utility>

// One draw, and the items that players can wish for.
class ShopWishListUI::WishItem : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override { need("PreviewGrid", mItems); }

  void Show(std::uint32_t shop, std::uint32_t entry) {
    mShopID = shop;
    mShopItemDropID = entry;
    const auto* row = GetMetaData<StdShopLotteryDrop>(entry);
    const auto* wish = row ? GetMetaData<StdShopLotteryWish>(row->wish_id) : nullptr;
    const auto* offer = ShopLotteries::Ins().GetShopLottery(shop, entry);
    // A draw without a wish row or without an offer is hidden; everything below needs both.
    UpdateActive(RootObj, wish && offer);
    if (!wish || !offer) return;
    // Wish ids 2, 4, 6 and 8 count as armour; odd ids and those from 9 on get the weapon title,
    // unless the draw has its own name.
    const bool isArmor = wish->id <= 8 && wish->id % 2 == 0;
    const std::string own = ShopMaterialNewLotteryManager::OwnNameOf(*row);
    UpdateLabel("WishListEquipTitle", own.empty() ? L(isArmor ? "ID_WishList_Armor" : "ID_WishList_Weapon") : own);
    const std::int32_t chosen = offer->stDesire ? std::int32_t(offer->stDesire->unDropID) : 0;
    // Draws may count before something is chosen. The luck of other draws isn't that of a wish.
    const bool counts = std::cmp_equal(offer->drop_circle, wish->upper_limit);
    // A chosen wish has its own counter. Before that, luck is shown if its circle equals the
    // wish's limit: with a limit of 50 and luck 12, a circle of 50 gives 12/50 and one of 80 gives
    // 0/50.
    const std::uint32_t progress = offer->stDesire ? offer->stDesire->unCurValue : counts ? offer->luck : 0;
    UpdateLabel("WishProgressLabel", Format("{0}/{1}", progress, wish->upper_limit));
    UpdateValue(Part<engine::Slider>("WishProgressBar"), float(progress) / float(std::max(1, int(wish->upper_limit))));
    std::vector<std::pair<WishDrop, std::int64_t>> choices;  // a wish can bring any one of several items
    // A drop with two items fills two cells with the same drop id, so both are marked once it is
    // chosen. A drop without items still gets one cell, with item 0.
    for (const WishDrop& drop : WishesOf(*wish)) {
      for (const std::int64_t item : drop.items) choices.emplace_back(drop, item);
      if (drop.items.empty()) choices.emplace_back(drop, 0);
    }
    mItems.Show(std::move(choices), [this, chosen](WishCell& cell, const auto& choice) {
      cell.OnChoose = {*this, [this, drop = choice.first, chosen] { Choose(drop, chosen); }};
      cell.Show(choice.first, choice.second, choice.first.id == chosen);
    });
  }

private:
  class WishCell : public LooseCell<> {
  public:
    using LooseCell<>::LooseCell;
    VoidFunctionCallback OnChoose;
    void LoadUI() override {
      need("Item", mItem);
      mItem->SetItemClickCallBack({*this, [this](const std::shared_ptr<ItemData>&) { OnChoose(); }});
      AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { OnChoose(); }});
    }
    void Show(const WishDrop& drop, std::int64_t item, bool chosen) {
      mItem->Init(ItemData::CreatItemData(std::uint32_t(item), 1), PublicItemUI::kNoCount);
      UpdateLabel("Name", L(drop.name));
      UpdateActive("Chosen", chosen);
    }

  private:
    std::shared_ptr<PublicItemUI> mItem;
  };

  void Choose(const WishDrop& drop, std::int32_t chosen) {
    if (drop.id == chosen) return;
    // Holds copies of the numbers instead of this, because the dialog may call it after the cell
    // has changed or gone.
    const VoidFunctionCallback send = [shop = mShopID, entry = mShopItemDropID, id = std::uint32_t(drop.id)] {
      ShopLotteries::SendToServerDesireUpdate(shop, id, entry);
    };
    if (!chosen) return send();  // there is no earlier wish to lose
    UIHelper::PushDialog({.Desc = Format(L("ID_WishList_SwitchTip"), L(drop.name)),
                          .OKStr = L("ID_OK"),
                          .OKCallback = send,
                          .CancelStr = L("ID_Cancel")});
  }

  std::uint32_t mShopID = 0, mShopItemDropID = 0;
  CellList<WishCell> mItems;
};

void ShopWishListUI::LoadResource() {
  ClosesWith("CloseButton");
  need("WishGrid", mWishItem);
}

void ShopWishListUI::ShowUI(const Param& param) {
  if (const auto entries = param.As<std::vector<std::uint32_t>>()) mShopLotteryDropIDs = *entries;
  Screen::ShowUI(param);
  Listen(ShopLotteryEvents::Ins().OnReceiveShopLotteryUpdate, &ShopWishListUI::ReloadDatas);
}

void ShopWishListUI::ReloadDatas() {
  // Also protects front() and begin() + 1 below, which need at least the shop's number.
  if (mShopLotteryDropIDs.empty()) return;
  mWishItem.Show(std::vector(mShopLotteryDropIDs.begin() + 1, mShopLotteryDropIDs.end()),
                 [shop = mShopLotteryDropIDs.front()](WishItem& cell, std::uint32_t entry) { cell.Show(shop, entry); });
}
