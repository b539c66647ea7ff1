#pragma once

#include "engine/audio/live_sound.h"

#include <functional>
#include <memory>

namespace engine {

// Records the player's voice: `Module<Microphone>().open(said)`. Without a window there is none, unless a test replaces
// it.
struct Microphone {
  // Fills the sound, from a thread of its own, until the last holder lets go. Null: there is none, or it can't be used.
  std::function<std::shared_ptr<void>(std::shared_ptr<LiveSound> said)> open = [](auto) { return nullptr; };
  // Whether an open one has ended by itself: it was unplugged, or the machine's sound server has restarted.
  std::function<bool(const std::shared_ptr<void>& opened)> lost = [](auto&) { return false; };
  // Whether the machine has one now. While it has none, an open one may deliver what the loudspeakers play.
  std::function<bool()> exists = [] { return true; };
};

}  // namespace engine
