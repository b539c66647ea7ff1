#pragma once

#include <cstdint>
#include <string>

struct StdItem;

// The tabs of shops, by the numbers that StdShopCommon::filter1 to filter7 name.
namespace ShopFilters {

std::string TextOf(std::int32_t filter);
bool Keeps(std::int32_t filter, const StdItem& item);

}  // namespace ShopFilters
