#include "base/Format.h"
#include "core/util/TimeText.h"
#include "lobby/main/MainEntrances.h"
#include "state/activities/ActivityDatas.h"
#include "state/activities/rankings/ActivityRankingManager.h"
#include "state/match/ladder/SeasonDataManager.h"
#include "tables/row_names.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

class ActivityRankingUILogic;
class RankMainUILogic;

namespace {

void OpenContest() {
  const std::int64_t left =
      std::int64_t(ActivityRankingManager::Ins().contest.begin_time) - GlobalDatas::Datas().CurServerTime();
  if (left <= 0) return UISubsystem::PushUIPlugin<ActivityRankingUILogic>();
  UIHelper::ShowToast({Format(L("ID_TimeToStart"), GameUtil::FormatTimerToStringEx(left))});
}

}  // namespace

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
            .open = OpensBy<ActivityRankingUILogic>(OpenContest),
            .shown = [] { return ActivityRankingManager::Ins().IsActivityEnter(); },
            .page = 31,
            .ends = ActivityDatas::Ends<EventId::Ranking>});
}
