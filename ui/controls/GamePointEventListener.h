#pragma once

#include "engine/component.h"

#include <string>

// Reports every click on its object to the analytics, by the object's place on the screen. Bindings add it, and the
// object's UIEventListener calls it.
class GamePointEventListener : public engine::Component {
public:
  static constexpr std::string_view kName = "GamePointEventListener";
  void Report();

private:
  std::string path_;  // "EmailFrame->Top->CloseButton"; made at the first click
};
