// MoveAndRotLogic: collisions.
#include "battle/lockstep/LockStepManager.h"
#include "battle/movement/AccelerateParam.h"
#include "battle/movement/BoxCollision.h"
#include "battle/movement/MoveAndRotLogic.h"
#include "battle/movement/PushRules.h"
#include "battle/vehicle/VehicleBase.h"

#include <algorithm>
#include <cmath>

using namespace MoveAndRotConfig;
using engine::Vec3;

namespace {

// The number by which a report identifies the touched object.
int ColliderCode(const Ref<VehicleBase>& vehicle, bool blocked) {
  // Vehicle 7 gives 7 when it blocks and -7 - 251 = -258 when it is merely touched, so the sign
  // tells the two apart.
  if (!vehicle) return blocked ? SyncCollisionAction::BLOCK_SCENE : SyncCollisionAction::FRICTION_SCESNE;
  return blocked ? vehicle->GetVehicleID() : -vehicle->GetVehicleID() - 251;
}

// The vehicle's own contacts, and those that pushing vehicles have recorded for it.
std::vector<PenBoxInfo> WithMarks(std::vector<PenBoxInfo> contacts, const std::vector<PenBoxInfo>& marks) {
  // A collider that the vehicle touches itself isn't added again from a mark, and its own contact
  // data are kept.
  for (const PenBoxInfo& mark : marks)
    if (std::ranges::find(contacts, mark.Col, &PenBoxInfo::Col) == contacts.end()) contacts.push_back(mark);
  return contacts;
}

}  // namespace

// The contacts of one step.
struct MoveAndRotLogic::Touch {
  Vec3 way;  // up to the first contact
  std::vector<PenBoxInfo> contacts;
  MutilHitResult blocked;
};

// Between two obstacles the vehicle stops. A single obstacle moves it aside, or is pushed if it is a vehicle. `again`:
// the game frame is replayed. Then only scenery counts, since other vehicles have moved on; collisions with them are
// reported by the client that computes this vehicle.
std::optional<ColSendInfo> MoveAndRotLogic::CheckCollision(Vec3 driven, bool again) {
  FrameLogicOwner& owner = *Owner();
  const bool moves = Length(step_.Way()) > 1e-5f;
  // A vehicle that neither moves nor turns isn't checked, even if marks were recorded for it.
  if (!moves && step_.toRot == step_.fromRot) return {};
  const std::vector<PenBoxInfo> marks =
      again ? std::vector<PenBoxInfo>() : LockStepManager::GetLogicOwnerBePushedInfo(owner.GetLogicOwnerGUID());
  using enum CalcOverLapCollidersType;
  const NearColliders near = CatchCollideResult(owner, again ? OnlyStatic : All);
  if (near.count == 0 && marks.empty()) return {};

  Touch touch = FindContacts(near, marks);
  // An obstacle that stops the slide down a slope doesn't stop the vehicle from driving away.
  if (touch.blocked == MutilHitResult::Blocked && Distance(driven, step_.to) > 1e-5f) {
    step_.to = driven;
    touch = FindContacts(near, marks);
  }
  if (touch.contacts.empty()) return {};
  // Passing `moves` on means that a vehicle stopped while merely turning reports the touching
  // code, not the blocking one.
  if (touch.blocked == MutilHitResult::Blocked) return StandStill(touch.contacts, moves);
  const PenBoxInfo* deepest = GetMostPenInfo(touch.contacts);
  if (!deepest) return {};
  return PushOrSlide(touch, *deepest);
}

MoveAndRotLogic::Touch MoveAndRotLogic::FindContacts(NearColliders obstacles,
                                                     const std::vector<PenBoxInfo>& marks) const {
  constexpr float kWider = 1.05f;  // scale of the vehicle's box
  FrameLogicOwner& owner = *Owner();
  Vec3 way = step_.Way();
  std::vector<PenBoxInfo> hits = FindClosetHitByBox(owner, this, kWider, way, step_.toRot, obstacles);
  if (!hits.empty() && IgnoreObstaclesBeingLeft(owner, step_, obstacles)) {
    // The first search cut `way` down to the first contact, so the second has to start from the
    // whole step again.
    way = step_.Way();
    hits = FindClosetHitByBox(owner, this, kWider, way, step_.toRot, obstacles);
  }
  // Marks join before the block test, so that a vehicle pushed from one side towards an obstacle
  // on the other can count as stuck between them.
  std::vector<PenBoxInfo> contacts = WithMarks(std::move(hits), marks);
  const MutilHitResult blocked =
      IsBlockedByPenBox(contacts, step_.from, Normalize(step_.Way()), step_.toRot - step_.fromRot);
  return {way, std::move(contacts), blocked};
}

// Takes back the whole step, turning included, and sets the speeds to 0. `contacts` must not be
// empty, as its first entry names the obstacle in the report.
ColSendInfo MoveAndRotLogic::StandStill(const std::vector<PenBoxInfo>& contacts, bool moved) {
  step_.to = step_.from;
  step_.toRot = step_.fromRot;
  ForceStopMove(step_.from, contacts.front().Col);
  ColSendInfo report{.pos = step_.to, .rot = step_.toRot};
  report.colliderID = ColliderCode(VehicleOf(contacts.front().Col), moved);
  if (const PenBoxInfo* deepest = GetMostPenInfo(contacts)) report.hitNormal = deepest->Normal;
  return report;
}

