#pragma once

#include "battle/ai/AimingNodes.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/movement/AIDriver.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/util/Geometry.h"
#include "localserver/battle/Battle.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <map>
#include <memory>
#include <string>
#include <utility>

// How well the computer's vehicles drive and shoot, as somebody sees it who watches them. Sums of all vehicles.
struct DriverStats {
  double minutes = 0;                       // of all vehicles together
  double metres = 0, reverse = 0;           // driven, and how many of them backwards
  int reverseTrips = 0;                     // without a break, over more than 30 m
  double weaving = 0;                       // minutes in which they swing from side to side on their way
  double stuck = 0;                         // seconds: the longest time in which one tried to drive and got nowhere
  engine::Vec3 stuckAt;                     // where
  int shells = 0, friends = 0, houses = 0;  // that hit something; a friend; a house before the target
  double aims = 0, blind = 0;               // minutes with a target; with a hidden one while another enemy was in sight
  int dropped = 0;                          // targets that they could hit, and left for another one

  void Add(const DriverStats& more) {
    if (more.stuck > stuck) stuckAt = more.stuckAt;
    stuck = std::max(stuck, more.stuck);
    for (const auto member : {&DriverStats::minutes, &DriverStats::metres, &DriverStats::reverse, &DriverStats::weaving,
                              &DriverStats::aims, &DriverStats::blind})
      this->*member += more.*member;
    for (const auto member : {&DriverStats::reverseTrips, &DriverStats::shells, &DriverStats::friends,
                              &DriverStats::houses, &DriverStats::dropped})
      this->*member += more.*member;
  }

  double ReverseShare() const { return reverse / std::max(metres, 1.); }
  double WeavingShare() const { return weaving / std::max(minutes, 0.01); }
  double BlindShare() const { return blind / std::max(aims, 0.01); }
  double PerMinute(int count) const { return count / std::max(minutes, 0.01); }
  std::string Text() const {
    char text[300];
    std::snprintf(
        text, sizeof text,
        "%.0f min, %.0f m a minute, reverse %.0f %% (%.1f long trips in 100 min), weaving %.1f %%, stuck %.0f s "
        "at %.0f,%.0f, %.1f hits a minute: friends %.2f, houses %.2f; blind %.0f %%, dropped %.1f",
        minutes, metres / std::max(minutes, 0.01), ReverseShare() * 100, PerMinute(reverseTrips) * 100,
        WeavingShare() * 100, stuck, stuckAt.x, stuckAt.z, PerMinute(shells), PerMinute(friends), PerMinute(houses),
        BlindShare() * 100, PerMinute(dropped));
    return text;
  }
};

// Measures a battle whose client is in this program, too, and computes the vehicles.
class DriverWatch {
public:
  // The battle keeps the watch.
  static std::shared_ptr<const DriverStats> Begin(localserver::Battle& battle) {
    const auto watch = std::make_shared<DriverWatch>();
    battle.On([watch](localserver::Seat&, const PROTO_ARENA_LOGIC::TCM_AI_BULLET_HIT& hit) {
      for (const auto& struck : hit.bulletHit->HitInfo)
        watch->Hit(int(hit.remoteID), struck, hit.bulletHit->targetType, *hit.bulletHit->hitPos);
    });
    battle.On([watch](localserver::Seat&, const PROTO_ARENA_LOGIC::TCM_AI_SUSTAINED_FIRE& fire) {  // of magazines
      for (const auto& hit : fire.sustainedFire->hits)
        watch->Hit(int(fire.remoteID), *hit.HitInfo, hit.HitInfo->targetType, *hit.hitPos);
    });
    battle.EachFrame([&battle, watch] {
      if (battle.Fighting()) watch->Look();
    });
    return {watch, &watch->stats};
  }

  void Look() {
    const GameArenaManager* arena = GameArenaManager::Manager();
    if (!arena) return;
    constexpr double seconds = 1. / localserver::Battle::kFramesPerSecond;
    for (VehicleBase* vehicle : arena->GetVehicles()) {
      if (!vehicle->IsAIController() || vehicle->IsStaticVehicle()) continue;
      One& one = ones_[vehicle->GetVehicleID()];
      if (vehicle->IsDie() || !std::exchange(one.alive, true))
        one = {.alive = !vehicle->IsDie(), .at = vehicle->Logic().position, .mark = vehicle->Logic().position};
      else
        Watch(*vehicle, one, seconds);
    }
  }

  DriverStats stats;

private:
  struct One {
    bool alive = false;
    engine::Vec3 at, mark;        // in the last frame; where it last got ahead
    double tries = 0, rests = 0;  // seconds in which it drives since then; in which it doesn't
    float back = 0, ahead = 0;    // metres without a break
    float turn = 0, heading = 0;  // degrees in the current direction
    int swings = 0;
    double sinceSwing = 0;  // seconds
    double look = 0;        // seconds until it is asked again what it aims at
    int target = 0;
    bool had = false;  // it could hit its target
  };

