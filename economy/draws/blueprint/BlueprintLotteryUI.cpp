#include "economy/draws/blueprint/BlueprintLotteryUI.h"

#include "tables/rows_general.h"
#include "tables/rows_item.h"
#include "tables/store.h"

int BlueprintLotteryUI::NumberOf(bool ten) const {
  const auto* certain = GetMetaData<StdOther>(ten ? 88 : 87);
  const auto* drop = certain ? GetMetaData<StdDrop>(certain->type_int) : nullptr;
  return drop ? drop->count1 : 0;
}
