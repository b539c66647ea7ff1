#pragma once

#include "engine/component.h"
#include "engine/node.h"

#include <cstdint>
#include <string_view>

// A small microphone beside a player, seen while their own is open. Any cell has it whose layout has a sprite
// "VoiceIcon".
class VoiceSign : public engine::Component {
public:
  static constexpr std::string_view kName = "VoiceSign";
  static void Describe(auto&) {}
  // Shows the state of this player from now on: the number of their role. 0 hides the icon.
  static void Follow(const Ref<engine::Node>& cell, std::uint64_t role);
  void OnUpdate() override;

private:
  std::uint32_t user_ = 0;
};
