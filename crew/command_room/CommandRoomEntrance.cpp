/*
 * Adds the command room's button to the main screen's menu, at order 60. Its red point asks
 * CommandRoomManager anew at each call.
 */
#include "lobby/main/MainEntrances.h"
#include "state/crew/command_room/CommandRoomManager.h"

class CommandRoomMainUILogic;

void CommandRoomEntrance(MainEntrances& main) {
  main.Add({.name = "CommanderRoomButton",
            .place = MainPlace::Menu,
            .order = 60,
            .text = "ID_CommandRoom_Title_Desc",
            .function = FunctionType::CommandRoom,
            .open = Opens<CommandRoomMainUILogic>(),
            .red = [] { return CommandRoomManager::Ins().IsShowDepotRedPoint(); },
            .reminds = true});
}
