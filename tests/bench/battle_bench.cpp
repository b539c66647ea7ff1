// How much faster than real time a battle runs without a window: the whole game, with 20 vehicles that all drive and
// whose collisions are computed here. Measured without shots ("drive"), with all guns firing as fast as they load
// ("fight"), and with all firing like machine guns, some 400 shells in the air ("storm"). `bench_battle storm` runs
// only one of the three. Counts CPU time, so that other work on the machine matters little.
#include "battle/arena/GameArenaManager.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/movement/MoveAndRotAction.h"
#include "battle/stage/RunMapStageEvent.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/bullets/BulletManager.h"
#include "battle/weapons/skills/Volley.h"
#include "localserver/battle/VehicleOf.h"
#include "tests/rig/WholeGame.h"

#include <time.h>
#include <algorithm>
#include <cstdio>
#include <string_view>

namespace {

constexpr int kVehicles = 20;
constexpr double kSeconds = 60, kFrame = 1 / 30.;

// CPU time of this thread in seconds.
double Now() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

// Vehicles as after some months of play: of the highest rank, with a weapon in every slot and all abilities.
void AddVehicles(GameArenaManager& arena) {
  constexpr int kRank = 15;
  const engine::Vec3 middle = arena.GetLocalVehicle()->GetPosition();
  std::vector<int> ids;
  for (int i = 1; i < kVehicles; ++i) {
    const int id = 20000 + i;
    const engine::Vec3 place = middle + engine::Vec3{float(i % 5 - 2) * 12, 0, float(i / 5 + 1) * 14};
    const localserver::VehicleInfo grown = localserver::VehicleOf(i % 2 ? 110024 : 110025, kRank);
    arena.CreateRemoteVehicle(
        {.VehicleID = id,
         .StdVehicleID = grown.StdVehicleID,
         .Skills = grown.skills,
         .VehicleProps = grown.props,
         .EquipInfos = grown.weapons,
         .ResFinishedCallback = [place](Ref<VehicleBase> vehicle) { vehicle->SetLogicPosition(place); }});
    ids.push_back(id);
  }
  LockStepManager::Instance().RegistCollideAI(ids);
}

// Gives each vehicle another order every second: mostly forwards, with turns.
void Drive(GameArenaManager& arena, int second) {
  using enum ControlEvent;
  constexpr ControlEvent kOrders[] = {ForwardBegin, LeftBegin, LeftEnd, RightBegin, RightEnd};
  for (const auto& [id, vehicle] : arena.GetAllVehicles())
    MoveAndRotAction::CheckAndSendMoveAndRotAction(*vehicle, kOrders[std::size_t(id + second) % std::size(kOrders)]);
}

// Seconds from one shot of a gun to the next.
using Pause = double(const VehicleWeapon& gun);
constexpr double kNever = 1e9;

double Drives(const VehicleWeapon&) { return kNever; }
double Fights(const VehicleWeapon& gun) {
  using enum EVehicleEquipmentType;
  const auto type = gun.EquipmentType();
  if (type != Equipment_MainCannon && type != Equipment_CassetteGun && type != Equipment_CassetteCannon) return kNever;
  return gun.CachedPreFireCD + gun.CachedTotolReloadCD / std::max(gun.BulletCount, 1);
}
double Storms(const VehicleWeapon& gun) {
  return gun.EquipmentType() == EVehicleEquipmentType::Equipment_MainCannon ? 2 * kFrame : kNever;
}

struct Gun {
  const VehicleWeapon* weapon;
  const VehicleBase* target;
  double pause, last = 0;  // s
};

std::vector<Gun> GunsOf(GameArenaManager& arena, Pause& pause) {
  std::vector<Gun> guns;
  const auto& vehicles = arena.GetAllVehicles();
  for (auto from = vehicles.begin(); from != vehicles.end(); ++from) {
    const auto next = std::next(from) == vehicles.end() ? vehicles.begin() : std::next(from);
    for (const auto& part : from->second->GetVehicleEquipments())
      if (const auto* gun = dynamic_cast<const VehicleWeapon*>(part.get()); gun && gun->MainWeaponSkill)
        guns.push_back({gun, next->second.get(), pause(*gun)});
  }
  return guns;
}

void Fire(std::vector<Gun>& guns, double time) {
  const int turn = LockStepManager::Instance().GameTurn();
  for (Gun& gun : guns) {
    if (time < gun.last + gun.pause) continue;
    gun.last = time;
    FireVolley(*gun.weapon->MainWeaponSkill, {.preTurn = turn, .curTurn = turn},
               {.at = gun.target->GetPosition() + engine::kUp * 12});
  }
}

void Run(WholeGame& game, GameArenaManager& arena, Pause& pause) {
  std::vector<Gun> guns = GunsOf(arena, pause);
  std::vector<double> frames;
  std::size_t shells = 0;
  const double start = Now();
  for (double time = 0; time < kSeconds; time += kFrame) {
    if (int(time) != int(time - kFrame)) {
      Drive(arena, int(time));
      shells = std::max(shells, BulletManager::AliveBullets().size());
    }
    const double before = Now();
    Fire(guns, time);
    game.Step(kFrame);
    frames.push_back((Now() - before) * 1000);
  }
  const double took = Now() - start;
  std::ranges::sort(frames);
  std::printf("%d vehicles, at most %zu shells, %.0f s of battle in %.2f s: %.0f times as fast as the clock\n",
              kVehicles, shells, kSeconds, took, kSeconds / took);
  std::printf("frames: half under %.2f ms, 99 of 100 under %.2f ms, longest %.2f ms\n", frames[frames.size() / 2],
              frames[frames.size() * 99 / 100], frames.back());
}

}  // namespace

int main(int count, char** words) {
  const std::string_view only = count > 1 ? words[1] : "";
  WholeGame game([] { RunMapStageEvent::Enter(""); });
  const auto ready = [] { return GameArenaManager::Manager() && GameArenaManager::Manager()->IsGameReady(); };
  if (!game.StepUntil(ready)) return std::puts("the battle doesn't begin"), 1;
  GameArenaManager& arena = *GameArenaManager::Manager();
  AddVehicles(arena);
  for (int i = 0; i < 30; ++i) game.Step();

  constexpr std::pair<std::string_view, Pause*> kWays[] = {{"drive", Drives}, {"fight", Fights}, {"storm", Storms}};
  for (const auto& [name, pause] : kWays)
    if (only.empty() || only == name) Run(game, arena, *pause);
}
