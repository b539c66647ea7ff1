// A player finishes a board, and leaves and reopens it several times on the way.
#include "engine/ui/touch.h"
#include "localserver/activities/Activities.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_RICHMAN.h"
#include "state/activities/board_game/MonoplyGameManager.h"
#include "tests/rig/LobbyRig.h"
#include "ui/UISubsystem.h"

// Plays the board game through the client's own buttons, while the tests prepare the server side
// directly with lobby.Do. One test puts the token on a late place, then keeps opening the panel,
// tapping a few times and closing it until onNewBoard fires. The other leaves right after a throw
// and compares the client's CurPos with the place in the server's table. Both log in and start the
// event before they open the panel, and GoOn chooses what to press.
class MonoplyMainUILogic;

namespace {

constexpr std::uint32_t kDie = 2302, kCoin = 2017;

// Presses the next button that the board offers.
void GoOn(LobbyRig& rig) {
  // One call presses at most one button: the first of these that is shown, so their order decides
  // when several are. The throw comes last, and if nothing can be pressed the call does nothing.
  for (const char* button : {"QuitBtn", "OKButton", "GetHelpButton", "RewardButton", "SureButton", "RandomButton",
                             "CancleButton", "SubToastUI/Mask", "BGSpriteButton"})
    if (rig.Shown(button)) return rig.Click(button);
  const auto go = rig.Find("GOButton");
  if (go && go->Get<engine::Button>()->IsEnabled())
    rig.Tap(engine::ToScreen(*go));  // no Click(): a reward may appear above the button at this moment
}

// Saves a screenshot if PICTURES names a folder.
void Shot(LobbyRig& rig, int number) { rig.Picture(Format("board-{0}", number)); }

}  // namespace

TEST(BoardGame, ItIsPlayedToTheEndLeftAndEnteredAgain) {
  LobbyRig rig;
  rig.Login("Ann", 14);
  auto& lobby = rig.World().lobby;
  lobby.Do("the event", [&] { lobby.Part<localserver::Activities>().Start("boardgame", 86400); });
  rig.Step(2);  // the event that the calendar has started ends first
  lobby.Do("dice and gold", [&] {
    rig.Player().Give({{kDie, 60}, {2001, 2000}}, {.show = PROTO_ITEMPACK::emItemShowType_None});
    constexpr int kSeed = 7, kPlace = 30;  // of 49 places
    // The row carries the begin of the event that is running, so it can only be written once
    // Start() has taken effect.
    lobby.db.Run("INSERT OR REPLACE INTO board_game VALUES (?, ?, ?, 0, ?, 0)", rig.Player().role,
                 lobby.Part<localserver::Activities>().Now("boardgame")->begin, kSeed, kPlace);
    // Serves the client's own request for the board, after the row is written.
    lobby.Serve(rig.Player().role,
                MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_RICHMAN, PROTO_RICHMAN::CM_RICHMAN_REQUEST));
  });
  bool finished = false;
  MonoplyGameManager::Ins().onNewBoard += [&finished] { finished = true; };
  const double end = Clock::Now() + 900;
  // A round makes up to five taps and then leaves the board wherever it stands, so reopening is
  // tried in the middle of a game. The 900 s end the loop if the board is never finished.
  for (int round = 0; !finished && Clock::Now() < end; ++round) {
    UISubsystem::PopAllUI();
    rig.Step(0.5);
    UISubsystem::PushUIPlugin<MonoplyMainUILogic>();
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("StartButton"); }));
    // Round 2 saves picture 29 when the panel opens, then 20 to 24 for its taps.
    Shot(rig, round * 10 + 9);
    if (round == 0) {
      rig.Click("RankButton");
      rig.Click("ShopButton");
      EXPECT_TRUE(rig.Until([&] { return rig.Shown("CommonItem#3"); }));
      rig.Click("CloseButton");
      EXPECT_TRUE(rig.Until([&] { return rig.Shown("SubRank"); })) << "players return to the panel that they had left";
      rig.Step(0.5);
    }
    rig.Click("StartButton");
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("GOButton"); }));
    for (int tap = 0; tap < 5 && !finished; ++tap) {
      GoOn(rig);
      rig.Step(1.3);
      Shot(rig, round * 10 + tap);
    }
  }
  EXPECT_TRUE(finished) << "the token is on place " << MonoplyGameManager::Ins().CurPos;
  // The reward, the celebration, and the next board, whose places appear one after the other.
  const auto canThrow = [&rig] {
    // The button is only dereferenced after Shown() has confirmed it. An enabled button doesn't
    // count while BGSpriteButton is shown as well.
    const auto go = rig.Find("GOButton");
    return rig.Shown("GOButton") && go->Get<engine::Button>()->IsEnabled() && !rig.Shown("BGSpriteButton");
  };
  // At most 40 steps of 0.4 s, so about 16 s besides the clicks.
  for (int shot = 0; shot < 40 && !canThrow(); ++shot) {
    if (rig.Shown("BGSpriteButton")) rig.Click("BGSpriteButton");
    rig.Step(0.4);
    Shot(rig, 900 + shot);
  }
  EXPECT_TRUE(canThrow());
  EXPECT_EQ(MonoplyGameManager::Ins().CurPos, 0u);
  EXPECT_GT(rig.Player().Count(kCoin), 60);
  // The message goes straight to the manager, without the server. This comes last, since it
  // follows all checks of the board that was played.
  PROTO_RICHMAN::TSM_RICHMAN_INFO odd;
  odd.Map.Make().MaxCellNum = 4'000'000'000;
  MonoplyGameManager::Ins().Take(odd);
  EXPECT_LE(MonoplyGameManager::Ins().ClientCellList.size(), 1000u) << "it would delay the game for minutes";
}

// One quick tap on "back" after the throw: the answer comes when the board has gone.
TEST(BoardGame, TheTokenMovesEvenIfThePlayerLeavesTheBoard) {
  localserver::World::Options slow;
  // The delay is far longer than the 0.05 s between the throw and leaving, so the answer can't
  // arrive while the board is open.
  slow.lobby.line.delay = 0.3;
  LobbyRig rig(std::move(slow));
  rig.Login("Ann", 14);
  auto& lobby = rig.World().lobby;
  lobby.Do("the event", [&] { lobby.Part<localserver::Activities>().Start("boardgame", 86400); });
  rig.Step(3);
  UISubsystem::PushUIPlugin<MonoplyMainUILogic>();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("StartButton"); }));
  const auto isThere = [&] {
    // Without a row the place counts as 99, beyond the 49 places of the board, so a missing row
    // doesn't pass for place 0.
    return MonoplyGameManager::Ins().CurPos ==
           lobby.db.First<std::uint32_t>("SELECT place FROM board_game WHERE role = ?", rig.Player().role).value_or(99);
  };
  for (int time = 0; time < 3; ++time) {
    rig.Click("StartButton");
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("GOButton"); }));
    rig.Step(0.5);
    // Clears away whatever the last throw has brought up until the next throw is possible, with up
    // to eight presses 2 s apart.
    for (int tap = 0; tap < 8 && !rig.Find("GOButton")->Get<engine::Button>()->IsEnabled(); ++tap) {
      GoOn(rig);
      rig.Step(2);
    }
    GoOn(rig);
    rig.Step(0.05);
    UISubsystem::PopAllUI();
    // Gives the delayed answer time to arrive with the panel closed; only then are both places
    // compared.
    rig.Step(3);
    EXPECT_TRUE(isThere()) << MonoplyGameManager::Ins().CurPos;
    UISubsystem::PushUIPlugin<MonoplyMainUILogic>();
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("StartButton"); }));
  }
}
