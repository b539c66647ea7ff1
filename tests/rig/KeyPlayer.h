#pragma once

#include "base/Clock.h"
#include "base/Format.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/race/RaceRoadCheckPointManage.h"
#include "core/setting/GameSetting.h"
#include "core/util/Geometry.h"
#include "engine/input_script.h"
#include "engine/ui/touch.h"
#include "rules/battle/WayGrid.h"
#include "tests/rig/BattleRig.h"

#include <cmath>
#include <random>
#include <span>
#include <vector>

// Degrees to turn to the right for the nearest vehicle, a friend's or an enemy's: who drives on rams it.
inline float TurnToTheNearest(const VehicleBase& own) {
  const VehicleBase* nearest = nullptr;
  const auto far = [&](const VehicleBase& one) {
    return GameUtil::DistanceWithoutY(one.GetPosition(), own.GetPosition());
  };
  for (const auto& [id, other] : GameArenaManager::Manager()->GetAllVehicles())
    if (other.get() != &own && !other->IsDie() && (!nearest || far(*other) < far(*nearest))) nearest = other.get();
  if (!nearest) return 0;
  return GameUtil::DeltaAngle(own.GetAngle(), GameUtil::GetLineAngle(own.GetPosition(), nearest->GetPosition()));
}

// Steers a vehicle as only people do. Computer drivers hold a key until they have turned; people tap, change their
// mind, press everything at once, and hold keys before they work.
class KeyPlayer {
public:
  using Way = void (KeyPlayer::*)(const VehicleBase& own);
  // `goals`: between which it drives.
  KeyPlayer(BattleRig::Game& game, Way way, std::uint32_t seed, const WayGrid& ways, std::span<const MapSpot> goals)
      : game_(game), way_(way), random_(seed), ways_(ways), goals_(goals) {}

  // Before each step, also while the battle loads.
  void Step() {
    if (!game_.Running()) return;
    game_.In([&] {
      const GameArenaManager* arena = GameArenaManager::Manager();
      const Ref<VehicleBase> own = arena ? arena->GetLocalVehicle() : nullptr;
      if (!own) return;
      ++step_;
      (this->*way_)(*own);
    });
  }

  // ---- the ways, each for one step

  void Tap(const VehicleBase& own) {
    TapTo(Course(own));
    HoldThrottle(own);
  }

  // Presses W and S in quick change, then drives for a while.
  void ChangeGears(const VehicleBase& own) {
    constexpr int kAgain = 57, kPresses = 20;  // steps
    const int at = step_ % kAgain;
    if (at < kPresses + step_ / kAgain % 4) {
      for (const char* key : {"w", "s"}) keys_.Hold(key, false);
      return void(engine::PlayInput(at % 2 ? "key s tap" : "key w tap"));
    }
    Steer(Course(own));
    HoldThrottle(own);
  }

  // Several keys together and in quick change.
  void PressAll(const VehicleBase&) {
    constexpr const char* kHeld[] = {"w", "w", "s", "a", "d", "q", "e", "left-button"};
    constexpr const char* kTapped[] = {"1", "2", "3", "r", "right-button", "f", "g", "w", "w", "s"};
    if (Below(3) == 0) keys_.Hold(kHeld[Below(int(std::size(kHeld)))], Below(2));
    if (Below(8) == 0) engine::PlayInput(Format("key {0} tap", kTapped[Below(int(std::size(kTapped)))]));
    if (Below(4) == 0) engine::PlayInput(Format("look {0} {1}", Below(61) - 30, Below(11) - 5));
  }

  // Moves the joystick's ball to all sides and strengths, lets go of it, and takes it again at once.
  void MoveFinger(const VehicleBase&) {
    if (step_ == 1) {
      GameSetting::AutoManualControl.Set(Below(2));  // buttons instead
      for (const char* touch : {"touch 1 down 1 1", "touch 1 up 1 1"}) engine::PlayInput(touch);
    }
    if (step_ < moves_) return;
    moves_ = step_ + 1 + Below(Below(2) ? 4 : 30);
    const auto pad = engine::Find("JoystickPad"), edge = engine::Find("PadUp");
    if (!pad || !edge) return;
    const engine::Vec2 middle = engine::ToScreen(*pad), up = engine::ToScreen(*edge) - middle;
    const float strength = float(2 + Below(10)) / 10;
    const float angle = Below(3) ? float(Below(120) - 60) : float(Below(360));  // mostly ahead
    const engine::Vec3 way = GameUtil::GetAngleVector(angle) * (Length(up) * strength);
    const engine::Vec2 at = middle + engine::Vec2{way.x, way.z};
    if (touches_ && Below(4) == 0) {
      engine::PlayInput(Format("touch 1 up {0} {1}", at.x, at.y));
      touches_ = false;
      moves_ = step_ + 1;
    } else {
      engine::PlayInput(Format("touch 1 {0} {1} {2}", touches_ ? "move" : "down", touches_ ? at.x : middle.x + up.x,
                               touches_ ? at.y : middle.y + up.y));
      touches_ = true;
    }
  }

