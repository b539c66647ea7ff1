#pragma once

#include "battle/weapons/props/ActorPropSkillManager.h"
#include "engine/math/types.h"
#include "rules/battle/RaceCourse.h"
#include "rules/battle/RaceOrder.h"

#include <cstdint>
#include <string_view>

class VehicleBase;

// A vehicle's progress in its race: VehicleBase::Race(), null in other battles. The player's client detects its own
// check points and tells the server, which sends those of the others. VehicleStatus says whether a racer has finished.
class VehicleRace {
public:
  explicit VehicleRace(VehicleBase& vehicle) : Items(vehicle), vehicle_(vehicle) {}

  ActorPropSkillManager Items;                        // that they have picked up
  RaceLaps laps;                                      // only of the player's own vehicle it lists the points
  int RaceCircle() const { return laps.RaceCircle; }  // complete laps
  std::int64_t RaceCompletedTime = 0,
               RaceCompletedHistoryTime = 0;  // milliseconds; the second is their best one before
  bool IsRaceCompletedNewRecord() const;

  int RaceRealRank() const { return raceRealRank_; }  // 1 leads
  void SetRaceRealRank(int rank);
  bool NeedPlayRaceRankAni = false;  // the rank has changed; the display clears it

  RacePoint LastPassedRacePointInfo() const { return laps.last; }
  void SetRaceCheckPointId(std::string_view CheckPointId);
  // Where it was found driving the wrong way; null while it drives the right one.
  RacePoint LastRetrogradeRacePointInfo;
  void SetRetrogradeRacePointInfo(std::string_view CheckPointId, bool bSendToServer);

  void UpdateVehicleRaceInfo(float DeltaTime);  // a frame
  RaceStanding Standing() const;

private:
  bool DrivesBack(const GameRacePointData& part, engine::Vec3 way, float DeltaTime);
  void HideWrongWay();
  void Touch(std::string_view name, bool wrongWay);
  void AddValidPoint(const RacePoint& point, std::string_view name);

  VehicleBase& vehicle_;
  int raceRealRank_ = 1, lastRaceRank_ = 0;
  bool showRetrograde_ = false;          // the wrong-way sign is visible
  float checkRetrogradeTimeFactor_ = 2;  // s until it appears
};

// The item that a racer aims instead of a weapon; null for others.
BattlePropSkillBase* AimedItem(const VehicleBase& vehicle);
