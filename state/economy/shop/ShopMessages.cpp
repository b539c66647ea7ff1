// Server messages about goods with fixed prices. Each shop has its own message.
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/economy/shop/ShopGoods.h"
#include "state/economy/shop/ShopOffers.h"
#include "state/economy/shop/ShopSurplus.h"
#include "state/garage/items/ObtainItemData.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using namespace PROTO_SHOP;

namespace {

template <class T> void ReceiveShopCommon(const T& shop) {
  ShopGoods::Ins().AddShopCommons(shop.shop_id, shop.items_list);
  ShopGoodsEvents::Ins().OnReceiveShopItemUpdate(shop.shop_id);
}

void ReceiveShopItemUpdate(const TSM_SHOP_ITEM_UPDATE& update) {
  if (ShopGoods::Ins().GetShopCommonItems(update.shop_id).empty())
    ShopSurplus::Ins().Update(update);
  else
    ShopGoods::Ins().Update(update);
  ShopGoodsEvents::Ins().OnReceiveShopItemUpdate(update.shop_id);
}

// A toast is enough, unless an item was replaced by another one, or the result comes so late that the player may have
// forgotten what they bought.
void ReceiveShopBuyResult(const TSM_BUY_RESULT& result) {
  const auto come = ObtainItemData::CreatObtainItemData();
  for (const TItemInfo& one : result.item_list) come->Add(ItemData::Received(one, one.std_id, one.count));
  if (ObtainedEarlier::IsTooEarly() || std::ranges::any_of(result.item_list, &TItemInfo::SourceType))
    ObtainEvents::Ins().show(come);
  else
    Services::Ins().Toast(L("ID_PurchaseSucceeds"));
  ShopGoodsEvents::Ins().OnReceiveBuyResult(result.item_list);
}

void ReceiveShopRefresh(const TSM_SHOP_REFRESH1& told) {
  ShopSurplus::Ins().Receive(told);
  ShopGoodsEvents::Ins().OnReceiveShopItemUpdate(told.shop_id);
}

template <class T> void ReceiveShopRecommend(const T& told) {
  ShopOffers::Ins().Receive(told.shop_id, told.shop_items_list);
  ShopOfferEvents::Ins().OnReceiveShopRecommendUpdate();
}
void ReceiveShopRecommendUpdate(const TSM_SHOP_RECOMMEND_UPDATE& update) {
  ShopOffers::Ins().Update(update);
  ShopOfferEvents::Ins().OnReceiveShopRecommendUpdate();
}

// The contents of a gift bag that the player has bought, or the reward for buying several.
void ReceiveShopRecommendReward(const TSM_SHOP_RECOMMEND_REWARD& reward) {
  const auto come = ObtainItemData::CreatObtainItemData();
  for (const TItemInfo& one : reward.item_list) come->Add(ItemData::Received(one, one.std_id, one.count));
  ObtainEvents::Ins().show(come);
}

}  // namespace

std::span<const StageMessage> ShopMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_SHOP;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SHOP, SM_SHOP_COMMON1, Told<ReceiveShopCommon<TSM_SHOP_COMMON1>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON2, Told<ReceiveShopCommon<TSM_SHOP_COMMON2>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON3, Told<ReceiveShopCommon<TSM_SHOP_COMMON3>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON4, Told<ReceiveShopCommon<TSM_SHOP_COMMON4>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON5, Told<ReceiveShopCommon<TSM_SHOP_COMMON5>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON6, Told<ReceiveShopCommon<TSM_SHOP_COMMON6>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON7, Told<ReceiveShopCommon<TSM_SHOP_COMMON7>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON8, Told<ReceiveShopCommon<TSM_SHOP_COMMON8>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON9, Told<ReceiveShopCommon<TSM_SHOP_COMMON9>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON11, Told<ReceiveShopCommon<TSM_SHOP_COMMON11>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON12, Told<ReceiveShopCommon<TSM_SHOP_COMMON12>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON13, Told<ReceiveShopCommon<TSM_SHOP_COMMON13>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON14, Told<ReceiveShopCommon<TSM_SHOP_COMMON14>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON15, Told<ReceiveShopCommon<TSM_SHOP_COMMON15>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON16, Told<ReceiveShopCommon<TSM_SHOP_COMMON16>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON18, Told<ReceiveShopCommon<TSM_SHOP_COMMON18>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON19, Told<ReceiveShopCommon<TSM_SHOP_COMMON19>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON20, Told<ReceiveShopCommon<TSM_SHOP_COMMON20>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON21, Told<ReceiveShopCommon<TSM_SHOP_COMMON21>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON22, Told<ReceiveShopCommon<TSM_SHOP_COMMON22>>},
      {CMD_TYPE_SHOP, SM_SHOP_REFRESH1, Told<ReceiveShopRefresh>},
      {CMD_TYPE_SHOP, SM_SHOP_ITEM_UPDATE, Told<ReceiveShopItemUpdate>},
      {CMD_TYPE_SHOP, SM_SHOP_RECOMMEND1, Told<ReceiveShopRecommend<TSM_SHOP_RECOMMEND1>>},
      {CMD_TYPE_SHOP, SM_SHOP_RECOMMEND2, Told<ReceiveShopRecommend<TSM_SHOP_RECOMMEND2>>},
      {CMD_TYPE_SHOP, SM_SHOP_RECOMMEND_UPDATE, Told<ReceiveShopRecommendUpdate>},
      {CMD_TYPE_SHOP, SM_SHOP_RECOMMEND_REWARD, Told<ReceiveShopRecommendReward>},
      {CMD_TYPE_SHOP, SM_BUY_RESULT, Told<ReceiveShopBuyResult>},
  };
  return kMessages;
}
