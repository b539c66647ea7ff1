#include "widgets/Widgets.h"
#include "engine/input.h"
#include "engine/ui/layout.h"
#include "tests/rig/WidgetRig.h"
#include "ui/controls/UIButtonChangeState.h"
#include "ui/controls/UIButtonExtend.h"
#include "ui/lists/CustomUICenterOnChild.h"
#include "ui/lists/UICircleTable.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct WidgetsTest : testing::Test {
  WidgetRig rig;
  WidgetsTest() { RegisterWidgets(); }
  void Make(std::string_view text) {
    Module<Layouts>().Put("Test", text);
    rig.Make("Test");
    rig.Step(0.1);
  }
  template <class C> C& At(std::string_view name) { return *rig.Find(name)->Get<C>(); }
};

TEST_F(WidgetsTest, HighlightsTellWhetherAButtonIsDisabled) {
  Make(R"(Test box fill
  Buy     UIButtonExtend+button "=Buy"
    Gone  sprite 10x10
    Free  sprite 10x10
)");
  auto& button = At<UIButtonExtend>("Buy");
  button.desableHighLight = rig.Find("Gone");
  button.enableHighLight = rig.Find("Free");
  button.SetIsEnabled(true);
  button.SetState(ButtonState::Hover, true);
  EXPECT_FALSE(rig.Shown("Gone"));
  button.SetIsEnabled(false);
  EXPECT_TRUE(rig.Shown("Gone"));
  EXPECT_FALSE(rig.Shown("Free"));
  button.disableSelect = false;
  button.SetState(ButtonState::Disabled, true);
  EXPECT_TRUE(rig.Shown("Free"));
}

TEST_F(WidgetsTest, ClicksSwapAButtonsPictures) {
  using D = UIButtonChangeState::Direction;
  for (const auto& [direction, expected] :
       {std::pair(D::Toggle, "A old A "), std::pair(D::Forward, "A A A "), std::pair(D::Reverse, "old old old ")}) {
    Make("Test box fill\n  Fold button+UIButtonChangeState look=old pressed=old2 swaps=A|B\n");
    auto& change = At<UIButtonChangeState>("Fold");
    change.Diretion = direction;
    std::string shown;
    for (int i = 0; i < 3; ++i) {
      rig.Click("Fold");
      shown += At<Sprite>("Fold").sprite + " ";
    }
    EXPECT_EQ(shown, expected);
    DestroyNow(rig.Find("Test"));
  }
}

TEST_F(WidgetsTest, ChildrenStandOnACircle) {
  Make(
      "Test box fill\n  Wheel box+UICircleTable radius=100 spread\n    A{1..4} box 10x10\n    Hidden box 10x10 "
      "hidden\n    B box "
      "10x10\n");
  auto& wheel = At<UICircleTable>("Wheel");
  const auto place = [&](const char* name) {
    const Vec3 at = rig.Find(name)->LocalPosition();
    return std::to_string(int(std::round(at.x))) + "," + std::to_string(int(std::round(at.y)));
  };
  rig.Find("B")->SetActive(false);
  wheel.syncAngle = true;
  wheel.Refresh();
  EXPECT_EQ(place("A1") + " " + place("A2") + " " + place("A3") + " " + place("A4"), "0,100 100,0 0,-100 -100,0");
  EXPECT_NEAR(rig.Find("A2")->LocalEuler().z, 270, 0.1f);
  wheel.childName = "A";
  wheel.radius_B = 50;
  wheel.startAngle = 90;  // the outermost points, where rounding errors could lead to the root of a negative number
  wheel.ExecuteSetPos();
  EXPECT_EQ(place("A1") + " " + place("A2") + " " + place("A3") + " " + place("A4"), "100,0 0,-50 -100,0 0,50");
}

struct CenterTest : WidgetsTest {
  std::string received;
  void MakeMonths(std::string_view words) {
    Make("Test box fill\n  View scroll 300x100\n    Months grid+CustomUICenterOnChild " + std::string(words) +
         " cell=100x100\n      Month{1..12} box touch\n");
    auto& center = At<CustomUICenterOnChild>("Months");
    center.OnCenterCallBack = [&](Ref<Node> child) { received += child->name + " "; };
    center.OnDragStartCallBack = [&](Ref<Node> child) { received += "from-" + child->name + " "; };
    center.OnFinishedCallBack = [&] { received += "there "; };
  }
  float OffCenter(std::string_view name) { return ToScreen(*rig.Find(name)).x - ToScreen(*rig.Find("View")).x; }
};

TEST_F(CenterTest, TheNearestChildComesToTheMiddle) {
  MakeMonths("");
  rig.Drag("View", {-130, 0});
  rig.Step(2);
  EXPECT_FALSE(received.empty());
  EXPECT_TRUE(received.ends_with(" there ")) << received;
  const std::string month = received.substr(0, received.find(' '));
  EXPECT_NEAR(OffCenter(month), 0, 1);
  received.clear();
  At<CustomUICenterOnChild>("Months").OnCenterOn(FindBelow(*rig.canvas, "Month12"));
  rig.Step(2);
  EXPECT_NEAR(OffCenter("Month12"), 0, 1);  // the last one as well
  At<CustomUICenterOnChild>("Months").OnCenterOn(rig.Find("Month12"));
  rig.Step(1);
  EXPECT_EQ(received, "Month12 there there ");
  rig.Drag("View", {10, 0});
  EXPECT_TRUE(received.ends_with("there ")) << received;  // that wasn't a drag yet
  rig.Drag("View", {40, 0});
  EXPECT_NE(received.find("from-Month12"), std::string::npos);
}

TEST_F(CenterTest, TheScrollViewMayBeFurtherUp) {
  Make("Test box fill\n  View scroll 300x100\n    Strip box 1200x100\n      Months grid+CustomUICenterOnChild\n");
  EXPECT_TRUE(At<CustomUICenterOnChild>("Months").Running());
}

TEST_F(CenterTest, PagesTurnOneByOne) {
  Make("Test box fill\n  View scroll 300x100\n    Pages row pages\n      Page{1..5} box 300x100 touch\n");
  const Ref<CenterOnChild> pages = rig.canvas->GetBelow<CenterOnChild>();
  for (int i = 2; i <= 4; ++i) {
    rig.Drag("View", {-280, 0});
    rig.Step(2);
    EXPECT_EQ(pages->Centered()->name, "Page" + std::to_string(i));
    EXPECT_NEAR(OffCenter("Page" + std::to_string(i)), 0, 1);
  }
}

}  // namespace
