/*
 * Keeps the latest battle reachable for code that has no pointer to it, and answers which mode is
 * played, which vehicle an id or a collider belongs to, and how far the clock is. The constructor
 * makes its object the latest battle, and `Leave` withdraws it. Lookups by id read the vehicle map
 * directly, while lookups by collider go through a cache that is filled from that map on demand.
 */
#include "battle/vehicle/Battlefield.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/stage/StageSubsystem.h"
#include "engine/math/trig.h"

namespace {

// The latest battle. It stays available after its end, until it is deleted or replaced.
struct LatestBattle : RunDatas<LatestBattle> {
  Battlefield* battle = nullptr;
};

bool Mode(EBattleMode mode) { return ArenaMatch::Ins().BattleMode == mode; }

}  // namespace

Battlefield::Battlefield() {
  LatestBattle::Ins().battle = this;
  // Asks `Now()` at each call instead of capturing `this`, so the callback follows whichever
  // battle is the latest. Without a battle, or for an unknown id, both pointers are null.
  LockStepSettings::Ins().owner = [](int guid) {
    const Battlefield* battle = Now();
    VehicleBase* vehicle = battle ? battle->GetVehicle(guid).get() : nullptr;
    return LockStepSettings::Owner{vehicle, vehicle};
  };
}
Battlefield::~Battlefield() = default;
void Battlefield::Leave() {
  // If a newer battle has already taken the place, it must stay registered.
  if (LatestBattle& latest = LatestBattle::Ins(); latest.battle == this) latest.battle = nullptr;
}
Battlefield* Battlefield::Now() { return LatestBattle::Ins().battle; }

bool Battlefield::IsMultiFlagMode() { return Mode(EBattleMode::EBattleModeMultiFlag); }
bool Battlefield::IsDriveMode() { return Mode(EBattleMode::EBattleModeTestDrive); }
bool Battlefield::IsPveEscortMode() { return Mode(EBattleMode::EBattleModePVEEscort); }
bool Battlefield::IsPveDefendAthena() { return Mode(EBattleMode::EBattleModePVEDefendAthena); }
bool Battlefield::IsPveRaceMode() { return Mode(EBattleMode::EBattleModeRacingRazi); }
bool Battlefield::IsMeleeBattleMode() { return Mode(EBattleMode::EBattleModeNormalScuffle); }
bool Battlefield::IsPataBattleMode() { return Mode(EBattleMode::EBattleModeClimbingTower); }
bool Battlefield::IsPVPDefendAthenaMode() { return Mode(EBattleMode::EBattleModePVPDefendAthena); }
bool Battlefield::IsRunMapMode() { return StageSubsystem::CurStateType() == StageType_RunMap; }

Ref<VehicleBase> Battlefield::GetVehicle(int RaziID) const {
  const auto found = mVehiclesMapping.find(RaziID);
  return found == mVehiclesMapping.end() ? nullptr : found->second.get();
}

// Vehicles get their colliders when their models are loaded, so the mapping is updated if a collider is unknown.
Ref<VehicleBase> Battlefield::GetVehicleByCollisionGameObject(const Ref<engine::Node>& CollisionObj) {
  Battlefield* battle = CollisionObj ? Now() : nullptr;
  if (!battle) return {};
  auto& known = battle->mCollisionRaziMapping;
  // An entry of a removed vehicle is ignored: another object may have its address now.
  if (const auto found = known.find(CollisionObj.get()); found != known.end() && found->second) return found->second;
  // One unknown collider registers those of all vehicles. Overwriting matters: a new object can
  // have the address of an old key, whose entry would otherwise stay.
  for (const auto& [id, vehicle] : battle->mVehiclesMapping)
    for (const Ref<engine::Node>& object : vehicle->GetCollisionGameObject())
      if (object) known.insert_or_assign(object.get(), vehicle.get());
  const auto found = known.find(CollisionObj.get());
  return found == known.end() ? nullptr : found->second;
}

// Grows as `mGameTime` falls: 999987.4 is cut to 999987 and gives 13.
int Battlefield::GetGameTimeFromStart() const { return 1000000 - TruncToInt(mGameTime); }
// Exactly 0, the initial value, doesn't count as ready yet.
bool Battlefield::IsGameReady() const { return mTimeToStartGame < 0 && LockStepManager::Instance().IsReady(); }
