// Measures whether battles are fair and missions well balanced: the game controls all vehicles in many battles, which
// take some seconds each.
//   bench_fairness growth all [battles]     one side has all upgrades, the other none; `list` names the upgrades
//   bench_fairness kinds [battles] [first]  results of each kind of vehicle, with the same vehicles on both sides
//   bench_fairness flag [battles] [first] [map]  which of two equal sides wins battles for one flag, and how long they
//     take; or fight, kills, flags (several), bases, guilds. With other numbers of the first battle, several programs
//     share the work. Only 100 battles on a map show that one side wins 6 of 10
//   bench_fairness beginner [rank] [battles] [first] [seconds]  how often a player wins who follows their team and
//     hits an enemy once in this many seconds: 40 for a beginner, 10 for a good player, 0 for never.
//     data/server/aim.tsv decides it
//   bench_fairness convoy [difficulty] [players] [battles] [vehicle rank] [AI graph] [hit points]
//     or defence, endless, tower: missions. In the tower, the difficulty is the floor. Vehicle rank 6 adds all other
//     upgrades. The AI graph controls the players: `stand` for idle ones. The hit points are the enemies', in percent;
//     0: as in missions.tsv
// It fails if a battle didn't end, or if there was none.
#include "base/Enum.h"
#include "battle/movement/PathFinder.h"
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Opponents.h"
#include "localserver/battle/Score.h"
#include "localserver/battle/modes/Bases.h"
#include "localserver/battle/modes/Missions.h"
#include "localserver/battle/modes/Tower.h"
#include "localserver/match/Sides.h"
#include "protocol/PROTO_ARMY_FRAME.h"
#include "protocol/PROTO_PAINTING.h"
#include "protocol/PROTO_VEHICLE.h"
#include "rules/battle/Firepower.h"
#include "tables/rows_activity.h"
#include "tables/rows_equip.h"
#include "tables/rows_paint.h"
#include "tables/rows_science.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tests/rig/DrivenBattle.h"
#include "tests/rig/Upgrades.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

using namespace localserver;
using namespace BATTLEPROP;

