/*
 * Adds the storage button to the menu of the main screen. Its red dot uses the same test as the
 * tab for things.
 */
#include "lobby/main/MainEntrances.h"
#include "state/garage/items/ItemManager.h"

class StorageUILogic;

void StorageEntrance(MainEntrances& main) {
  main.Add({.name = "StorageButton",
            .place = MainPlace::Menu,
            .order = 30,
            .text = "ID_Storage",
            .function = FunctionType::Storage,
            .open = Opens<StorageUILogic>(),
            .red = ItemManager::IsShowStorageRedPoint});
}
