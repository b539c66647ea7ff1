// Whoever returns to a screen finds its lists where they were. Whoever opens it again begins where they began.
#include "engine/components.h"
#include "engine/ui/scroll/scroll_view.h"
#include "engine/ui/touch_router.h"
#include "tests/rig/AllScreens.h"

#include <map>

using engine::Node;
using engine::ScrollView;

namespace {

// Scrolls the lists of each screen, covers the screen with another, uncovers it and expects the
// lists where they were left. Then it closes and reopens the screen and expects them where they
// first began. A second round repeats only the covering, on the last tab of the screen that the
// first round has reopened. Lists are matched by their path, and each test takes one share of the
// screens.
class Cover final : public UIBase {};

// Each test opens a part of the screens.
constexpr std::size_t kListShares = 4;

struct ListPlaces : testing::TestWithParam<std::size_t> {
  // Members are initialised before this body runs, so `screens` is already chosen when Cover
  // enters the table.
  ListPlaces() { ScreenTable::Ins().Add(Add<Cover>(), "GuiPrefab/EmailFrame"); }

  // What the player can scroll, by its path. Lists in the cells of others aren't remembered.
  static void Collect(const Node& node, std::map<std::string, Ref<ScrollView>>& views) {
    if (!node.Active() || node.name == "ActivityPage") return;  // that one turns its pages by itself
    const Ref<ScrollView> view = node.Get<ScrollView>();
    // A list that can move by 30 or less is left out, and so is what lies inside it.
    if (view && Length(view->LargestOffset()) > 30) views[ScreenChecks::PathOf(node)] = view;
    if (!view)
      for (const Node* child : node.Children()) Collect(*child, views);
  }
  static std::map<std::string, Ref<ScrollView>> Views() {
    std::map<std::string, Ref<ScrollView>> views;
    if (const Ref<UIBase> top = UISubsystem::GetTopUI(); top && top->GetGameObject())
      Collect(*top->GetGameObject(), views);
    return views;
  }

  void Open(const ScreenType& type) {
    rig.OpenNext(type);
    rig.Step(0.5);
    rig.CloseReceived();
  }
  static void ChooseLastTab() {
    std::vector<Ref<Node>> tabs;
    const Ref<UIBase> top = UISubsystem::GetTopUI();
    if (!top || !top->GetGameObject()) return;
    for (const char* name : {"CommonTabGrid", "TabGrid", "TabStrip"})
      if (const Ref<Node> grid = engine::FindBelow(*top->GetGameObject(), name); grid && grid->Active()) {
        for (Node* tab : grid->Children())
          if (tab->Active()) tabs.push_back(tab);
        break;
      }
    if (tabs.size() > 1) engine::Module<engine::TouchRouter>().Press(*tabs.back());
  }

  void Look(const ScreenType& type, bool lastTab) {
    SCOPED_TRACE(lastTab ? "last tab" : "first tab");
    const Ref<UIBase> screen = UISubsystem::GetTopUI();
    if (lastTab) {
      ChooseLastTab();
      rig.Step(1);
    }
    std::map<std::string, engine::Vec2> begun, left;
    for (const auto& [path, view] : Views()) {
      begun[path] = view->Offset();
      // Moves every list clearly away from where it began: with a range of 200, one at 0 goes to
      // 140, and one at 200 goes to 20.
      view->SetOffset(view->LargestOffset() * (Length(view->Offset()) > 10 ? 0.1f : 0.7f));
    }
    if (begun.empty()) return;
    rig.Step(0.1);
    // Read back after a step, so the comparison uses where the list really stands and not what was
    // asked for.
    for (const auto& [path, view] : Views()) left[path] = view->Offset();
    UISubsystem::PushUIPlugin<Cover>();
    rig.Step(0.5);
    UISubsystem::PopUIPlugin();
    rig.Step(1.5);
    if (UISubsystem::GetTopUI() != screen) return;  // it doesn't last
    // Collected anew, because the views found before needn't be the ones shown after the return.
    const auto again = Views();
    for (const auto& [path, place] : left) {
      const auto view = again.find(path);
      if (view == again.end()) {
        ADD_FAILURE() << path << " is gone after the return";
        continue;
      }
      ++lists;
      EXPECT_NEAR(view->second->Offset().x + view->second->Offset().y, place.x + place.y, 2) << path << " has moved";
    }
    // Open chooses no tab, so the places in `begun` would belong to another page than the one it
    // shows.
    if (lastTab) return;
    UISubsystem::CloseUI(screen);
    rig.Step(0.5);
    Open(type);
    for (const auto& [path, view] : Views())
      if (const auto place = begun.find(path); place != begun.end()) {
        EXPECT_NEAR(view->Offset().x + view->Offset().y, place->second.x + place->second.y, 2)
            << path << " doesn't begin again";
      }
  }

  AllScreens rig;
  const std::vector<const ScreenType*> screens =
      AllScreens::Part(GetParam(), kListShares, AllScreens::kAll);  // without Cover
  int lists = 0;
};

TEST_P(ListPlaces, StayForWhoReturns) {
  for (const ScreenType* type : screens) {
    SCOPED_TRACE(type->name);
    rig.CloseAll();
    Open(*type);
    Look(*type, false);
    if (UISubsystem::GetTopUI()) Look(*type, true);
  }
  // Without this, a share whose screens showed no lists would pass with nothing compared.
  if (screens.size() > 10) {
    EXPECT_GT(lists, 10);
  }
}
INSTANTIATE_TEST_SUITE_P(, ListPlaces, testing::Range(std::size_t(0), kListShares));

}  // namespace
