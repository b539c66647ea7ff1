/*
 * Describes the storage's equipment tab: its place, button and page.
 */
#include "garage/equipment/storage/EquipSubUI.h"
#include "garage/items/StorageTab.h"

StorageTab EquipStorageTab() {
  return {.place = StorageTab::Equipment, .button = "EquipButton", .page = StorageTab::Of<EquipSubUI>()};
}
