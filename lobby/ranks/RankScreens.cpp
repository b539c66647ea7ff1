/*
 * Hands out the table row of the military rank screen.
 */
#include "lobby/ranks/MilitaryUpUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<MilitaryUpUILogic>()};
}  // namespace

std::span<const ScreenRow> RankScreens() { return kScreens; }
