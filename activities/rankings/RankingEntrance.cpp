/*
 * Adds the buttons for the leaderboards and the weekly contest to the main entrances. The
 * contest's helpers compare the contest record with the server's time at each call, so they keep
 * no state. They share ContestOpensIn, whose empty result means that the contest has begun.
 */
#include "base/Format.h"
#include "core/util/TimeText.h"
#include "lobby/main/MainEntrances.h"
#include "state/activities/rankings/ActivityRankingManager.h"
#include "state/match/ladder/SeasonDataManager.h"
#include "ui/binding.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

class ActivityRankingUILogic;
class RankMainUILogic;

namespace {

// "Opens in 2 d 3 h"; empty once the contest has begun.
std::string ContestOpensIn() {
  // The signed 64-bit difference may be negative: a begin at 1000 seen at 1300 gives -300, and so
  // the empty text.
  const std::int64_t left =
      std::int64_t(ActivityRankingManager::Ins().contest.begin_time) - GlobalDatas::Datas().CurServerTime();
  return left > 0 ? Format(L("ID_TimeToStart"), GameUtil::FormatTimerToStringEx(left)) : "";
}

void OpenContest() {
  const std::string opens = ContestOpensIn();
  opens.empty() ? UISubsystem::PushUIPlugin<ActivityRankingUILogic>() : UIHelper::ShowToast({opens});
}

void AnnounceContest(const Ref<engine::Node>& page) {
  const auto tip = UIBinding::GetUIGameObject(page, "BubbleTip");
  const std::string opens = ContestOpensIn();
  UISetters::UpdateActive(tip, !opens.empty());
  if (!tip || opens.empty()) return;
  UISetters::UpdateActive(UIBinding::GetUIGameObject(tip, "BubblePrize"), false);
  UISetters::UpdateLabel(tip, "BubbleTipLabel", opens);
}

// Afterwards only the winners are shown, so the page says that the contest has ended.
std::int64_t ContestChanges() {
  const auto& contest = ActivityRankingManager::Ins().contest;
  // With a begin at 1000 and an end at 2000, time 500 gives 1000 and time 1500 gives 2000. Later
  // times still give 2000, although it has passed.
  return GlobalDatas::Datas().CurServerTime() < contest.begin_time ? contest.begin_time : contest.end_time;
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
  // The button outlasts the end of the contest: it is shown by IsActivityEnter, which goes by
  // show_end_time, so players can still look at the winners.
  main.Add({.name = "TrophyButton",
            .place = MainPlace::Events,
            .order = 20,
            .text = "ID_RankReward_Competition",
            .function = FunctionType::ActivityRank,
            .open = OpensBy<ActivityRankingUILogic>(OpenContest),
            .shown = [] { return ActivityRankingManager::Ins().IsActivityEnter(); },
            .tick = AnnounceContest,
            .page = 31,
            .ends = ContestChanges});
}
