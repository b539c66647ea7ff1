/*
 * Describes the materials tab, which keeps the defaults, including no red dot.
 */
#include "garage/items/StorageTab.h"
#include "garage/items/screens/StuffSubUI.h"

StorageTab StuffStorageTab() {
  return {.place = StorageTab::Materials, .button = "StuffButton", .page = StorageTab::Of<StuffSubUI>()};
}
