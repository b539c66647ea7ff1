// Takes pictures of what players see, for tools/compare_pictures.py. Clocks and chance have no part in them: they only
// change when the game does.
//
//   build/play/tests/pictures FOLDER PART PARTS [WORD]
//
// PART counts from 0, so that several processes can share the work. WORD chooses those with this in their name.
#include "engine/http.h"
#include "engine/input_script.h"
#include "localserver/battle/BattleMaps.h"
#include "rules/garage/VehicleAbilities.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/AllScreens.h"
#include "tests/rig/DrivenBattle.h"
#include "tests/rig/InBattle.h"

#include <chrono>
#include <cstdio>
#include <functional>
#include <random>
#include <set>
#include <string>
#include <thread>
#include <vector>

namespace {
std::minstd_rand chance;
std::string folder;
}  // namespace

// Instead of the standard library's: chance decides the same in each run.
std::random_device::result_type std::random_device::_M_getval() { return chance(); }

namespace {

// Requests to the launcher take real time, in which the game's clock would go on.
void AnswerAtOnce(LobbyRig& rig) {
  rig.engine.At(engine::Phase::Input, [&rig] {
    if (!engine::IsHttpBusy()) return;
    while (engine::IsHttpBusy()) rig.server->Turn();
    std::this_thread::sleep_for(std::chrono::milliseconds(5));  // until the answer has reached the game
  });
}

struct Person : AllScreens {
  explicit Person(Who who) : AllScreens(0, {}, [this] { AnswerAtOnce(*this); }, who) {}
};

constexpr int kWidths[] = {1000, 1750, 1334};  // 4:3, 21:9, 16:9

void SetWidth(LobbyRig& rig, int width) {
  engine::Module<engine::Screen>() = {width, 750};
  rig.Step(0.1);
}
void Shoot(LobbyRig& rig, const std::string& name, int width) {
  rig.Shot(Format("{0}/{1}-{2}.png", folder, name, width));
}

// A battle in which only the player does something.
struct Fight : LobbyRig {
  Fight(const localserver::BattleMap& map, EBattleMode rules, std::uint32_t vehicle = kKestrel) {
    constexpr int kRank = 5;              // of the vehicle: it has all its abilities
    constexpr double kMostForLogin = 20;  // s; leaves move with the clock
    AnswerAtOnce(*this);
    const double begin = Clock::Now() + kMostForLogin;
    Login("Ann", 20);
    Step(begin - Clock::Now());
    localserver::BattlePlan plan = PlanBattle(*this, map.ForPractice(), rules, 0);
    plan.countdown = 1;
    for (localserver::SeatPlan& seat : plan.seats)
      if (seat.role.empty())
        seat.vehicle.AIkismit.clear();
      else
        seat.vehicle = localserver::VehicleOf(vehicle, kRank);
    World().lobby.Part<localserver::Fights>().Start(std::move(plan));
    EXPECT_TRUE(Until(InBattle));
    Step(4);
  }
  void Press(const std::string& key) {
    engine::PlayInput("key " + key + " tap");
    Step(0.5);
  }
  void ShootAll(const std::string& name) {
    for (const int width : kWidths) {
      SetWidth(*this, width);
      Shoot(*this, name, width);
    }
  }
};

// What this process takes pictures of: its part of all, as long as their names have a certain word in them.
struct Choice {
  std::string word;
  std::size_t part = 0, parts = 1;
  bool Has(const std::string& name) const {
    const bool has = name.find(word) != std::string::npos && std::hash<std::string>()(name) % parts == part;
    if (has) {
      std::puts(name.c_str());
      std::fflush(stdout);
      chance.seed();
    }
    return has;
  }
};

void ShootScreens(const Choice& choice, AllScreens::Who who) {
  constexpr std::int64_t kTime = 20;  // s for each screen: the next one begins at the same time whatever this one did
  Person rig(who);
  std::int64_t time = Clock::UnixTime();
  for (const ScreenType* type : AllScreens::Part(0, 1, AllScreens::kAll)) {
    const std::string name = Format("{0}-{1}", who == AllScreens::Who::Rich ? "rich" : "newcomer", type->name);
    if ((who == AllScreens::Who::Newcomer && WayTo(type->name)) || !choice.Has(name)) continue;
    rig.World().lobby.Random.seed(1);
    rig.clock.SetUnixTime(time += kTime);
    for (const int width : kWidths) {
      SetWidth(rig, width);
      rig.Open(*type);
      Shoot(rig, name, width);
    }
  }
}

void ShootBattles(const Choice& choice) {
  using namespace localserver;
  std::set<EBattleMode> known;
  for (const BattleMap& map : BattleMaps::All())
    for (const EBattleMode rules : map.modes) {
      const std::string name = Format("battle-{0}-{1}", Num(rules), map.scene);
      const bool wanted = known.insert(rules).second || (map.night && rules == EBattleMode::EBattleModeNormal);
      if (!wanted || !choice.Has(name)) continue;
      Fight fight(map, rules);
      fight.ShootAll(name);
      for (const char* key : {"tab", "m", "escape"}) {
        fight.Press(key);
        fight.ShootAll(Format("{0}-{1}", name, key));
        fight.Press(key);
      }
    }
}

// A few that have all abilities together.
std::vector<std::uint32_t> VehiclesWithAbilities() {
  LobbyRig tables;
  tables.StartGame();
  tables.Step(1);
  std::vector<std::uint32_t> vehicles;
  std::set<std::int32_t> known;
  for (const StdVehicleSkill& row : GetMetaDataMap<StdVehicleSkill>()) {
    const std::size_t before = known.size();
    for (const ProtoVehicleSkill& ability : VehicleAbilities::Of(row.ID)) known.insert(ability.SkillID);
    if (known.size() > before) vehicles.push_back(std::uint32_t(row.ID));
  }
  return vehicles;
}
void ShootAbilities(const Choice& choice) {
  for (const std::uint32_t vehicle : VehiclesWithAbilities()) {
    const std::string name = Format("vehicle-{0}", vehicle);
    if (!choice.Has(name)) continue;
    Fight fight(localserver::BattleMaps::Any(EBattleMode::EBattleModeNormal), EBattleMode::EBattleModeNormal, vehicle);
    for (const char* view : {"", "-scope"}) {
      for (const char* ability : {"f", "g", "h", "t"}) {
        fight.Press(ability);
        fight.ShootAll(Format("{0}{1}-{2}", name, view, ability));
        fight.Press("x");  // cancels it
      }
      fight.Press("right-button");
    }
  }
}

}  // namespace

int main(int count, char** words) {
  if (count < 4) return std::fputs("Usage: pictures FOLDER PART PARTS [WORD]\n", stderr), 2;
  folder = words[1];
  const Choice choice{count > 4 ? words[4] : "", std::stoul(words[2]), std::stoul(words[3])};
  ShootScreens(choice, AllScreens::Who::Rich);
  ShootScreens(choice, AllScreens::Who::Newcomer);
  ShootBattles(choice);
  ShootAbilities(choice);
}