namespace {

constexpr int kRank = 5;      // of the opponents: how well they aim
constexpr int kMostRank = 5;  // highest rank of vehicles

int ended = 0, unended = 0;  // battles

std::optional<BattleResult> Drive(LobbyRig& rig, BattlePlan plan, int number,
                                  const std::function<void(Battle&, Seat&)>& begin = {}) {
  auto result = DriveBattle(rig, std::move(plan), std::uint32_t(number) + 1, begin);
  ++(result ? ended : unended);
  if (!result) std::printf("%d\tdidn't end\n", number);
  std::fflush(stdout);
  return result;
}

const char* Word(int count, char** words, int i, const char* fallback) { return count > i ? words[i] : fallback; }

// ---- upgrades of vehicles

constexpr std::size_t kOwn =
    2;  // the first two of `kUpgrades` are the vehicle's own upgrades, which matchmaking considers
const std::uint32_t kFighters[] = {110024, 110025, 110030, 110026, 110027};

using Vehicles = std::vector<VehicleInfo>;

Vehicles Raised(std::span<const Upgrade* const> upgrades) {
  LobbyRig rig;
  rig.Login("Ann");
  return RaisedVehicles(rig.Player(), kFighters, upgrades);
}

const Vehicles& Veterans() {
  static const Vehicles grown = [] {
    std::vector<const Upgrade*> all;
    for (const Upgrade& way : kUpgrades) all.push_back(&way);
    return Raised(all);
  }();
  return grown;
}

struct Outcome {
  int battles = 0, won = 0, drawn = 0;
  double damage[2] = {}, shots[2] = {}, hits[2] = {}, kills[2] = {};  // of the first side, of the second side
};

// The maps of the mode take turns, unless `scene` names one, and so do the sides.
BattlePlan PlanOf(LobbyRig& rig, const Vehicles& first, const Vehicles& second, int number,
                  EBattleMode mode = EBattleMode::EBattleModeNormal, std::string_view scene = "") {
  const auto named = std::ranges::find(BattleMaps::All(), scene, &BattleMap::scene);
  BattlePlan plan{.map = named == BattleMaps::All().end() ? BattleMaps::Any(mode, std::uint32_t(number / 2)) : *named,
                  .mode = mode};
  for (std::size_t i = 0; i < first.size(); ++i)
    for (const std::uint32_t camp : {0u, 1u})
      plan.seats.push_back({.camp = camp, .vehicle = (int(camp) == number % 2 ? first : second)[i]});
  std::mt19937& random = rig.World().lobby.Random;
  random.seed(std::uint32_t(number) + 1);
  if (mode == EBattleMode::EBattleModePVPDefendAthena) {
    plan.matchMode = EMatchMode::EMatchModePVPDefend;
    MakeBases(rig.World().lobby, plan, kRank);
  } else {
    MakeOpponents(plan, kRank, random);
  }
  for (SeatPlan& seat : plan.seats)
    if (seat.vehicle.AIkismit == "hunt") seat.vehicle.AIkismit = "attack";  // there is no player to hunt
  return plan;
}

Outcome Fight(const Vehicles& first, const Vehicles& second, int battles) {
  Outcome all;
  for (int number = 0; number < battles; ++number) {
    LobbyRig rig;
    rig.Login("Ann");
    const auto result = Drive(rig, PlanOf(rig, first, second, number), number);
    if (!result) continue;
    ++all.battles;
    all.drawn += result->winner == BattleResult::kNobody;
    all.won += result->winner == std::uint32_t(number % 2);
    for (const BattleResult::Of& of : result->seats) {
      const bool other = int(of.camp) != number % 2;
      all.damage[other] += of.Stat(EBattleStatAtkOut);
      all.shots[other] += of.Stat(EBattleStatAtkCount);
      all.hits[other] += of.Stat(EBattleStatAtkHit);
      all.kills[other] += of.Stat(EBattleStatAtkKill);
    }
  }
  return all;
}

float StrengthOf(const Vehicles& vehicles) {
  float sum = 0;
  for (const VehicleInfo& one : vehicles) sum += localserver::StrengthOf(one) / float(vehicles.size());
  return sum;
}

// Prints by how much the values of the first vehicle and its gun have grown, with their IDs in StdPropShow.
void PrintValues(const VehicleInfo& grown, const VehicleInfo& other) {
  const auto print = [](const auto& now, const auto& before) {
    for (const PROTO_ARENA_LOGIC::TProp& was : before) {
      const auto is = std::ranges::find(now, was.prop_id, &PROTO_ARENA_LOGIC::TProp::prop_id);
      if (is != now.end() && was.prop_value && is->prop_value != was.prop_value)
        std::printf(" %u %+.1f %%", was.prop_id, (float(is->prop_value) / float(was.prop_value) - 1) * 100);
    }
  };
  std::printf("values:");
  print(grown.props, other.props);
  print(grown.weapons.front().props, other.weapons.front().props);
  for (const auto& skill : grown.skills)
    if (std::ranges::find(other.skills, skill.stdID, &PROTO_ARENA_LOGIC::TSkill::stdID) == other.skills.end())
      std::printf(" ability %u, level %u", skill.stdID, skill.level);
  std::puts("");
}

void Compare(const char* name, const Vehicles& grown, const Vehicles& other, int battles) {
  for (std::size_t i = 0; i < grown.size(); ++i) {
    const auto damage = [](const VehicleInfo& one) { return DamageInTurn(one.StdVehicleID, one.weapons); };
    std::printf("%u\thit points %+.1f %%\tdamage a second %+.1f %%\n", grown[i].StdVehicleID,
                (float(grown[i].HP) / float(other[i].HP) - 1) * 100, (damage(grown[i]) / damage(other[i]) - 1) * 100);
  }
  PrintValues(grown.front(), other.front());
  const Outcome all = Fight(grown, other, battles);
  const auto ratio = [](const double(&of)[2]) { return of[0] / std::max(1.0, of[1]); };
  std::printf(
      "%s\tstrength %+.1f %%\twon %d of %d, %d drawn\tof 100 duels %.0f\tdamage %.2f to 1, shots %.2f, hits %.2f\n",
      name, (StrengthOf(grown) / StrengthOf(other) - 1) * 100, all.won, all.battles, all.drawn,
      100 * all.kills[0] / std::max(1.0, all.kills[0] + all.kills[1]), ratio(all.damage), ratio(all.shots),
      ratio(all.hits));
  std::fflush(stdout);
}

void CompareGrown(const std::string& what, int battles) {
  std::vector<const Upgrade*> all, own;
  for (const Upgrade& way : kUpgrades) {
    all.push_back(&way);
    if (own.size() < kOwn) own.push_back(&way);
    if (what == "list") std::puts(way.name);
  }
  if (what == "nothing") Compare("nothing", Raised({}), Raised({}), battles);
  if (what == "all") Compare("everything", Raised(all), Raised({}), battles);
  if (what == "own") Compare("rank and weapons", Raised(own), Raised({}), battles);
  if (what == "rest") Compare("all but rank and weapons, which both have", Raised(all), Raised(own), battles);
  for (const Upgrade& way : kUpgrades) {
    if (what != way.name && what != "each") continue;
    std::vector<const Upgrade*> before = own, with = own;
    if (&way < kUpgrades + kOwn) {
      before.clear();
      with = {&way};
    } else {
      with.push_back(&way);
    }
    Compare(way.name, Raised(with), Raised(before), battles);
  }
}

// ---- kinds of vehicles

// Results of vehicles, summed over all their seats.
struct Deeds {
  std::vector<double> damage;  // per minute, for each seat
  double byWeapons = 0, shots = 0, hits = 0;
  int kills = 0, deaths = 0;

