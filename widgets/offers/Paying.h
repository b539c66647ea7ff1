#pragma once

#include "base/Callback.h"
#include "engine/node.h"
#include "rules/economy/Prices.h"

#include <string>
#include <string_view>

// Whether the player can pay all of it. If not, shows what is missing and where to get it, or sells it from this shop
// (StdShopCommon).
bool CanPayOrShowSources(const Items& price, std::uint32_t shop = 0);
// The colour of a price: red if the player can't pay it. PriceButton and CostView do this themselves.
engine::Color InkOfPrice(const Items& price, std::string_view usual = "text");

struct PaidRequest {
  std::string question, ok;
  Items price;
  std::string done;           // toast for players who have left `place` before the answer
  VoidFunctionCallback send;  // after OK
};
void AskToPay(const Ref<engine::Node>& place, PaidRequest request);
