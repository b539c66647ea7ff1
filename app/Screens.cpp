#include "app/Screens.h"

#include "battle/hud/Screens.h"
#include "economy/Screens.h"
#include "io/Register.h"
#include "lobby/Screens.h"
#include "ui/Register.h"
#include "ui/ScreenTable.h"

// One line for each folder that has screens.
void RegisterUILogic() {
  for (const std::span<const ScreenRow> screens : {
           UiScreens(),
           BattleScreens(),
           IoScreens(),
           LobbyScreens(),
           EconomyScreens(),
       })
    ScreenTable::Ins().Add(screens);
}
