// The commanders' strategy, from the crew's screen to a battle.
#include "localserver/battle/Fights.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_MATCH.h"
#include "rules/crew/StrategyTree.h"
#include "state/crew/commanders/StrategyDatas.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"

// Checks the strategy screen first against hand-made server messages, then against a local server
// up to the start of a battle. In the first test the rig passes messages to the client, and the
// test clicks, reads the request that results and plays the server's answer itself, so the order
// of Receive and Click is the scenario. The second test logs in, learns a skill with the buttons
// and looks for it on the vehicle that the server puts into the battle.
class CommanderMainUILogic;
class CommanderStrategyUILogic;

namespace strategy_screen_test {

using namespace PROTO_COMMANDER;

// Page 1 has 4 points left, exactly the price of Skill4058, and page 2 has 36 and no learned
// skills. Id 8 is missing from the list because the test learns it.
TSM_COMMANDER_SCIENCE_LIST SomeStrategy() {
  TSM_COMMANDER_SCIENCE_LIST list{.max_page = 2, .chosen_page = 1, .point_list = {{1, 4}, {2, 36}}};
  for (const std::uint32_t id : {1, 2, 4, 5, 6, 7}) list.unlock_list.push_back({.id = id, .page_idx = 1, .level = 1});
  return list;
}

TEST(StrategyScreen, LearnsResetsAndBuysPages) {
  PlayerRig ui;
  GlobalDatas::Datas().SetMilitaryrank(12);
  ui.Receive(TSM_COMMANDER_LIST{.cur_commanderID = 1,
                                .commander_list = {{1, 12, 4, 700, 2, 0, 5}, {3, 5, 1, 40, 0, 1, 5}},
                                .commandersecList = {3}});
  ui.Receive(SomeStrategy());
  // Clears the screens first, so that each call starts alike whatever the clicks before it left
  // open.
  const auto open = [&] {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<CommanderStrategyUILogic>();
    ui.Step(0.6);
  };
  ui.Pictures("strategy", [&] {
    open();
    ui.Click("Skill4058");
  });
  ui.Pictures("strategy-points", [&] {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<CommanderMainUILogic>();
    ui.Step(0.6);
    ui.Click("StrategyButton");
  });
  open();
  ui.Click("Skill4058");
  EXPECT_EQ(ui.Text("UnlockButton"), "Learn: 4 points");
  EXPECT_EQ(ui.Text("UnlockSkill/PropertyValue"), "10%");
  ui.Click("UnlockButton");
  const auto request = ui.Sent<TCM_COMMANDER_SCIENCE_UNLOCK>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->science->id, 8u);
  // The test answers for the server: 4 points less the price of 4 leave 0, and the labels below
  // must follow this message.
  TSM_COMMANDER_SCIENCE_UNLOCK learned;
  learned.science.Make() = {.id = 8, .page_idx = 1, .level = 1};
  learned.point.Make() = {.page_idx = 1, .left_point = 0};
  ui.Receive(learned);
  ui.Step(0.6);
  EXPECT_EQ(ui.Text("SkillPointLabel"), "Strategy points: 0");
  EXPECT_EQ(ui.Text("Tier3/MaxPointCount"), "2/3");
  const auto lock = ui.Find("Skill4059/Lock");
  ASSERT_TRUE(lock);
  EXPECT_NEAR(lock->LocalEuler().z, 0, 0.01) << "locks only sway while the next skill has the usual price";
  EXPECT_FALSE(ui.Shown("UnlockButton"));
  ui.Click("Skill4059");  // skills beyond the second one cost more
  EXPECT_EQ(ui.Text("UnlockButton"), "Learn: 8 points");
  // Compares only the first 26 characters, so the advice after them may change.
  EXPECT_EQ(ui.Text("WhyLabel").substr(0, 26), "Your points: 0. Level up o");

