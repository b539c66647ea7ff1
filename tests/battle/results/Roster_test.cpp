/*
 * Checks the battle's player list and the screens that draw it. Players builds protocol players
 * from a sample report, ArenaRoster::Fill stores them with the local player's index, and
 * PlayerCamps splits them into two sides and sorts each. The screen tests fill the roster before
 * they push a screen and step the rig so that it is up. Those that test a live update then change
 * a singleton and raise an event of BattleEvents, which is how an open screen learns of the
 * change.
 */
#include "battle/results/info/ArenaBattleInfoUI.h"
#include "battle/results/loading/ArenaLoadingUI.h"
#include "battle/results/loading/PveLoading.h"
#include "battle/vehicle/BattleEvents.h"
#include "core/state/ArenaMatch.h"
#include "state/match/pve/PVEDataManager.h"
#include "state/social/people/OtherRoles.h"
#include "tests/rig/ReportRig.h"

#include <gtest/gtest.h>

namespace {

using PROTO_ARENA_LOADING::TArenaPlayer;

// The players of a battle. The first one is the local player; some play in teams of two.
std::vector<TArenaPlayer> Players(std::uint32_t count) {
  const auto report = SampleReport{.players = int(count)}.Make();
  std::vector<TArenaPlayer> players;
  for (std::uint32_t i = 0; i < count; ++i) {
    const auto& from = report.reports[i];
    TArenaPlayer& player = players.emplace_back();
    // Indices start at 1, so player n sits at position n - 1. Progress and the second argument of
    // Fill count the same way.
    player.roleIndex = player.index = i + 1;
    player.rolename = from.roleName;
    player.camp = from.camp;
    player.stdVehidleID = from.stdVehicleID;
    player.Level = from.level;
    player.vip_level = i % 3;
    player.army_name = from.army_name;
    player.rankScore = 300 * i;
    // Positions 1 and 3 of each eight share a team number that counts down from 40: i = 1 and 3
    // get 40, i = 9 and 11 get 39. The rest get 0, which stands for no team.
    player.match_team = i % 8 == 1 || i % 8 == 3 ? 40 - i / 8 : 0;
  }
  return players;
}

std::vector<std::string> Names(const std::vector<PlayerFacts>& players) {
  std::vector<std::string> names;
  // The team is appended only if it isn't 0: "a2" is player a in team 2, while "g" plays alone.
  for (const PlayerFacts& player : players)
    names.push_back(player.name + (player.team ? std::to_string(player.team) : ""));
  return names;
}

// The index starts at 1; 0 would wrap round and land outside the list. The event comes after the
// write, so that an open screen redraws with the new percentage.
void Progress(std::uint32_t index, int percent) {
  ArenaRoster::Ins().ArenaLoadingPlayers[index - 1].Process = percent;
  BattleEvents::Ins().roster();
}

}  // namespace

TEST(Roster, SidesAreOrderedByTeamAndThenByMerit) {
  UiRig ui;
  auto players = Players(8);
  for (std::uint32_t i = 0; i < 8; ++i) players[i].rolename = std::string(1, char('a' + i));
  // These belong to a to h in turn. The side of player 3 has a9, c4, e9 and g0: g without a team
  // comes first, then 4 is shown as team 1 and 9 as team 2. The other side is numbered separately,
  // so its 7 becomes 1.
  const std::uint32_t teams[] = {9, 0, 4, 7, 9, 7, 0, 0};
  for (std::uint32_t i = 0; i < 8; ++i) players[i].match_team = teams[i];
  ArenaRoster& roster = ArenaRoster::Ins();
  roster.Fill(players, 3);
  PlayerCamps camps = PlayerCamps::Of(roster.ArenaLoadingPlayers);
  camps.SortByMatchTeam();
  EXPECT_EQ(Names(camps.own), (std::vector<std::string>{"g", "c1", "a2", "e2"}));
  EXPECT_EQ(Names(camps.others), (std::vector<std::string>{"b", "h", "d1", "f1"}));

  // Kills outrank damage: e with 3 kills comes before g with 100 damage. With neither, a and c
  // stay in roster order and keep their team numbers.
  roster.Player(5)->KillCount = 3;
  roster.Player(7)->DamageCount = 100;
  camps = PlayerCamps::Of(roster.ArenaLoadingPlayers);
  camps.SortByMerit();
  EXPECT_EQ(Names(camps.own), (std::vector<std::string>{"e2", "g", "a2", "c1"}));

  // No player has index 99, so no camp is the viewer's own. The split must still give a side, here
  // the one that starts with a.
  roster.Fill(players, 99);  // a spectator
  EXPECT_EQ(Names(PlayerCamps::Of(roster.ArenaLoadingPlayers).own).front(), "a2");
  EXPECT_EQ(PlayerCamps::SplitInHalves(roster.ArenaLoadingPlayers).own.size(), 4u);
  EXPECT_TRUE(PlayerCamps::Of({}).own.empty());
}

