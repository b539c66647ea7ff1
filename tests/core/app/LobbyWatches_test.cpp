/*
 * Checks what the game watches for while the player is in the lobby: slow frames, new resources
 * and the back key. The fixture enters the depot stage, and the tests replace single services with
 * lambdas that count calls or keep callbacks. Time passes only through Run and Step, so the frame
 * length passed to them is also the frame rate that the game sees.
 */
#include "core/app/LobbyWatches.h"

#include "core/Services.h"
#include "core/setting/GameQuality.h"
#include "core/setting/GameSetting.h"
#include "core/stage/StageSubsystem.h"
#include "engine/input.h"
#include "tests/core/TestGame.h"

#include <gtest/gtest.h>

namespace {

struct LobbyTest : testing::Test {
  LobbyTest() {
    services.LobbyMainVisible = [this] { return mainVisible; };
    StageSubsystem::EnterDepotStage();
  }
  void Run(double seconds, double frame) {
    for (double t = 0; t < seconds; t += frame) game.Step(frame);
  }
  TestGame game{{Subsystem<StageSubsystem>("StageSubsystem")}};
  Services& services = Services::Ins();
  bool mainVisible = true;
};

TEST_F(LobbyTest, SlowFramesProposeLowGraphicsOnce) {
  std::vector<Services::Dialog> dialogs;
  services.PushDialog = [&](const Services::Dialog& dialog) { dialogs.push_back(dialog); };
  GameManager::StartRecordFps();
  GameManager::CalculateFPSAvg(true);
  Run(16, 1 / 25.0);
  EXPECT_EQ(dialogs.size(), 0u);  // fast enough; the next check comes after a pause of 30 s
  auto& input = engine::Module<engine::Input>();
  input.LoseFocus();  // the window may be hidden, and then it gets few frames
  Run(100, 0.1);
  input.GainFocus();
  Run(31, 1 / 25.0);
  EXPECT_EQ(dialogs.size(), 0u);
  GameManager::StartRecordFps();
  // These 28 s at 10 frames per second still bring no dialog; the next 60 s bring exactly one,
  // however long the slowness lasts.
  Run(28, 0.1);
  EXPECT_EQ(dialogs.size(), 0u);
  Run(60, 0.1);
  ASSERT_EQ(dialogs.size(), 1u);
  EXPECT_EQ(dialogs[0].text, "ID_QualityLowTip");
  // Accepting the dialog lowers the quality but must leave the vehicles' names switched on.
  dialogs[0].onOk();
  EXPECT_EQ(GameSetting::Quality(), EQuality_Low);
  EXPECT_TRUE(GameSetting::ShowPlayerType() && GameSetting::StoredShowPlayerName()) << "vehicles have lost their names";
}

TEST_F(LobbyTest, NewResourcesWaitForTheMainScreen) {
  int checks = 0, updates = 0;
  TFunctionCallback<bool> answer;
  services.CheckResourceUpdate = [&](const TFunctionCallback<bool>& needed) {
    ++checks;
    answer = needed;
  };
  services.StartResourceUpdate = [&] { ++updates; };
  mainVisible = false;
  Run(19, 1);
  EXPECT_EQ(checks, 0);
  Run(30, 1);
  EXPECT_EQ(checks, 1);
  // The answer arrives while the main screen is hidden. It is kept, and the update starts in the
  // first step after the screen is back.
  answer(true);
  Run(30, 1);
  EXPECT_EQ(updates, 0);
  mainVisible = true;
  Run(1, 1);
  EXPECT_EQ(updates, 1);

  // An answer that arrives after the player has left the lobby is dropped; the next visit checks again.
  Run(1, 1);
  EXPECT_EQ(checks, 2);
  StageSubsystem::EnterArenaStage();
  // This calls the callback of the second check, which was still open when the stage changed.
  answer(true);
  Run(30, 1);
  StageSubsystem::EnterDepotStage();
  Run(2, 1);
  EXPECT_EQ(updates, 1);
  EXPECT_EQ(checks, 3);
}

TEST_F(LobbyTest, TheBackKeyCountsOnceInHalfASecond) {
  int backs = 0;
  services.Back = [&] { ++backs; };
  auto& input = engine::Module<engine::Input>();
  game.Step(1);
  // The key goes down at 0, 0.15 and 0.3 s, all within half a second of the first press. It is
  // released in between, so each is a new press.
  for (int i = 0; i < 3; ++i) {
    input.FeedKey(engine::key::Escape, true);
    game.Step(0.1);
    input.FeedKey(engine::key::Escape, false);
    game.Step(0.05);
  }
  EXPECT_EQ(backs, 1);
}

}  // namespace
