// Battles of every kind whose players send random data, in one process and with a simulated clock:
//
//   attack_battles [SECONDS] [SEED]
//
// The server must never forward invalid numbers. Also prints the message that took longest.
#include "base/Clock.h"
#include "base/Guard.h"
#include "localserver/battle/Battle.h"
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Opponents.h"
#include "localserver/battle/VehicleOf.h"
#include "net/codec/GameNetProtocolDefine.h"
#include "net/codec/NetProtocolManager.h"
#include "net/codec/SerializeUtil.h"
#include "protocol/PROTO_ARENA_LOADING.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FRAME_SyncAction.h"
#include "protocol/access.h"
#include "tables/store.h"
#include "tools/attacks/OddRecords.h"
#include "tools/attacks/RealTime.h"

#include <cstdio>
#include <deque>
#include <memory>

using namespace localserver;
using namespace PROTO_CMD_TYPE;

namespace {

std::map<std::string, long> sBroken;  // faults in the server's messages
std::string sLastSent;

struct Client final : BattleClient {
  void Send(std::span<const std::uint8_t> package) override {
    const TPACK_HEAD head = SerializeUtil::BytesToTPACK_HEAD(package.first<4>());
    const auto message = NetProtocolManager::DeserializeMessageObject(head, package.subspan(4), proto::Sender::Server);
    if (!message) {
      ++sBroken["can't be read: " + std::to_string(head.btCmdType) + "/" + std::to_string(head.btCommand) + " after " +
                sLastSent];
      return;
    }
    for (const proto::Area* area : proto::Areas())
      for (const proto::Command& row : area->commands)
        if (row.sender == proto::Sender::Server && row.type == head.btCmdType && row.command == head.btCommand &&
            row.record)
          if (const void* record = message->Obj.Record(row.record);
              record && !proto::AllOf({row.record, const_cast<void*>(record)}, proto::IsFinite))
            ++sBroken[std::string(row.record->name) + " with a number that is none, after " + sLastSent];
    if (const auto list = message->Rec<PROTO_FRAME_SyncAction::SCRegistAICollide>())
      computes.assign(list->aiGUIDList.begin(), list->aiGUIDList.end());
  }
  void Close() override { closed = true; }
  bool closed = false;
  std::vector<std::uint32_t> computes;
};

std::vector<const proto::Command*> BattleCommands() {
  std::vector<const proto::Command*> commands;
  for (const proto::Area* area : proto::Areas())
    for (const proto::Command& row : area->commands)
      if (row.type >= CMD_TYPE_ARENA_LOADING && row.type <= CMD_TYPE_ARENA_ACTION &&
          (row.sender == proto::Sender::Client ||
           (row.record && std::string_view(row.record->name) == "TSM_CRASH_DMG")))
        commands.push_back(&row);
  return commands;
}

BattlePlan RandomPlan(int players) {
  const auto mode = EBattleMode(1 + Below(20));
  BattlePlan plan{.map = BattleMaps::Any(mode, Below(100)),
                  .mode = mode,
                  .matchMode = EMatchMode(1 + Below(15)),
                  .seconds = 40 + int(Below(60)),
                  .countdown = 1};
  const int others = int(Below(8)) + 1;
  for (int i = 0; i < players + others; ++i) {
    SeatPlan seat{.role = i < players ? std::to_string(i + 1) : "",
                  .camp = std::uint32_t(plan.HasSides() ? i % 2 : int(kAlone) + i),
                  .vehicle = VehicleOf(110024 + Below(20), 1 + int(Below(5)))};
    seat.vehicle.PlayerName = "P" + std::to_string(i);
    plan.seats.push_back(std::move(seat));
  }
  if (Below(3) == 0) plan.target = 1 + Below(std::uint32_t(plan.seats.size()));
  if (Below(3) == 0) plan.floor = 1 + Below(20);
  MakeOpponents(plan, 5, sRandom);
  return plan;
}

struct Statistics {
  long battles = 0, ended = 0, sent = 0, closed = 0;
  double longest = 0;  // s, for one message
  std::string slowest;
};

// One battle, whose players are numbered from 1.
class AttackedBattle {
public:
  AttackedBattle(Battle& battle, int players, Statistics& statistics)
      : battle_(battle), clients_(std::size_t(players)), statistics_(statistics) {
    battle_.quit = [this](Seat& seat) { battle_.Dismiss(seat); };
  }

  void Run(std::span<const proto::Command* const> commands, double end) {
    for (int id = 1; id <= int(clients_.size()); ++id) Enter(id);
    for (double now = 0; now < 100 && !battle_.Over() && RealTime() < end;) {
      Guard("step", [&] { battle_.Step(now += 0.05); });
      for (int id = 1; id <= int(clients_.size()); ++id) Attack(id, commands);
    }
    statistics_.ended += battle_.Over();
  }

private:
  Client& ClientOf(int id) { return clients_[std::size_t(id - 1)]; }

