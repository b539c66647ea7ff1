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

// A template, because each shop's message is a type of its own. It works for any message that has
// shop_id and items_list.
template <class T> void ReceiveShopCommon(const T& shop) {
  // Replaces the whole list of the shop. It has to be stored before the event, whose listeners get
  // only the shop's number and must fetch the goods themselves.
  ShopGoods::Ins().AddShopCommons(shop.shop_id, shop.items_list);
  ShopGoodsEvents::Ins().OnReceiveShopItemUpdate(shop.shop_id);
}

void ReceiveShopItemUpdate(const TSM_SHOP_ITEM_UPDATE& update) {
  // Shops without stored goods of fixed price are taken to be those of ShopSurplus, so the list of
  // a shop must have come before its updates for them to reach ShopGoods.
  if (ShopGoods::Ins().GetShopCommonItems(update.shop_id).empty())
    ShopSurplus::Ins().Update(update);
  else
    ShopGoods::Ins().Update(update);
  // Raised for both kinds of shop, so a screen needn't know which store has taken the update.
  ShopGoodsEvents::Ins().OnReceiveShopItemUpdate(update.shop_id);
}

// A toast is enough, unless an item was replaced by another one, or the result comes so late that the player may have
// forgotten what they bought.
void ReceiveShopBuyResult(const TSM_BUY_RESULT& result) {
  // Collects all items first, so that the window shows the purchase as a whole.
  const auto come = ObtainItemData::CreatObtainItemData();
  for (const TItemInfo& one : result.item_list) come->Add(ItemData::Received(one, one.std_id, one.count));
  // A SourceType other than 0 on a single item is enough for the window, which then shows every
  // item of the purchase.
  if (ObtainedEarlier::IsTooEarly() || std::ranges::any_of(result.item_list, &TItemInfo::SourceType))
    ObtainEvents::Ins().show(come);
  else
    Services::Ins().Toast(L("ID_PurchaseSucceeds"));
  // Sent after the window or the toast, in both cases, with the items as the server named them.
  ShopGoodsEvents::Ins().OnReceiveBuyResult(result.item_list);
}

void ReceiveShopRefresh(const TSM_SHOP_REFRESH1& message) {
  // Stored first, as listeners read the new goods during the event.
  ShopSurplus::Ins().Receive(message);
  ShopGoodsEvents::Ins().OnReceiveShopItemUpdate(message.shop_id);
}

template <class T> void ReceiveShopRecommend(const T& message) {
  // Decided when compiling: message types without a `whole` field skip this step, so their offers
  // are received without forgetting the earlier ones.
  if constexpr (requires { message.whole; })
    if (message.whole) ShopOffers::Ins().Forget(message.shop_id);
  ShopOffers::Ins().Receive(message.shop_id, message.shop_items_list);
  // Carries no shop number, so listeners have to look up the offers they show.
  ShopOfferEvents::Ins().OnReceiveShopRecommendUpdate();
}

}  // namespace

std::span<const StageMessage> ShopMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_SHOP;
  // Pairs each message number with the type that its handler expects; both must change together. A
  // further shop with fixed prices needs only a line here, with its own type for
  // ReceiveShopCommon. The table is static because the returned span refers to it.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SHOP, SM_SHOP_COMMON1, HandledBy<ReceiveShopCommon<TSM_SHOP_COMMON1>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON2, HandledBy<ReceiveShopCommon<TSM_SHOP_COMMON2>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON3, HandledBy<ReceiveShopCommon<TSM_SHOP_COMMON3>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON4, HandledBy<ReceiveShopCommon<TSM_SHOP_COMMON4>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON5, HandledBy<ReceiveShopCommon<TSM_SHOP_COMMON5>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON6, HandledBy<ReceiveShopCommon<TSM_SHOP_COMMON6>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON7, HandledBy<ReceiveShopCommon<TSM_SHOP_COMMON7>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON8, HandledBy<ReceiveShopCommon<TSM_SHOP_COMMON8>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON9, HandledBy<ReceiveShopCommon<TSM_SHOP_COMMON9>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON11, HandledBy<ReceiveShopCommon<TSM_SHOP_COMMON11>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON12, HandledBy<ReceiveShopCommon<TSM_SHOP_COMMON12>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON13, HandledBy<ReceiveShopCommon<TSM_SHOP_COMMON13>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON14, HandledBy<ReceiveShopCommon<TSM_SHOP_COMMON14>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON15, HandledBy<ReceiveShopCommon<TSM_SHOP_COMMON15>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON16, HandledBy<ReceiveShopCommon<TSM_SHOP_COMMON16>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON18, HandledBy<ReceiveShopCommon<TSM_SHOP_COMMON18>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON19, HandledBy<ReceiveShopCommon<TSM_SHOP_COMMON19>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON20, HandledBy<ReceiveShopCommon<TSM_SHOP_COMMON20>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON21, HandledBy<ReceiveShopCommon<TSM_SHOP_COMMON21>>},
      {CMD_TYPE_SHOP, SM_SHOP_COMMON22, HandledBy<ReceiveShopCommon<TSM_SHOP_COMMON22>>},
      {CMD_TYPE_SHOP, SM_SHOP_REFRESH1, HandledBy<ReceiveShopRefresh>},
      {CMD_TYPE_SHOP, SM_SHOP_ITEM_UPDATE, HandledBy<ReceiveShopItemUpdate>},
      {CMD_TYPE_SHOP, SM_SHOP_RECOMMEND1, HandledBy<ReceiveShopRecommend<TSM_SHOP_RECOMMEND1>>},
      {CMD_TYPE_SHOP, SM_SHOP_RECOMMEND2, HandledBy<ReceiveShopRecommend<TSM_SHOP_RECOMMEND2>>},
      {CMD_TYPE_SHOP, SM_SHOP_RECOMMEND_UPDATE, HandledBy<ReceiveShopRecommend<TSM_SHOP_RECOMMEND_UPDATE>>},
      // Servers show these items as they show other rewards.
      {CMD_TYPE_SHOP, SM_SHOP_RECOMMEND_REWARD, [](const MessageObject&) {}},
      {CMD_TYPE_SHOP, SM_BUY_RESULT, HandledBy<ReceiveShopBuyResult>},
  };
  return kMessages;
}
