/*
 * Plays the game as its player would, against a local server that the test can reach into, and
 * checks what the screens and the client's data show afterwards. A test builds a LobbyRig, logs in
 * or starts the game, clicks nodes by name, and lets time pass with Step or waits for a condition
 * with Until. The order matters: a click follows a wait or a pause in which its button can appear.
 * Cheats, gifts and messages sent by the server bring about what would take a player long. Client
 * managers are reached through singletons, so expectations read the same objects as the game does.
 */
#include "app/ScriptFinger.h"
#include "battle/arena/BattleReportDataManager.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/results/SampleReport.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "core/app/GameManager.h"
#include "core/log/ConsoleSubSystem.h"
#include "core/state/GlobalDatas.h"
#include "engine/input_script.h"
#include "engine/ui/controls/input_field.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "localserver/garage/Loans.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_MATCH.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/lobby/LobbyState.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_paint.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/InBattle.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/SceneNodes.h"
#include "tests/rig/TempFolder.h"
#include "ui/UISubsystem.h"
#include "widgets/UIHelper.h"
#include "widgets/jumps/ShowOptions.h"

#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <string>
#include <vector>

// These are only named as template arguments below, so a declaration is enough.
class DepotMainUILogic;
class WonVehicleUILogic;

namespace {

// Leaves the player in the hall with nothing on top of it, so that callers can click there at
// once. The ASSERT macros return from this function alone, which is why it returns void.
void GiveAllVehicles(LobbyRig& rig) {
  rig.World().lobby.Do("all vehicles", [&] {
    localserver::Player player = rig.Player();
    (*rig.World().lobby.FindCheat("vehicle"))(player, {});
  });
  // The vehicles arrive by message, so the client's list is awaited, not the end of the cheat.
  ASSERT_TRUE(rig.Until([] { return VehicleDatas::Ins().CurVehiclesHaveList.size() > 15; }));
  ASSERT_TRUE(rig.Until([] { return UISubsystem::IsTop<WonVehicleUILogic>(); })) << "it presents the first one";
  rig.Step(1);
  rig.Click("WonVehicleFrame/Mask");
  ASSERT_TRUE(rig.Until([] { return UISubsystem::IsTop<DepotMainUILogic>(); }));
}

// Looks in three cells because the place of a currency in the row isn't fixed here. The whole text
// has to match: "1100" isn't found in "11000".
bool ShowsMoney(const LobbyRig& rig, std::string_view amount) {
  for (const char* cell : {"CurrencyItem#1/Count", "CurrencyItem#2/Count", "CurrencyItem#3/Count"})
    if (rig.Shown(cell) && rig.Text(cell) == amount) return true;
  return false;
}

TEST(Lobby, PlayerLogsInAndSeesTheirMoney) {
  LobbyRig rig;
  rig.Login("Ann");
  // The expected 1100 are the 1000 that a new player starts with and these 100.
  rig.Player().Give({2001, 100});
  EXPECT_TRUE(rig.Until([&] { return ShowsMoney(rig, "1100"); }));
}

TEST(Lobby, NewPlayerCanTakeTimeToChooseAName) {
  LobbyRig rig;
  rig.StartGame();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LoginButton"); }));
  rig.Click("LoginButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("NpcName") && !UIHelper::IsLoading(); }));
  // The buttons may only be used after this pause, so anything that gives up during it makes the
  // test fail.
  rig.Step(100);  // longer than a loading screen may take
  while (!rig.Shown("CreatNameButton")) rig.Click("Mask");
  rig.Step(2);
  rig.Click("CreatNameButton");
  EXPECT_TRUE(rig.Until([&] { return rig.InLobby(); }));
}

// The name that the server suggests arrives a second after the button.
TEST(Lobby, NewPlayerWithASlowConnectionConfirmsTheSuggestedName) {
  // A question and its answer each spend 0.5 s on the line, which makes the second mentioned
  // above.
  LobbyRig rig({.lobby = {.line = {.delay = 0.5}}});
  rig.StartGame();
  for (const char* button : {"LoginButton", "Mask", "Mask", "CreatNameButton"}) {
    // Each button gets a finger of its own, which is busy until its press is done. Nothing here
    // waits for a button to be shown, that is left to the finger.
    ScriptFinger finger;
    finger.Take(std::string("press ") + button);
    ASSERT_TRUE(rig.Until([&] { return !finger.Busy(Clock::Now()); })) << button;
  }
  EXPECT_TRUE(rig.Until([&] { return rig.InLobby(); }));
}

TEST(Lobby, ServerDiesTenTimesAndThePlayerGoesOn) {
  // Declared outside the block, so that the folder outlives the rig that keeps its state there.
  const TempFolder folder("lobby_app");
  {
    LobbyRig rig({.state = folder});
    rig.Login("Ann");
    for (int i = 0; i < 10; ++i) {
      rig.RestartServer();
      ASSERT_TRUE(rig.Until([&] { return rig.InLobby(); })) << "after " << i + 1 << " times";
      // One more after each restart: 1000 + 10 * 1 = 1010 at the end. A gift that a restart loses
      // makes the sum smaller.
      rig.Player().Give({2001, 1});
    }
    EXPECT_TRUE(rig.Until([&] { return ShowsMoney(rig, "1010"); }));
  }
}

// What a promotion unlocked is still unlocked after a restart of game and server.
TEST(Lobby, KeepsWhatARankHasUnlocked) {
  const TempFolder folder("lobby_rank");
  // Names the buttons of the main screen that are active together with all their parents below it:
  // an inactive node ends the search in its branch. They are sorted, so two results are equal even
  // if the nodes have changed their order.
  const auto buttons = [] {
    std::vector<std::string> names;
    // A lambda has no name for itself, so it gets itself as an argument in order to descend.
    const auto look = [&](auto&& self, const engine::Node& node) -> void {
      if (!node.ActiveSelf()) return;
      if (node.name.ends_with("Button")) names.push_back(node.name);
      for (const engine::Node* child : node.Children()) self(self, *child);
    };
    if (const auto main = engine::Find("MainFrame")) look(look, *main);
    std::ranges::sort(names);
    return names;
  };
  std::vector<std::string> before, after;
  {
    LobbyRig rig({.state = folder});
    rig.Login("Ann");
    rig.Step(2);
    before = buttons();
    GameManager::GetSubsystem<ConsoleSubSystem>()->Run("Cheat rank 3");
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("CloseHint"); })) << "no promotion";
    // The condition also acts: as long as a hint is open, each poll taps it away, however many
    // come one after the other. It ends when the function is unlocked and the main screen can be
    // seen again.
    ASSERT_TRUE(rig.Until([&] {
      if (rig.Shown("CloseHint")) rig.Click("Mask");
      return FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::Team)) && rig.Shown("PlayButton");
    }));
    rig.Step(10);  // the other unlocked buttons fly to their places
    after = buttons();
    EXPECT_GT(after.size(), before.size());
    rig.Picture("rank-risen");
  }
  {
    // The first rig is gone by now. Only the folder connects the two, so whatever is equal below
    // has been stored there.
    LobbyRig rig({.state = folder});
    rig.Login("Ann");
    rig.Step(2);
    EXPECT_EQ(GlobalDatas::Datas().Militaryrank(), 3u);
    // Compares names and not just their count, so a button that is replaced by another is noticed
    // as well.
    EXPECT_EQ(buttons(), after);
    EXPECT_EQ(VehicleDatas::Ins().CurVehiclesHaveList.size(), 2u) << "the third is to be researched";
    rig.Picture("rank-restarted");
  }
}

