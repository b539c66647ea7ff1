/*
 * Checks the guide for new players, from whole playthroughs against a local server down to single
 * steps with made-up tables and screens. The guide's position is one number, ServerSyncGuideStep:
 * tests set it before they open a screen, to begin in the middle, and read it through Reached to
 * see how far the guide came. On the screen, GuideFrame is a page of talk and MaskFrame/Mask
 * surrounds the control to tap, so a test plays by tapping what is lit. Where a battle isn't the
 * subject, BattleOver reports its end without one.
 */
#include "base/Split.h"
#include "core/log/ConsoleSubSystem.h"
#include "engine/ui/layout.h"
#include "engine/ui/touch.h"
#include "lobby/guide/FunctionGuideSubsystem.h"
#include "lobby/main/DepotMainUILogic.h"
#include "lobby/main/MainEntrances.h"
#include "localserver/garage/Equips.h"
#include "localserver/garage/Garage.h"
#include "platform/SDKChannelManager.h"
#include "scene/GameActor.h"
#include "state/lobby/GuideDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_guide.h"
#include "tests/rig/InBattle.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"
#include "ui/ScreenTable.h"
#include "widgets/dialogs/MaskData.h"
#include "widgets/growth/VehiclePanels.h"

#include <set>

// A declaration is enough, because the tests use these classes only as template arguments that
// select a screen; made-up screens are registered in their place.
class VehicleRDUILogic;
class VehicleUpgradeUILogic;

namespace {

std::uint32_t Reached() { return GuideDatas::Ins().ServerSyncGuideStep; }

// A new player who only taps the highlighted controls.
struct Newcomer : LobbyRig {
  Newcomer() { guides = true; }

  // Does at most one thing per call, and the first match wins: a page of talk, then the mask, then
  // what a battle or a promotion leaves open. The cheat comes last, so it runs only in a battle
  // with nothing to tap. Callers step the game and call this again until they are where they want
  // to be.
  void TapLit() {
    if (Shown("GuideFrame")) return Click("GuideFrame/NextButton");
    if (Shown("MaskFrame/Mask")) {
      Step(0.4);
      // Looked up after the wait, so the tap goes to where the mask is by now.
      return Tap(engine::ToScreen(*Find("MaskFrame/Mask")));
    }
    if (Shown("QuitBtn")) return Click("QuitBtn");
    if (Shown("CloseHint")) return Click("Mask");  // closes the pages about the promotion
    if (InBattle()) GameManager::GetSubsystem<ConsoleSubSystem>()->Run("Cheat win");
  }
  // Logs out and in again, so what the guide knows afterwards has been through the server. A
  // failed ASSERT_TRUE returns from this method only, and the calling test goes on.
  void ComeBack() {
    SDKChannelManager::Logout();
    ASSERT_TRUE(Until([this] { return Shown("LoginButton"); }));
    Click("LoginButton");
    ASSERT_TRUE(Until([this] { return InLobby(); }));
  }
};

// The player can pay for everything that the guide asks, and quits the game once in the middle of each lesson. Only the
// first battle is really fought.
TEST(Guide, LeadsANewPlayerThroughTheFirstBattlesToAVehicleOfTheirChoice) {
  Newcomer rig;
  rig.Login("Ann");
  std::set<std::uint32_t> leaves{204008, 204107};
  EXPECT_TRUE(rig.Until([&] {
    // erase returns 1 only the first time a step is met, so the player leaves once at each of the
    // two steps and not again after coming back to it.
    if (leaves.erase(Reached())) rig.ComeBack();
    rig.Step(0.3);
    // Step 201003 is let through to TapLit, whose tap starts the real battle. For later battles
    // the win is only counted in the career tally and reported as over, which saves the time to
    // fight them.
    if (rig.Shown("MaskFrame/Mask") && FunctionGuideSubsystem::LeadsIntoBattle() && Reached() != 201003) {
      localserver::Counter fought = rig.Player().Tally("career.battles", localserver::Period::Ever);
      ++fought;
      UIHelper::HidMask();
      FunctionGuideSubsystem::BattleOver();
    } else {
      rig.TapLit();
    }
    return GuideDatas::IsFinished();
  })) << "the guide stopped at step "
      << Reached();
  EXPECT_EQ(rig.Player().Level(), 4u);
  EXPECT_TRUE(localserver::Garage::Find(rig.Player(), 110030)) << "Plover";
  std::uint32_t raised = 0;
  // Adds up the levels above the first: weapons at levels 2, 1 and 1 give 1, so the guide has paid
  // for exactly one upgrade.
  for (const PROTO_VEHICLE::stEquip& weapon : localserver::Equips::All(rig.Player())) raised += weapon.Level - 1;
  EXPECT_EQ(raised, 1u);
  rig.Step(10);  // first the friends' button flies to its place
  EXPECT_TRUE(FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::Team)))
      << "functions wait for the end of the guide";
  EXPECT_FALSE(FunctionGuideSubsystem::IsLeading());
}

