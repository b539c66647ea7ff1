// A truck must get to the other end of the map. It only drives while a player of its side is near, and enemies ambush
// it on its way.
#include "localserver/battle/modes/Mission.h"

#include <algorithm>
#include <cmath>
#include <memory>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;

namespace {

constexpr std::uint32_t kNear = 40;                  // metres
constexpr float kPassed = 12;                        // metres from a point of the road
constexpr float kAhead = 150;                        // metres from the truck to an ambush
constexpr int kStep = Battle::kFramesPerSecond / 2;  // frames between two checks
// Frames until an order is repeated, since another client may compute the truck by now.
constexpr int kReminder = 5 * Battle::kFramesPerSecond;
constexpr int kStuck = 12 * Battle::kFramesPerSecond;  // frames after which a truck that can't get on is helped
constexpr int kBurns = 8 * Battle::kFramesPerSecond;   // frames until a wreck disappears

class Convoy {
public:
  explicit Convoy(Battle& battle)
      : battle_(battle),
        road_(battle.plan.map.road),
        mission_(battle,
                 [&](auto& rule, const auto& purposes) {
                   PROTO_ARENA_LOADING::TEscortRule& escort = rule.escort.emplace_back();
                   escort.targetGUID = battle.plan.target;
                   for (const Place& at : road_) escort.points.push_back({.x = at.x, .y = at.y, .z = at.z});
                   escort.r = kNear;
                   escort.purpose = purposes;
                 }),
        ambushes_(battle) {
    for (std::size_t i = 1; i < road_.size(); ++i) length_ += Distance(road_[i - 1], road_[i]);
  }

  void SendState(Seat& newcomer) const {
    battle_.To(newcomer, TSM_PLAYER_STATUS{.guid = mission_.Target().id, .moving = drives_});
    battle_.To(newcomer, Progress());
  }

  // An enemy's wreck on a bridge would block truck and players until the next ambush: it soon disappears to where its
  // side started.
  void RemoveLater(Seat& dead) {
    if (dead.camp != kEnemyCamp) return;
    battle_.After(kBurns, [this, &dead, diedAt = dead.diedAt] {
      const auto& born = battle_.plan.BornOf(1);
      if (dead.dead && dead.diedAt == diedAt && !born.empty()) battle_.MoveTo(dead, born[dead.id % born.size()]);
    });
  }

  void Step() {
    if (!battle_.Fighting() || battle_.Frame() % kStep) return;
    const Seat& truck = mission_.Target();
    while (next_ < road_.size() && Distance(truck.place, road_[next_]) <= kPassed) {
      ++next_;
      ordered_ = 0;
    }
    DriveOrWait();
    const std::uint32_t percent = Percent();
    if (std::exchange(percent_, percent) != percent) battle_.ToAll(Progress());
    Ambush();
    mission_.Judge(percent);
  }

private:
  void DriveOrWait() {
    Seat& truck = mission_.Target();
    const bool guarded = std::ranges::any_of(battle_.Seats(), [&](const Seat& seat) {
      return !seat.role.empty() && seat.camp == truck.camp && !seat.dead &&
             Distance(seat.place, truck.place) <= float(kNear);
    });
    const bool drives = guarded && !truck.dead && next_ < road_.size();
    if (std::exchange(drives_, drives) != drives) {
      ordered_ = stoodSince_ = 0;
      if (!drives) battle_.Halt(truck);
      battle_.ToAll(TSM_PLAYER_STATUS{.guid = truck.id, .moving = drives});
    }
    if (drives && IsStuck(truck)) {
      battle_.MoveTo(truck, FurtherOn(truck.place));
      ordered_ = 0;
    }
    if (!drives || (ordered_ && battle_.Frame() - ordered_ < kReminder)) return;
    ordered_ = battle_.Frame();
    battle_.Drive(truck, road_[next_]);
  }

  // A little further on the road, beyond what blocks it, so that its guards are still near.
  Place FurtherOn(const Place& truck) const {
    constexpr float kPast = 18;  // metres
    const Place &from = road_[next_ - 1], &to = road_[next_];
    const float left = std::max(0.f, Distance(truck, to) - kPast), whole = std::max(1.f, Distance(from, to));
    const float share = std::min(1.f, left / whole);  // of this part of the road that is still before it
    return {.x = std::lerp(to.x, from.x, share),
            .y = std::lerp(to.y, from.y, share),
            .z = std::lerp(to.z, from.z, share),
            .heading = std::atan2(to.x - from.x, to.z - from.z) / kRadians};
  }

  // Whether it has stood for long although it should drive, for example between a wreck and a bridge's parapet.
  bool IsStuck(const Seat& truck) {
    constexpr float kMoves = 3;  // metres
    if (!stoodSince_ || Distance(truck.place, stood_) > kMoves) {
      stood_ = truck.place;
      stoodSince_ = battle_.Frame();
    }
    if (battle_.Frame() - stoodSince_ < kStuck) return false;
    stoodSince_ = 0;
    return true;
  }

  // The first enemies come at the start, the others after equal parts of the way.
  void Ambush() {
    const int all = battle_.plan.level.waves;
    if (next_ >= road_.size() || int(percent_) * all < 100 * ambushes_.Count()) return;
    if (!ambushes_.Whole()) battle_.ToAll(TSM_NOTICE{.notice = "ID_Pve_Ambush", .type = 1});
    ambushes_.Next(100 + battle_.plan.level.growth * ambushes_.Count(), 0, Ahead());
  }
  Place Ahead() const {
    float far = Distance(mission_.Target().place, road_[next_]);
    std::size_t point = next_;
    while (far < kAhead && point + 1 < road_.size()) {
      ++point;
      far += Distance(road_[point - 1], road_[point]);
    }
    return road_[point];
  }

  std::uint32_t Percent() const {
    if (next_ >= road_.size() || length_ <= 0) return 100;
    float left = Distance(mission_.Target().place, road_[next_]);
    for (std::size_t i = next_ + 1; i < road_.size(); ++i) left += Distance(road_[i - 1], road_[i]);
    // A detour doesn't reduce the progress.
    return std::uint32_t(std::clamp(100 * (1 - left / length_), float(percent_), 99.f));
  }
  TSM_PVE_PROGRESS Progress() const {
    TSM_PVE_PROGRESS message;
    message.progress.push_back({.progress = percent_});
    return message;
  }

  Battle& battle_;
  const std::vector<Place> road_;
  Mission mission_;
  Waves ambushes_;
  float length_ = 0;      // metres
  std::size_t next_ = 1;  // next point of the road
  std::uint32_t percent_ = 0;
  int ordered_ = 0;  // frame of the last order; 0: none yet
  Place stood_;      // where the driving truck was last seen to move, and the frame; 0: not yet
  int stoodSince_ = 0;
  bool drives_ = false;
};

}  // namespace

void ConvoyRules(Battle& battle) {
  if (battle.plan.mode != EBattleMode::EBattleModePVEEscort || !battle.plan.target) return;
  const auto convoy = std::make_shared<Convoy>(battle);
  battle.OnJoin([convoy](Seat& newcomer) { convoy->SendState(newcomer); });
  battle.EachFrame([convoy] { convoy->Step(); });
  battle.OnDeath([convoy](Seat& dead, Seat&) { convoy->RemoveLater(dead); });
}
