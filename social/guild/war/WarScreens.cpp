/*
 * Lists the guild war's screens in a table for the screen registry. The rows are a namespace
 * constant, so the returned span stays valid.
 */
#include "social/guild/war/LegionWarRankingListUILogic.h"
#include "social/guild/war/LegionWarTaskUILogic.h"
#include "social/guild/war/LegionWarTeamUILogic.h"
#include "social/guild/war/LegionWarUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kWarScreens[] = {Add<LegionWarUILogic>(), Add<LegionWarRankingListUILogic>(),
                                     Add<LegionWarTaskUILogic>(), Add<LegionWarTeamUILogic>()};
}  // namespace

std::span<const ScreenRow> WarScreens() { return kWarScreens; }
