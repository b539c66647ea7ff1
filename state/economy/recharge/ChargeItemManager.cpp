/*
 * Reads the prices that the platform's store sends as one JSON object, keeps the details by key,
 * and hands readable amounts to ChargeDatas. Listeners are told once, after the whole answer has
 * been worked through.
 */
#include "state/economy/recharge/ChargeItemManager.h"

#include "base/JsonText.h"
#include "base/Number.h"
#include "engine/log.h"
#include "state/economy/recharge/ChargeDatas.h"

std::string ChargeItemSkuDetails::Amount() const {
  // An amount that isn't a number gives an empty text, so the caller leaves the item's price as it
  // is.
  const auto millionths = ReadNumber<std::int64_t>(RawAmount);
  return millionths ? std::to_string(*millionths / 1'000'000) : std::string();
}

void ChargeItemManager::SetChargeItemSkuDetails(const std::string& skuDetailsJson) {
  if (skuDetailsJson.empty()) return;
  // Parses without exceptions: broken text gives a value that isn't an object, and the next line
  // logs it.
  const auto all = nlohmann::ordered_json::parse(skuDetailsJson, nullptr, false);
  if (!all.is_object()) return engine::LogError("The store's prices can't be read: {0}", skuDetailsJson);
  for (const auto& [id, received] : all.items()) {
    if (!received.is_object()) continue;
    using JsonText::Text;
    const ChargeItemSkuDetails details{Text(received, "price"), Text(received, "channelGoodsId"),
                                       Text(received, "currency"), Text(received, "amount")};
    ChargeSkuDetailsDict[id] = details;
    if (const auto price = ReadNumber<std::uint32_t>(details.Amount()))
      ChargeDatas::Ins().UpdateLocalPriceTChargeItem(details.ChannelGoodsId, details.Currency, *price);
  }
  // Each payment renews the list, and an open screen would go on showing its prices in the server's currency.
  if (!all.empty()) ChargeEvents::Ins().onChargeListUpdate();
}
