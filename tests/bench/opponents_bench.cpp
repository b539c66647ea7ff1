// How battles of one idle player among opponents go: the whole game and its server, as fast as possible. The first
// table helps to tune AI graphs, maps and aim, the last one vehicles and weapons.
//   build/play/tests/bench_opponents [seats per side] [rank] [map] [rules, an EBattleMode] [battles]
#include "base/Clock.h"
#include "battle/arena/GameArenaManager.h"
#include "core/util/Geometry.h"
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/Opponents.h"
#include "localserver/battle/Score.h"
#include "localserver/battle/VehicleOf.h"
#include "rules/battle/BattleRewards.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tests/rig/LobbyRig.h"
#include "widgets/UIHelper.h"

#include <algorithm>
#include <cstdio>
#include <deque>
#include <map>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;

namespace {

struct Life {
  Place still;
  int stillSince = 0, born = 0, longest = 0;
  Place longestAt;
  Place second;                // position one second ago
  int seconds = 0, rests = 0;  // seconds alive; those without moving
  std::vector<int> lives;
  int shots = 0, hits = 0, kills = 0, firstShot = 0;
  float driven = 0;
  Place last;
};

// Results of each kind of vehicle, in all battles.
struct Kind {
  double damage = 0, seconds = 0;
  int kills = 0, deaths = 0;
};
std::map<std::uint32_t, Kind> kinds;

// Hit points lost, by cause.
struct {
  int shots = 0, strikes = 0, rams = 0, ramsOfMates = 0, falls = 0;
} harm;
int abilitiesUsed = 0, strikesThatHit = 0;

double Seconds(int frames) { return double(frames) / Battle::kFramesPerSecond; }

void Watch(Battle& battle, std::map<std::uint32_t, Life>& lives) {
  const int begin = battle.plan.countdown * Battle::kFramesPerSecond;
  for (const Seat& seat : battle.Seats()) {
    lives[seat.id].still = lives[seat.id].last = seat.place;
    lives[seat.id].stillSince = lives[seat.id].born = begin;
  }
  battle.On([&battle, &lives](Seat&, const TCM_AI_BULLET_FIRE& fire) {
    Life& life = lives[std::uint32_t(fire.remoteID)];
    if (++life.shots == 1) life.firstShot = battle.Frame();
  });
  battle.OnHarmed([&lives](const Damage& hurt) {
    lives[hurt.attacker.id].hits += &hurt.attacker != &hurt.target && hurt.type != eDamage_Crash;
    const bool mates = hurt.attacker.camp == hurt.target.camp;
    int& by = hurt.type == eDamage_Crash  ? mates ? harm.ramsOfMates : harm.rams
              : hurt.type == eDamage_Fall ? harm.falls
              : hurt.with.equipType       ? harm.shots
                                          : harm.strikes;
    by += hurt.points;
    if (!mates && hurt.attacker.role.empty()) kinds[hurt.attacker.vehicle.StdVehicleID].damage += hurt.points;
  });
  battle.On([](Seat&, const TCM_AI_SKILL_CAST&) { ++abilitiesUsed; });
  battle.On([](Seat&, const TCM_AI_SKILL_HIT& report) { strikesThatHit += !report.skillHit->HitInfo.empty(); });
  battle.OnDeath([&](Seat& dead, Seat& killer) {
    lives[killer.id].kills += &dead != &killer;
    kinds[killer.vehicle.StdVehicleID].kills += &dead != &killer;
    ++kinds[dead.vehicle.StdVehicleID].deaths;
    lives[dead.id].lives.push_back(battle.Frame() - lives[dead.id].born);
  });
  battle.OnRelive([&](Seat& seat) { lives[seat.id].born = lives[seat.id].stillSince = battle.Frame(); });
  battle.EachFrame([&] {
    if (!battle.Fighting()) return;
    for (const Seat& seat : battle.Seats()) {
      if (seat.role.empty()) kinds[seat.vehicle.StdVehicleID].seconds += 1.0 / Battle::kFramesPerSecond;
      Life& life = lives[seat.id];
      if (Distance(seat.place, life.last) < 30) life.driven += Distance(seat.place, life.last);
      life.last = seat.place;
      if (battle.Frame() % Battle::kFramesPerSecond == 0 && !seat.dead) {
        ++life.seconds;
        life.rests += Distance(seat.place, std::exchange(life.second, seat.place)) < 1;
      }
      if (seat.dead || Distance(seat.place, life.still) > 5) {
        life.still = seat.place;
        life.stillSince = battle.Frame();
      }
      if (battle.Frame() - life.stillSince > life.longest) {
        life.longest = battle.Frame() - life.stillSince;
        life.longestAt = seat.place;
      }
    }
  });
}

// The same vehicles on both sides; they change from battle to battle.
BattlePlan PlanOf(const std::string& role, int side, int rank, const std::string& map, EBattleMode rules, int number) {
  constexpr std::uint32_t kVehicles[] = {110024, 110025, 110030, 110026, 110034, 110027, 110028, 110033,
                                         110029, 110036, 110031, 110037, 110035, 110032, 110038, 110039};
  BattlePlan plan{.map = BattleMaps::Any(rules), .mode = rules};
  for (const BattleMap& known : BattleMaps::All())
    if (known.scene == map) plan.map = known;
  for (int i = 0; i < 2 * side; ++i)
    plan.seats.push_back(
        {.camp = std::uint32_t(i % 2),
         .vehicle = VehicleOf(kVehicles[std::size_t(i / 2 + number * 5) % std::size(kVehicles)], rank)});
  plan.seats.front().role = role;
  std::mt19937 random(std::uint32_t(number) + 1);
  MakeOpponents(plan, rank, random);
  return plan;
}

void Fight(LobbyRig& rig, BattlePlan plan) {
  const std::string role = rig.Player().Uid();
  Fights& fights = rig.World().lobby.Part<Fights>();
  fights.Start(std::move(plan));
  Battle* battle = fights.battles.Of(role);
  // a battle still calls its handlers for a moment after its end
  static std::deque<std::map<std::uint32_t, Life>> kept;
  std::map<std::uint32_t, Life>& lives = kept.emplace_back();
  Watch(*battle, lives);
  const int begin = battle->plan.countdown * Battle::kFramesPerSecond;
  std::vector<std::string> names;
  for (const Seat& seat : battle->Seats())
    names.push_back(seat.vehicle.PlayerName + "\t" +
                    (seat.vehicle.AIkismit.empty() ? "player" : seat.vehicle.AIkismit));
  int frame = 0;
  std::uint32_t score[2] = {};
  std::map<std::string, int> refusals;
  const double started = Clock::Now();
  while (fights.battles.Of(role) == battle && !battle->Over() && Clock::Now() < started + 600) {
    frame = battle->Frame();
    refusals = battle->Refusals();
    for (const std::uint32_t camp : {0, 1}) score[camp] = battle->ScoreOf(camp);
    rig.Step(0.05);
  }
  std::printf("\n%.0f s of battle, %u : %u\n", Seconds(frame - begin), score[0], score[1]);
  std::printf("name\tdrives\tcamp\tshots\tfirst\thits\tkills\tdeaths\tmetres\trests\tstood\tat\n");
  int shots = 0, hits = 0, longest = 0, first = 1 << 30;
  std::vector<int> all;
  double alive = 0;  // seconds of the lives that the battle's end cut short: without them, long lives wouldn't count
  for (const auto& [id, life] : lives) {
    std::printf("%s\t%u\t%d\t%.0f\t%d\t%d\t%zu\t%.0f\t%d%%\t%.0f\t%.0f,%.0f\n", names[id - 1].c_str(), (id - 1) % 2,
                life.shots, life.shots ? Seconds(life.firstShot - begin) : -1, life.hits, life.kills, life.lives.size(),
                life.driven, 100 * life.rests / std::max(1, life.seconds), Seconds(life.longest), life.longestAt.x,
                life.longestAt.z);
    if (id == 1) continue;
    shots += life.shots;
    hits += life.hits;
    longest = std::max(longest, life.longest);
    if (life.shots) first = std::min(first, life.firstShot);
    all.insert(all.end(), life.lives.begin(), life.lives.end());
    if (life.born < frame) alive += Seconds(frame - life.born);
  }
  double sum = alive;
  for (const int life : all) sum += Seconds(life);
  std::printf("first shot after %.0f s, %d of %d shots hit, a life lasts %.0f s, longest stand %.0f s\n",
              Seconds(first - begin), hits, shots, all.empty() ? 0 : sum / double(all.size()), Seconds(longest));
  std::printf("harm: %d by shots, %d by strikes, %d by rams, %d by those of team-mates, %d by falls\n", harm.shots,
              harm.strikes, harm.rams, harm.ramsOfMates, harm.falls);
  std::printf("%d abilities used, %d strikes hit somebody\n", abilitiesUsed, strikesThatHit);
  for (const auto& [why, times] : refusals) std::printf("refused: %s %d times\n", why.c_str(), times);
}

}  // namespace

