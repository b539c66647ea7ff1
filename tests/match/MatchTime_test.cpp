// The screen on which players request a battle, wait for it, cancel, or are refused.
#include "match/queue/MatchTimeUILogic.h"

#include "core/event/EventSubsystem.h"
#include "net/wait/AnswerWait.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_DOUBLE_REWARD.h"
#include "protocol/PROTO_VEHICLE.h"
#include "state/crew/science/SkillPageManager.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/match/MatchDatas.h"
#include "tables/rows_match.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"
#include "widgets/teams/TeamRooms.h"

#include <gtest/gtest.h>

// Opens the waiting screen as the lobby would and plays the server's part by hand. Press pushes
// the screen, which either requests a battle at once or, at a higher rank, offers modes as cards.
// Accept delivers the server's consent, which starts the clock; a refusal or a leave message ends
// the wait. The tests read the messages sent and the labels shown to see which way it went. Rank,
// money, cards and tables are set before Press where they decide what is offered.
class TowerOfChallengeUILogic;

namespace {

using namespace PROTO_CMD_TYPE;
using namespace PROTO_TEAM;

struct MatchTime : testing::Test {
  MatchTime() {
    PROTO_VEHICLE::TSM_VEHICLE_ADD first;
    // Gives the player one vehicle in the battle list, which is the one that a request then names.
    first.Vehicle.Make() = {.VehicleStdID = 110024, .IsGet = true, .IsBattleList = true, .Rank = 1};
    ui.Receive(std::move(first));
  }
  void Press() {
    // Forgets earlier messages, so that a request found afterwards comes from this opening of the
    // screen.
    ui.sent.clear();
    UISubsystem::PushUIPlugin<MatchTimeUILogic>(nullptr, GamePlayType::Single_Game);
    ui.Step(0.5);
  }
  // The consent as a plain message, so that a test can also dispatch it by another way than
  // Accept.
  static TSM_TEAM_MATCH_ENTER Accepted() {
    return {.Error = 0, .WaitTime = 0, .CanCancel = true, .MatchUnitID = "1", .TeamModeID = 101};
  }
  void Accept() { ui.Receive(Accepted()); }
  PlayerRig ui;
};

TEST_F(MatchTime, OneClickRequestsABattleAndTheClockRunsUntilItIsCancelled) {
  // A second round shows that a cancelled wait leaves nothing behind that would stop a new
  // request.
  for (int round = 0; round < 2; ++round) {
    Press();
    const auto request = ui.Sent<TCM_TEAM_CREATE_ALONE>();
    ASSERT_TRUE(request) << "round " << round;
    EXPECT_EQ(request->StdModeID, 101u);
    EXPECT_EQ(request->VehicleID, 110024u);
    // Half a second after the request there is nothing to cancel yet; the button comes with the
    // server's consent, or later if no answer arrives.
    EXPECT_FALSE(ui.Shown("CancleButton"));
    Accept();
    ui.Step(2);
    // The clock counts from the consent, so the half second inside Press isn't included.
    EXPECT_EQ(ui.Text("TimeLabel"), "00:02");
    ui.Click("Mask");
    EXPECT_TRUE(ui.Shown("TimeLabel")) << "the player must see that they are still in the queue";

    // Cleared, so that the count of 1 below covers the click on cancel alone.
    ui.sent.clear();
    ui.Click("CancleButton");
    ASSERT_EQ(ui.sent.size(), 1u);
    EXPECT_TRUE(ui.sent[0].Is(CMD_TYPE_SOCIAL_TEAM, CM_TEAM_MATCH_CANCEL));
    // This answer brings up the prompt. The screen closes with the leave message that follows.
    ui.Receive(TSM_TEAM_MATCH_CANCEL{.Error = 0, .WaitTime = 0});
    EXPECT_TRUE(ui.Shown("CancleMatchPrompt"));
    ui.Receive(TSM_TEAM_MATCH_LEAVE{.Error = 0});
    ui.Step(0.5);
    EXPECT_FALSE(ui.Shown("MatchWaitFrame"));
  }
}

// Some servers have a queue of rooms for players who wait alone, with messages of its own.
TEST_F(MatchTime, ShowsTheQueueOfRooms) {
  using namespace PROTO_MATCH;
  Press();
  ui.Receive(TSM_ROOM_MATCH_ENTER{.can_Cancel = true, .Mode = 1});
  ui.Step(2);
  EXPECT_EQ(ui.Text("TimeLabel"), "00:02");
  EXPECT_TRUE(ui.Shown("CancleButton"));
  ui.Receive(TSM_ROOM_CANCEL_MATCH{});
  EXPECT_TRUE(ui.Shown("CancleMatchPrompt"));
  ui.Receive(TSM_ROOM_MATCH_LEAVE{});
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("MatchWaitFrame"));
  ui.Receive(TSM_ROOM_MATCH_ENTER{.Mode = 3});
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("MatchWaitFrame")) << "test drives begin at once";
  // Here battle mode 1 has the id 7 instead of 101, so the screen must open without relying on the
  // usual id.
  const TestTables tables({{&StdTeamMode::kClass, "mode_id battle_mode difficulty\n7 1 0\n8 6 1\n"}});
  ui.Receive(TSM_ROOM_MATCH_ENTER{.can_Cancel = true, .Mode = 1});
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("MatchWaitFrame")) << "with the tables of others";
}

