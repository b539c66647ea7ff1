#include "battle/hud/ArenaBattleUI.h"
#include "battle/hud/ArenaCustomFuncPosUI.h"
#include "battle/hud/modes/ArenaBattleGifDes.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<ArenaBattleUI>(), Add<ArenaBattleGifDes>(), Add<ArenaCustomFuncPosUI>()};
}  // namespace

std::span<const ScreenRow> BattleScreens() { return kScreens; }
