#include "engine/audio/mixer.h"
#include "engine/particles/system.h"
#include "engine/ui/tween.h"
#include "engine/ui/widget.h"
#include "tests/rig/AllScreens.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/motion/NumberElapseAni.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <set>
#include <string>
#include <vector>

using namespace engine;

namespace {

constexpr std::uint32_t kFuel = 2003;

bool IsBelow(const Node& node, std::string_view name) {
  for (const Node* one = &node; one; one = one->Parent().get())
    if (one->name.starts_with(name)) return true;
  return false;
}

// The names of what can be pressed.
std::vector<std::string> Controls() {
  std::vector<std::string> controls;
  for (const auto& [node, pixel] : ScreenChecks::Tappables()) {
    if (IsBelow(*node, "ActivityPage")) continue;                   // turns its pages by itself
    if (node->name == "Window" || node->name == "Panel") continue;  // backgrounds
    controls.push_back(node->name);
  }
  std::ranges::sort(controls);
  return controls;
}

// The animations and effects that are playing and end by themselves.
std::set<std::string> Playing() {
  std::set<std::string> playing;
  std::vector<Ref<Tween>> tweens;
  for (const Canvas* canvas : Module<WidgetLayer>().canvases) canvas->Node().Collect(tweens);
  for (const Ref<Tween>& tween : tweens) {
    if (!tween->Enabled() || tween->style != Tween::Style::Once) continue;
    // The digits of a countdown roll by the clock, but must not spin again.
    const auto parent = tween->Node().Parent();
    const auto digits = parent ? parent->Get<NumberElapseAni>() : nullptr;
    if (!digits || digits->Spins()) playing.insert("tween of " + tween->Node().name);
  }
  std::vector<Ref<ParticleSystem>> effects;
  for (const Canvas* canvas : Module<WidgetLayer>().canvases) canvas->Node().Collect(effects);
  for (const Ref<ParticleSystem>& effect : effects)
    if (effect->Playing() && !effect->loop) playing.insert("effect " + effect->Node().name);
  return playing;
}

// Each change of a balance refreshes all screens. The player must not notice it: the same controls can be pressed, and
// no animation, effect or sound starts. Each of the four tests opens a quarter of the screens.
constexpr std::size_t kQuarters = 4;
class Refresh : public testing::TestWithParam<std::size_t> {};

TEST_P(Refresh, ChangesNothingThatThePlayerNotices) {
  AllScreens rig;
  for (const ScreenType* type : AllScreens::Part(GetParam(), kQuarters, AllScreens::kAll)) {
    if (type == &kScreenType<FunctionUnlockUILogic>) continue;  // it is nothing but an animation
    SCOPED_TRACE(type->name);
    rig.Open(*type);
    rig.Step(1.5);  // some show their parts one after another
    for (int wait = 0; wait < 6 && !Playing().empty(); ++wait) rig.Step(0.5);
    const auto controls = Controls();
    for (int time = 0; time < 3; ++time) {
      UISoundPlayer::StopAll();
      const auto before = Playing();
      const int sounds = Module<Mixer>().PlayingCount();  // the music
      rig.Player().Give({kFuel, 1}, {.show = PROTO_ITEMPACK::emItemShowType_None});
      rig.Step(0.2);
      for (const std::string& started : Playing()) EXPECT_TRUE(before.contains(started)) << started << " starts again";
      EXPECT_LE(Module<Mixer>().PlayingCount(), sounds) << "a sound is heard";
      rig.Step(0.2);
    }
    EXPECT_EQ(Controls(), controls);
  }
}

INSTANTIATE_TEST_SUITE_P(, Refresh, testing::Range(std::size_t(0), kQuarters));

}  // namespace