  void Enter(int id) {
    Client& client = ClientOf(id);
    Seat* seat = battle_.SeatOf(std::to_string(id));
    if (!seat) return;
    statistics_.closed += client.closed;
    client = {};
    battle_.Enter(*seat, client);
    Send(*seat, client, {4, 0, CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::CM_SCENE_LOAD_OVER}, "loaded");
    if (Below(10))
      Send(*seat, client, {4, 0, CMD_TYPE_ARENA_ACTION, PROTO_FRAME_SyncAction::CM_FRAME_PREPARE}, "prepared");
  }

  void Attack(int id, std::span<const proto::Command* const> commands) {
    Client& client = ClientOf(id);
    Seat* seat = battle_.SeatOf(std::to_string(id));
    if (!seat) return;
    if (client.closed || Below(2000) == 0) {
      if (Below(20) == 0) Enter(id);
      return;
    }
    const Truth truth = TruthOf(*seat, client);
    for (int n = 0; n < 4; ++n) {
      const proto::Command& row = *commands[Below(std::uint32_t(commands.size()))];
      if (row.type == CMD_TYPE_ARENA_LOGIC && row.command == PROTO_ARENA_LOGIC::CM_QUIT && Below(500)) continue;
      Send(*seat, client, OddPackage(row, truth), row.name);
    }
  }

  Truth TruthOf(const Seat& seat, const Client& client) {
    Truth truth{.frame = battle_.Frame(), .own = seat.id, .vehicles = client.computes};
    truth.vehicles.push_back(1 + Below(std::uint32_t(battle_.Seats().size())));
    const Seat* other = Below(2) ? battle_.Find(truth.vehicles.back()) : nullptr;
    const auto& place = (other ? *other : seat).place;
    truth.x = place.x;
    truth.y = place.y;
    truth.z = place.z;
    truth.oddness = 2 << Below(6);
    return truth;
  }

  void Send(Seat& seat, Client& client, std::vector<std::uint8_t> package, const std::string& name) {
    if (package.size() < 4 || client.closed) return;
    const TPACK_HEAD head = SerializeUtil::BytesToTPACK_HEAD(std::span(package).first<4>());
    const auto message =
        NetProtocolManager::DeserializeMessageObject(head, std::span(package).subspan(4), proto::Sender::Client);
    if (!message) return;
    sLastSent = name;
    const double start = RealTime();
    Guard("receive " + name, [&] { battle_.Receive(seat, *message, client); });
    if (const double time = RealTime() - start; time > statistics_.longest) {
      statistics_.longest = time;
      statistics_.slowest = name;
    }
    ++statistics_.sent;
  }

  Battle& battle_;
  std::deque<Client> clients_;
  Statistics& statistics_;
};

}  // namespace

int main(int count, char** texts) {
  const double seconds = count > 1 ? std::atof(texts[1]) : 20;
  sRandom.seed(count > 2 ? std::uint32_t(std::atoi(texts[2])) : 1);
  GameNetProtocolDefine::InitializeGameNetProtocolCM();
  GameNetProtocolDefine::InitializeGameNetProtocolSM();
  TableSet::Publish(std::make_unique<TableSet>("build/data/tables"));
  static std::map<std::string, long> exceptions;
  SetExceptionReport([](std::string_view context, std::string_view what) {
    if (context.find("PROTO ERROR") == context.npos)  // invalid records are expected
      ++exceptions[std::string(context) + ": " + std::string(what).substr(0, 60)];
  });
  const auto commands = BattleCommands();
  Clock::Stepped clock;
  Statistics statistics;
  for (const double end = RealTime() + seconds; RealTime() < end;) {
    const int players = 1 + int(Below(4));
    std::unique_ptr<Battle> battle;
    Guard("making a battle", [&] { battle = std::make_unique<Battle>("b", RandomPlan(players), sRandom()); });
    if (!battle) continue;
    ++statistics.battles;
    AttackedBattle(*battle, players, statistics).Run(commands, end);
  }
  for (const auto& [what, times] : sBroken) std::printf("BROKEN %s: %ld\n", what.c_str(), times);
  for (const auto& [what, times] : exceptions) std::printf("exception %s: %ld\n", what.c_str(), times);
  std::printf("%ld battles, %ld ended, %ld messages sent, %ld connections ended; the slowest was %s with %.1f ms\n",
              statistics.battles, statistics.ended, statistics.sent, statistics.closed, statistics.slowest.c_str(),
              statistics.longest * 1000);
  return !sBroken.empty() || !exceptions.empty();
}
