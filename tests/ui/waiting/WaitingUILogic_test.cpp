/*
 * Checks that waiting for an answer blocks the player's touches, and how that wait ends.
 * ShowLoadingUI and HideLoadingUI start and stop a wait for a command, while the simulated clock
 * decides when the ring or the dialog appears. To prove that a screen is covered, the tests ask
 * which node a touch on its close button would reach, as visibility alone wouldn't tell who is in
 * front.
 */
#include "engine/ui/touch.h"
#include "net/wait/WaitingManager.h"
#include "tests/rig/UiRig.h"
#include "ui/ScreenTable.h"
#include "ui/UISubsystem.h"

#include <gtest/gtest.h>

using namespace WaitingManager;

namespace {

TEST(Waits, CoverTheScreenThatWaits) {
  class Covered final : public UIBase {};
  UiRig ui;
  ScreenTable::Ins().Add(Add<Covered>(), "GuiPrefab/EmailFrame");
  UISubsystem::PushUIPlugin<Covered>();
  ui.Step(0.5);
  const Ref<engine::Node> button = ui.Find("CloseButton");
  ASSERT_TRUE(button);
  ShowLoadingUI(CONNECT_ROOM_SERVER_CMD_TYPE, START);
  ui.Step();
  // The overlay has to win at the very place of the button, or the player could close the screen
  // during the wait.
  const auto reached = engine::TouchAt(engine::ToScreen(*button));
  ASSERT_TRUE(reached);
  EXPECT_EQ(reached->Node().name, "WaitingFrame");
}

TEST(Waits, CoverAScreenThatAsksWhileItOpens) {
  class Asks final : public UIBase {
  public:
    void ShowUI(const Param& param) override {
      UIBase::ShowUI(param);
      // Starts the wait from within the opening, before the screen has settled, so the overlay
      // must still end up in front of it.
      ShowLoadingUI(CONNECT_ROOM_SERVER_CMD_TYPE, START);
    }
  };
  UiRig ui;
  ShowLoadingUI(LOAD_VEHICLE_CMD_TYPE, START);  // the overlay is older than the screen
  ui.Step();
  HideLoadingUI(LOAD_VEHICLE_CMD_TYPE, STOP);
  ui.Step();
  ScreenTable::Ins().Add(Add<Asks>(), "GuiPrefab/EmailFrame");
  UISubsystem::PushUIPlugin<Asks>();
  ui.Step(0.5);
  const Ref<engine::Node> button = ui.Find("CloseButton");
  ASSERT_TRUE(button);
  const auto reached = engine::TouchAt(engine::ToScreen(*button));
  ASSERT_TRUE(reached);
  EXPECT_EQ(reached->Node().name, "WaitingFrame");
}

TEST(Waits, ShowARingAfterASecondUntilTheAnswerComes) {
  UiRig ui;
  ShowLoadingUI(CONNECT_ROOM_SERVER_CMD_TYPE, START);
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("WaitingFrame"));  // touches are blocked at once
  EXPECT_FALSE(ui.Shown("Spinner"));
  // That makes 1.5 seconds in total, past the delay of the ring.
  ui.Step(1);
  EXPECT_TRUE(ui.Shown("Spinner"));
  HideLoadingUI(CONNECT_ROOM_SERVER_CMD_TYPE, STOP);
  ui.Step();
  EXPECT_FALSE(ui.Shown("WaitingFrame"));
}

TEST(Waits, EndWithADialogIfThereIsNoAnswer) {
  UiRig ui;
  ShowLoadingUI(CONNECT_ROOM_SERVER_CMD_TYPE, START);
  // Nobody stops this wait, so it runs out, and a dialog takes the place of the overlay.
  ui.Step(11);
  EXPECT_FALSE(ui.Shown("WaitingFrame"));
  EXPECT_FALSE(ui.Text("DialogDescTmp").empty());
  ui.Click("OKButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("DialogFrame"));
}

}  // namespace
