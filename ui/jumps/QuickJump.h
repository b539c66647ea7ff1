#pragma once

#include "ui/jumps/QuickUIData.h"

#include <span>

// What a feature says about jumps to it that do more than open the screen of their row in StdQuickJump.
struct QuickJump {
  std::int32_t id;                                // QuickUIType
  void (*open)(const Param& ObjParam) = nullptr;  // instead of opening that screen
  bool (*isOpen)() = nullptr;                     // whether the activity runs at all
};

// The tables of the features, each in its folder's Jumps.cpp.
std::span<const QuickJump> ActivityJumps();
std::span<const QuickJump> EconomyJumps();
std::span<const QuickJump> MatchJumps();
std::span<const QuickJump> SocialJumps();
