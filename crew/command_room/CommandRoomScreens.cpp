/*
 * Lists the command room's screens for registration. The table is static, so the returned span
 * stays valid after the call.
 */
#include "crew/command_room/screens/CommandRoomEquipInfoUILogic.h"
#include "crew/command_room/screens/CommandRoomMainUILogic.h"
#include "crew/command_room/screens/CommandRoomPropViewUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> CommandRoomScreens() {
  static constexpr ScreenRow kScreens[] = {Add<CommandRoomMainUILogic>(), Add<CommandRoomEquipInfoUILogic>(),
                                           Add<CommandRoomPropViewUILogic>()};
  return kScreens;
}
