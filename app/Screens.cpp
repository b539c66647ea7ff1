/*
 * Fills the ScreenTable with the rows that AllScreens' functions return.
 */
#include "app/Screens.h"

#include "ui/ScreenTable.h"

void RegisterUILogic() {
  for (ScreenRows* rows : AllScreens()) ScreenTable::Ins().Add(rows());
}
