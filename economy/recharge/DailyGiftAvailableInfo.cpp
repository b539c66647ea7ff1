/*
 * Picks one of three grids by the number of items, fills it, and makes only the matching part of
 * the layout visible. For a single item it also writes the name and a line with the amount, which
 * the labels of that part show.
 */
#include "economy/recharge/DailyGiftAvailableInfo.h"

#include "base/Format.h"
#include "resources/looks/Vehicles.h"
#include "rules/economy/ItemKind.h"
#include "tables/rows_equip.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

void DailyGiftAvailableInfo::LoadUI() {
  need("OneGrid", mOne);
  need("TwoGrid", mTwo);
  need("MoreGrid", mMore);
}

void DailyGiftAvailableInfo::RefreshAvailableInfo(const Items& items) {
  UpdateActive("OneAvailable", items.size() == 1);
  UpdateActive("SecondAvailable", items.size() == 2);
  UpdateActive("MoreAvailable", items.size() > 2);
  // An empty list falls to mOne, but no part is visible then, as the three flags above test for 1,
  // 2 and more than 2.
  CellList<PublicRewardItem>& list = items.size() < 2 ? mOne : items.size() == 2 ? mTwo : mMore;
  list.Show(items, &PublicRewardItem::ShowReward);
  if (items.size() != 1) return;
  const auto* row = GetMetaData<StdItem>(items[0].id);
  UpdateLabel("ItemName", row ? L(row->item_name) : std::string());
  std::string about = items[0].count > 0 ? Format(L("ID_DayGift_number"), items[0].count) : std::string();
  // The item's row leads to the equipment through item_to_param2, and its type goes in front of
  // the amount.
  if (const auto* weapon =
          TurnsInto(row, PROTO_ITEMPACK::ItemType_Equip) ? GetMetaData<StdEquip>(row->item_to_param2) : nullptr)
    about = Format("{0} · {1}", UICommonUtil::GetEquipTypeDesc(weapon->Type), about);
  UpdateLabel("ItemCount", std::move(about));
}