  // Helicopters fly ahead and aside at once, which is faster than both.
  void Slide(const VehicleBase& own) {
    constexpr int kAgain = 300, kTurns = 60;  // steps
    const int at = step_ % kAgain;
    if (at == 0) left_ = Below(2);
    Steer(at < kTurns ? Course(own) : 0);
    keys_.Hold("q", at >= kTurns && left_);
    keys_.Hold("e", at >= kTurns && !left_);
    HoldThrottle(own);
  }

  // Drives into friends and enemies at full speed, and goes on pushing.
  void Ram(const VehicleBase& own) {
    constexpr int kChanges = 60;  // steps
    const float turn = TurnToTheNearest(own);
    step_ / kChanges % 2 ? TapTo(turn) : Steer(turn);
    if (Below(10) == 0) keys_.Hold(Below(2) ? "q" : "e", Below(2));
    keys_.Hold("w", true);
  }

  // From gate to gate, and uses items.
  void Race(const VehicleBase& own) {
    constexpr float kPassed = 8;  // metres
    constexpr const char* kKeys[] = {"1", "2", "3", "f", "g", "left-button"};
    const auto& parts = RaceRoadCheckPointManage::Ins().course.Points();
    if (parts.empty()) return;
    const MapSpot gate = parts[(gate_ + parts.size() - 1) % parts.size()].NextMainPointInfo->Position;
    gate_ += Length(gate - PlaceOf(own)) < kPassed;
    TapTo(TurnTo(own, gate));
    if (Below(20) == 0) engine::PlayInput(Format("key {0} tap", kKeys[Below(int(std::size(kKeys)))]));
    HoldThrottle(own);
  }

private:
  int Below(int end) { return int(random_() % std::uint32_t(end)); }

  // ---- steering

  // With taps of one rhythm: steps of 0.05 s in which the key is down, and up.
  void TapTo(float turn) {
    constexpr struct {
      int down, up;
    } kRhythms[] = {{1, 1}, {2, 2}, {1, 3}, {4, 1}, {3, 3}, {1, 7}, {6, 2}, {2, 5}, {10, 10}};
    constexpr int kChanges = 100;    // steps
    constexpr float kStraight = 10;  // degrees
    if (step_ % kChanges == 1) rhythm_ = Below(int(std::size(kRhythms)));
    const auto [down, up] = kRhythms[rhythm_];
    const int at = step_ % (down + up);
    if (at == 0) left_ = std::abs(turn) > kStraight ? turn < 0 : !left_;
    keys_.Hold("a", left_ && at < down);
    keys_.Hold("d", !left_ && at < down);
  }

  void Steer(float turn) {
    constexpr float kStraight = 5;  // degrees
    keys_.Hold("a", turn < -kStraight);
    keys_.Hold("d", turn > kStraight);
  }

  // Ahead, or back for a moment if something is in the way.
  void HoldThrottle(const VehicleBase& own) {
    constexpr int kLook = 40, kBack = 30;  // steps
    if (step_ % kLook == 0) {
      const engine::Vec3 here = own.Logic().position;
      if (step_ > back_ + kLook && GameUtil::DistanceWithoutY(here, last_) < 1) back_ = step_ + kBack;
      last_ = here;
    }
    keys_.Hold("w", step_ > back_);
    keys_.Hold("s", step_ <= back_);
  }

  static MapSpot PlaceOf(const VehicleBase& own) { return {own.Logic().position.x, own.Logic().position.z}; }
  static float TurnTo(const VehicleBase& own, MapSpot goal) {
    return GameUtil::DeltaAngle(own.GetAngle(), GameUtil::GetLineAngle(own.Logic().position, {goal.x, 0, goal.z}));
  }

  // Degrees to turn to the right, on the way to the next goal.
  float Course(const VehicleBase& own) {
    constexpr int kPlans = 20;                  // steps
    constexpr float kReached = 5, kThere = 12;  // metres
    const MapSpot here = PlaceOf(own);
    if (goals_.empty()) return 0;
    if (step_ >= plans_) {
      plans_ = step_ + kPlans;
      if (!goal_ || Length(*goal_ - here) < kThere || Below(30) == 0)
        goal_ = goals_[std::size_t(Below(int(goals_.size())))];
      const std::vector<MapSpot> way = ways_.Find(here, *goal_);
      const auto point = std::ranges::find_if(way, [&](MapSpot at) { return Length(at - here) > kReached; });
      next_ = point == way.end() ? *goal_ : *point;
    }
    return TurnTo(own, next_);
  }

  BattleRig::Game& game_;
  const Way way_;
  std::mt19937 random_;
  const WayGrid& ways_;
  const std::span<const MapSpot> goals_;
  engine::HeldKeys keys_;
  int step_ = 0, rhythm_ = 0, moves_ = 0, plans_ = 0, back_ = 0;  // steps since the player has a vehicle
  std::size_t gate_ = 0;                                          // the next one of a race
  bool left_ = false, touches_ = false;
  engine::Vec3 last_;
  std::optional<MapSpot> goal_;
  MapSpot next_;
};
