// How near do honest games come to the limits by which the server recognises modified ones? Whole games play by
// themselves, under all rules on all maps, with all vehicles, on good and bad lines.
//
//   bench_limits [battles] [processes]    100 battles in a few minutes, four at a time
//   bench_limits only NUMBER              one of these battles, which is the same each time: names each report that was
//                                         beyond a limit
//
// For each limit it prints how near reports came to it, by kind of line, and then everything that the server refused.
// It fails if that is anything, or if more than one in a hundred reports was beyond a limit: honest players would
// notice. Single ones happen on bad lines, when something has just changed. It also prints how far from their places
// the players' vehicles are seen by others.
#include "battle/driving/FightPilot.h"
#include "battle/race/RacePilot.h"
#include "engine/ui/touch.h"
#include "localserver/lobby/Accounts.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/Distances.h"
#include "tests/rig/DrivenBattle.h"
#include "tests/rig/KeyPlayer.h"
#include "tests/rig/Processes.h"
#include "tests/rig/Upgrades.h"

#include <array>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <set>
#include <sstream>
#include <string>
#include <string_view>
#include <vector>

using namespace localserver;

namespace {

constexpr double kSeconds = 100;  // of each battle

// ---- lines

enum Breaks { Never, LosesTheLine, IsKilled };
struct Line {
  const char* name;
  BadNetworkOptions network;
  Breaks breaks = Never;  // what happens to one of the games now and then
};
constexpr Line kLines[] = {{"good", {}},
                           {"slow", {.delay = 0.3}},
                           {"stalling", {.delay = 0.1, .stall = 1}},
                           {"lossy", {.delay = 0.2, .stall = 2.5, .split = 20}},
                           {"lost", {.delay = 0.1, .stall = 0.3}, LosesTheLine},
                           {"killed", {.delay = 0.05}, IsKilled}};

// ---- players

// Presses what people press.
class Person {
public:
  Person(BattleRig::Game& game, std::uint32_t seed) : game_(game), random_(seed) {}

  void Step(bool races) {
    if (!game_.Ready()) return;
    game_.In([&] {
      const Ref<VehicleBase> own = GameArenaManager::Manager()->GetLocalVehicle();
      if (!own) return;
      if (Clock::Now() >= until_) {
        until_ = Clock::Now() + 3 + Below(8);
        Begin(races ? Racing : Below(10) < 5 ? Fighting : Doing(1 + Below(NumberOfDoings - 1)));
      }
      if (Clock::Now() >= presses_) {
        presses_ = Clock::Now() + 0.2 * Below(12);
        Press(*own);
      }
      if (doing_ == Ramming) SteerToTheNearest(*own);
    });
  }

private:
  enum Doing { Fighting, Sniping, Ramming, Wandering, Reversing, Touching, Standing, Racing, NumberOfDoings = Racing };

  int Below(int end) { return int(random_() % std::uint32_t(end)); }
  static void Gear(const char* key, int steps) {
    for (int i = 0; i < steps; ++i) engine::PlayInput(Format("key {0} tap", key));
  }

  void Begin(Doing doing) {
    for (const char* key : {"a", "d", "q", "e", "left-button"}) keys_.Hold(key, false);
    if (doing_ == Touching) engine::PlayInput("touch 1 up 1 1");
    doing_ = doing;
    FightPilot::Ins().Start(doing == Fighting, doing == Fighting || doing == Sniping);
    switch (doing) {
      case Racing: RacePilot::Ins().Start(); break;
      case Wandering:
        Gear("w", 3);
        keys_.Hold(Below(2) ? "a" : "d", Below(2));
        break;
      case Ramming: Gear("w", 3); break;
      case Reversing:
        Gear("s", 4);
        keys_.Hold(Below(2) ? "a" : "d", Below(2));
        break;
      case Sniping: engine::PlayInput("key right-button tap"); break;
      case Touching: {
        engine::PlayInput("touch 1 down 1 1");
        engine::PlayInput("touch 1 up 1 1");
        if (const auto pad = engine::Find(Below(3) ? "PadUp" : "PadDown")) {
          const auto at = engine::ToScreen(*pad);
          engine::PlayInput(Format("touch 1 down {0} {1}", at.x, at.y));
        }
        break;
      }
      default: break;
    }
  }

