// A screen that is opened anew looks as at first, whatever the player did there the last time: tapped, scrolled, typed,
// left panels open. What it keeps on purpose has the word `kept` in its layout. With DEEP=1 it is left after each
// single tap, which takes 12 minutes of CPU time, with DEEP=2 also after two. SCREEN=VipUILogic tests one screen alone.
#include "engine/input.h"
#include "engine/ui/controls/input_field.h"
#include "engine/ui/controls/kept_choice.h"
#include "engine/ui/controls/spending_button.h"
#include "engine/ui/scroll/scroll_view.h"
#include "engine/ui/touch_router.h"
#include "engine/ui/tween.h"
#include "tests/rig/AllEvents.h"
#include "tests/rig/RichAccount.h"
#include "tests/rig/ScreenChecks.h"
#include "tests/rig/ScreenWays.h"
#include "ui/ScreenTable.h"

#include <algorithm>
#include <cstdlib>
#include <deque>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

// Only its name is needed, as the template argument that stands for the main screen.
class DepotMainUILogic;

namespace {

using engine::Node;
using engine::Vec2;

// Each test opens a part of the screens.
constexpr std::size_t kShare = 12;

// Something that can be seen.
struct Seen {
  // The path says which node it is, `what` is a label's text or the look of another widget. Both
  // have to be equal, while the place may differ by less than 24 pixels.
  std::string path, what;
  Vec2 pixel;
  bool Is(const Seen& other) const {
    constexpr float kNear = 24;  // pixels: clocks beside it change their width
    return path == other.path && what == other.what && Length(pixel - other.pixel) < kNear;
  }
};
using Look = std::vector<Seen>;

// Holds one logged-in game for a whole share of the screens. `first` is the look to compare with,
// `changing` has the paths that differ by themselves, and `told` has what was reported. The test
// resets all three for each screen, but the account keeps what earlier taps have done.
struct OpenedAnew : testing::TestWithParam<std::size_t> {
  OpenedAnew() {
    rig.Login("Ann", 40);
    MakeRich(rig);
    StartAllEvents(rig.World().lobby);
    screen_ways::Prepare(rig);
    rig.Step(3);
  }

  // Null if the screen isn't open or is hidden. Callers take that as nothing to see and nothing to
  // tap.
  static Ref<Node> RootOf(const ScreenType& type) {
    const Ref<UIBase> screen = UISubsystem::GetUI(type);
    return screen && screen->IsVisible() ? screen->GetGameObject() : nullptr;
  }

  // Closes all screens but the main one, as a lost connection does.
  void Leave() {
    // Until calls this again and again. Each call takes one step towards the main screen and
    // returns false, so that a later call sees the result. Only a call that finds the main screen
    // on top ends the wait.
    const auto home = [this] {
      const StageType stage = StageSubsystem::CurStateType();
      const auto login = stage == StageType_Login ? rig.Find("LoginButton") : nullptr;
      if (login) {
        engine::Module<engine::TouchRouter>().Press(*login);
        rig.Step(5);
      }
      if (stage == StageType_Login || UIHelper::IsLoading() || UISubsystem::IsAnimationUI()) return false;
      // Starts the change of stage. The comma gives false as the result, since the hall is there
      // only some time later.
      if (stage != StageType_Depot) return StageSubsystem::EnterDepotStage(), false;
      if (UISubsystem::IsTop<DepotMainUILogic>()) return true;
      UISubsystem::PopAllUI();
      UISubsystem::PushUIPlugin<DepotMainUILogic>();
      rig.Step(0.1);
      return false;
    };
    EXPECT_TRUE(rig.Until(home));
    screen_ways::Leave();
  }

