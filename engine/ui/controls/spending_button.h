#pragma once

#include "engine/node.h"

#include <cstddef>

namespace engine {

// On a button that spends something: taps do nothing until it has shown the same price for `kReading`. So the second of
// two quick taps doesn't buy what the first one has brought under the finger. Layout files say `spends`.
class SpendingButton : public Component {
public:
  static constexpr std::string_view kName = "SpendingButton";
  static constexpr double kReading = 0.6;  // s

  static bool IsRead(const engine::Node& button);  // true for all other buttons
  static void Tapped();                            // the player has used any button: maybe their finger comes again

  void Restart();  // the same price is asked for again

  void OnEnable() override { Restart(); }
  void OnUpdate() override;

private:
  double since_ = 0;       // on the game's clock
  std::size_t price_ = 0;  // all texts and icons in the button
};

}  // namespace engine
