// Battles for flags. The side with more vehicles in a flag's circle captures it gradually. With one flag in the middle
// that ends the battle; with several, each scores for the side that holds it and gives its vehicles a small bonus, and
// there is no respawning, except in custom rooms.
#include "localserver/battle/Buffs.h"
#include "localserver/battle/Score.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>
#include <memory>
#include <set>
#include <utility>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;
using namespace BATTLEPROP;

namespace {

constexpr std::uint32_t kNobody = 0xffffffff;
constexpr int kPointFrames = Battle::kFramesPerSecond / 2;  // frames for a point
constexpr std::uint32_t kMostCount = 2;  // lead in vehicles beyond which the capture doesn't get faster

struct Rules {
  std::uint32_t takes, wins;  // points that capture a flag; score that wins
  float radius;               // metres
};
// With two vehicles more than the others, the flag in the middle takes 60 s: enough for destroyed players to return.
// `bench_fairness flag` prints the results of such battles: they should take 3 to 5 minutes, and the lead should
// change.
constexpr Rules kCenter{240, 240, 30}, kSeveral{40, 300, 24};

// The bonus of each of several flags for the side that holds it: rows of StdScienceBuff.
constexpr std::uint32_t kBonuses[] = {1021, 1022, 1023};

struct Flag {
  Place at;
  std::uint32_t needed;
  std::uint32_t holder = kNobody, capturer = kNobody, points = 0;
  bool paused = false;
  std::set<std::uint32_t> takers = {};  // vehicles that were in the circle since the capture began

  void Step(const std::uint32_t (&inside)[2]) {
    const auto& [first, second] = inside;
    paused = first == second && first > 0;
    if (paused) return;
    const std::uint32_t there = first > second ? 0 : first < second ? 1 : kNobody;
    const std::uint32_t speed = there == kNobody ? 1 : std::min(inside[there] - inside[1 - there], kMostCount);
    if (there != kNobody && there != holder && (capturer == there || capturer == kNobody)) {
      capturer = there;
      points += speed;
    } else {
      points -= std::min(points, speed);
    }
    if (points >= needed) {
      holder = capturer;
      points = 0;
    }
    if (points == 0) capturer = kNobody;
  }
};

class Flags {
public:
  Flags(Battle& battle, bool several) : battle_(battle), several_(several), rules_(several ? kSeveral : kCenter) {
    const BattleMap& map = battle.plan.map;
    std::vector<Place> places = map.flags;
    if (places.empty()) places.emplace_back();
    if (map.centre) places.front() = *map.centre;  // as far from both sides
    if (!several) places.resize(1);
    for (const Place& at : places) {
      flags_.push_back({.at = at, .needed = rules_.takes});
      TCircle& circle = battle.rule.circles.emplace_back();
      circle.pos = PositionOf(at);
      circle.r = rules_.radius;
      circle.needPoint = rules_.takes;
      if (const auto* bonus = BonusOf(flags_.size() - 1)) circle.appendBuffID = std::uint32_t(bonus->buffer_show);
    }
    battle.rule.needScore = rules_.wins;
  }

  void SendState(Seat& newcomer) const {
    for (std::size_t i = 0; i < flags_.size(); ++i) battle_.To(newcomer, StateOf(i));
  }

  void Step() {
    if (!battle_.Fighting()) return;
    if (battle_.Frame() % kPointFrames == 0)
      for (std::size_t i = 0; i < flags_.size(); ++i) StepFlag(i);
    if (several_ && battle_.Frame() % Battle::kFramesPerSecond == 0) {
      GiveBonuses();
      for (const std::uint32_t camp : {0, 1}) Score(camp, battle_.ScoreOf(camp) + Held(camp));
    }
    if (battle_.FramesLeft() == 0) EndByScore(battle_);
  }

  // A side without vehicles can't win any more.
  void OnDeath(const Seat& dead, Seat& killer) {
    const auto defended = [&](const Flag& flag) {
      return flag.holder == killer.camp && Distance(dead.place, flag.at) <= rules_.radius;
    };
    if (killer.camp != dead.camp && std::ranges::any_of(flags_, defended))
      battle_.Count(killer, EBattleStatDefenceFlag);
    const auto lives = [&](const Seat& seat) { return seat.camp == dead.camp && !seat.dead; };
    if (!battle_.relives && std::ranges::none_of(battle_.Seats(), lives))
      battle_.End(1 - dead.camp % 2, EBattleWinReasonLadderKillAll);
  }

private:
  TSM_OCCUPY_POINT StateOf(std::size_t index) const {
    const Flag& flag = flags_[index];
    return {.circleIndex = std::uint32_t(index),
            .currentCamp = flag.capturer,
            .currentPoint = flag.points,
            .paused = flag.paused,
            .occupyCamp = flag.holder};
  }

