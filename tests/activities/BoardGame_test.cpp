/*
 * Plays the board game through a PlayerRig: server messages go in, buttons are clicked, time is
 * stepped, and then widgets, MonoplyGameManager and the messages the client has sent are checked.
 * Board data comes before the screen is pushed, so that the screen opens on a known position.
 * Tests about an arrival first put the token one place back and then deliver a move result. Those
 * that count messages clear `ui.sent` just before the action, because opening the screen may send
 * some of its own.
 */
#include "activities/board_game/MonoplyGameUILogic.h"
#include "activities/board_game/MonoplyMainUILogic.h"
#include "base/Format.h"
#include "state/activities/board_game/MonoplyGameManager.h"
#include "state/match/RankBoard.h"
#include "tables/rows_activity.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"

#include <gtest/gtest.h>

namespace board_game_test {

using namespace PROTO_RICHMAN;

// Both the index of the prepared cell and the token's position; kPlace - 1 is the place one step
// before it.
constexpr std::uint32_t kPlace = 3;

// The player's token stands at a place with this event.
void Stand(PlayerRig& ui, std::uint32_t event, std::uint32_t shownEvent, std::uint32_t progress,
           std::uint32_t board = 1) {
  // A place is hidden when `event` and `shownEvent` differ: the tests pass a battle that is shown
  // as emEventType_Random. The board has 50 cells, but only this one is listed. Of its task only
  // the goal is set, so it counts as not yet done.
  TSM_RICHMAN_INFO info;
  TRichmanMap& map = info.Map.Make();
  map.MapID = board;
  map.CurPos = kPlace;
  map.MaxCellNum = 50;
  TRichmanCell place{.Idx = kPlace, .EventType = event, .EventTypeShow = shownEvent, .CellType = emCellType_Event};
  place.Task.Make().NeedProgress = progress;
  map.CellList.push_back(std::move(place));
  ui.Receive(std::move(info));
}

TEST(BoardGame, AHiddenPlaceIsDrawnOnce) {
  PlayerRig ui;
  Stand(ui, emEventType_BattleCommon, emEventType_Random, 1);
  // Clears the screens and pushes the board anew, so what a second call shows must come from state
  // that outlived the first screen.
  const auto open = [&] {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<MonoplyGameUILogic>();
    ui.Step(0.5);
  };
  open();
  EXPECT_FALSE(ui.Shown("GotoButton"));
  // The draw is closed after 0.3 s. The 3 s that follow are as long as those given to the full
  // draw below, so a draw still running would have brought up SureButton by then.
  ui.Click("RandomButton");
  ui.Step(0.3);
  ui.Click("SubCellRandomUI/CloseButton");
  ui.Step(0.1);
  ui.Click("GOButton");
  ui.Step(3);
  EXPECT_FALSE(ui.Shown("SureButton")) << "a draw that was left doesn't go on";
  ui.Click("RandomButton");
  ui.Step(3);
  EXPECT_TRUE(ui.Shown("EventItem/Chosen"));
  EXPECT_GT(ui.Find("EventItem/NameLabel")->Get<engine::Widget>()->size.x, 100)
      << "the drawn event has room for its name";
  ui.Click("SureButton");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("GotoButton")) << "the battle";
  // The confirmed draw has to survive reopening: the battle is offered again, and there is nothing
  // left to draw.
  open();  // after it
  EXPECT_FALSE(ui.Shown("RandomButton"));
  EXPECT_TRUE(ui.Shown("GotoButton"));
  ui.Pictures("board event", open);
  EXPECT_EQ(ui.Problems(), "");

  TSM_RICHMAN_INFO next;  // another board, which has come while the connection was lost
  next.Map.Make().MaxCellNum = 50;
  ui.Receive(std::move(next));
  EXPECT_EQ(MonoplyGameManager::Ins().drawn, 0u);
}

