#pragma once

#include "engine/component.h"
#include "engine/node.h"

#include <cstdint>
#include <string>

// A small microphone beside a player, seen while their own is open. Any cell has it whose layout has a sprite
// "VoiceIcon".
class VoiceSign : public engine::Component {
public:
  static constexpr std::string_view kName = "VoiceSign";
  static void Describe(auto&) {}
  // Shows the state of this player from now on; empty: hides the icon.
  static void Follow(const Ref<engine::Node>& cell, const std::string& role);
  void OnUpdate() override;

private:
  std::uint32_t user_ = 0;
};
