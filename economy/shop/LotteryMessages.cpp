// Server messages about the shops' draws.
#include "core/stage/IStageEventProcessor.h"
#include "economy/draws/result/ShopLotteryResultUI.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/economy/shop/ShopLotteries.h"
#include "widgets/UIHelper.h"

#include <algorithm>
#include <random>

using namespace PROTO_SHOP;

namespace {

// These messages differ in type but share shop_id and lottery_list, so one template serves them.
// The lists are stored before the event, whose listeners can then read the new ones.
template <class T> void ReceiveShopLottery(const T& shop) {
  ShopLotteries::Ins().AddShopLottery(shop.shop_id, shop.lottery_list);
  ShopLotteryEvents::Ins().OnReceiveShopLotteryUpdate();
}

void ReceiveShopLotteryResult(const TSM_LOTTERY_RESULT& result) {
  TSM_LOTTERY_RESULT shuffled = result;  // so that the best prize isn't always the last one
  // Only the order on the screen changes, the prizes are those that the server sent.
  std::ranges::shuffle(shuffled.item_list, std::minstd_rand(std::random_device()()));
  bool shown = false;
  // A listener that shows the result itself sets `shown`, which is passed by reference. Otherwise
  // the result screen is tried, and if Open returns false, the prizes appear in the general window
  // for obtained items.
  ShopLotteryEvents::Ins().OnReceiveShopLotteryResult(shuffled, shown);
  if (!shown && !ShopLotteryResultUI::Open(shuffled)) UIHelper::ShowObtainItem(ShopLotteryResultUI::PrizesOf(shuffled));
}

}  // namespace

std::span<const StageMessage> LotteryMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_SHOP;
  // Static, because the returned span only points to the array, which has to outlive the call.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SHOP, SM_SHOP_LOTTERY1, HandledBy<ReceiveShopLottery<TSM_SHOP_LOTTERY1>>},
      {CMD_TYPE_SHOP, SM_SHOP_LOTTERY2, HandledBy<ReceiveShopLottery<TSM_SHOP_LOTTERY2>>},
      {CMD_TYPE_SHOP, SM_SHOP_LOTTERY3, HandledBy<ReceiveShopLottery<TSM_SHOP_LOTTERY3>>},
      {CMD_TYPE_SHOP, SM_SHOP_LOTTERY4, HandledBy<ReceiveShopLottery<TSM_SHOP_LOTTERY4>>},
      {CMD_TYPE_SHOP, SM_SHOP_LOTTERY5, HandledBy<ReceiveShopLottery<TSM_SHOP_LOTTERY5>>},
      {CMD_TYPE_SHOP, SM_SHOP_LOTTERY8, HandledBy<ReceiveShopLottery<TSM_SHOP_LOTTERY8>>},
      {CMD_TYPE_SHOP, SM_LOTTERY_UPDATE,
       [](const TSM_LOTTERY_UPDATE& update) {
         ShopLotteries::Ins().UpdateShopLottery(update);
         ShopLotteryEvents::Ins().OnReceiveShopLotteryUpdate();
       }},
      {CMD_TYPE_SHOP, SM_LOTTERY_RESULT, HandledBy<ReceiveShopLotteryResult>},
      {CMD_TYPE_SHOP, SM_DESIRE_UPDATE,
       [](const TSM_DESIRE_UPDATE& wanted) {
         // Raises the same event as new draws do, so their listeners also follow a changed wish.
         ShopLotteries::Ins().UpdateDesire(wanted);
         ShopLotteryEvents::Ins().OnReceiveShopLotteryUpdate();
       }},
      {CMD_TYPE_SHOP, SM_SEND_ERROR,
       [](const TSM_SEND_ERROR& refused) {
         UIHelper::ShowSvrReceiveErrorMsg(refused.error);
         ShopLotteryEvents::Ins().OnReceiveShopBuyError();
       }},
  };
  return kMessages;
}