// Other publishers' tables have several boards.
TEST(BoardGame, AHiddenPlaceIsOneOfItsOwnBoardsEvents) {
  PlayerRig ui;
  std::string cells = "ID StdRichmanCellName StdRichmanCellDescribe skip\n";
  // Ids are board × 10000 + event: event 7 of board 3 is 30007, named ID_Board_7. Stand uses board
  // 1, so only 10001 to 10009 belong to the place under test, though the other boards repeat the
  // same names.
  for (int board = 1; board <= 5; ++board)
    for (int event = 1; event <= 9; ++event)
      cells += Format("{0} ID_Board_{1} ID_BoardText_{1} 1\n", board * 10000 + event, event);
  const TestTables tables({{&StdRichmanCell::kClass, cells}}, TestTables::Others::OfTheGame);
  Stand(ui, emEventType_BattleCommon, emEventType_Random, 1);
  UISubsystem::PushUIPlugin<MonoplyGameUILogic>();
  ui.Step(0.5);
  ui.Click("RandomButton");
  ui.Step(3);
  ui.Click("SureButton");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("GotoButton")) << "the battle";
}

TEST(BoardGame, PlacesOfBoardsThatTheTablesDontHaveCanBeLeft) {
  PlayerRig ui;
  // The last argument is the board, 9. Event and shown event are the same, so nothing has to be
  // drawn first.
  Stand(ui, emEventType_BattleCommon, emEventType_BattleCommon, 1, 9);
  UISubsystem::PushUIPlugin<MonoplyGameUILogic>();
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("RewardButton")) << "the battle isn't won yet";
  // The update names the cell by Idx and gives it a new status while the screen is open; the
  // button to leave must go without reopening.
  TSM_RICHMAN_CELL_UPDATE left;
  TRichmanCell& place = left.Cell.Make();
  place.Idx = kPlace;
  place.Task.Make().EventStatus = emEventStatus_Giveup;
  ui.Receive(std::move(left));
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("CancleButton"));
}

// Closing the notice is the confirmation. From then until the server's move result the die stays
// locked, and the result takes the token from place 3 to place 5 and unlocks it.
TEST(BoardGame, APlaceThatMovesTheTokenIsConfirmedOnce) {
  PlayerRig ui;
  Stand(ui, emEventType_GoForward, emEventType_GoForward, 2);
  UISubsystem::PushUIPlugin<MonoplyGameUILogic>();
  ui.Step(0.5);
  ui.Click("SubToastUI/Mask");
  ui.Step(0.1);
  // Looks the button up on each call, so the second check doesn't depend on a widget found before
  // the move.
  const auto canThrow = [&ui] { return ui.Find("GOButton")->Get<engine::Button>()->IsEnabled(); };
  EXPECT_FALSE(ui.Shown("SubToastUI/Mask"));
  EXPECT_FALSE(canThrow()) << "it would show the notice again";
  ui.Receive(TSM_RICHMAN_MOVE_RESULT{.Move = 2, .CurPos = kPlace + 2, .MoveType = emMoveType_None});
  ui.Step(2);
  EXPECT_EQ(MonoplyGameManager::Ins().CurPos, kPlace + 2);
  EXPECT_TRUE(canThrow());
}

// Servers begin to count what is done there.
TEST(BoardGame, ABattleBeginsWhereTheTokenArrivesEvenIfItIsHidden) {
  PlayerRig ui;
  Stand(ui, emEventType_BattleCommon, emEventType_Random, 1);
  // Stand has put the token on the place already; it goes back to 2, so that a move of 1 really
  // arrives at 3.
  MonoplyGameManager::Ins().CurPos = kPlace - 1;
  UISubsystem::PushUIPlugin<MonoplyGameUILogic>();
  ui.Step(0.5);
  ui.sent.clear();
  ui.Receive(TSM_RICHMAN_MOVE_RESULT{.Move = 1, .CurPos = kPlace, .MoveType = emMoveType_None});
  ui.Step(2);
  ASSERT_EQ(ui.sent.size(), 1u);
  EXPECT_EQ(ui.sent[0].Cmd, std::uint32_t(CM_RICHMAN_EVENT));
}

