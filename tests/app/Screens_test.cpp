#include "app/Screens.h"

#include "app/AppTable.h"
#include "app/free_run.h"
#include "base/Clock.h"
#include "core/app/GameStartEntrance.h"
#include "engine/components.h"
#include "engine/ui/problems.h"
#include "ui/ScreenTable.h"
#include "ui/UISubsystem.h"

#include <gtest/gtest.h>

namespace {

TEST(AllScreens, AreKnownByClass) {
  engine::Engine engine;
  RegisterUILogic();
  const ScreenTable& table = ScreenTable::Ins();
  const auto missing = table.Missing();
  std::printf("%zu screens are written, %zu aren't yet\n", table.All().size(), missing.size());
  EXPECT_EQ(table.All().size() + missing.size(), 210);
}

// Each with all that its class looks for in its layout.
TEST(AllScreens, OpenInTheRunningGame) {
  Clock::Stepped clock;
  engine::Engine engine;
  engine::RegisterEngineComponents();
  FirstStep::Ins().take = [] {};
  GameStartEntrance game(GameTable());
  const auto play = [&](double seconds) {
    for (double end = Clock::Now() + seconds; Clock::Now() < end; game.Step()) clock.Advance(1.0 / 30);
  };
  play(1);
  for (const ScreenTable::Entry& entry : ScreenTable::Ins().All()) {
    const ScreenType& type = *entry.row.type;
    UISubsystem::PushUIPlugin(type, {}, {});
    play(0.5);
    const Ref<UIBase> ui = UISubsystem::GetUI(type);
    ASSERT_TRUE(ui) << type.name;
    EXPECT_TRUE(ui->IsInitUI()) << type.name;
    UISubsystem::CloseUI(ui);
    play(0.5);
    EXPECT_FALSE(ui->IsVisible()) << type.name;
  }
  EXPECT_EQ(engine::Module<engine::UiProblems>().Text(), "");
}

}  // namespace
