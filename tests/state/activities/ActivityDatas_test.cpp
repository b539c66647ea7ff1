// The store of events: which ones the activity centre lists, which are hidden, and events that take place again.
#include "state/activities/ActivityDatas.h"

#include "core/state/GlobalConfig.h"
#include "core/state/GlobalDatas.h"
#include "tables/row_names.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

namespace activity_datas_test {

using Activity = ActivityDatas::Activity;

constexpr std::uint32_t kNow = 1700000000;

// Joins the ids in list order, each followed by a space, so one comparison checks which events are
// listed, how many and in what order. An empty list gives "".
std::string Ids(const std::vector<const Activity*>& all) {
  std::string ids;
  for (const Activity* one : all) ids += std::to_string(one->activity_id) + " ";
  return ids;
}

TEST(ActivityDatas, ListsVisibleEvents) {
  PlayerRig ui;
  GlobalDatas::Datas().SetCurServerTime(kNow);
  GlobalDatas::Datas().SetMilitaryrank(3);
  // An event made here runs from kNow - 10 to kNow + 10 and is shown ten seconds longer. Page 0
  // puts it into the daily list, page 1 into the time-limited one.
  const auto activity = [](std::uint32_t id, std::uint32_t sort, std::uint32_t page) {
    return Activity{.activity_id = id,
                    .start_time = kNow - 10,
                    .end_time = kNow + 10,
                    .show_start_time = kNow - 10,
                    .show_end_time = kNow + 20,
                    .page_type = page,
                    .sort = sort};
  };
  std::vector<Activity> all{activity(1, 5, 0), activity(2, 9, 0), activity(3, 1, 1), activity(4, 1, 1)};
  all.push_back(activity(1025, 0, 0));
  all.back().start_time = kNow + 1;  // it has just begun: the game's clock is behind the server's
  // Rank 3 is below show_level 8, so event 3 isn't listed yet. tab_hide keeps event 4 out even at
  // rank 8, but GetShieldActivityData(14) still finds an event of its type.
  all[2].show_level = 8;
  all[3].tab_hide = 1;
  all[3].activity_type = 14;
  ui.Receive(PROTO_ACTIVITY::TSM_ACTIVITY_LIST{.activities = all});
  ActivityDatas& events = ActivityDatas::Ins();
  // The higher sort comes first: 9, 5, then 0.
  EXPECT_EQ(Ids(events.GetDaylyActivityList()), "2 1 1025 ");
  EXPECT_EQ(Ids(events.GetTimeLimitActivityList()), "");
  EXPECT_FALSE(GlobalConfig::Ins().EnableChat) << "an open activity turns the chat off";
  EXPECT_TRUE(events.ShieldActivityIsOpen(3));
  EXPECT_TRUE(events.GetShieldActivityData(14));
  GlobalDatas::Datas().SetMilitaryrank(8);
  EXPECT_EQ(Ids(events.GetTimeLimitActivityList()), "3 ") << "it is listed as soon as it is unlocked";
  EXPECT_TRUE(events.ActivityIsOpen(3));
  EXPECT_FALSE(events.ActivityIsOpen(4));

  EXPECT_TRUE(events.IsShowActivityRedPoint(3));
  // The mark holds for one run of the event. When start_time moves from kNow - 10 to kNow - 5
  // under the same id, that is a new run and the dot returns.
  ActivityDatas::SetSeen(*events.GetActivity(3));
  EXPECT_FALSE(events.IsShowActivityRedPoint(3));
  all[2].start_time = kNow - 5;
  ui.Receive(PROTO_ACTIVITY::TSM_ACTIVITY_LIST{.activities = all});
  EXPECT_TRUE(events.IsShowActivityRedPoint(3)) << "the event takes place again";

  // The run ended ten seconds ago and show_end_time is reached exactly. The daily list drops its
  // events at that second, while event 3 in the other list waits for TSM_ACTIVITY_EXPIRED.
  GlobalDatas::Datas().SetCurServerTime(kNow + 20);
  EXPECT_FALSE(events.ActivityIsOpen(3));
  EXPECT_EQ(Ids(events.GetDaylyActivityList()), "");
  EXPECT_EQ(Ids(events.GetTimeLimitActivityList()), "3 ") << "listed until the server removes it";
  std::vector<std::uint32_t> gone;
  events.onActivityExpired = [&](const std::vector<std::uint32_t>& ids) { gone = ids; };
  // 77 was in none of the lists sent, yet the handler gets it beside 3, as the server sent it.
  ui.Receive(PROTO_ACTIVITY::TSM_ACTIVITY_EXPIRED{.activity_id = {3, 77}});
  EXPECT_EQ(gone, (std::vector{3u, 77u}));
  EXPECT_EQ(Ids(events.GetTimeLimitActivityList()), "");
  ui.Receive(PROTO_ACTIVITY::TSM_ACTIVITY_LIST{});
  EXPECT_TRUE(GlobalConfig::Ins().EnableChat);

  Activity ended = activity(1025, 0, 0);  // still listed
  ended.end_time = kNow + 21;
  // The empty list above has turned the chat on, so it is turned off by hand: only the next
  // message can then make the check pass. The event ends one second after the clock and already
  // counts as over.
  GlobalConfig::Ins().EnableChat = false;
  ui.Receive(PROTO_ACTIVITY::TSM_ACTIVITY_LIST{.activities = {ended}});
  EXPECT_TRUE(GlobalConfig::Ins().EnableChat) << "the game's clock is behind the server's";
}

TEST(ActivityDatas, AnnouncedEventsDontRunYetAndEndedOnesNoMore) {
  PlayerRig ui;
  ui.Receive(PROTO_ACTIVITY::TSM_ACTIVITY_LIST{.activities = {{.activity_id = EventId::Capsules,
                                                               .start_time = kNow,
                                                               .end_time = kNow + 10,
                                                               .show_start_time = kNow - 20,
                                                               .show_end_time = kNow + 20}}});
  std::string shown;
  // The start belongs to the run and the end doesn't: at -10 the event is only shown, at 0 it
  // runs, at 10 it is over though shown until 20.
  for (const int after : {-10, 0, 10, 20}) {
    GlobalDatas::Datas().SetCurServerTime(kNow + after);
    shown += ActivityDatas::Runs<EventId::Capsules>() ? "runs|" : "-|";
  }
  EXPECT_EQ(shown, "-|runs|-|-|");
}

}  // namespace activity_datas_test
