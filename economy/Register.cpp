/*
 * Fills the callback slots of `Services` and `ChargeEvents` with the shop, report and payment
 * functions, so that callers reach them through those slots without including this folder.
 */
#include "economy/Register.h"

#include "core/Services.h"
#include "economy/shop/screens/CommonItem.h"
#include "platform/Payment.h"
#include "platform/journal/PlayerReports.h"
#include "state/economy/recharge/ChargeDatas.h"

void RegisterEconomy() {
  Services::Ins().OfferToBuy = [](std::uint32_t shop, std::uint32_t item) { return ShopUI::OfferToBuy(shop, item); };
  ChargeEvents::Ins().firstPaid = PlayerReports::FirstPaid;
  ChargeEvents::Ins().pay = [](const ChargeDatas::Item& item, const std::string& activity) {
    return SDKChannelManager::Pay(item, activity);
  };
}
