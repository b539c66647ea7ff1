/*
 * Opens the role creation screen twice and clicks through its lines each time, so anything left
 * over from the first visit would show in the second.
 */
#include "lobby/login/CreatRoleUILogic.h"

#include "tests/rig/PlayerRig.h"
#include "ui/UISubsystem.h"

#include <gtest/gtest.h>

// The connection was lost while the player chose a name.
TEST(CreatRole, TheUsherSpeaksAgainWhenTheScreenReturns) {
  PlayerRig ui;
  for (int login = 0; login < 2; ++login) {
    UISubsystem::PushUIPlugin<CreatRoleUILogic>();
    ui.Step(0.5);
    int lines = 0;
    // Twenty clicks are the limit if the button stays away.
    for (; !ui.Shown("CreatNameButton") && lines < 20; ++lines) {
      ASSERT_TRUE(ui.Shown("BeforeCreatTip"));
      ui.Click("Mask");
      ui.Step(0.5);
    }
    EXPECT_GT(lines, 0);
    EXPECT_TRUE(ui.Shown("CreatNameButton"));
    UISubsystem::PopAllUI();
    ui.Step(0.5);
  }
}
