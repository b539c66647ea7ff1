/*
 * Describes the storage tab for things, with its red dot; currencies and unlocking keep their
 * defaults.
 */
#include "garage/items/StorageTab.h"
#include "garage/items/screens/ItemSubUI.h"
#include "state/garage/items/ItemManager.h"

StorageTab ItemStorageTab() {
  return {.place = StorageTab::Things,
          .button = "ItemButton",
          .page = StorageTab::Of<ItemSubUI>(),
          .red = ItemManager::IsShowStorageRedPoint};
}
