#pragma once

#include "state/garage/items/ItemData.h"

#include <vector>

// The price of an upgrade.
struct ExPendItemData {
  std::int32_t CurrencyT = 0;  // PROTO_ITEMPACK::CurrencyType; 0: no money
  std::int32_t CurrencyNum = 0;
  std::vector<std::shared_ptr<ItemData>> ExPendItemList = {};  // best first
};
