// A screen's golden button is what the player can do there. One that only leads to another page draws the eye away from
// that, and isn't golden.
#include "tests/rig/AllScreens.h"

#include "net/session/NetSession.h"

namespace {

constexpr std::size_t kGoldenParts = 6;  // each test taps the buttons of some screens

struct GoldenButtons : testing::TestWithParam<std::size_t> {
  GoldenButtons() {
    NetTap::Ins().sent += [this](SocketType, const MessageObject&) { asks = true; };
    rig.wanted = [](const engine::Node& button) { return ScreenChecks::LookOf(button) == "button.main"; };
  }
  bool asks = false;  // the server for something
  AllScreens rig;
};

TEST_P(GoldenButtons, DoMoreThanOpenAnotherPage) {
  rig.ForEachButton(GetParam(), kGoldenParts, [this](const AllScreens::Way& way) {
    const Ref<UIBase> before = UISubsystem::GetTopUI();
    asks = false;
    rig.Tap(way.taps.back());
    rig.Step(0.3);
    if (asks || !AllScreens::InHall()) return;
    rig.Step(0.5);
    if (asks) return;  // after an animation
    const Ref<UIBase> now = UISubsystem::GetTopUI();
    const Ref<engine::Node> root = now ? now->GetGameObject() : nullptr;
    if (!root || now == before || ScreenChecks::LookOf(*root) == "dim") return;  // or there is a question first
    ADD_FAILURE() << way.name << " only leads to " << now->GetUIID();
  });
}
INSTANTIATE_TEST_SUITE_P(, GoldenButtons, testing::Range(std::size_t(0), kGoldenParts));

}  // namespace
