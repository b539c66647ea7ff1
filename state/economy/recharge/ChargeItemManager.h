#pragma once

#include "core/state/RunDatas.h"

#include <map>
#include <string>

// A price of the platform's store, in the player's own currency.
struct ChargeItemSkuDetails {
  std::string Price;           // formatted by the store
  std::string ChannelGoodsId;  // TChargeItem::ItemID
  std::string Currency;        // "CNY"
  std::string RawAmount;       // in millionths of the unit that ChargeDatas uses: cents of dollars and yuan
  std::string Amount() const;  // RawAmount / 1,000,000; empty if it isn't a number
};

// Prices from the platform's store. They are kept until the program ends.
struct ChargeItemManager : RunDatas<ChargeItemManager> {
  std::map<std::string, ChargeItemSkuDetails> ChargeSkuDetailsDict;  // by TChargeItem::ItemID

  // {"gold60": {"price": "¥6.00", "channelGoodsId": "gold60", "currency": "CNY", "amount": "600000000"}, …}
  void SetChargeItemSkuDetails(const std::string& skuDetailsJson);
};
