/*
 * Decides which screen a click on an item or a purchase leads to, and lists the content of a drop.
 * Clicks pass through PreviewOf, which maps the kind of box to a preview type; E_Normal means
 * there is nothing to preview and the click ends there. The screens are opened with PushSoon,
 * which gets the parameter and the caller's callback.
 */
#include "protocol/PROTO_ITEMPACK.h"
#include "rules/economy/Crates.h"
#include "rules/economy/ItemKind.h"
#include "state/garage/items/ItemData.h"
#include "tables/store.h"
#include "ui/ScreenTable.h"
#include "widgets/PushSoon.h"
#include "widgets/UIHelper.h"
#include "widgets/items/BuyConfirmParam.h"

#include <algorithm>

// Declarations are enough, since the screens are named here just as arguments of kScreenType.
class BuyConfirmShopMaterialsBuyUILogic;
class BuyConfirmUILogic;
class ChoiceBoxUILogic;

namespace {

PreviewChoiceBoxUIType PreviewOf(const StdItem* row) {
  switch (KindOfBox(row)) {
    case BoxKind::Choice: return PreviewChoiceBoxUIType::E_OnlyPreview;
    case BoxKind::Random: return PreviewChoiceBoxUIType::E_StorageOnlyPreview;
    default: return PreviewChoiceBoxUIType::E_Normal;
  }
}

// Weapons, advanced parts and crew members have a dialog with more details than other items.
bool IsMaterial(const StdItem& row) {
  // item_to_param1 says what the item becomes only if TurnsInto holds; otherwise 0 stands for
  // "nothing".
  const int becomes = TurnsInto(&row) ? row.item_to_param1 : 0;
  // Becoming a commander decides alone, whatever the other columns say. Else one nonzero
  // weapon_type or membertype, or becoming equipment, is enough for false.
  return becomes == PROTO_ITEMPACK::ItemType_Commander ||
         (row.weapon_type == 0 && row.membertype == 0 && becomes != PROTO_ITEMPACK::ItemType_Equip);
}

}  // namespace

void UIHelper::ClickItem(const StdItem* row) {
  // The row is tested first, so no ItemData is created for an item without a preview.
  if (PreviewOf(row) != PreviewChoiceBoxUIType::E_Normal) ClickItem(ItemData::CreatItemData(std::uint32_t(row->id), 1));
}
void UIHelper::ClickItem(const std::shared_ptr<ItemData>& item) {
  const PreviewChoiceBoxUIType preview = PreviewOf(item ? item->mItemData : nullptr);
  // Does nothing if the table of screens has no choice box.
  if (preview != PreviewChoiceBoxUIType::E_Normal && ScreenTable::Ins().Find(kScreenType<ChoiceBoxUILogic>))
    ShowChoiceBox(preview, item);
}

void UIHelper::ShowChoiceBox(PreviewChoiceBoxUIType previewType, std::shared_ptr<ItemData> itemData,
                             std::uint32_t useCount, Opened callback) {
  PushSoon(kScreenType<ChoiceBoxUILogic>, ChoiceBoxItemData{previewType, std::move(itemData), useCount},
           std::move(callback));
}

void UIHelper::ShowBuyConfirm(BuyConfirmParam param, Opened callback) {
  // Without an item no screen opens, and the callback isn't passed on either.
  if (!param.BuyItemData) return;
  // Worked out before the call below, which moves param away: the order in which arguments are
  // evaluated isn't fixed.
  const bool material = IsMaterial(*param.BuyItemData->mItemData);
  PushSoon(material ? kScreenType<BuyConfirmShopMaterialsBuyUILogic> : kScreenType<BuyConfirmUILogic>, std::move(param),
           std::move(callback));
}

void UIHelper::SetItemDataListByStdDrop(int tempDropId, std::vector<std::shared_ptr<ItemData>>& tempItemList,
                                        bool tempShowNum) {
  constexpr int kItems = 18;  // columns of a row
  // The list is replaced, so a drop without rows leaves it empty.
  tempItemList.clear();
  for (const StdDrop& row : GetMetaDataMap<StdDrop>()) {
    if (row.drop_id != tempDropId) continue;
    for (int i = 1; i <= kItems; ++i) {
      const std::string number = std::to_string(i);
      const int id = row.GetIntProperty("item" + number);
      // The first empty column ends the row: with item1 and item2 set, item3 = 0 and item4 set,
      // item4 is not read. Columns must be filled without gaps.
      if (id < 1) break;
      // Without numbers the items get count 0, which PublicItemScrollViewControl::RefreshItems
      // shows as no count.
      const int count = tempShowNum ? row.GetIntProperty("count" + number) : 0;
      if (auto item = ItemData::CreatItemData(std::uint32_t(id), std::uint32_t(count), std::uint32_t(row.id)))
        tempItemList.push_back(std::move(item));
    }
  }
  // Items with equal Times keep the order of the table, because the sort is stable.
  std::ranges::stable_sort(tempItemList, {}, &ItemData::Times);
}
