/*
 * Hands out the fixed table of battle screens, which has one row.
 */
#include "battle/hud/Screens.h"

#include "battle/hud/ArenaBattleUI.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<ArenaBattleUI>()};
}  // namespace

std::span<const ScreenRow> BattleScreens() { return kScreens; }
