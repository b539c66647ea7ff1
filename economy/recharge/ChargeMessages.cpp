/*
 * Handles the server's messages about payments. The item list goes to ChargeDatas, an order starts
 * the payment on the platform, and a confirmed payment is shown to the player and reported to the
 * market events. A refusal ends the order and explains why. ChargeMessages ties each handler to
 * its command.
 */
#include "base/Format.h"
#include "core/stage/IStageEventProcessor.h"
#include "platform/Payment.h"
#include "platform/journal/MarketEvents.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "rules/economy/Prices.h"
#include "rules/economy/VipRewards.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "state/economy/vip/VipDatas.h"
#include "state/garage/items/ObtainItemData.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <vector>

using namespace PROTO_CHARGE;

namespace {

void ReceiveChargeItem(const TSM_CHARGE_ITEM& list) { ChargeDatas::Ins().Receive(list); }

void ReceiveChargeOrder(const TSM_CHARGE_ORDER& order) { SDKChannelManager::Pay(order.OrderID, order.UrlParams); }

// The server doesn't repeat it in the message.
std::uint32_t BlackGoldOf(const TSM_CHARGE_OK& paid) {
  // The bonus depends on whether it is the first purchase. With 100 black gold, 50 extra for the
  // first and 10 for later ones, this gives 150 or 110. An item that isn't in the list gives 0.
  const auto* item = ChargeDatas::Ins().GetChargeItemByInsidID(paid.insideID);
  return item ? item->BlackGold + (item->First ? item->FirstBlackGold : item->RewardBlackGold) : 0;
}

void ReceiveChargeOKMessage(const TSM_CHARGE_OK& paid) {
  // A repeated message stops here, before it could show the reward or report the purchase a second
  // time.
  if (!ChargeDatas::Ins().ReceivePayment(paid.orderID)) return;
  const std::uint32_t gold = paid.diamond + paid.rewardDiamond, black = BlackGoldOf(paid);
  // The count decides whether the toast appears, and the value is what it says. They differ for
  // VIP points, which are shown as an amount of money.
  const auto show = [](std::string_view id, std::uint32_t count, auto value) {
    if (count) UIHelper::ShowToast({Format(L(id), value)});
  };
  if (!ObtainedEarlier::IsTooEarly()) {
    show("ID_ReGetGold", gold, gold);
    show("ID_ReGetBlackGold", black, black);
    // There may be no row for the level; the amount is then 0.
    const StdVip* level = VipRewards::RowOf(VipDatas::Ins().GetVipLv());
    show("ID_ReGetVipExp", paid.vipExp, ChargeDatas::Ins().Amount(level ? VipRewards::Cents(*level, paid.vipExp) : 0));
  } else if (gold || black) {  // paid in the browser while the game was closed: the main screen shows the gold
    using namespace PROTO_ITEMPACK;
    std::vector<std::shared_ptr<ItemData>> received;
    // Each currency becomes an item of its own, and one with a count of 0 is left out of the
    // window.
    if (gold) received.push_back(ItemData::CreatItemData(MoneyItem(CurrencyType_Gold), gold));
    if (black) received.push_back(ItemData::CreatItemData(MoneyItem(CurrencyType_BlackGold), black));
    UIHelper::ShowObtainItem(ObtainItemData::CreatObtainItemData(received));
  }
  // From here on both cases are alike: listeners and the market report hear of each new payment,
  // however it was shown.
  ChargeEvents::Ins().OnReceiveCahrgeOkCallback();
  MarketEvent::SendOpenChannelMarketRechargeEvent(Format("purchase_{0}", paid.rechargeID), paid.amount, paid.priceType,
                                                  paid.rechargeID, paid.insideID, paid.orderID);
}

void ReceiveChargeError(const TSM_CHARGE_ERROR& refused) {
  // The platform side must learn of the refusal whatever message the player gets.
  SDKChannelManager::OnOrderRefused();
  constexpr std::uint32_t kMoneySpent = 4431;
  // When the player's spending money is used up, its own text says more than the general error.
  // Without such a limit, the general error is shown for this code too.
  if (refused.error == kMoneySpent && ChargeDatas::Ins().Wallet())
    return UIHelper::ShowToast({ChargeDatas::Ins().WalletText()});
  UIHelper::ShowSvrReceiveErrorMsg(refused.error);
}

}  // namespace

std::span<const StageMessage> ChargeMessages() {
  using enum PROTO_CMD_TYPE::CMD_TYPE;
  // Static, because the returned span only points to the table and must outlive the call.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_CHARGE, SVR_CMD::SM_CHARGE_ITEM, HandledBy<ReceiveChargeItem>},
      {CMD_TYPE_CHARGE, SVR_CMD::SM_CHARGE_ORDER, HandledBy<ReceiveChargeOrder>},
      {CMD_TYPE_CHARGE, SVR_CMD::SM_CHARGE_OK, HandledBy<ReceiveChargeOKMessage>},
      {CMD_TYPE_CHARGE, SVR_CMD::SM_CHARGE_ERROR, HandledBy<ReceiveChargeError>},
  };
  return kMessages;
}
