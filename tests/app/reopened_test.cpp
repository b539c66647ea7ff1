// A screen that is opened again looks as at first, whatever the player did there the last time: tapped, scrolled,
// typed, left panels open. What it keeps on purpose has the word `kept` in its layout. With DEEP=1 it is left after
// each single tap, which takes 12 minutes of CPU time, with DEEP=2 also after two. SCREEN=VipUILogic tests one screen
// alone.
#include "engine/input.h"
#include "engine/ui/controls/input_field.h"
#include "engine/ui/controls/kept_choice.h"
#include "engine/ui/controls/spending_button.h"
#include "engine/ui/scroll/scroll_view.h"
#include "tests/rig/LookRig.h"
#include "ui/ScreenTable.h"

#include <algorithm>
#include <cstdlib>
#include <deque>
#include <map>
#include <set>
#include <string>
#include <vector>

class DepotMainUILogic;

namespace {

using engine::Node;
using engine::Vec2;

// Each test opens a part of the screens.
constexpr std::size_t kShare = 12;

struct Reopened : testing::TestWithParam<std::size_t> {
  static bool IsKept(const Node& node) {
    return node.Get<engine::KeptChoice>() || (node.Parent() && IsKept(*node.Parent()));
  }

  // What the player may tap, without spending anything, leaving the screen or the account, or choosing what is kept.
  static std::vector<ScreenChecks::Tappable> Buttons(const ScreenType& type) {
    const Ref<Node> root = LookRig::RootOf(type);
    auto buttons = ScreenChecks::Tappables();
    std::erase_if(buttons, [&](const auto& one) {
      return !root || !one.node->IsBelow(*root) || one.node->template Get<engine::SpendingButton>() ||
             one.node->name.find("Close") != std::string::npos || one.node->name == "BackLoginButton" ||
             one.node->name.find("Account") != std::string::npos || IsKept(*one.node);
    });
    return buttons;
  }

  void ScrollAndType(const ScreenType& type) {
    const Ref<Node> root = LookRig::RootOf(type);
    if (!root) return;
    std::vector<Ref<engine::ScrollView>> views;
    std::vector<Ref<engine::InputField>> inputs;
    root->Collect(views);
    root->Collect(inputs);
    for (const auto& view : views) view->SetOffset(view->LargestOffset());
    for (const auto& input : inputs) {
      if (IsKept(input->Node())) continue;
      engine::Module<engine::TouchRouter>().Select(&input->Node());
      engine::Module<engine::Input>().FeedText("7");
      rig.Step(0.07);
    }
    rig.Step(0.1);
  }

  // From where a tap may have led.
  bool Return(const ScreenType& type) {
    for (int tries = 0; tries < 10; ++tries) {
      const Ref<UIBase> screen = UISubsystem::GetUI(type);
      if (StageSubsystem::CurStateType() != StageType_Depot || !UISubsystem::IsExistUI(screen)) return false;
      if (UISubsystem::GetTopUI() == screen) return screen->IsVisible();
      UISubsystem::PopUIPlugin();
      rig.Step(0.4);
    }
    return false;
  }

  void Shot(const ScreenType& type, const char* when) { rig.Picture(Format("{0}-{1}", type.name, when)); }
  // Opens it again, and compares.
  void Compare(const ScreenType& type, const std::string& after) {
    constexpr double kClocks = 61;  // s; until then all clocks have changed
    ScreenLook again = rig.Open(type);
    for (int tries = 0; again.empty() && tries < 3; ++tries) {  // a tap has led into a battle
      rig.Step(5);
      again = rig.Open(type);
    }
    if (differences.Same(again, first)) return;
    Shot(type, "again");
    first = rig.OpenFirst(type);  // what the player has done may have changed what the server has
    Shot(type, "first");
    if (differences.Same(again, first)) return;
    rig.Step(kClocks);
    differences.Learn(first, rig.Now(type));
    for (int tries = 0; tries < 4 && !differences.Same(again, first); ++tries)
      differences.Learn(first, rig.OpenFirst(type));
    EXPECT_EQ(differences.Report(first, again), "")
        << type.name << " isn't as at first (+ what is left, - what is missing) after " << after;
  }

  static std::string KindOf(const Node& node) {
    std::string path = ScreenChecks::PathOf(node);
    std::erase_if(path, [](char c) { return c >= '0' && c <= '9'; });
    return path;
  }

  // Taps one button of each kind, and leaves.
  void UseAll(const ScreenType& type) {
    constexpr int kMost = 14;
    std::set<std::string> known;
    std::string after;
    ScrollAndType(type);
    for (int taps = 0; taps < kMost && Return(type); ++taps) {
      std::map<std::string, Vec2> kinds;
      std::vector<std::string> order;
      for (const auto& [node, pixel] : Buttons(type)) {
        const std::string kind = KindOf(*node);
        if (!kinds.insert_or_assign(kind, pixel).second || known.contains(kind)) continue;
        order.push_back(kind);
      }
      if (order.empty()) break;
      known.insert(order.front());
      after += order.front().substr(order.front().rfind('/') + 1) + " ";
      rig.Tap(kinds[order.front()]);
      rig.Step(0.4);
    }
    if (Return(type)) ScrollAndType(type);
    Compare(type, after);
  }

  // Leaves after each tap, or after two.
  struct Way {
    std::string name;
    std::vector<Vec2> taps;
    bool scrolled = false;
  };
  void UseEach(const ScreenType& type, std::size_t deepest) {
    std::set<std::string> known;
    std::deque<Way> ways;
    const auto find = [&](const Way& way) {
      for (const auto& [node, pixel] : Buttons(type)) {
        if (!known.insert((way.scrolled ? KindOf(*node) + "*" : ScreenChecks::PathOf(*node))).second) continue;
        Way& more = ways.emplace_back(way);
        more.name += " > " + node->name;
        more.taps.push_back(pixel);
      }
    };
    find({});
    ScrollAndType(type);
    find({.name = "the end", .scrolled = true});
    for (; !ways.empty(); ways.pop_front()) {
      const Way way = ways.front();
      rig.Open(type);
      if (way.scrolled) ScrollAndType(type);
      for (const Vec2 tap : way.taps) {
        rig.Tap(tap);
        rig.Step(0.4);
      }
      if (way.taps.size() < deepest && UISubsystem::GetTopUI() == UISubsystem::GetUI(type)) find(way);
      if (Return(type)) ScrollAndType(type);
      Compare(type, way.name);
    }
  }

  LookRig rig;
  ScreenLook first;
  LookDifferences differences;
};

TEST_P(Reopened, LooksAsAtFirst) {
  const char *one = std::getenv("SCREEN"), *deep = std::getenv("DEEP");
  const auto& screens = ScreenTable::Ins().All();
  int opened = 0;
  for (std::size_t i = one ? 0 : GetParam(); i < screens.size(); i += one ? 1 : kShare) {
    const ScreenType& type = *screens[i].row.type;
    const ScreenWay* way = WayTo(type.name);
    if (one ? type.name != one : !screens[i].path.starts_with("GuiPrefab/")) continue;
    if (&type == &kScreenType<DepotMainUILogic> || (way && !way->open)) continue;
    SCOPED_TRACE(type.name);
    differences = {};
    first = rig.OpenFirst(type);
    if (first.empty()) continue;  // it is part of another one
    ++opened;
    deep ? UseEach(type, std::size_t(std::atoi(deep))) : UseAll(type);
  }
  EXPECT_GT(opened, 0);
  rig.Leave();
}

INSTANTIATE_TEST_SUITE_P(, Reopened, testing::Range(std::size_t(0), kShare));

}  // namespace
