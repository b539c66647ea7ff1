// The screen with the leaderboards. The tests play the server.
#include "activities/rankings/RankMainUILogic.h"

#include "economy/recharge/RechargeUILogic.h"
#include "engine/input.h"
#include "engine/render/screen.h"
#include "engine/ui/scroll/scroll_view.h"
#include "engine/ui/touch.h"
#include "protocol/PROTO_ROLE.h"
#include "protocol/PROTO_ROLEABSTRACT.h"
#include "state/match/Rankings.h"
#include "state/social/guild/LegionDataMod.h"
#include "tables/row_names.h"
#include "tests/rig/PlayerRig.h"
#include "ui/language/StringMessageLoc.h"

#include <gtest/gtest.h>

namespace {

using namespace PROTO_RANK;

// A server with 130 players for the leaderboard screen. The constructor does what the login would:
// own data, clock, season and the summaries of the players. A test then calls Open, which pushes
// the screen and answers its first request, and calls Answer again for each further one. Tests
// that need a special reply send it through ui.Receive instead.
struct RankMain : testing::Test {
  static constexpr std::int64_t kNow = 1'935'000'000, kDay = 86400;
  PlayerRig ui;
  RankMain() {
    GlobalDatas::Datas().Uid = "30";
    GlobalDatas::Datas().SetMilitaryrank(12);
    GlobalDatas::Datas().SetCurServerTime(kNow);
    ui.Receive(TSM_RANK_SWITCH{.rank_switch = 1});
    // The times are counted from kNow, which is set as the server's clock just above. The season
    // ends in nine days with its settlement ten minutes earlier, and the personal end is in three
    // days, so nothing has run out yet.
    ui.Receive(PROTO_SEASON::TSM_SEASON_INFO{.SettlementTime = std::uint64_t(kNow + 9 * kDay - 600),
                                             .EndTime = std::uint64_t(kNow + 9 * kDay),
                                             .PersonalEndTime = std::uint64_t(kNow + 3 * kDay)});
    // Player i gets name i % 6, so player 1 is "Okafor", player 3 "HammerAmber99x" and player 6
    // "GreyFinch". Tests that expect a name in a certain place rely on this.
    constexpr const char* kNames[] = {"GreyFinch", "Okafor", "Lindqvist", "HammerAmber99x", "铁狐狸", "Marta"};
    // The summaries arrive before a board is opened, so places 1 to 130 can show names at once.
    // Every fourth player has no guild, which covers the empty text. An ID outside this range,
    // such as "999", has no summary.
    for (int i = 1; i <= 130; ++i) {
      PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_REQUEST who{.RoleID = std::to_string(i), .Time = 0};
      who.Abstract.Make() = {.RoleName = kNames[i % 6],
                             .country = std::uint32_t(1 + i % 20),
                             .Level = std::uint32_t(5 + i % 20),
                             .army_name = i % 4 ? "Copper Foxes" : "",
                             .battle_count = 120,
                             .rank_count = 87,
                             .rate_rank = 5234,
                             .vehicle_mvp_id = 110024};
      ui.Receive(std::move(who));
    }
  }
  // Answers the last request as a server with 130 players would; false if there is none.
  bool Answer() {
    // Sent also takes the request out of ui.sent, so a second call without a new request in
    // between returns false. The scrolling test uses that to find the end of the list.
    const auto request = ui.Sent<TCM_RANK_REQUEST>();
    if (!request) return false;
    // The player is "30" in place 30 with 1170 points, which agrees with the list below: 1200 -
    // 30. The param_list goes back as it came, because it is the key of the list that the answer
    // belongs to.
    TSM_RANK_RESULT message{.rank_id = request->rank_id,
                            .rank_idx = 30,
                            .rank_value = 1170,
                            .param_list = request->param_list,
                            .rank_switch = 1};
    // The list ends at place 130: a request for 121 to 140 gets ten players, and one that begins
    // after 130 gets none.
    for (std::uint32_t place = request->from_idx; place <= std::min(request->to_idx, 130u); ++place)
      message.player_list.push_back({.role_id = std::to_string(place), .rank_value = 1200 - place, .rank_idx = place});
    ui.Receive(std::move(message));
    ui.Step(0.3);
    return true;
  }
  // Board 0 stands for no parameter, so the screen chooses its own first board. The result of
  // Answer is ignored on purpose: the guilds are asked for with a message of PROTO_ARMY_FRAME,
  // which Answer doesn't look for, and their tests send the list themselves.
  void Open(std::int32_t board = 0) {
    UISubsystem::PushUIPlugin<RankMainUILogic>(nullptr, board ? Param(board) : Param());
    ui.Step(0.4);
    Answer();
  }
};

TEST_F(RankMain, ColumnsFollowTheWidthOfTheWindow) {
  Open();
  // The window first grows and then shrinks while the screen stays open, so columns that were laid
  // out once and kept would not fit. The last width lies between the other two.
  for (const int width : {1750, 1000, 1334}) {
    engine::Module<engine::Screen>() = {width, 750};
    ui.Step(0.3);
    const auto head = engine::FindBelow(*ui.canvas, "HeadColumns");
    float columns = 0;
    // Hidden columns are left out of the sum, since they take no room in the row. The tolerance of
    // 1 below allows for rounding.
    for (const engine::Node* column : head->Children())
      if (column->Active()) columns += column->Get<engine::Widget>()->size.x;
    EXPECT_NEAR(columns, head->Get<engine::Widget>()->size.x, 1) << width;
  }
}

// The constructor has already delivered a summary for "30". The request must go out all the same,
// since the player's own numbers may have changed since.
TEST_F(RankMain, ThePlayersOwnRankIsAskedForAgain) {
  UISubsystem::PushUIPlugin<RankMainUILogic>();
  ui.Step(0.4);
  const auto own = ui.Sent<PROTO_ROLEABSTRACT::TCM_ROLEABSTRACT_REQUEST>();
  ASSERT_TRUE(own);
  EXPECT_EQ(own->RoleID, "30");
}

TEST_F(RankMain, APromotionMovesThePlayerAtOnce) {
  Open(9);  // by rank
  // What opening the board has sent is dropped, so the request found below can only come from the
  // promotion. There is no Step in between either: the message itself has to cause it.
  ui.sent.clear();
  ui.Receive(PROTO_ROLE::TSM_LEVEL_UPDATE{.level = 13});
  const auto request = ui.Sent<TCM_RANK_REQUEST>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->rank_id, 9u);
  EXPECT_EQ(request->param_list, std::vector<std::uint32_t>{9}) << "the key of its list";
}

