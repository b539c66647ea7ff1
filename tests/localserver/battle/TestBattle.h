/*
 * Drives a real battle without network or game: tests act as the clients, and time moves only when
 * they step it. The constructor builds the seats, and `Begin` brings all players in and waits for
 * the countdown. After that, tests send records with `Say`, let time pass with `Run` or `Live`,
 * and read the seats or what each player has received. Seat IDs start at 1.
 */
#pragma once

#include "base/Clock.h"
#include "localserver/battle/Battle.h"
#include "net/codec/GameNetProtocolDefine.h"
#include "net/codec/NetProtocolManager.h"
#include "net/codec/SerializeUtil.h"
#include "protocol/PROTO_ARENA_LOADING.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FRAME_SyncAction.h"

#include <gtest/gtest.h>

#include <deque>
#include <memory>
#include <string>
#include <vector>

// A battle whose players only send and receive records, without a game.
struct TestBattle {
  struct Player final : localserver::BattleClient {
    void Send(std::span<const std::uint8_t> package) override {
      // The first 4 bytes are the head and the rest is the body. A package that can't be decoded
      // fails the test and isn't stored.
      const TPACK_HEAD head = SerializeUtil::BytesToTPACK_HEAD(package.first<4>());
      const auto message =
          NetProtocolManager::DeserializeMessageObject(head, package.subspan(4), proto::Sender::Server);
      ASSERT_TRUE(message) << int(head.btCmdType) << "/" << int(head.btCommand);
      received.push_back(*message);
    }
    void Close() override { closed = true; }
    std::string Network() const override { return network; }

    int Count(int type, int command) const {
      return int(std::ranges::count_if(received, [&](const MessageObject& one) { return one.Is(type, command); }));
    }
    // The last message of this record; fails the test when there is none.
    template <class T> T Last() const {
      for (auto one = received.rbegin(); one != received.rend(); ++one)
        if (const auto record = one->Rec<T>()) return *record;
      // The test goes on after this failure, with an empty record.
      ADD_FAILURE() << "no " << T::kRecord.name;
      return {};
    }

    std::vector<MessageObject> received;
    std::string network{};
    bool closed = false;
  };

  explicit TestBattle(int players = 2, int targets = 0, localserver::BattlePlan plan = {}) {
    GameNetProtocolDefine::InitializeGameNetProtocolCM();
    GameNetProtocolDefine::InitializeGameNetProtocolSM();
    plan.countdown = 1;
    // Odd and even points go to different camps: 0 gives (0, 0), 1 gives (100, 10), 2 gives (0,
    // 20). Each camp gets ten, 100 m from the other's.
    for (int i = 0; i < 20; ++i) plan.map.born[i % 2].push_back({.x = float(i % 2) * 100, .z = float(i) * 10});
    // Seats after the players have an empty role and get no client. Camps alternate, so IDs 1 and
    // 3 are against 2 and 4; in a melee each seat has a camp of its own.
    for (int i = 0; i < players + targets; ++i)
      plan.seats.push_back({.role = i < players ? "role" + std::to_string(i + 1) : "",
                            .camp = std::uint32_t(plan.IsMelee() ? localserver::kAlone + unsigned(i) : unsigned(i) % 2),
                            .vehicle = {.HP = 9000}});
    battle.emplace("battle", std::move(plan), 1);
    for (int i = 0; i < players; ++i) clients.emplace_back();
  }

  // The ID must exist, as the result isn't checked.
  localserver::Seat& Seat(int id) { return *battle->Find(id); }
  Player& operator[](int id) { return clients[std::size_t(id - 1)]; }

  // Steps the battle by 10 ms at a time. The clients stay silent meanwhile, which tests use to
  // imitate a stalled connection.
  void Run(double seconds) {
    const double end = now + seconds;
    while (now < end) battle->Step(now += 0.01);
  }
  void Say(int id, const MessageObject& message, std::size_t length = 0) {
    battle->Receive(Seat(id), message, (*this)[id], length);
  }
  template <class T>
  requires requires { &T::kRecord; }
  // Serializes the record only to learn its length, which the battle is told along with the
  // message.
  void Say(int id, T record) {
    const std::size_t length = SerializeUtil::Serialize(T::kRecord.cmdType, T::kRecord.cmd, T::kRecord, &record).size();
    Say(id, NetProtocolManager::MessageOf(std::move(record)), length);
  }

  std::uint32_t Tick() const { return std::uint32_t(now * 1000); }
  // Fires a weapon: all games show the shot, and then the shooter's reports the shell.
  void Show(int id, std::uint32_t slot, const localserver::Place& aim, int target = -1) {
    // Without the report that `Shoot` adds, the battle knows of a shot but of no shell. A target
    // of -1 means that it follows nothing.
    PROTO_FRAME_SyncAction::CSSkillCastAction shot;
    shot.baseinfo.Make().player_guid = id;
    shot.particulData.Make() = {
        .predictGameTurn = battle->Frame(), .skillid = int(slot), .targetid = target, .timestamp = float(Tick())};
    shot.particulData.Make().targetpos.Make() = {.x = aim.x, .y = aim.y, .z = aim.z};
    Say(id, shot);
  }
  void Shoot(int id, std::uint32_t slot, std::uint32_t shell, const localserver::Place& aim, int target = -1) {
    Show(id, slot, aim, target);
    Say(id, PROTO_ARENA_LOGIC::TCM_BULLET_FIRE{
                .weaponSlotIndex = slot, .gameturnID = battle->Frame(), .clientTick = Tick(), .bulletID = shell});
  }

  void Load(int id) {
    // Must be set before the player enters. Calling `Load` again during a battle imitates a player
    // who reconnects.
    Seat(id).connection.steers = steers;
    battle->Enter(Seat(id), (*this)[id]);
    Say(id, MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::CM_SCENE_LOAD_OVER));
  }
  // All players enter, and the countdown ends.
  void Begin() {
    for (int id = 1; id <= int(clients.size()); ++id) Load(id);
    const auto prepared =
        MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_ARENA_ACTION, PROTO_FRAME_SyncAction::CM_FRAME_PREPARE);
    for (int id = 1; id <= int(clients.size()); ++id) Say(id, prepared);
    // The countdown takes 1 s. What arrived until then is dropped, so that tests count from zero.
    Run(1.1);
    Forget();
  }
  void Forget() {
    for (Player& client : clients) client.received.clear();
  }
  // Players who send nothing for 5 s are disconnected, and for less, their connection seems to pause.
  void Live(double seconds) {
    // Time passes in slices of 0.2 s, so other durations are rounded up: 0.5 takes three slices,
    // about 0.6 s.
    for (double end = now + seconds; now < end;) {
      Run(0.2);
      for (std::size_t i = 0; i < clients.size(); ++i)
        if (Seat(int(i + 1)).Present()) Say(int(i + 1), PROTO_FRAME_SyncAction::CSNoAction{});
    }
  }

  bool steers = true;  // the clients are our game, which drives computer players itself
  Clock::Stepped clock;
  double now = 0;
  // Declared before the battle and so destroyed after it, because the battle is given references
  // to these clients.
  std::deque<Player> clients;
  std::optional<localserver::Battle> battle;
};
