/*
 * Checks the bar of reward boxes from its arithmetic up to its clicks. Filled and Waits are tried
 * on plain lists of boxes, without any UI. Then a bar is laid out both lengthwise and upright,
 * where a click must either claim a box or preview it. Last, a single box is led through its
 * states to see when it glows.
 */
#include "widgets/rewards/RewardBar.h"

#include "engine/particles/system.h"
#include "engine/ui/controls/slider.h"
#include "engine/ui/layout.h"
#include "state/economy/RewardBox.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

using State = CarnivalActiveBoxState;

namespace {

// Ids count from 1 in the order of needs, and claimed is a number of boxes, not an id list: with
// 1, only the first box is claimed.
std::vector<RewardBox> Boxes(std::initializer_list<std::int64_t> needs, std::uint32_t claimed = 0) {
  std::vector<RewardBox> boxes;
  for (const std::int64_t one : needs) {
    const auto id = std::uint32_t(boxes.size() + 1);
    boxes.push_back({.id = id, .needs = one, .rewards = {{2002, 500}}, .claimed = id <= claimed});
  }
  return boxes;
}

TEST(RewardBar, TheLineIsFilledUpToTheOpenBoxes) {
  const auto filled = [](std::int64_t progress, bool toScale = false) {
    return RewardBar::Filled(Boxes({20, 40, 100, 400}), progress, toScale);
  };
  EXPECT_FLOAT_EQ(filled(0), 0);
  EXPECT_FLOAT_EQ(filled(20), 0.25f);
  // Each of the four boxes owns a quarter of the line, whatever it needs. At 70 two boxes are
  // open, which gives 0.5, and 30 of the 60 points to the third add half a quarter: 0.625. To
  // scale it is simply 70 of 400.
  EXPECT_FLOAT_EQ(filled(70), 0.625f);
  EXPECT_FLOAT_EQ(filled(900), 1);
  EXPECT_FLOAT_EQ(filled(70, true), 70 / 400.0f);
  EXPECT_FLOAT_EQ(RewardBar::Filled({}, 5, false), 0);
  // The distance between these boxes is zero, so a share of it can't be computed by division; both
  // are reached and the line is full.
  EXPECT_FLOAT_EQ(RewardBar::Filled(Boxes({50, 50}), 50, false), 1) << "two boxes at the same progress";
  // The first box is claimed and doesn't count. The second waits from exactly 40 on, not at 39.
  EXPECT_TRUE(RewardBox::Waits(Boxes({20, 40}, 1), 40));
  EXPECT_FALSE(RewardBox::Waits(Boxes({20, 40}, 1), 39));
}

TEST(RewardBar, AnOpenBoxIsClaimedAndAClosedOneShowsItsContents) {
  UiRig ui;
  for (const std::string layout : {"RewardBar", "RewardTower"}) {
    engine::Module<engine::Layouts>().Put("Test", "Test col fill\n  Bar " + layout + " fill stretch\n");
    const auto root = ui.Make("Test");
    RewardBar bar;
    bar.Take(root);
    std::vector<std::uint32_t> claimed;
    bar.OnClaim = [&](std::uint32_t id) { claimed.push_back(id); };
    // One box in each state: 20 is claimed, 40 is reached by 50 and open, and 60 is still closed.
    bar.Show(Boxes({20, 40, 60}, 1), 50);
    ui.Step(0.1);
    const bool upright = layout == "RewardTower";
    // The tower lists its boxes from the highest down, so box 1 of 3 is found as Box#3 there.
    const auto box = [&](int number) { return "Box#" + std::to_string(upright ? 4 - number : number); };
    EXPECT_EQ(ui.Text(box(1) + "/StateTip"), "Claimed");
    EXPECT_EQ(ui.Text(box(2) + "/StateTip"), "Claim");
    EXPECT_EQ(ui.Text(box(3) + "/ActiveValue"), "60");
    EXPECT_TRUE(ui.Shown(box(2) + "/Red"));
    EXPECT_FALSE(ui.Shown(box(1) + "/Red") || ui.Shown(box(3) + "/Red"));
    ui.Click(box(2));
    EXPECT_EQ(claimed, std::vector<std::uint32_t>{2});
    ui.Click(box(3));
    ui.Step(0.5);
    EXPECT_TRUE(ui.Shown("BoxPreviewFrame"));
    EXPECT_EQ(claimed.size(), 1u);
    // The preview and the bar must be gone before the next round, since boxes are looked up by
    // name in the whole UI.
    UISubsystem::ClearAllUI();
    engine::DestroyNow(root);
    ui.Step(0.1);
  }
  EXPECT_EQ(ui.Problems(), "");
}

// Also in a screen that opens later.
TEST(RewardBar, AnOpenBoxGlows) {
  UiRig ui;
  const auto box = MakeCell<BoxItemBase>(ui.Make("RewardBox"));
  const auto root = box->GetItemObj();
  const auto effect = root->GetBelow<engine::ParticleSystem>(engine::Include::All);
  // The last pair repeats the second, to show that the glow starts again after a claimed state has
  // stopped it.
  for (const auto& [progress, claimed] : {std::pair{10, false}, {60, false}, {60, true}, {60, false}}) {
    box->Show({.id = 7, .needs = 60, .claimed = claimed}, progress);
    ui.Step(3);  // effects have ended
    const bool open = box->State() == State::E_Open;
    EXPECT_EQ(open, progress >= 60 && !claimed);
    EXPECT_EQ(effect->Playing(), open);
    // The icon of an open box pulses, so its scale differs between two moments 0.2 seconds apart;
    // otherwise it must stay exactly the same.
    const float size = ui.Find("BoxIcon")->LocalScale().x;
    ui.Step(0.2);
    EXPECT_EQ(ui.Find("BoxIcon")->LocalScale().x != size, open);
  }
  // The box is filled while it is inactive, and the effect has to play once it is activated.
  root->SetActive(false);
  box->Show({.id = 7, .needs = 60}, 60);
  root->SetActive(true);
  ui.Step(0.5);
  EXPECT_TRUE(effect->Playing());
}

}  // namespace
