/*
 * Runs a battle with a target to protect from setup to evaluation, and brings back destroyed
 * enemies in waves. The Mission constructor fixes the limits, hands out lives and hooks a warning
 * and the report into the battle; Judge then keeps the progress and decides when the battle ends,
 * and Report measures the outcome against those limits. Waves remembers the planned hit points of
 * each enemy seat and scales every later wave from them. Both classes hold references into the
 * battle, so they mustn't outlive it.
 */
#include "localserver/battle/modes/Mission.h"

#include "localserver/battle/Score.h"
#include "rules/battle/BattleProps.h"

#include <algorithm>
#include <limits>

namespace localserver {

using namespace PROTO_ARENA_LOGIC;
using namespace BATTLEPROP;

namespace {

enum Purpose : std::uint32_t { kLosses = 1, kSecondsLeft, kPercentLeft };
constexpr std::uint32_t kMostLosses = 3, kLeastPercent = 50;  // kMostLosses: for each player
constexpr std::uint32_t kDanger = 2;                          // a type of notice

bool IsOut(const Seat& seat) { return seat.role.empty() || (seat.dead && seat.lives == 0u); }

}  // namespace

Mission::Mission(Battle& battle, const std::function<void(PROTO_ARENA_LOADING::TRule&, const Purposes&)>& add)
    : battle_(battle), target_(battle.Need(battle.plan.target)) {
  target_.returns = false;
  for (Seat& seat : battle.Seats())
    if (!seat.role.empty()) {
      seat.lives = battle.plan.level.lives;
      crew_.insert(seat.id);
    }
  PROTO_ARENA_LOADING::TRule& rule = battle.mission.emplace();
  rule.difficultLevel = battle.plan.difficulty;
  limits_ = {{.id = kLosses, .p = std::uint32_t(crew_.size()) * kMostLosses},
             {.id = kSecondsLeft, .p = std::uint32_t(battle.plan.level.spare)},
             {.id = kPercentLeft, .p = kLeastPercent}};
  add(rule, limits_);
  // This callback and the next one capture `this`, so the Mission has to stay at its address for
  // as long as the battle can call them.
  battle.report = [this](const BattleResult& result) { Report(result); };
  battle.OnHarmed([this](const Damage&) {
    // Less than 40 % left: of 1000 points, 400 gives no warning yet and 399 does. It is given
    // once, even if the target recovers.
    if (warned_ || target_.hp * 10 >= target_.maxHp * 4) return;
    warned_ = true;
    battle_.ToAll(TSM_NOTICE{.notice = "ID_Pve_TargetInDanger", .type = kDanger});
  });
}

void Mission::Judge(std::uint32_t percentDone) {
  percent_ = percentDone;
  // Victory is tested before defeat: if the target falls in the frame that completes the mission,
  // the players still win.
  if (percentDone >= 100) return battle_.End(0, EBattleWinReasonKillCount);
  // Seats without a role count as out, so computer allies can't keep a battle going once the
  // players have used up their lives.
  const bool alone = std::ranges::all_of(battle_.Seats(), IsOut);
  if (target_.dead || alone || battle_.FramesLeft() == 0) battle_.End(1, EBattleWinReasonLadderKillAll);
}

void Mission::Report(const BattleResult& result) const {
  const bool won = result.winner == 0;
  std::uint32_t losses = 0;
  for (const BattleResult::Of& of : result.seats)
    if (crew_.contains(of.id)) losses += of.Stat(EBattleStatDie);
  // In the same order as limits_, because the loop below pairs them by index. A target with 450 of
  // 900 points gives 50, which just meets kPercentLeft.
  const std::uint32_t reached[] = {losses, std::uint32_t(std::max(0, battle_.FramesLeft()) / Battle::kFramesPerSecond),
                                   std::uint32_t(std::max(0, target_.hp) * 100 / std::max(1, target_.maxHp))};
  TEscortMission mission{.progress = won ? 100 : percent_, .useTime = std::uint32_t(result.seconds)};
  for (std::size_t i = 0; i < limits_.size(); ++i) {
    // Losses mustn't exceed their limit, while the other two values must reach theirs. A lost
    // battle fulfils no criterion, whatever the numbers.
    const bool within = limits_[i].id == kLosses ? reached[i] <= limits_[i].p : reached[i] >= limits_[i].p;
    mission.purpose.push_back({.id = limits_[i].id, .p = reached[i], .success = won && within});
  }
  // A victory starts at EPVEStarC and rises by one for each fulfilled criterion; a defeat adds
  // nothing.
  if (won) mission.star = EPVEStarC;
  for (const TPurposeStatus& purpose : mission.purpose) mission.star += purpose.success;
  TSM_PVE_REPORT message{.matchMode = std::uint32_t(result.matchMode),
                         .difficultLevel = std::uint32_t(battle_.plan.difficulty),
                         .success = won};
  message.reports = ReportsOf(battle_, result);
  message.escort.push_back(std::move(mission));
  battle_.ToAll(message);
}

Waves::Waves(Battle& battle) : battle_(battle) {
  for (Seat& seat : battle.Seats())
    if (seat.camp == kEnemyCamp) {
      seat.returns = false;
      whole_[seat.id] = seat.maxHp;
    }
  if (!whole_.empty()) battle.Need(whole_.rbegin()->first).vehicle.AIModelScale = kLeaderSize;  // their leader
}

// Over and Whole are both false while a wave is partly destroyed, and both true if there are no
// enemies at all.
bool Waves::Over() const {
  return std::ranges::none_of(battle_.Seats(), [](const Seat& seat) { return seat.camp == kEnemyCamp && !seat.dead; });
}

bool Waves::Whole() const {
  return std::ranges::none_of(battle_.Seats(), [](const Seat& seat) { return seat.camp == kEnemyCamp && seat.dead; });
}

std::uint32_t Waves::Next(int percent, int leaders, const std::optional<Place>& about) {
  ++count_;
  // The highest seat number leads, as in the constructor. A nonzero `leaders` needs at least one
  // enemy seat.
  const std::uint32_t leader = leaders ? whole_.rbegin()->first : 0;
  for (const auto& [id, hp] : whole_) {
    Seat& seat = battle_.Need(id);
    if (!seat.dead) continue;
    // From the planned points, not the current maximum, so percentages don't pile up: 1000 at 150
    // and later at 200 gives 2000, not 3000.
    seat.maxHp = hp * (id == leader ? leaders : percent) / 100;
    battle_.Change(seat, {{.prop_id = VehicleProp::HitPoints, .prop_value = seat.maxHp}});
    battle_.Relive(seat, Gathering(about));
  }
  return leader;
}

// Where the next enemy appears: as near to the players as possible without being visible, so that they needn't wait
// long. Nothing: at the start of its side.
std::optional<Place> Waves::Gathering(const std::optional<Place>& about) const {
  constexpr float kUnseen = 140, kApart = 12;  // metres
  std::optional<Place> best;
  float nearest = std::numeric_limits<float>::max();
  for (const Place& place : battle_.plan.map.scattered) {
    float far = std::numeric_limits<float>::max();
    bool free = true;
    for (const Seat& seat : battle_.Seats()) {
      if (seat.dead) continue;
      const float distance = Distance(seat.place, place);
      if (seat.camp == kPlayersCamp)
        far = std::min(far, distance);
      else
        free &= distance >= kApart;
    }
    const float way = about ? Distance(*about, place) : far;
    // With the nearest player 120, 150 and 200 m from three free places, the second wins. `about`
    // changes only the ranking; the distance to the players is still required. Without `about` and
    // with nobody alive on the players' side, `way` stays at the maximum and no place is chosen.
    if (free && far >= kUnseen && way < nearest) {
      nearest = way;
      best = place;
    }
  }
  return best;
}

std::vector<TRoleReport> ReportsOf(const Battle& battle, const BattleResult& result) {
  std::vector<TRoleReport> reports;
  for (const BattleResult::Of& of : result.seats)
    if (of.camp == kPlayersCamp && of.id != battle.plan.target)
      reports.emplace_back(of.report).itemRewards = AllRewards(of.report);
  return reports;
}

}  // namespace localserver
