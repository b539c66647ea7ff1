#pragma once

#include "localserver/lobby/Player.h"

#include <cstdint>
#include <functional>
#include <vector>

namespace localserver {

// StdItem::can_quick_buy says which items can be bought for gold wherever they are missing. A feature whose items
// aren't always for sale refuses here:
//
//   void CheckSale(const Player& player, std::uint32_t item, std::int64_t count) { … }
//   lobby.Part<QuickBuys>().conditions.push_back(CheckSale);
struct QuickBuys {
  std::vector<std::function<void(const Player& player, std::uint32_t item, std::int64_t count)>> conditions;
};

}  // namespace localserver
