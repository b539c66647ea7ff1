/*
 * Picks the table constant for a single draw or for ten.
 */
#include "crew/command_room/screens/CommandRoomLotteryUI.h"

#include "tables/constants.h"

int CommandRoomLotteryUI::NumberOf(bool ten) const {
  return Constant(ten ? OtherRow::CommandRoomTenDraws : OtherRow::CommandRoomDraw);
}
