/*
 * Checks scroll views and the lists in them that show many entries with few cells. The fixture
 * makes a layout, fills each cell with the index of its entry and reads the visible texts back
 * from the places of the cells on the screen. Touches are fed as raw input and take effect with
 * the next step. The first tests cover reuse, counts and directions of the list, and the later
 * ones dragging, springing, clicks and nested views.
 */
#include "engine/ui/scroll/scroll_list.h"

#include "engine/input.h"
#include "engine/render/screen.h"
#include "engine/ui/arrange.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll/scroll_view.h"
#include "tests/rig/WidgetRig.h"

#include <gtest/gtest.h>

#include <set>

using namespace engine;

namespace {

struct ScrollTest : testing::Test {
  WidgetRig rig;
  Ref<ScrollList> list;
  Ref<ScrollView> view;
  int fills = 0;
  std::set<int> cells;

  void Make(std::string_view layout) {
    Module<Layouts>().Put("Test", layout);
    rig.Make("Test");
    // The layout has to contain a list, even for tests about another view, since the next lines
    // use it.
    list = rig.canvas->GetBelow<ScrollList>();
    view = list->View();
    list->onFill = [this](Node& cell, int number, int index) {
      // The index names the entry, while the number names the cell that shows it. A cell gets many
      // indices in turn, so the set of numbers tells how many cells were in use.
      cell.GetBelow<Label>(Include::All)->SetText(std::to_string(index));
      cells.insert(number);
      ++fills;
    };
  }
  void MakeRows(std::string_view words = "") {
    // A row and its gap take 100 units, so the view shows five rows at a time.
    Make("Test box fill\n  View scroll 300x500\n    List list gap=10 " + std::string(words) +
         "\n      Row cell x90\n        Name label\n");
  }
  // The visible entries from top to bottom, with a gap for each missing line.
  std::string Seen() {
    std::string seen;
    const Vec2 window = ToScreen(view->Node());
    for (float y = 245; y > -250; y -= 5) {
      // Probes a column left of the centre every 5 units. A row is hit many times and is added
      // only once; the blanks around the text keep "1" from matching the end of "11".
      const Ref<Node> cell = CellAt(window + Vec2{-100, y});
      const std::string text = cell ? cell->GetBelow<Label>()->Text() : "";
      if (!text.empty() && !(" " + seen).ends_with(" " + text + " ")) seen += text + " ";
    }
    return seen;
  }
  Ref<Node> CellAt(Vec2 pixel) {
    for (int i = 0; i < list->CellCount(); ++i) {
      const Ref<Node> cell = list->Cell(i);
      const Vec2 at = FromScreen(*cell, pixel), half = cell->Get<Widget>()->size * 0.5f;
      // Cells are kept for reuse, so inactive ones have to be left out.
      if (cell->Active() && std::abs(at.x) <= half.x && std::abs(at.y) <= half.y) return cell;
    }
    return {};
  }
  void Fling(float way) {
    auto& input = Module<Input>();
    const Vec2 from = ToScreen(view->Node());
    // Three equal moves within a few hundredths of a second leave the view with some speed at the
    // release. A positive way moves the finger up, towards later entries.
    input.FeedTouch(0, TouchPhase::Began, from);
    rig.Step(0.01);
    for (int i = 1; i <= 3; ++i) {
      input.FeedTouch(0, TouchPhase::Moved, from + Vec2{0, way * float(i) / 3});
      rig.Step(0.01);
    }
    input.FeedTouch(0, TouchPhase::Ended, from + Vec2{0, way});
    rig.Step(0.01);
  }
};

TEST_F(ScrollTest, ALineHoldsAsManyCellsAsTheViewIsWide) {
  Make(
      "Test box fill\n  View scroll 300x500\n    List list gap=10 cols=fit\n      Item cell 90x90\n        Name "
      "label\n");
  list->SetCount(10);
  rig.Step(0.01);
  // Three cells need 3 * 90 + 2 * 10 = 290 of the 300 units. At a width of 500, five need 490.
  EXPECT_EQ(list->perLine, 3);
  Arrange(view->Node(), {500, 500});
  rig.Step(0.01);
  EXPECT_EQ(list->perLine, 5);
  EXPECT_FLOAT_EQ(list->Cell(4)->LocalPosition().y, list->Cell(0)->LocalPosition().y);
  EXPECT_LT(list->Cell(5)->LocalPosition().y, list->Cell(0)->LocalPosition().y);
}

TEST_F(ScrollTest, TenThousandRowsNeedFewCells) {
  MakeRows();
  list->SetCount(10'000);
  // Five rows fill the view, and two more cells are enough to cover rows that are partly in sight
  // while it moves.
  EXPECT_EQ(list->CellCount(), 7);
  EXPECT_EQ(Seen(), "0 1 2 3 4 ");
  EXPECT_EQ(fills, 7);
  rig.Step(0.1);
  EXPECT_EQ(fills, 7);  // nothing was refilled

  std::string seen;
  for (int i = 0; i < 40; ++i) {
    Fling(240);
    for (int frame = 0; frame < 8; ++frame) {
      rig.Step(0.01);
      const std::string now = Seen();
      const int first = std::stoi(now);
      std::string whole;
      // Five entries in a row have to follow the first visible one. A sixth may be partly in
      // sight, so only the beginning is compared.
      for (int row = 0; row < 5; ++row) whole += std::to_string(first + row) + " ";
      EXPECT_EQ(now.substr(0, whole.size()), whole);  // no gaps at any time
    }
  }
  EXPECT_GT(std::stoi(Seen()), 200);
  view->SetOffset({0, 1e9f});
  rig.Step(0.01);
  EXPECT_EQ(Seen(), "9995 9996 9997 9998 9999 ");
  Fling(200);
  rig.Step(3);
  EXPECT_EQ(Seen(), "9995 9996 9997 9998 9999 ");  // springs back
  EXPECT_TRUE(view->ShowsEnd());
  view->SetOffset({});
  Fling(-200);
  rig.Step(3);
  EXPECT_EQ(Seen(), "0 1 2 3 4 ");
  // The same seven cells have served all entries that were shown.
  EXPECT_EQ(cells.size(), 7u);
  EXPECT_EQ(list->CellCount(), 7);
}

TEST_F(ScrollTest, AnEmptiedListHasNothingToScroll) {
  Make(
      "Test col 300x500\n  View scroll fill stretch\n    List list\n      Row cell x90\n        Name label\n"
      "  Below label x30 hidden\n");
  list->SetCount(5);
  rig.Step(0.1);
  view->Node().Parent()->Child(1)->SetActive(true);  // the view is arranged again while the list becomes empty
  list->SetCount(0);
  rig.Step(0.1);
  EXPECT_EQ(view->LargestOffset().y, 0);
}

TEST_F(ScrollTest, AViewIsAsHighAsItsEntries) {
  Make(
      "Test box fill\n  Window col 300x\n    View scroll stretch highest=500\n      List list\n        Row cell x90\n"
      "          Name label\n");
  for (const int count : {4, 2, 3}) {
    list->SetCount(count);
    rig.Step(0.1);
    // Rows have no gap here, so four need 360 units, which is below the limit of 500. The counts
    // go down and up again to see the height follow both ways.
    EXPECT_EQ(view->View()->size.y, 90 * float(count));
  }
}

TEST_F(ScrollTest, EntriesComeAndGoWhileItIsScrolled) {
  MakeRows();
  list->SetCount(3);
  EXPECT_EQ(list->CellCount(), 3);
  EXPECT_EQ(list->Cell(2)->name, "TempItem_2");
  list->SetCount(20);
  EXPECT_EQ(list->CellCount(), 7);
  // The second argument is an entry to bring into sight. The last rows can't go up to the top of
  // the view, so 18 shows the final five.
  list->SetCount(20, 18);  // near the end
  EXPECT_EQ(Seen(), "15 16 17 18 19 ");
  // The old offset lies beyond the shorter list, so the view goes back to its new end.
  list->SetCount(17);
  EXPECT_EQ(Seen(), "12 13 14 15 16 ");
  list->SetCount(17, 4);
  EXPECT_EQ(Seen(), "4 5 6 7 8 ");
  EXPECT_EQ(list->IndexOf(0), 4);
  fills = 0;
  list->SetCount(30, ScrollList::kNothing, ScrollList::Fill::Changed);
  EXPECT_EQ(fills, 0);  // only entries below the visible ones changed
  list->SetCount(2);
  EXPECT_EQ(Seen(), "0 1 ");
  list->SetCount(0);
  EXPECT_EQ(Seen(), "");
}

constexpr float kScrollBar = 8;  // takes room beside the cells

TEST_F(ScrollTest, CellsStandInLinesInEachDirection) {
  struct {
    const char* words;
    bool sideways, backwards;
    Vec2 step;  // from entry 0 to entry 3
  } const cases[] = {{"cols=2", false, false, {150, -100}},
                     {"cols=2", false, true, {150, 100}},
                     {"cols=2", true, false, {150, -100}},
                     {"", true, true, {-450, 0}}};
  // With two cells a line, entry 3 is the second cell of the second line: 140 + 10 = 150 in x and
  // 90 + 10 = 100 in y. In a single line it is three steps away, 3 * 150 = 450.
  for (const auto& one : cases) {
    Make("Test box fill\n  View scroll 300x500\n    List list gap=10 " + std::string(one.words) +
         "\n      Row cell 140x90\n        Name label\n");
    list->sideways = one.sideways;
    list->backwards = view->fromEnd = one.backwards;
    view->movement = one.sideways ? Scrolling::Horizontal : Scrolling::Vertical;
    list->SetCount(50, 0);
    const Vec3 first = list->Cell(0)->LocalPosition(), third = list->Cell(3)->LocalPosition();
    EXPECT_EQ(third.x - first.x, one.step.x);
    EXPECT_EQ(third.y - first.y, one.step.y);
    EXPECT_TRUE(view->View()->Area().width >= 300);
    // In a corner the centre of the first cell is at 150 - 70 = 80 and 250 - 45 = 205. Sideways,
    // the lines are centred in the height: two cells with a gap put the first at 50, and a single
    // one at 0.
    const Vec2 corner = ToScreen(*list->Cell(0)) - ToScreen(view->Node());
    EXPECT_NEAR(std::abs(corner.x), 80, kScrollBar / 2) << one.words;  // the first cell is in a corner of the view
    EXPECT_EQ(std::abs(corner.y), one.sideways && !one.backwards ? 50
                                  : one.sideways                 ? 0
                                                                 : 205)
        << one.words << one.sideways << one.backwards;
    view->SetOffset({1e6f, 1e6f});
    rig.Step(0.01);
    std::set<int> shown;
    for (int i = 0; i < list->CellCount(); ++i) shown.insert(list->IndexOf(i));
    EXPECT_TRUE(shown.contains(49));
    // This destroys the canvas too, so the rig needs a new one for the next case.
    DestroyNow(Ref<Node>(&view->Node().Root()));
    rig.canvas = Node::New("Camera");
    rig.canvas->Add<Canvas>();
  }
}

TEST_F(ScrollTest, AnEntryCanBeRemovedByItsOwnCell) {
  MakeRows();
  int count = 9;
  list->onFill = [&](Node& cell, int, int index) {
    cell.GetBelow<Label>(Include::All)->SetText(std::to_string(index));
    if (index == 8) list->SetCount(count = 6);  // filling a cell can shorten the list
  };
  list->SetCount(count, 8);
  // Six rows take 590 units. At the end, the offset is 90, which just hides entry 0.
  EXPECT_EQ(Seen(), "1 2 3 4 5 ");
}

TEST_F(ScrollTest, AWindowThatGrowsGetsMoreCells) {
  Make("Test box fill\n  View scroll fill\n    List list\n      Row cell x100\n        Name label\n");
  list->SetCount(50, 49);
  EXPECT_EQ(list->CellCount(), 9);
  Module<Screen>() = {600, 900};  // a narrow screen is higher in units
  rig.Step(0.1);
  EXPECT_EQ(list->CellCount(), 17);
  EXPECT_EQ(list->Cell(0)->Get<Widget>()->size.x, rig.canvas->Get<Canvas>()->Size().x - kScrollBar);
  EXPECT_TRUE(view->ShowsEnd());
  std::set<int> shown;
  for (int i = 0; i < list->CellCount(); ++i) shown.insert(list->IndexOf(i));
  // The 17 cells hold the last entries, 50 - 17 = 33 to 49, each of them once.
  EXPECT_EQ(*shown.begin(), 33);
  EXPECT_EQ(shown.size(), 17u);
}

TEST_F(ScrollTest, TheNewestEntryStaysVisible) {
  Make(
      "Test col 300x500\n  View scroll fill follows\n    List list\n      Row cell x100\n        Name label\n"
      "  Bar box x100 hidden\n");
  const Ref<Node> row = FindBelow(*rig.canvas, "Bar");
  // Shows or hides the bar, which makes the view 400 or 500 high.
  const auto take = [&](bool room) {
    row->SetActive(room);
    ArrangeSoon(*row->Parent());
    rig.Step(0.1);
  };
  list->SetCount(5, 4);
  rig.Step(0.1);
  take(true);
  // Five rows take 500 and the view has 400 left, so the end is at 100. In the same way nine rows
  // end at 900 - 400 = 500, or at 400 without the bar.
  EXPECT_EQ(view->Offset().y, 100) << "keeps showing the newest entry, although not all of them fit any more";
  list->SetCount(9);
  rig.Step(0.1);
  EXPECT_EQ(view->Offset().y, 500);
  take(false);
  rig.Step(1);
  EXPECT_EQ(view->Offset().y, 400);
  list->SetCount(20, 19);
  take(true);
  EXPECT_EQ(view->Offset().y, 1600) << "scrolled in a single frame";
  take(false);
  list->SetCount(9, 8);
  rig.Step(0.1);
  // This is before the end at 400, so the view no longer follows new entries.
  view->SetOffset({0, 200});
  rig.Step(0.1);
  take(true);
  list->SetCount(10);
  rig.Step(0.1);
  EXPECT_EQ(view->Offset().y, 200) << "no scrolling while the player reads older lines";
}

// ---- the view itself

TEST_F(ScrollTest, FingersWheelAndCodeMoveTheView) {
  MakeRows();
  list->SetCount(100);
  std::string received;
  view->onDragStarted = [&] { received += "start "; };
  view->onDragFinished = [&] { received += "end "; };
  view->onStoppedMoving = [&] { received += "stop "; };
  rig.Drag("View", {0, 200});
  // The tolerance leaves room for the way before a drag begins and for the speed after it.
  EXPECT_NEAR(view->Offset().y, 200, 60);
  EXPECT_TRUE(view->Moving());
  rig.Click("View");  // stops the view, without clicking a cell
  EXPECT_FALSE(view->Moving());
  EXPECT_EQ(std::exchange(received, {}), "start end stop ");

  view->SetOffset({});
  Module<Input>().FeedMouse(ToScreen(view->Node()));
  Module<Input>().FeedWheel(-2);
  rig.Step(1);
  // Two notches of the wheel move the view by 220, and a negative value leads to later entries.
  EXPECT_NEAR(view->Offset().y, 220, 1);

  std::string ends;
  view->SpringTo({0, 500}, 8, [&](bool arrived) { ends += arrived ? "there " : "caught "; });
  rig.Step(2);
  EXPECT_EQ(view->Offset().y, 500);
  // The weak spring is still on its way after a tenth of a second, so the click catches it and the
  // callback gets false.
  view->SpringTo({0, 5000}, 1, [&](bool arrived) { ends += arrived ? "there " : "caught "; });
  rig.Step(0.1);
  rig.Click("View");
  EXPECT_EQ(ends, "there caught ");
  view->SetEnabled(false);
  const float before = view->Offset().y;
  rig.Drag("View", {0, 200});
  EXPECT_EQ(view->Offset().y, before);
}

struct Clicks : Component, TouchHandler {
  static constexpr std::string_view kName = "Clicks";
  int count = 0;
  void OnClick(const Pointer&) override { ++count; }
};

TEST_F(ScrollTest, AFingerThatSlipsStillClicksIfThereIsNothingToScroll) {
  Make("Test box fill\n  View scroll 300x500\n    List list\n      Row cell x100 touch\n        Name label\n");
  // Five rows of 100 fit the view exactly, so a slip of 20 units still counts as a click. With six
  // rows the same movement scrolls and the click is lost.
  for (const int entries : {5, 6}) {
    list->SetCount(entries);
    rig.Step(0.1);
    Clicks& clicks = *list->Cell(2)->Add<Clicks>();
    rig.Drag("TempItem_2", {0, 20});
    EXPECT_EQ(clicks.count, entries == 5);
  }
}

TEST_F(ScrollTest, FingersBesideAFewEntriesReachWhatIsBehind) {
  Make(
      "Test box fill\n  Behind box fill touch\n  View scroll 300x500\n    List list\n      Row cell x100\n        Name "
      "label\n");
  // Four rows reach from 250 down to -150, so this point lies below them. With six it is on a row.
  const Vec2 below = ToScreen(view->Node(), {0, -200});
  for (const int entries : {4, 6, 4}) {
    list->SetCount(entries);
    rig.Step(0.1);
    EXPECT_EQ(TouchAt(below)->Node().name, entries == 4 ? "Behind" : "View");
  }
  // With this callback the view takes touches even where its few entries leave room.
  view->onDragFinished = [] {};  // loads more entries
  rig.Step(0.1);
  EXPECT_EQ(TouchAt(below)->Node().name, "View");
}

TEST_F(ScrollTest, WhatComesIntoSightHasAWholeNeighbourBeforeIt) {
  Make(R"(Test box fill
  View         scroll 350x100 sideways
    Row        row gap=10
      Item{1..9} box 90x100
  Other        scroll 300x500
    List       list
      Line     cell x100
        Name   label
)");
  // The layout has a second view with a list, since Make needs one. The row is 890 wide and the
  // view 350, so the largest offset is 540.
  const Ref<ScrollView> row = rig.Find("View")->Get<ScrollView>();
  const auto show = [&](const char* name) {
    const Ref<Node> item = engine::FindBelow(row->Node(), name);
    row->SetOffset(row->OffsetToShow(*item));
    return row->Offset().x;
  };
  EXPECT_EQ(show("Item3"), 0) << "in sight already";
  // Item6 begins at 500, and the item before it at 400. Item7 then ends at 690, in sight up to
  // 750, so the view stays. Item9 would ask for 700 and gets the largest offset.
  EXPECT_EQ(show("Item6"), 400);
  EXPECT_EQ(show("Item7"), 400);
  EXPECT_EQ(show("Item9"), 540) << "the end";
  EXPECT_EQ(show("Item2"), 0);
}

TEST_F(ScrollTest, AListFollowsOneFingerAtATime) {
  MakeRows();
  list->SetCount(100);
  rig.Step(0.1);
  // Both fingers start near the lower edge to have room for their way up.
  Vec2 fingers[2] = {ToScreen(view->Node()) - Vec2{0, 200}, ToScreen(view->Node()) - Vec2{60, 200}};
  const auto feed = [&](int finger, TouchPhase phase, float up = 0) {
    fingers[finger].y += up;
    Module<Input>().FeedTouch(finger, phase, fingers[finger]);
    rig.Step(0.01);
    return int(view->Offset().y + 0.5f);
  };
  for (const int finger : {0, 1}) feed(finger, TouchPhase::Began);
  const int first = feed(0, TouchPhase::Moved, 50);
  EXPECT_GT(first, 0);
  // The second finger is down but has no effect while the first one leads. It takes over once that
  // one is lifted.
  EXPECT_EQ(feed(1, TouchPhase::Moved, 50), first);
  EXPECT_EQ(feed(0, TouchPhase::Moved, 30), first + 30);
  feed(0, TouchPhase::Ended);
  EXPECT_GT(feed(1, TouchPhase::Moved, 40), first + 50) << "the other one goes on";
  feed(1, TouchPhase::Ended);
}

TEST_F(ScrollTest, AStripInAListScrollsByItself) {
  Make(R"(Test box fill
  View       scroll 300x500
    Body     col gap=10
      Strip  scroll x100
        Grid grid cell=100x100
          Item{1..9} box
      List   list
        Row  cell x90
          Name label
)");
  list->SetCount(30);
  const Ref<ScrollView> strip = rig.Find("Strip")->Get<ScrollView>();
  // A drag along the strip's direction moves only the strip, while one across it goes on to the
  // view around it, even though it begins on the strip.
  rig.Drag("Item2", {-100, 0});
  rig.Step(2);
  EXPECT_GT(strip->Offset().x, 60);
  EXPECT_EQ(view->Offset().y, 0);
  const float x = strip->Offset().x;
  rig.Drag("Strip", {0, 60});
  rig.Step(2);
  EXPECT_EQ(strip->Offset().x, x);
  EXPECT_GT(view->Offset().y, 30);
  view->SetOffset({0, 1e6f});
  rig.Step(0.1);
  // Rows of 90 without a gap leave a part of a sixth one in sight: 500 / 90 is about 5.6.
  EXPECT_EQ(Seen(), "24 25 26 27 28 29 ");
}

}  // namespace
