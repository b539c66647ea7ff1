#pragma once

#include <span>
#include <string_view>

// One option: the object of its button, what a press does, and whether it is selected.
struct OptionChoice {
  std::string_view object, text;
  void (*press)();
  bool (*chosen)();
};

// What the options let players choose.
namespace OptionChoices {

std::span<const OptionChoice> Common();
std::span<const OptionChoice> Phone();
std::span<const OptionChoice> Computer();

// Of battles, with the graphics that go with it. Pressing the chosen one again goes back to 30.
void PressFrameRate(int rate);

}  // namespace OptionChoices
