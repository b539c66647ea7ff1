/*
 * Describes the command room's storage tab: its button, its page, the currencies shown with it and
 * the function it belongs to.
 */
#include "crew/command_room/screens/CommandRoomEquipSubUI.h"
#include "garage/items/StorageTab.h"

StorageTab CommandRoomStorageTab() {
  return {.place = StorageTab::CommandRoom,
          .button = "CommandRootButton",
          .page = StorageTab::Of<CommandRoomEquipSubUI>(),
          .currencies = {PROTO_ITEMPACK::CurrencyType_CommandRoom, PROTO_ITEMPACK::CurrencyType_Silver,
                         PROTO_ITEMPACK::CurrencyType_Gold},
          .function = FunctionType::CommandRoom};
}
