#include "battle/results/info/ArenaBattleInfoUI.h"
#include "battle/results/loading/ArenaLoadingUI.h"
#include "battle/results/pvp/BattleResultMainUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<ArenaLoadingUI>(), Add<ArenaCustomLoadingUI>(), Add<ArenaMeleeLoadingUI>(),
                                  Add<ArenaBattleInfoUI>(), Add<BattleResultMainUILogic>()};
}  // namespace

std::span<const ScreenRow> ResultsScreens() { return kScreens; }