// The places from the first visit stay known after the screen is closed. The second visit must
// still ask, or it would show an old ranking.
TEST_F(RankMain, EachVisitAsksForNewPlaces) {
  Open(21);
  UISubsystem::ClearAllUI();
  ui.sent.clear();
  UISubsystem::PushUIPlugin<RankMainUILogic>(nullptr, Param(21));
  ui.Step(0.4);
  EXPECT_TRUE(ui.Sent<TCM_RANK_REQUEST>());
}

TEST_F(RankMain, EachTabAsksForItsBoard) {
  Open();
  // Place 1 belongs to player 1, whose name is kNames[1] and whose value is 1200 - 1 = 1199.
  EXPECT_EQ(ui.Text("FirstItem/RoleName"), "Okafor");
  EXPECT_EQ(ui.Text("FirstItem/ValueLabel"), "1199");
  EXPECT_EQ(ui.Text("FirstItem/Column#3/TitleLabel"), L("ID_Rank_Label17")) << "the table has no room for it";
  EXPECT_TRUE(ui.Shown("LevelButton"));
  ui.Click("CommonTabItem#2");  // team battles
  ui.Step(0.2);
  EXPECT_EQ(ui.Sent<TCM_RANK_REQUEST>()->rank_id, 20u);
  ui.Click("RankTab9");
  ui.Step(0.2);
  EXPECT_EQ(ui.Sent<TCM_RANK_REQUEST>()->rank_id, 9u);
  EXPECT_FALSE(ui.Shown("LevelButton"));
  // This answer is written by hand with five players, so that the columns of board 9 are checked
  // after its own data has arrived.
  TSM_RANK_RESULT ranks{.rank_id = 9};
  for (std::uint32_t place = 1; place <= 5; ++place)
    ranks.player_list.push_back({.role_id = std::to_string(place), .rank_value = 20, .rank_idx = place});
  ui.Receive(std::move(ranks));
  ui.Step(0.3);
  EXPECT_EQ(ui.Text("HeadColumns/Column#3/Value"), L("ID_Rank_Label3"))
      << "the selected board's column, not the previous one's";
  // Guilds come from another protocol than players, with messages of the same names. The namespace
  // has to be written out here, since the plain name means PROTO_RANK in this file.
  ui.Click("RankTab7");
  ui.Step(0.2);
  const auto guilds = ui.Sent<PROTO_ARMY_FRAME::TCM_RANK_REQUEST>();
  ASSERT_TRUE(guilds);
  EXPECT_EQ(guilds->from_idx, 1u);
  ui.Receive(PROTO_ARMY_FRAME::TSM_RANK_RESULT{
      .List = {
          {.Rank = 1, .ID = "1001", .Name = "Copper Foxes", .Level = 4, .MasterID = "3", .Member = 7, .Exp = 90}}});
  ui.Step(0.2);
  EXPECT_EQ(ui.Text("FirstItem/RoleName"), "Copper Foxes");
  ui.Click("RankTab19");
  ui.Step(0.2);
  // Board 19 is a race, so its list is keyed by the course, here 3, and not by the number of the
  // board.
  EXPECT_EQ(ui.Sent<TCM_RANK_REQUEST>()->param_list, std::vector<std::uint32_t>{3});
  EXPECT_EQ(ui.Problems(), "");
}

