#pragma once

#include "economy/shop/Offer.h"
#include "ui/lists/CellList.h"

#include <cstdint>
#include <memory>

namespace ShopRecommend {

// One group of offers, in its way of selling.
class GroupPage : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  virtual void ShowGroup(std::uint32_t shop, const ShopOffers::Group& group) = 0;
};

// One bag, for once or again and again.
class ShopRepeatBuyUILogic : public GroupPage {
public:
  using GroupPage::GroupPage;
  void LoadUI() override;
  void ShowGroup(std::uint32_t shop, const ShopOffers::Group& group) override;

private:
  std::shared_ptr<OfferView> mOffer;
};

// Steps that are bought one after the other. The player may look at all of them.
class ShopLadderUILogic : public GroupPage {
public:
  using GroupPage::GroupPage;
  void LoadUI() override;
  void ShowGroup(std::uint32_t shop, const ShopOffers::Group& group) override;

private:
  class LadderItem;
  void OnClickLadderItem(int step);

  std::uint32_t mShopID = 0;
  ShopOffers::Group mData;
  int mDue = -1, mCurSelectIndex = 0;  // the first step that isn't sold out, and the one that is shown
  CellList<LadderItem> mLadderItems;
  std::shared_ptr<OfferView> mOffer;
};

// Several bags side by side.
class ShopMoreDWUILogic : public GroupPage {
public:
  using GroupPage::GroupPage;
  void LoadUI() override { need("ItemFrameGrid", mItems); }
  void ShowGroup(std::uint32_t shop, const ShopOffers::Group& group) override;

private:
  CellList<OfferView> mItems;
};

}  // namespace ShopRecommend
