#pragma once

#include "core/state/ArenaMatch.h"
#include "engine/node.h"

#include <map>
#include <memory>
#include <span>
#include <unordered_map>
#include <vector>

class VehicleBase;

// The running battle as its vehicles and weapons know it: its rules, its vehicles and its clock. GameArenaManager, the
// only class of its kind, fills it and runs the battle.
//
//   if (Ref<VehicleBase> hit = Battlefield::GetVehicleByCollisionGameObject(collider->Node())) …
class Battlefield : public Tracked {
public:
  static Battlefield* Now();  // null before the first battle

  // ---- kind of the battle
  static bool IsMultiFlagMode();
  static bool IsDriveMode();
  static bool IsPveEscortMode();
  static bool IsPveDefendAthena();
  static bool IsPveBattleMode() { return IsPveEscortMode() || IsPveDefendAthena(); }
  static bool IsPveRaceMode();
  static bool IsMeleeBattleMode();
  static bool IsPataBattleMode();
  static bool IsPVPDefendAthenaMode();
  static bool IsRunMapMode();

  // ---- vehicles
  Ref<VehicleBase> GetVehicle(int RaziID) const;
  Ref<VehicleBase> GetLocalVehicle() const { return mLocalVehicle; }
  // Ordered by id, so that all clients process them in the same order.
  const std::map<int, std::shared_ptr<VehicleBase>>& GetAllVehicles() const { return mVehiclesMapping; }
  // In the order in which they joined, which can differ between clients.
  std::span<VehicleBase* const> GetVehicles() const { return mVehicles; }
  static Ref<VehicleBase> GetVehicleByCollisionGameObject(const Ref<engine::Node>& CollisionObj);

  // ---- clock, in seconds
  int GetGameTimeFromStart() const;
  bool IsGameStart() const { return bGameStart; }
  bool IsGameReady() const;  // the countdown is over and the vehicles may drive

protected:
  Battlefield();
  ~Battlefield() override;
  void Leave();  // it is no longer `Now()`

  std::map<int, std::shared_ptr<VehicleBase>> mVehiclesMapping;  // by id
  std::vector<VehicleBase*> mVehicles;                           // the same vehicles as in the map above
  std::unordered_map<const engine::Node*, Ref<VehicleBase>> mCollisionRaziMapping;  // never iterated
  Ref<VehicleBase> mLocalVehicle;
  float mTimeToStartGame = 0, mGameTime = 0;
  bool bGameStart = false;
};
