/*
 * Reads the number of guaranteed items from the drop row that a constant names, or 0 without such
 * a row.
 */
#include "economy/draws/blueprint/BlueprintLotteryUI.h"

#include "tables/constants.h"
#include "tables/rows_item.h"
#include "tables/store.h"

int BlueprintLotteryUI::NumberOf(bool ten) const {
  const auto* drop = GetMetaData<StdDrop>(Constant(ten ? OtherRow::BlueprintTenDraws : OtherRow::BlueprintDraw));
  return drop ? drop->count1 : 0;
}
