// This week's contest, an event's leaderboard with its rewards, and guild donations.
#include "activities/centre/ActivityMainUILogic.h"
#include "activities/rankings/ActivityRankingUILogic.h"
#include "core/state/GlobalDatas.h"
#include "protocol/PROTO_ROLEABSTRACT.h"
#include "state/activities/ActivityDatas.h"
#include "state/activities/ActivityDateManager.h"
#include "state/match/RankBoard.h"
#include "tables/rows_general.h"
#include "tables/rows_ranking.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"

#include <gtest/gtest.h>

namespace contests_test {

using namespace PROTO_ACTIVITY;
using namespace PROTO_RANK;
using namespace PROTO_ARMY_ACTIVITY;

// Event times are sums of these two. The largest, kNow + 4 * kDay = 1700345600, still fits in 32
// bits.
constexpr std::uint32_t kNow = 1700000000, kDay = 86400;

// The player is role 30 throughout: place 30 on the boards, and master of guild 5 once
// OpenCollection has run. The two events and the contest began ten seconds ago, end in three days
// and stay visible for a fourth, so tests reach each phase by moving the server clock alone.
struct Contests : testing::Test {
  Contests() {
    GlobalDatas::Datas().Uid = "30";
    GlobalDatas::Datas().SetCurServerTime(kNow);
    GlobalDatas::Datas().SetMilitaryrank(12);
    // The board's ID travels in cumstom_param and differs from the event's own ID: event 2305 uses
    // board 204, event 1300 board 207. Tests below depend on which of the two a request carries.
    const auto event = [](std::uint32_t id, std::uint32_t type, std::uint32_t board, const std::string& name) {
      return TACTIVITY{.activity_id = id,
                       .start_time = kNow - 10,
                       .end_time = kNow + 3 * kDay,
                       .show_start_time = kNow - 10,
                       .show_end_time = kNow + 4 * kDay,
                       .activity_name = name,
                       .description = name + "Text",
                       .activity_type = type,
                       .page_type = 1,
                       .cumstom_param = board};
    };
    ui.Receive(TSM_ACTIVITY_LIST{.activities = {event(2305, EACTIVITY_RANK, 204, "ID_Act_Marksmen"),
                                                event(1300, EACTIVITY_LEGION, 207, "ID_GuildCollection")}});
    // The contest comes in a message of its own, not in the activity list, and has a rank_id
    // beside its activity_id.
    ui.Receive(TSM_ACTIVITY_RANK_NEW{.rank_info = {{.rank_id = 202,
                                                    .activity_id = 2204,
                                                    .begin_time = kNow - 10,
                                                    .end_time = kNow + 3 * kDay,
                                                    .show_start_time = kNow - 10,
                                                    .show_end_time = kNow + 4 * kDay,
                                                    .activity_name = "ID_Contest_202",
                                                    .description = "ID_Contest_202Text"}}});
    constexpr const char* kNames[] = {"GreyFinch", "Okafor", "Lindqvist", "HammerAmber99x", "铁狐狸", "Marta"};
    // Each role that Places can list gets its details here, so the two limits of 60 belong
    // together. Role 30, for example, is GreyFinch (30 % 6 = 0) at level 15 (5 + 30 % 20). Every
    // fourth role has no guild, which covers the empty name.
    for (int i = 1; i <= 60; ++i) {
      PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_REQUEST who{.RoleID = std::to_string(i), .Time = 0};
      // The casts are needed because i is an int, and braces refuse to narrow a value that is
      // known only at run time.
      who.Abstract.Make() = {.RoleName = kNames[i % 6],
                             .country = std::uint32_t(1 + i % 20),
                             .Level = std::uint32_t(5 + i % 20),
                             .vip_level = std::uint32_t(i % 8),
                             .army_name = i % 4 ? "Copper Foxes" : ""};
      ui.Receive(std::move(who));
    }
  }
  // Both ends are included, and places stop at 60; a range that starts later is empty. Role, place
  // and points go together: place 1 has 1199 points, place 20 has 1180, and place 30 would have
  // 1170, the value the answers below give the player.
  std::vector<TRANK_PLAYER> Places(std::uint32_t from, std::uint32_t to) {
    std::vector<TRANK_PLAYER> all;
    for (std::uint32_t place = from; place <= std::min(to, 60u); ++place)
      all.push_back({.role_id = std::to_string(place), .rank_value = 1200 - place, .rank_idx = place});
    return all;
  }
  // Each opens a screen and sends the server's answers. Returns the screen's request.
  auto OpenContest() {
    UISubsystem::PushUIPlugin<ActivityRankingUILogic>();
    ui.Step(0.4);
    // Taken before the answer goes in, so that a test which calls Sent later sees a newer request
    // and not this one.
    auto request = ui.Sent<TCM_RANK_ACTIVITY>();
    // The list ends at place 20, so the player's place 30 is known only from the answer's own
    // fields. last_value lies 20 points above rank_value, which is the gap that the contest test
    // reads.
    ui.Receive(TSM_RANK_ACTIVITY{
        .rank_id = 202, .rank_idx = 30, .rank_value = 1170, .last_value = 1190, .player_list = Places(1, 20)});
    ui.Step(0.4);
    return request;
  }
  auto OpenMarksmen() {
    UISubsystem::PushUIPlugin<ActivityMainUILogic>(nullptr, Param(2305u));
    ui.Step(0.8);
    // The namespace must be spelled out: PROTO_ARMY_ACTIVITY has a TCM_RANK_REQUEST and a
    // TSM_RANK_RESULT too, and with both namespaces in use the bare names would be ambiguous.
    auto request = ui.Sent<PROTO_RANK::TCM_RANK_REQUEST>();
    ui.Receive(PROTO_RANK::TSM_RANK_RESULT{
        .rank_id = 204, .rank_idx = 30, .rank_value = 1170, .player_list = Places(1, 20), .rank_switch = 1});
    ui.Step(0.4);
    return request;
  }
  // Opens the guild's page and, if a button is given, the part behind it; null stays on the first
  // part. The guild's messages come before the page is pushed, the donation answers after it.
  void OpenCollection(const char* button = nullptr) {
    ui.Have(1001, 38);
    ui.Receive(PROTO_ARMY_FRAME::TSM_ARMY_ID{.ID = "5"});
    ui.Receive(PROTO_ARMY_FRAME::TSM_ARMY_INFO{.ID = "5", .Name = "Copper Foxes", .MasterID = "30"});
    UISubsystem::PushUIPlugin<ActivityMainUILogic>(nullptr, Param(1300u));
    ui.Step(0.8);
    // The donation figures agree across the messages: 24 from the player and 36 from role 7 make
    // the guild's 60, which the ranking repeats. Change one and the others must follow.
    TSM_DONATE_ROLE own;
    own.Integral.Make() = {.RoleID = "30", .RoleIntegral = 24};
    ui.Receive(std::move(own));
    ui.Receive(TSM_DONATE_ARMY{.ArmyIntegral = 60});
    ui.Receive(
        TSM_DONATE_MEMBER{.Integral = {{.RoleID = "30", .RoleIntegral = 24}, {.RoleID = "7", .RoleIntegral = 36}}});
    ui.Receive(PROTO_ARMY_ACTIVITY::TSM_RANK_RESULT{
        .List = {
            {.Rank = 1, .ID = "5", .Name = "Copper Foxes", .Member = 12, .MasterID = "30", .DonateIntegral = 60}}});
    ui.Receive(PROTO_ARMY_FRAME::TSM_ARMY_LIST{
        .List = {{.ID = "5", .Name = "Copper Foxes", .MasterID = "30", .Member = 12, .MemberMax = 35}}});
    ui.Step(0.4);
    if (button) ui.Click(button);
    ui.Step(0.4);
  }
  PlayerRig ui;
};

TEST_F(Contests, TheWeeksContestShowsThePointsForABetterPrize) {
  const auto request = OpenContest();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->rank_id, 202u);
  // The contest's begin time goes along as the only parameter. Here show_start_time has the same
  // value.
  EXPECT_EQ(request->param_list, std::vector<std::uint32_t>{kNow - 10});
  EXPECT_EQ(ui.Text("ActDescTitleLabel"), "Victories");
  // 1190 - 1170 = 20, from last_value and rank_value in the answer.
  EXPECT_EQ(ui.Text("DescLabel2"), "20 points more for a better prize");
  // Exactly end_time, so the end itself already counts as over. The contest stays visible for
  // another day.
  GlobalDatas::Datas().SetCurServerTime(kNow + 3 * kDay);
  ui.Step(1.5);
  EXPECT_EQ(ui.Text("ActDescLabel"), "It is over. The prizes are in the mail.");
  EXPECT_EQ(ui.Text("DescLabel2"), "") << "no more prizes";
  EXPECT_TRUE(ui.Sent<TCM_RANK_ACTIVITY>()) << "the last battles may have changed the places";
  // Exactly show_end_time, when the page has to close by itself.
  GlobalDatas::Datas().SetCurServerTime(kNow + 4 * kDay);
  ui.Step(1.5);
  EXPECT_FALSE(UISubsystem::IsTop<ActivityRankingUILogic>()) << "the server doesn't know its places any more";
}

