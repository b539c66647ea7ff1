#pragma once

#include "base/Callback.h"
#include "core/state/RunDatas.h"

// For the store, whose pages are in economy/store.
struct StoreEvents : RunDatas<StoreEvents> {
  VoidFunctionCallback changed;  // the available pages or tabs may have changed
};