TEST_F(MatchTime, ARefusalReturnsToTheLobby) {
  for (int round = 0; round < 2; ++round) {
    Press();
    // An error other than 0 closes the screen. The second round proves that the player can ask
    // again after it.
    ui.Receive(TSM_TEAM_MATCH_ENTER{.Error = 307, .MatchUnitID = "", .TeamModeID = 101});
    ui.Step(0.5);
    EXPECT_FALSE(ui.Shown("MatchWaitFrame")) << "round " << round;
  }
}

TEST_F(MatchTime, PlayersCanLeaveIfTheServerDoesNotAnswer) {
  Press();
  // After three seconds without an answer the button is there, and it closes the screen without
  // waiting for the server.
  ui.Step(3);
  ui.Click("CancleButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("MatchWaitFrame"));
}

// A teammate may leave in the moment in which the captain starts.
TEST_F(MatchTime, AWaitThatEndsWhileItsScreenOpensLeavesNothingBehind) {
  // The consent is dispatched directly and the leave message follows with no step between, so the
  // screen is still opening when the wait ends.
  EventSubsystem::InnerProcessMessage(NetProtocolManager::MessageOf(Accepted()));
  ui.Receive(TSM_TEAM_MATCH_LEAVE{.Error = 0});
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("MatchWaitFrame"));
  EXPECT_EQ(ui.Text("Toast1/Description"), "Search stopped");
}

TEST_F(MatchTime, WhoeverLosesTheConnectionMeanwhileIsToldThatTheSearchHasEnded) {
  Press();
  Accept();
  // The screen goes but the wait itself is still noted, so the message below has something to end
  // and the player is told.
  UISubsystem::ClearAllUI();
  EventSubsystem::InnerProcessMessage(MessageObject::New(CMD_TYPE_SOCIAL_TEAM, SM_TEAM_EXIT));  // after each login
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("Toast1/Description"), "Search stopped");
}

TEST_F(MatchTime, SeveralUnlockedModesAreOfferedAsCards) {
  ui.Receive(PROTO_ROLE::TSM_LEVEL_UPDATE{.level = 9});
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Credit, 100);
  ui.Pictures("modes", [this] { Press(); });
  // With several modes on offer, opening the screen sends nothing: the player has to choose first.
  EXPECT_FALSE(ui.Sent<TCM_TEAM_CREATE_ALONE>());
  Press();
  ui.Click("ModeItem#2");
  const auto request = ui.Sent<TCM_TEAM_CREATE_ALONE>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->StdModeID, 201u);
  // The cards are held once a choice is sent, since a second one would have no effect. The refusal
  // below releases them.
  EXPECT_TRUE(HeldButton::Is(*ui.Find("ModeItem"))) << "the server takes the first choice";
  ui.Receive(TSM_TEAM_MATCH_ENTER{.Error = 310, .MatchUnitID = "", .TeamModeID = 201});
  ui.Click("ModeItem");
  EXPECT_EQ(ui.Sent<TCM_TEAM_CREATE_ALONE>()->StdModeID, 101u) << "the player can choose again after a refusal";
  Accept();
  EXPECT_TRUE(ui.Shown("TimeLabel"));
}