TEST_F(Contests, OtherPublishersNameThePointsAndNoColumns) {
  // StdRank has no row for board 202 here, yet the page must still head its columns and put the
  // player's 1170 under the points.
  const TestTables tables({{&StdRank::kClass, "id rank_name\n1 ID_Rank_Ladder\n"},
                           {&StdOther::kClass, "ID type_string\n98 ID_Rank_Label41\n"}},
                          TestTables::Others::OfTheGame);
  OpenContest();
  EXPECT_EQ(ui.Text("HeadColumns/Column#3/Value"), "Guild");
  EXPECT_EQ(ui.Text("HeadColumns/Column#5/Value"), "Camp points");
  EXPECT_EQ(ui.Text("PersonalList/Column#5/RankedValue"), "1170");
}

TEST_F(Contests, AnotherContestBringsItsPlaces) {
  OpenContest();
  // Only the activity_id stays the same, so the open page can't tell by it that the contest has
  // changed.
  ui.Receive(TSM_ACTIVITY_RANK_NEW{.rank_info = {{.rank_id = 203,
                                                  .activity_id = 2204,
                                                  .begin_time = kNow,
                                                  .end_time = kNow + 3 * kDay,
                                                  .show_start_time = kNow,
                                                  .show_end_time = kNow + 4 * kDay,
                                                  .activity_name = "ID_Contest_203",
                                                  .description = "ID_Contest_203Text"}}});
  // No Step comes before this, so the message itself must trigger the request for the new places.
  const auto request = ui.Sent<TCM_RANK_ACTIVITY>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->rank_id, 203u);
  UISubsystem::ClearAllUI();
  RankBoards::Ins().Show(203);
  EXPECT_TRUE(ui.Sent<PROTO_RANK::TCM_RANK_REQUEST>()) << "other screens show this board with all battles";
}

