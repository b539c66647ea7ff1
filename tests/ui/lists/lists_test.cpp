/*
 * Tests three scrolling lists that show many entries with a few cells. Their callbacks append the
 * index of each filled entry to one string, and Filled returns that string and empties it, so an
 * expectation covers just the fills since the previous one. This shows not only what is displayed
 * but also that nothing is filled needlessly. Layouts are written in the tests, with sizes that
 * make the number of cells easy to work out.
 */
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll/scroll_view.h"
#include "tests/rig/WidgetRig.h"
#include "ui/controls/UIEventListener.h"
#include "ui/lists/CanvasWarpContent.h"
#include "ui/lists/UIWrapContentEx.h"
#include "ui/lists/WrapContentEx.h"
#include "widgets/Widgets.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct Item : IUIWrapItem {
  explicit Item(Ref<Node> object) : object(std::move(object)) {}
  Ref<Node> GetItemObj() const override { return object; }
  Ref<Node> object;
  // -1 means that the item was never filled, since entries count from 0.
  int shown = -1;
};

struct ListsTest : testing::Test {
  WidgetRig rig;
  std::string filled;
  ListsTest() { RegisterWidgets(); }
  void Make(std::string_view text) {
    Module<Layouts>().Put("Test", text);
    rig.Make("Test");
    rig.Step(0.1);
  }
  std::string Filled() { return std::exchange(filled, {}); }
};

struct WrapTest : ListsTest {
  Ref<UIWrapContentEx> wrap;
  Ref<Node> row;
  int wrapped = 0;
  WrapTest() {
    // A row of 90 and a gap of 10 make a step of 100, so five rows fit into the 500 of the view.
    // The tests expect seven cells, two more than fit.
    Make("Test box fill\n  View scroll 300x500\n    List list gap=10\n      Row cell x90\n");
    wrap = rig.canvas->GetBelow<UIWrapContentEx>();
    row = FindBelow(wrap->Node(), "Row");
  }
  void Reload(int count, const WrapReload& options = {}) {
    wrap->ReloadDatas(
        row, count, EWrapDirection::TopToB,
        [this](Ref<Node>, IUIWrapItem& item, int, int index) {
          // The cast holds because the other callback below makes nothing but Items. That one uses
          // the comma operator to count the item before it returns it.
          static_cast<Item&>(item).shown = index;
          filled += std::to_string(index) + " ";
        },
        [this](Ref<Node> object) { return ++wrapped, std::make_shared<Item>(object); }, options);
  }
};

TEST_F(WrapTest, ScreensFillTheirOwnCells) {
  std::string finished;
  wrap->OnReloadDatasFinished = [&] { finished += std::to_string(wrap->ItemCounnt()) + " "; };
  Reload(3);
  EXPECT_EQ(Filled(), "0 1 2 ");
  // The row of the layout is only the template and is hidden once the list has its cells.
  EXPECT_FALSE(row->ActiveSelf());
  Reload(20);
  EXPECT_EQ(Filled(), "0 1 2 3 4 5 6 ");
  // Seven and not ten: the three cells of the first reload are used again, and only four are
  // added.
  EXPECT_EQ(wrapped, 7);
  // The callback sees the number of cells, 7, and not the number of entries, 20.
  EXPECT_EQ(finished, "3 7 ");
  EXPECT_EQ(wrap->itemSize(), 100);
  const auto items = wrap->GetItemList<Item>();
  ASSERT_EQ(items.size(), 7u);
  EXPECT_EQ(items[4]->shown, 4);
  EXPECT_EQ(items[4]->object->name, "TempItem_4");
  // With no entries left, the cells are hidden but nothing is filled.
  wrap->RefreshChildPositions(0, true, 0);
  EXPECT_EQ(Filled(), "");
  EXPECT_FALSE(items[0]->object->ActiveSelf());
  Reload(2, {.isForceRefresh = true});
  // A forced refresh wraps its two cells anew instead of reusing them: 7 + 2.
  EXPECT_EQ(wrapped, 9);
}

