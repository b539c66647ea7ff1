#pragma once

#include "app/free_run.h"
#include "base/Clock.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/event/TimerSubsystem.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/state/GlobalDatas.h"
#include "engine/input_script.h"
#include "lobby/stage/ArenaEntry.h"
#include "localserver/battle/ActionHash.h"
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Battles.h"
#include "localserver/battle/Opponents.h"
#include "localserver/battle/VehicleOf.h"
#include "net/codec/GameNetProtocolDefine.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FRAME_SyncAction.h"
#include "tests/rig/SeveralGames.h"
#include "tests/rig/SparseServer.h"
#include "tests/rig/Tables.h"
#include "widgets/UIHelper.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <random>
#include <string>
#include <vector>

// Several whole games and the battle server, in one thread and on one clock, so that every run gives the same result.
// Needs the library `app`.
//
//   BattleRig battle({.players = 2, .lines = {{}, {.delay = 0.3, .stall = 1}}});
//   battle[0].Drive("w");
//   battle.Run(60);
//   EXPECT_EQ(battle[0].stream, battle[1].stream);
class BattleRig {
public:
  struct Options {
    std::size_t players = 2, targets = 0;                 // targets: vehicles without a player
    bool fight = false;                                   // whether the targets drive and shoot
    std::vector<localserver::BadNetworkOptions> lines{};  // connection of each player
    std::string map = "ProvingGround";                    // or another of data/server/maps.tsv
    EBattleMode mode = EBattleMode::EBattleModeNormal;
    std::uint32_t vehicle = 110024;
    int seconds = 420;
    bool endless = false;  // it ends by neither time nor kills
    localserver::Server::Options server{};
    // Plans any other battle; players, targets, map, mode, vehicle and seconds don't matter then. The players' roles
    // are "0", "1", …
    std::function<localserver::BattlePlan()> plan{};
    // Called before each step, also while the battle loads and its countdown runs: players may already press keys.
    std::function<void(BattleRig&)> press{};
  };

  // One player's program.
  class Game : public OneGame {
  public:
    Game(BattleRig& rig, std::string role) : rig(rig), role(std::move(role)) {}

    void Start() {  // starts the game, which joins the battle automatically
      OneGame::Start(rig.loop, [&] {
        FirstStep::Ins().take = [this] {
          engine::Module<Lobby>().RegisteStageEvents(AllLobbyMessages());
          Enter();
        };
        NetTap::Ins().sent += [this](SocketType, const MessageObject& message) { Sum(message, proto::Sender::Client); };
        NetTap::Ins().received +=
            [this](SocketType, const MessageObject& message) { Sum(message, proto::Sender::Server); };
      });
    }

    // Breaks the connection, or reconnects as after a call from the lobby.
    void Unplug() {
      In([] { GameManager::GetSubsystem<NetSubsystem>()->Disconnect(SocketType::Socket_Arena); });
    }
    void Return() {
      In([&] { Enter(); });
    }

    void Play(const std::string& event) {
      In([&] { EXPECT_TRUE(engine::PlayInput(event)) << event; });
    }
    void Drive(const std::string& key) { Play("key " + key + " tap"); }  // one gear up or down
    bool Ready() {
      return Running() && In([] {
               const GameArenaManager* arena = GameArenaManager::Manager();
               return arena && arena->IsGameReady() && LockStepManager::Instance().IsReady() && !UIHelper::IsLoading();
             });
    }
    int Frame() {
      return In([] { return LockStepManager::Instance().GameTurn(); });
    }
    bool Alive(int vehicle) {
      return In([&] {
        const auto found = GameArenaManager::Manager()->GetVehicle(vehicle);
        return found && !found->IsDie();
      });
    }
    // The position of a vehicle in this client's battle logic.
    engine::Vec3 Place(int vehicle) {
      return In([&] {
        const auto found = GameArenaManager::Manager()->GetVehicle(vehicle);
        return found ? found->Logic().position : engine::Vec3{NAN, NAN, NAN};
      });
    }
    // Where this client draws it, unless it is destroyed.
    engine::Vec3 Shown(int vehicle) {
      return In([&] {
        const auto found = GameArenaManager::Manager()->GetVehicle(vehicle);
        return found && !found->IsDie() ? found->GetPosition() : engine::Vec3{NAN, NAN, NAN};
      });
    }

    BattleRig& rig;
    const std::string role;
    std::string watched;  // as a spectator: the role that this player follows
    // A checksum of all actions that the client has sent and received, without position reports. Equal on all clients
    // and the server.
    std::uint64_t stream = 0;

