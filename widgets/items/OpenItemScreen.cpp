#include "protocol/PROTO_ITEMPACK.h"
#include "state/garage/items/ItemData.h"
#include "tables/store.h"
#include "ui/ScreenTable.h"
#include "widgets/PushSoon.h"
#include "widgets/UIHelper.h"
#include "widgets/items/BuyConfirmParam.h"

#include <algorithm>

class BuyConfirmShopMaterialsBuyUILogic;
class BuyConfirmUILogic;
class ChoiceBoxUILogic;

namespace {

constexpr int kTreasureBox = 2, kTransition = 3;  // StdItem::item_type
constexpr int kCommander = 9;                     // value of item_to_param1 for a transition

PreviewChoiceBoxUIType PreviewOf(const StdItem* row) {
  if (!row || row->item_type != kTreasureBox) return PreviewChoiceBoxUIType::E_Normal;
  if (row->item_to_param1 == 2) return PreviewChoiceBoxUIType::E_OnlyPreview;
  return row->item_to_param1 == 1 ? PreviewChoiceBoxUIType::E_StorageOnlyPreview : PreviewChoiceBoxUIType::E_Normal;
}

// Weapons, advanced parts and crew members have a dialog with more details than other items.
bool IsMaterial(const StdItem& row) {
  const int becomes = row.item_type == kTransition ? row.item_to_param1 : 0;
  return becomes == kCommander ||
         (row.weapon_type == 0 && row.membertype == 0 && becomes != PROTO_ITEMPACK::ItemType_Equip);
}

}  // namespace

void UIHelper::ClickItem(const StdItem* row) {
  if (PreviewOf(row) != PreviewChoiceBoxUIType::E_Normal) ClickItem(ItemData::CreatItemData(std::uint32_t(row->id), 1));
}
void UIHelper::ClickItem(const std::shared_ptr<ItemData>& item) {
  const PreviewChoiceBoxUIType preview = PreviewOf(item ? item->mItemData : nullptr);
  if (preview != PreviewChoiceBoxUIType::E_Normal && ScreenTable::Ins().Find(kScreenType<ChoiceBoxUILogic>))
    ShowChoiceBox(preview, item);
}

void UIHelper::ShowChoiceBox(PreviewChoiceBoxUIType previewType, std::shared_ptr<ItemData> itemData,
                             std::uint32_t useCount, Opened callback) {
  PushSoon(kScreenType<ChoiceBoxUILogic>, ChoiceBoxItemData{previewType, std::move(itemData), useCount},
           std::move(callback));
}

void UIHelper::ShowBuyConfirm(BuyConfirmParam param, Opened callback) {
  if (!param.BuyItemData) return;
  const bool material = IsMaterial(*param.BuyItemData->mItemData);
  PushSoon(material ? kScreenType<BuyConfirmShopMaterialsBuyUILogic> : kScreenType<BuyConfirmUILogic>, std::move(param),
           std::move(callback));
}

void UIHelper::SetItemDataListByStdDrop(int tempDropId, std::vector<std::shared_ptr<ItemData>>& tempItemList,
                                        bool tempShowNum) {
  constexpr int kItems = 18;  // columns of a row
  tempItemList.clear();
  for (const StdDrop& row : GetMetaDataMap<StdDrop>()) {
    if (row.drop_id != tempDropId) continue;
    for (int i = 1; i <= kItems; ++i) {
      const std::string number = std::to_string(i);
      const int id = row.GetIntProperty("item" + number);
      if (id < 1) break;
      const int count = tempShowNum ? row.GetIntProperty("count" + number) : 0;
      if (auto item = ItemData::CreatItemData(std::uint32_t(id), std::uint32_t(count), std::uint32_t(row.id)))
        tempItemList.push_back(std::move(item));
    }
  }
  std::ranges::stable_sort(tempItemList, {}, &ItemData::Times);
}