// The player quits the game once at each step, and the guide continues there after the next login.
TEST(Guide, ContinuesAfterALogin) {
  Newcomer rig;
  rig.Login("Ann");
  std::set<std::uint32_t> steps;
  EXPECT_TRUE(rig.Until([&] {
    // insert tells whether the step is new. The set thus collects the path of the guide and limits
    // the logouts to one per step.
    if (steps.insert(Reached()).second) rig.ComeBack();
    rig.Step(0.3);
    if (rig.Shown("MaskFrame/Mask"))
      FunctionGuideSubsystem::BattleOver();  // skips the battle itself
    else
      rig.TapLit();
    return steps.contains(201101);  // the next lesson
  }));
  // Sets compare in sorted order, so this checks which steps were met, not their sequence. The 0
  // is the value before the guide has reached its first step.
  EXPECT_EQ(steps, (std::set<std::uint32_t>{0, 201001, 201002, 201003, 209000, 201101}));
}

// An earlier version of the game had more steps.
TEST(Guide, ContinuesBehindStepsThatWereLeftOut) {
  PlayerRig ui;
  constexpr int kLeftOut = 4;
  int leftOut = 0;
  for (const StdFunctionGuideStep& row : GetMetaDataMap<StdFunctionGuideStep>()) {
    if (row.etype != kLeftOut) continue;
    ++leftOut;
    GuideDatas::Ins().ServerSyncGuideStep = std::uint32_t(row.id);
    // Resuming at a row that was left out must lead to a row that exists and is still in use, or
    // the player's guide would be stuck after the update.
    const auto* next =
        FunctionGuideSubsystem::GetFunctionGuideStep(std::uint32_t(FunctionGuideSubsystem::StepToResume()));
    ASSERT_TRUE(next) << row.id;
    EXPECT_NE(next->etype, kLeftOut) << row.id;
  }
  // Without such rows the loop would check nothing and pass.
  EXPECT_GT(leftOut, 0);
}

TEST(Guide, CanBeSkipped) {
  Newcomer rig;
  rig.Login("Ann");
  ASSERT_TRUE(rig.Until([&] {
    rig.Step(0.3);
    rig.TapLit();
    return rig.Shown("SkipButton");
  }));
  rig.Step(0.5);
  // A tap at the button's place goes to whatever lies on top there, which is the mask while the
  // guide runs. After the skip the same button has to work.
  rig.Tap(engine::ToScreen(*rig.Find("HelpButton")));
  rig.Step(0.5);
  EXPECT_FALSE(rig.Shown("HelpFrame")) << "the guide's mask must block this button";
  rig.Click("SkipButton");
  rig.Step(0.5);
  rig.Click("HelpButton");
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("HelpFrame"); }));
  // A new login shows that the skip was stored and doesn't just hold for this session.
  rig.ComeBack();
  EXPECT_TRUE(GuideDatas::IsFinished());
}

TEST(Guide, EndsAtOnceByACommand) {
  Newcomer rig;
  rig.Login("Ann");
  ASSERT_TRUE(rig.Until([&] {
    rig.Step(0.1);
    return FunctionGuideSubsystem::IsLeading();
  }));
  GameManager::GetSubsystem<ConsoleSubSystem>()->Run("CloseGuide");
  rig.Step(3);
  EXPECT_TRUE(GuideDatas::IsFinished());
  EXPECT_FALSE(FunctionGuideSubsystem::IsLeading());
}

// ---- lessons on other screens, made up for these tests

