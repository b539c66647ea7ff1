#pragma once

#include "core/state/RunDatas.h"

// While a changed balance lets all visible screens show their data again. The player may be reading them, so lists and
// texts don't go back to their start then.
struct Refreshing : RunDatas<Refreshing> {
  bool now = false;
};
