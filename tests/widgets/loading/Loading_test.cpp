/*
 * Follows the loading screen from opening to closing: its progress, its tips, the dialogs and
 * toasts that meet it, and the switch between scenes. The tests drive it through UIHelper and
 * scene messages, and step the rig so that labels have settled before they are read. A close may
 * have to wait for the answer to a dialog, and toasts that arrive meanwhile appear afterwards. The
 * last two tests do without the fixture and run the scene subsystem itself.
 */
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "engine/scene.h"
#include "engine/ui/label.h"
#include "engine/ui/widget.h"
#include "scene/SceneSubsystem.h"
#include "state/lobby/LobbyNews.h"
#include "tests/rig/UiRig.h"
#include "widgets/UIHelper.h"
#include "widgets/loading/LoadingUILogic.h"

#include <gtest/gtest.h>

namespace {

class Loading : public testing::Test {
protected:
  Loading() {
    // The scene's canvas for the loading screen. One test destroys it to see that the loading
    // state goes with it.
    const auto canvas = engine::Node::New("LoadingCamera");
    canvas->SetLayer(GameActor::LAYER_LOADING_CAMERA);
    canvas->Add<engine::Canvas>()->band = engine::Band::Loading;
  }
  UiRig ui;
};

TEST_F(Loading, ShowsHowFarTheSceneIs) {
  UIHelper::ShowLoadingUI();
  EXPECT_TRUE(UIHelper::IsLoading());
  EventSubsystem::ProcessMessage(MessageObject::New(MsgType_Scene, MsgCmd_Scene_Progress, 0.5f));
  ui.Step(3);
  EXPECT_EQ(ui.Text("ProgressValue"), "50.0%");
  // After the finished phase the next one reports from 0, so the label must be able to fall back
  // from 50%.
  EventSubsystem::ProcessMessage(MessageObject::New(MsgType_Scene, MsgCmd_Scene_Finished, "Level"));
  EventSubsystem::ProcessMessage(MessageObject::New(MsgType_Scene, MsgCmd_Scene_Res_PreLoadProgress, 0.0f));
  ui.Step();
  EXPECT_EQ(ui.Text("ProgressValue"), "0.0%");  // the next phase starts at 0 again
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(Loading, ComesOnlyOnce) {
  UIHelper::ShowLoadingUI();
  const auto first = ui.Find("LoadingFrame");
  UIHelper::ShowLoadingUI();
  EventSubsystem::ProcessMessage(MessageObject::New(MsgType_Scene, MsgCmd_Scene_Progress, 0.5f));
  ui.Step(3);
  // The reference is empty once its node is gone: the second call has replaced the frame, and the
  // new one receives the progress.
  EXPECT_FALSE(first);
  EXPECT_EQ(ui.Text("ProgressValue"), "50.0%");
  EXPECT_TRUE(engine::Find("LoadingCamera")) << "the scene's own canvas must stay";
}

// The login waits for a slow server below another screen. The watch would later report that it hangs.
TEST_F(Loading, EndsItsWatchWithoutAScreen) {
  auto& timers = *GameManager::GetSubsystem<TimerSubsystem>();
  // Uses the loading screen's own timer id. Closing has to remove the timer even though no screen
  // is open.
  timers.RegisteTime(LoadingUILogic::MAX_TIME_OUT_ID, LoadingUILogic::MAX_TIME_OUT_TIME, [] {});
  UIHelper::CloseLoadingUI();
  EXPECT_EQ(timers.GetRemainTime(LoadingUILogic::MAX_TIME_OUT_ID), 0);
}

TEST_F(Loading, GivesATipAndAnotherWhenAsked) {
  UIHelper::ShowLoadingUI();
  ui.Step();
  const std::string first = ui.Text("TipMsg");
  EXPECT_FALSE(first.empty());
  // Tips are drawn at random and may repeat, so several tries are allowed.
  for (int i = 0; i < 100 && ui.Text("TipMsg") == first; ++i) UIHelper::UpdateLoadingMsg();
  EXPECT_NE(ui.Text("TipMsg"), first);
}

TEST_F(Loading, BeforeABattleLeavesRoomForThePlayers) {
  StageSubsystem::EnterArenaStage();
  UIHelper::ShowLoadingUI();
  EventSubsystem::ProcessMessage(MessageObject::New(MsgType_Scene, MsgCmd_Scene_Progress, 0.845f));
  ui.Step(3);
  // In the arena the 84.5 percent appear as a whole number, cut and not rounded up, and the bar is
  // hidden.
  EXPECT_EQ(ui.Text("ProgressValue"), "84%");
  EXPECT_FALSE(ui.Shown("ProgressBar"));
  EventSubsystem::ProcessMessage(MessageObject::New(MsgType_Scene, MsgCmd_Scene_Progress, 0.92f));
  ui.Step(3);
  EXPECT_EQ(ui.Text("ProgressValue"), "100%");  // battles start before the rest has loaded
  UIHelper::CloseLoadingUI();
  EXPECT_FALSE(ui.Shown("ProgressValue"));
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(Loading, WaitsForTheAnswerToItsDialog) {
  int closed = 0;
  std::string received;
  UIHelper::ShowLoadingUI();
  UIHelper::OnLoadingClosed([&] { ++closed; });
  UIHelper::ShowDialog({"Retry?", "OK", [&] { received += "retry "; }, "Cancel"});
  ui.Step(0.5);
  // Takes the place of the first question, whose callback must not run any more.
  UIHelper::ShowDialog({"Really?", "OK", [&] { received += "really "; }});  // in the same dialog
  UIHelper::CloseLoadingUI();
  ui.Step(0.5);
  // The close is put off until the question is answered. The click then runs the callback, removes
  // the screen and reports the closing once.
  EXPECT_TRUE(ui.Shown("LoadingFrame"));
  EXPECT_EQ(closed, 0);
  EXPECT_EQ(ui.Text("DialogDescTmp"), "Really?");
  ui.Click("OKButton");
  EXPECT_FALSE(ui.Shown("LoadingFrame"));
  EXPECT_FALSE(UIHelper::IsLoading());
  EXPECT_EQ(closed, 1);
  EXPECT_EQ(received, "really ");
}

TEST_F(Loading, ShowsOnlyTheLatestQuestion) {
  UIHelper::ShowLoadingUI();
  std::string received;
  UIHelper::ShowDialog({"Lost", "OK", [&] { received += "lost "; }});
  UIHelper::ShowDialog(  // in the same frame
      {.Desc = "Update", .OKStr = "OK", .OKCallback = [&] { received += "update "; }, .Title = "20 MB"});
  ui.Step(0.5);
  // A title selects CDNDialogFrame, and a question without one goes back to the other dialog.
  EXPECT_EQ(ui.Text("CDNDialogFrame/TitleLabel"), "20 MB");
  UIHelper::ShowDialog({"Lost again", "OK", [&] { received += "again "; }});  // without a title
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("CDNDialogFrame"));
  ui.Click("OKButton");
  EXPECT_EQ(received, "again ");
  EXPECT_FALSE(ui.Shown("DialogDescTmp"));

  UIHelper::ShowDialog({"Forgotten", "OK"});
  ui.Step(0.5);
  // Drops the question unanswered, so that the following close has nothing to wait for.
  UIHelper::LoadingClearDialog();
  ui.Step();
  EXPECT_FALSE(ui.Shown("DialogDescTmp"));
  UIHelper::CloseLoadingUI();
  EXPECT_FALSE(UIHelper::IsLoading());
}

TEST_F(Loading, IsFollowedByWhatThePlayerMissed) {
  StageSubsystem::EnterArenaStage();
  LobbyNews::Ins().Tell("During the battle");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("Toast1"));
  StageSubsystem::EnterDepotStage();
  UIHelper::ShowLoadingUI();
  UIHelper::ShowToast({"On the way back"});
  ui.Step(3);
  EXPECT_FALSE(ui.Shown("Toast1"));
  UIHelper::CloseLoadingUI();
  ui.Step(0.5);
  // The toast held back by the loading screen comes first, then the news held back by the battle.
  EXPECT_EQ(ui.Text("Toast1/Description"), "On the way back");
  ui.Step(1.2);
  EXPECT_EQ(ui.Text("Toast1/Description"), "During the battle");
}

TEST_F(Loading, ClosesAfterASceneSwitchBelowADialog) {
  UIHelper::ShowDialog({"In the lobby", "OK"}, false);
  ui.Step(0.5);
  UIHelper::ShowLoadingUI();
  UIHelper::ShowDialog({"Over it", "OK"});
  ui.Step(0.5);
  // The dialog over the loading screen never gets an answer, and after the clearing it must not
  // delay the close.
  UISubsystem::ClearAllUI();
  UIHelper::CloseLoadingUI();
  EXPECT_FALSE(UIHelper::IsLoading());
}

TEST_F(Loading, IsForgottenWithItsScene) {
  UIHelper::ShowLoadingUI();
  // Without its canvas the loading screen counts as closed, so the next dialog goes to the canvas
  // that remains.
  engine::DestroyNow(engine::Find("LoadingCamera"));
  EXPECT_FALSE(UIHelper::IsLoading());
  UIHelper::ShowDialog({"On the lobby's canvas", "OK"});
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("DialogDescTmp"), "On the lobby's canvas");
}

