// Blueprints, from the research screen.
#include "garage/blueprints/BluePrintUILogic.h"

#include "engine/ui/controls/button.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"

class StorageUILogic;

namespace blueprint_screen_test {

using namespace PROTO_BLUEPRINT;

TEST(BluePrintScreen, ImprovesBlueprintsAndTheirSkill) {
  PlayerRig ui;
  // The third number of a blueprint is its level: 101 is at 5, 102 at 2 and 105 at 4. Tanks have a
  // value of 110 and the other kinds 0, which decides below whose skill can be raised.
  TSM_BLUEPRINT_RESULT all{.bluePrintList = {{101, 1, 5, 3701}, {102, 1, 2, 3702}, {105, 1, 4, 3705}},
                           .skillList = {{1, 3711, 1}},
                           .valueRazi = 110,
                           .valueHelicopter = 0,
                           .valueVavova = 0,
                           .valueRocket = 0};
  ui.Receive(all);
  ui.Pay(PROTO_ITEMPACK::CurrencyType_BluePrint, 85);
  const auto open = [&] {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<BluePrintUILogic>();
    ui.Step(0.6);
  };
  ui.Pictures("blueprints", [&] {
    open();
    ui.Click("BluePrint102");
  });
  // Opened again, so that the following clicks don't depend on what the pictures left selected.
  open();
  ui.Click("BluePrint102");
  ui.Click("UpgradeCost/UpgradeButton");
  EXPECT_EQ(ui.Sent<TCM_BLUEPRINT_ACTIVATE>()->bluePrintID, 102u);
  TSM_BLUEPRINT_UPDATE raised{.valueRazi = 120, .valueHelicopter = 0, .valueVavova = 0, .valueRocket = 0};
  raised.bluePrint.Make() = {102, 1, 3, 3702};
  ui.Receive(raised);
  EXPECT_EQ(ui.Text("BluePrint102/LevelLabel"), "3/5");
  // A level of 9 from the server has to come out as 5.
  raised.bluePrint.Make() = {102, 1, 9, 3702};
  ui.Receive(raised);
  EXPECT_EQ(BluePrintDataManager::Ins().GetBluePrintLevel(102), 5) << "this game has no higher level";
  // 101 has level 5 already, so there is no price to show.
  ui.Click("BluePrint101");
  EXPECT_FALSE(ui.Shown("UpgradeCost"));
  ui.Click("TotalsButton");
  EXPECT_TRUE(ui.Shown("TotalsList"));
  EXPECT_FALSE(ui.Shown("UpgradeCost"));
  ui.Pictures("blueprints-together", [&] {
    open();
    ui.Click("TotalsButton");
  });
  open();
  ui.Click("SkillClickBg");
  ui.Click("UpgradeCost/UpgradeButton");
  EXPECT_EQ(ui.Sent<TCM_BLUEPRINT_SKILL_INC>()->stdBluePrintSkillID, 1u);
  ui.Receive(TSM_SEND_ERROR{.error = 1082});  // the button works again
  // Helicopters have a value of 0, against 120 for tanks since the update.
  ui.Click("HelicopterButton");
  ui.Click("SkillClickBg");
  ui.Click("UpgradeCost/UpgradeButton");
  EXPECT_FALSE(ui.Sent<TCM_BLUEPRINT_SKILL_INC>()) << "the player's blueprints have too little value";
  // The button of the chosen kind is disabled, so this is true while tanks are shown.
  const auto tanks = [&ui] { return !ui.Find("RaziButton")->Get<engine::Button>()->IsEnabled(); };
  UISubsystem::PushUIPlugin<StorageUILogic>();
  ui.Step(0.6);
  UISubsystem::PopUIPlugin();
  ui.Step(0.6);
  EXPECT_FALSE(tanks()) << "players return to what they were looking at";
  open();
  EXPECT_TRUE(tanks());
  EXPECT_EQ(ui.Problems(), "");
}

// All kinds of vehicles have the same blueprints, with levels of their own.
TEST(BluePrintScreen, OnlyCelebratesUpgrades) {
  PlayerRig ui;
  // Going from 101 at level 1 to 301 at level 4 shows a higher level, but of another blueprint, so
  // nothing may light up. Later 301 itself rises from 4 to 5.
  ui.Receive(TSM_BLUEPRINT_RESULT{.bluePrintList = {{101, 1, 1, 3701}, {301, 3, 4, 3701}}});
  UISubsystem::PushUIPlugin<BluePrintUILogic>();
  ui.Step(0.6);
  ui.Click("BluePrint101");
  ui.Click("VavovaButton");
  ui.Click("BluePrint301");
  EXPECT_FALSE(ui.Shown("Picked/RisenLight"));
  TSM_BLUEPRINT_UPDATE raised;
  raised.bluePrint.Make() = {301, 3, 5, 3701};
  ui.Receive(raised);
  EXPECT_TRUE(ui.Shown("Picked/RisenLight"));
}

TEST(BluePrintScreen, IsReachedFromResearch) {
  LobbyRig rig;
  // Has to be registered before Login, which creates the role. The 50 pieces of item 2019 pay for
  // the upgrade.
  rig.World().lobby.OnNewRole([](localserver::Player& player) {
    player.SetLevel(8);
    player.Give({2019, 50}, {.show = PROTO_ITEMPACK::emItemShowType_None});
  });
  rig.Login("Ann");
  rig.Step(3);
  for (const char* button : {"RDButton", "BluePrintButton", "UpgradeCost/UpgradeButton"}) {
    ASSERT_TRUE(rig.Until([&] { return rig.Shown(button); })) << button;
    rig.Step(0.5);
    // Nine characters also cut off the slash, which would be a folder in a file name:
    // "UpgradeCost/UpgradeButton" becomes "UpgradeCo".
    rig.Picture(Format("way-to-{0}", std::string(button).substr(0, 9)));
    rig.Click(button);
  }
  // The way here clicks no blueprint, so the screen has picked 101 by itself.
  ASSERT_TRUE(rig.Until([&] { return BluePrintDataManager::Ins().GetBluePrintLevel(101) == 1; }));
  // Of the 50 pieces the first level costs 20.
  EXPECT_EQ(rig.Player().Count(2019), 30);
  rig.Step(0.5);
  rig.Picture("blueprints-played");
}

}  // namespace blueprint_screen_test
