#include "app/Screens.h"

#include "engine/components.h"
#include "engine/ui/problems.h"
#include "tests/rig/UiRig.h"
#include "ui/ScreenTable.h"

#include <gtest/gtest.h>

namespace {

// Every screen that is written finds all that it looks for in its layout, and bears to be opened without a parameter, to
// be covered and to come back.
TEST(AllScreens, CanBeOpened) {
  UiRig ui;
  engine::RegisterEngineComponents();
  class Cover final : public UIBase {};
  ScreenTable::Ins().Add(Add<Cover>(), "GuiPrefab/EmailFrame");
  const std::vector<ScreenTable::Entry> screens = ScreenTable::Ins().All();
  for (const auto& screen : screens) {
    SCOPED_TRACE(screen.row.type->name);
    ui.Pictures(std::string(screen.row.type->name), [&] {
      UISubsystem::PushUIPlugin(*screen.row.type, {}, {});
      ui.Step(0.4);
    });
    UISubsystem::PushUIPlugin<Cover>();
    ui.Step(0.4);
    UISubsystem::PopUIPlugin();
    ui.Step(0.4);
    UISubsystem::ClearAllUI();
    EXPECT_EQ(ui.Problems(), "");
    engine::Module<engine::UiProblems>().Clear();
  }
}

}  // namespace