  // Looks only at tweens that run once. Those that repeat never end, and waiting for them would
  // use up every wait.
  static bool Moves() {
    std::vector<Ref<engine::Tween>> tweens;
    for (const auto* canvas : engine::Module<engine::WidgetLayer>().canvases) canvas->Node().Collect(tweens);
    return std::ranges::any_of(
        tweens, [](const auto& tween) { return tween->Enabled() && tween->style == engine::Tween::Style::Once; });
  }
  bool Rests() {
    if (Moves()) return false;
    rig.Step(0.1);  // rolling digits stand still for a frame before each next value
    return !Moves();
  }
  Look Open(const ScreenType& type) {
    Leave();
    OpenAsPlayersDo(rig, type);
    rig.Step(1);
    // At most ten rounds, about 3 s. After that the look is taken even if something still moves.
    for (int wait = 0; wait < 10 && !Rests(); ++wait) rig.Step(0.2);
    return Now(type);
  }
  // Clears the screens that the game keeps, so that this one has nothing left from its last use.
  // That removes the main screen as well, which the Leave in Open brings back.
  Look OpenFirst(const ScreenType& type) {
    Leave();
    UISubsystem::ClearAllUI();
    return Open(type);
  }

  // Empty if the screen isn't visible. Otherwise it has each widget below the screen's root that
  // isn't transparent, whose origin lies inside its clipping rectangle and that has a text or look
  // to name.
  static Look Now(const ScreenType& type) {
    Look look;
    const Ref<Node> root = RootOf(type);
    if (!root) return look;
    for (const engine::ShownWidget& one : engine::ShownWidgets()) {
      const Node& node = one.widget->Node();
      const engine::Vec3 at = engine::TransformPoint(engine::ToCanvas(*one.canvas, node), {});
      // x and y of the clip are its lower bounds, z and w the upper ones. A list's rows that are
      // scrolled out of view are left out this way.
      const bool clipped = at.x < one.clip.x || at.y < one.clip.y || at.x > one.clip.z || at.y > one.clip.w;
      if (one.alpha < 0.01f || clipped || !node.IsBelow(*root)) continue;
      const auto label = node.Get<engine::Label>();
      const std::string what = label ? label->Text() : std::string(ScreenChecks::LookOf(node));
      if (!what.empty()) look.push_back({ScreenChecks::PathOf(node), what, engine::ToScreen(node)});
    }
    return look;
  }

  // What only `one` has, unless it changes by itself: clocks, random tips, and what holds them.
  Look Only(const Look& one, const Look& other) const {
    // One-sided: it finds what `other` lacks, not what it has in addition. That is why callers ask
    // in both directions.
    Look only;
    for (const Seen& seen : one)
      if (!changing.contains(seen.path) && std::ranges::none_of(other, [&](const Seen& s) { return s.Is(seen); }))
        only.push_back(seen);
    return only;
  }
  bool Same(const Look& one, const Look& other) const { return Only(one, other).empty() && Only(other, one).empty(); }
  // Adds each differing path with all its parents: Frame/Row/Clock also adds Frame/Row and Frame,
  // since what holds a clock may move with its width. Other children of Row are still compared,
  // because `changing` is searched for whole paths.
  void Learn(const Look& now) {
    for (const Look& look : {Only(first, now), Only(now, first)})
      for (const Seen& seen : look)
        for (std::size_t end = seen.path.size(); end != std::string::npos && end > 0;
             end = seen.path.rfind('/', end - 1))
          changing.insert(seen.path.substr(0, end));
  }

  // A mark on any parent covers all nodes below it.
  static bool IsKept(const Node& node) {
    return node.Get<engine::KeptChoice>() || (node.Parent() && IsKept(*node.Parent()));
  }

  // What the player may tap, without spending anything, leaving the screen or the account, or choosing what is kept.
  static std::vector<ScreenChecks::Tappable> Buttons(const ScreenType& type) {
    // Without a root each button is dropped, so a closed screen offers none.
    const Ref<Node> root = RootOf(type);
    auto buttons = ScreenChecks::Tappables();
    std::erase_if(buttons, [&](const auto& one) {
      return !root || !one.node->IsBelow(*root) || one.node->template Get<engine::SpendingButton>() ||
             one.node->name.find("Close") != std::string::npos || one.node->name == "BackLoginButton" ||
             one.node->name.find("Account") != std::string::npos || IsKept(*one.node);
    });
    return buttons;
  }