  // Weapons, abilities, mines, the scope, and the request to be put back.
  void Press(const VehicleBase& own) {
    constexpr const char* kKeys[] = {"1", "1", "2", "3", "f", "g", "h", "t", "4", "r", "right-button", "c", "n"};
    const char* key = kKeys[Below(int(std::size(kKeys)))];
    engine::PlayInput(Format("key {0} tap", key));
    if (Below(2)) engine::PlayInput(Format("look {0} {1}", Below(61) - 30, Below(11) - 5));
    if (doing_ != Fighting) keys_.Hold("left-button", Below(3) > 0);
    if (doing_ != Racing && Below(3) == 0) keys_.Hold(Below(2) ? "q" : "e", Below(2));
    constexpr double kPause = 30;    // s, as the button has it
    constexpr float kStands = 0.5f;  // m/s, the same
    if (own.GetShownSpeed() > kStands || own.IsDie() || Clock::Now() < asked_ + kPause || Below(4)) return;
    asked_ = Clock::Now();
    NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::CM_CHECK_VEHICLE_POS_VALID);
  }

  // Friends and enemies: at full speed, without braking.
  void SteerToTheNearest(const VehicleBase& own) {
    constexpr float kStraight = 5;  // degrees
    const float turn = TurnToTheNearest(own);
    keys_.Hold("a", turn < -kStraight);
    keys_.Hold("d", turn > kStraight);
  }

  BattleRig::Game& game_;
  std::mt19937 random_;
  engine::HeldKeys keys_;
  Doing doing_ = Standing;
  double until_ = 0, presses_ = 0, asked_ = -1000;
};

// ---- battles

// Each rule on each of its maps; races more often, since only one map has them.
std::vector<std::pair<const BattleMap*, EBattleMode>> AllFields() {
  constexpr int kRaces = 5;
  std::vector<std::pair<const BattleMap*, EBattleMode>> fields;
  for (const BattleMap& map : BattleMaps::All())
    for (const EBattleMode mode : map.modes)
      fields.insert(fields.end(), mode == EBattleMode::EBattleModeRacingRazi ? kRaces : 1, {&map, mode});
  return fields;
}

// The players have all vehicles in turn: new ones of each rank, and those of veterans with all upgrades.
std::vector<SeatPlan> PlayersOf(World& world, int number, bool races) {
  std::vector<std::uint32_t> all;
  for (const StdVehicle& row : GetMetaDataMap<StdVehicle>())
    if (row.have_type != 0) all.push_back(std::uint32_t(row.id));
  std::ranges::sort(all);
  const std::size_t players = 2 + std::size_t(number / 2) % 3;
  std::vector<std::uint32_t> chosen;
  for (std::size_t i = 0; i < players; ++i)
    chosen.push_back(races ? kKestrel : all[(std::size_t(number) * 5 + i * 7) % all.size()]);
  std::vector<VehicleInfo> grown;
  if (number % 2) {
    std::vector<const Upgrade*> upgrades;
    for (const Upgrade& upgrade : kUpgrades) upgrades.push_back(&upgrade);
    Lobby& lobby = world.lobby;
    lobby.Do("a veteran", [&] {
      Player player = lobby.Of(lobby.Part<Accounts>().Login("Ann", "secret of Ann"));
      lobby.CreateRole(player, "Ann");
    });
    grown = RaisedVehicles(lobby.Of(world.db.First<RoleId>("SELECT id FROM role").value_or(0)), chosen, upgrades);
  }
  std::vector<SeatPlan> seats;
  for (std::size_t i = 0; i < players; ++i) {
    const auto rank = std::uint32_t(1 + (std::size_t(number) + i) % 5);
    SeatPlan& seat =
        seats.emplace_back(SeatPlan{.role = std::to_string(i),
                                    .grade = rank,
                                    .vehicle = grown.empty() ? VehicleOf(chosen[i], int(rank)) : grown[i]});
    seat.vehicle.PlayerName = "P" + seat.role;
  }
  return seats;
}

// Now and then a game loses its connection, or is killed, and returns after some seconds.
class Trouble {
public:
  Trouble(BattleRig& rig, Breaks kind) : rig_(rig), kind_(kind) {}
  void Step() {
    if (kind_ == Never || Clock::Now() < next_) return;
    constexpr double kAway[] = {1, 4, 9}, kPause = 20;  // s
    BattleRig::Game& game = rig_[count_ / 2 % rig_.games.size()];
    if (count_++ % 2 == 0) {
      kind_ == IsKilled ? game.Kill() : game.Unplug();
      next_ = Clock::Now() + kAway[count_ / 2 % std::size(kAway)];
    } else {
      kind_ == IsKilled ? game.Start() : game.Return();
      next_ = Clock::Now() + kPause;
    }
  }

private:
  BattleRig& rig_;
  const Breaks kind_;
  std::size_t count_ = 0;
  double next_ = Clock::Now() + 10;
};

