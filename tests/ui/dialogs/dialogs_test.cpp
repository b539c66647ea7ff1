/*
 * Checks that a dialog opened from within another dialog's answer shows its own text and keeps its
 * own callback, and that closing the first one doesn't take the second with it.
 */
#include "engine/ui/controls/button.h"
#include "tests/rig/UiRig.h"
#include "ui/ScreenTable.h"
#include "ui/UIHelper.h"
#include "ui/dialogs/DialogUILogic.h"

#include <gtest/gtest.h>

class BigDiaLogUILogic;
class CustomDialogUILogic;
class TimeDialogUILogic;

namespace {

TEST(Dialogs, AQuestionAskedByAnAnswerKeepsItsOwnAnswer) {
  UiRig ui(StageType_Depot);
  int bought = 0;
  UIHelper::ShowDialog({"Retry?", "OK", [&] {
    UIHelper::ShowDialog({"Buy?", "OK", [&] { ++bought; }, "Cancel"});
  }});
  ui.Click("OKButton");
  EXPECT_EQ(ui.Text("DialogDescTmp"), "Buy?");
  // Only the second question gives a cancel text.
  EXPECT_TRUE(ui.Shown("CancelButton"));
  ui.Click("OKButton");
  EXPECT_EQ(bought, 1);
  EXPECT_FALSE(ui.Shown("DialogFrame"));
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
