// Battles of every kind whose players send random data, in one process and with a simulated clock:
//
//   attack_battles SECONDS [SEED]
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
#include "protocol/PROTO_FRAME_SyncAction.h"
#include "protocol/access.h"
#include "tables/store.h"
#include "tools/attacks/OddRecords.h"
#include "tools/attacks/RealTime.h"

#include <cstdio>
#include <deque>
#include <memory>

using namespace localserver;

static std::map<std::string, long> sBroken;
static std::string sSaying;

struct Client final : BattleClient {
  void Send(std::span<const std::uint8_t> package) override {
    const TPACK_HEAD head = SerializeUtil::BytesToTPACK_HEAD(package.first<4>());
    bytes += long(package.size());
    const auto message = NetProtocolManager::DeserializeMessageObject(head, package.subspan(4), proto::Sender::Server);
    if (!message) {
      ++sBroken["can't be read: " + std::to_string(head.btCmdType) + "/" + std::to_string(head.btCommand) + " after " +
                sSaying];
      return;
    }
    for (const proto::Area* area : proto::Areas())
      for (const proto::Command& row : area->commands)
        if (row.sender == proto::Sender::Server && row.type == head.btCmdType && row.command == head.btCommand &&
            row.record)
          if (const void* record = message->Obj.Record(row.record);
              record && !proto::AllOf({row.record, const_cast<void*>(record)}, proto::IsFinite))
            ++sBroken[std::string(row.record->name) + " with a number that is none, after " + sSaying];
    if (const auto list = message->Rec<PROTO_FRAME_SyncAction::SCRegistAICollide>()) {
      computes.clear();
      for (const int one : list->aiGUIDList) computes.push_back(std::uint32_t(one));
    }
  }
  void Close() override { closed = true; }
  bool closed = false;
  long bytes = 0;
  std::vector<std::uint32_t> computes;
};

int main(int count, char** texts) {
  if (count < 2) return std::puts("attack_battles SECONDS [SEED]"), 2;
  const double seconds = std::atof(texts[1]);
  sRandom.seed(count > 2 ? std::uint32_t(std::atoi(texts[2])) : 1);
  GameNetProtocolDefine::InitializeGameNetProtocolCM();
  GameNetProtocolDefine::InitializeGameNetProtocolSM();
  TableSet::Publish(std::make_unique<TableSet>("build/data/tables"));
  static std::map<std::string, long> reports;
  SetExceptionReport([](std::string_view context, std::string_view what) {
    if (context.find("PROTO ERROR") == context.npos)  // invalid records are expected
      ++reports[std::string(context) + ": " + std::string(what).substr(0, 60)];
  });
  std::vector<const proto::Command*> rows;
  for (const proto::Area* area : proto::Areas())
    for (const proto::Command& row : area->commands)
      if (row.type >= 151 && row.type <= 153 &&
          (row.sender == proto::Sender::Client ||
           (row.record && std::string_view(row.record->name) == "TSM_CRASH_DMG")))
        rows.push_back(&row);
  Clock::Stepped clock;
  const double end = RealTime() + seconds;
  long battles = 0, said = 0, over = 0, closed = 0;
  double slowest = 0;
  std::string slow;
  constexpr int kModes[] = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20};
  while (RealTime() < end) {
    const auto mode = EBattleMode(kModes[Below(std::size(kModes))]);
    BattlePlan plan{.map = BattleMaps::Any(mode, Below(100)),
                    .mode = mode,
                    .matchMode = EMatchMode(1 + Below(15)),
                    .seconds = 40 + int(Below(60)),
                    .countdown = 1};
    const int players = 1 + int(Below(4)), others = int(Below(8)) + 1;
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
    std::unique_ptr<Battle> battle;
    Guard("making a battle", [&] { battle = std::make_unique<Battle>("b", std::move(plan), sRandom()); });
    if (!battle) continue;
    ++battles;
    battle->quit = [&](Seat& seat) { battle->Dismiss(seat); };
    std::deque<Client> clients(std::size_t(players) + 1);
    double now = 0;
    const auto say = [&](Seat& seat, Client& client, std::vector<std::uint8_t> package, const std::string& name) {
      if (package.size() < 4 || client.closed) return;
      const TPACK_HEAD head = SerializeUtil::BytesToTPACK_HEAD(std::span(package).first<4>());
      const auto message =
          NetProtocolManager::DeserializeMessageObject(head, std::span(package).subspan(4), proto::Sender::Client);
      if (!message) return;
      sSaying = name;
      const double start = RealTime();
      Guard("receive " + name, [&] { battle->Receive(seat, *message, client); });
      if (const double took = RealTime() - start; took > slowest) slowest = took, slow = name;
      ++said;
    };
    const auto enter = [&](int id) {
      Client& client = clients[std::size_t(id - 1)];
      Seat* seat = battle->SeatOf(std::to_string(id));
      if (!seat) return;
      closed += client.closed;
      client = {};
      battle->Enter(*seat, client);
      say(*seat, client, {4, 0, 151, 2}, "loaded");
      if (Below(10)) say(*seat, client, {4, 0, 153, 2}, "prepared");
    };
    for (int id = 1; id <= players; ++id) enter(id);
    while (now < 100 && !battle->Over() && RealTime() < end) {
      Guard("step", [&] { battle->Step(now += 0.05); });
      for (int id = 1; id <= players; ++id) {
        Client& client = clients[std::size_t(id - 1)];
        Seat* seat = battle->SeatOf(std::to_string(id));
        if (!seat) continue;
        if (client.closed || Below(2000) == 0) {
          if (Below(20) == 0) enter(id);
          continue;
        }
        Truth truth{.frame = battle->Frame(),
                    .own = seat->id,
                    .vehicles = client.computes,
                    .x = seat->place.x,
                    .y = seat->place.y,
                    .z = seat->place.z};
        truth.vehicles.push_back(1 + Below(std::uint32_t(battle->Seats().size())));
        if (const Seat* other = battle->Find(truth.vehicles.back()); Below(2))
          truth.x = other->place.x, truth.y = other->place.y, truth.z = other->place.z;
        truth.oddness = 2 << Below(6);
        for (int n = 0; n < 4; ++n) {
          const proto::Command& row = *rows[Below(std::uint32_t(rows.size()))];
          if (row.type == 152 && row.command == PROTO_ARENA_LOGIC::CM_QUIT && Below(500)) continue;
          say(*seat, client, OddPackage(row, truth), row.name);
        }
      }
    }
    over += battle->Over();
  }
  std::printf("%ld battles, %ld ended, %ld messages sent, %ld connections ended; the slowest was %s with %.1f ms\n",
              battles, over, said, closed, slow.c_str(), slowest * 1000);
  for (const auto& [what, times] : sBroken) std::printf("BROKEN %s: %ld\n", what.c_str(), times);
  for (const auto& [what, times] : reports) std::printf("exception %s: %ld\n", what.c_str(), times);
}
