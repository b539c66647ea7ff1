#pragma once

#include "tables/rows_shop.h"

#include <cstdint>
#include <string>

// The condition that keeps the player from buying, such as "from guild level 3"; empty if there is none. The server
// refuses the same (localserver/economy/Shops.h).
namespace ShopLocks {

std::string Of(std::uint32_t shop);              // a condition of the whole shop; if it has a tab, that is hidden
std::string Of(const StdShopCommonItem& goods);  // of their shop, or their own
std::string Sentence(const std::string& lock);   // "You can't buy this yet: from guild level 3"; empty without a lock

}  // namespace ShopLocks