  private:
    friend class BattleRig;
    struct Lobby : IStageEventProcessor {};  // handles the messages that lead into battles
    void Enter() {
      const auto ticket = watched.empty() ? rig.battles->TicketOf(role) : rig.battles->WatchTicketOf(role, watched);
      ASSERT_TRUE(ticket) << role << " has no battle";
      GlobalDatas::Datas().Uid = role;
      GameManager::GetSubsystem<NetSubsystem>()->Disconnect(SocketType::Socket_Depot);  // there is no lobby
      PROTO_MATCH::TSM_ROOM_FIGHT_START call;
      call.battle_id = ticket->battle;
      call.check_code = ticket->code;
      call.addresss.push_back(
          {.address = "127.0.0.1", .port = std::uint32_t(rig.server->Port()), .Type = ProtocolType_TCP});
      GlobalDatas::Datas().IsLookBattle = !watched.empty();
      ArenaEntry::ArenaFightStart(call);
      if (watched.empty()) return;
      GameManager::GetSubsystem<TimerSubsystem>()->RegisteTime(1, {engine::Module<Lobby>(), [this, ticket = *ticket] {
                                                                     ArenaEntry::SendToServerLookBattle(
                                                                         ticket.battle, role, watched, ticket.code);
                                                                   }});
    }
    void Sum(const MessageObject& message, proto::Sender sender) {
      if (message.CmdType != PROTO_CMD_TYPE::CMD_TYPE_ARENA_ACTION) return;
      const int command = sender == proto::Sender::Client ? localserver::RelayedAs(message.Cmd) : message.Cmd;
      if (localserver::Summed(command))
        stream += localserver::ActionHash(command, NetProtocolManager::SerializeMessageObject(message, sender));
    }
  };

  explicit BattleRig(Options chosen) : options(std::move(chosen)) {
    GameNetProtocolDefine::InitializeGameNetProtocolCM();
    GameNetProtocolDefine::InitializeGameNetProtocolSM();
    UseTables();
    if (std::getenv("SPARSE")) options.server.filter = SparseServer::New;
    server.emplace(loop, options.server);
    battles.emplace(loop, *server);
    battles->lineOf = [this](const std::string& role) {
      const std::size_t player = std::stoul(role);
      return player < options.lines.size() ? options.lines[player] : localserver::BadNetworkOptions{};
    };
    Fight();
    for (Game& game : games) game.Start();
    EXPECT_TRUE(Until([this] { return std::ranges::all_of(games, [](Game& game) { return game.Ready(); }); }));
    Run(2);  // the countdown
  }

  // Starts a new battle for all players.
  void Fight() {
    localserver::BattlePlan plan = options.plan ? options.plan() : UsualPlan();
    for (const localserver::SeatPlan& seat : plan.seats)
      if (!seat.role.empty() && std::ranges::find(games, seat.role, &Game::role) == games.end())
        games.emplace_back(*this, seat.role);
    battle = battles->Start(std::move(plan));
  }

  void Step(double seconds = 0.05) {
    if (options.press) options.press(*this);
    clock.Advance(seconds);
    for (int i = 0; i < 4; ++i) loop->Turn(0);
    for (Game& game : games) game.Step();
    for (Game& game : watchers) game.Step();
    for (int i = 0; i < 4; ++i) loop->Turn(0);
  }
  void Run(double seconds) {
    for (const double end = Clock::Now() + seconds; Clock::Now() < end;) Step();
  }
  // False when it takes longer than 2 minutes of game time.
  template <class F> bool Until(F good) {
    for (const double end = Clock::Now() + 120; Clock::Now() < end; Step())
      if (good()) return true;
    return good();
  }

  // Starts another game, whose player is a spectator.
  Game& Watch(std::size_t player) {
    Game& game = watchers.emplace_back(*this, std::to_string(1000 + watchers.size()));
    game.watched = games[player].role;
    game.Start();
    return game;
  }

  Game& operator[](std::size_t player) { return games[player]; }
  localserver::Battle& Battle() { return *battles->Find(battle); }

  Options options;
  Clock::Stepped clock;
  const std::shared_ptr<IoLoop> loop = std::make_shared<IoLoop>();
  std::optional<localserver::Server> server;
  std::optional<localserver::Battles> battles;
  std::string battle;  // its id
  std::deque<Game> games, watchers;

private:
  localserver::BattlePlan UsualPlan() const {
    localserver::BattlePlan plan{
        .map = {}, .mode = options.mode, .seconds = options.seconds, .countdown = 1, .endless = options.endless};
    for (const localserver::BattleMap& map : localserver::BattleMaps::All())
      if (map.scene == options.map) plan.map = map.ForPractice();
    for (std::size_t i = 0; i < options.players + options.targets; ++i) {
      auto& seat = plan.seats.emplace_back(
          localserver::SeatPlan{.camp = std::uint32_t(i % 2), .vehicle = localserver::VehicleOf(options.vehicle)});
      if (i >= options.players) continue;
      seat.role = std::to_string(i);
      seat.vehicle.PlayerName = "P" + seat.role;
    }
    std::mt19937 random(1);
    if (options.fight) MakeOpponents(plan, 5, random);
    return plan;
  }
};
