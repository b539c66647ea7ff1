/*
 * Builds the short messages that tell the player what a used item gave or what a sale brought in.
 * ShowUsed looks up the item, Gained words the message by the kind of thing that the item turns
 * into, and an empty text means that no toast appears.
 */
#include "state/garage/items/ItemToasts.h"

#include "base/Format.h"
#include "core/Services.h"
#include "resources/looks/Currency.h"
#include "rules/economy/ItemKind.h"
#include "tables/rows_crew.h"
#include "tables/rows_equip.h"
#include "tables/rows_paint.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

using namespace PROTO_ITEMPACK;

namespace {

// A missing row gives an empty name, for which Gained puts in the item's own name.
template <class Row> std::string NameOf(std::int64_t id, std::string Row::* name) {
  const Row* row = GetMetaData<Row>(id);
  return row ? L(row->*name) : std::string();
}

// "Vehicle Kestrel: +1". Things without a name of their own have the item's name.
std::string Gained(const StdItem& item, std::int64_t count) {
  const auto text = [&](const std::string& kind, const std::string& name) {
    return Format(L("ID_GetItemTips"), kind, name.empty() ? L(item.item_name) : name, count);
  };
  const std::int32_t id = item.item_to_param2;
  switch (item.item_to_param1) {
    // One item can hold many units, so the toast shows the total: 3 items with an item_to_param3
    // of 100 give 300.
    case ItemType_Currency: count *= item.item_to_param3; return text("", UICommonUtil::GetCurrencyName(id));
    case ItemType_Vehicle: return text(L("ID_Vehicle"), NameOf(id, &StdVehicle::name));
    case ItemType_Equip: return text(L("ID_Equip"), NameOf(id, &StdEquip::name));
    case ItemType_Member: return text(L("ID_Member"), NameOf(id, &StdMember::member_name));
    case ItemType_Painting: return text(L("ID_Coating"), NameOf(id, &StdPaint::paint_name));
    // This text names only the item and leaves out the count.
    case ItemType_Double: return Format(L("ID_UseItemTip"), L(item.item_name));
    case ItemType_BattlePass: return {};  // has a screen of its own
    default: return text("", "");
  }
}

}  // namespace

void ItemToasts::ShowUsed(const TSM_ITEMPACK_USE& used) {
  const StdItem* item = GetMetaData<StdItem>(used.ItemID);
  // Leaves out items that turn into nothing, and has to stand before Gained, which needs an
  // existing row. ItemID is used as the ID of a row here, not of a stack.
  if (!TurnsInto(item)) return;
  if (std::string text = Gained(*item, used.Num); !text.empty()) Services::Ins().Toast(std::move(text));
}

void ItemToasts::ShowSold(const TSM_ITEMPACK_SELL_ADD& sold) {
  Services::Ins().Toast(
      Format(L("ID_SoldSuccess"), UICommonUtil::NameOfMoney(std::int32_t(sold.currency_type)), sold.currency_num));
}
