#pragma once

#include "economy/draws/DrawPairUI.h"

// The shop's draws of points for blueprints.
class BlueprintLotteryUI : public DrawPairUI {
public:
  static constexpr std::uint32_t mBlueprintLotteryID = 2004;  // the shop
  BlueprintLotteryUI() : DrawPairUI(mBlueprintLotteryID) {}

private:
  int NumberOf(bool ten) const override;
};
