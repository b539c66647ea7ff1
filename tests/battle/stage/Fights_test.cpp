// From the lobby into a battle on the server, and back.
#include "localserver/battle/Fights.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/stage/ArenaStageEvent.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/bullets/BulletManager.h"
#include "engine/input.h"
#include "lobby/stage/ArenaEntry.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/match/MatchRequests.h"
#include "tests/rig/LobbyRig.h"
#include "widgets/jumps/ShowOptions.h"

#include <gtest/gtest.h>

namespace {

// The order of the terms matters: the manager is tested for null before it is asked anything. The
// local vehicle comes last because the tests use it without a check of their own.
bool Ready() {
  GameArenaManager* arena = GameArenaManager::Manager();
  return StageSubsystem::CurStateType() == StageType_Arena && arena && arena->IsGameReady() && arena->GetLocalVehicle();
}

}  // namespace

TEST(Fights, ATestDriveLeadsToABattleAndBack) {
  LobbyRig rig;
  rig.Login("Ann");
  // The second round starts from whatever the first one left behind, so anything that survives the
  // return to the lobby and blocks a new battle shows up here.
  for (int round = 0; round < 2; ++round) {
    NetSubsystem::Send(PROTO_MATCH::TCM_ROOM_MATCH_ENTER{.ShipID = 110025, .Mode = 3});
    ASSERT_TRUE(rig.Until(Ready)) << "round " << round;
    EXPECT_EQ(GameArenaManager::Manager()->GetAllVehicles().size(), 6u);
    const engine::Vec3 start = GameArenaManager::Manager()->GetLocalVehicle()->GetPosition();
    engine::Module<engine::Input>().FeedKey('w', true);
    rig.Step(3);
    engine::Module<engine::Input>().FeedKey('w', false);
    const engine::Vec3 way = GameArenaManager::Manager()->GetLocalVehicle()->GetPosition() - start;
    // Squared distance on the ground plane, so the limit of 4 means more than 2 m in 3 s. Height
    // is left out, since a vehicle may also settle vertically.
    EXPECT_GT(way.x * way.x + way.z * way.z, 4);
    localserver::Battle* battle = rig.World().lobby.Part<localserver::Fights>().battles.Of(rig.Player().Uid());
    ASSERT_TRUE(battle);
    // An empty map means that the server refused nothing the game sent while it was driving.
    EXPECT_EQ(battle->Refusals(), (std::map<std::string, int>()));

    NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::CM_QUIT);
    ASSERT_TRUE(rig.Until([&] { return rig.InLobby(); })) << "round " << round;
  }
}

