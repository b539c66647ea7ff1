/*
 * Offers the help screen's row from a static table, so the span outlives the call.
 */
#include "lobby/help/DepotHelpUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> HelpScreens() {
  static constexpr ScreenRow kScreens[] = {Add<DepotHelpUILogic>()};
  return kScreens;
}
