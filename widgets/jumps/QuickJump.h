#pragma once

#include "widgets/jumps/QuickUIData.h"

#include <span>

// What a feature says about jumps to it that do more than open the screen of their row in StdQuickJump.
struct QuickJump {
  std::int32_t id;                                // QuickUIType
  void (*open)(const Param& ObjParam) = nullptr;  // instead of opening that screen
  bool (*isOpen)() = nullptr;                     // whether the activity runs at all
};

// Each feature has its table in a file that ends with "Jumps.cpp", whose one function has the file's name.
using QuickJumps = std::span<const QuickJump>();
std::span<QuickJumps* const> AllJumps();  // gathered by the build