// By the number that its shots name.
static std::vector<int> WeaponNumbers() {
  std::vector<int> numbers;
  // A group contributes only the numbers of its members, not its own. The result is sorted, which
  // puts equal numbers side by side for the caller's search.
  for (const auto& skill : GameArenaManager::Manager()->GetLocalVehicle()->SkillManager().Skills()) {
    if (!skill->IsGroupSkill()) numbers.push_back(skill->SkillID());
    for (const auto& sub : skill->SubSkills()) numbers.push_back(sub->SkillID());
  }
  std::ranges::sort(numbers);
  return numbers;
}

TEST(Lobby, DrivesAndComesBack) {
  LobbyRig rig;
  rig.Login("Ann");
  // The second round starts from a hall that has been left and entered again.
  for (int i = 0; i < 2; ++i) {
    constexpr std::uint32_t kPaint = 1101;
    // Set on the client's own object before the drive, so the vehicle in the battle has to take
    // its paint from the selected one.
    SelectedVehicle::Ins().Get()->PaintIds = {kPaint};
    rig.Click("DriveButton");
    ASSERT_TRUE(rig.Until([] {
      return StageSubsystem::CurStateType() == StageType_RunMap && !UIHelper::IsLoading() &&
             engine::Find("QuitRankMapButton");
    }));
    const std::vector<int> weapons = WeaponNumbers();
    EXPECT_GT(weapons.size(), 1u);
    // In a sorted list adjacent_find meets every duplicate: {3, 5, 5} gives the first 5, while {3,
    // 5, 7} gives the end.
    EXPECT_EQ(std::ranges::adjacent_find(weapons), weapons.end()) << "another weapon would fire";
    const StdPaint* paint = GameArenaManager::Manager()->GetLocalVehicle()->GetVehicleVisual()->Painted().ShownOn(
        EVehicleEquipmentType::Equipment_None);
    EXPECT_TRUE(paint && paint->id == kPaint) << "the player's vehicle has another paint than in the hall";
    rig.Click("QuitRankMapButton");
    ASSERT_TRUE(rig.Until([&] { return rig.InLobby(); }));
    rig.Step(1);
    const auto vehicle = DepotVehicleDatas::Ins().GetCurDepotVehicle();
    EXPECT_TRUE(vehicle && vehicle->GetVehicleVisual()->GetGameObject()) << "the hall has no vehicle";
  }
}

