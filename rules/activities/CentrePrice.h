#pragma once

#include <cstdint>

// What goods of the activity centre cost, for its pages and for the server. `percent`: what is left of the price; 0:
// all of it. Fractions go to the buyer.
constexpr std::int64_t CentrePrice(std::int64_t price, std::int64_t percent) {
  constexpr std::int64_t kWhole = 100;
  return percent > 0 && percent < kWhole ? price * percent / kWhole : price;
}

// The limit of goods that players can buy as often as they like; 0 says that they are sold out. Other games show it,
// and offer to buy so many at once.
constexpr std::uint32_t kUnlimitedGoods = 9'999;
