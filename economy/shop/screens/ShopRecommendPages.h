#pragma once

#include "economy/shop/Offer.h"
#include "ui/lists/CellList.h"

#include <cstdint>
#include <memory>

namespace ShopRecommend {

// Base of the pages that show one group of offers. Each type of group has its own class.
class GroupPage : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  virtual void ShowGroup(std::uint32_t shop, const ShopOffers::Group& group) = 0;
  virtual void StartOver() {}  // the player has opened the offers again
};

// One gift bag, which can be bought once or repeatedly.
class ShopRepeatBuyUILogic : public GroupPage {
public:
  using GroupPage::GroupPage;
  void LoadUI() override;
  void ShowGroup(std::uint32_t shop, const ShopOffers::Group& group) override;

private:
  std::shared_ptr<OfferView> mOffer;
};

// Offers that must be bought in order. The player can look at all of them.
class ShopLadderUILogic : public GroupPage {
public:
  using GroupPage::GroupPage;
  void LoadUI() override;
  void ShowGroup(std::uint32_t shop, const ShopOffers::Group& group) override;
  void StartOver() override { mDue = -1; }  // at the first step that isn't sold out

private:
  class LadderItem;
  void OnClickLadderItem(int step);

  std::uint32_t mShopID = 0;
  ShopOffers::Group mData;
  int mDue = -1, mCurSelectIndex = 0;  // index of the first step that isn't sold out; index of the visible step
  CellList<LadderItem> mLadderItems;
  std::shared_ptr<OfferView> mOffer;
};

// Several bags side by side.
class ShopMoreDWUILogic : public GroupPage {
public:
  using GroupPage::GroupPage;
  void LoadUI() override { need("ItemFrameGrid", mItems); }
  void ShowGroup(std::uint32_t shop, const ShopOffers::Group& group) override;
  void StartOver() override { mGroup = 0; }  // at the first offer

private:
  std::uint32_t mGroup = 0;
  CellList<OfferView> mItems;
};

}  // namespace ShopRecommend
