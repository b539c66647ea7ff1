/*
 * Checks the layout language from text to placed widgets. A test puts a text into the layouts,
 * makes a tree of nodes from it below a canvas of 1500 x 750 units, and compares boxes, label
 * texts or the list of reported problems. Boxes are right as soon as the tree is made; later
 * changes to texts, visibility or the screen are followed by an engine step, or by a direct call
 * that arranges the widgets again. Coordinates have their origin in the parent's centre, with y
 * pointing up.
 */
#include "engine/ui/layout.h"

#include "base/Files.h"
#include "engine/engine.h"
#include "engine/platform.h"
#include "engine/render/screen.h"
#include "engine/ui/label.h"
#include "engine/ui/problems.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct LayoutTest : testing::Test {
  Engine engine;
  Ref<Node> canvas = Node::New("Camera");

  LayoutTest() {
    // The root of a layout with "fill" gets this size, one unit for each pixel, which makes its
    // edges -750 to 750 and -375 to 375.
    Module<Screen>() = {1500, 750};
    canvas->Add<Canvas>();
  }

  Ref<Node> Make(std::string_view text) {
    auto& layouts = Module<Layouts>();
    layouts.Put("Test", text);
    return layouts.Make("Test", canvas);
  }
  // Left, bottom, width and height, relative to the parent's centre.
  static std::string BoxOf(const Ref<Node>& root, std::string_view name) {
    const Ref<Node> node = FindInTree(*root, name);
    if (!node) return "missing";
    // The area is relative to the node's own position, so both are added to get a box in the
    // parent's space.
    const Rect area = node->Get<Widget>()->Area();
    const Vec3 at = node->LocalPosition();
    return Format("{0} {1} {2} {3}", at.x + area.x, at.y + area.y, area.width, area.height);
  }
  std::string Problems() const { return Module<UiProblems>().Text(); }
};

TEST_F(LayoutTest, RowsAndColumnsShareTheirRoom) {
  const Ref<Node> root = Make(R"(Test col fill pad=50,25 gap=10
  Top        row x60 gap=20
    Title    label fill
    Close    sprite 40x40
  Body       row fill
    Left     box fill
    Right    box fill=3
  Bottom     row x50 align=right gap=10
    A        button 100x
    B        button 200x30
)");
  EXPECT_EQ(Problems(), "");
  // The padding leaves 1400 x 700. Body gets the height that the fixed rows and two gaps leave:
  // 700 - 60 - 50 - 20 = 570. Title gets 1400 - 40 - 20 = 1340.
  EXPECT_EQ(BoxOf(root, "Test"), "-750 -375 1500 750");
  EXPECT_EQ(BoxOf(root, "Top"), "-700 290 1400 60");
  EXPECT_EQ(BoxOf(root, "Title"), "-700 -30 1340 60");
  EXPECT_EQ(BoxOf(root, "Close"), "660 -20 40 40");
  EXPECT_EQ(BoxOf(root, "Body"), "-700 -290 1400 570");
  // "fill" counts as one share and "fill=3" as three, so 1400 is divided into 350 and 1050.
  EXPECT_EQ(BoxOf(root, "Left"), "-700 -285 350 570");
  EXPECT_EQ(BoxOf(root, "Right"), "-350 -285 1050 570");
  // Bottom is aligned to the right: B ends at 700, and A ends 10 units before B's left edge at
  // 500. A gives no height and takes the row's 50, while B keeps its 30 and is centred.
  EXPECT_EQ(BoxOf(root, "A"), "390 -25 100 50");
  EXPECT_EQ(BoxOf(root, "B"), "500 -15 200 30");
}

TEST_F(LayoutTest, NewChildrenFillTheirBoxImmediately) {
  const Ref<Node> root = Make(R"(Test row fill
  Tabs       box 300x
  Place      box fill
)");
  auto& layouts = Module<Layouts>();
  layouts.Put("Panel", "Panel box fill\n  Body col fill\n    Line label x40 stretch\n");
  layouts.Put("Strip", "Strip box fill x60\n");
  const Ref<Node> place = FindInTree(*root, "Place");
  layouts.Make("Panel", place);
  layouts.Make("Strip", place);
  // No step comes before these checks, so the boxes have to be right when Make returns. The place
  // is 1500 - 300 = 1200 wide.
  EXPECT_EQ(BoxOf(root, "Panel"), "-600 -375 1200 750");
  EXPECT_EQ(BoxOf(root, "Line"), "-600 -20 1200 40");
  EXPECT_EQ(BoxOf(root, "Strip"), "-600 -30 1200 60");
}

