#include "garage/items/ItemManager.h"
#include "garage/items/StorageTab.h"
#include "garage/items/screens/ItemSubUI.h"

StorageTab ItemStorageTab() {
  return {.place = StorageTab::Things,
          .button = "ItemButton",
          .page = StorageTab::Of<ItemSubUI>(),
          .red = ItemManager::IsShowStorageRedPoint};
}
