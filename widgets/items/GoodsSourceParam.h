#pragma once

#include "base/Callback.h"

#include <memory>
#include <vector>

struct ItemData;

// Parameter of the screen that says where to get items.
struct GoodsSourceParam {
  std::vector<std::shared_ptr<ItemData>> Items;
  VoidFunctionCallback OnCloseUICallback;
};
