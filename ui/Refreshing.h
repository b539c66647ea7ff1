#pragma once

#include "core/state/RunDatas.h"

// When screens show their data again although the player hasn't asked for it. They may be reading, so lists and texts
// don't go back to their start then.
struct Refreshing : RunDatas<Refreshing> {
  bool now = false;       // a balance has changed, which refreshes all visible screens
  bool returned = false;  // the player has come back to a screen, and hasn't tapped anything since
  bool Stays() const { return now || returned; }
};