TEST_F(MatchTime, AFingerBetweenCardsOrOffersDoesNotCloseTheirChoice) {
  ui.Receive(PROTO_ROLE::TSM_LEVEL_UPDATE{.level = 9});
  Press();
  for (const std::string card : {"ModeItem", "ItemTemplate"}) {
    // The mean of both centres is the gap between the cards: with centres at 100 and 300 the tap
    // lands at 200.
    ui.Tap((engine::ToScreen(*ui.Find(card)) + engine::ToScreen(*ui.Find(card + "#2"))) * 0.5f);
    ui.Step(0.5);
    ASSERT_TRUE(ui.Shown(card));
  }
}

TEST_F(MatchTime, TheTowersCardLeadsToItsFloors) {
  // Leaves two modes, 1 and 7, so the second card is the tower's whatever the usual table holds.
  const TestTables tables({{&StdRoomMatchMode::kClass, "id choosecontrol\n1 1\n7 1\n"}});
  ui.Receive(PROTO_ROLE::TSM_LEVEL_UPDATE{.level = 30});
  Press();
  ui.Click("ModeItem#2");
  ui.Step(0.5);
  EXPECT_TRUE(UISubsystem::IsVisible<TowerOfChallengeUILogic>());
  EXPECT_FALSE(ui.Sent<TCM_TEAM_CREATE_ALONE>());
}

TEST_F(MatchTime, ALockedCardOnlyTellsItsRank) {
  ui.Receive(PROTO_ROLE::TSM_LEVEL_UPDATE{.level = 5});
  Press();
  ui.Click("ModeItem#3");
  // A locked card sends no request, but it must answer the tap with some text.
  ui.Step(0.5);
  EXPECT_FALSE(ui.Sent<TCM_TEAM_CREATE_ALONE>());
  EXPECT_NE(ui.Text("ToastFrame"), "");
  EXPECT_FALSE(MatchModeProfile::CanRepeat(EMatchMode::EMatchModePVPDefend)) << "BATTLE would be refused each time";
}

TEST_F(MatchTime, APageOfSkillsCanBeChosenWithTheMode) {
  ui.Receive(PROTO_ROLE::TSM_LEVEL_UPDATE{.level = 9});
  // Unlocking skills isn't enough for the selector to appear; the pages added further down are
  // needed as well.
  FunctionUnlockManager::SetFunctionUnlockState(int(FunctionType::Skill), true);
  Press();
  EXPECT_FALSE(ui.Shown("ModeSelect/SkillPageObj/CurSelectLabel"));
  UISubsystem::ClearAllUI();
  // The remainder by 100 numbers the pages: 101 becomes 1 and 102 becomes 2.
  for (const std::uint32_t page : {101u, 102u})
    SkillPageManager::Ins().UpdateSciencePage({.page_idx = page, .name = "ID_SciencePageName", .page_num = page % 100});
  Press();
  EXPECT_TRUE(ui.Shown("ModeSelect/SkillPageObj/CurSelectLabel"));
  ui.Click("ModeItem");
  Accept();
  // The selector belongs to the choice of a mode and is gone once the wait has begun.
  EXPECT_FALSE(ui.Shown("SkillPageObj/CurSelectLabel"));
}

TEST_F(MatchTime, CardsForTheNextBattlesAreBoughtTogether) {
  ui.Receive(PROTO_ROLE::TSM_LEVEL_UPDATE{.level = 9});
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 50);
  // Card 2 already has one battle left, so the purchase below leaves it out although all three
  // offers are clicked.
  ui.Receive(PROTO_DOUBLE_REWARD::TSM_DOUBLE_REWARD{.double_list = {{.card_id = 2, .count = 1}}});
  Press();
  for (const char* item : {"ItemTemplate", "ItemTemplate#2", "ItemTemplate#3"}) ui.Click(item);
  ui.Click("BuyAndUseButton");
  ui.Click("OKButton");
  ui.Step(0.5);
  const auto request = ui.Sent<PROTO_DOUBLE_REWARD::TCM_DOUBLE_BUY_CARD>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->card_list, (std::vector<std::uint32_t>{1, 3})) << "the second card is still active";
}

