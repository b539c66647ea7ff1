#pragma once

#include "engine/ui/touch_router.h"
#include "engine/ui/tween.h"
#include "lobby/stage/ComingBack.h"
#include "tests/rig/AllEvents.h"
#include "tests/rig/RichAccount.h"
#include "tests/rig/ScreenChecks.h"
#include "tests/rig/ScreenWays.h"

#include <algorithm>
#include <set>
#include <string>
#include <utility>
#include <vector>

class DepotMainUILogic;

// Something that can be seen.
struct SeenWidget {
  std::string path, what;
  engine::Vec2 pixel;
  bool Is(const SeenWidget& other) const {
    constexpr float kNear = 24;  // pixels: clocks beside it change their width
    return path == other.path && what == other.what && Length(pixel - other.pixel) < kNear;
  }
};
using ScreenLook = std::vector<SeenWidget>;

// Compares looks, apart from what changes by itself: clocks, random tips, and what holds them.
class LookDifferences {
public:
  // What only `one` has.
  ScreenLook Only(const ScreenLook& one, const ScreenLook& other) const {
    ScreenLook only;
    for (const SeenWidget& seen : one)
      if (!changing_.contains(seen.path) && (ignored_.empty() || !seen.path.starts_with(ignored_)) &&
          std::ranges::none_of(other, [&](const SeenWidget& s) { return s.Is(seen); }))
        only.push_back(seen);
    return only;
  }
  bool Same(const ScreenLook& one, const ScreenLook& other) const {
    return Only(one, other).empty() && Only(other, one).empty();
  }
  // The two were taken without any reason for a change.
  void Learn(const ScreenLook& one, const ScreenLook& other) {
    for (const ScreenLook& look : {Only(one, other), Only(other, one)})
      for (const SeenWidget& seen : look)
        for (std::size_t end = seen.path.size(); end != std::string::npos && end > 0;
             end = seen.path.rfind('/', end - 1))
          changing_.insert(seen.path.substr(0, end));
  }
  // "+" is what only `now` has, "-" what only `before` had, "~" what has moved, often because of one of those. Each
  // path is reported once.
  std::string Report(const ScreenLook& before, const ScreenLook& now) {
    constexpr std::size_t kEnough = 1000;
    std::string faults, moved;
    const auto add = [&](char sign, const ScreenLook& look, const ScreenLook& other) {
      for (const SeenWidget& seen : Only(look, other)) {
        const bool moves =
            std::ranges::any_of(other, [&](const auto& s) { return s.path == seen.path && s.what == seen.what; });
        std::string& lines = moves ? moved : faults;
        const std::string mark(1, moves ? '~' : sign);
        if (reported_.insert(mark + seen.path).second && lines.size() < kEnough)
          lines += Format("\n  {0} {1}: {2}", mark, seen.path, seen.what);
      }
    };
    add('+', now, before);
    add('-', before, now);
    return faults + moved;
  }
  // What only `before` had, apart from extensions of our server: the player's play money, the odds of draws, and the
  // ids of events, which countdowns to their ends and the tags "New" of their first days need.
  std::string Missing(const ScreenLook& before, const ScreenLook& now) const {
    constexpr std::string_view kOwn[] = {"/Wallet/", "/OddsList/", "/ItemTime/", "/ItemNew/", "/Ends/"};
    const auto isOwn = [&](const SeenWidget& seen) {
      return std::ranges::any_of(kOwn, [path = seen.path + "/"](auto part) { return path.find(part) != path.npos; });
    };
    std::string missing;
    for (const SeenWidget& seen : Only(before, now))
      if (!isOwn(seen) &&
          std::ranges::none_of(now, [&](const auto& s) { return s.path == seen.path && s.what == seen.what; }))
        missing += Format("\n  {0}: {1}", seen.path, seen.what);
    return missing;
  }
  // Leaves out everything below an object.
  void Ignore(const std::string& path) { ignored_ = path + "/"; }

private:
  std::set<std::string> changing_, reported_;
  std::string ignored_;
};

// A rich player during all events, who opens screens and compares what they show:
//
//   const ScreenLook first = rig.Open(type);
//   …
//   EXPECT_EQ(differences.Report(first, rig.Open(type)), "");
class LookRig : public LobbyRig {
public:
  LookRig() {
    Login("Ann", 40);
    MakeRich(*this);
    StartAllEvents(World().lobby);
    screen_ways::Prepare(*this);
    Step(3);
  }

  static Ref<engine::Node> RootOf(const ScreenType& type) {
    const Ref<UIBase> screen = UISubsystem::GetUI(type);
    return screen && screen->IsVisible() ? screen->GetGameObject() : nullptr;
  }
  static ScreenLook Now(const ScreenType& type) {
    ScreenLook look;
    const Ref<engine::Node> root = RootOf(type);
    if (!root) return look;
    for (const engine::ShownWidget& one : engine::ShownWidgets()) {
      const engine::Node& node = one.widget->Node();
      const engine::Vec3 at = engine::TransformPoint(engine::ToCanvas(*one.canvas, node), {});
      const bool clipped = at.x < one.clip.x || at.y < one.clip.y || at.x > one.clip.z || at.y > one.clip.w;
      if (one.alpha < 0.01f || clipped || !node.IsBelow(*root)) continue;
      const auto label = node.Get<engine::Label>();
      const std::string what = label ? label->Text() : std::string(ScreenChecks::LookOf(node));
      if (!what.empty()) look.push_back({ScreenChecks::PathOf(node), what, engine::ToScreen(node)});
    }
    return look;
  }

  // Closes all screens but the main one, as a lost connection does.
  void Leave() {
    const auto home = [this] {
      const StageType stage = StageSubsystem::CurStateType();
      const auto login = stage == StageType_Login ? Find("LoginButton") : nullptr;
      if (login) {
        engine::Module<engine::TouchRouter>().Press(*login);
        Step(5);
      }
      if (stage == StageType_Login || UIHelper::IsLoading() || UISubsystem::IsAnimationUI()) return false;
      if (stage != StageType_Depot) return StageSubsystem::EnterDepotStage(), false;
      if (ComingBack::Ins().Now() != ComingBack::Phase::Up) return false;
      if (UISubsystem::IsTop<DepotMainUILogic>()) return true;
      UISubsystem::PopAllUI();
      UISubsystem::PushUIPlugin<DepotMainUILogic>();
      Step(0.1);
      return false;
    };
    if (!Until(home)) {
      const Ref<UIBase> top = UISubsystem::GetTopUI();
      FAIL() << (top ? top->GetGameObject()->name : "nothing") << " is open instead of the main screen";
    }
    screen_ways::Leave();
  }
  ScreenLook Open(const ScreenType& type) {
    Leave();
    OpenAsPlayersDo(*this, type);
    Step(1);
    for (int wait = 0; wait < 10 && !Rests(); ++wait) Step(0.2);
    return Now(type);
  }
  ScreenLook OpenFirst(const ScreenType& type) {  // for the first time since the login
    Leave();
    UISubsystem::ClearAllUI();
    return Open(type);
  }

private:
  static bool Moves() {
    std::vector<Ref<engine::Tween>> tweens;
    for (const auto* canvas : engine::Module<engine::WidgetLayer>().canvases) canvas->Node().Collect(tweens);
    return std::ranges::any_of(
        tweens, [](const auto& tween) { return tween->Enabled() && tween->style == engine::Tween::Style::Once; });
  }
  bool Rests() {
    if (Moves()) return false;
    Step(0.1);  // rolling digits stand still for a frame before each next value
    return !Moves();
  }
};