TEST(Roster, TheLoadingScreenShowsWhoIsReady) {
  ReportRig ui;
  ArenaRoster::Ins().Fill(Players(20), 1);
  UISubsystem::PushUIPlugin<ArenaLoadingUI>();
  ui.Step(0.5);
  // Looks the row up again on each call, so a redraw that replaces rows can't leave the check with
  // an old one.
  const auto mark = [&] {
    const auto row = ui.Find("self")->Parent();  // the player's own row
    return UIBinding::GetUIComponet<engine::Sprite>(row, "LoadState")->sprite;
  };
  EXPECT_EQ(mark(), "loading_zhunbei1");
  // One percent short still counts as loading; the picture changes only at 100.
  Progress(1, 99);
  EXPECT_EQ(mark(), "loading_zhunbei1");
  Progress(1, 100);
  EXPECT_EQ(mark(), "loading_zhunbei2");
  EXPECT_EQ(ui.Problems(), "");
}

TEST(Roster, WhoJoinsWhileAMissionOrRaceLoadsReplacesTheComputerPlayer) {
  ReportRig ui;
  // The pointer only tells the lambda which screen type to use and is never read, so callers pass
  // null.
  const auto check = [&]<class Screen>(Screen*) {
    ArenaRoster::Ins().Fill(Players(5), 1);
    UISubsystem::PushUIPlugin<Screen>();
    ui.Step(0.5);
    // Changes the third player in place, without another Fill, so the roster event alone has to
    // bring the new name to the screen.
    ArenaRoster::Ins().ArenaLoadingPlayers[2].Player.rolename = "Bo";
    BattleEvents::Ins().roster();
    std::string names;
    // Hidden rows don't count, and the ";" after each name keeps "Bob" from passing for "Bo".
    for (const auto& row : ui.Find("PlayerList")->Children())
      if (row->ActiveSelf()) names += UIBinding::GetUIComponet<engine::Label>(row, "PlayerName")->Text() + ";";
    EXPECT_NE(names.find("Bo;"), std::string::npos) << names;
    // Removes this screen so that the next check can't find its PlayerList.
    UISubsystem::ClearAllUI();
  };
  check(static_cast<ArenaPveLoadingUI*>(nullptr));
  check(static_cast<ArenaPveRaceLoadingUILogic*>(nullptr));
}

TEST(Roster, ALateAnswerAboutAPlayerWhoHasLeftDoesntShowTheirVictories) {
  ReportRig ui;
  ArenaRoster::Ins().Fill(Players(5), 1);
  ArenaRoster::Ins().ArenaLoadingPlayers[0].Player.roleId = "Bo";
  UISubsystem::PushUIPlugin<ArenaPveLoadingUI>();
  ui.Step(0.5);
  const auto shown = [&ui] {
    int rows = 0;
    for (const auto& row : ui.Find("PlayerList")->Children())
      if (row->ActiveSelf() && UIBinding::GetUIGameObject(row, "Victories")->ActiveSelf()) ++rows;
    return rows;
  };
  EXPECT_EQ(shown(), 1);
  // The order matters: the row changes hands first, and only then does the answer for the old id
  // arrive.
  ArenaRoster::Ins().ArenaLoadingPlayers[0].Player.roleId = "";  // a computer player
  BattleEvents::Ins().roster();
  const PROTO_ROLEABSTRACT::stRoleAbstract about;
  OtherRoles::Ins().AddRoleAbstract("Bo", &about);
  EXPECT_EQ(shown(), 0);
}