// However quickly the player switches vehicles, the hall contains one, and no nodes of the previous ones remain.
TEST(Lobby, ShowsOneVehicleAfterTheOther) {
  LobbyRig rig;
  rig.Login("Ann");
  GiveAllVehicles(rig);
  DepotVehicleDatas& hall = DepotVehicleDatas::Ins();
  const auto vehicles = VehicleDatas::Ins().CurVehiclesHaveList;
  const char* pictures = std::getenv("PICTURES");
  const auto count = [&] {
    std::vector<std::size_t> nodes;
    // Every sixth vehicle is enough for counting: of 16 these are 0, 6 and 12. With PICTURES set
    // each one is shown, as each gets its picture.
    for (std::size_t i = 0; i < vehicles.size(); i += pictures ? 1 : 6) {
      hall.SelectUserVehicle(vehicles[i]);
      // A vehicle counts as loaded once it has weapons. Counting nodes earlier would depend on how
      // far the loading has come.
      EXPECT_TRUE(rig.Until([&] { return !hall.GetCurDepotVehicle()->GetVehicleWeapons().empty(); }))
          << vehicles[i]->Id();
      rig.Step(0.4);
      nodes.push_back(CountSceneNodes());
      rig.Picture(Format("hall-{0}", vehicles[i]->Id()));
    }
    return nodes;
  };
  count();  // creates nodes that are kept
  // One count for each vehicle shown, taken after the first round has created what stays. The
  // comparison at the end is therefore exact, without a tolerance.
  const auto before = count();
  for (std::size_t i = 0; i < 100; ++i) {  // some are selected before the previous one has loaded
    // Steps of five make neighbours in the list rarely follow each other: with 16 vehicles the
    // order is 0, 5, 10, 15, 4, 9 and so on.
    hall.SelectUserVehicle(vehicles[i * 5 % vehicles.size()]);
    // Every tenth selection gets 0.2 s, the others 0.03 s, so the switches fall into different
    // moments of loading.
    rig.Step(i % 10 == 0 ? 0.2 : 0.03);
  }
  EXPECT_EQ(count(), before);
}

