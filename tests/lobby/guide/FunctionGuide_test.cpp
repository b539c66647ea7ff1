#include "battle/arena/GameArenaManager.h"
#include "core/log/ConsoleSubSystem.h"
#include "engine/ui/touch.h"
#include "lobby/GuideDatas.h"
#include "lobby/guide/FunctionGuideSubsystem.h"
#include "lobby/main/DepotMainUILogic.h"
#include "lobby/unlock/FunctionUnlockManager.h"
#include "platform/SDKChannelManager.h"
#include "tables/rows_guide.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"

#include <set>

namespace {

std::uint32_t Reached() { return GuideDatas::Ins().ServerSyncGuideStep; }

// A new player who does nothing but tap what is lit.
struct Newcomer : LobbyRig {
  Newcomer() { guides = true; }

  void TapLit() {
    if (Shown("GuideFrame")) return Click("GuideFrame/NextButton");
    if (Shown("MaskFrame/Mask")) {
      Step(0.4);
      return Tap(engine::ToScreen(*Find("MaskFrame/Mask")));
    }
    if (Shown("QuitBtn")) return Click("QuitBtn");
    if (Shown("CloseHint")) return Click("Mask");  // he reads what his new rank brings
    const GameArenaManager* arena = GameArenaManager::Manager();
    if (StageSubsystem::CurStateType() == StageType_Arena && arena && arena->IsGameReady() && !UIHelper::IsLoading())
      GameManager::GetSubsystem<ConsoleSubSystem>()->Run("Cheat win");
  }
  void ComeBack() {
    SDKChannelManager::Logout();
    ASSERT_TRUE(Until([this] { return Shown("LoginButton"); }));
    Click("LoginButton");
    ASSERT_TRUE(Until([this] { return InLobby(); }));
  }
};

TEST(Guide, LeadsANewcomerThroughHisFirstBattle) {
  Newcomer rig;
  rig.Login("Ann");
  EXPECT_TRUE(rig.Until([&] {
    rig.Step(0.3);
    rig.TapLit();
    return FunctionGuideSubsystem::IsFunctionGuideFinish();
  }));
  EXPECT_EQ(rig.Player().Level(), 2u);
  rig.Step(6);
  EXPECT_TRUE(FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::Team))) << "it waited for the guide's end";
  EXPECT_FALSE(FunctionGuideSubsystem::IsLeading());
}

// At each step he leaves the game once, and is led on from there.
TEST(Guide, LeadsOnWhoeverComesBack) {
  Newcomer rig;
  rig.Login("Ann");
  std::set<std::uint32_t> steps;
  EXPECT_TRUE(rig.Until([&] {
    if (steps.insert(Reached()).second) rig.ComeBack();
    rig.Step(0.3);
    if (rig.Shown("MaskFrame/Mask")) FunctionGuideSubsystem::BattleOver();  // as if he had fought
    else rig.TapLit();
    return FunctionGuideSubsystem::IsFunctionGuideFinish();
  }));
  EXPECT_EQ(steps, (std::set<std::uint32_t>{0, 201001, 201002, 201003, 209000, 201501}));
}

TEST(Guide, WhoSkipsItIsFree) {
  Newcomer rig;
  rig.Login("Ann");
  ASSERT_TRUE(rig.Until([&] {
    rig.Step(0.3);
    rig.TapLit();
    return rig.Shown("SkipButton");
  }));
  rig.Step(0.5);
  rig.Tap(engine::ToScreen(*rig.Find("HelpButton")));
  rig.Step(0.5);
  EXPECT_FALSE(rig.Shown("HelpFrame")) << "it lies in the dark";
  rig.Click("SkipButton");
  rig.Step(0.5);
  rig.Click("HelpButton");
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("HelpFrame"); }));
  rig.ComeBack();
  EXPECT_TRUE(FunctionGuideSubsystem::IsFunctionGuideFinish());
}

// ---- lessons on other screens, with made-up ones

struct GuideTest : testing::Test {
  PlayerRig ui{{Subsystem<FunctionGuideSubsystem>("FunctionGuideSubsystem")}};
  TestTables tables{{{&StdFunctionGuideStep::kClass,
                      "id etype nextGuideId OpenMask self_component_id autoNextStep trigger_components\n"
                      "201102 2 204000 1 1\n204000 2 204001 1 3 0 1\n204001 2 201502 1 9 0 1\n"
                      "209100 3 201300\n201300 2 201500 0 0 1\n201500 2 201502 0 0 1\n201502 2\n"},
                     {&StdFunctionGuidePath::kClass,
                      "id component_path\n1 MainFrame/HelpButton\n3 HelpFrame/CloseButton\n9 HelpFrame/Gone\n"}}};
  void StartAt(int step) {
    GuideDatas::Ins().ServerSyncGuideStep = std::uint32_t(step);
    UISubsystem::PushUIPlugin<DepotMainUILogic>();
    ui.Step(2.5);
  }
};

TEST_F(GuideTest, LeavesOutLessonsWhoseScreensArentWritten) {
  const StdFunctionGuideStep& fought = *FunctionGuideSubsystem::GetFunctionGuideStep(209100);
  EXPECT_EQ(FunctionGuideSubsystem::NextStep(fought), 201500);
}

TEST_F(GuideTest, FollowsThePlayerToAnotherScreen) {
  StartAt(201102);
  ui.Click("HelpButton");
  ui.Step(2);
  EXPECT_EQ(Reached(), 204000u);
  EXPECT_TRUE(ui.Shown("MaskFrame/Mask"));
}

TEST_F(GuideTest, TapsItsWayBackToAStep) {
  StartAt(204000);
  ui.Step(4);
  EXPECT_TRUE(ui.Shown("HelpFrame"));
  EXPECT_TRUE(ui.Shown("MaskFrame/Mask"));
}

TEST_F(GuideTest, EndsWhenItsTargetNeverComes) {
  StartAt(204001);
  ui.Step(5);
  EXPECT_FALSE(FunctionGuideSubsystem::IsFunctionGuideFinish());
  ui.Step(14);
  EXPECT_TRUE(FunctionGuideSubsystem::IsFunctionGuideFinish());
  EXPECT_FALSE(ui.Shown("MaskFrame"));
}

// For eyes, as the game has it.
TEST(GuideLooks, Pictures) {
  PlayerRig ui{{Subsystem<FunctionGuideSubsystem>("FunctionGuideSubsystem")}};
  GlobalDatas::Datas().Name = "Steel Fox";
  GlobalDatas::Datas().SetMilitaryrank(1);
  for (const auto& [name, step] : {std::pair("guide-talk", 201001u), {"guide-mask", 201003u}})
    ui.Pictures(name, [&] {
      GuideDatas::Ins().ServerSyncGuideStep = step;
      UISubsystem::PushUIPlugin<DepotMainUILogic>();
      ui.Step(2.5);
    });
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
