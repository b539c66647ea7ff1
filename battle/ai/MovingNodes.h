#pragma once

#include "battle/vehicle/AIMainNode.h"

#include <cstdint>
#include <string>
#include <vector>

// How vehicles choose positions and drive there.

// Drives to a position. Requests each new goal from the server, and gives up if the vehicle is stuck. Helicopters turn
// to their target there.
struct AIMove final : AINodeBase {
  static constexpr Ports kPorts{.out = {"Moving", "Finished", "Failed"}, .vars = {"MoveTargetPos"}};
  int mMoveFinishedRadius = 15;  // metres
  static void Describe(auto& v) { v("mMoveFinishedRadius", &AIMove::mMoveFinishedRadius); }
  void Activated() override;

private:
  enum Outcome { Moving, Finished, Failed };
  Outcome Drive();
  Outcome Fail();
  bool SendToServerAIMove(engine::Vec3 position);
  bool CheckIsMove();
  bool SomebodyAhead();
  void FaceTarget();

  bool startMove_ = false;
  int startMoveGameTurn_ = 0;    // game frame of the last request
  engine::Vec3 cacheTargetPos_;  // the last requested target
  int startFlagTurn_ = -1;       // game frame since when its progress is checked; -1: it isn't checked
  engine::Vec3 startFlagPos_;    // its position in that game frame
  int lookedAheadTurn_ = 0;      // when it last searched for a path around another vehicle
};

struct AIMoveStop final : AINodeBase {
  void Activated() override;
};

// Whether the hull points at a position. Doesn't turn it.
struct AITurnToTarget final : UseOnce<AINodeBase> {
  static constexpr Ports kPorts{
      .in = {"In", "ResetNoOut"}, .out = {"Turning", "Finished", "Failed"}, .vars = {"TargetPos"}};
  AITurnToTarget() { bUseOnce = true; }
  static void Describe(auto& v) { v("bUseOnce", &AITurnToTarget::bUseOnce); }
  void Activated() override;
};

struct AIIsDirCorrect final : AINodeBase {
  static constexpr Ports kPorts{.out = {"Yes", "No"}, .vars = {"DestPoint"}};
  bool ignoreY = true;
  static void Describe(auto& v) { v("ignoreY", &AIIsDirCorrect::ignoreY); }
  void Activated() override;
};

struct SpawnPointPos {
  std::string SpawnPointName;
  int probility = 10000;  // of 10000
  static void Describe(auto& v) {
    v("SpawnPointName", &SpawnPointPos::SpawnPointName);
    v("probility", &SpawnPointPos::probility);
  }
};

// The place of a vehicle, or one near a named point of the map.
struct AIGetPos final : UseOnce<AINodeBase> {
  static constexpr Ports kPorts{.in = {"In", "ResetNoOut"}, .vars = {"Result"}};
  enum class PosType : std::int32_t { Self, AI, AIPlayer, Player, CurrentTarget, SpawnPoint };
  PosType pType = PosType::Self;
  int StdVehicleID = 0;  // for `AI` and `AIPlayer`: which kind of vehicle
  std::vector<SpawnPointPos> SpawnPointList;
  bool bGroundPos = false;  // helicopters too get a place on the ground
  static void Describe(auto& v) {
    v("pType", &AIGetPos::pType);
    v("StdVehicleID", &AIGetPos::StdVehicleID);
    v("SpawnPointList", &AIGetPos::SpawnPointList);
    v("bGroundPos", &AIGetPos::bGroundPos);
    v("bUseOnce", &AIGetPos::bUseOnce);
  }
  void Activated() override;

private:
  Ref<VehicleBase> Vehicle() const;
  engine::Vec3 SpawnPlace() const;
};

// Where a thicket or smoke hid the last target: worth a look for `SearchTime`, or until the vehicle was there.
struct AIGetLostPos final : AINodeBase {
  static constexpr Ports kPorts{.out = {"Yes", "No"}, .vars = {"Result"}};
  int SearchTime = 15000;  // ms
  static void Describe(auto& v) { v("SearchTime", &AIGetLostPos::SearchTime); }
  void Activated() override;
};

// A place that the aimed target can't see: straight behind the vehicle, or beside a house, a wall or a hill. If there
// is none, a few metres back, which makes it harder to hit.
struct AIGetCover final : UseOnce<AINodeBase> {
  static constexpr Ports kPorts{.in = {"In", "ResetNoOut"}, .out = {"Success", "Failed"}, .vars = {"Result"}};
  AIGetCover() { bUseOnce = true; }
  float Farthest = 24;  // metres
  static void Describe(auto& v) {
    v("Farthest", &AIGetCover::Farthest);
    v("bUseOnce", &AIGetCover::bUseOnce);
  }
  void Activated() override;
};

// Somewhere around a place, with nothing in between.
struct AIGetPointRandom final : UseOnce<AINodeBase> {
  static constexpr Ports kPorts{
      .in = {"In", "ResetNoOut"}, .out = {"Success", "Failed"}, .vars = {" CenterPoint", " ResultPoint"}};
  AIGetPointRandom() { bUseOnce = true; }
  float mRandomMinDis = 0, mRandomMaxDis = 1;  // metres
  static void Describe(auto& v) {
    v("mRandomMinDis", &AIGetPointRandom::mRandomMinDis);
    v("mRandomMaxDis", &AIGetPointRandom::mRandomMaxDis);
    v("bUseOnce", &AIGetPointRandom::bUseOnce);
  }
  void Activated() override;
};