  void ScrollAndType(const ScreenType& type) {
    const Ref<Node> root = RootOf(type);
    if (!root) return;
    std::vector<Ref<engine::ScrollView>> views;
    std::vector<Ref<engine::InputField>> inputs;
    root->Collect(views);
    root->Collect(inputs);
    // To the very end, as an offset that is kept is then most likely to be seen in the next look.
    for (const auto& view : views) view->SetOffset(view->LargestOffset());
    for (const auto& input : inputs) {
      if (IsKept(input->Node())) continue;
      // The text goes to the selected field, so each is selected before it is fed.
      engine::Module<engine::TouchRouter>().Select(&input->Node());
      engine::Module<engine::Input>().FeedText("7");
      rig.Step(0.07);
    }
    rig.Step(0.1);
  }

  // From where a tap may have led.
  bool Return(const ScreenType& type) {
    // Closes whatever lies above the screen, one at a time. It gives up if the screen is closed,
    // if the player is no longer in the hall, or after ten tries. Callers then leave the screen
    // alone.
    for (int tries = 0; tries < 10; ++tries) {
      const Ref<UIBase> screen = UISubsystem::GetUI(type);
      if (StageSubsystem::CurStateType() != StageType_Depot || !UISubsystem::IsExistUI(screen)) return false;
      if (UISubsystem::GetTopUI() == screen) return screen->IsVisible();
      UISubsystem::PopUIPlugin();
      rig.Step(0.4);
    }
    return false;
  }

  void Shot(const ScreenType& type, const char* when) {
    if (const char* folder = std::getenv("PICTURES")) rig.Shot(Format("{0}/{1}-{2}.png", folder, type.name, when));
  }
  // Opens it again, and compares.
  void Compare(const ScreenType& type, const std::string& after) {
    constexpr double kClocks = 61;  // s; until then all clocks have changed
    // Works in stages, from cheap to slow. If the look differs from the first one, a fresh opening
    // replaces `first`. If it still differs, the test learns what changes by itself, and only what
    // is left after that is a fault.
    Look again = Open(type);
    for (int tries = 0; again.empty() && tries < 3; ++tries) {  // a tap has led into a battle
      rig.Step(5);
      again = Open(type);
    }
    if (Same(again, first)) return;
    Shot(type, "again");
    first = OpenFirst(type);  // what the player has done may have changed what the server has
    Shot(type, "first");
    if (Same(again, first)) return;
    rig.Step(kClocks);
    // The fresh screen has stayed open for 61 s without a tap, so whatever differs from `first`
    // now has changed by itself.
    Learn(Now(type));
    // Further openings show what is chosen at random each time. It stops as soon as the difference
    // is explained, at the latest after four.
    for (int tries = 0; tries < 4 && !Same(again, first); ++tries) Learn(OpenFirst(type));
    std::string faults;
    // A path is told once per sign and screen, so one fault isn't repeated after every tap. No
    // line is added once the text has reached 1000 characters.
    for (const auto& [sign, look] : {std::pair('+', Only(again, first)), {'-', Only(first, again)}})
      for (const Seen& seen : look)
        if (told.insert(sign + seen.path).second && faults.size() < 1000)
          faults += Format("\n  {0} {1}: {2}", std::string(1, sign), seen.path, seen.what);
    EXPECT_EQ(faults, "") << type.name << " isn't as at first (+ what is left, - what is missing) after " << after;
  }

  // Without its digits, Row#3/Button and Row#12/Button both become Row#/Button, so the rows of a
  // list count as one kind.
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
    // The buttons are collected anew in each round, since a tap may have opened a panel with
    // others. One unknown kind is tapped per round, and the screen isn't left in between, so the
    // effects add up.
    for (int taps = 0; taps < kMost && Return(type); ++taps) {
      std::map<std::string, Vec2> kinds;
      std::vector<std::string> order;
      for (const auto& [node, pixel] : Buttons(type)) {
        const std::string kind = KindOf(*node);
        // insert_or_assign overwrites the place, so of several buttons of a kind the last one is
        // tapped. The kind itself enters `order` only once, and not at all if it was tapped in an
        // earlier round.
        if (!kinds.insert_or_assign(kind, pixel).second || known.contains(kind)) continue;
        order.push_back(kind);
      }
      if (order.empty()) break;
      known.insert(order.front());
      after += order.front().substr(order.front().rfind('/') + 1) + " ";
      rig.Tap(kinds[order.front()]);
      rig.Step(0.4);
    }
    // The taps may have opened other lists and fields. These are scrolled and filled too before
    // the screen is left.
    if (Return(type)) ScrollAndType(type);
    Compare(type, after);
  }

