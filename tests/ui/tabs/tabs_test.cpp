/*
 * Drives three kinds of tabs through simulated clicks and drags: a strip that reuses its tab
 * objects, a scrolling grid fed with entries, and a single tab with its own highlight. The tests
 * read back captions, sprites, colours and visibility, and collect the callbacks in strings to see
 * which clicks were reported. In the grid, an entry is found by its TabIndex and not by its place,
 * and cells are reused while scrolling. A check for the selected caption therefore also tells
 * whether that tab is in view.
 */
#include "engine/ui/layout.h"
#include "engine/ui/scroll/scroll_view.h"
#include "tests/rig/UiRig.h"
#include "ui/Refreshing.h"
#include "ui/tabs/CommonTabItem.h"
#include "ui/tabs/CommonTabUILogic.h"
#include "ui/tabs/TabBase.h"

#include <gtest/gtest.h>

using engine::Color;

namespace {

// ---- TabBase

struct Strip : TabBase {
  using TabBase::TabBase;
  // Hides the tabs of the last call before it fills places from 0 on, so a shorter list leaves no
  // old tabs behind. Ids above 8 get the red mark: of 4, 9 and 12, the second and third have it.
  void Show(std::initializer_list<int> ids) {
    HideIntroduceItem();
    std::size_t place = 0;
    for (int id : ids)
      if (const auto tab = GetIntroduceItem(place++, id))
        tab->RefreshDateItemInfo(id, "Tab " + std::to_string(id), id > 8);
    RepositionGrid();
  }
  int Count() const { return int(CurrentTabItemList.size()); }
};

TEST(TabStrip, ShowsItsTabsAndTellsWhichWasClicked) {
  UiRig ui;
  engine::Module<engine::Layouts>().Put("Test", "Test box fill\n  Tabs TabStrip 210x400\n");
  std::string received;
  Ref<Strip> strip;
  // The callback needs the strip that is still being made here, so it captures the reference
  // variable, which is set on return from MakeCell.
  const auto made = MakeCell<Strip>(ui.Make("Test")->Child(0), [&](int id) {
    received += std::to_string(id) + " ";
    strip->RefreshTabItemState(id);
  });
  strip = made.get();
  strip->Show({4, 9, 12});
  ui.Step(0.1);
  EXPECT_EQ(ui.Text("TabItem#3"), "Tab 12");
  EXPECT_TRUE(ui.Shown("TabItem#2/Red"));
  EXPECT_FALSE(ui.Shown("TabItem/Red") || ui.Shown("TabItem/Lock"));
  ui.Click("TabItem#2");
  // The selected tab can't be clicked again, yet its sprite must not look greyed out like other
  // disabled buttons.
  EXPECT_FALSE(ui.Find("TabItem#2")->Get<engine::Button>()->IsEnabled());
  EXPECT_EQ(ui.Find("TabItem#2")->Get<engine::Sprite>()->sprite, "tab.on");
  EXPECT_FALSE(ui.Find("TabItem#2")->Get<engine::Sprite>()->grey);
  ui.Click("TabItem#1");
  EXPECT_TRUE(ui.Find("TabItem#2")->Get<engine::Button>()->IsEnabled());
  EXPECT_EQ(received, "9 4 ");
  // First fewer tabs, then more than fit: the objects are reused.
  strip->Show({5});
  ui.Step(0.1);
  EXPECT_FALSE(ui.Shown("TabItem#2"));
  strip->Show({1, 2, 3, 4, 5, 6, 7, 8});
  ui.Step(0.1);
  EXPECT_EQ(strip->Count(), 8);
  // The eighth tab has to be dragged into view, and the list needs time to come to rest, before a
  // click can hit it.
  ui.Drag("TabItem#2", {0, 300});
  ui.Step(2);
  ui.Click("TabItem#8");
  EXPECT_EQ(received, "9 4 8 ");
  EXPECT_EQ(ui.Problems(), "");
}

// ---- CommonTabUILogic

struct CommonTabsTest : testing::Test {
  UiRig ui;
  CommonTabUILogic tabs;
  std::string received;
  Ref<engine::Node> Make(std::string_view size = "800x60") {
    engine::Module<engine::Layouts>().Put("Test", "Test box fill\n  Tabs CommonTabs " + std::string(size) + "\n");
    // The logic is bound to the Tabs node, which is the only child of the box that fills the
    // screen.
    return ui.Make("Test")->Child(0);
  }
  void Load(int count) {
    std::vector<CommonTabUILogic::Entry> entries;
    for (int i = 0; i < count; ++i) {
      auto& entry = *entries.emplace_back(std::make_shared<CommonTabData>());
      // Indices are ten times the position, so a mix-up of the two shows: TabIndex 20 is the third
      // entry, "Tab 2".
      entry.TabIndex = i * 10;
      entry.TabName = "Tab " + std::to_string(i);
      entry.IsShowRedPoint = i == 1;
    }
    // Set before LoadGrid, so that a callback during loading would be recorded too. The tests rely
    // on this to show that the first selection is silent.
    tabs.OnClickTabCallBack = [this](CommonTabUILogic::Entry entry) { received += entry->TabName + ", "; };
    tabs.LoadGrid(std::move(entries));
    ui.Step(0.1);
  }
  // The visible tabs that are shown as selected.
  std::string Chosen() {
    std::string names;
    // Stops at the first cell that isn't shown. A selected tab outside the view is thus not
    // reported.
    for (int i = 1; ui.Shown("CommonTabItem#" + std::to_string(i)); ++i)
      if (const std::string name = "CommonTabItem#" + std::to_string(i) + "/ActiveObject"; ui.Shown(name))
        names += ui.Text(name) + " ";
    return names;
  }
};

TEST_F(CommonTabsTest, KeepTheChosenOne) {
  tabs.Init(Make());
  Load(3);
  EXPECT_EQ(Chosen(), "Tab 0 ");
  ui.Click("CommonTabItem#1");  // it is selected already
  EXPECT_EQ(received, "");
  ui.Click("CommonTabItem#2");
  EXPECT_EQ(Chosen(), "Tab 1 ");
  tabs.OnClickTabByIndex(20);
  EXPECT_EQ(Chosen(), "Tab 2 ");
  // Emptying the string here lets the check below prove that the unknown index caused no callback.
  EXPECT_EQ(std::exchange(received, {}), "Tab 1, Tab 2, ");
  // No entry has index 99: the old selection is dropped and nobody is told.
  tabs.OnClickTabByIndex(99);
  EXPECT_EQ(Chosen(), "");
  EXPECT_EQ(received, "");
  // The index is set before the grid is loaded, so loading selects "Tab 1" instead of the first
  // entry.
  tabs.ResetTabIndex(10);
  Load(30);
  EXPECT_EQ(Chosen(), "Tab 1 ");
  ui.Drag("Tabs", {-700, 0});
  ui.Step(2);
  EXPECT_EQ(Chosen(), "");  // its cell shows another tab
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(CommonTabsTest, ScrollToATabThatCodeHasChosen) {
  tabs.Init(Make());
  Load(30);
  // Index 200 belongs to the entry at position 20, far outside a view 800 wide. Its caption can
  // only be found if the grid has scrolled there.
  tabs.OnClickTabByIndex(200);
  ui.Step(0.2);
  EXPECT_EQ(Chosen(), "Tab 20 ");
  tabs.ResetTabIndex(280);
  Load(30);
  ui.Step(0.2);
  EXPECT_EQ(Chosen(), "Tab 28 ");
  // Back at the start, the selected tab 28 is out of view. Loading would normally scroll to it,
  // but must not do so after a return.
  ui.Find("CommonTabScrollView")->Get<engine::ScrollView>()->ResetPosition();
  Refreshing::Ins().returned = true;  // the player has just come back from another screen
  Load(30);
  EXPECT_EQ(Chosen(), "") << "the tabs stay where they were";
}

TEST_F(CommonTabsTest, TheScreenMayRefuse) {
  tabs.Init(Make());
  Load(3);
  // Refuses the second tab only, whose index is 1 * 10.
  tabs.OnIsClickCallBack = [](CommonTabUILogic::Entry entry) { return entry->TabIndex != 10; };
  ui.Click("CommonTabItem#2");
  EXPECT_EQ(Chosen(), "Tab 0 ");
  EXPECT_EQ(received, "");
  ui.Click("CommonTabItem#3");
  EXPECT_EQ(Chosen(), "Tab 2 ");
  tabs.OnClickTabByIndex(10);  // calls by code don't ask OnIsClickCallBack
  EXPECT_EQ(received, "Tab 2, Tab 1, ");
}

TEST_F(CommonTabsTest, QuickClicksMayBeIgnored) {
  tabs.Init(Make(), false, true);
  Load(3);
  // Moves the clock on, so that the first click isn't taken for a quick one.
  ui.Step(1);
  const auto click = [&](int index, double after) {
    ui.Step(after);
    // These entries are made for the call and aren't in the loaded grid; OnClickTab works with
    // what it is given.
    auto entry = std::make_shared<CommonTabData>();
    entry->TabIndex = index;
    entry->TabName = std::to_string(index);
    tabs.OnClickTab(entry);
  };
  // The clicks come at 0, 0.3 and 0.6 seconds. The second is too close to the first and is
  // dropped. The third passes, because the wait counts from the last accepted click: measured from
  // the dropped one, it would again be only 0.3 seconds.
  click(10, 0);
  click(20, 0.3);
  click(0, 0.3);
  EXPECT_EQ(received, "10, 0, ");
}

TEST_F(CommonTabsTest, EntriesBringTheirColoursAndGrounds) {
  tabs.Init(Make());
  const Color red{1, 0, 0, 1}, green{0, 1, 0, 1};
  auto entry = std::make_shared<CommonTabData>();
  entry->TabName = "Gold";
  entry->IconName = "jintiao";
  entry->IsSetIconColor = true;
  entry->SelectColor = red;
  entry->DefaultColor = green;
  entry->DefaultBgName = "Tab_gold";
  tabs.LoadGrid({entry});
  ui.Step(0.1);
  const auto color = [&](const char* name) { return ui.Find(name)->Get<engine::Widget>()->color; };
  const auto ground = [&] { return ui.Find("TabItemBg")->Get<engine::Sprite>()->sprite; };
  EXPECT_EQ(color("TabIcon"), red);
  EXPECT_EQ(color("Name"), Color());  // captions only change their colour if the screen wants it
  // The entry names a ground for the unselected state only, so the selected one keeps the usual
  // sprite.
  EXPECT_EQ(ground(), "tab.on");
  // Index 5 matches nothing, which leaves the single entry unselected and brings out its default
  // colour and ground.
  tabs.OnClickTabByIndex(5);
  EXPECT_EQ(color("TabIcon"), green);
  EXPECT_EQ(ground(), "Tab_gold");
  // With true as the second argument, the caption follows the colours of the entry as well as the
  // icon.
  tabs.Init(Make(), true);
  tabs.LoadGrid({entry});
  tabs.OnClickTabByIndex(0);
  EXPECT_EQ(color("Name"), red);
}

// ---- CommonTabItem: the tabs of the shop and of tasks

TEST(CommonTabItem, ShowsThatItIsSelected) {
  UiRig ui;
  engine::Module<engine::Layouts>().Put("ShopTab", R"(ShopTab box 200x60 touch
  BG         sprite look=btn_danxuan2
  Highlight  sprite look=btn_danxuan1
  Label      label 150x30 at=30,5 center
  RedPoint   reddot hidden
)");
  std::uint32_t clicked = 0;
  const auto tab = MakeCell<CommonTabItem>(ui.Make("ShopTab"), [&](std::uint32_t id) { clicked = id; });
  tab->ReloadDatas(2003u);
  // The name is a text key, which is shown translated as "OK".
  tab->SetTabName("ID_OK");
  tab->OnSelected(false);
  EXPECT_FALSE(ui.Shown("Highlight"));
  // A click selects the tab by itself and passes on the id that ReloadDatas stored.
  ui.Click("ShopTab");
  EXPECT_EQ(clicked, 2003u);
  EXPECT_TRUE(ui.Shown("Highlight"));
  EXPECT_EQ(ui.Text("Label"), "OK");
  const auto highlight = ui.Find("Highlight")->Get<engine::Sprite>();
  tab->SetTabBG(true);
  EXPECT_EQ(highlight->sprite, "btn_danxuan4");
  // The look moves the label from x = 30 to -4 and leaves its height at 5.
  EXPECT_EQ(ui.Find("Label")->LocalPosition(), (engine::Vec3{-4, 5, 0}));
  // An odd width serves as a marker: it survives a call that changes nothing and is lost as soon
  // as another look is applied.
  highlight->size = {300, 60};
  tab->SetTabBG(true);
  EXPECT_EQ(highlight->size.x, 300);  // it has that look already
  tab->SetTabBG(false);
  EXPECT_EQ(highlight->sprite, "btn_danxuan2");
  EXPECT_NE(highlight->size.x, 300);
  tab->SetRedPoint(true);
  EXPECT_TRUE(tab->GetShowRedPoint() && ui.Shown("RedPoint"));
}

}  // namespace
