// How battles under all rules end on all maps: the player is idle, and the game controls all other vehicles. Prints one
// line per battle, each of which takes some seconds.
//   build/play/tests/bench_rules [map, or all] [rules, an EBattleMode] [difficulty of missions] [beside]
// beside: the player stays next to the target that a mission protects, and can be hit there, but doesn't fire.
#include "base/Clock.h"
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/Opponents.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/battle/modes/Bases.h"
#include "localserver/battle/modes/Missions.h"
#include "tests/rig/LobbyRig.h"

#include <cstdio>

using namespace localserver;
using enum EBattleMode;

namespace {

// Only the rules listed here are played, and for each map in this order. The names are just labels
// for the output.
constexpr std::pair<EBattleMode, const char*> kRules[] = {
    {EBattleModeNormal, "normal"},           {EBattleModeCenterFlag, "one flag"},
    {EBattleModeKillCount, "kills"},         {EBattleModeMultiFlag, "flags"},
    {EBattleModeNormalScuffle, "melee"},     {EBattleModePVEEscort, "convoy"},
    {EBattleModePVEDefendAthena, "defence"}, {EBattleModeInfinite, "endless"},
    {EBattleModePVPDefendAthena, "bases"}};

// Builds the plan in one of three ways. A mission gets the player's seat alone, and MakeMission
// completes it. Otherwise all seats are laid out here, and then MakeBases or MakeOpponents takes
// over.
BattlePlan PlanOf(LobbyRig& rig, const BattleMap& map, EBattleMode rules, int difficulty) {
  constexpr std::uint32_t kVehicles[] = {110024, 110025, 110030, 110026, 110034,
                                         110027, 110028, 110033, 110029, 110036};
  constexpr int kRank = 5, kSeats = 20, kMelee = 12;
  BattlePlan plan{.map = map, .mode = rules, .difficulty = difficulty};
  const std::string role = rig.Player().Uid();
  // Must be set before IsMission below, which decides by this value and not by the rules.
  plan.matchMode = rules == EBattleModePVEEscort         ? EMatchMode::EMatchModePVEEscort
                   : rules == EBattleModePVEDefendAthena ? EMatchMode::EMatchModePVEDefend
                   : rules == EBattleModeInfinite        ? EMatchMode::EMatchModeInfinite
                                                         : EMatchMode::EMatchModeNormal;
  if (IsMission(plan.matchMode)) {
    plan.seats.push_back({.role = role, .vehicle = VehicleOf(110024)});
    MakeMission(rig.World().lobby, plan, kRank);
    return plan;
  }
  // Neighbouring seats share a vehicle type but alternate in camp, so both sides get the same ten
  // types: seats 4 and 5 both drive 110030, for camps 0 and 1. In a melee each seat has a camp of
  // its own, counted up from kAlone.
  for (int i = 0; i < (plan.IsMelee() ? kMelee : kSeats); ++i)
    plan.seats.push_back({.camp = std::uint32_t(plan.IsMelee() ? int(kAlone) + i : i % 2),
                          .vehicle = VehicleOf(kVehicles[i / 2 % 10], kRank)});
  plan.seats.front().role = role;
  // A fixed seed, so that repeated runs pass the same random sequence to MakeOpponents.
  std::mt19937 random(1);
  if (rules == EBattleModePVPDefendAthena) {
    plan.matchMode = EMatchMode::EMatchModePVPDefend;
    MakeBases(rig.World().lobby, plan, kRank);
  } else {
    MakeOpponents(plan, kRank, random);
  }
  return plan;
}

// Moves the player along with the truck, as far behind it as a player would drive.
void StayBeside(Battle& battle, Seat& player) {
  constexpr float kNear = 20;  // metres
  // Needs a plan with a target, which the caller checks first.
  Seat& target = battle.Need(battle.plan.target);
  if (player.dead || Distance(player.place, target.place) < kNear) return;
  // The place is copied now but used after the delay, so the player arrives where the target was
  // and remains behind it. The player may die in the meantime, hence the second check.
  const Place at = target.place;
  battle.After(40, [&battle, &player, at] {
    if (!player.dead) battle.MoveTo(player, at);
  });
}

// Each battle gets a fresh LobbyRig, so nothing carries over from the one before. The callbacks
// write to local variables, and after the loop only these are read, not the battle.
void Fight(const BattleMap& map, EBattleMode rules, const char* name, int difficulty, bool beside) {
  LobbyRig rig;
  rig.Login("Ann");
  BattlePlan plan = PlanOf(rig, map, rules, difficulty);
  std::optional<BattleResult> result;
  plan.ended = [&](BattleResult& ended) { result = ended; };
  Fights& fights = rig.World().lobby.Part<Fights>();
  fights.Start(std::move(plan));
  // The target's health in percent stays at 100 under rules without a target. Deaths are counted
  // by the parity of the camp: these are the two sides in team battles, but only an arbitrary
  // split in a melee.
  int deaths[2] = {}, target = 100;
  Battle& battle = *fights.battles.Of(rig.Player().Uid());
  battle.OnDeath([&deaths](Seat& dead, Seat&) { ++deaths[dead.camp % 2]; });
  battle.EachFrame([&] {
    if (!battle.plan.target) return;
    const Seat& kept = battle.Need(battle.plan.target);
    // Whole percent, rounded down: 749 of 1000 gives 74.
    target = kept.hp * 100 / kept.maxHp;
    if (beside && battle.Frame() % Battle::kFramesPerSecond == 0)
      StayBeside(battle, *battle.SeatOf(rig.Player().Uid()));
  });
  // Ends with the result or after 1300 seconds on the Clock, because a battle that nobody wins
  // would otherwise keep the program here forever.
  for (const double end = Clock::Now() + 1300; !result && Clock::Now() < end;) rig.Step(0.05);
  std::printf("%s\t%s\t", map.scene.c_str(), name);
  if (!result) return void(std::printf("goes on\n"));
  std::printf("%d s\t%d and %d destroyed\ttarget %d%%\twinner %u\treason %d\tscore", int(result->seconds), deaths[0],
              deaths[1], target, result->winner, int(result->reason));
  for (const std::uint32_t score : result->score) std::printf(" %u", score);
  std::puts("");
  std::fflush(stdout);
}

}  // namespace

// The arguments are positional, so a difficulty needs a map and rules before it. Any fifth word,
// whatever it says, turns on beside. The rules must be a number, since atoi turns other text into
// 0. Without a third argument the difficulty is 1.
int main(int count, char** words) {
  const std::string only = count > 1 ? words[1] : "all";
  for (const BattleMap& map : BattleMaps::All())
    for (const auto& [rules, name] : kRules)
      if (map.Plays(rules) && (only == "all" || only == map.scene) && (count < 3 || std::atoi(words[2]) == int(rules)))
        Fight(map, rules, name, count > 3 ? std::atoi(words[3]) : 1, count > 4);
}
