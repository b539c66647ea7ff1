// Battles of the game's own vehicles. TRIAL=420 plays a whole one and prints how it goes.
#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "engine/physics/query.h"
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/VehicleOf.h"
#include "tests/rig/LobbyRig.h"

#include <cstdio>
#include <cstdlib>
#include <map>

using namespace PROTO_ARENA_LOGIC;
using engine::Vec3;
using localserver::Battle;
using localserver::Place;
using localserver::Seat;

namespace {

struct Opponents : testing::Test {
  LobbyRig rig;
  int shots = 0, hits = 0, kills[2]{}, firstShot = -1;

  localserver::Fights& Fights() { return rig.World().lobby.Part<localserver::Fights>(); }
  Battle* Fight() { return Fights().battles.Of(rig.Player().Uid()); }
  void Begin() {
    ASSERT_TRUE(rig.Until([&] { return Fight(); }));
    Battle& battle = *Fight();
    battle.On([this, &battle](Seat&, const TCM_AI_BULLET_FIRE&) {
      if (++shots == 1) firstShot = battle.Frame() / Battle::kFramesPerSecond;
    });
    battle.OnHarmed([this](const localserver::Blow& blow) { hits += blow.whom.camp != blow.by.camp; });
    battle.OnDeath([this](Seat&, Seat& killer) { ++kills[killer.camp % 2]; });
    ASSERT_TRUE(rig.Until([&] { return battle.Fighting() && !UIHelper::IsLoading(); }));
  }
  void Print(int second) {
    std::printf("%3d s: %d shots (the first after %d s), %d hits, %d : %d kills\n", second, shots, firstShot, hits, kills[0],
                kills[1]);
    if (second % 30 == 0)
      for (const Seat& seat : Fight()->Seats()) {
        const Ref<VehicleBase> vehicle = GameArenaManager::Manager()->GetVehicle(int(seat.id));
        const Ref<VehicleBase> target = vehicle ? vehicle->GetAimedTarget() : nullptr;
        std::printf("  %2u %s %-14s %-8s at %.0f, %.0f with %d of %d, aims at %d\n", seat.id, seat.camp ? "B" : "A",
                    seat.vehicle.PlayerName.c_str(), seat.vehicle.AIkismit.c_str(), double(seat.place.x),
                    double(seat.place.z), seat.hp, seat.maxHp, target ? target->GetVehicleID() : 0);
      }
  }
};

}  // namespace

TEST_F(Opponents, FightEachOther) {
  rig.Login("Ann");
  rig.Click("PlayButton");
  Begin();
  const char* trial = std::getenv("TRIAL");
  std::map<std::uint32_t, Place> born;
  for (const Seat& seat : Fight()->Seats()) born[seat.id] = seat.place;
  for (int second = 1; second <= (trial ? std::atoi(trial) : 45) && Fight(); ++second) {
    rig.Step(1);
    if (trial && second % 10 == 0) Print(second);
  }
  EXPECT_GT(shots, 15);
  EXPECT_GT(hits, 3);
  if (trial) return;
  for (const Seat& seat : Fight()->Seats())
    if (seat.role.empty()) EXPECT_GT(Distance(seat.place, born[seat.id]), 3) << seat.id << " " << seat.vehicle.AIkismit;
  for (const auto& [why, count] : Fight()->Refusals()) EXPECT_LT(count, 5) << why;
}

TEST_F(Opponents, OneFindsAndDestroysATankBehindTheChurch) {
  rig.Login("Ann");
  localserver::BattlePlan plan{.map = localserver::BattleMaps::Any(EBattleMode::EBattleModeNormal), .countdown = 1};
  const Place hunter{222, 12.6f, 300, 0}, hidden{258, 12.6f, 328, 0}, faraway{60, 14, 60, 0};
  plan.map.born[0] = {faraway, hidden};
  plan.map.born[1] = {hunter};
  const auto add = [&](const std::string& role, std::uint32_t camp, const char* graph) {
    auto& seat = plan.seats.emplace_back();
    seat.role = role;
    seat.camp = camp;
    seat.vehicle = localserver::VehicleOf(110024);
    seat.vehicle.AIkismit = graph;
  };
  add(rig.Player().Uid(), 0, "");
  add("", 0, "");
  add("", 1, "attack");
  Fights().Start(std::move(plan));
  Begin();
  const auto vehicle = [](int id) { return GameArenaManager::Manager()->GetVehicle(id)->GetPosition(); };
  EXPECT_TRUE(engine::Linecast(vehicle(2) + Vec3{0, 2, 0}, vehicle(3) + Vec3{0, 2, 0}, engine::Layers(GameActor::LAYER_BUNKER)));
  int second = 0;
  for (; second < 180 && !kills[1]; ++second) {
    rig.Step(1);
    if (std::getenv("TRIAL") && second % 10 == 0) Print(second);
  }
  EXPECT_EQ(kills[1], 1);
  std::printf("It took %d s, %d shots and %d hits\n", second, shots, hits);
}