TEST(BoardGame, TheTokenArrivesAlsoIfThePlayerLeavesTheBoard) {
  const TSM_RICHMAN_MOVE_RESULT kMove{.Move = 1, .CurPos = kPlace, .MoveType = emMoveType_ThrowDice};
  // Two orders are tried, each with a new rig. Either the result comes first and the board is
  // closed 0.1 s later, far sooner than the 2 s other tests allow for a move, or the board is
  // closed first and the result finds no screen. In both the position must be 3 and exactly one
  // event be sent.
  for (const bool early : {false, true}) {  // they have left before the server's answer
    PlayerRig ui;
    Stand(ui, emEventType_BattleCommon, emEventType_BattleCommon, 1);
    MonoplyGameManager::Ins().CurPos = kPlace - 1;
    UISubsystem::PushUIPlugin<MonoplyGameUILogic>();
    ui.Step(0.5);
    ui.sent.clear();
    if (!early) ui.Receive(kMove);
    ui.Step(0.1);
    UISubsystem::ClearAllUI();
    if (early) ui.Receive(kMove);
    EXPECT_EQ(MonoplyGameManager::Ins().CurPos, kPlace);
    ASSERT_EQ(ui.sent.size(), 1u) << early;
    EXPECT_EQ(ui.sent[0].Cmd, std::uint32_t(CM_RICHMAN_EVENT));
  }
}

TEST(BoardGame, ATaskWithoutProgressStillSaysHowMuchItAsksFor) {
  PlayerRig ui;
  // The message has only the task's id: 0 stands for the missing progress, and the goal of 2 isn't
  // part of the message.
  ui.Receive(TSM_RICHMAN_TASK_LIST{.TaskList = {{.taskstdid = 1}}});
  UISubsystem::PushUIPlugin<MonoplyMainUILogic>();
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("SubTask/Process"), "0/2");
}

TEST(BoardGame, TasksWithManyRewardsCanBeReadAndClaimed) {
  PlayerRig ui;
  // Task 1 gets six rewards, one of each item, to fill the row of the list as far as its columns
  // allow. The tables are made outside the function below, so they outlast the pictures.
  const TestTables tables(
      {{&StdRichmanTask::kClass,
        "ID StdTaskComplete Tasktips item1 number1 item2 number2 item3 number3 item4 number4 item5 "
        "number5 item6 number6\n1 5411 ID_Board_Task_1 1000 1 1001 1 1002 1 1003 1 2001 1 2002 1\n"}},
      TestTables::Others::OfTheGame);
  ui.Pictures("expedition tasks", [&ui] {
    ui.Receive(TSM_RICHMAN_TASK_LIST{.TaskList = {{.taskstdid = 1, .status = 1}}});
    UISubsystem::PushUIPlugin<MonoplyMainUILogic>();
  });
}

TEST(BoardGame, ItIsntOverBeforeItHasBegun) {
  constexpr std::uint32_t kNow = 1'935'000'000, kDay = 86400;
  PlayerRig ui;
  GlobalDatas::Datas().SetCurServerTime(kNow);
  // Shown since a second ago, open in a day, over in two and hidden in three: the event is visible
  // but can't be played yet.
  ui.Receive(TSM_RICHMAN_INFO{
      .ShowBegin = kNow - 1, .ShowEnd = kNow + 3 * kDay, .BeginTime = kNow + kDay, .EndTime = kNow + 2 * kDay});
  UISubsystem::PushUIPlugin<MonoplyMainUILogic>();
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("Over"));
  EXPECT_FALSE(ui.Shown("StartButton"));
  // Only the first 8 characters are compared; the rest depends on the time left.
  EXPECT_EQ(ui.Text("ActivitytimeLabel").substr(0, 8), "Opens in");
}