// The guild's leader is player "3", so the card in first place once waited for that summary. After
// the change to board 21 the same card shows player 1, and a late summary of "3" must reach only
// the third card.
TEST_F(RankMain, AGuildsLeaderDoesntAppearInThePlacesOfOthers) {
  Open(7);
  ui.Receive(PROTO_ARMY_FRAME::TSM_RANK_RESULT{
      .List = {{.Rank = 1, .ID = "1001", .Name = "Copper Foxes", .Level = 4, .MasterID = "3", .Member = 7}}});
  ui.Click("RankTab21");
  ui.Step(0.2);
  ASSERT_TRUE(Answer());
  PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_REQUEST leader{.RoleID = "3", .Time = 0};
  // The name differs from the one that the constructor gave player 3, so the third card shows
  // whether the new summary has arrived.
  leader.Abstract.Make() = {.RoleName = "Marta", .Level = 12};
  ui.Receive(std::move(leader));
  EXPECT_EQ(ui.Text("FirstItem/RoleName"), "Okafor") << "this card has shown the guild";
  EXPECT_EQ(ui.Text("ThirdItem/RoleName"), "Marta");
}

// The place known at the login is 5. The first page corrects it to 1. The second page doesn't
// contain the guild, which must neither clear the place nor bring back the 5.
TEST_F(RankMain, TheOwnGuildKeepsItsPlaceWhileTheListGrows) {
  LegionDataMod::Ins().Id = "1001";
  LegionDataMod::Ins().Info.Make().Rank = 5;  // at the login
  Open(7);
  const RankBoard& guilds = RankBoards::Ins().Of(BoardId::Guilds);
  ui.Receive(PROTO_ARMY_FRAME::TSM_RANK_RESULT{.List = {{.Rank = 1, .ID = "1001", .Name = "Copper Foxes"}}});
  EXPECT_EQ(guilds.ownPlace, 1u);
  ui.Receive(PROTO_ARMY_FRAME::TSM_RANK_RESULT{.List = {{.Rank = 2, .ID = "1002", .Name = "Iron Owls"}}});
  EXPECT_EQ(guilds.ownPlace, 1u);
}