TEST_F(Contests, PlayersSwitchBetweenRanksAndPrizes) {
  const auto request = OpenMarksmen();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->rank_id, 2305u) << "the event's ID, not the board's";
  EXPECT_FALSE(ui.Shown("Rewards"));
  ui.Click("CheckButton");
  ui.Step(0.4);
  EXPECT_TRUE(ui.Shown("Rewards"));
  EXPECT_EQ(ui.Text("Counts"), "With ten battles, your prize comes by mail.");
  EXPECT_FALSE(ui.Shown("Ranking"));
  // The event's page asks with the same message type but sends 2305. It is closed first, so that
  // the request checked below is the one from Show.
  UISubsystem::ClearAllUI();
  RankBoards::Ins().Show(204);
  EXPECT_EQ(ui.Sent<PROTO_RANK::TCM_RANK_REQUEST>()->rank_id, 204u) << "other screens show it with all its places";
}

TEST_F(Contests, TheRankingAppearsWhenTheContestBegins) {
  // Visible since ten seconds ago, but starting only in a day.
  ui.Receive(TSM_ACTIVITY_LIST{.activities = {{.activity_id = 2305,
                                               .start_time = kNow + kDay,
                                               .end_time = kNow + 3 * kDay,
                                               .show_start_time = kNow - 10,
                                               .show_end_time = kNow + 3 * kDay,
                                               .activity_type = EACTIVITY_RANK,
                                               .page_type = 1,
                                               .cumstom_param = 204}}});
  OpenMarksmen();
  EXPECT_TRUE(ui.Shown("UnOpenPanelPrompt"));
  // Exactly start_time, which already counts as begun. No further answer arrives before the
  // ranking shows.
  GlobalDatas::Datas().SetCurServerTime(kNow + kDay);
  ui.Step(1.5);
  EXPECT_FALSE(ui.Shown("UnOpenPanelPrompt"));
  EXPECT_TRUE(ui.Shown("Ranking"));
}

TEST_F(Contests, AGuildCollects) {
  OpenCollection();
  EXPECT_EQ(ui.Text("LegionInfoRankLabel"), "1") << "also if it is the only guild";
  EXPECT_EQ(ui.Text("LegionIntegral"), "60");
  // The text is read without a Step, so the message must update the open page directly.
  ui.Receive(PROTO_ARMY_ACTIVITY::TSM_RANK_RESULT{.List = {{.Rank = 1, .ID = "5", .DonateIntegral = 72}}});
  EXPECT_EQ(ui.Text("LegionIntegral"), "72") << "another member has donated";
  ui.Click("DonateBtn");
  EXPECT_EQ(ui.Sent<TCM_DONATE>()->count, 1u);
  ui.Click("CheckRankBtn");
  ui.Step(0.4);
  EXPECT_TRUE(ui.Shown("RankParent"));
  // Another screen covers the page and is popped again; the part that was open must survive this.
  UISubsystem::PushUIPlugin<ActivityRankingUILogic>();
  ui.Step(0.8);
  UISubsystem::PopUIPlugin();
  ui.Step(0.8);
  EXPECT_TRUE(ui.Shown("RankParent")) << "players return to where they were";
  ui.Click("RewardPreviewBtn");
  ui.Step(0.4);
  EXPECT_TRUE(ui.Shown("AwardParent"));
}

