#include "app/Screens.h"

#include "battle/hud/Screens.h"
#include "ui/Register.h"
#include "ui/ScreenTable.h"

// One line for each folder that has screens.
void RegisterUILogic() {
  for (const std::span<const ScreenRow> screens : {
           UiScreens(),
           BattleScreens(),
       })
    ScreenTable::Ins().Add(screens);
}