// What the players have done: a battle in which nobody fights shows nothing.
constexpr BATTLEPROP::EBattleStat kDeeds[] = {BATTLEPROP::EBattleStatAtkCount, BATTLEPROP::EBattleStatAtkHit,
                                              BATTLEPROP::EBattleStatAtkKill, BATTLEPROP::EBattleStatDie};

void PrintBeyond(Battle& battle) {
  battle.onBeyond = [&battle](std::string_view limit, double reported, double most) {
    std::printf("BEYOND\t%s: %g instead of %g in frame %d\n", std::string(limit).c_str(), reported, most,
                battle.Frame());
  };
}
void PrintLimits(const Battle& battle) {
  for (const auto& [limit, reports] : battle.Limits())
    std::printf("LIMIT\t%s\t%ld\t%ld\t%f\n", std::string(limit).c_str(), reports.all, reports.beyond, reports.nearest);
}

// Prints what is to be added up: one line each, with tabs. False: somebody couldn't enter the battle.
bool Fight(int number) {
  UseTables();
  const Line& line = kLines[std::size_t(number) % std::size(kLines)];
  const auto fields = AllFields();
  const auto [map, mode] = fields[std::size_t(number) % fields.size()];
  const bool races = mode == EBattleMode::EBattleModeRacingRazi;
  std::optional<World> world;  // plans missions, floors and the veterans' vehicles
  std::vector<BadNetworkOptions> lines(4, line.network);
  for (std::size_t i = 0; i < lines.size(); ++i) lines[i].seed = std::uint32_t(number * 10) + std::uint32_t(i) + 1;
  if (number % 4 == 0) lines[0] = {};  // somebody has a good one
  BattleRig rig({.lines = lines, .plan = [&] {
                   world.emplace(std::make_shared<IoLoop>(), World::Options());
                   BattlePlan plan = PlanBattle(world->lobby, PlayersOf(*world, number, races), *map, mode, number, 14);
                   plan.countdown = 1;
                   return plan;
                 }});
  if (!std::ranges::all_of(rig.games, &BattleRig::Game::Ready)) return false;
  std::vector<Person> people;
  for (std::size_t i = 0; i < rig.games.size(); ++i) people.emplace_back(rig[i], std::uint32_t(number * 10) + i);
  Distances distances;
  Trouble trouble(rig, line.breaks);
  Battle& battle = rig.Battle();
  PrintBeyond(battle);
  for (const double end = Clock::Now() + kSeconds; Clock::Now() < end && !battle.Over();) {
    trouble.Step();
    for (Person& person : people) person.Step(races);
    rig.Step();
    if (std::ranges::all_of(rig.games, [](BattleRig::Game& game) { return game.Ready(); })) distances.Watch(rig);
  }
  std::printf("FOUGHT\t%s, rules %d\t%d", map->scene.c_str(), Num(mode), battle.Frame() / Battle::kFramesPerSecond);
  for (const auto stat : kDeeds) {
    std::uint32_t sum = 0;
    for (const Seat& seat : battle.Seats())
      if (!seat.role.empty()) sum += seat.Stat(stat);
    std::printf("\t%u", sum);
  }
  std::puts("");
  std::printf("APART\t%d\t%f\t%f\t%f\t%d\n", distances.count, distances.sum, distances.worst,
              double(distances.longest) / Battle::kFramesPerSecond, distances.hops);
  PrintLimits(battle);
  for (const auto& [why, count] : battle.Refusals()) std::printf("REFUSED\t%s\t%d\n", why.c_str(), count);
  return true;
}

// ---- the table

constexpr std::size_t kNumberOfLines = std::size(kLines);

struct Sum {
  struct Of {
    long all = 0, beyond = 0;
    std::array<double, kNumberOfLines> nearest{};  // by kind of line
    std::set<int> battles;                         // in which it was beyond
  };
  struct Apart {
    long count = 0, hops = 0;
    double sum = 0, worst = 0, longest = 0;
  };
  std::map<std::string, Of> limits, refusals;
  std::array<Apart, kNumberOfLines> apart{};
  std::set<std::string> fields;
  std::array<long, std::size(kDeeds)> deeds{};
  double minutes = 0;
  int fought = 0, broken = 0;

