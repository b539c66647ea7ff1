/*
 * Lists what the bag holds of ItemType_Item through a single filter without a button, and opens
 * the use dialog on a click.
 */
#include "garage/items/screens/ItemSubUI.h"

#include "state/garage/items/ItemManager.h"
#include "ui/UISubsystem.h"

class UseItemUILogic;

void ItemSubUI::LoadResource() {
  StoragePage::LoadResource();
  AddFilter({}, [] { return ItemManager::GetItemList(ItemManager::ItemType::ItemType_Item); });
}

void ItemSubUI::OnClickItem(const std::shared_ptr<ItemData>& item) {
  UISubsystem::PushUIPlugin<UseItemUILogic>(nullptr, item);
}
