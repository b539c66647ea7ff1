/*
 * Supplies the screen rows for the board game's entry page and the board itself.
 */
#include "activities/board_game/MonoplyGameUILogic.h"
#include "activities/board_game/MonoplyMainUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<MonoplyMainUILogic>(), Add<MonoplyGameUILogic>()};
}  // namespace

std::span<const ScreenRow> BoardGameScreens() { return kScreens; }
