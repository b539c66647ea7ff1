#pragma once

#include <functional>

namespace engine {

// What programs beside the game may ask of its window: Module<WindowControl>(). Headless, nothing happens.
struct WindowControl {
  std::function<void(bool shown)> show = [](bool) {};
  std::function<void()> raise = [] {};  // before all others
};

}  // namespace engine