TEST_F(LayoutTest, DockedOnesKeepToTheirSideAndClearOfTheScreensHiddenEdges) {
  Module<SafeArea>().left = 60;
  const Ref<Node> root = Make(R"(Test box fill
  Corner     box 100x50 dock=tl off=20,14
    Badge    box 20x20 dock=br off=-5,-5
  Right      box 100x50 dock=r
  Window     box 300x200 at=30,-40
)");
  // An offset counts inwards from the docked side, here after the hidden 60 units: -750 + 60 + 20
  // = -670, and 375 - 14 - 50 = 311 for the bottom.
  EXPECT_EQ(BoxOf(root, "Corner"), "-670 311 100 50");
  // Negative offsets push the badge 5 units out of its parent's corner: 50 + 5 - 20 = 35. The
  // hidden edge doesn't matter within a parent.
  EXPECT_EQ(BoxOf(root, "Badge"), "35 -30 20 20");
  EXPECT_EQ(BoxOf(root, "Right"), "650 -25 100 50");
  EXPECT_EQ(BoxOf(root, "Window"), "-120 -140 300 200");

  // A new window size moves anchored objects, but not objects that code has positioned.
  FindInTree(*root, "Window")->SetLocalPosition({100, 0, 0});
  Module<Screen>() = {1000, 750};
  engine.Step(0.03);
  // The left edge is now at -500, and -500 + 60 + 20 = -420.
  EXPECT_EQ(BoxOf(root, "Corner"), "-420 311 100 50");
  EXPECT_EQ(BoxOf(root, "Window"), "-50 -100 300 200");
}

TEST_F(LayoutTest, RowsFollowTheirTextsAndCloseTheGapsOfHiddenOnes) {
  const Ref<Node> root = Make(R"(Test row 500x50 at=0,0
  Name       label "=ab"
  Gone       box 100x50
  Next       box 50x50
)");
  // The width of a text depends on the font, so the test compares shifts of "Next" and not
  // absolute places.
  const float before = FindInTree(*root, "Next")->LocalPosition().x;
  const Ref<Label> name = FindInTree(*root, "Name")->Get<Label>();
  const float width = name->size.x;
  name->SetText("abcd");
  engine.Step(0.03);
  const float grown = FindInTree(*root, "Next")->LocalPosition().x;
  EXPECT_GT(name->size.x, width);
  EXPECT_FLOAT_EQ(grown - before, name->size.x - width);

  FindInTree(*root, "Gone")->SetActive(false);
  engine.Step(0.03);
  // A hidden box gives up its 100 units, and the row has no gap that would add to them.
  EXPECT_FLOAT_EQ(FindInTree(*root, "Next")->LocalPosition().x, grown - 100);
  // The copy becomes the first child and pushes the others by its own width. Destroying child 0
  // below takes it away again.
  Clone(*FindInTree(*root, "Name"), root)->SetSiblingIndex(0);
  engine.Step(0.03);
  EXPECT_FLOAT_EQ(FindInTree(*root, "Next")->LocalPosition().x, grown - 100 + name->size.x);
  DestroyNow(root->Child(0));
  FindInTree(*root, "Gone")->SetActive(true);
  engine.Step(0.03);
  EXPECT_FLOAT_EQ(FindInTree(*root, "Next")->LocalPosition().x, grown);
}

TEST_F(LayoutTest, ATextShrinksWhereItsRowHasNoRoomForIt) {
  const Ref<Node> root = Make(R"(Test row 200x50 at=0,0
  Caption    label size=24 x50 "=Open a box"
  Price      box 120x50
)");
  // The box of fixed width goes first, which leaves 200 - 120 = 80 for the text.
  EXPECT_EQ(BoxOf(root, "Caption"), "-100 -25 80 50");
  EXPECT_EQ(BoxOf(root, "Price"), "-20 -25 120 50");
  EXPECT_LE(FindInTree(*root, "Caption")->Get<Label>()->PrintedSize().x, 80);
}

TEST_F(LayoutTest, AWindowFitsItsContentUpToALimit) {
  const auto heightWith = [this](int content) {
    const Ref<Node> root =
        Make(Format("Test box fill\n  Window col 300x pad=0,10\n    View scroll stretch highest=200\n"
                    "      Content box 300x{0}",
                    content));
    return FindInTree(*root, "Window")->Get<Widget>()->size.y;
  };
  // The padding adds 10 above and 10 below: 80 + 20 = 100. Content of 900 is cut to the view's
  // highest 200, which gives 220.
  EXPECT_EQ(heightWith(80), 100);
  EXPECT_EQ(heightWith(900), 220);
}

TEST_F(LayoutTest, GridsFillLinesFromTheTopLeft) {
  const Ref<Node> root = Make(R"(Test grid 320x300 cell=100x80 gap=10,5
  Op{1..5}   box 60x60
)");
  // Three cells and two gaps fill the width exactly: 3 * 100 + 2 * 10 = 320. A box of 60 x 60 is
  // centred in its cell, so Op1 starts at -160 + 20 = -140, with its bottom at 150 - 80 + 10 = 80.
  EXPECT_EQ(BoxOf(root, "Op1"), "-140 80 60 60");
  EXPECT_EQ(BoxOf(root, "Op3"), "80 80 60 60");
  EXPECT_EQ(BoxOf(root, "Op5"), "-30 -5 60 60");
  // Hidden children leave no empty cell, so Op3 moves up to the second column.
  FindInTree(*root, "Op2")->SetActive(false);
  root->Get<Grid>()->Reposition();
  EXPECT_EQ(BoxOf(root, "Op3"), "-30 80 60 60");
}

