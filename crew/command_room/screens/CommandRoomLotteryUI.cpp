#include "crew/command_room/screens/CommandRoomLotteryUI.h"

#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/store.h"

int CommandRoomLotteryUI::NumberOf(bool ten) const {
  const auto* pieces = GetMetaData<StdOther>(ten ? OtherRow::CommandRoomTenDraws : OtherRow::CommandRoomDraw);
  return pieces ? pieces->type_int : 0;
}