TEST(Roster, TwelvePlayersOnASideLeaveRoomForTheProgress) {
  ReportRig ui;
  ArenaRoster::Ins().Fill(Players(24), 1);
  ui.Pictures("loading-room", [&] {
    UISubsystem::PushUIPlugin<ArenaCustomLoadingUI>();
    ui.Step(0.5);
    constexpr float kProgress = 84, kRow = 44;  // units; data/ui/widgets/AreanLoadingFrame.ui
    int rows = 0;
    // Half of 44 below a row's centre is its lower edge, so the centre has to be at 106 or higher
    // to clear the 84 units of the progress area.
    for (const engine::Node* row : ui.Find("RedPlayers")->Children()) {
      if (!row->Active()) continue;
      ++rows;
      EXPECT_GE(engine::ToScreen(*row).y - kRow / 2, kProgress);
    }
    // Without this count the loop would also pass if there were no rows.
    EXPECT_EQ(rows, 12);
  });
}

TEST(Roster, TheGoalOfABattleIsKnownBeforeItBegins) {
  ReportRig ui;
  ArenaMatch::Ins().BattleMode = EBattleMode::EBattleModeNormal;
  ArenaRoster::Ins().Fill(Players(2), 1);
  UISubsystem::PushUIPlugin<ArenaLoadingUI>();
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("WinCondition"), "Destroy more vehicles than the enemy does");
  ArenaRoster::Ins().WinScroe = 20;
  BattleEvents::Ins().score();
  EXPECT_EQ(ui.Text("WinCondition"), "The first side with 20 kills wins");
  const std::string before = ui.Text("ModeName");
  ArenaMatch::Ins().BattleMode = EBattleMode::EBattleModeMultiFlag;
  BattleEvents::Ins().score();
  EXPECT_NE(ui.Text("ModeName"), before) << "the battle's server has other rules than the lobby has announced";
}

TEST(Roster, Looks) {
  ReportRig ui;
  ArenaRoster& roster = ArenaRoster::Ins();
  roster.Fill(Players(20), 3);
  ArenaMatch::Ins().ArenaMapName = "ID_Map_1";
  ArenaMatch::Ins().ClientSceneName = "ProvingGround";
  for (auto& player : roster.ArenaLoadingPlayers) {
    player.Process = player.Player.index % 3 ? 100 : 40;
    // Spreads the kills over 0 to 4: index 1 gives 7 % 5 = 2 kills and so 8330 damage, index 5
    // gives 0 kills and 70 damage.
    player.KillCount = int(player.Player.index * 7 % 5);
    player.DamageCount = player.KillCount * 4130 + 70;
  }
  // Clears the screen after its pictures, so that each look starts without the one before.
  const auto look = [&]<class Screen>(const char* name, Screen*) {
    ui.Pictures(name, [] { UISubsystem::PushUIPlugin<Screen>(); });
    UISubsystem::ClearAllUI();
  };
  look("loading", static_cast<ArenaLoadingUI*>(nullptr));
  look("loading-melee", static_cast<ArenaMeleeLoadingUI*>(nullptr));
  look("info", static_cast<ArenaBattleInfoUI*>(nullptr));
  look("info-melee", static_cast<ArenaMeleeBattleInfoUI*>(nullptr));
  // The same two screens again; only the match mode differs from the first looks.
  ArenaMatch::Ins().MatchMode = EMatchMode::EMatchModeLadder;
  look("loading-ranked", static_cast<ArenaLoadingUI*>(nullptr));
  look("info-ranked", static_cast<ArenaBattleInfoUI*>(nullptr));
  ArenaMatch::Ins().MatchMode = EMatchMode::EMatchModeNormal;
  roster.Fill(Players(5), 3);
  PROTO_ARENA_LOADING::TDefendAthenaRule rule;
  rule.purpose.resize(2);
  // The cast uses the field's own type, so the test needn't name it.
  rule.purpose[0].id = decltype(rule.purpose[0].id)(1);
  rule.purpose[0].p = 3;
  rule.purpose[1].id = decltype(rule.purpose[1].id)(3);
  rule.purpose[1].p = 85;
  // The rule has to be in place before the screens below are pushed.
  PVEDataManager::Ins().SM_DefendAthenaRule = rule;
  ArenaMatch::Ins().MatchMode = EMatchMode::EMatchModePVEDefend;
  look("loading-pve", static_cast<ArenaPveLoadingUI*>(nullptr));
  look("loading-race", static_cast<ArenaPveRaceLoadingUILogic*>(nullptr));
  look("loading-tower", static_cast<ArenaClimbTowerLoadingUILogic*>(nullptr));
  look("loading-endless", static_cast<ArenaInterminableLoadingUILogic*>(nullptr));
  EXPECT_EQ(ui.Problems(), "");
}
