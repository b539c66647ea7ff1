#pragma once

#include "base/Callback.h"

#include <memory>
#include <vector>

struct ItemData;

// What the screen is shown with that tells where items come from.
struct GoodsSourceParam {
  std::vector<std::shared_ptr<ItemData>> Items;
  VoidFunctionCallback OnCloseUICallback;
};