TEST_F(LayoutTest, IncludedFilesCanBeAdjusted) {
  auto& layouts = Module<Layouts>();
  layouts.Put("Cell", R"(Cell box 100x100 look=plate
  Icon       sprite 50x50
  Deep       box 90x20
    Num      label "=1"
)");
  // Lines below an include change the included widget of that name, however deep it is, and add a
  // new one if there is none. "200x" replaces only the width, so the height of 100 stays. The
  // other use of the file is not affected.
  const Ref<Node> root = Make(R"(Test row gap=10
  First      Cell
  Second     Cell 200x
    Num      label "=2"
    Icon     sprite 70x70 hidden
    Extra    box 10x10
)");
  EXPECT_EQ(Problems(), "");
  const Ref<Node> first = FindInTree(*root, "First"), second = FindInTree(*root, "Second");
  EXPECT_EQ(FindInTree(*first, "Num")->Get<Label>()->Text(), "1");
  EXPECT_EQ(FindInTree(*second, "Num")->Get<Label>()->Text(), "2");
  EXPECT_EQ(FindInTree(*second, "Num")->Parent()->name, "Deep");
  EXPECT_EQ(second->Get<Widget>()->size, (Vec2{200, 100}));
  EXPECT_EQ(FindInTree(*second, "Icon")->Get<Widget>()->size.x, 70);
  EXPECT_FALSE(FindInTree(*second, "Icon")->ActiveSelf());
  EXPECT_FALSE(FindInTree(*first, "Extra"));
  EXPECT_EQ(second->Get<Sprite>()->sprite, "plate");

  // Nested includes work; a file can't include itself.
  layouts.Put("Row", "Row row\n  First Cell\n  Loop Row\n");
  // The adjustment reaches through two levels: Inner includes Row, whose First includes Cell,
  // which has the Num.
  const Ref<Node> outer = Make("Test box\n  Inner Row\n    Num label \"=3\"\n");
  EXPECT_EQ(FindInTree(*outer, "Num")->Get<Label>()->Text(), "3");
  EXPECT_NE(Problems().find("is a part of itself"), std::string::npos);
}

TEST_F(LayoutTest, ChangedFilesAreTakenOverWhileTheGameRuns) {
  const std::filesystem::path home = std::filesystem::current_path(),
                              folder = Module<Folders>().Temporary() / "layouts";
  std::filesystem::create_directories(folder / "data/ui");
  // Layout files are found relative to the working directory, so the test moves into a folder of
  // its own and goes back at the end.
  std::filesystem::current_path(folder);
  GameUtil::SaveStringToFile("data/ui/One.ui", "One box 10x10\n");
  auto& layouts = Module<Layouts>();
  int changes = 0;
  layouts.Watch();
  layouts.onChange += [&] { ++changes; };
  EXPECT_EQ(layouts.Make("One", canvas)->Get<Widget>()->size.x, 10);
  engine.Step(1);
  EXPECT_EQ(changes, 0);

  GameUtil::SaveStringToFile("data/ui/One.ui", "One box 20x10\n");
  // Moves the time of the file clearly ahead, since two saves in quick succession could otherwise
  // end up with the same time.
  std::filesystem::last_write_time("data/ui/One.ui",
                                   std::filesystem::file_time_type::clock::now() + std::chrono::seconds(2));
  engine.Step(1);
  EXPECT_EQ(changes, 1);
  EXPECT_EQ(layouts.Make("One", canvas)->Get<Widget>()->size.x, 20);
  std::filesystem::current_path(home);
}

TEST_F(LayoutTest, FaultsAreReportedWithTheirLineAndTheRestIsUsed) {
  // Lines count from 1, beginning with "Test". C is indented by three blanks, and Deep by two
  // levels more than the line before it. A "#" within quotes belongs to the text, while the one
  // after them begins a comment.
  const Ref<Node> root = Make(R"(Test box 100x100
  A          nokind 10x10
  B          box cols=3 frobnicate at=x
   C         box
  "Last One" label "=text # no comment"  # one
      Deep   box
)");
  const std::string problems = Problems();
  for (const char* fault : {"Test:2: there is no kind and no file \"nokind\"", "Test:3: \"cols=3\" has no meaning here",
                            "Test:3: \"frobnicate\" is no word of the language", "Test:3: \"at=x\" has no meaning here",
                            "Test:4: an indent is two blanks a level", "Test:6: the indent is deeper"})
    EXPECT_NE(problems.find(fault), std::string::npos) << fault << " is missing in\n" << problems;
  EXPECT_EQ(FindInTree(*root, "Last One")->Get<Label>()->Text(), "text # no comment");
}

}  // namespace
