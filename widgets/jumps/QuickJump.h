#pragma once

#include "widgets/jumps/QuickUIData.h"

#include <span>
#include <string_view>

// A jump to a feature that does more than open the screen of its row in StdQuickJump.
struct QuickJump {
  std::int32_t id = QUI_None;                     // QuickUIType; a function's counts for all that need it
  void (*open)(const Param& ObjParam) = nullptr;  // instead of opening that screen
  bool (*isOpen)() = nullptr;                     // whether the activity runs at all
  std::string_view screen = {};                   // instead of an id: for all rows that lead to this screen
};

// Each feature has its table in a file that ends with "Jumps.cpp", with one function that is named like the file.
using QuickJumps = std::span<const QuickJump>();
std::span<QuickJumps* const> AllJumps();  // gathered by the build
