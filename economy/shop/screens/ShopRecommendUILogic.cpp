/*
 * Shows the offers of one shop, a page per group. ShowUI settles the shop, and ReloadDatas fetches
 * its groups and gives their number to the page turner, which reports the visible place to
 * ShowGroup. The end of the countdown and the shop's update event both lead back to ReloadDatas.
 */
#include "economy/shop/screens/ShopRecommendUILogic.h"

#include "base/Number.h"
#include "economy/shop/screens/ShopRecommendPages.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

using namespace PROTO_SHOP;

void ShopRecommendUILogic::LoadResource() {
  if (!GetOwner()) ClosesWith("CloseButton");
  need("Offers", mGroups);
  mGroups->OnPage = {this, &ShopRecommendUILogic::ShowGroup};
  need("Ends", mEnds);
  mEnds->OnEnd = {this, &ShopRecommendUILogic::ReloadDatas};
  // The order is fixed by the indices in ShowGroup: 0 single bag, 1 several bags, 2 ladder.
  mPages = {MakeCell<ShopRecommend::ShopRepeatBuyUILogic>(Find<engine::Node>("RepeatSub")),
            MakeCell<ShopRecommend::ShopMoreDWUILogic>(Find<engine::Node>("MoreDWSub")),
            MakeCell<ShopRecommend::ShopLadderUILogic>(Find<engine::Node>("LadderSub"))};
}

void ShopRecommendUILogic::ShowUI(const Param& shop) {
  // A parameter that holds no number leaves mShopID as it was, 5001 at first.
  if (const auto id = shop.Int())
    mShopID = std::uint32_t(*id);
  else if (const auto number = ReadNumber<std::uint32_t>(shop.Text()))  // from a notice's link
    mShopID = *number;
  if (mGroups && !GetRootOwner()->IsCovered()) {  // otherwise the player returns to the visible page
    mGroups->Show(0);
    for (const auto& page : mPages) page->StartOver();
  }
  Listen(ShopOfferEvents::Ins().OnReceiveShopRecommendUpdate, &ShopRecommendUILogic::ReloadDatas);
  Screen::ShowUI(shop);
}

void ShopRecommendUILogic::ReloadDatas() {
  // mDatas must be filled before the page turner gets its size, because ShowGroup uses the
  // reported place as an unchecked index into it.
  mDatas = ShopOffers::Ins().GetShopRecommendInfos(mShopID);
  UpdateActive("NoOffers", mDatas.empty());
  UpdateActive("Offers", !mDatas.empty());
  mGroups->Show(int(mDatas.size()));
}

void ShopRecommendUILogic::ShowGroup(int place) {
  const ShopOffers::Group& group = mDatas[std::size_t(place)];
  const auto& row = *GetMetaData<StdShopRecommendGroup>(group.shop_group);
  UpdateLabel("ShopName", L(row.name));
  mEnds->Until(ShopOffers::EndOf(group));
  // A group of any other type is shown on the single-bag page.
  const std::size_t page = row.CommodityType == eShop_Recommend_Multiple ? 1
                           : row.CommodityType == eShop_Recommend_Ladder ? 2
                                                                         : 0;
  for (std::size_t one = 0; one < mPages.size(); ++one) UpdateActive(mPages[one]->GetItemObj(), one == page);
  mPages[page]->ShowGroup(mShopID, group);
}
