/*
 * Fills a cell of the bag and keeps it visible without an item, switching between its filled and
 * its empty part.
 */
#include "widgets/items/StorageItemUI.h"

#include "rules/economy/ItemKind.h"
#include "ui/UISoundPlayer.h"

void StorageItemUI::LoadUI() {
  PublicItemUI::LoadUI();
  find("ValidData", mValidData);
  find("Invalid", mInvalid);
  find("ItemRedPoint", mRedPoint);
}

void StorageItemUI::Init(std::shared_ptr<ItemData> item, int maxCount, engine::Color countColour) {
  PublicItemUI::Init(std::move(item), maxCount, countColour);
  // Must follow the base Init, which hides a cell that has no item.
  SetActive(true);
  UpdateActive(mValidData, bool(mData));
  UpdateActive(mInvalid, !mData);
  UpdateActive(mRedPoint,
               mData && IsOfType(mData->mItemData, EStdItemType::TreasureBox) && mData->mItemData->redpoint_ctrl);
}

// The page handles the click; boxes don't open their preview here.
void StorageItemUI::OnClickItem(Ref<engine::Node>) {
  // An empty cell stays visible, so a click may find no item to pass on.
  if (!mData) return;
  SoundReplace::PlayUISound("打开物品信息");
  OnClickCallBack(mData);
}
