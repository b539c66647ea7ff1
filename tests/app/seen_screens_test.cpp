// What players see when they look around in a screen, with its tabs, sub-pages and cells opened: no text or picture is
// missing, and each button does something. Layouts mark what may be empty with `optional` (ui/README.md).
#include "engine/ui/preview.h"
#include "tests/rig/AllScreens.h"

#include <map>
#include <set>
#include <string>

namespace {

// Each test opens a part of the screens.
constexpr std::size_t kShares = 8;

struct SeenScreens : testing::TestWithParam<std::size_t> {
  SeenScreens() : rig(0, {}, [] { engine::Module<engine::Samples>().wanted = true; }) {}

  void Look(const std::string& after) {
    auto blanks = ScreenChecks::Blanks();
    if (blanks.empty()) return;
    rig.Step(1.5);  // some are filled by an answer of the server, or by an animation
    const auto still = ScreenChecks::Blanks();
    for (const auto& [path, how] : blanks)
      if (still.contains(path) && reported.insert(ScreenChecks::WithoutDigits(path)).second)
        ADD_FAILURE() << path << ' ' << how << " after " << after;
  }

  void LookAround(const ScreenType& type) {
    constexpr int kMost = 60;
    constexpr std::size_t kOfEachKind = 8;
    AllScreens::KnownButtons known;
    Look("it has opened");
    for (int taps = 0; taps < kMost && (rig.ReturnTo(type) || rig.Open(type)); ++taps) {
      const auto button = rig.NextButton(type, known, kOfEachKind);
      if (!button) break;
      const std::string name = button->node->name;
      rig.Tap(button->pixel);
      rig.Step(0.5);
      Look("a tap on " + name);
    }
  }

  AllScreens rig;
  std::set<std::string> reported;
};

TEST_P(SeenScreens, AreComplete) {
  for (const ScreenType* type : AllScreens::Part(GetParam(), kShares)) {
    SCOPED_TRACE(type->name);
    if (rig.Open(*type)) LookAround(*type);
  }
}
INSTANTIATE_TEST_SUITE_P(, SeenScreens, testing::Range(std::size_t(0), kShares));

}  // namespace
