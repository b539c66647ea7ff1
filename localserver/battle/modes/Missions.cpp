#include "localserver/battle/modes/Missions.h"

#include "localserver/battle/Fights.h"
#include "localserver/battle/Opponents.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/match/BestTimes.h"
#include "localserver/match/Calendar.h"
#include "tables/helpers.h"
#include "tables/rows_item.h"
#include "tables/rows_match.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>

namespace localserver {

using namespace PROTO_ARENA_LOGIC;

namespace {

constexpr std::uint32_t kTruck = 110043, kBlockhouse = 110044;
constexpr std::uint32_t kFriends[] = {110025, 110024}, kEnemies[] = {110024, 110026, 110025, 110030, 110024, 110027};
constexpr std::size_t kLeastAllies = 3;

struct Kind {
  EMatchMode mode;
  EBattleMode rules;
  int seconds;
  std::uint32_t target;  // what is protected; 0: nothing
  float times;           // its usual hit points, where it is easy
  std::size_t at;        // point of the road where it stands
};
constexpr Kind kKinds[] = {
    {EMatchMode::EMatchModePVEEscort, EBattleMode::EBattleModePVEEscort, 360, kTruck, 0.7f, 0},
    {EMatchMode::EMatchModePVEDefend, EBattleMode::EBattleModePVEDefendAthena, 330, kBlockhouse, 2.2f, 1},
    {EMatchMode::EMatchModeInfinite, EBattleMode::EBattleModeInfinite, 3600, 0, 0, 0},
};
// By difficulty: it holds out longer where its friends are outnumbered. `bench_fairness convoy` tells how often players
// win who fight as well as the game does: it should be two of three times, or somewhat more.
constexpr float kTougher[] = {1, 1.7f, 1.8f};

const Kind* Find(EMatchMode mode) {
  const auto kind = std::ranges::find(kKinds, mode, &Kind::mode);
  return kind == std::end(kKinds) ? nullptr : kind;
}

}  // namespace

namespace {
void SetHp(VehicleInfo& vehicle, std::uint32_t hp) {
  vehicle.HP = hp;
  for (auto& prop : vehicle.props)
    if (prop.prop_id == kMaxHp) prop.prop_value = std::int32_t(hp);
}
}  // namespace

bool IsMission(EMatchMode mode) { return Find(mode); }

// Of the players' vehicles, on average: both sides get such ones, or each rank would make missions easier.
static int GradeOf(const BattlePlan& plan) {
  std::size_t sum = 0;
  for (const SeatPlan& seat : plan.seats) sum += seat.grade;
  return int((sum + plan.seats.size() / 2) / std::max<std::size_t>(1, plan.seats.size()));
}

void MakeMission(Lobby& lobby, BattlePlan& plan, int rank) {
  const Kind& kind = *Find(plan.matchMode);
  plan.mode = kind.rules;
  plan.seconds = kind.seconds;
  plan.countdown = 6;
  const int grade = GradeOf(plan);
  const auto add = [&plan, grade](std::uint32_t camp, std::uint32_t vehicle) {
    plan.seats.push_back({.camp = camp, .grade = std::uint32_t(grade), .vehicle = VehicleOf(vehicle, grade)});
  };
  for (std::size_t i = 0; plan.seats.size() < kLeastAllies; ++i) add(0, kFriends[i % 2]);
  const std::size_t allies = plan.seats.size(), enemies = allies + std::size_t(plan.difficulty) - 1;
  for (std::size_t i = 0; i < enemies; ++i) add(1, kEnemies[i % std::size(kEnemies)]);
  if (kind.target)
    AddTarget(plan, kind.target, kind.times * kTougher[std::clamp(plan.difficulty, 1, 3) - 1],
              OnTheRoad(plan.map, kind.at));
  MakeOpponents(plan, rank, lobby.Random);
  if (kind.mode == EMatchMode::EMatchModeInfinite)
    for (SeatPlan& seat : plan.seats) {
      if (seat.camp != 1) continue;
      seat.vehicle.AIkismit = "hunt";            // or a wave takes twice as long
      SetHp(seat.vehicle, seat.vehicle.HP / 2);  // of the first wave
    }
  if (plan.target) {  // nobody sits in it
    VehicleInfo& target = plan.seats[plan.target - 1].vehicle;
    target.AIkismit = "stand";
    target.PlayerName.clear();
    target.paints.clear();
  }
  const auto guard =
      std::ranges::find_if(plan.seats, [](const SeatPlan& seat) { return seat.camp == 0 && seat.role.empty(); });
  if (kind.target == kTruck && guard < plan.seats.begin() + std::ptrdiff_t(allies)) guard->vehicle.AIkismit = "escort";
  if (kind.target == kTruck)  // on a road that avoids the places for which they fight elsewhere, nobody would meet it
    for (SeatPlan& seat : plan.seats)
      if (seat.camp == 1 && seat.vehicle.AIkismit != "hunt" && seat.vehicle.AIkismit != "barrage")
        seat.vehicle.AIkismit = "raid";
  const std::string board = BestTimes::Pve(std::uint32_t(kind.mode), std::uint32_t(plan.difficulty));
  plan.ended = [&lobby, board](BattleResult& result) { NoteTimes(lobby, result, board); };
}

// What must be protected stands in the seat behind all others; its graph doesn't drive. `times`: its usual hit points.
void AddTarget(BattlePlan& plan, std::uint32_t vehicle, float times, const Place& at) {
  SeatPlan& seat = plan.seats.emplace_back(SeatPlan{.camp = 0, .vehicle = VehicleOf(vehicle), .place = at});
  SetHp(seat.vehicle, std::uint32_t(std::lround(float(seat.vehicle.HP) * times)));
  plan.target = std::uint32_t(plan.seats.size());
}

// Whoever was faster than before, or has done it at last.
void NoteTimes(Lobby& lobby, BattleResult& result, const std::string& board) {
  if (result.winner != 0) return;
  BestTimes& times = lobby.Part<BestTimes>();
  for (BattleResult::Of& of : result.seats) {
    const RoleId role = RoleOf(of.role);
    if (!role) continue;
    of.report.pveFirstS = times.Of(board, role).place == 0;
    times.Note(board, role, result.seconds, of.report.stdVehicleID);
  }
}

namespace {
void AddFind(std::vector<TItemReward>& found, const ItemCount& item) {
  const auto same = std::ranges::find(found, std::uint32_t(item.id), &TItemReward::itemId);
  if (same != found.end())
    same->count += std::uint32_t(item.count);
  else
    found.push_back({.itemId = std::uint32_t(item.id), .count = std::uint32_t(item.count)});
}
}  // namespace

int DifficultyOf(Lobby& lobby, const BattleResult& result) {
  const Battle* battle = lobby.Part<Fights>().battles.Find(result.battle);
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
  Counter victories = Calendar::Victories(player, mode, difficulty);
  report.pveFirstS = victories == 0;
  ++victories;
  std::string found;
  for (int i = 0; i < finds; ++i) found += *each[difficulty - 1] + ",";
  if (report.pveFirstS) found += *first[difficulty - 1];
  for (const ItemCount& item : ReadItems(found)) AddFind(report.itemRewards, item);
}

// ---- the endless mode

namespace {

std::int32_t WaveOf(const BattleResult& result) { return result.score.empty() ? 0 : std::int32_t(result.score[0]); }

void AddWave(TEndlessReward& list, std::int32_t wave, std::int32_t drop) {
  if (drop == 0) return;
  list.begin_round = std::min(list.begin_round ? list.begin_round : std::uint32_t(wave), std::uint32_t(wave));
  list.end_round = std::max(list.end_round, std::uint32_t(wave));
  for (const StdDrop& row : GetMetaDataMap<StdDrop>())
    if (row.drop_id == drop)
      for (const ItemCount& item : ReadPairs(row, "item{}", "count{}", PairRule::StopAtEmptyId))
        AddFind(list.items, item);
}

}  // namespace

bool ReachesFinds(const BattleResult& result) {
  return std::ranges::any_of(GetMetaDataMap<StdEndlessModeReward>(),
                             [&](const auto& row) { return row.ID <= WaveOf(result); });
}

void FindInWaves(const Player& player, const BattleResult& result, bool finds, BattleResult::Of& of) {
  const std::int32_t reached = WaveOf(result);
  const bool hot = finds && player.lobby.Part<Calendar>().IsHot(std::uint32_t(result.matchMode));
  Counter best = Calendar::BestWave(player);
  TEndlessReward first{.reward_type = EReward_first}, each{.reward_type = EReward_normal},
      more{.reward_type = EReward_extra};
  for (const StdEndlessModeReward& row : GetMetaDataMap<StdEndlessModeReward>()) {
    if (row.ID > reached) continue;
    if (row.ID > best) AddWave(first, row.ID, row.FirstChallengeStageReward);
    if (finds) AddWave(each, row.ID, row.ChallengeStageReward);
    if (hot) AddWave(more, row.ID, row.HotTimeReward);
  }
  best = std::max<std::int64_t>(best, reached);
  of.waves = {first, each, more};
  for (const TEndlessReward& list : of.waves)
    for (const TItemReward& item : list.items) AddFind(of.report.itemRewards, {item.itemId, item.count});
}

Place OnTheRoad(const BattleMap& map, std::size_t point) {
  if (map.road.size() < 2) return map.born[0].empty() ? Place{} : map.born[0].front();
  return map.road[std::min(point, map.road.size() - 2)];
}

}  // namespace localserver