TEST_F(RankMain, ANarrowScreenShowsAllColumns) {
  // The width is set before the screen opens, so this is the first layout, not a later change of
  // it.
  engine::Module<engine::Screen>() = {1000, 750};
  Open(21);
  EXPECT_EQ(ui.Text("HeadColumns/Column#7/Value"), L("ID_Rank_Label12"));
  const auto head = ui.Find("HeadColumns"), last = ui.Find("HeadColumns/Column#7");
  ASSERT_TRUE(head && last);
  // Positions are measured from the middle of the row. The right edge of the last column, its
  // centre plus half its width, may lie at most one unit beyond half the width of the row.
  EXPECT_LE(last->LocalPosition().x + last->Get<engine::Widget>()->size.x / 2,
            head->Get<engine::Widget>()->size.x / 2 + 1);
}

// The player has 340 points alone and 60 in a team. Board 21 must take the grade from the first
// number and board 20 from the second; mixing them up would swap the two grades. Place 4 is the
// first row of the list, Item#1, because the best three have cards of their own.
TEST_F(RankMain, EachLadderShowsItsOwnGrades) {
  PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_REQUEST fourth{.RoleID = "4", .Time = 0};
  fourth.Abstract.Make() = {.Level = 12, .rank_single = 340, .rank_team = 60};
  ui.Receive(std::move(fourth));
  static constexpr struct {
    std::int32_t board;
    const char* grade;
  } kCases[] = {{21, "ID_Ladder_5"}, {20, "ID_Ladder_2"}};
  for (const auto& [board, grade] : kCases) {
    Open(board);
    EXPECT_EQ(ui.Text("HeadColumns/Column#4/Value"), "Tier");
    EXPECT_EQ(ui.Text("Item#1/Column#4/Value"), L(grade)) << board;
    UISubsystem::ClearAllUI();
  }
}

TEST_F(RankMain, TheGradesBeginWithTheLadderThatIsShown) {
  // The two scores differ, so the 70 below proves that the window follows board 20, the ladder of
  // teams, and doesn't start with the 60 of the other one.
  ui.Receive(PROTO_SEASON::TSM_SEASON_GRADE_AWARD{.GradeScore = 60, .GradeScoreTeam = 70});
  Open(20);
  ui.Click("LevelButton");
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("LeveRewardlSub/Score"), "70");
}

// The player has no place, so the value can only come from the own summary: rank_single for board
// 21 and rank_team for board 20. The summary has nothing for board 3, and a dash must say so,
// since a 0 would claim a result.
TEST_F(RankMain, UnknownNumbersArentShownAsNone) {
  PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_REQUEST own{.RoleID = "30", .Time = 0};
  own.Abstract.Make() = {.Level = 12, .rank_single = 170, .rank_team = 60};
  ui.Receive(std::move(own));
  static constexpr struct {
    std::int32_t board;
    const char* value;
  } kCases[] = {{21, "170"}, {20, "60"}, {3, "–"}};
  for (const auto& [board, value] : kCases) {
    // Open isn't used here, because its Answer would give the player place 30 and the case would
    // be lost.
    UISubsystem::PushUIPlugin<RankMainUILogic>(nullptr, Param(board));
    ui.Step(0.4);
    ui.Receive(TSM_RANK_RESULT{.rank_id = std::uint32_t(board),
                               .player_list = {{.role_id = "999", .rank_value = 900, .rank_idx = 1}},
                               .rank_switch = 1});
    ui.Step(0.2);
    EXPECT_EQ(ui.Text("PersonalList/Column#3/RankedValue"), value) << board << ": the player has no place yet";
    EXPECT_EQ(ui.Text("FirstItem/Column#2/Value"), "") << board << ": this player's summary hasn't arrived";
    UISubsystem::ClearAllUI();
  }
}

