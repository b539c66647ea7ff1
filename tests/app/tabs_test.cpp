// Each tab and filter has a content of its own.
#include "tests/rig/ScreenLooks.h"

#include <algorithm>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace {

using engine::Node;

// Each test opens a part of the screens.
constexpr std::size_t kTabShares = 8;

// Tabs are grouped into strips by the path of their parent. For each strip the test taps one tab
// after another and compares what the rest of the screen shows, so two tabs with equal contents
// are found without knowing what either should hold.
struct Tabs : testing::TestWithParam<std::size_t> {
  struct Strip {
    std::string path;
    std::vector<ScreenChecks::Tappable> tabs;  // some screens also let the player tap the chosen one
  };
  // The tabs that can be tapped now, by what holds them.
  static std::vector<Strip> Strips(const Node& root) {
    std::vector<Strip> strips;
    for (const ScreenChecks::Tappable& one : ScreenChecks::Tappables()) {
      const auto sample = one.node->Get<engine::Sample>();
      if (!one.node->IsBelow(root) || ScreenChecks::LookOf(*one.node) != "tab" || (sample && sample->optional))
        continue;
      const std::string path = ScreenChecks::PathOf(*one.node->Parent());
      auto strip = std::ranges::find(strips, path, &Strip::path);
      if (strip == strips.end()) strip = strips.insert(strip, {path, {}});
      strip->tabs.push_back(one);
    }
    return strips;
  }
  ScreenLook LookBeside(const ScreenType& type, const std::string& strip) {
    rig.Step(0.6);
    // After the first 0.6 s this waits at most another 2 s. A screen that never rests is compared
    // as it is.
    for (int wait = 0; wait < 10 && !screen_looks::Rests(rig); ++wait) rig.Step(0.2);
    ScreenLook look = screen_looks::Now(type);
    for (const engine::ShownWidget& one : engine::ShownWidgets())
      if (const auto picture = one.widget->Node().Get<engine::Picture>(); picture && picture->texture)
        look.push_back({ScreenChecks::PathOf(one.widget->Node()), Format("{0}", std::size_t(picture->texture.get()))});
    // The strip itself changes with the chosen tab and would make every look differ. The slash
    // keeps neighbours: "a/tab" removes "a/tab/x" but not "a/tabs/x".
    std::erase_if(look, [&strip](const SeenWidget& one) { return one.path.starts_with(strip + "/"); });
    return look;
  }

  void Compare(const ScreenType& type, const Strip& strip) {
    std::vector<std::pair<std::string, ScreenLook>> seen{{"the first one", LookBeside(type, strip.path)}};
    bool wasChosen = false;  // one of them, when the screen opened
    for (const auto& [node, pixel] : strip.tabs) {
      const std::string name = node->name;
      rig.Tap(pixel);
      // A tab that leads to another screen ends the comparison; the caller returns to this one.
      if (UISubsystem::GetTopUI() != UISubsystem::GetUI(type)) return;
      ScreenLook look = LookBeside(type, strip.path);
      const auto same =
          std::ranges::find_if(seen, [&](const auto& other) { return LookDifferences().Same(other.second, look); });
      if (same == seen.end()) {
        seen.emplace_back(name, std::move(look));
      } else if (same != seen.begin() || std::exchange(wasChosen, true)) {
        ADD_FAILURE() << strip.path << ": " << name << " shows the same as " << same->first;
        return;
      }
    }
  }

  AllScreens rig{0, {}, [] { engine::Module<engine::Samples>().wanted = true; }};
};

TEST_P(Tabs, HaveContentsOfTheirOwn) {
  for (const ScreenType* type : AllScreens::Part(GetParam(), kTabShares)) {
    if (!rig.Open(*type)) continue;
    std::set<std::string> known;
    for (bool more = true; more && rig.ReturnTo(*type);) {
      more = false;
      for (const Strip& strip : Strips(*screen_looks::RootOf(*type)))
        if (known.insert(ScreenChecks::WithoutDigits(strip.path)).second) {
          Compare(*type, strip);
          more = true;  // there may be others within
          // The taps may have replaced the nodes, so the strips are collected anew after
          // returning. The search ends when a pass finds no unknown strip.
          break;
        }
    }
  }
}
INSTANTIATE_TEST_SUITE_P(, Tabs, testing::Range(std::size_t(0), kTabShares));

}  // namespace
