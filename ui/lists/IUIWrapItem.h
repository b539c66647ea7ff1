#pragma once

#include "base/Shared.h"
#include "engine/node.h"

// One cell of a recycled list.
struct IUIWrapItem : Shared {
  virtual Ref<engine::Node> GetItemObj() const = 0;
};
