#include "battle/hud/ArenaBattleUI.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<ArenaBattleUI>()};
}  // namespace

std::span<const ScreenRow> BattleScreens() { return kScreens; }
