/*
 * Opens the screens of the screen table one after another, without playing up to them.
 * ScreensAlone holds the rig and the list of screens; one test checks that they open, get covered
 * and return, and ScreensAloneIn repeats the opening for each language at two widths to check
 * sizes and controls. All screens are cleared before the next one opens, so that none is judged
 * with the remains of another.
 */
#include "engine/ui/problems.h"
#include "tests/rig/ScreenWays.h"
#include "tests/rig/UiRig.h"
#include "ui/ScreenTable.h"

#include <gtest/gtest.h>

#include <cstdlib>

using namespace engine;

namespace {

struct ScreensAlone : testing::Test {
  UiRig ui;
  // A copy from the start of the test, so the Cover that is added to the table later isn't visited
  // by the loop.
  const std::vector<ScreenTable::Entry> screens = ScreenTable::Ins().All();
};

// Every screen that isn't about something (ScreenWays.h) finds all objects that it needs in its layout, and can be
// opened, covered by another screen and shown again.
TEST_F(ScreensAlone, CanBeOpened) {
  // An empty screen with a borrowed layout. It has to be in the table before it can be pushed.
  class Cover final : public UIBase {};
  ScreenTable::Ins().Add(Add<Cover>(), "GuiPrefab/EmailFrame");
  for (const auto& screen : screens) {
    if (WayTo(screen.row.type->name)) continue;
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
    // Forgets the problems of this screen; otherwise they would be reported again for each one
    // after it.
    Module<UiProblems>().Clear();
  }
}

// In each language that players can choose. Translators can also test an unfinished one:
//   TRANSLATING=1 build/quick/tests/test_app --gtest_filter='*Fit*/Russian'
class ScreensAloneIn : public ScreensAlone, public testing::WithParamInterface<SystemLanguage> {};

TEST_P(ScreensAloneIn, FitTheNarrowestAndTheWidestPicture) {
  const std::string language = StringMessageLoc::LanguageName(GetParam());
  // A language counts as finished when its name occurs in the text ID_Languages. Any value of
  // TRANSLATING lifts this, even an empty one.
  if (L("ID_Languages").find(language) == std::string::npos && !std::getenv("TRANSLATING"))
    GTEST_SKIP() << language << " isn't finished";
  // With the height of 750 these are 4:3 and 7:3.
  for (const int width : {1000, 1750}) {
    Module<engine::Screen>() = {width, 750};
    ui.Speak(GetParam());
    for (const auto& screen : screens) {
      SCOPED_TRACE(Format("{0}, {1}, {2}", screen.row.type->name, language, width));
      UISubsystem::PushUIPlugin(*screen.row.type, {}, {});
      ui.Step(0.4);
      ScreenChecks::Sizes(*ui.canvas);
      ScreenChecks::Controls();
      UISubsystem::ClearAllUI();
    }
  }
}
// The language becomes the end of the test's name, which is what the filter above selects by.
INSTANTIATE_TEST_SUITE_P(, ScreensAloneIn,
                         testing::Values(SystemLanguage::English, SystemLanguage::ChineseSimplified,
                                         SystemLanguage::Russian, SystemLanguage::Spanish, SystemLanguage::Vietnamese,
                                         SystemLanguage::Indonesian, SystemLanguage::Thai),
                         [](const auto& info) { return StringMessageLoc::LanguageName(info.param); });

}  // namespace
