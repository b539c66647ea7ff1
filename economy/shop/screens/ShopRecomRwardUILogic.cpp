/*
 * Shows the rewards that a group of offers gives for the number of purchases, and lets the player
 * claim them. ReloadDatas finds the group anew on every update, works out the state of each reward
 * and prepares the request that its button would send. The cell only keeps that request until the
 * claim.
 */
#include "economy/shop/screens/ShopRecomRwardUILogic.h"

#include "base/Format.h"
#include "rules/economy/OfferRules.h"
#include "state/economy/shop/ShopOffers.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/items/PublicItemUI.h"
#include "widgets/offers/ClaimButton.h"

#include <algorithm>

using namespace PROTO_SHOP;

namespace ShopRecommend {

class ShopRecomRwardUILogic::AwardItem : public Cell<TCM_SHOP_RECOMMEND_REWARD> {
public:
  using Cell<TCM_SHOP_RECOMMEND_REWARD>::Cell;
  void LoadUI() override {
    need("Items", mItems);
    need("GetButton", mGet);
    // Reads mTData at the claim, so Show must have stored the request of the reward on display.
    mGet->OnClaim = {*this, [this] { mGet->Send(mTData); }};
  }
  struct Award {
    const StdShopRecommendReward* row;
    TCM_SHOP_RECOMMEND_REWARD request;
    Claim state;
  };
  void Show(const Award& award) {
    mTData = award.request;
    mItems.Show(OfferRules::ContentsOf(*award.row), &PublicItemUI::ShowReward);
    UpdateLabel("AppUpNum", Format(L("ID_ShopRecom_AppUpNum"), award.row->condition));
    mGet->Show(award.state);
  }

private:
  CellList<PublicItemUI> mItems;
  std::shared_ptr<ClaimButton> mGet;
};

void ShopRecomRwardUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("AwardView", mAwards);
}

void ShopRecomRwardUILogic::ShowUI(const Param& param) {
  Listen(ShopOfferEvents::Ins().OnReceiveShopRecommendUpdate, &ShopRecomRwardUILogic::ReloadDatas);
  Dialog<RewardsOfGroup>::ShowUI(param);
}

// Claimed rewards come last.
void ShopRecomRwardUILogic::ReloadDatas() {
  // Looked up each time rather than kept, since an update can remove the group.
  const ShopOffers::Group* group = mData ? ShopOffers::Ins().Find(mData->shop, mData->group) : nullptr;
  const auto* row = group ? GetMetaData<StdShopRecommendGroup>(group->shop_group) : nullptr;
  if (mData && !group) return NamedUI::Close(this);  // the offer has ended: what the player had earned comes by mail
  // The requests below name the group's first item, so an empty list of items can't be shown.
  if (!row || group->items_list.empty()) return mAwards.Clear();
  std::vector<AwardItem::Award> awards;
  for (const StdShopRecommendReward* reward : OfferRules::RewardsOf(*row)) {
    // shop_reward holds a bit for each claimed reward. With 3 purchases and conditions of 1, 3 and
    // 5, the first already claimed, the states are Taken, Now and NotYet.
    const bool taken = group->shop_reward & OfferRules::BitOf(*reward),
               reached = std::cmp_less_equal(reward->condition, group->buy_count);
    awards.push_back({reward,
                      {.shop_id = mData->shop,
                       .group_id = mData->group,
                       .item_id = group->items_list[0].id,
                       .reward_id = std::uint32_t(reward->condition)},
                      taken     ? Claim::Taken
                      : reached ? Claim::Now
                                : Claim::NotYet});
  }
  // Stable, so that both parts keep their order: the example above is shown as 3, 5, 1.
  std::ranges::stable_partition(awards, [](const auto& award) { return award.state != Claim::Taken; });
  mAwards.Show(std::move(awards), &AwardItem::Show);
}

}  // namespace ShopRecommend
