#include "activities/rankings/RankMainUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<RankMainUILogic>()};
}  // namespace

std::span<const ScreenRow> LeaderboardScreens() { return kScreens; }