TEST(BoardGame, ItsRankingIsThatOfThisEvent) {
  PlayerRig ui;
  ui.Receive(TSM_RICHMAN_INFO{.BeginTime = 1'935'000'000, .ActivityID = 77});
  RankBoards::Ins().Show(BoardId::BoardGame);
  const auto asked = ui.Sent<PROTO_RANK::TCM_RANK_REQUEST>();
  ASSERT_TRUE(asked);
  // The event's id comes first, then its begin; both are taken from the message above.
  EXPECT_EQ(asked->param_list, (std::vector<std::uint32_t>{77, 1'935'000'000}));
}

TEST(BoardGame, AShorterBoardEndsEarlier) {
  PlayerRig ui;
  TSM_RICHMAN_INFO info;
  // Places count from 0, so 30 cells end at 29. No cell is listed: the goal has to follow from
  // MaxCellNum alone, and neither a place nor an arrow may remain at 30.
  info.Map.Make().MaxCellNum = 30;
  ui.Receive(std::move(info));
  UISubsystem::PushUIPlugin<MonoplyGameUILogic>();
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("BlockProfile_29/NameLabel"), L("ID_expedition_destination"));
  EXPECT_FALSE(ui.Shown("BlockProfile_30"));
  EXPECT_FALSE(ui.Shown("Arrow_30"));
}

TEST(BoardGame, NothingIsThrownWhileTheNextBoardIsOnItsWay) {
  constexpr std::uint32_t kGoal = 49, kDie = 2302;
  PlayerRig ui;
  // With three dice in the pack, a missing die can't be the reason that none is thrown.
  ui.Have(kDie, 3);
  TSM_RICHMAN_INFO info;
  TRichmanMap& map = info.Map.Make();
  map.CurPos = kGoal;
  map.MaxCellNum = kGoal + 1;
  map.CellList.push_back({.Idx = kGoal, .CellType = emCellType_End});
  ui.Receive(std::move(info));
  UISubsystem::PushUIPlugin<MonoplyGameUILogic>();
  constexpr double kNoAnswer = 10;  // s
  // Waits half a second longer than the 10 s without an answer, then forgets what was sent so far.
  // The click must send one message, and it has to be the event of the goal, not a throw.
  ui.Step(kNoAnswer + 0.5);
  ui.sent.clear();
  ui.Click("GOButton");
  ui.Step(0.1);
  ASSERT_EQ(ui.sent.size(), 1u);
  EXPECT_EQ(ui.sent[0].Cmd, std::uint32_t(CM_RICHMAN_EVENT)) << "the die would be thrown on the next board";
}

// With some servers only battles and payments hold the token.
TEST(BoardGame, PlacesThatDontHoldTheTokenMoveIt) {
  PlayerRig ui;
  Stand(ui, emEventType_GoForward, emEventType_GoForward, 2);
  MonoplyGameManager& game = MonoplyGameManager::Ins();
  // Turns the prepared cell into one that doesn't hold the token, by changing the client's own
  // list, which is indexed by place.
  game.ClientCellList[kPlace].CellType = emCellType_None;
  game.CurPos = kPlace - 1;
  UISubsystem::PushUIPlugin<MonoplyGameUILogic>();
  ui.Step(0.5);
  ui.sent.clear();
  ui.Receive(TSM_RICHMAN_MOVE_RESULT{.Move = 1, .CurPos = kPlace, .MoveType = emMoveType_None});
  ui.Step(2);
  ui.Click("SubToastUI/Mask");
  // Counted from before the arrival: moving there and closing the notice together send one event,
  // not two.
  ASSERT_EQ(ui.sent.size(), 1u);
  EXPECT_EQ(ui.sent[0].Cmd, std::uint32_t(CM_RICHMAN_EVENT));
}

}  // namespace board_game_test