  void Add(const BattleResult::Of& of, double minutes) {
    damage.push_back(of.Stat(EBattleStatAtkOut) / minutes);
    for (const EBattleStat weapon :
         {EBattleStatHPAtkOut, EBattleStatJPAtkOut, EBattleStatJQAtkOut, EBattleStatDDAtkOut, EBattleStatHJDAtkOut,
          EBattleStatDLAtkOut, EBattleStatHJPAtkOut, EBattleStatLDPAtkOut})
      byWeapons += of.Stat(weapon) / minutes;
    shots += of.Stat(EBattleStatAtkCount);
    hits += of.Stat(EBattleStatAtkHit);
    kills += int(of.Stat(EBattleStatAtkKill));
    deaths += int(of.Stat(EBattleStatDie));
  }
  void Print(const char* name) const {
    const auto seats = double(damage.size());
    double sum = 0, squares = 0;
    for (const double one : damage) sum += one;
    for (const double one : damage) squares += (one - sum / seats) * (one - sum / seats);
    const double error = seats > 1 ? std::sqrt(squares / (seats - 1) / seats) : 0;
    std::printf("%-12s%6.0f\t%5.0f\t%.0f\t%.0f\t%.0f\t%d\t%d\t%.0f\n", name, sum / seats, error, byWeapons / seats,
                shots / seats, hits / seats, kills, deaths, seats);
  }
};

void Kinds(int battles, int first) {
  static const std::map<int, const char*> kKinds{{Num(EVehicleType::Vehicle_Razi), "tanks"},
                                                 {Num(EVehicleType::Vehicle_Helicopter), "helicopters"},
                                                 {Num(EVehicleType::Vehicle_Vavova), "scout cars"},
                                                 {Num(EVehicleType::Vehicle_Artillery), "artillery"}};
  std::map<std::string, Deeds> kinds, vehicles;
  constexpr std::size_t kSide = 10;
  for (int number = first; number < first + battles; ++number) {
    LobbyRig rig;
    rig.Login("Ann");
    std::vector<std::uint32_t> all;
    for (const StdVehicle& row : GetMetaDataMap<StdVehicle>())
      if (row.have_type != 0) all.push_back(std::uint32_t(row.id));
    std::ranges::sort(all);
    std::mt19937 random(std::uint32_t(number * int(kSide)) / std::uint32_t(all.size()));
    std::ranges::shuffle(all, random);  // all vehicles are used equally often, but in other combinations
    Vehicles side;
    for (std::size_t i = 0; i < kSide; ++i)
      side.push_back(VehicleOf(all[(std::size_t(number) * kSide + i) % all.size()], kRank));
    const auto result = Drive(rig, PlanOf(rig, side, side, number), number);
    if (!result) continue;
    for (const BattleResult::Of& of : result->seats) {
      if (!of.role.empty()) continue;
      const auto* row = GetMetaData<StdVehicle>(of.report.stdVehicleID);
      for (Deeds* deeds : {&kinds[kKinds.at(int(row->type))], &vehicles[row->res_id]})
        deeds->Add(of, double(result->seconds) / 60);
    }
  }
  std::printf("%-12sdamage a minute, +-\tby weapons\tshots\thits\tkills\tdeaths\tseats\n", "");
  for (const auto* some : {&kinds, &vehicles})
    for (const auto& [name, deeds] : *some) deeds.Print(name.c_str());
}

// ---- battles of two equal sides

struct Contest {
  const char* name;
  EBattleMode mode;
  int perSide = 10;
};
constexpr Contest kContests[] = {
    {"fight", EBattleMode::EBattleModeNormal},          {"kills", EBattleMode::EBattleModeKillCount},
    {"flag", EBattleMode::EBattleModeCenterFlag},       {"flags", EBattleMode::EBattleModeMultiFlag},
    {"bases", EBattleMode::EBattleModePVPDefendAthena}, {"guilds", EBattleMode::EBattleModeArmyBattle, 5}};

// How often each side wins, and by how much. The scores show sooner than the victories whether one side is better off.
struct Sides {
  int won[2] = {}, drawn = 0;
  double lead = 0, squares = 0;  // sums of the first side's lead at the end, and of its squares

