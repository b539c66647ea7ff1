#pragma once

#include "protocol/PROTO_VIP.h"
#include "rules/economy/Prices.h"

#include <cstdint>
#include <vector>

struct StdVip;

// The points and rewards of each VIP level, by its row.
namespace VipRewards {

const StdVip* RowOf(std::uint32_t level);  // null: there is no such level

std::uint32_t Cents(const StdVip& row, std::int64_t points);  // what players pay for so many points at this level

Items Free(const StdVip& row);          // once
Items Package(const StdVip& row);       // once, for:
Items PackagePrice(const StdVip& row);  // none: it is free
Items EachDay(const StdVip& row);
std::vector<PROTO_VIP::TVipItem> Shop(const StdVip& row);  // each so often a day

}  // namespace VipRewards