ColSendInfo MoveAndRotLogic::PushOrSlide(const Touch& touch, const PenBoxInfo& deepest) {
  FrameLogicOwner& owner = *Owner();
  ColSendInfo report = GetCurColSendInfo();
  // Leads out of the obstacle along its normal by the penetration depth, but by 0.1 at least: a
  // depth of 0.03 still counts as 0.1.
  const Vec3 correction =
      deepest.Normal * std::max(deepest.PenDis, 0.1f) + (deepest.Normal.y >= 0 ? deepest.RealVdist : Vec3());
  const Ref<VehicleBase> other = VehicleOf(deepest.Col);
  const Push_Type push = other ? ArbitratePush(owner, *other) : Push_Type::PT_None;
  const bool pushes = push == Push_Type::PT_Push || push == Push_Type::PT_Both;
  // `pushes` can be true only if there is another vehicle, so *other is valid here. If
  // PushOtherOwner returns false, this vehicle is moved aside as it would be by scenery.
  if (pushes && PushOtherOwner(owner, *other, *this, step_, report)) {
    const Vec3 left = step_.Way();
    // The mark describes the contact from the other vehicle's side, with this vehicle's body as
    // the collider. CheckCollision fetches such marks for the vehicle under whose ID they were
    // added.
    PenBoxInfo mark = deepest;
    mark.Col = RefCast<VehicleBase>(Ref<Tracked>(dynamic_cast<VehicleBase*>(&owner)))->GetBodyCollider();
    // If the normal points markedly up or down, the direction of the remaining step takes its
    // place; otherwise the normal is reversed for the other side.
    mark.Normal = std::abs(deepest.Normal.y) > 0.4f ? Normalize(left) : -deepest.Normal;
    mark.PenDis = std::max(Length(left), Length(correction));
    mark.GameTurn = LockStepManager::Instance().GameTurn();
    LockStepManager::AddLogicOwnerBePushedInfo(other->GetVehicleID(), mark);
  } else {
    // Without the correction, the vehicle just stays where the first contact ended its way.
    const bool slides = push == Push_Type::PT_BePushed || touch.blocked != MutilHitResult::NoSlerp;
    step_.to = step_.from + touch.way + (slides ? correction : Vec3());
    // The report was filled before the step changed, so place and heading have to be renewed.
    report.pos = step_.to;
    report.rot = step_.toRot;
    LimitCollisionSpeed(owner, *this, report, 0.5f);
  }
  report.colliderID = ColliderCode(other, false);
  report.hitNormal = deepest.Normal;
  return report;
}

ColSendInfo MoveAndRotLogic::GetCurColSendInfo() const {
  return {.pos = step_.to,
          .rot = step_.toRot,
          .moveSpeed = Speed(MoveConfig),
          .rotSpeed = Speed(RotConfig),
          .shiftSpeed = Speed(ShiftConfig)};
}

void MoveAndRotLogic::ForceStopMove(Vec3 stopPos, const Ref<engine::Collider>& hit) {
  for (const AccelerateParam* motion : {&MoveConfig, &RotConfig, &ShiftConfig}) SetSpeed(*motion, 0);
  if (hit) Owner()->FrameLogicEventCall(FrameEvent::CollisionStopMove, &hit->Node());
  SetPosition(stopPos);
}

// ---- reports

void MoveAndRotLogic::SendCollisionInfoToServer(ColSendInfo info, bool bForceSend) {
  FrameLogicOwner& owner = *Owner();
  const int now = LockStepManager::Instance().GameTurn();
  // An unforced report is dropped if one was already sent in this game frame. A forced one still
  // passes, so the end of a collision isn't lost.
  if (!owner.IsDrivenHere() || (!bForceSend && now == lastSendColInfoFrameCount_)) return;
  lastSendColInfoFrameCount_ = now;
  GameActor::SampleTerrainBunkerHeight(info.pos, info.pos.y, 0);
  SyncCollisionAction action;
  action.m_iGuid = owner.GetLogicOwnerGUID();
  action.GameTurn = now;
  action.m_vSyncPos = info.pos;
  action.m_iRot = info.rot;
  action.m_fMoveSpeed = float(info.moveSpeed);
  action.m_fRotSpeed = float(info.rotSpeed);
  action.m_fShiftSpeed = float(info.shiftSpeed);
  action.m_bLastCollision = bForceSend;
  action.m_iColliderID = info.colliderID;
  action.m_vHitNormal = info.hitNormal;
  action.m_iCurOrderList = GetOrderList();
  action.m_iCurDirList = GetDirList();
  action.m_iCurStatList = GetStatList();
  // The copy for the owner is made before the move below, after which the contents of `action`
  // can't be relied on.
  owner.SetLastSyncCollisionAction(action);
  LockStepManager::Instance().AddAction(std::move(action));
}

// Reports once that the collision is over.
void MoveAndRotLogic::ForceSendCollisionOver() {
  if (lastSendColInfoFrameCount_ < 0) return;
  SendCollisionInfoToServer(GetCurColSendInfo(), true);
  // Sending stores the current game frame in this field, so the reset has to come after it.
  // Otherwise the next call would report the end again.
  lastSendColInfoFrameCount_ = -1;
}
