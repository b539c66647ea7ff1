#pragma once

#include "engine/node.h"

#include <string>

namespace engine {

// On a one-line label: scrolls the text again and again if it is too long. Layout files say `rolls`.
class UILabelMask : public Component {
public:
  static constexpr std::string_view kName = "UILabelMask";
  static void Describe(auto&) {}

  void SetReset();  // restarts, after a pause to read the beginning

  void OnEnable() override { SetReset(); }
  void OnUpdate() override;

private:
  std::string text_;  // that runs, …
  float length_ = 0;  // … and its way
  float wait_ = 0;    // seconds until it continues
};

}  // namespace engine
