/*
 * Fills in the plans of convoys, defences and endless battles, and works out records and finds
 * when they are over. MakeMission completes a plan that already has the players' seats: it reads
 * the level from missions.tsv, adds allies, enemies and the target, then adjusts hit points and AI
 * graphs. The callback it leaves in the plan stores the times of victories. The functions for
 * finds write into the players' reports, for missions by difficulty and for the endless mode by
 * the wave reached.
 */
#include "localserver/battle/modes/Missions.h"

#include "base/Clock.h"
#include "localserver/World.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/Opponents.h"
#include "localserver/battle/Score.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/lobby/ServerData.h"
#include "localserver/match/BestTimes.h"
#include "localserver/match/Calendar.h"
#include "rules/battle/BattleProps.h"
#include "rules/battle/PveVehicle.h"
#include "rules/economy/Crates.h"
#include "tables/helpers.h"
#include "tables/rows_match.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <stdexcept>

namespace localserver {

using namespace PROTO_ARENA_LOGIC;

namespace {

constexpr std::uint32_t kFriends[] = {110025, 110024}, kEnemies[] = {110024, 110026, 110025, 110030, 110024, 110027};
constexpr std::size_t kLeastAllies = 3;

struct Kind {
  EMatchMode mode;
  EBattleMode rules;
  std::size_t at;          // position of the target on the road
  const char* comes;       // AI graph of the enemies: with others they would wait where no player passes
  const char* guard = "";  // AI graph of one ally
};
constexpr Kind kKinds[] = {
    {EMatchMode::EMatchModePVEEscort, EBattleMode::EBattleModePVEEscort, 0, "raid", "escort"},
    {EMatchMode::EMatchModePVEDefend, EBattleMode::EBattleModePVEDefendAthena, 1, "siege"},
    {EMatchMode::EMatchModeInfinite, EBattleMode::EBattleModeInfinite, 0, "hunt"},
};

const Kind* Find(EMatchMode mode) {
  const auto kind = std::ranges::find(kKinds, mode, &Kind::mode);
  return kind == std::end(kKinds) ? nullptr : kind;
}

}  // namespace

bool IsMission(EMatchMode mode) { return Find(mode); }

MissionLevel LevelOf(const Lobby& lobby, EMatchMode mode, int level) {
  std::optional<DataRow> found;  // the mode's highest line up to this level, or else any
  for (DataRow& row : ServerRows(lobby, "missions.tsv")) {
    if (row.Number("mode") != int(mode)) continue;
    const std::int64_t from = row.Number("level"), other = found ? found->Number("level") : 0;
    if (!found || (from <= level && (other > level || other < from))) found = std::move(row);
  }
  if (!found) throw std::runtime_error("missions.tsv has no line for mode " + std::to_string(int(mode)));
  const auto number = [&](const char* column) { return int(found->Number(column)); };
  constexpr int kUsual = 300;  // s
  return {.seconds = number("seconds") > 0 ? number("seconds") : kUsual,
          .spare = number("spare"),
          .lives = std::uint32_t(number("lives")),
          .more = number("more"),
          .rank = number("rank"),
          .points = number("points"),
          .growth = number("growth"),
          .leader = number("leader"),
          .waves = number("waves"),
          .target = std::uint32_t(number("target")),
          .targetPoints = number("target_points")};
}

// The average grade of the players' vehicles. Computer players on both sides get the same, or missions would become
// easier with each rank.
static int GradeOf(const BattlePlan& plan) {
  std::size_t sum = 0;
  for (const SeatPlan& seat : plan.seats) sum += seat.grade;
  // Rounds to the nearest grade: 7 and 8 give (15 + 1) / 2 = 8. Without seats the result is 0.
  return int((sum + plan.seats.size() / 2) / std::max<std::size_t>(1, plan.seats.size()));
}

// How much stronger the players' vehicles are than new ones, on average.
static float GrowthOf(const BattlePlan& plan) {
  float sum = 0;
  for (const SeatPlan& seat : plan.seats)
    sum += StrengthOf(seat.vehicle) / StrengthOf(VehicleOf(seat.vehicle.StdVehicleID));
  return plan.seats.empty() ? 1 : sum / float(plan.seats.size());
}

void MakeMission(Lobby& lobby, BattlePlan& plan, int rank) {
  // The mode must be one for which IsMission is true, since the result of Find is dereferenced.
  const Kind& kind = *Find(plan.matchMode);
  plan.level = LevelOf(lobby, plan.matchMode, plan.difficulty);
  plan.mode = kind.rules;
  plan.seconds = plan.level.seconds;
  plan.countdown = 6;
  // Both averages have to be taken before computer players are added, or these would count too.
  // Growth enters squared: players 1.5 times as strong as new turn 100 target points into 225.
  const int grade = GradeOf(plan);
  // The enemies become stronger with the players, so the building that they attack must do so too.
  if (plan.matchMode == EMatchMode::EMatchModePVEDefend)
    plan.level.targetPoints = int(std::lround(float(plan.level.targetPoints) * std::pow(GrowthOf(plan), 2.f)));
  const auto add = [&plan](std::uint32_t camp, std::uint32_t vehicle, int rankOfIt) {
    plan.seats.push_back({.camp = camp, .grade = std::uint32_t(rankOfIt), .vehicle = VehicleOf(vehicle, rankOfIt)});
  };
  // One player gets two allies, three or more get none. The enemies then outnumber this side by
  // `more`: with 3 allies and 2 more there are 5.
  for (std::size_t i = 0; plan.seats.size() < kLeastAllies; ++i) add(kPlayersCamp, kFriends[i % 2], grade);
  const std::size_t allies = plan.seats.size(), enemies = allies + std::size_t(plan.level.more);
  for (std::size_t i = 0; i < enemies; ++i)
    add(kEnemyCamp, kEnemies[i % std::size(kEnemies)], plan.level.rank ? plan.level.rank : grade);
  if (plan.level.target) AddTarget(plan, enemies, OnTheRoad(plan.map, kind.at));
  MakeOpponents(plan, rank, lobby.Random, lobby.world.options.data);
  ScaleEnemies(plan);
  // After MakeOpponents, so that the target's graph, name and paints end up as set here, whatever
  // was in them.
  LeaveTargetAlone(plan);
  for (SeatPlan& seat : plan.seats) {
    const std::string& now = seat.vehicle.AIkismit;
    // With a target, enemies that hunt or barrage keep their graph; all others get the one of the
    // mode.
    const bool stays = plan.level.target && (now == "hunt" || now == "barrage");
    if (seat.camp == kEnemyCamp && !stays) seat.vehicle.AIkismit = kind.comes;
  }
  const auto guard = std::ranges::find_if(plan.seats, [](const SeatPlan& seat) { return seat.role.empty(); });
  // The first computer player may already be an enemy if players fill the whole side; then nobody
  // becomes the guard.
  if (*kind.guard && guard < plan.seats.begin() + std::ptrdiff_t(allies)) guard->vehicle.AIkismit = kind.guard;
  const std::string board = BestTimes::Pve(std::uint32_t(kind.mode), std::uint32_t(plan.difficulty));
  plan.ended = [&lobby, board](BattleResult& result) { NoteTimes(lobby, result, board); };
}

void ScalePoints(VehicleInfo& vehicle, int percent) {
  if (percent <= 0) return;  // an empty cell of missions.tsv
  // In 64 bits, as points times percent may exceed 32: 30,000,000 at 200 % passes through
  // 6,000,000,000. The property must show the same number as HP, so both are set. Each call scales
  // the current value, so a second one would multiply again.
  vehicle.HP = std::uint32_t(std::int64_t(vehicle.HP) * percent / 100);
  for (auto& prop : vehicle.props)
    if (prop.prop_id == VehicleProp::HitPoints) prop.prop_value = std::int32_t(vehicle.HP);
}
void ScaleEnemies(BattlePlan& plan) {
  for (SeatPlan& seat : plan.seats)
    if (seat.camp == kEnemyCamp) ScalePoints(seat.vehicle, plan.level.points);
}

void AddTarget(BattlePlan& plan, std::size_t enemies, const Place& at) {
  SeatPlan& seat = plan.seats.emplace_back(SeatPlan{.camp = 0, .vehicle = VehicleOf(plan.level.target), .place = at});
  if (plan.matchMode == EMatchMode::EMatchModePVEEscort)  // it pushes everybody aside, and nobody pushes it
    seat.vehicle.extendVehicleType = std::uint32_t(EPVEVehicleType::BeEscorts);
  // The percentage grows with the number of enemies: 40 per enemy and 5 enemies give 200 %.
  ScalePoints(seat.vehicle, plan.level.targetPoints * int(enemies));
  // Seats are numbered from 1, so the size after appending is the target's number, and 0 means
  // that there is none.
  plan.target = std::uint32_t(plan.seats.size());
}

void LeaveTargetAlone(BattlePlan& plan) {
  if (!plan.target || plan.seats[plan.target - 1].camp != kPlayersCamp) return;
  VehicleInfo& target = plan.seats[plan.target - 1].vehicle;
  target.AIkismit = "stand";  // this graph doesn't drive
  target.PlayerName.clear();
  target.paints.clear();
}

// Stores the times of players who have won for the first time, or were faster than before. Whoever did nothing hasn't.
void NoteTimes(Lobby& lobby, BattleResult& result, const std::string& board) {
  if (result.winner != 0) return;
  BestTimes& times = lobby.Part<BestTimes>();
  for (BattleResult::Of& of : result.seats) {
    const RoleId role = RoleOf(of.role);
    if (!role || !HasFought(of)) continue;
    // Asked before Note, which could give the player a place and so hide that this was the first
    // time.
    of.report.pveFirstS = times.Of(board, role).place == 0;
    times.Note(board, role, result.seconds, of.report.stdVehicleID);
  }
}

namespace {
void AddFind(std::vector<TItemReward>& found, const ItemCount& item) {
  // Equal items are merged: 5 and then 3 of one item become a single entry of 8.
  const auto same = std::ranges::find(found, std::uint32_t(item.id), &TItemReward::itemId);
  if (same != found.end())
    same->count += std::uint32_t(item.count);
  else
    found.push_back({.itemId = std::uint32_t(item.id), .count = std::uint32_t(item.count)});
}
}  // namespace

int DifficultyOf(Lobby& lobby, const BattleResult& result) {
  const Battle* battle = lobby.Part<Fights>().battles.Find(result.battle);
  // The result is used as an index into three columns, so it has to stay within 1 to 3, even when
  // the battle is no longer found.
  return battle ? std::clamp(battle->plan.difficulty, 1, 3) : 1;
}

void FindInMission(const Player& player, const BattleResult& result, int finds,
                   PROTO_ARENA_LOGIC::TRoleReport& report) {
  const auto mode = std::uint32_t(result.matchMode);
  const auto* row = GetMetaData<StdPveMode>(mode);
  if (!row) return;
  const int difficulty = DifficultyOf(player.lobby, result);
  const std::string* each[] = {&row->Difficulty1Drop, &row->Difficulty2Drop, &row->Difficulty3Drop};
  const std::string* first[] = {&row->FDifficulty1Drop, &row->FDifficulty2Drop, &row->FDifficulty3Drop};
  // The winner isn't examined here, so call this only for victories. The counter must be read
  // before it is raised, and it rises even when `finds` is 0.
  Counter victories = Calendar::Victories(player, mode, difficulty);
  report.pveFirstS = victories == 0;
  ++victories;
  std::string found;
  // One copy of the drop for each find: with 2 finds, "a" becomes "a,a,", and a first victory
  // appends its own drop.
  for (int i = 0; i < finds; ++i) found += *each[difficulty - 1] + ",";
  if (report.pveFirstS) found += *first[difficulty - 1];
  for (const ItemCount& item : ReadItems(found)) AddFind(report.itemRewards, item);
}

// ---- the endless mode

namespace {

// Side 0's score is the number of the wave; without any score it counts as 0.
std::int32_t WaveOf(const BattleResult& result) { return result.score.empty() ? 0 : std::int32_t(result.score[0]); }

void AddWave(TEndlessReward& list, std::int32_t wave, std::int32_t drop) {
  if (drop == 0) return;
  // A begin_round of 0 means that the list is still empty; a plain minimum would stay at 0. Waves
  // 5 and 10 give the range 5 to 10, and waves without a drop don't widen it.
  list.begin_round = std::min(list.begin_round ? list.begin_round : std::uint32_t(wave), std::uint32_t(wave));
  list.end_round = std::max(list.end_round, std::uint32_t(wave));
  for (const ItemCount& item : WholeDrop(drop)) AddFind(list.items, item);
}

}  // namespace

bool ReachesFinds(const BattleResult& result) {
  return std::ranges::any_of(GetMetaDataMap<StdEndlessModeReward>(),
                             [&](const auto& row) { return row.ID <= WaveOf(result); });
}

void FindInWaves(const Player& player, const BattleResult& result, bool finds, BattleResult::Of& of) {
  const std::int32_t reached = WaveOf(result);
  // What matters is when the battle began, worked out from the current time, so this has to run
  // right after the end.
  const std::int64_t began = Clock::UnixTime() - result.seconds;
  const bool hot = finds && player.lobby.Part<Calendar>().IsHot(std::uint32_t(result.matchMode), began);
  Counter best = Calendar::BestWave(player);
  TEndlessReward first{.reward_type = EReward_first}, each{.reward_type = EReward_normal},
      more{.reward_type = EReward_extra};
  for (const StdEndlessModeReward& row : GetMetaDataMap<StdEndlessModeReward>()) {
    if (row.ID > reached) continue;
    // With a best wave of 5, rows 5, 10 and 15 and wave 12 reached, the first reward covers only
    // 10, the normal one 5 and 10. First rewards don't depend on `finds`.
    if (row.ID > best) AddWave(first, row.ID, row.FirstChallengeStageReward);
    if (finds) AddWave(each, row.ID, row.ChallengeStageReward);
    if (hot) AddWave(more, row.ID, row.HotTimeReward);
  }
  // Only after the loop, which compares with the old record. A worse battle doesn't lower it.
  best = std::max<std::int64_t>(best, reached);
  of.waves = {first, each, more};
  // The three lists show the finds by kind; their sum also goes into the report, with equal items
  // merged.
  for (const TEndlessReward& list : of.waves)
    for (const TItemReward& item : list.items) AddFind(of.report.itemRewards, {item.itemId, item.count});
}

Place OnTheRoad(const BattleMap& map, std::size_t point) {
  if (map.road.size() < 2) return map.born[0].empty() ? Place{} : map.born[0].front();
  // Never the last point, so that some road remains ahead: of 5 points, 1 stays 1, but 7 becomes
  // 3. A shorter road falls back to the first starting place of side 0.
  return map.road[std::min(point, map.road.size() - 2)];
}

}  // namespace localserver