  void StepFlag(std::size_t index) {
    Flag& flag = flags_[index];
    std::uint32_t inside[2] = {};
    std::vector<Seat*> there;
    for (Seat& seat : battle_.Seats())
      if (!seat.dead && Distance(seat.place, flag.at) <= rules_.radius) {
        there.push_back(&seat);
        ++inside[seat.camp % 2];
      }
    const Flag before = flag;
    flag.Step(inside);
    for (const Seat* seat : there)
      if (seat->camp % 2 == flag.capturer) flag.takers.insert(seat->id);
    if (flag.holder != before.holder) {
      std::erase_if(there, [&flag](const Seat* seat) { return seat->camp % 2 != flag.holder; });
      if (!std::exchange(taken_, true))
        for (Seat* taker : there) battle_.Count(*taker, EBattleStatFirstOccupy);
      for (Seat* taker : there) {
        battle_.Count(*taker, EBattleStatOccupyFlag);
        flag.takers.erase(taker->id);
      }
      for (const std::uint32_t helper : flag.takers) battle_.Count(*battle_.Find(helper), EBattleStatAssistFlag);
    }
    if (flag.points == 0) flag.takers.clear();
    if (flag.points != before.points || flag.holder != before.holder || flag.paused != before.paused)
      battle_.ToAll(StateOf(index));
    if (several_) return;
    if (flag.holder != kNobody)
      Score(flag.holder, rules_.wins);
    else if (flag.capturer != kNobody)
      Score(flag.capturer, std::max(flag.points, battle_.ScoreOf(flag.capturer)));
  }

  const StdScienceBuff* BonusOf(std::size_t flag) const {
    return several_ && flag < std::size(kBonuses) ? GetMetaData<StdScienceBuff>(kBonuses[flag]) : nullptr;
  }

  void GiveBonuses() {
    for (std::size_t i = 0; i < flags_.size(); ++i) {
      if (!BonusOf(i)) continue;
      for (Seat& seat : battle_.Seats()) {
        const auto had =
            std::ranges::find(seat.buffs, kBonuses[i], [](const auto& one) { return one.second.stdBuffer; });
        const bool holds = seat.camp % 2 == flags_[i].holder && !seat.dead;
        if (holds && had == seat.buffs.end()) GiveBuff(seat, seat, kBonuses[i]);
        if (!holds && had != seat.buffs.end()) battle_.Unbuff(seat, had->first);
      }
    }
  }

  std::uint32_t Held(std::uint32_t camp) const {
    return std::uint32_t(std::ranges::count(flags_, camp, &Flag::holder));
  }

  void Score(std::uint32_t camp, std::uint32_t score) {
    if (!battle_.Running() || score == battle_.ScoreOf(camp)) return;
    battle_.Score(camp, std::min(score, rules_.wins));
    if (score >= rules_.wins) battle_.End(camp, several_ ? EBattleWinReasonKillCount : EBattleWinReasonOccupyFlag);
  }

  Battle& battle_;
  const bool several_;
  bool taken_ = false;  // the first flag of the battle was captured
  const Rules rules_;
  std::vector<Flag> flags_;
};

}  // namespace

void FlagRules(Battle& battle) {
  const bool several = battle.plan.mode == EBattleMode::EBattleModeMultiFlag;
  if (!several && battle.plan.mode != EBattleMode::EBattleModeCenterFlag) return;
  // In a duel the first kill would end the battle, so custom rooms have respawning.
  battle.relives = !several || battle.plan.matchMode == EMatchMode::EMatchModeCustom;
  const auto flags = std::make_shared<Flags>(battle, several);
  battle.OnJoin([flags](Seat& newcomer) { flags->SendState(newcomer); });
  battle.EachFrame([flags] { flags->Step(); });
  battle.OnDeath([flags](Seat& dead, Seat& killer) { flags->OnDeath(dead, killer); });
}