TEST_F(WrapTest, AReloadMayKeepItsPlace) {
  Reload(100, {.startIndex = 50});
  EXPECT_EQ(rig.Find("Row#2"), wrap->Cell(1));  // for tests, cells keep their template's name
  EXPECT_EQ(Filled(), "50 51 52 53 54 55 56 ");
  EXPECT_EQ(wrap->GetItemList<Item>()[0]->shown, 50);
  const float place = wrap->scroll()->Offset().y;
  int number = 0, index = 0;
  wrap->GetRealAndWrapIndex(number, index, 100);
  // The first cell, number 0, shows entry 50, since the reload started there.
  EXPECT_EQ(std::pair(number, index), std::pair(0, 50));
  wrap->RefreshChildPositions(98, false);
  EXPECT_EQ(Filled(), "50 51 52 53 54 55 56 ");
  // Changes only the range that can be scrolled; the cells aren't filled again.
  wrap->SetSlideArea(99, EWrapDirection::TopToB);
  EXPECT_EQ(Filled(), "");
  // Keeping the place takes both options. Without the second one, as in the next reload, the list
  // goes back to its start although no reset was asked for.
  Reload(99, {.isResetPosition = false, .isAllowRefrshSv = true});
  EXPECT_EQ(wrap->scroll()->Offset().y, place);
  Reload(99, {.isResetPosition = false});
  EXPECT_EQ(wrap->scroll()->Offset().y, 0);
}

TEST_F(WrapTest, ACellIsClickedWhenTheListRests) {
  Reload(100);
  std::string clicked;
  for (const auto& item : wrap->GetItemList<Item>())
    UIEventListener::Get(item->object)->onClick = [&](Ref<Node> cell) { clicked += cell->name; };
  UIEventListener::SetCanTriggerEvent(true);
  rig.Drag("View", {0, 150});
  EXPECT_EQ(clicked, "");
  rig.Click("Row#3");
  // Compared with the name of the node itself, because Find goes by the template's name while the
  // object is called something like "TempItem_2".
  EXPECT_EQ(clicked, rig.Find("Row#3")->name);
}

TEST_F(ListsTest, AGridTakesTheCellsOfItsScreen) {
  Make(R"(Test box fill
  View        scroll 350x200
    Grid      WrapContentEx gap=10 cols=3
      Cell{1..15} box 100x90
      Spare   box 100x90 hidden
)");
  const Ref<WrapContentEx> grid = rig.canvas->GetBelow<WrapContentEx>();
  FindBelow(grid->Node(), "Cell1")->SetActive(true);
  grid->onInitializeItem = [&](Ref<Node> cell, int, int index) {
    filled += std::to_string(index) + " ";
    // Twenty entries in rows of three leave one place over: index 20 is still passed in, and the
    // callback has to hide that cell.
    cell->SetActive(index < 20);
  };
  // Rows count downwards from 0, and twenty entries in three columns need seven of them, so the
  // last row is -6.
  grid->minIndex = -6;  // 20 entries
  grid->SortBasedOnScrollMovement();
  // The hidden Spare isn't counted as a cell.
  EXPECT_EQ(grid->CellCount(), 15);
  EXPECT_EQ(Filled(), "0 1 2 3 4 5 6 7 8 9 10 11 12 13 14 ");
  grid->IsInit = false;
  // Far more than the list is long, so it stops at its end. While IsInit is false nothing is
  // filled; the step after it is set again catches up, and only the six cells that changed places
  // are filled.
  grid->View()->SetOffset({0, 1e6f});
  rig.Step(0.1);
  EXPECT_EQ(Filled(), "");
  grid->IsInit = true;
  rig.Step(0.1);
  EXPECT_EQ(Filled(), "15 16 17 18 19 20 ");
}

TEST_F(ListsTest, ABattlesListReusesItsItems) {
  Make("Test box fill\n  Scroll scroll 200x450\n    Viewport CanvasWarpContent\n      Item cell x200\n");
  const Ref<CanvasWarpContent> list = rig.canvas->GetBelow<CanvasWarpContent>();
  list->onInitializeItem = [&](Ref<Node>, int index) { filled += std::to_string(index) + " "; };
  list->Init(0);
  EXPECT_EQ(Filled(), "");
  list->Init(20);
  EXPECT_EQ(Filled(), "0 1 2 3 4 ");
  // Two cells of 200 have left the view at 450, so just these two are moved to the end and filled
  // with 5 and 6.
  list->View()->SetOffset({0, 450});
  rig.Step(0.1);
  EXPECT_EQ(Filled(), "5 6 ");
  list->ResetPosition();
  // Fills the five cells again where they are, and doesn't scroll back to the start; a new Init
  // does that, as seen below.
  EXPECT_EQ(Filled(), "2 3 4 5 6 ");
  list->View()->SetOffset({0, 1e6f});  // exactly at the end
  rig.Step(0.1);
  EXPECT_EQ(Filled(), "15 16 17 18 19 ");
  list->Init(20);
  EXPECT_EQ(list->CellCount(), 5);
  EXPECT_EQ(Filled(), "0 1 2 3 4 ");
}

}  // namespace