  void Add(const BattleResult& result, std::size_t first = 0) {
    ++(result.winner < 2 ? won[result.winner != first] : drawn);
    const double by = double(result.score[first]) - double(result.score[1 - first]);
    lead += by;
    squares += by * by;
  }
  void Print(const std::string& name) const {
    const double fought = std::max(1, won[0] + won[1]), share = won[0] / fought;
    // Wilson's interval: in 95 of 100 such series, it contains the share that endless battles would have.
    constexpr double kZ = 1.96, kSquare = kZ * kZ;
    const double middle = (share + kSquare / (2 * fought)) / (1 + kSquare / fought),
                 off = kZ * std::sqrt(share * (1 - share) / fought + kSquare / (4 * fought * fought)) /
                       (1 + kSquare / fought);
    const double all = std::max(1, won[0] + won[1] + drawn), by = lead / all,
                 error = kZ * std::sqrt(std::max(0., squares / all - by * by) / all);
    std::printf(
        "%-14s won by the first side %d, by the second %d, drawn %d: first %.0f %% (%.0f to %.0f %%), leads by %.1f "
        "(%.1f to %.1f)\n",
        name.c_str(), won[0], won[1], drawn, share * 100, (middle - off) * 100, (middle + off) * 100, by, by - error,
        by + error);
  }
};

// Measures which side wins, how long the battles take, and how often the other side takes the lead.
void Fight(const Contest& contest, int battles, int from, std::string_view scene) {
  double seconds = 0;
  int fought = 0, turned = 0;
  std::map<std::string, Sides> maps;
  Sides all;
  for (int number = from; number < from + battles; ++number) {
    LobbyRig rig;
    rig.Login("Ann");
    Vehicles side;
    for (int i = 0; i < contest.perSide; ++i)
      side.push_back(VehicleOf(kFighters[std::size_t(i) % std::size(kFighters)], kRank));
    int leads = -1, changes = -1;
    BattlePlan plan = PlanOf(rig, side, side, number, contest.mode, scene);
    const std::string map = plan.map.scene;
    const auto result = Drive(rig, std::move(plan), number, [&](Battle& battle, Seat&) {
      battle.EachFrame([&] {
        const std::uint32_t score[] = {battle.ScoreOf(0), battle.ScoreOf(1)};
        if (score[0] == score[1]) return;
        const int now = score[1] > score[0];
        changes += std::exchange(leads, now) != now;
      });
    });
    if (!result) continue;
    ++fought;
    seconds += double(result->seconds);
    turned += changes > 0;
    maps[map].Add(*result);
    all.Add(*result);
    std::printf("%d\t%s\t%s\t%d s, %u : %u, the lead changed %d times\n", number, map.c_str(),
                result->winner < 2 ? result->winner ? "second" : "first" : "drawn", int(result->seconds),
                result->score[0], result->score[1], std::max(0, changes));
    std::fflush(stdout);
  }
  for (const auto& [map, sides] : maps) sides.Print(map);
  all.Print(contest.name);
  std::printf("%.0f s on average, the lead changed in %d of %d\n", seconds / std::max(1, fought), turned, fought);
}

// ---- beginners

// The player drives to the friend who is nearest to the enemies, and stops before the first enemy that they see.
// Instead of aiming, they hit the nearest one now and then. They are destroyed, and do damage, as often as somebody who
// plays the real game with the trigger held down and hardly aims.
void PlayBadly(Battle& battle, Seat& player, int secondsBetweenHits) {
  constexpr int kStep = 5, kThinks = 3 * Battle::kFramesPerSecond;
  constexpr float kSpeed = 8, kBeside = 15, kStops = 50, kSees = 150;  // m/s, m
  constexpr int kHit = 1200;                                           // points: an average one of the Kestrel's gun
  const auto nearest = [&battle, &player](const Place& to, bool friends) {
    Seat* found = nullptr;
    for (Seat& seat : battle.Seats())
      if (&seat != &player && !seat.dead && (seat.camp == player.camp) == friends &&
          (!found || Distance(seat.place, to) < Distance(found->place, to)))
        found = &seat;
    return found;
  };
  const auto wayTo = [&player](const Place& goal) {
    const auto at = [](const Place& place) { return engine::Vec3{place.x, place.y, place.z}; };
    return PathFinder::OfBattle().Find(at(player.place), at(goal), {});
  };
  battle.EachFrame([=, &battle, &player, aims = 0, way = std::vector<engine::Vec3>()]() mutable {
    Seat* enemy = battle.CanAct(player) ? nearest(player.place, false) : nullptr;
    if (!enemy) return way.clear();
    const Seat* mate = nearest(enemy->place, true);
    if (!mate || Distance(enemy->place, player.place) < kStops || Distance(mate->place, player.place) < kBeside)
      way.clear();
    else if (battle.Frame() % kThinks == 0)
      way = wayTo(mate->place);
    if (battle.Frame() % kStep == 0) {
      constexpr float kMetres = kSpeed * kStep / Battle::kFramesPerSecond;
      const engine::Vec3 here{player.place.x, player.place.y, player.place.z};
      way.erase(way.begin(), std::ranges::find_if(way, [&](engine::Vec3 to) { return Length(to - here) > kMetres; }));
      if (!way.empty()) {
        const engine::Vec3 ahead = way.front() - here, next = here + ahead * (kMetres / Length(ahead));
        battle.MoveTo(player, {next.x, next.y, next.z, std::atan2(ahead.x, ahead.z) / kRadians});
      }
    }
    if (!secondsBetweenHits || Distance(enemy->place, player.place) > kSees) return;
    if (++aims % (secondsBetweenHits * Battle::kFramesPerSecond) == 0)
      battle.Hurt(*enemy, player, kHit, PROTO_ARENA_LOGIC::eDamage_Normal);
  });
}

// The sides take turns, and the maps every two battles.
void PlayAsBeginner(int rank, int battles, int from, int secondsBetweenHits) {
  Sides all;
  int fought = 0, deaths = 0, kills = 0;
  double minutes = 0;
  for (int number = from; number < from + battles; ++number) {
    LobbyRig rig;
    rig.Login("Ann");
    const int perSide = rank < kNewcomerRank ? kNewcomerSeats : 10;
    BattlePlan plan{.map = BattleMaps::Any(EBattleMode::EBattleModeNormal, std::uint32_t(number / 2))};
    const std::uint32_t own = std::uint32_t(number) % 2;
    for (int i = 0; i < perSide; ++i)
      for (const std::uint32_t camp : {own, 1 - own})
        plan.seats.push_back(
            {.camp = camp,
             .vehicle = VehicleOf(i ? kFighters[std::size_t(i + number) % std::size(kFighters)] : kKestrel)});
    plan.seats.front().role = rig.Player().Uid();
    std::mt19937 random(std::uint32_t(number) + 1);
    MakeOpponents(plan, rank, random);
    const auto result = Drive(rig, std::move(plan), number,
                              [=](Battle& battle, Seat& player) { PlayBadly(battle, player, secondsBetweenHits); });
    if (!result) continue;
    ++fought;
    all.Add(*result, own);
    minutes += double(result->seconds) / 60;
    const BattleResult::Of& player = result->seats.front();
    deaths += int(player.Stat(EBattleStatDie));
    kills += int(player.Stat(EBattleStatAtkKill));
    std::printf("%d\t%s\t%d s, %u : %u, died %u times, damage %u\n", number,
                result->winner == own ? "won"
                : result->winner < 2  ? "lost"
                                      : "drawn",
                int(result->seconds), result->score[own], result->score[1 - own], player.Stat(EBattleStatDie),
                player.Stat(EBattleStatAtkOut));
    std::fflush(stdout);
  }
  all.Print("the player's is the first side:");
  std::printf("%.1f deaths and %.1f kills a battle of %.1f minutes\n", deaths / std::max(1., double(fought)),
              kills / std::max(1., double(fought)), minutes / std::max(1, fought));
}

// ---- missions

struct Mission {
  const char* name;
  EMatchMode mode;
  const char* drives;  // the AI graph that plays like a player
};
constexpr Mission kMissions[] = {{"convoy", EMatchMode::EMatchModePVEEscort, "escort"},
                                 {"defence", EMatchMode::EMatchModePVEDefend, "defend"},
                                 {"endless", EMatchMode::EMatchModeInfinite, "attack"},
                                 {"tower", EMatchMode::EMatchModeClimbingTower, "attack"}};

// Players are replaced by opponents of the same strength.
BattlePlan PlanOf(LobbyRig& rig, const Mission& mission, int difficulty, int players, int grade, int number,
                  const char* drives, int points) {
  BattlePlan plan{.map = BattleMaps::Any(EBattleMode::EBattleModePVEEscort, std::uint32_t(number)),
                  .matchMode = mission.mode,
                  .difficulty = difficulty};
  constexpr std::uint32_t kVehicles[] = {110024, 110025, 110030};
  const auto vehicle = [&](int i) {
    return grade <= kMostRank ? VehicleOf(kVehicles[i % 3], grade) : Veterans()[std::size_t(i % 3)];
  };
  for (int i = 0; i < players; ++i)
    plan.seats.push_back(
        {.role = std::to_string(1000 + i), .grade = std::uint32_t(std::min(grade, kMostRank)), .vehicle = vehicle(i)});
  const auto* floor = IsMission(mission.mode) ? nullptr : GetMetaData<StdClimbingTower>(difficulty);
  if (floor) {
    plan.map = BattleMaps::Any(EBattleMode::EBattleModeClimbingTower, std::uint32_t(difficulty - 1));
    for (int i = 1; i < floor->ThewarSlot; ++i)
      plan.seats.front().standby.push_back({.grade = plan.seats.front().grade, .vehicle = vehicle(i)});
    MakeFloor(rig.World().lobby, plan, *floor);
  } else {
    MakeMission(rig.World().lobby, plan, kRank);
  }
  if (points)
    for (SeatPlan& seat : plan.seats)
      if (seat.camp == 1) ScalePoints(seat.vehicle, points * 100 / plan.level.points);
  const bool protects = plan.target && plan.seats[plan.target - 1].camp == 0;
  BattlePlan driven{.map = plan.map};
  for (int i = 0; i < players; ++i) {
    driven.seats.push_back(plan.seats[std::size_t(i)]);
    driven.seats.back().role.clear();
  }
  MakeOpponents(driven, kRank, rig.World().lobby.Random);
  for (int i = 0; i < players; ++i) {
    plan.seats[std::size_t(i)] = driven.seats[std::size_t(i)];
    plan.seats[std::size_t(i)].vehicle.AIkismit = *drives                                ? drives
                                                  : protects && !IsMission(mission.mode) ? "defend"
                                                                                         : mission.drives;
  }
  return plan;
}

void Play(const Mission& mission, int difficulty, int players, int battles, int grade, const char* drives, int points) {
  int won = 0, fought = 0;
  double seconds = 0;
  if (grade > kMostRank) Veterans();  // computed now, since only one game can run at a time
  for (int number = 0; number < battles; ++number) {
    LobbyRig rig;
    rig.Login("Ann");
    rig.World().lobby.Random.seed(std::uint32_t(number) + 1);
    int target = 100, deaths = 0, lost[2] = {}, waves = 0;
    const auto result =
        Drive(rig, PlanOf(rig, mission, difficulty, players, grade, number, drives, points), number,
              [&](Battle& battle, Seat& spectator) {
                const auto isPlayer = [players](const Seat& seat) { return int(seat.id) <= players; };
                battle.OnStart([&battle, isPlayer] {
                  for (Seat& seat : battle.Seats()) {
                    if (!isPlayer(seat)) continue;
                    seat.role = std::to_string(1000 + seat.id);
                    if (battle.plan.target && battle.plan.level.lives) seat.lives = battle.plan.level.lives;
                  }
                });
                battle.OnDeath([&, isPlayer](Seat& dead, Seat&) {
                  deaths += isPlayer(dead);
                  ++lost[dead.camp % 2];
                });
                battle.EachFrame([&, isPlayer] {
                  if (battle.plan.target)
                    target = battle.Need(battle.plan.target).hp * 100 / battle.Need(battle.plan.target).maxHp;
                  waves = int(battle.ScoreOf(0));
                  // each new wave of the endless mode revives the spectator
                  if (!spectator.dead) battle.Kill(spectator, spectator);
                  if (battle.Frame() % (3 * Battle::kFramesPerSecond)) return;
                  const auto hunted = std::ranges::find_if(
                      battle.Seats(), [&](const Seat& seat) { return isPlayer(seat) && !seat.dead; });
                  if (hunted == battle.Seats().end()) return;
                  Place near = hunted->place;  // enemies that hunt the spectator find a player there
                  near.x += 12;
                  battle.MoveTo(spectator, near);
                });
              });
    if (!result) continue;
    ++fought;
    won += result->winner == 0;
    seconds += double(result->seconds);
    std::printf("%s\t%d s\ttarget %d %%\tplayers died %d times\t%d and %d destroyed\twave %d\n",
                result->winner == 0 ? "won" : "lost", int(result->seconds), target, deaths, lost[0], lost[1], waves);
    std::fflush(stdout);
  }
  std::printf("%s, difficulty %d, %d players of rank %d: won %d of %d, %.0f s\n", mission.name, difficulty, players,
              grade, won, fought, seconds / std::max(1, fought));
}

}  // namespace

int main(int count, char** words) {
  const std::string what = Word(count, words, 1, "growth");
  const auto number = [&](int i, const char* fallback) { return std::atoi(Word(count, words, i, fallback)); };
  if (what == "growth") CompareGrown(Word(count, words, 2, "all"), number(3, "10"));
  if (what == "kinds") Kinds(number(2, "12"), number(3, "0"));
  for (const Contest& contest : kContests)
    if (what == contest.name) Fight(contest, number(2, "12"), number(3, "0"), Word(count, words, 4, ""));
  if (what == "beginner") PlayAsBeginner(number(2, "2"), number(3, "20"), number(4, "0"), number(5, "40"));
  for (const Mission& mission : kMissions)
    if (what == mission.name)
      Play(mission, number(2, "1"), number(3, "1"), number(4, "10"), number(5, "1"), Word(count, words, 6, ""),
           number(7, "0"));
  const bool lists = what == "growth" && count > 2 && std::string_view(words[2]) == "list";
  if (!ended && !lists) std::fputs("Nothing was measured: see the top of tests/bench/fairness_bench.cpp\n", stderr);
  if (unended) std::fprintf(stderr, "%d battles didn't end and don't count\n", unended);
  return unended || (!ended && !lists) ? 1 : 0;
}