TEST_F(Contests, AGuildWithoutAPlaceIsntListedAboveTheWinner) {
  // A copy, since auto drops any reference. The change reaches the state only through the message
  // below, as it would from a server.
  auto events = ActivityDatas::Ins().activityList;
  for (TACTIVITY& one : events)
    if (one.activity_id == 1300) one.cumstom_param = 205;  // another server's board
  ui.Receive(TSM_ACTIVITY_LIST{.activities = events});
  OpenCollection();
  // Rank 0 means no place. The player's guild comes first in the message but must not become an
  // entry: three are sent, two remain, and guild 8 leads.
  ui.Receive(PROTO_ARMY_ACTIVITY::TSM_RANK_RESULT{.List = {{.Rank = 0, .ID = "5", .DonateIntegral = 2},
                                                           {.Rank = 1, .ID = "8", .DonateIntegral = 90},
                                                           {.Rank = 2, .ID = "9", .DonateIntegral = 80}}});
  EXPECT_EQ(ui.Text("LegionInfoRankLabel"), L("ID_Rank_NotListed"));
  const auto listed = RankBoards::Ins().Of(205).Entries();
  ASSERT_EQ(listed.size(), 2u);
  EXPECT_EQ(listed[0].who, "8");
}

TEST_F(Contests, BoardsOfOtherPublishersDontSayWhatCounts) {
  // The row has nothing beyond its name and shownum, so the page must leave Counts empty instead
  // of showing the sentence about ten battles.
  const TestTables tables({{&StdRank::kClass, "id rank_name shownum\n204 ID_Theirs 50\n"}},
                          TestTables::Others::OfTheGame);
  OpenMarksmen();
  EXPECT_EQ(ui.Text("Counts"), "");
}

TEST_F(Contests, OtherPublishersNeedNotNameTheColumnThatRanksGuilds) {
  // The two literals join into one table whose values match the header by position. Nothing in it
  // says which column ranks the guilds, yet the name and the 60 points must appear.
  const TestTables tables({{&StdRank::kClass,
                            "id rank_name shownum label1_lenth label1_data1 label2_lenth label2_data1\n"
                            "207 ID_GuildCollection 50 60 22 40 38\n"}},
                          TestTables::Others::OfTheGame);
  OpenCollection("CheckRankBtn");
  EXPECT_EQ(ui.Text("RankParent/PersonalList/Column#1/Value"), "Copper Foxes");
  EXPECT_EQ(ui.Text("RankParent/PersonalList/Column#2/Value"), "60");
}

// Otherwise two guilds that have the page open would both be first.
TEST_F(Contests, APageFollowsWhatOthersDo) {
  // The first Sent is called only to use up an earlier request, so the second one tells whether
  // the page asked again during the 11 in between. T can't be deduced from arguments, hence the
  // calls through operator().
  const auto asks = [this]<class T>() {
    ui.Sent<T>();
    ui.Step(11);
    return bool(ui.Sent<T>());
  };
  OpenCollection();
  EXPECT_TRUE(asks.operator()<PROTO_ARMY_ACTIVITY::TCM_RANK_REQUEST>());
  UISubsystem::ClearAllUI();
  OpenMarksmen();
  // Moves the watched span to between 20.4 and 31.4 after the answer, so this page may ask less
  // often than the guild's.
  ui.Step(20);
  EXPECT_TRUE(asks.operator()<PROTO_RANK::TCM_RANK_REQUEST>());
}

TEST_F(Contests, Looks) {
  const auto look = [this](const char* name, const std::function<void()>& open) {
    // Screens left from the previous look would otherwise stay beneath the next one.
    UISubsystem::ClearAllUI();
    ui.Pictures(name, open);
  };
  look("contest", [this] { OpenContest(); });
  look("marksmen", [this] { OpenMarksmen(); });
  look("marksmen_prizes", [this] {
    OpenMarksmen();
    ui.Click("CheckButton");
  });
  look("collection", [this] { OpenCollection(); });
  look("collection_guilds", [this] { OpenCollection("CheckRankBtn"); });
  look("collection_prizes", [this] { OpenCollection("RewardPreviewBtn"); });
}

}  // namespace contests_test
