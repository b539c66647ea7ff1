/*
 * Lists the loading, information and result screens of battles in one constant table and hands it
 * out as a span, so that its users need none of the headers included here.
 */
#include "battle/results/info/ArenaBattleInfoUI.h"
#include "battle/results/loading/ArenaLoadingUI.h"
#include "battle/results/loading/PveLoading.h"
#include "battle/results/pve/BattleReports.h"
#include "battle/results/pve/EndlessResults.h"
#include "battle/results/pve/PveResults.h"
#include "battle/results/pve/RaceResults.h"
#include "battle/results/pvp/BattleResultMainUILogic.h"
#include "ui/ScreenType.h"

namespace {
// `Add` gets nothing but the type, so a further screen takes one entry here and the include of its
// header. The number of rows follows from the list.
constexpr ScreenRow kScreens[] = {Add<ArenaLoadingUI>(),
                                  Add<ArenaCustomLoadingUI>(),
                                  Add<ArenaMeleeLoadingUI>(),
                                  Add<ArenaPveLoadingUI>(),
                                  Add<ArenaPveRaceLoadingUILogic>(),
                                  Add<ArenaClimbTowerLoadingUILogic>(),
                                  Add<ArenaBattleInfoUI>(),
                                  Add<ArenaMeleeBattleInfoUI>(),
                                  Add<ArenaPveBattleInfoUI>(),
                                  Add<BattleResultMainUILogic>(),
                                  Add<BattleResultPveMainUILogic>(),
                                  Add<BattleResultClimbTowerUILogic>(),
                                  Add<ArenaInterminableLoadingUILogic>(),
                                  Add<ArenaPveReportUI>(),
                                  Add<PVEInterminableBattleReportUI>(),
                                  Add<PVEInterminableBattleResultMainUILogic>(),
                                  Add<BattleRaceResultMainUILogic>()};
}  // namespace

// The table has static storage, so the span stays valid for the whole run and may be kept by the
// caller.
std::span<const ScreenRow> ResultsScreens() { return kScreens; }