TEST_F(RankMain, TheMouseWheelLeadsToTheLastPlace) {
  Open(21);
  auto& input = engine::Module<engine::Input>();
  // The pointer has to be over the list, since the wheel moves what lies under it.
  input.FeedMouse(engine::ToScreen(*ui.Find("ScrollView")));
  int pages = 1;
  // The count starts at 1 for the page that Open has answered. Four more answers bring it to 5,
  // and then no request comes: five pages of 20 are 100 places, although the server has 130. The
  // limit of 20 ends the loop if the requests don't stop.
  for (; pages < 20; ++pages) {
    input.FeedWheel(-50);
    ui.Step(2.1);
    if (!Answer()) break;
  }
  EXPECT_EQ(pages, 5);
  EXPECT_EQ(RankBoards::Ins().Of(21).Entries().size(), 100u);
}

TEST_F(RankMain, AChangeDoesntMoveWhoReadsFurtherDown) {
  Open(21);
  // A second page makes 40 places known, so that there is enough to scroll through.
  ASSERT_TRUE(RankBoards::Ins().More(21));
  ASSERT_TRUE(Answer());
  const auto view = ui.Find("ScrollView")->Get<engine::ScrollView>();
  view->SetOffset({0, view->LargestOffset().y / 2});
  const float before = view->Offset().y;
  // At an offset near 0 the comparisons below would hold even if the list jumped to its top.
  ASSERT_GT(before, 100);
  // The reload covers what was known before: after a single answer there are 40 places again, not
  // a first page of 20. A shorter list would have forced the view upwards.
  RankBoards::Ins().ShowAnew(21);
  ASSERT_TRUE(Answer());
  EXPECT_EQ(RankBoards::Ins().Of(21).Known(), 40u);
  EXPECT_EQ(view->Offset().y, before);
  UISubsystem::PushUIPlugin<RechargeUILogic>();
  ui.Step(1);
  UISubsystem::PopUIPlugin();
  ui.Step(1);
  // The requests are counted, not taken out with Sent, because two reloads on the way back would
  // be one too many. The one that is found stays for the Answer below.
  EXPECT_EQ(
      std::ranges::count_if(ui.sent, [](const auto& one) { return one.template Rec<TCM_RANK_REQUEST>() != nullptr; }),
      1);
  ASSERT_TRUE(Answer());
  EXPECT_EQ(view->Offset().y, before) << "also on the way back from another screen";
  ui.Click("RankTab9");
  ui.Step(0.2);
  EXPECT_EQ(view->Offset().y, 0);
}

// The server sends at most a hundred places at once.
TEST_F(RankMain, WhoReadsBeyondPlace100StaysThere) {
  RankBoards& boards = RankBoards::Ins();
  const auto known = [&boards] { return boards.Of(BoardId::Melee).Known(); };
  const auto answer = [&](std::uint32_t players) {
    std::vector<std::uint32_t> seen;  // the places that the player could read after each answer
    // The requests are taken out in one go before the first answer. Whatever an answer causes is
    // thus left for the next call and doesn't change the container during the loop.
    for (const MessageObject& message : std::exchange(ui.sent, {})) {
      const auto request = message.Rec<TCM_RANK_REQUEST>();
      if (!request) continue;
      TSM_RANK_RESULT page{.rank_id = request->rank_id};
      const std::uint32_t last = std::min({request->to_idx, request->from_idx + 99, players});
      for (std::uint32_t place = request->from_idx; place <= last; ++place)
        page.player_list.push_back({.role_id = std::to_string(place), .rank_idx = place});
      ui.Receive(std::move(page));
      seen.push_back(known());
    }
    return seen;
  };
  // Without a screen, straight on the boards: steps of 50 make 50 and 100 places known, and the
  // third request for 101 to 150 gets the 30 that are left.
  for (const std::uint32_t expected : {50, 100, 130}) {
    ASSERT_TRUE(boards.More(BoardId::Melee, 50));
    EXPECT_EQ(answer(130), std::vector{expected});
  }
  boards.ShowAnew(BoardId::Melee);
  // Showing 130 places anew takes two requests, for 1 to 100 and for the rest. After the first
  // answer the places beyond 100 must still be there, or the reader would be thrown back in
  // between.
  EXPECT_EQ(answer(130), (std::vector{130u, 130u}));
  boards.ShowAnew(BoardId::Melee);
  EXPECT_EQ(answer(110), (std::vector{130u, 110u})) << "some have left";
  boards.ShowAnew(BoardId::Melee);
  // A first page of 40 is shorter than asked for, so it already proves that nobody stands further
  // down. The list shrinks at once and the empty second answer changes nothing.
  EXPECT_EQ(answer(40), (std::vector{40u, 40u}));
}

