#pragma once

#include <cstdint>
#include <string>

struct StdItem;
struct StdShopCommonItem;

// The tabs of shops, by the numbers that StdShopCommon::filter1 to filter7 name. From 7001 on they are labels: rows of
// StdShopSort, and what the goods name themselves.
namespace ShopFilters {

std::string TextOf(std::int32_t filter);
bool Keeps(std::int32_t filter, const StdShopCommonItem& goods, const StdItem& item);

}  // namespace ShopFilters