  ui.Click("ResetButton");
  ui.Step(0.5);
  ui.Receive(TSM_COMMANDER_CHOOSE_PAGE{.page_idx = 2});  // a slow answer: the player has changed the page just before
  ui.Click("OKButton");
  ui.Step(0.5);
  // The page has to be read when OK is pressed: an index kept from the click on ResetButton would
  // be 1 and would reset a page that is no longer shown.
  const auto reset = ui.Sent<TCM_COMMANDER_RESET_PAGE>();
  ASSERT_TRUE(reset);
  EXPECT_EQ(reset->page_idx, 2u) << "the page that is shown";
  ui.Receive(TSM_COMMANDER_CHOOSE_PAGE{.page_idx = 1});
  ui.Click("StrategyPageObj/CurSelectLabel");
  ui.Step(0.3);
  // The list's names count from 0 and the pages from 1, so FreedomRoom_1 is page 2 and
  // FreedomRoom_2 below is page 3, one beyond max_page.
  ui.Click("FreedomRoom_1");
  EXPECT_EQ(ui.Sent<TCM_COMMANDER_CHOOSE_PAGE>()->page_idx, 2u);
  ui.Receive(TSM_COMMANDER_CHOOSE_PAGE{.page_idx = 2});
  EXPECT_EQ(ui.Text("StrategyPageObj/PageName"), "Page 2");
  ui.Step(0.6);
  EXPECT_EQ(ui.Text("SkillPointLabel"), "Strategy points: 36");
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 1000);
  ui.Click("StrategyPageObj/CurSelectLabel");
  ui.Step(0.3);
  ui.Click("FreedomRoom_2");
  ui.Step(0.5);
  ui.Click("OKButton");
  ui.Step(0.5);
  EXPECT_EQ(ui.Sent<TCM_COMMANDER_UNLOCK_PAGE>()->page_idx, 3u);
  // Passes the balance that remains, not the price. The new balance is the only answer to the
  // purchase that the client gets here.
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 1000 - std::uint32_t(StrategyTree::PageTerms().page));
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("ToastFrame"), "Bought") << "nothing else shows it while the list is closed";
  EXPECT_EQ(ui.Problems(), "");
}

TEST(StrategyScreen, CanBeOpenedInTheGameAndAppliesToTheBattle) {
  LobbyRig rig;
  // Has to be registered before the login, which creates the role.
  rig.World().lobby.OnNewRole([](localserver::Player& player) { player.SetLevel(12); });
  rig.Login("Ann");
  rig.World().lobby.Do("a commander", [&] {
    localserver::Player player = rig.Player();
    (*rig.World().lobby.FindCheat("commander"))(player, {"1", "20", "10"});
  });
  rig.Step(3);
  for (const char* button : {"OfficerButton", "MemberItem1", "OpenStrategyButton"}) {
    ASSERT_TRUE(rig.Until([&] { return rig.Shown(button); })) << button;
    rig.Step(0.5);
    rig.Click(button);
  }
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("Skill4051"); }));
  rig.Step(0.5);
  rig.Click("UnlockButton");
  // Waits for the client's own state to show the skill, so the battle isn't requested before the
  // server has answered.
  ASSERT_TRUE(rig.Until([&] { return StrategyDatas::Ins().GetSkillLevel(4051, 1) == 1; }));
  rig.Picture("strategy-played");
  for (const char* close : {"CommanderStrategyFrame/MainCloseButton", "CommanderFrame/MainCloseButton", "BackButton"}) {
    rig.Click(close);
    rig.Step(1);
  }
  NetSubsystem::Send(PROTO_MATCH::TCM_ROOM_MATCH_ENTER{.ShipID = 110024, .Mode = 1});
  const auto battle = [&] { return rig.World().lobby.Part<localserver::Fights>().battles.Of(rig.Player().Uid()); };
  ASSERT_TRUE(rig.Until([&] { return bool(battle()); }));
  // Looks at the server's copy of the vehicle, since a skill known only to the client would have
  // no effect in the battle.
  const auto& skills = battle()->SeatOf(rig.Player().Uid())->vehicle.skills;
  EXPECT_TRUE(std::ranges::any_of(skills, [](const auto& skill) { return skill.stdID == 4051; }));
}

}  // namespace strategy_screen_test
