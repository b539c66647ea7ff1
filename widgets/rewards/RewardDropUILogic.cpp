/*
 * Fills one group of the drop preview with its title, its description and up to seven items from
 * its table row.
 */
#include "widgets/rewards/RewardDropUILogic.h"

#include "base/Format.h"
#include "tables/rows_lottery.h"
#include "ui/language/StringMessageLoc.h"

void DropAwardItem::ReloadItemData(const MetaDataBase* data) {
  // Null for no data and for a row of another type; the loop then adds nothing and both labels are
  // emptied.
  const auto* row = dynamic_cast<const StdMedalExchangepreview*>(data);
  std::vector<int> items;
  for (int i = 1; row && i <= 7; ++i)
    if (const int id = row->GetIntProperty(Format("item{0}", i)); id > 0) items.push_back(id);
  items_.Show(std::move(items), [](PublicItemUI& cell, int id) {
    cell.Init(ItemData::CreatItemData(std::uint32_t(id), 0), PublicItemUI::kNoCount);
  });
  UpdateLabel("DropItemTitle", row ? L(row->name) : "");
  UpdateLabel("DropItemDes", row ? L(row->describe) : "");
}
