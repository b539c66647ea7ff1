#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_CHARGE.h"
#include "tables/enums.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// What the lobby server sells for money. SDKChannelManager::Pay (platform/Payment.h) buys it.
struct ChargeDatas : LoginDatas<ChargeDatas> {
  using Item = PROTO_CHARGE::TChargeItem;

  void ReceiveChargeItemList(std::vector<Item> items);  // new ones, or others in place of those of the same id

  // What the two pages of the recharge screen offer, the cheapest first.
  std::vector<Item> GetChargeItemList() const { return Listed(2); }
  std::vector<Item> GetChargeBlackGoldItemList() const { return Listed(1); }

  // A card that is sold and that the player has never bought, by the function that it opens.
  bool IsNewCard(FunctionType card) const;

  static bool OffersWelcome();  // unless the player wants to hear none today

  static std::string GetChargePrice(const Item& item);  // "$4.99"

private:
  std::vector<Item> Listed(std::uint32_t page) const;
  std::vector<Item> chargeItemList;
};

struct ChargeEvents : RunDatas<ChargeEvents> {
  VoidFunctionCallback onChargeListUpdate;         // there is more, or another price or bonus; not for the first list
  VoidFunctionCallback OnReceiveCahrgeOkCallback;  // something has been paid, and the player has it
};
