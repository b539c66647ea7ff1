#pragma once

#include "base/Callback.h"

#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Feeds one event, such as "key w down". False if it isn't an input event.
bool PlayInput(const std::string& event);

// Keys that a program holds for the player.
class HeldKeys {
public:
  void Hold(const std::string& key, bool down);  // in each frame: only changes become events

private:
  std::set<std::string> held_;
};

// A recorded or written run: what happens at which second. Tests, demos and bug reports play it like a player.
//
//   # seconds  event
//   1.0  key w tap            also: down, up
//   2.5  touch 0 down 100 200 also: move, up, cancel (pixels from the bottom left)
//   3    wheel -2             also: mouse 100 200, look 12 -3 (movement of the captured mouse),
//                             axis NAME 0.5, text WORDS, focus off
//   4    shot near.png        anything else is passed to `command`
//
// A malformed line throws std::runtime_error that names it.
class InputScript {
public:
  explicit InputScript(std::string_view text);

  // Feeds all events up to this second.
  void Play(double seconds, const Callback<void(const std::string&)>& command);
  bool Done() const { return next_ == events_.size(); }

private:
  struct Event {
    double at;
    std::string text;
  };
  std::vector<Event> events_;
  std::size_t next_ = 0;
};

}  // namespace engine