struct GuideTest : testing::Test {
  PlayerRig ui{{Subsystem<FunctionGuideSubsystem>("FunctionGuideSubsystem")}};
  // A small chain of steps; a row may stop before its last columns. Step 201102 lights component
  // 1, the help button, and leads to 204000, which lights component 3 on the help screen and names
  // component 1 as the way there. Step 204001 points at component 9, which no screen has. Steps
  // 201300 and 201500 have no mask and go on by themselves, and 201502 has no successor.
  TestTables tables{{{&StdFunctionGuideStep::kClass,
                      "id etype nextGuideId OpenMask self_component_id autoNextStep trigger_components\n"
                      "201102 2 204000 1 1\n204000 2 204001 1 3 0 1\n204001 2 201502 1 9 0 1\n"
                      "209100 3 201300\n201300 2 201500 0 0 1\n201500 2 201502 0 0 1\n201502 2\n"},
                     {&StdFunctionGuidePath::kClass,
                      "id component_path\n1 MainFrame/HelpButton\n3 HelpFrame/CloseButton\n9 HelpFrame/Gone\n"}}};
  // The step has to be set before the main screen opens, since the guide then goes on from it.
  void StartAt(int step) {
    GuideDatas::Ins().ServerSyncGuideStep = std::uint32_t(step);
    UISubsystem::PushUIPlugin<DepotMainUILogic>();
    ui.Step(2.5);
  }
};