// The experience that players would have earned with the results of the opponents.
struct {
  std::int64_t sum = 0, count = 0, most = 0;
} experience;

int main(int count, char** words) {
  const auto word = [&](int i, const char* fallback) { return count > i ? words[i] : fallback; };
  LobbyRig rig;
  rig.Login("Ann");
  rig.World().lobby.Part<Fights>().OnEnded([](BattleResult& result) {
    for (BattleResult::Of of : result.seats) {
      if (!of.role.empty()) continue;
      of.share = 1;
      const std::int64_t earned = TotalOf(ExperienceOf(result, of));
      experience.sum += earned;
      ++experience.count;
      experience.most = std::max(experience.most, earned);
    }
  });
  for (int battle = 0; battle < std::atoi(word(5, "1")); ++battle) {
    Fight(rig, PlanOf(rig.Player().Uid(), std::atoi(word(1, "10")), std::atoi(word(2, "5")), word(3, ""),
                      EBattleMode(std::atoi(word(4, "1"))), battle));
    rig.Until([&] { return rig.InLobby(); });
    if (rig.Shown("QuitBtn")) rig.Click("QuitBtn");
    rig.Until([&] { return rig.Shown("MainFrame"); });
  }
  if (experience.count)
    std::printf("\nexperience: %lld on the average, %lld at most\n",
                static_cast<long long>(experience.sum / experience.count), static_cast<long long>(experience.most));
  std::printf("\nvehicle\tdamage a minute\tkills\tdeaths\tminutes\n");
  for (const auto& [id, kind] : kinds)
    if (const auto* row = GetMetaData<StdVehicle>(id); row && kind.seconds > 0)
      std::printf("%s\t%.0f\t%d\t%d\t%.0f\n", row->res_id.c_str(), kind.damage / kind.seconds * 60, kind.kills,
                  kind.deaths, kind.seconds / 60);
}
