#pragma once

#include "economy/draws/DrawPairUI.h"
#include "tables/row_names.h"

// The shop's panel on which pieces for the command room are drawn.
class CommandRoomLotteryUI : public DrawPairUI {
public:
  CommandRoomLotteryUI() : DrawPairUI(DrawShopId::CommandRoom, "ID_CommandRoom_Buy_Six") {}

private:
  int NumberOf(bool ten) const override;
};