TEST_F(MatchTime, NobodyBuysExperienceWithTheHighestRank) {
  const auto offers = [this] {
    Press();
    // Adds two truth values, so the result is the number of these offers on display, from 0 to 2.
    return ui.Shown("ItemTemplate#2") + ui.Shown("ItemTemplate#3");
  };
  ui.Receive(PROTO_ROLE::TSM_LEVEL_UPDATE{.level = 9});
  EXPECT_EQ(offers(), 2);
  UISubsystem::ClearAllUI();
  // The table of ranks has a row for each, so its size serves as the highest rank. One of the two
  // offers then disappears.
  GlobalDatas::Datas().SetMilitaryrank(std::uint32_t(GetMetaDataMap<StdRoleInfo>().size()));
  EXPECT_EQ(offers(), 1);
}

TEST_F(MatchTime, LimitedModesShowTheRemainingBattles) {
  ui.Receive(PROTO_ROLE::TSM_LEVEL_UPDATE{.level = 9});
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Credit, 100);
  const auto spend = [this](std::uint32_t used) {
    TSM_TEAM_PVECOUNT runs{};
    runs.PveDate.push_back({.UsedCount = used, .MaxCount = 5, .Model = 10});
    ui.Receive(std::move(runs));
  };
  // With 4 of 5 used, one battle is left and the click sends mode 1001. With 5 used, none is left
  // and the click sends nothing, which the comparison reads as 0.
  for (const std::uint32_t used : {4u, 5u}) {
    spend(used);
    Press();
    EXPECT_EQ(ui.Text("ModeItem#3/SYDes"), Format("Left today: {0}", 5 - used));
    ui.Click("ModeItem#3");
    const auto request = ui.Sent<TCM_TEAM_CREATE_ALONE>();
    EXPECT_EQ(request ? request->StdModeID : 0, used < 5 ? 1001u : 0);
    UISubsystem::ClearAllUI();
  }
  Press();
  // The count changes while the cards are open, and the label must follow without reopening them.
  spend(0);
  EXPECT_EQ(ui.Text("ModeItem#3/SYDes"), "Left today: 5") << "a new day has begun";
}

TEST_F(MatchTime, EachModeShowsItsOwnRules) {
  constexpr std::pair<std::uint32_t, const char*> kModes[] = {{101, "Normal battle"},
                                                              {901, "Free for all"},
                                                              {1501, "Endless battle"},
                                                              {1101, "Guild war"},
                                                              {1001, "Base battle"}};
  // Goes through the modes alone first and then with a team, so no team exists yet during the
  // first half.
  for (const bool team : {false, true})
    for (const auto& [mode, name] : kModes) {
      // A team brings its mode with the team message. A lone player's comes from the stored
      // choice, where 1501 / 100 gives 15.
      if (team)
        ui.Receive(TSM_TEAM_INFO{.StdModeID = mode, .TeamID = "T1"});
      else
        MatchDatas::Ins().SingleModeSelect = mode / 100;
      ui.Receive(TSM_TEAM_MATCH_ENTER{.Error = 0, .CanCancel = true, .MatchUnitID = "1", .TeamModeID = mode});
      ui.Step(0.5);
      EXPECT_EQ(ui.Text("FightModeName"), name) << (team ? "with a team" : "alone");
      EXPECT_NE(ui.Text("FightModeDes"), "") << name;
      ui.Receive(TSM_TEAM_MATCH_LEAVE{.Error = 0});
      // Leaving the queue doesn't dissolve the team, so the rooms are emptied before the next
      // mode.
      for (const TeamRoomKind& room : TeamRooms()) room.team().Clear();
      UISubsystem::ClearAllUI();
    }
}

TEST_F(MatchTime, LooksGood) {
  ui.Pictures("wait", [this] {
    Press();
    Accept();
    ui.Step(2);
  });
}

}  // namespace
