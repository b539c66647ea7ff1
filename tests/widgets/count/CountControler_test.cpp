/*
 * Operates number pickers by typing, clicking and holding their buttons, and compares the text,
 * the count and the reported changes. ReloadDatas sets the upper bound and the starting count,
 * after which each input is forced into the allowed range. CountControler begins at 1,
 * SelectInputControler at 0. Time matters for held buttons: a press counts once, then after a
 * delay it counts on with each frame until the button is released, hidden or at its bound.
 */
#include "widgets/count/CountControler.h"

#include "engine/input.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

#include <optional>

namespace {

struct CountPickers : testing::Test {
  UiRig ui;
  std::string received;
  const CountPicker::CountChanged hear = [this](std::uint32_t count) { received += std::to_string(count) + " "; };
  // Made from the rig, so it has to be declared after it.
  const Ref<engine::Node> object = ui.Make("CountControler");

  // Selects the field, types, and returns its text.
  std::string Typed(std::string_view text) {
    // Drops the selection left by the last call, so that each typing begins with selecting the
    // field.
    engine::Module<engine::TouchRouter>().Select(nullptr);
    ui.Type("Input", text);
    return ui.Text("Input");
  }
  void Backspace() {
    auto& input = engine::Module<engine::Input>();
    // Press and release need a frame each, or the field might not see the key go down.
    input.FeedKey(engine::key::Backspace, true);
    ui.Step();
    input.FeedKey(engine::key::Backspace, false);
    ui.Step();
  }
  bool Enabled(const char* button) { return ui.Find(button)->Get<engine::Button>()->IsEnabled(); }
};

TEST_F(CountPickers, AcceptTypedNumbers) {
  // Too large numbers become the maximum and 0 becomes 1. The number of twenty digits exceeds even
  // 64 bits, so it must be capped and not wrap round to something small.
  static constexpr struct {
    std::uint32_t maxCount;
    std::string_view typed, shown;
  } kCases[] = {{99, "7", "7"},
                {99, "100", "99"},
                {99, "0", "1"},
                {99, "99999999999999999999", "99"},
                {5000000, "99999999999999999999", "5000000"}};
  CountControler picker;
  picker.Init(object, hear);
  for (const auto& [maxCount, typed, shown] : kCases) {
    picker.ReloadDatas(maxCount, 3);
    EXPECT_EQ(Typed(typed), shown) << typed;
    EXPECT_EQ(std::to_string(picker.GetItemCount()), shown);
    // Only the end is compared, because typing several digits may report counts in between.
    EXPECT_TRUE(received.ends_with(std::string(shown) + " ")) << received;
  }
  // The number that replaces an emptied text disappears with the next digit.
  picker.ReloadDatas(99, 8);
  ui.Click("Input");
  Backspace();
  EXPECT_EQ(ui.Text("Input"), "1");
  engine::Module<engine::Input>().FeedText("6");
  ui.Step();
  EXPECT_EQ(ui.Text("Input"), "6");
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(CountPickers, CountOnWhileAButtonIsHeld) {
  CountControler picker;
  picker.Init(object, hear);
  picker.ReloadDatas(999, 10);
  ui.Hold("AddButton", 0.5);
  // The starting count is reported too, followed by the single step of a press too short to
  // repeat.
  EXPECT_EQ(received, "10 11 ");
  ui.Hold("AddButton", 1.7);  // one second of 30 frames
  // The press itself leads from 11 to 12, then one second adds about 30. Two counts of tolerance
  // allow for the frames at both ends.
  EXPECT_NEAR(picker.GetItemCount(), 12 + 30, 2);
  const std::uint32_t count = picker.GetItemCount();
  ui.Step(1);
  EXPECT_EQ(picker.GetItemCount(), count);
  ui.Hold("DisButton", 3);
  EXPECT_EQ(picker.GetItemCount(), 1);

  // A button that disappears while it is held stops counting.
  picker.ReloadDatas(999);
  auto& input = engine::Module<engine::Input>();
  ui.Step(0.4);
  // This touch never ends, so hiding the picker is the only thing that can stop the counting.
  input.FeedTouch(0, engine::TouchPhase::Began, ToScreen(*ui.Find("AddButton")));
  ui.Step(0.8);
  picker.SetActive(false);
  const std::uint32_t last = picker.GetItemCount();
  EXPECT_GT(last, 2);
  ui.Step(1);
  EXPECT_EQ(picker.GetItemCount(), last);
}

TEST_F(CountPickers, FollowNewBounds) {
  CountControler picker;
  picker.Init(object, hear);
  picker.ReloadDatas(20, 15);
  // The count 15 doesn't fit the new bound and becomes 9, which is reported. Without a given
  // count, the next call starts at 1.
  picker.ReloadDatas(9, 15);
  EXPECT_EQ(ui.Text("Input"), "9");
  picker.ReloadDatas(2);
  EXPECT_FALSE(Enabled("DisButton"));
  EXPECT_EQ(received, "15 9 1 ");
  for (const std::uint32_t maxCount : {1, 0}) {  // one: no choice; 0: no limit
    picker.ReloadDatas(maxCount, 7);
    ui.Step();
    // A bound of 1 turns 7 into 1, whereas 0 leaves the 7 as it is. In both cases the player can't
    // change the number.
    EXPECT_EQ(picker.GetItemCount(), maxCount == 0 ? 7 : 1);
    EXPECT_FALSE(ui.Shown("AddButton"));
    EXPECT_FALSE(ui.Shown("DisButton"));
    EXPECT_FALSE(ui.Find("Input")->Get<engine::TouchArea>()->Enabled());
  }
}

TEST_F(CountPickers, OfSelectionsStartAtZero) {
  SelectInputControler picker;
  picker.Init(object, hear);
  // Writes the count and the directions still open: "4-+" can go both ways, "5-" only down.
  const auto state = [&] {
    return std::to_string(picker.GetItemCount()) + (Enabled("DisButton") ? "-" : "") +
           (Enabled("AddButton") ? "+" : "");
  };
  picker.ReloadDatas(5);
  EXPECT_EQ(state(), "0+");
  ui.Hold("AddButton", 2);
  EXPECT_EQ(state(), "5-");
  // Each step is reported once, and neither the starting 0 nor the time held at the bound adds
  // anything.
  EXPECT_EQ(received, "1 2 3 4 5 ");
  ui.Click("DisButton");
  EXPECT_EQ(state(), "4-+");
  // A bound of 2 pulls the count down from 4. Lifting it opens the way up again but doesn't bring
  // the 4 back.
  picker.RefreshSelectAddBtnUpper(true, 2);
  EXPECT_EQ(state(), "2-");
  picker.RefreshSelectAddBtnUpper(false);
  EXPECT_EQ(state(), "2-+");
  // Negative values end up as 0, with both buttons and the field disabled.
  picker.ReloadDatas(-3, -1);
  EXPECT_EQ(state(), "0");
  EXPECT_FALSE(ui.Find("Input")->Get<engine::TouchArea>()->Enabled());
}

}  // namespace
