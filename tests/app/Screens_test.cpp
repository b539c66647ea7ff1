#include "app/Screens.h"

#include "engine/components.h"
#include "engine/ui/label.h"
#include "engine/ui/problems.h"
#include "engine/ui/touch.h"
#include "tests/rig/UiRig.h"
#include "ui/ScreenTable.h"

#include <gtest/gtest.h>

#include <cstdlib>

using namespace engine;

namespace {

// Reports texts that had to shrink, and texts and touch areas that aren't completely on the screen.
void CheckSizes(const Node& node) {
  const Vec3 scale = node.WorldScale();
  if (!node.Active() || scale.x == 0 || scale.y == 0) return;
  if (const auto panel = node.Get<Panel>(); panel && panel->clip) return;  // its content scrolls
  const auto widget = node.Get<Widget>();
  const auto label = node.Get<Label>();
  const bool text = label && !label->Text().empty();
  if (text && label->size.x > 0) {
    constexpr float kShrunk = 1.1f;
    const Vec2 whole = label->NaturalSize();
    EXPECT_TRUE(whole.x <= label->size.x * kShrunk && whole.y <= label->size.y * kShrunk)
        << node.name << " has no room for \"" << label->Text() << '"';
  }
  if (widget && widget->size.x > 0 && (text || node.Get<TouchArea>())) {
    const auto area = widget->Area();
    const Vec2 low = ToScreen(node, {area.x, area.y});
    const Vec2 high = ToScreen(node, {area.x + widget->size.x, area.y + widget->size.y});
    const auto& screen = Module<engine::Screen>();
    EXPECT_TRUE(low.x >= -1 && low.y >= -1 && high.x <= float(screen.width) + 1 && high.y <= float(screen.height) + 1)
        << node.name << " is partly outside the screen";
  }
  for (const Node* child : node.Children()) CheckSizes(*child);
}

struct AllScreens : testing::Test {
  AllScreens() { RegisterEngineComponents(); }
  UiRig ui;
  const std::vector<ScreenTable::Entry> screens = ScreenTable::Ins().All();
};

// Every implemented screen finds all objects that it needs in its layout, and can be opened without a parameter,
// covered by another screen and shown again.
TEST_F(AllScreens, CanBeOpened) {
  class Cover final : public UIBase {};
  ScreenTable::Ins().Add(Add<Cover>(), "GuiPrefab/EmailFrame");
  for (const auto& screen : screens) {
    SCOPED_TRACE(screen.row.type->name);
    const auto open = [&] {
      UISubsystem::PushUIPlugin(*screen.row.type, {}, {});
      ui.Step(0.4);
    };
    ui.Pictures(std::string(screen.row.type->name), open);
    UISubsystem::PushUIPlugin<Cover>();
    ui.Step(0.4);
    UISubsystem::PopUIPlugin();
    ui.Step(0.4);
    UISubsystem::ClearAllUI();
    EXPECT_EQ(ui.Problems(), "");
    Module<UiProblems>().Clear();
  }
}

// In each language that players can choose. Translators can also test an unfinished one:
//   TRANSLATING=1 build/test/tests/test_app --gtest_filter='*Fit*/Russian'
class AllScreensIn : public AllScreens, public testing::WithParamInterface<SystemLanguage> {};

TEST_P(AllScreensIn, FitTheNarrowestAndTheWidestPicture) {
  const std::string language = StringMessageLoc::LanguageName(GetParam());
  if (L("ID_Languages").find(language) == std::string::npos && !std::getenv("TRANSLATING"))
    GTEST_SKIP() << language << " isn't finished";
  for (const int width : {1000, 1750}) {
    Module<engine::Screen>() = {width, 750};
    ui.Speak(GetParam());
    for (const auto& screen : screens) {
      SCOPED_TRACE(Format("{0}, {1}, {2}", screen.row.type->name, language, width));
      UISubsystem::PushUIPlugin(*screen.row.type, {}, {});
      ui.Step(0.4);
      CheckSizes(*ui.canvas);
      UISubsystem::ClearAllUI();
    }
  }
}
INSTANTIATE_TEST_SUITE_P(, AllScreensIn,
                         testing::Values(SystemLanguage::English, SystemLanguage::ChineseSimplified,
                                         SystemLanguage::Russian, SystemLanguage::Spanish, SystemLanguage::Vietnamese,
                                         SystemLanguage::Indonesian, SystemLanguage::Thai),
                         [](const auto& info) { return StringMessageLoc::LanguageName(info.param); });

}  // namespace
