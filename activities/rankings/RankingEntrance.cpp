#include "lobby/main/MainEntrances.h"
#include "state/activities/ActivityDatas.h"
#include "state/activities/rankings/ActivityRankingManager.h"
#include "state/match/ladder/SeasonDataManager.h"

class ActivityRankingUILogic;
class RankMainUILogic;

void RankingEntrance(MainEntrances& main) {
  main.Add({.name = "RankButton",
            .place = MainPlace::Menu,
            .order = 100,
            .text = "ID_Rank",
            .function = FunctionType::Rank,
            .open = Opens<RankMainUILogic>(),
            .event = "点击排行",
            .red = [] { return SeasonDataManager::Ins().IsShowRed(); }});
  main.Add({.name = "TrophyButton",
            .place = MainPlace::Events,
            .order = 20,
            .text = "ID_RankReward_Competition",
            .function = FunctionType::ActivityRank,
            .open = Opens<ActivityRankingUILogic>(),
            .shown = [] { return ActivityRankingManager::Ins().IsActivityEnter(); },
            .page = 31,
            .ends = ActivityDatas::Ends<2204>});
}
