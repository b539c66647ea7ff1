#pragma once

#include "engine/ui/touch_router.h"

#include <string>

// Reports every click on its object to the analytics, by the object's place on the screen. Bindings add it.
class GamePointEventListener : public engine::Component, public engine::TouchHandler {
public:
  static constexpr std::string_view kName = "GamePointEventListener";

private:
  void OnClick(const engine::Pointer&) override;
  std::string path_;  // "EmailFrame->Top->CloseButton"; made at the first click
};
