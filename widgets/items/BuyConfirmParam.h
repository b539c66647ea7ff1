#pragma once

#include "base/Callback.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

struct ItemData;

// Parameter of the screens that confirm a purchase.
struct BuyConfirmParam {
  std::shared_ptr<ItemData> BuyItemData;
  std::uint32_t BuyID = 0;  // ID of the goods in the shop
  std::uint32_t Price = 0;
  std::uint32_t Pack = 1;  // items per purchase
  std::string Left;        // "3 left today"; empty: there is no limit
  std::string CurrencyIcon;
  bool IsPreview = false;  // only shows the description, without a purchase
  bool IsCanBuy = true;
  bool IsGone = false;  // sold out since it was opened
  std::string CantBuyTip;
  std::int32_t Currency = 0;                 // opens its sale when the player can't pay; 0: none
  std::function<BuyConfirmParam()> Again{};  // the same offer after a change of money or stock; empty: it stays
  Callback<void(std::uint32_t, std::uint32_t, std::uint32_t)> EnterCallBack;  // the player has confirmed
};