  // A line of `Fight`. False: it is something else.
  bool Add(int number, const std::string& text) {
    std::istringstream words(text);
    std::string kind, name;
    std::getline(words, kind, '\t');
    const std::size_t line = std::size_t(number) % kNumberOfLines;
    if (kind == "FOUGHT") {
      ++fought;
      std::getline(words, name, '\t');
      fields.insert(name);
      long seconds = 0;
      words >> seconds;
      minutes += double(seconds) / 60;
      for (long& sum : deeds) {
        long more = 0;
        words >> more;
        sum += more;
      }
    } else if (kind == "APART") {
      Apart one;
      words >> one.count >> one.sum >> one.worst >> one.longest >> one.hops;
      apart[line].count += one.count;
      apart[line].hops += one.hops;
      apart[line].sum += one.sum;
      apart[line].worst = std::max(apart[line].worst, one.worst);
      apart[line].longest = std::max(apart[line].longest, one.longest);
    } else if (kind == "LIMIT" || kind == "REFUSED") {
      std::getline(words, name, '\t');
      long all = 0, beyond = 0;
      double nearest = 0;
      words >> all >> beyond >> nearest;
      Of& of = (kind == "LIMIT" ? limits : refusals)[name];
      of.all += all;
      of.beyond += beyond;
      of.nearest[line] = std::max(of.nearest[line], nearest);
      if (beyond || kind == "REFUSED") of.battles.insert(number);
    } else {
      return false;
    }
    return true;
  }

  bool Print() const {
    std::printf("%d battles, %.0f minutes, %zu combinations of maps and rules\n", fought, minutes, fields.size());
    std::printf("the players fired %ld shots, hit with %ld, destroyed %ld vehicles, and were destroyed %ld times\n\n",
                deeds[0], deeds[1], deeds[2], deeds[3]);
    std::printf("%-32s %9s", "highest share of the limit", "reports");
    for (const Line& line : kLines) std::printf(" %9s", line.name);
    std::printf(" %7s\n", "beyond");
    constexpr long kRare = 100, kSingle = 5;
    long beyond = 0;
    bool often = false;
    for (const auto& [limit, of] : limits) {
      std::printf("%-32s %9ld", limit.c_str(), of.all);
      for (const double nearest : of.nearest) std::printf(" %7.0f %%", nearest * 100);
      std::printf(" %7ld%s\n", of.beyond, Battles(of).c_str());
      beyond += of.beyond;
      often |= of.beyond > std::max(kSingle, of.all / kRare);
    }
    std::printf("\n%-42s", "seen away from their places, mean");
    for (const Apart& one : apart) std::printf(" %7.2f m", one.sum / std::max(1., double(one.count)));
    std::printf("\n%-42s", "most");
    for (const Apart& one : apart) std::printf(" %7.1f m", one.worst);
    std::printf("\n%-42s", "longest time for which it was over 5 m");
    for (const Apart& one : apart) std::printf(" %7.1f s", one.longest);
    std::printf("\n%-42s", "too high or low, share of the time");
    for (const Apart& one : apart) std::printf(" %7.2f %%", 100 * double(one.hops) / std::max(1., double(one.count)));
    std::puts("\n");
    for (const auto& [why, of] : refusals)
      std::printf("refused %ld times: %s%s\n", of.all, why.c_str(), Battles(of).c_str());
    std::printf("%s; %ld reports beyond a limit; %d battles with faults\n",
                refusals.empty() ? "nothing was refused" : "honest games were refused", beyond, broken);
    return refusals.empty() && !often && !broken && fought;
  }

private:
  static std::string Battles(const Of& of) {
    std::string list;
    for (const int number : of.battles) list += (list.empty() ? "  in " : ", ") + std::to_string(number);
    return list;
  }
};

Sum FightAll(int battles, int processes) {
  Sum sum;
  RunEach(battles, processes, [&sum](int number, const std::vector<std::string>& lines, bool good) {
    for (const std::string& line : lines)
      if (!sum.Add(number, line) && !good) std::printf("battle %d: %s\n", number, line.c_str());
    if (good) return;
    ++sum.broken;
    std::printf("battle %d has faults\n", number);
  });
  return sum;
}

}  // namespace

int main(int count, char** words) {
  const auto number = [&](int i, int fallback) { return count > i ? std::atoi(words[i]) : fallback; };
  bool good = false;
  if (count > 1 && std::string_view(words[1]) == "only") {
    good = Fight(number(2, 0));
  } else {
    good = FightAll(number(1, 100), number(2, 4)).Print();
  }
  std::fflush(stdout);
  std::_Exit(!good);
}
