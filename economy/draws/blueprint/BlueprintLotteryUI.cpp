#include "economy/draws/blueprint/BlueprintLotteryUI.h"

#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/rows_item.h"
#include "tables/store.h"

int BlueprintLotteryUI::NumberOf(bool ten) const {
  const auto* certain = GetMetaData<StdOther>(ten ? OtherRow::BlueprintTenDraws : OtherRow::BlueprintDraw);
  const auto* drop = certain ? GetMetaData<StdDrop>(certain->type_int) : nullptr;
  return drop ? drop->count1 : 0;
}