  void Watch(const VehicleBase& vehicle, One& one, double seconds) {
    const engine::Vec3 at = vehicle.Logic().position;
    const float heading = vehicle.Logic().angle;
    const float way = GameUtil::DistanceWithoutY(at, one.at);
    stats.minutes += seconds / 60;
    if (way < 3) {  // else it was moved
      Drives(one, way, Dot(at - one.at, GameUtil::GetAngleVector(heading)) < 0);
      Swings(one, GameUtil::DeltaAngle(one.heading, heading), way / float(seconds), seconds);
    }
    one.at = at;
    one.heading = heading;
    Sticks(vehicle, one, seconds);
    if ((one.look -= seconds) > 0) return;
    constexpr double kLooks = 0.5;
    one.look += kLooks;
    Aims(vehicle, one, kLooks);
  }

  void Drives(One& one, float way, bool back) {
    constexpr float kLong = 30, kBreak = 2;  // metres
    stats.metres += way;
    if (back) {
      stats.reverse += way;
      one.ahead = 0;
      if (one.back < kLong && one.back + way >= kLong) ++stats.reverseTrips;
      one.back += way;
    } else if ((one.ahead += way) > kBreak) {
      one.back = 0;
    }
  }

  // Weaving: on the move, it turns one way and the other again and again.
  void Swings(One& one, float turned, float speed, double seconds) {
    constexpr float kMoves = 2, kSwing = 4;  // metres a second, degrees
    constexpr double kSoon = 1.5;            // seconds
    one.sinceSwing += seconds;
    if (speed < kMoves || one.sinceSwing > kSoon) one.swings = 0;
    if (one.turn * turned < 0) {
      if (std::abs(one.turn) > kSwing) {
        ++one.swings;
        one.sinceSwing = 0;
      }
      one.turn = 0;
    }
    one.turn += turned;
    if (one.swings > 2) stats.weaving += seconds / 60;
  }

  void Sticks(const VehicleBase& vehicle, One& one, double seconds) {
    constexpr float kAhead = 5;  // metres
    constexpr double kArrived = 1.5;
    const bool drives = AIDriver::IsDriving(vehicle);
    one.rests = drives ? 0 : one.rests + seconds;
    if (GameUtil::DistanceWithoutY(one.at, one.mark) > kAhead || one.rests > kArrived) {
      one.mark = one.at;
      one.tries = 0;
    }
    if (drives && (one.tries += seconds) > stats.stuck) {
      stats.stuck = one.tries;
      stats.stuckAt = one.at;
    }
  }

  void Aims(const VehicleBase& vehicle, One& one, double seconds) {
    constexpr float kFar = 150;  // metres
    const auto near = [&](const VehicleBase& other) {
      return !other.IsDie() && !other.IsTeam(vehicle) && !other.IsHidden() &&
             GameUtil::DistanceWithoutY(other.GetPosition(), one.at) < kFar;
    };
    const auto sees = [&](const VehicleBase& other) { return near(other) && !IsCovered(vehicle, other); };
    const Ref<VehicleBase>& target = vehicle.GetAimedTarget();
    const bool has = target && !target->IsDie(), hit = has && sees(*target);
    const int id = has ? target->GetVehicleID() : 0;
    const auto arena = GameArenaManager::Manager();
    if (const auto last = arena->GetVehicle(one.target); id != one.target && one.had && last && sees(*last))
      ++stats.dropped;
    one.target = id;
    one.had = hit;
    if (!has) return;
    stats.aims += seconds / 60;
    if (!hit && std::ranges::any_of(arena->GetVehicles(), [&](const VehicleBase* other) { return sees(*other); }))
      stats.blind += seconds / 60;
  }

  void Hit(int by, const PROTO_ARENA_LOGIC::TCM_BULLET_HIT_INFO& hit, std::uint32_t type,
           const PROTO_ARENA_LOGIC::TPosition& at) {
    constexpr float kBefore = 5;  // metres
    const GameArenaManager* arena = GameArenaManager::Manager();
    const auto shooter = arena ? arena->GetVehicle(by) : Ref<VehicleBase>();
    if (!shooter) return;
    ++stats.shells;
    const bool scenery = type == PROTO_ARENA_LOGIC::EHitTargetTypeTrap ||
                         type == PROTO_ARENA_LOGIC::EHitTargetTypeBreakable;  // they have numbers, too
    const auto struck = scenery ? Ref<VehicleBase>() : arena->GetVehicle(int(hit.HitRemoteID));
    stats.friends += struck && !struck->IsDie() && struck->IsTeam(*shooter);
    const auto away = [&](engine::Vec3 place) { return GameUtil::DistanceWithoutY(place, shooter->GetPosition()); };
    const Ref<VehicleBase>& target = shooter->GetAimedTarget();
    stats.houses += type == PROTO_ARENA_LOGIC::EHitTargetTypeBunker && target &&
                    away({at.x, at.y, at.z}) + kBefore < away(target->GetPosition());
  }

  std::map<int, One> ones_;
};
