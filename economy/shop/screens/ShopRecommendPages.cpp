/*
 * Draws one group of offers in one of three ways: a single bag, a ladder of steps, or a grid.
 * LoadUI binds the widgets, and ShowGroup fills them with what OfferOf makes of the group's
 * places, which can be nothing. The ladder and the grid remember the last group shown, so an
 * update of the same group leaves the player's position alone.
 */
#include "economy/shop/screens/ShopRecommendPages.h"

#include "ui/ChoiceCell.h"

#include <algorithm>

namespace ShopRecommend {

void ShopRepeatBuyUILogic::LoadUI() { need("Offer", mOffer); }

// The tables may lack its goods. Another group's offer must not stay here then.
static void ShowOrHide(OfferView& view, const std::optional<Offer>& offer) {
  view.SetActive(offer.has_value());
  if (offer) view.ShowOffer(*offer);
}

void ShopRepeatBuyUILogic::ShowGroup(std::uint32_t shop, const ShopOffers::Group& group) {
  ShowOrHide(*mOffer, OfferOf(shop, group));
}

// ---- ShopLadderUILogic: offers that unlock one after the other

class ShopLadderUILogic::LadderItem : public ChoiceCell<int> {
public:
  using ChoiceCell::ChoiceCell;
  void Show(int step, bool chosen, bool done) {
    mTData = step;
    UpdateLabel("Step", std::to_string(step + 1));
    ShowChosen(chosen);
    UpdateActive("Done", done);
  }
};

void ShopLadderUILogic::LoadUI() {
  need("Offer", mOffer);
  mLadderItems.OnNew(
      [this](LadderItem& cell) { cell.OnSelect = {*this, [this](int step) { OnClickLadderItem(step); }}; });
  need("LadderGrid", mLadderItems);
}

void ShopLadderUILogic::ShowGroup(std::uint32_t shop, const ShopOffers::Group& group) {
  // A sum_count of 0 means no limit. With purchases 1/1, 0/1, 0/1 the due step is 1; if all three
  // are sold out it is 3, one past the end, so the ladder marks each step as done.
  const auto due = std::ranges::find_if(
      group.items_list, [](const auto& step) { return step.sum_count == 0 || step.buy_count < step.sum_count; });
  const int step = int(due - group.items_list.begin());
  // Must run before mData is overwritten, because it compares with the previous group. After
  // StartOver mDue is -1, which equals no step, so the page jumps to the due step.
  const bool moved = std::exchange(mDue, step) != step || mData.shop_group != group.shop_group;
  mShopID = shop;
  mData = group;
  OnClickLadderItem(moved ? std::min(step, int(group.items_list.size()) - 1) : mCurSelectIndex);
}

void ShopLadderUILogic::OnClickLadderItem(int step) {
  mCurSelectIndex = step;
  // Only the length matters, since the cells are drawn from their index.
  std::vector<int> steps(mData.items_list.size());
  mLadderItems.Show(std::move(steps), [this](LadderItem& cell, int, int index) {
    cell.Show(index, index == mCurSelectIndex, index < mDue);
  });
  ShowOrHide(*mOffer, OfferOf(mShopID, mData, std::size_t(step)));
}

// ---- ShopMoreDWUILogic: several offers side by side

void ShopMoreDWUILogic::ShowGroup(std::uint32_t shop, const ShopOffers::Group& group) {
  std::vector<Offer> offers;
  for (std::size_t place = 0; place < group.items_list.size(); ++place)
    if (auto offer = OfferOf(shop, group, place)) offers.push_back(std::move(*offer));
  const bool same = std::exchange(mGroup, group.shop_group) == group.shop_group;
  mItems.Show(std::move(offers), &OfferView::ShowOffer, same ? kKeepPlace : WrapReload());
}

}  // namespace ShopRecommend
