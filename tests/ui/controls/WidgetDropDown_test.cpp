/*
 * Checks WidgetDropDown from outside: Init ties it to the DropDown layout, SetData gives the
 * entries and ShowUI opens the list. Rows are found by names that end in their index, such as
 * FreedomRoom_2.
 */
#include "ui/controls/WidgetDropDown.h"

#include "engine/ui/label.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

namespace {

std::vector<DropDownData> Entries(int count) {
  std::vector<DropDownData> entries;
  // Entry i has the value i * 10. Entry 2 alone has a false flag and is drawn with the lock.
  for (int i = 0; i < count; ++i) entries.push_back({"Page " + std::to_string(i), i * 10, i != 2});
  return entries;
}

TEST(DropDowns, ASelectedEntryIsReportedAndClosesTheList) {
  UiRig ui;
  WidgetDropDown list;
  std::string chosen;
  list.Init(nullptr, ui.Make("DropDown"));
  list.RegeditDropDownSelectHandler(
      [&](const std::string& text, int value) { chosen = text + "=" + std::to_string(value); });
  list.SetData(Entries(8));
  EXPECT_FALSE(ui.Shown("FreedomRoom_0"));
  list.ShowUI({});
  ui.Step(0.1);
  EXPECT_FALSE(ui.Shown("DowItem"));
  ui.Click("FreedomRoom_2");  // grey, but it can be selected
  EXPECT_EQ(chosen, "Page 2=20");
  EXPECT_FALSE(ui.Shown("FreedomRoom_2"));

  // A shorter list must hide the surplus rows of the longer one. The longer data set after it has
  // to appear in the open list without another ShowUI.
  list.SetData(Entries(5));
  list.ShowUI({});
  ui.Step(0.1);
  EXPECT_FALSE(ui.Shown("FreedomRoom_5"));
  EXPECT_EQ(ui.Find("FreedomRoom_2/RadioBtn")->Get<engine::Sprite>()->sprite, "item.lock");
  EXPECT_EQ(ui.Find("FreedomRoom_3/RadioBtn")->Get<engine::Sprite>()->sprite, "btn_gouxuan5");
  list.SetData(Entries(8));
  ui.Step(0.1);
  EXPECT_EQ(ui.Text("FreedomRoom_7"), "Page 7");
  EXPECT_EQ(ui.Problems(), "");
}

TEST(DropDowns, ALongListScrollsInsteadOfLeavingTheScreen) {
  UiRig ui;
  WidgetDropDown list;
  list.Init(nullptr, ui.Make("DropDown"));
  const auto height = [&](int entries) {
    list.SetData(Entries(entries));
    list.ShowUI({});
    ui.Step(0.3);
    return ui.Find("DownListView")->Get<engine::Widget>()->size.y;
  };
  // A row takes 52 with its gap of 4, and the last gap is left out: 3 rows give 152. Thirty rows
  // would need 1556, but the height stops at 412, which is eight rows.
  EXPECT_FLOAT_EQ(height(3), 3 * 52 - 4);
  EXPECT_FLOAT_EQ(height(30), 412);
  EXPECT_FLOAT_EQ(height(5), 5 * 52 - 4);
}

}  // namespace
