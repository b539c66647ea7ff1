#pragma once

#include "economy/draws/DrawPairUI.h"

inline constexpr std::uint32_t kCommandRoomLotteryID = 2005;  // the shop of its draws

// The shop's panel on which pieces for the command room are drawn.
class CommandRoomLotteryUI : public DrawPairUI {
public:
  CommandRoomLotteryUI() : DrawPairUI(kCommandRoomLotteryID) {}

private:
  int NumberOf(bool ten) const override;
};