TEST(Lobby, ShowsAnotherVehicleWhenALoanEnds) {
  constexpr int kMayfly = 110070;
  LobbyRig rig;
  rig.Login("Ann");
  DepotVehicleDatas& hall = DepotVehicleDatas::Ins();
  // The loan ends once while the hall is in front and once while the storage covers it. In the
  // second case the hall must have changed by the time the player is back.
  for (const bool behindAScreen : {false, true}) {
    SCOPED_TRACE(behindAScreen);
    rig.World().lobby.Do("a loan", [&] {
      localserver::Player player = rig.Player();
      localserver::Garage::Lend(player, kMayfly, 20, 0);
    });
    // Looks the vehicle up at each call instead of holding on to it, as messages from the server
    // may change what the list has under this id.
    const auto lent = [] { return VehicleDatas::Ins().GetVehicleById(kMayfly); };
    // The null check comes first, as the vehicle is unknown until the loan arrives. In the second
    // round the expired loan may still be listed, hence the wait for one that hasn't timed out.
    ASSERT_TRUE(rig.Until([&] { return lent() && lent()->IsOwn() && !lent()->VehicleTimeOut; }));
    hall.SelectUserVehicle(lent());
    rig.Step(2);
    ASSERT_EQ(hall.GetCurDepotVehicle()->Vehicle, lent());
    if (behindAScreen) rig.Click("StorageButton");
    ASSERT_TRUE(rig.Until([&] { return lent()->VehicleTimeOut; }));
    rig.Step(2);
    if (behindAScreen) UISubsystem::PopUIPlugin();
    rig.Step(2);
    EXPECT_NE(hall.GetCurDepotVehicle()->Vehicle, lent());
    // The hall and the selection have to agree, otherwise the player would see one vehicle and
    // drive another.
    EXPECT_EQ(hall.GetCurDepotVehicle()->Vehicle, SelectedVehicle::Ins().Get());
  }
}

// There are no other players, so computer opponents take their places.
TEST(Lobby, FightsABattle) {
  LobbyRig rig;
  rig.Login("Ann");
  GiveAllVehicles(rig);
  rig.Step(0.5);
  // This vehicle is in the hall's list only because of the call above.
  rig.Click("Vehicle110029");
  rig.Step(1);
  rig.Click("PlayButton");
  ASSERT_TRUE(rig.Until(InBattle));
  EXPECT_EQ(GameArenaManager::Manager()->GetAllVehicles().size(), 10u);
  EXPECT_EQ(VehicleLocalPlayer::GetVehicle()->Data().StdVehicle()->id, 110029) << "they drive what they have picked";
  const int frame = LockStepManager::Instance().GameTurn();
  rig.Step(5);
  // 100 turns in 5 s are 20 a second. The tolerance of 10 turns is half a second.
  EXPECT_NEAR(LockStepManager::Instance().GameTurn(), frame + 100, 10);
}

// A server on which every battle is rewarded with a crate.
struct CrateEvening : testing::Test {
  // Members are initialized before this body runs, so the folder exists here although it is
  // declared below. The server's data is copied first and then one table is replaced. Its single
  // row is the only one that can be drawn.
  CrateEvening() {
    std::filesystem::copy("data/server", folder, std::filesystem::copy_options::recursive);
    std::ofstream(folder / "battle_rewards.tsv") << "draw\titem\tcount\tweight\trank\ncrate\t3101\t1\t1\t1\n";
  }
  const TempFolder folder{"crates"};
};

TEST_F(CrateEvening, ACrateWonInABattleIsOpenedInTheStorage) {
  LobbyRig rig({.data = folder});
  rig.Login("Ann");
  rig.Step(1);
  rig.Click("PlayButton");
  ASSERT_TRUE(rig.Until(InBattle));
  rig.Step(12);                                                       // the countdown
  // Each key is held for half a second and released for as long, 8 seconds in all.
  for (const char* key : {"w", "s", "w", "s", "a", "d", "a", "d"}) {  // idle players get no rewards
    engine::PlayInput(Format("key {0} down", key));
    rig.Step(0.5);
    engine::PlayInput(Format("key {0} up", key));
    rig.Step(0.5);
  }
  GameManager::GetSubsystem<ConsoleSubSystem>()->Run("Cheat win");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("QuitBtn"); }));
  rig.Step(3);
  // Asks the server, so the crate is known to have been given before the storage shows anything.
  EXPECT_EQ(rig.Player().Count(kCrate), 1);
  rig.Click("QuitBtn");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("StorageButton"); }));
  rig.Step(2);

  rig.Click("StorageButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("ItemButton"); }));
  rig.Step(0.5);
  rig.Click("ItemButton");
  rig.Click("ItemItem");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("FunctionButton"); }));
  rig.Step(0.5);
  // Read just before the crate is opened. The battle may have paid steel too, which would
  // otherwise hide a crate without any.
  const std::int64_t steel = rig.Player().Count(kSteel);
  rig.Click("FunctionButton");
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("ObtainItemFrame"); }));
  EXPECT_GT(rig.Player().Count(kSteel), steel);
  EXPECT_EQ(rig.Player().Count(kCrate), 0);
}

