// A screen that is opened again looks as at first, whatever the player did there the last time: tapped, scrolled,
// typed, left panels open. What it keeps on purpose stands in `kKept`. With DEEP=1 it is left after
// each single tap, which takes 12 minutes of CPU time, with DEEP=2 also after two.
#include "engine/input.h"
#include "engine/ui/controls/input_field.h"
#include "engine/ui/controls/spending_button.h"
#include "engine/ui/scroll/scroll_view.h"
#include "tests/rig/ScreenLooks.h"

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

// Tabs, filters and inputs, or what holds them, by the layout's name: what the player chooses there stays until the
// scene changes.
const std::pair<std::string_view, std::set<std::string_view>> kKept[] = {
    {"HelpFrame", {"TopFirstBtnParent", "ButtomSecondParent"}},
    {"EquipForgeFrame", {"SlotGrid", "ADPartRemouldBtn", "ADPartRankUpBtn"}},
    {"AdPartEquipInfoFrame", {"Plans"}},
    {"EquipInfoFrame", {"Plans"}},
    {"PaintNewFrame", {"TabGrid"}},
    {"VehicleRDFrame",
     {"ItemProfile", "RaziButton", "VavovaButton", "HelicopterButton", "RocketButton", "RadioButtonAll",
      "RadioButtonHave", "RadioButtonNoHave", "Relative"}},
    {"VehicleCompareListUILogic", {"ItemProfile"}},
    {"ChatMainFrame", {"EmojiPart", "NormalInput"}},
    {"MemberFrame", {"TypeButtons"}},
    {"ArmySchoolFrame", {"Types"}},
    {"BattlePassMainFrame", {"Buttongroup"}},
    {"CareerFrame", {"TypeItemSingle", "TypeItemTeam", "YearBack", "YearNext"}},
    {"DialogInputFrame", {"InputLab"}},
};

struct Reopened : testing::TestWithParam<std::size_t> {
  Reopened() {
    rig.wanted = [](const Node& button) { return !IsKept(button); };
  }
  static bool IsKept(const Node& node) {
    std::set<std::string_view> above;
    for (const Node* one = &node; one; one = one->Parent().get()) above.insert(one->name);
    return std::ranges::any_of(kKept, [&above](const auto& row) {
      return above.contains(row.first) &&
             std::ranges::any_of(row.second, [&above](std::string_view name) { return above.contains(name); });
    });
  }

  void ScrollAndType(const ScreenType& type) {
    const Ref<Node> root = screen_looks::RootOf(type);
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

  void Shot(const ScreenType& type, const char* when) { rig.Picture(Format("{0}-{1}", type.name, when)); }
  // Opens it again, and compares.
  void Compare(const ScreenType& type, const std::string& after) {
    constexpr double kClocks = 61;  // s; until then all clocks have changed
    ScreenLook again = screen_looks::Open(rig, type);
    for (int tries = 0; again.empty() && tries < 3; ++tries) {  // a tap has led into a battle
      rig.Step(5);
      again = screen_looks::Open(rig, type);
    }
    if (differences.Same(again, first)) return;
    Shot(type, "again");
    first = screen_looks::OpenFirst(rig, type);  // what the player has done may have changed what the server has
    Shot(type, "first");
    if (differences.Same(again, first)) return;
    rig.Step(kClocks);
    differences.Learn(first, screen_looks::Now(type));
    for (int tries = 0; tries < 4 && !differences.Same(again, first); ++tries)
      differences.Learn(first, screen_looks::OpenFirst(rig, type));
    EXPECT_EQ(differences.Report(first, again), "")
        << type.name << " isn't as at first (+ what is left, - what is missing) after " << after;
  }

  // Taps one button of each kind, and leaves.
  void UseAll(const ScreenType& type) {
    constexpr int kMost = 14;
    AllScreens::KnownButtons known;
    std::string after;
    ScrollAndType(type);
    for (int taps = 0; taps < kMost && rig.ReturnTo(type); ++taps) {
      const auto button = rig.NextButton(type, known);
      if (!button) break;
      after += button->node->name + " ";
      rig.Tap(button->pixel);
      rig.Step(0.4);
    }
    if (rig.ReturnTo(type)) ScrollAndType(type);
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
      for (const auto& [node, pixel] : rig.Buttons(type)) {
        if (!known.insert((way.scrolled ? ScreenChecks::KindOf(*node) + "*" : ScreenChecks::PathOf(*node))).second)
          continue;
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
      screen_looks::Open(rig, type);
      if (way.scrolled) ScrollAndType(type);
      for (const Vec2 tap : way.taps) {
        rig.Tap(tap);
        rig.Step(0.4);
      }
      if (way.taps.size() < deepest && UISubsystem::GetTopUI() == UISubsystem::GetUI(type)) find(way);
      if (rig.ReturnTo(type)) ScrollAndType(type);
      Compare(type, way.name);
    }
  }

  AllScreens rig;
  ScreenLook first;
  LookDifferences differences;
};

TEST_P(Reopened, LooksAsAtFirst) {
  const char* deep = std::getenv("DEEP");
  const auto screens = AllScreens::Part(GetParam(), kShare);
  int opened = 0;
  for (const ScreenType* type : screens) {
    if (type == &kScreenType<DepotMainUILogic>) continue;
    SCOPED_TRACE(type->name);
    differences = {};
    first = screen_looks::OpenFirst(rig, *type);
    if (first.empty()) continue;  // it is part of another one
    ++opened;
    deep ? UseEach(*type, std::size_t(std::atoi(deep))) : UseAll(*type);
  }
  EXPECT_TRUE(opened > 0 || screens.size() < 2);
  rig.Leave();
}

INSTANTIATE_TEST_SUITE_P(, Reopened, testing::Range(std::size_t(0), kShare));

}  // namespace
