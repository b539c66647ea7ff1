/*
 * Collects the screen classes used around a battle into one compile-time table and lends it out
 * read-only. A caller walks the rows, so adding a screen here takes one more entry and its
 * include.
 */
#include "battle/hud/ArenaBattleUI.h"
#include "battle/hud/ArenaCustomFuncPosUI.h"
#include "battle/hud/modes/ArenaBattleGifDes.h"
#include "battle/hud/modes/ArenaPveBattleGifUI.h"
#include "battle/hud/modes/PVEInterminableBattleBufferSelectUILogic.h"
#include "battle/hud/modes/PVEInterminableBattleInfoUI.h"
#include "battle/hud/modes/PVEInterminablePreBattleDescUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<ArenaBattleUI>(),
                                  Add<ArenaBattleGifDes>(),
                                  Add<ArenaPveBattleGifUI>(),
                                  Add<ArenaCustomFuncPosUI>(),
                                  Add<PVEInterminableBattleBufferSelectUILogic>(),
                                  Add<PVEInterminableBattleInfoUI>(),
                                  Add<PVEInterminablePreBattleDescUILogic>()};
}  // namespace

// The span points at static storage, so callers may keep it.
std::span<const ScreenRow> BattleScreens() { return kScreens; }