// The text of the toast on the new scene's canvas; empty without one.
std::string ToastOfScene() {
  const Ref<engine::Node> toast = engine::Find("Camera/ToastFrame/Toast1/Description");
  return toast && toast->Active() ? toast->Get<engine::Label>()->Text() : "";
}

// The server may send a message in the moment in which the old scene ends.
TEST(SceneSwitch, LeavesNoDeadScreens) {
  UiRig ui(StageType_Login, {Subsystem<SceneSubsystem>("SceneSubsystem")});
  bool loads = false;
  SceneSubsystem::AsyncSwitchScene("Nowhere", [&] { loads = true; }, false);
  // Sent after the switch has begun and before the new scene loads. It must not keep the later
  // message from the first toast.
  UIHelper::ShowToast({"Too early"});
  for (int frame = 0; frame < 100 && !loads; ++frame) ui.Step();
  ASSERT_TRUE(loads);
  UIHelper::ShowToast({"Seen"});
  ui.Step(0.3);
  EXPECT_EQ(ToastOfScene(), "Seen");
}

TEST(SceneSwitch, KeepsItsMessagesForTheLobby) {
  UiRig ui({Subsystem<SceneSubsystem>("SceneSubsystem")});
  SceneSubsystem::AsyncSwitchScene("Nowhere", [] { UIHelper::ShowLoadingUI(); }, false);
  UIHelper::ShowToast({"A loan is over"});
  ui.Step(1);
  // Nothing may show until the loading screen closes. The message isn't lost with the old scene
  // but appears on the new one.
  EXPECT_EQ(ToastOfScene(), "");
  ASSERT_TRUE(UIHelper::IsLoading());
  UIHelper::CloseLoadingUI();
  ui.Step(0.3);
  EXPECT_EQ(ToastOfScene(), "A loan is over");
}

}  // namespace
