/*
 * Lists the two leaderboard screens in a static table, handed out as a span.
 */
#include "activities/rankings/ActivityRankingUILogic.h"
#include "activities/rankings/RankMainUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<RankMainUILogic>(), Add<ActivityRankingUILogic>()};
}  // namespace

std::span<const ScreenRow> LeaderboardScreens() { return kScreens; }