TEST_F(GuideTest, SkipsLessonsWhoseScreensDontExist) {
  ScreenTable::Ins() = {};
  // The row of 209100 names 201300 as its successor. With no screens registered that lesson is
  // passed over, and the result is the step behind it, 201500.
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

TEST_F(GuideTest, TapsTheControlsThatLeadBackToAStep) {
  StartAt(204000);
  // The step's target is on the help screen, but the player is on the main screen. The guide taps
  // the trigger component, the help button, without the player doing anything.
  ui.Step(4);
  EXPECT_TRUE(ui.Shown("HelpFrame"));
  EXPECT_TRUE(ui.Shown("MaskFrame/Mask"));
}

TEST_F(GuideTest, EndsIfItsTargetNeverAppears) {
  StartAt(204001);
  // 7.5 seconds after the start, with those in StartAt, the guide still looks for the target;
  // after 21.5 it must have given up, or the player would be held forever.
  ui.Step(5);
  EXPECT_FALSE(GuideDatas::IsFinished());
  ui.Step(14);
  EXPECT_TRUE(GuideDatas::IsFinished());
  EXPECT_FALSE(ui.Shown("MaskFrame"));
}

TEST_F(GuideTest, PausesWhileAnotherScreenCoversIt) {
  StartAt(201102);
  ASSERT_TRUE(ui.Shown("MaskFrame/Mask"));
  UIHelper::ShowRuleDes({.Title = "Something", .Rule = "else"});
  // A long wait under another screen must neither end the guide nor move it to the next step.
  ui.Step(15);
  EXPECT_FALSE(ui.Shown("MaskFrame/Mask"));
  ui.Click("CloseButton");
  ui.Step(1);
  EXPECT_TRUE(ui.Shown("MaskFrame/Mask")) << "the guide must continue at the same step";
  EXPECT_EQ(Reached(), 201102u);
}

TEST_F(GuideTest, FindsATargetThatWasCoveredWhenItsStepBegan) {
  StartAt(201102);
  // Shows the mask again for the same step while the first one already lies over the button. The
  // covered button must still be found and stay usable.
  UIHelper::ShowMask({.Step = FunctionGuideSubsystem::GetFunctionGuideStep(201102)});
  ui.Step(0.2);
  EXPECT_TRUE(ui.Shown("MaskFrame/Mask"));
  ui.Click("HelpButton");
  ui.Step(2);
  EXPECT_EQ(Reached(), 204000u);
}

// ---- the game's own lessons, with made-up screens where the real ones don't exist yet

struct Garage : Screen {  // VehicleUpgradeUILogic
  void LoadResource() override { ClosesWith("BackButton"); }
};
struct Research : Screen {  // VehicleRDUILogic
  void LoadResource() override {
    ClosesWith("CloseButton");
    need("ViewButton").click(this, &Research::View);
  }
  void View() { UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(); }
};

// The game's own guide tables with two made-up vehicle screens. The constructor empties the table
// of screens, adds its own and only then registers the real ones, so that the made-up screens come
// first for their classes.
struct Lessons : PlayerRig {
  Lessons() : PlayerRig({Subsystem<FunctionGuideSubsystem>("FunctionGuideSubsystem")}) {
    ScreenTable::Ins() = {};  // only the first screen of a class counts
    // Indentation nests the controls, and names such as UpgradeButton occur under several parents,
    // as the guide's paths expect. The buttons at the bottom are 90 wide and 100 apart, so none
    // overlaps its neighbour and a tap hits just one.
    Written<Garage>(kScreenType<VehicleUpgradeUILogic>, "VehicleAdvanceFrame", R"(
  WeaponSlotItem      button 90x50 at=-300,250
  EquipUpgrade        box fill
    ChangeButton      button 90x50 at=-200,250
    UpgradeButton     button 90x50 at=-100,250
    CloseButton       button 90x50 at=-100,0
  WeaponList          box fill
    ChangeButton      button 90x50 at=0,250
  PartsGrid           row 500x50 at=0,150
    PartsItem         button 90x50
    PartsItem         button 90x50
    PartsItem         button 90x50
    PartsItem         button 90x50
  PartRD              box fill
    UpgradeButton     button 90x50 at=100,250
  LevelUpButton       button 90x50 at=200,250
  StartLevelUpButton  box fill
    UpgradeButton     button 90x50 at=300,250
  BackButton          button 90x50 at=-400,250
)");
    Written<Research>(kScreenType<VehicleRDUILogic>, "VehicleRDFrame", R"(
  VavovaButton        button 90x50 at=-200,250
  RDVehicleType       box fill
    ItemProfile       button 90x50 at=-100,250
  ViewButton          button 90x50 at=0,250
  CloseButton         button 90x50 at=-400,250
)");
    RegisterUILogic();
    MainEntrances::Ins().Add({.name = "DetailsButton", .order = 1, .open = Opens<VehicleUpgradeUILogic>()});
    // Does nothing when tapped: the guide only needs a button of this name to point at.
    MainEntrances::Ins().Add({.name = "Vehicle110030", .order = 2, .open = {.run = [] {}}});
    GlobalDatas::Datas().SetMilitaryrank(2);
    FunctionUnlockManager::Init(2);
  }
  // The text in objects begins with a line break, so the name and "box fill modal" become the
  // first line, the root, and the indented lines its children.
  template <class T> static void Written(const ScreenType& type, std::string name, std::string_view objects) {
    engine::Module<engine::Layouts>().Put(name, name + " box fill modal" + std::string(objects));
    ScreenTable::Ins().Add({&type, [] { return std::unique_ptr<UIBase>(std::make_unique<T>()); }}, "GuiPrefab/" + name);
  }
};

TEST(Guide, TeachesOtherScreensOnceTheyExist) {
  Lessons ui;
  GuideDatas::Ins().ServerSyncGuideStep = 209000;  // the first battle is over
  UISubsystem::PushUIPlugin<DepotMainUILogic>();
  std::vector<std::uint32_t> battles;
  // At most 600 rounds of 0.4 seconds, 240 in all, so a guide that is stuck ends in a failed
  // comparison.
  for (int i = 0; i < 600 && !GuideDatas::IsFinished(); ++i) {
    ui.Step(0.4);
    if (ui.Shown("GuideFrame/NextButton")) {
      ui.Click("GuideFrame/NextButton");
    } else if (ui.Shown("MaskFrame/Mask") && FunctionGuideSubsystem::LeadsIntoBattle()) {
      UIHelper::HidMask();
      FunctionGuideSubsystem::BattleOver();
      // Noted after BattleOver, so the list holds the steps that the battles led to.
      battles.push_back(Reached());
    } else if (ui.Shown("MaskFrame/Mask")) {
      ui.Tap(engine::ToScreen(*ui.Find("MaskFrame/Mask")));
    }
  }
  EXPECT_EQ(battles, (std::vector<std::uint32_t>{209100, 209300}));
  EXPECT_EQ(GuideDatas::Ins().ServerSyncGuideStep, GuideDatas::kEnd);
}

// If a control has been renamed, the guide skips the rest of its lesson.
TEST(Guide, ContinuesWithTheBattleIfALessonFails) {
  Lessons ui;
  GuideDatas::Ins().ServerSyncGuideStep = 204008;
  // Replaces the layout under the same name and keeps only the way back, so the lesson's controls
  // can't be found.
  engine::Module<engine::Layouts>().Put("VehicleAdvanceFrame",
                                        "VehicleAdvanceFrame box fill\n  BackButton button 90x50 at=-400,250\n");
  UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>();
  ui.Step(1);
  FunctionGuideSubsystem::SetFunctionGuide(204008);
  ui.Step(12);
  EXPECT_EQ(Reached(), 201200u);
  EXPECT_FALSE(ui.Shown("MaskFrame"));
  ui.Click("BackButton");
  UISubsystem::PushUIPlugin<DepotMainUILogic>();
  ui.Step(3);
  EXPECT_TRUE(ui.Shown("MaskFrame/Mask")) << "the mask must be around the play button";
}

// Fails if a control that the guide explains has been renamed.
TEST(Guide, FindsItsTargetsOnAllExistingScreens) {
  PlayerRig ui;
  std::set<std::int64_t> needed;  // screens of lessons that can be held
  // Follows the guide from its first step as the game would, with lessons left out whose screens
  // don't exist, and ends where no row follows.
  for (const auto* step = FunctionGuideSubsystem::GetFunctionGuideStep(201000); step;
       step = FunctionGuideSubsystem::GetFunctionGuideStep(std::uint32_t(FunctionGuideSubsystem::NextStep(*step))))
    needed.insert(step->self_component_id);
  int found = 0;
  for (const StdFunctionGuidePath& row : GetMetaDataMap<StdFunctionGuidePath>()) {
    // "HelpFrame/CloseButton" gives the screen "HelpFrame" and the rest "CloseButton".
    const std::size_t slash = row.component_path.find('/');
    const std::string screen = row.component_path.substr(0, slash), below = row.component_path.substr(slash + 1);
    const bool main = screen == "MainFrame";  // its buttons are added by the features
    // The slash belongs to the comparison, or a longer name with the same ending would match too.
    const bool written = std::ranges::any_of(ScreenTable::Ins().All(),
                                             [&](const auto& one) { return one.path.ends_with("/" + screen); });
    // A row is left out only if its screen isn't written and no lesson that can be held needs it.
    if ((main || !written) && !needed.contains(row.id)) continue;
    if (below == "Vehicle110030") continue;  // the player has this vehicle by then
    const Ref<engine::Node> root =
        engine::Module<engine::Layouts>().Make(screen, &GameActor::GetCachedUICamera()->Node());
    const bool garage = screen == "VehicleAdvanceFrame";  // other features add panels to it
    if (garage)
      for (const VehiclePanels::Row& panel : VehiclePanels::Ins().Panels()) panel.Make(root);
    if (main) engine::Module<engine::Layouts>().Make("VehiclePropertyUILogic", root);
    const bool missing = garage && below.find('/') != below.npos;  // a lesson is skipped until all its panels exist
    Ref<engine::Node> node = root;
    // Goes down one name at a time. "PartsItem#2" is looked up as "PartsItem"; once a name isn't
    // found, node stays empty and the remaining names are ignored.
    ForEachPart(below, "/", [&](std::string_view name) {
      if (node)
        node = UIBinding::GetUIGameObject(node, name.substr(0, name.find('#')));  // lists have only one cell here
    });
    const MainEntrance* button = main ? MainEntrances::Ins().Find(below) : nullptr;
    // Three things count as found: the control itself, a garage panel that is still missing and
    // that no current lesson needs, or a main button that a feature adds and whose target is
    // written.
    EXPECT_TRUE(node || (missing && !needed.contains(row.id)) || (button && MainEntrances::IsWritten(button->open)))
        << "row " << row.id << ": " << row.component_path;
    engine::DestroyNow(root);
    ++found;
  }
  EXPECT_GT(found, 0);
}

// Screenshots of the guide in the game.
TEST(GuideLooks, Pictures) {
  PlayerRig ui{{Subsystem<FunctionGuideSubsystem>("FunctionGuideSubsystem")}};
  GlobalDatas::Datas().Name = "Steel Fox";
  GlobalDatas::Datas().SetMilitaryrank(1);
  // One step that talks and one that shows the mask, each set before the main screen opens.
  for (const auto& [name, step] : {std::pair("guide-talk", 201001u), {"guide-mask", 201003u}})
    ui.Pictures(name, [&] {
      GuideDatas::Ins().ServerSyncGuideStep = step;
      UISubsystem::PushUIPlugin<DepotMainUILogic>();
      ui.Step(2.5);
    });
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
