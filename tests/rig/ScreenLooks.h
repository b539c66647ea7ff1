#pragma once

#include "engine/ui/tween.h"
#include "tests/rig/AllScreens.h"

#include <algorithm>
#include <set>
#include <string>
#include <vector>

// Something that can be seen.
struct SeenWidget {
  std::string path, what;
  engine::Vec2 pixel;
  bool Is(const SeenWidget& other) const {
    constexpr float kNear = 24;  // pixels: clocks beside it change their width
    return path == other.path && Says(other) && Length(pixel - other.pixel) < kNear;
  }
  // Hours may have passed: "4 d 15 h" is the same as "4 d 14 h". The spaces in them don't break.
  bool Says(const SeenWidget& other) const {
    const bool hours =
        what.find("\u00A0d ") != what.npos && what.ends_with("\u00A0h") && other.what.ends_with("\u00A0h");
    return what == other.what ||
           (hours && ScreenChecks::WithoutDigits(what) == ScreenChecks::WithoutDigits(other.what));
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
      if (!changing_.contains(seen.path) &&
          std::ranges::none_of(ignored_, [&](const auto& path) { return seen.path.starts_with(path); }) &&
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
  // What only `before` had, apart from extensions of our server: the player's play money, the free fuel, the odds of
  // draws, voice chat, and the ids of events, which countdowns to their ends, the tags "New" of their first days and
  // the numbers on red dots need.
  std::string Missing(const ScreenLook& before, const ScreenLook& now) const {
    constexpr std::string_view kOwn[] = {
        "/Wallet/",
        "/ActivityGetEnergyLogic/Place/Gift/Amount/",
        "/OddsList/",
        "/Voices/",
        "/ItemTime/",
        "/ItemNew/",
        "/Ends/",
        "RedPoint/Count/",
        "/WelfareItem/Content1Lab/",
        "WelfareLifeCardFrame/Window/PopupBody/Body/Vehicle/"};  // a card's vehicle that the player has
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
  void Ignore(const std::string& path) { ignored_.insert(path + "/"); }

private:
  std::set<std::string> changing_, reported_, ignored_;
};

// What a screen shows, to compare it with what it showed before:
//
//   const ScreenLook first = screen_looks::Open(rig, type);
//   …
//   EXPECT_EQ(differences.Report(first, screen_looks::Open(rig, type)), "");
namespace screen_looks {

inline Ref<engine::Node> RootOf(const ScreenType& type) {
  return AllScreens::IsOpen(type) ? UISubsystem::GetUI(type)->GetGameObject() : nullptr;
}
inline ScreenLook Now(const ScreenType& type) {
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

inline bool Moves() {
  std::vector<Ref<engine::Tween>> tweens;
  for (const auto* canvas : engine::Module<engine::WidgetLayer>().canvases) canvas->Node().Collect(tweens);
  return std::ranges::any_of(
      tweens, [](const auto& tween) { return tween->Enabled() && tween->style == engine::Tween::Style::Once; });
}
inline bool Rests(AllScreens& rig) {
  if (Moves()) return false;
  rig.Step(0.1);  // rolling digits stand still for a frame before each next value
  return !Moves();
}

inline ScreenLook Open(AllScreens& rig, const ScreenType& type) {
  rig.Leave();
  rig.OpenNext(type);
  for (int wait = 0; wait < 10 && !Rests(rig); ++wait) rig.Step(0.2);
  return Now(type);
}
inline ScreenLook OpenFirst(AllScreens& rig, const ScreenType& type) {  // for the first time since the login
  rig.Leave();
  UISubsystem::ClearAllUI();
  return Open(rig, type);
}

}  // namespace screen_looks
