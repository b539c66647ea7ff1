#pragma once

#include "battle/lockstep/FrameLogicOwner.h"
#include "battle/lockstep/PenBoxInfo.h"
#include "battle/movement/MoveStep.h"

#include <array>
#include <span>
#include <vector>

class MoveAndRotLogic;
class VehicleBase;

// Obstacles of a vehicle, found with its box. Positions are always those of the battle's logic, never those of the
// drawn models.

// A few colliders near a vehicle, in the order in which they count.
struct NearColliders {
  FrameColliders items;
  std::size_t count = 0;
  bool Full() const { return count == items.size(); }
  void Add(const Ref<engine::Collider>& collider) { items[count++] = collider; }
  std::span<const Ref<engine::Collider>> All() const { return {items.data(), count}; }
};

enum class CalcOverLapCollidersType { All, OnlyVehicle, OnlyStatic };

// Fills the owner's list of this game frame: scenery first, then other vehicles by id.
void GatherColliders(FrameLogicOwner& owner);
NearColliders CatchCollideResult(FrameLogicOwner& owner, CalcOverLapCollidersType type);
bool CanOwnerCollideToOther(const VehicleBase& self, const VehicleBase& other);
Ref<VehicleBase> VehicleOf(const Ref<engine::Collider>& collider);
engine::Pose PlaceOf(const engine::Collider& collider);

// The owner's box.
engine::Quat GetDestRotation(FrameLogicOwner& owner, int rot);                  // on this ground, with this heading
engine::Vec3 GetSelfCollideBoxPos(FrameLogicOwner& owner, engine::Vec3 place);  // its centre
// Its corners on the ground, in order around it, the first two towards `way`.
using BoxCorners = std::array<engine::Vec3, 4>;
BoxCorners CatchColCheckPoints(FrameLogicOwner& owner, engine::Vec3 center, engine::Vec3 way, int rot);

// Moves the box along `way`, enlarged by `scale`, until it touches something. `way` becomes the part until there.
std::vector<PenBoxInfo> FindClosetHitByBox(FrameLogicOwner& owner, const MoveAndRotLogic* moving, float scale,
                                           engine::Vec3& way, int rot, const NearColliders& colliders);

// A vehicle that is already inside an obstacle may leave it: removes obstacles that the step doesn't enter deeper. True
// if there was one.
bool IgnoreObstaclesBeingLeft(FrameLogicOwner& owner, const MoveStep& step, NearColliders& colliders);

// Contacts count in their own game frame and in the next one.
bool IsRecent(const PenBoxInfo& contact);
const PenBoxInfo* GetMostPenInfo(std::span<const PenBoxInfo> contacts);  // the deepest; null when there is none

enum class MutilHitResult { None, Blocked, NoSlerp };
// Whether two contacts together leave no way out. `turn`: of this game frame, thousandths of a degree.
MutilHitResult IsBlockedByPenBox(std::span<const PenBoxInfo> contacts, engine::Vec3 center, engine::Vec3 direction,
                                 int turn);