// The player has left a battle early. When it ends they are busy elsewhere in the lobby.
TEST(Lobby, ResultsDontCallPlayersAwayFromOtherScreens) {
  LobbyRig rig;
  rig.Login("Ann");
  ShowOptions();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("OtherTab"); }));
  // The report is put where the client keeps it, so the message below only has to announce the end
  // of the battle.
  BattleReportDataManager::Ins().ArenaReportData = SampleReport{}.Make();
  rig.Player().Send(PROTO_CMD_TYPE::CMD_TYPE_MATCH, PROTO_MATCH::SM_ROOM_FIGHT_END);
  // Time in which the results could wrongly come to the front. Without it the next check would
  // pass before the message is handled.
  rig.Step(3);
  EXPECT_TRUE(rig.Shown("OtherTab"));
  rig.Click("CloseButton");
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("BattleResultFrame"); })) << "they never read it";
}

// On a slow line, the end of a battle that the player has left arrives while the hall is loading.
TEST(Lobby, TheMainScreenWaitsForTheHall) {
  LobbyRig rig;
  rig.Login("Ann");
  rig.Click("DriveButton");
  ASSERT_TRUE(rig.Until([] { return !UIHelper::IsLoading() && engine::Find("QuitRankMapButton"); }));
  rig.Click("QuitRankMapButton");
  // The stage changes before its scene has loaded. The message is sent in just this gap.
  ASSERT_TRUE(rig.Until([] { return StageSubsystem::CurStateType() == StageType_Depot; }));
  rig.Player().Send(PROTO_CMD_TYPE::CMD_TYPE_MATCH, PROTO_MATCH::SM_ROOM_FIGHT_END);
  ASSERT_TRUE(rig.Until([] { return bool(UISubsystem::GetUI(kScreenType<DepotMainUILogic>)); }));
  // Checked at the first poll that finds the main screen. Waiting for the flag with Until would
  // also accept a screen that came too early.
  EXPECT_TRUE(DepotStageEvent::State::Ins().mIsLoadingSceneLoadFinished);
  EXPECT_TRUE(rig.Until([&] { return rig.InLobby(); }));
}

// A new player is asked for a name, and can correct one that the server refuses.
TEST(Lobby, NewPlayerCorrectsATakenName) {
  LobbyRig rig;
  // Registers another account on the server with the role name Ann, so the name is refused later
  // by the server's own check.
  rig.World().lobby.Do("a name is taken", [&] {
    localserver::Player other = rig.World().lobby.Of(rig.World().lobby.Part<localserver::Accounts>().Login("x", "y"));
    rig.World().lobby.CreateRole(other, "Ann");
  });
  rig.StartGame();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LoginButton"); }));
  rig.Click("LoginButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("Mask"); }));
  rig.Step(1);  // the hall's tank loads
  rig.Click("Mask");
  rig.Click("Mask");
  // Waits for the server's suggestion to replace the placeholder. If it came later, it would
  // overwrite what the test types.
  ASSERT_TRUE(rig.Until([&] { return !rig.Text("Input").empty() && rig.Text("Input") != "Your name"; }));
  // Typing adds to what the field holds, so the suggestion is removed first. The same goes for the
  // refused name below.
  rig.Find("Input")->Get<engine::InputField>()->SetValue("");
  rig.Type("Input", "Ann");
  rig.Click("CreatNameButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("ToastFrame"); }));
  rig.Step(1);
  rig.Find("Input")->Get<engine::InputField>()->SetValue("");
  rig.Type("Input", "Bea");
  rig.Click("CreatNameButton");
  ASSERT_TRUE(rig.Until([&] { return rig.InLobby(); }));
  EXPECT_EQ(rig.Text("UserNameLabel"), "Bea");
}

}  // namespace
