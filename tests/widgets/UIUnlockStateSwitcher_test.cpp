/*
 * Checks that an entrance switches its objects between a locked and an unlocked look. The layout
 * tells for each object what locking does to it, and Switcher applies that, either from a plain
 * flag or by asking whether a function is unlocked. Look sums up the result as a string, and two
 * small tables supply the level and the rank name for the hint.
 */
#include "widgets/UIUnlockStateSwitcher.h"

#include "core/Services.h"
#include "engine/ui/layout.h"
#include "tables/rows_guide.h"
#include "tables/rows_ranking.h"
#include "tests/rig/TestTables.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

using engine::Color;

namespace {

struct EntranceTest : testing::Test {
  UiRig ui;
  // Function 58 opens at level 4, and rank 4 is called Sergeant; the hints below are built from
  // these two rows.
  TestTables tables{
      {{&StdFunctionOpen::kClass, "ID level\n58 4\n"}, {&StdRoleInfo::kClass, "rank rankname\n4 Sergeant\n"}}};
  Ref<UIUnlockStateSwitcher> entrance;
  EntranceTest() {
    // Each kind of locking occurs here: another colour, hidden, shown only when locked, filled
    // from the rank, and switched off. Go and Help differ in that one is a button and the other a
    // bare touch area.
    engine::Module<engine::Layouts>().Put("Mode", R"(Mode cell+UIUnlockStateSwitcher 300x300
  Map      sprite 100x100 at=0,80 ink=#ff0000 locked=black
  Reward   sprite 30x30 at=-100,0 locked=hidden
  Chain    box 100x100 at=0,80 locked=shown
    Rank   picture 30x30 locked=rank
    Tip    label 90x30 locked=rank
  Go       button 100x50 at=0,-50 locked=off
  Help     box 50x50 at=0,-120 touch locked=off
)");
    entrance = ui.Make("Mode")->Get<UIUnlockStateSwitcher>();
    ui.Step();
  }
  Color MapColor() { return ui.Find("Map")->Get<engine::Widget>()->color; }
  // Names the objects that are shown or react to touches: "Reward Go Help " when unlocked, "Chain
  // " when locked. The default prefix picks the first entrance, even when a copy exists.
  std::string Look(const std::string& mode = "Mode#1/") {
    std::string look;
    for (const char* name : {"Reward", "Chain"})
      if (ui.Shown(mode + name)) look += name + std::string(" ");
    if (ui.Find(mode + "Go")->Get<engine::Button>()->IsEnabled()) look += "Go ";
    if (ui.Find(mode + "Help")->Get<engine::TouchArea>()->Enabled()) look += "Help ";
    return look;
  }
};

TEST_F(EntranceTest, LooksLockedOrUnlocked) {
  const Color red{1, 0, 0, 1}, black{0, 0, 0, 1}, blue{0, 0, 1, 1};
  EXPECT_EQ(Look(), "Reward Go Help ");
  // The second round starts with the blue left by the first and must end in red again, so the
  // colour isn't read anew at each locking.
  for (int i = 0; i < 2; ++i) {
    entrance->Switcher(false);
    ui.Step(0.5);
    EXPECT_EQ(Look(), "Chain ");
    EXPECT_EQ(MapColor(), black);
    // A button that is switched off is darkened too, although its line names no colour.
    EXPECT_EQ(ui.Find("Go")->Get<engine::Widget>()->color, black);
    entrance->Switcher(true);
    ui.Step(0.5);
    EXPECT_EQ(Look(), "Reward Go Help ");
    EXPECT_EQ(MapColor(), red);
    EXPECT_EQ(ui.Find("Go")->Get<engine::Widget>()->color, Color());
    ui.Find("Map")->Get<engine::Widget>()->color = blue;  // unlocking restores the original colour nevertheless
  }
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(EntranceTest, TellsTheRankThatUnlocksIt) {
  bool unlocked = false;
  // Reads the local flag by reference, so setting it later counts from the next Switcher call on.
  Services::Ins().FunctionUnlocked = [&](int type) { return type == 58 && unlocked; };
  entrance->Switcher(FunctionType::PVEScort);
  EXPECT_EQ(ui.Text("Tip"), "Unlocks at Lv.4");
  // The text takes the rank name as {0} and the level as {1}.
  entrance->Switcher(FunctionType::PVEScort, "{0}, level {1}");
  EXPECT_EQ(ui.Text("Tip"), "Sergeant, level 4");
  unlocked = true;
  entrance->Switcher(FunctionType::PVEScort);
  EXPECT_EQ(Look(), "Reward Go Help ");
  // Without a row there is no level to name, so the chain appears without hint and rank picture.
  entrance->Switcher(false, FunctionType::Friend);  // a function without a row
  EXPECT_TRUE(ui.Shown("Chain"));
  EXPECT_FALSE(ui.Shown("Tip") || ui.Shown("Rank"));
}

TEST_F(EntranceTest, ACopyChangesItsOwnObjects) {
  const auto copy = Clone(entrance->Node(), ui.canvas);
  // The entrances are 300 wide, so a shift of 320 keeps them apart.
  copy->SetLocalPosition({320, 0, 0});
  // The switcher of the copy has to refer to the copied children. With references to the old ones,
  // it would lock the original instead.
  copy->Get<UIUnlockStateSwitcher>()->Switcher(false);
  ui.Step();
  EXPECT_EQ(Look(), "Reward Go Help ");
  EXPECT_EQ(Look("Mode#2/"), "Chain ");
}

}  // namespace