TEST(Fights, ABattleContinuesAfterAReconnect) {
  LobbyRig rig;
  rig.Login("Ann");
  localserver::Battles& battles = rig.World().lobby.Part<localserver::Fights>().battles;
  DepotStageEvent::SendToServerCreateAlone(101, 110024);
  ASSERT_TRUE(rig.Until(Ready));
  localserver::Battle* battle = battles.Of(rig.Player().Uid());
  ASSERT_TRUE(battle);
  // A reference to the server's own seat, not a copy, so Present() below follows the connection as
  // the server sees it.
  localserver::Seat& own = *battle->SeatOf(rig.Player().Uid());
  const Ref<VehicleBase> vehicle = GameArenaManager::Manager()->GetLocalVehicle();

  // The first argument is the one who dies, the second the one who gets the kill. Here they are
  // the same player, and the enemies below are killed by the player in the same way.
  battle->Kill(own, own);
  ASSERT_TRUE(rig.Until([&] { return vehicle->IsDie(); }));
  // Waiting for the death first is necessary: a vehicle that hasn't died yet would pass this wait
  // at once.
  ASSERT_TRUE(rig.Until([&] { return !vehicle->IsDie(); }));
  EXPECT_EQ(vehicle->GetHP(), own.maxHp);

  const BulletRef shell = BulletManager::Spawn(1001);
  ASSERT_TRUE(shell);
  GameManager::GetSubsystem<NetSubsystem>()->Disconnect(SocketType::Socket_Arena);
  // The server has to notice the loss before the player returns. Otherwise the seat would still
  // count as present from the old connection, and the wait after the reconnect would prove
  // nothing.
  ASSERT_TRUE(rig.Until([&] { return !own.Present(); }));
  ArenaEntry::ArenaFightStart(rig.World().lobby.Part<localserver::Fights>().CallOf(own.role));
  ASSERT_TRUE(rig.Until([&] { return own.Present(); }));
  rig.Step(1);
  EXPECT_FALSE(shell);  // it would hang in the air

  // Each enemy is killed twice, with a pause between. A second kill without the pause would hit
  // vehicles that are still wrecks.
  for (localserver::Seat& other : battle->Seats())
    if (other.camp != own.camp) battle->Kill(other, own);
  rig.Step(10);  // until they have respawned
  for (localserver::Seat& other : battle->Seats())
    if (other.camp != own.camp) battle->Kill(other, own);
  EXPECT_TRUE(battle->Over());

  // The player sees the result, and can start the next battle.
  ASSERT_TRUE(rig.Until([&] { return rig.InLobby(); }));
  EXPECT_TRUE(rig.Shown("MainVictorySprite"));
  rig.Click("QuitBtn");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("MainFrame"); }));
  NetSubsystem::Send(PROTO_MATCH::TCM_ROOM_MATCH_ENTER{.ShipID = 110024, .Mode = 1});
  EXPECT_TRUE(rig.Until(Ready));
}

// Other servers don't say that it was running already, and its introduction would be shown again.
TEST(Fights, WhoComesBackToABattleKnowsThatItHasBegun) {
  LobbyRig rig;
  rig.Login("Ann");
  PROTO_ARENA_LOADING::TSM_SCENE_INFO scene;
  NetTap::Ins().received += [&scene](SocketType, const MessageObject& message) {
    if (const auto info = message.Rec<PROTO_ARENA_LOADING::TSM_SCENE_INFO>()) scene = *info;
  };
  DepotStageEvent::SendToServerCreateAlone(101, 110024);
  ASSERT_TRUE(rig.Until(Ready));
  // First entry, so the match isn't running yet. The same message is then delivered a second time,
  // as a player who comes back would get it, and the match must now count as begun.
  EXPECT_FALSE(ArenaMatch::Ins().Running);
  EventSubsystem::InnerProcessMessage(NetProtocolManager::MessageOf(std::move(scene)));
  EXPECT_TRUE(ArenaMatch::Ins().Running);
}

TEST(Fights, PlayersWhoMustGoLeaveByTheSettings) {
  LobbyRig rig;
  rig.Login("Ann");
  DepotStageEvent::SendToServerCreateAlone(101, 110024);
  ASSERT_TRUE(rig.Until(Ready));
  rig.Step(3);
  ShowOptions();
  rig.Step(0.5);
  // Leaving takes two clicks, this one and the confirmation. The steps between give the windows
  // time to open.
  rig.Click("LeaveButton");
  rig.Step(0.5);
  rig.Click("OKButton");
  EXPECT_TRUE(rig.Until([&] { return rig.InLobby(); }));
  // The lobby on the screen isn't enough: the server must have let go of the player as well, or it
  // would still hold them in the old battle.
  EXPECT_FALSE(rig.World().lobby.Part<localserver::Fights>().battles.Of(rig.Player().Uid()));
}

// The server may still answer what the game sends when the scene is loaded.
TEST(Fights, ABattleThatEndsWhileItLoadsLeadsBack) {
  LobbyRig rig;
  rig.Login("Ann");
  DepotStageEvent::SendToServerCreateAlone(101, 110024);
  // Waits for the stage alone and not for Ready, so the battle is ended while the arena still has
  // no finished start behind it.
  ASSERT_TRUE(rig.Until([] { return StageSubsystem::CurStateType() == StageType_Arena; }));
  ArenaStageEvent::Ins().ReceiveArenaGameEnd();
  EXPECT_TRUE(rig.Until([&] { return rig.InLobby(); }));
}
