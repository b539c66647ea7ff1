#include "state/garage/items/SecondOne.h"

#include "base/Format.h"
#include "rules/economy/ItemKind.h"
#include "rules/garage/PaintRules.h"
#include "rules/social/TitleReturns.h"
#include "state/garage/items/ItemData.h"
#include "state/garage/vehicles/AVehicle.h"
#include "state/garage/vehicles/AVehicleHelper.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/rows_commander.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

std::string SecondOneBrings(std::uint32_t item) {
  using namespace PROTO_ITEMPACK;
  const auto* row = GetMetaData<StdItem>(item);
  if (TurnsInto(row, ItemType_Vehicle)) {
    const auto vehicle = VehicleDatas::Ins().Of(std::uint32_t(row->item_to_param2));
    return vehicle ? AVehicleHelper::SecondOneBrings(*vehicle) : "";
  }
  if (!ItemData::ShowOwnTip(row)) return {};
  Items instead{TitleReturns()};
  if (const StdPaint* paint = PaintOf(*row))
    instead = DuplicateReturns(*paint).value_or(Items());
  else if (TurnsInto(row, ItemType_Commander))
    if (const auto* commander = GetMetaData<StdCommander>(row->item_to_param2))
      instead = {{commander->commander_repeatitem_id, commander->commander_repeatitem_num}};
  const auto* first = instead.empty() ? nullptr : GetMetaData<StdItem>(instead.front().id);
  return first ? Format(L("ID_RdVehicleGetTransformTips"), instead.front().count, L(first->item_name)) : "";
}