TEST_F(RankMain, TheListGrowsAfterSomebodyHasMovedUp) {
  Open(21);
  const auto more = [this](std::uint32_t first) {  // the next page, after player 130 has become the best
    EXPECT_TRUE(RankBoards::Ins().More(21));
    TSM_RANK_RESULT message{.rank_id = 21};
    // Everybody has moved down by one, so place p now holds player p - 1. The page from 21
    // therefore begins with player 20, who is already in the list.
    for (std::uint32_t place = first; place < first + 20; ++place)
      message.player_list.push_back({.role_id = std::to_string(place - 1), .rank_idx = place});
    ui.Receive(std::move(message));
    return ui.Sent<TCM_RANK_REQUEST>()->from_idx;
  };
  EXPECT_EQ(more(21), 21u);
  // The next page follows the last place, not the number of entries. There are 39 entries after
  // the page before, but the request has to begin at 41.
  EXPECT_EQ(more(41), 41u);
  const std::vector<RankBoard::Entry> all = RankBoards::Ins().Of(21).Entries();
  // 20 entries from the opening, 19 new ones from the second page and 20 from the third make 59,
  // while the last place is 60.
  EXPECT_EQ(all.size(), 59u) << "nobody stands there twice";
  EXPECT_EQ(all.back().place, 60u);
}

// The 3 is a course in one case and a board in the other. If the key didn't include both numbers,
// times of course 3 would appear on board 3.
TEST_F(RankMain, CoursesHaveBoardsOfTheirOwn) {
  ui.Receive(TSM_RANK_RESULT{
      .rank_id = 19, .player_list = {{.role_id = "5", .rank_value = 83456, .rank_idx = 1}}, .param_list = {3}});
  EXPECT_EQ(RankBoards::Ins().Of(19, 3).Entries().size(), 1u);
  EXPECT_TRUE(RankBoards::Ins().Of(3).Entries().empty()) << "the board of victories stays empty";
  Open(19);
  // The value is in milliseconds: 83456 is one minute, 23 seconds and 456 thousandths. The last
  // digit is cut off, not rounded, hence 45.
  EXPECT_EQ(ui.Text("FirstItem/ValueLabel"), "01:23.45'");
}

// Each press of the back key closes one layer, first the menu of a player and later the prizes.
// The screen itself must still be on top after both.
TEST_F(RankMain, TheBackKeyClosesPlayersMenuAndPrizesFirst) {
  Open(21);
  ui.Click("Item");
  EXPECT_TRUE(ui.Shown("OperateBox"));
  UISubsystem::BackUI();
  ui.Step(0.4);
  EXPECT_FALSE(ui.Shown("OperateBox"));
  ui.Click("SeasonButton");
  ui.Step(0.4);
  UISubsystem::BackUI();
  ui.Step(0.4);
  EXPECT_FALSE(ui.Shown("RewardSub"));
  EXPECT_TRUE(UISubsystem::IsTop<RankMainUILogic>());
}

TEST_F(RankMain, LooksGood) {
  for (const std::int32_t board : {21, 20, 8, 9, 7, 3, 5, 19})
    ui.Pictures(Format("rank{0}", board), [&] { Open(board); });
  ui.Pictures("rank_prizes", [&] {
    Open(21);
    ui.Click("SeasonButton");
    ui.Step(0.4);
  });
  // One check at the end covers the pictures of the eight boards and of the prizes.
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
