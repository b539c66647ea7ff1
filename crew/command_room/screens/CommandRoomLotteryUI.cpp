#include "crew/command_room/screens/CommandRoomLotteryUI.h"

#include "tables/rows_general.h"
#include "tables/store.h"

int CommandRoomLotteryUI::NumberOf(bool ten) const {
  const auto* pieces = GetMetaData<StdOther>(ten ? 100 : 99);
  return pieces ? pieces->type_int : 0;
}