  // Leaves after each tap, or after two.
  struct Way {
    std::string name;
    // Places on the screen instead of nodes, because the nodes may be gone when the screen is
    // opened again.
    std::vector<Vec2> taps;
    bool scrolled = false;
  };
  void UseEach(const ScreenType& type, std::size_t deepest) {
    std::set<std::string> known;
    std::deque<Way> ways;
    const auto find = [&](const Way& way) {
      for (const auto& [node, pixel] : Buttons(type)) {
        // At the top each path is tried by itself. After scrolling one of each kind is enough, and
        // the star keeps these entries apart from the paths.
        if (!known.insert((way.scrolled ? KindOf(*node) + "*" : ScreenChecks::PathOf(*node))).second) continue;
        Way& more = ways.emplace_back(way);
        more.name += " > " + node->name;
        more.taps.push_back(pixel);
      }
    };
    // The screen is still open from OpenFirst, so the ways of one tap can be collected before
    // anything is left.
    find({});
    ScrollAndType(type);
    find({.name = "the end", .scrolled = true});
    // A queue, so all ways of one tap come before those of two. Each starts from a newly opened
    // screen and repeats its taps.
    for (; !ways.empty(); ways.pop_front()) {
      const Way way = ways.front();
      Open(type);
      if (way.scrolled) ScrollAndType(type);
      for (const Vec2 tap : way.taps) {
        rig.Tap(tap);
        rig.Step(0.4);
      }
      // Only buttons that no earlier way has seen make a longer one. With a depth of 1 nothing is
      // added here, as a way already has its one tap.
      if (way.taps.size() < deepest && UISubsystem::GetTopUI() == UISubsystem::GetUI(type)) find(way);
      if (Return(type)) ScrollAndType(type);
      Compare(type, way.name);
    }
  }

  LobbyRig rig;
  Look first;
  std::set<std::string> changing, told;
};

TEST_P(OpenedAnew, LooksAsAtFirst) {
  const char *one = std::getenv("SCREEN"), *deep = std::getenv("DEEP");
  const auto& screens = ScreenTable::Ins().All();
  int opened = 0;
  // Part 3 takes the screens 3, 15, 27 and so on. With SCREEN set every part searches the whole
  // table for that name, so running one part is enough.
  for (std::size_t i = one ? 0 : GetParam(); i < screens.size(); i += one ? 1 : kShare) {
    const ScreenType& type = *screens[i].row.type;
    const ScreenWay* way = WayTo(type.name);
    if (one ? type.name != one : !screens[i].path.starts_with("GuiPrefab/")) continue;
    // The main screen is where Leave ends, so it can't be left and opened like the others.
    if (&type == &kScreenType<DepotMainUILogic> || (way && !way->open)) continue;
    SCOPED_TRACE(type.name);
    changing.clear();
    told.clear();
    first = OpenFirst(type);
    if (first.empty()) continue;  // it is part of another one
    ++opened;
    deep ? UseEach(type, std::size_t(std::atoi(deep))) : UseAll(type);
  }
  // Otherwise a share in which no screen opens, or a misspelt SCREEN, would pass without having
  // tested anything.
  EXPECT_GT(opened, 0);
  Leave();
}

// The end of the range is excluded: the parts are 0 to 11. kShare is their number, not the number
// of screens in one.
INSTANTIATE_TEST_SUITE_P(, OpenedAnew, testing::Range(std::size_t(0), kShare));

}  // namespace
