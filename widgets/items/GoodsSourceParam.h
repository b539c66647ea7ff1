#pragma once

#include "base/Callback.h"

#include <cstdint>
#include <memory>
#include <vector>

struct ItemData;

// Parameter of the screen that says where to get items.
struct GoodsSourceParam {
  std::vector<std::shared_ptr<ItemData>> Items;
  VoidFunctionCallback OnCloseUICallback;
  std::int32_t Sources = 0;  // the row of StdItemSource for all of them; 0: each item has its own
};
