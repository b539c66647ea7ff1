/*
 * Decides which of two touching vehicles pushes the other, and carries the push out. ArbitratePush
 * takes a verdict based on place and direction from the owner and lets it stand only as far as
 * mass and speed, judged by CanPushOtherByProperty, agree. PushOtherOwner then shortens the
 * pusher's step, caps its speeds, fills in the report and, where the pusher is driven here, adds a
 * push action for the other vehicle. The geometry works with centre lines and boxes on the ground,
 * and mass and speed are compared as integers in thousandths.
 */
#include "battle/movement/PushRules.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/lockstep/MoveSettings.h"
#include "battle/movement/AccelerateParam.h"
#include "battle/movement/BePushedLogic.h"
#include "battle/movement/BoxCollision.h"
#include "battle/movement/MoveAndRotLogic.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/util/Geometry.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "tables/rows_vehicle.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

using engine::Vec3;
using GameUtil::Flat;
using GameUtil::IsLineSegmentCrossed;
using enum ActPropDef;
using enum Push_Type;

namespace {

constexpr int c_iPowerGate = 900;  // thousandths of the top speed; faster vehicles ram instead of pushing
constexpr int kAfterRelive = 20;   // game frames after a respawn in which a vehicle can't be pushed

int Now() { return LockStepManager::Instance().GameTurn(); }
Vec3 PlaceOf(FrameLogicOwner& owner) { return owner.GetFrameLogicOwnerParamV(FrameParam::Location); }
Vec3 SizeOf(FrameLogicOwner& owner) { return owner.GetFrameLogicOwnerParamV(FrameParam::CollisionSize); }
Vec3 FacingOf(FrameLogicOwner& owner) {
  return GameUtil::GetAngleVector(owner.GetFrameLogicOwnerParamF(FrameParam::Rot));
}
Vec3 RightOf(FrameLogicOwner& owner) { return owner.GetFrameLogicOwnerParamQ(FrameParam::Rot) * engine::kRight; }

bool IsEscorted(const FrameLogicOwner& owner) {
  const auto* vehicle = dynamic_cast<const VehicleBase*>(&owner);
  return vehicle && vehicle->IsEscorted();
}
// A building, such as a base. The server refuses its movements.
bool IsFixed(const FrameLogicOwner& owner) {
  const auto* vehicle = dynamic_cast<const VehicleBase*>(&owner);
  const StdVehicle* row = vehicle ? vehicle->Data().StdVehicle() : nullptr;
  return row && row->move_speed < 0.1f;
}

int SpeedShare(const ActorProperty& p) {  // thousandths of the top speed
  // For example, 8500 of 10000 gives 850, which is below c_iPowerGate.
  return TruncToInt(float(p.GetActorPropertyI(CurMoveSpeed)) / float(p.GetActorPropertyI(MaxMoveSpeed)) * 1000);
}

}  // namespace

Vec3 DrivingDirection(FrameLogicOwner& owner) {
  return owner.IsLogicOwnerBacking() ? -FacingOf(owner) : FacingOf(owner);
}

// ---- who pushes, by position and direction

namespace {

// The point of the front edge (in driving direction) that is nearest to the target.
Vec3 GetClosestPointToTarget(FrameLogicOwner& self, FrameLogicOwner& target) {
  const Vec3 size = SizeOf(self), front = PlaceOf(self) + DrivingDirection(self) * (size.z / 2),
             side = RightOf(self) * (size.x / 2);
  Vec3 closest;
  // Larger than the distances expected here; if no point is nearer, the result stays the zero
  // vector.
  float distance = 999;
  for (const Vec3 point : {front, front + side, front - side})
    if (const float d = Distance(point, PlaceOf(target)); d < distance) {
      closest = point;
      distance = d;
    }
  return closest;
}

bool JudgePushByPosAndDir(FrameLogicOwner& self, FrameLogicOwner& target) {
  const ActorProperty* properties = self.GetActorProperty();
  // A standing vehicle doesn't push, whatever its position.
  if (properties && properties->GetActorPropertyI(CurMoveSpeed) < 1) return false;
  const Vec3 point = Flat(GetClosestPointToTarget(self, target)), center = Flat(PlaceOf(target)), size = SizeOf(target);
  const Vec3 length = DrivingDirection(target) * (size.z / 2), width = RightOf(target) * (size.x / 2);
  // The corners go round the box in order, so that neighbours in the array, and the last with the
  // first, form its four sides.
  const std::array corners{center + length + width, center + length - width, center - length - width,
                           center - length + width};
  if (GameUtil::IsPointInsideRectangle(corners[0], corners[1], corners[2], corners[3], engine::kUp, point)) return true;
  // If the front point isn't inside the target yet, the vehicle still counts as pushing when the
  // next 5 m in its driving direction meet one of the sides.
  const Vec3 ahead = point + DrivingDirection(self) * 5;
  for (std::size_t i = 0; i < 4; ++i)
    if (IsLineSegmentCrossed(point, ahead, corners[i], corners[(i + 1) % 4])) return true;
  return false;
}

// Where two centre lines cross that extend by `half` to both sides.
std::optional<Vec3> CrossedLines(Vec3 a, Vec3 dirA, Vec3 b, Vec3 dirB, float half) {
  return IsLineSegmentCrossed(a + dirA * half, a - dirA * half, b + dirB * half, b - dirB * half);
}

// The approximate gap between the boxes of two vehicles.
Vec3 GetClosestVDistBetweenTwoOwners(FrameLogicOwner& self, FrameLogicOwner& other) {
  const Vec3 from = Flat(PlaceOf(self)), to = Flat(PlaceOf(other)), dirS = FacingOf(self), dirO = FacingOf(other),
             sizeS = SizeOf(self), sizeO = SizeOf(other), way = to - from, towards = Normalize(way);
  // Half of both sizes together plus a tenth as margin. Two vehicles 4 m wide take up 4.4 m, so
  // with centres 10 m apart the gap is 5.6 m.
  const float halfW = (sizeS.x + sizeO.x) * 0.55f, halfL = (sizeS.z + sizeO.z) * 0.55f;
  const auto gap = [&](float taken) { return towards * std::max(0.f, Length(way) - taken); };
  // Above 0.9 the other vehicle lies within about 26 degrees of the length axis, so the lengths
  // count, otherwise the widths.
  const Vec3 roughly = gap(std::abs(Dot(towards, dirS)) > 0.9f ? halfL : halfW);
  const auto crossing = CrossedLines(from, dirS, to, dirO, 50);
  // Parallel centre lines, or ones that cross more than 50 m away, leave only the rough estimate.
  if (!crossing) return roughly;

  const Vec3 alongS = Normalize(*crossing - from), alongO = Normalize(*crossing - to);
  // The crossing lies behind at least one of the vehicles, seen from the other, so their facing
  // corners can't be found from it.
  if (Dot(alongS, towards) < 0 || Dot(alongO, -towards) < 0) return gap(halfL);
  // Of the two directions at right angles to `dir`, the one that points to the other vehicle.
  const auto side = [](Vec3 dir, Vec3 to) {
    const Vec3 across = Cross(dir, engine::kUp);
    return Dot(across, to) < 0 ? -across : across;
  };
  const Vec3 sideS = side(dirS, towards) * (sizeS.x / 2), sideO = side(dirO, -towards) * (sizeO.x / 2);
  // For each box the corner that lies towards the crossing and towards the other vehicle.
  const Vec3 cornerS = from + alongS * (sizeS.z / 2) + sideS, cornerO = to + alongO * (sizeO.z / 2) + sideO;
  // The corners have already passed each other, so the boxes overlap. The zero vector stands for
  // no gap, and CalcPushByPlace tests for it.
  if (Dot(Normalize(cornerO - cornerS), towards) < 0) return {};
  const auto edge = CrossedLines(cornerS, dirS, cornerO, dirO, 50);
  if (!edge) return roughly;
  // The point where the two facing sides would meet is used if it lies on the side itself, within
  // half a length of its middle; otherwise the corner is nearest.
  const Vec3 endS = Distance(*edge, from + sideS) < sizeS.z / 2 ? *edge : cornerS,
             endO = Distance(*edge, to + sideO) < sizeO.z / 2 ? *edge : cornerO;
  return Dot(Normalize(endO - endS), towards) >= 0 ? endO - endS : Vec3();
}

// Whether scenery behind the target blocks a push in this direction.
bool IsHeldByScenery(FrameLogicOwner& target, const engine::Collider& scenery, Vec3 towards) {
  const auto box = RefCast<engine::BoxCollider>(target.GetFrameLogicOwnerParamO(FrameParam::BoxCollider));
  if (!box) return false;
  const Vec3 size = box->Size(), center = box->Center(), at = GetSelfCollideBoxPos(target, PlaceOf(target));
  // The target's own collider is borrowed for the test. Its centre is set to zero because `at` is
  // already the place of the box, and it is enlarged so that scenery close behind is found before
  // the target touches it. Both values must be restored before any return, or the vehicle would
  // keep the larger box.
  box->SetCenter({});
  box->SetSize(size * 1.4f);
  const int rot = TruncToInt(target.GetFrameLogicOwnerParamF(FrameParam::Rot) * 1000);
  const auto push = engine::Penetration(*box, {at, GetDestRotation(target, rot)}, scenery, ::PlaceOf(scenery));
  box->SetCenter(center);
  box->SetSize(size);
  // The scenery blocks if it would press the box back against the push, or if the separation is
  // almost vertical. Scenery that is merely beside the target or in front of it doesn't count.
  return push && (Dot(push->direction, towards) < -0.2f || std::abs(push->direction.y) > 0.95f);
}

Push_Type PushTypeOf(bool pushes, bool isPushed) {
  return pushes ? isPushed ? PT_Both : PT_Push : isPushed ? PT_BePushed : PT_None;
}

}  // namespace

Push_Type CalcPushByPlace(VehicleBase& self, FrameLogicOwner& target, bool bOnlyVehicle) {
  if (Now() - target.GetFrameLogicOwnerParamI(FrameParam::LastReliveGameTurn) < kAfterRelive || !self.GetBodyCollider())
    return PT_None;
  // This test comes first, so if both are escorted, self is the one that is pushed.
  if (IsEscorted(target)) return PT_BePushed;
  if (IsEscorted(self)) return PT_Push;
  const Vec3 facing = FacingOf(self), towards = GameUtil::Get2DDir(PlaceOf(target) - PlaceOf(self));
  // Below 0.15 the target is more than about 81 degrees off the facing, so a vehicle that moves or
  // turns isn't the one pushing.
  if ((self.IsLogicOwnerMoving() || self.IsLogicOwnerRotating()) && Dot(towards, facing) < 0.15f) return PT_BePushed;

  using enum CalcOverLapCollidersType;
  // Collects what is near the target, not what is near self, because the question is whether
  // something keeps the target from giving way.
  const NearColliders near = CatchCollideResult(target, bOnlyVehicle ? OnlyVehicle : All);
  bool touches = false;
  for (std::size_t i = near.count; i-- > 0;) {
    const Ref<VehicleBase> other = VehicleOf(near.items[i]);
    if (other.get() == &self) {
      touches = true;
    } else if (other) {
      const Vec3 gap = GetClosestVDistBetweenTwoOwners(target, *other);
      // Another vehicle blocks the target if it is within 3 m and less than about 70 degrees off
      // the push direction. The zero gap is tested first because it has no direction to compare.
      if (Length(gap) <= 3 && (gap == Vec3() || Dot(Normalize(gap), facing) > 0.35f)) return PT_None;  // wedged
    } else if (IsHeldByScenery(target, *near.items[i], towards)) {
      return PT_None;
    }
  }
  // Without contact, or if the centre lines don't cross within 10 m of both centres, self simply
  // pushes. Otherwise both vehicles are judged from their own side, and the result can be that
  // both push or neither does.
  if (!touches || !CrossedLines(PlaceOf(self), DrivingDirection(self), PlaceOf(target), DrivingDirection(target), 10))
    return PT_Push;
  return PushTypeOf(JudgePushByPosAndDir(self, target), JudgePushByPosAndDir(target, self));
}

// ---- who pushes, by mass and speed

PushAbility CanPushOtherByProperty(FrameLogicOwner& owner, FrameLogicOwner& other) {
  PushAbility ability;
  const ActorProperty *mine = owner.GetActorProperty(), *its = other.GetActorProperty();
  if (!mine || !its || IsEscorted(other) || IsFixed(other) || mine->GetActorPropertyI(MaxMoveSpeed) < 100)
    return ability;
  // 64 bits, because the products of mass and speed below could exceed an int.
  const std::int64_t mass = mine->GetActorPropertyI(OwnerMass), itsMass = its->GetActorPropertyI(OwnerMass);
  ability.power = int(mass * mine->GetActorPropertyI(CurMoveSpeed) / 1000);
  if (IsEscorted(owner)) {
    ability.can = ability.powerPush = true;
    return ability;
  }
  // The first test also protects the division. The ratio is a whole number, so a mass of 109
  // against 10 still passes and 110 doesn't.
  if (mass < 1 || itsMass / mass > 10) return ability;

  const float sameWay = Dot(DrivingDirection(owner), DrivingDirection(other));
  // If both drive into each other, the other's momentum counts by how far the directions agree,
  // and head-on it is subtracted. If only the owner drives into it, the momentum counts in full
  // when both go nearly the same way and otherwise not at all.
  const bool drivesInto = JudgePushByPosAndDir(owner, other), isHit = JudgePushByPosAndDir(other, owner);
  // share of the other vehicle's momentum that counts
  const float share = !drivesInto ? 0 : isHit ? sameWay : sameWay > 0.9f ? 1 : 0;
  const auto momentum = [](std::int64_t value, float part) { return std::int64_t(double(float(value) * part)); };
  // Uses the top speeds, not the current ones. A mass of 40 against 20 head-on, both with a top
  // speed of 10000 and no PushPower, gives 400000 - 200000, and divided by 60 a common speed of
  // 3333.
  std::int64_t sum =
      momentum(mass * mine->GetActorPropertyI(MaxMoveSpeed) + mine->GetActorPropertyI(PushPower), drivesInto ? 1 : 0);
  if (its->GetActorPropertyI(CurMoveSpeed) > 0) sum += momentum(itsMass * its->GetActorPropertyI(MaxMoveSpeed), share);
  // The other vehicle is the stronger one, so it can't be pushed.
  if (sum < 0) return ability;
  const std::int64_t together = sum / std::max<std::int64_t>(1, mass + itsMass);  // their common speed
  const MoveSettings& settings = MoveSettings::Ins();
  if (together < settings.s_iCanPushMinSpeed) return ability;
  ability.can = true;
  // A share of the owner's top speed: 3333 of 10000 is 0.33, unless the setting allows less.
  ability.speedLimit = std::min(float(together) / float(mine->GetActorPropertyI(MaxMoveSpeed)),
                                float(settings.s_iMaxPushSpeedPercent) / 1000);
  ability.powerPush = SpeedShare(*mine) > c_iPowerGate;
  return ability;
}

Push_Type ArbitratePush(FrameLogicOwner& owner, VehicleBase& other) {
  if (!MoveSettings::Ins().s_bUsePush || other.IsHelicopter()) return PT_None;
  // Mass and speed are judged in both directions, since the geometric verdict may name either
  // vehicle as the pusher.
  const bool isPushed = CanPushOtherByProperty(other, owner).can, pushes = CanPushOtherByProperty(owner, other).can;
  switch (owner.CalcPushResult(other, false)) {
    case PT_Both: return PushTypeOf(pushes, isPushed);
    case PT_BePushed: return isPushed ? PT_BePushed : PT_None;
    case PT_Push: break;
    default: return PT_None;
  }
  // From here on the place says that the owner pushes. If it is too weak for that but fast enough
  // to ram, the hit is reported to the server and nothing is pushed.
  if (pushes) return PT_Push;
  const ActorProperty* p = owner.GetActorProperty();
  // Only where the vehicle is driven is the crash sent, which keeps other clients from reporting
  // the same hit.
  if (p && owner.IsDrivenHere() && SpeedShare(*p) > c_iPowerGate) {
    const std::int64_t power = std::int64_t(p->GetActorPropertyI(OwnerMass)) * p->GetActorPropertyI(CurMoveSpeed) +
                               p->GetActorPropertyI(PushPower);
    NetSubsystem::Send(PROTO_ARENA_LOGIC::TSM_CRASH_DMG{.power = int(power / 1000),
                                                        .selfID = owner.GetLogicOwnerGUID(),
                                                        .otherID = other.GetVehicleID(),
                                                        .gameTurn = Now()});
  }
  return PT_None;
}

// ---- pushing

void LimitCollisionSpeed(FrameLogicOwner& owner, const MoveAndRotLogic& moving, ColSendInfo& report, float limit) {
  ActorProperty* properties = owner.GetActorProperty();
  if (!properties || !owner.IsDrivenHere()) return;
  // Lowers the current speed to a share of the motion's top speed and returns the value for the
  // report, so that the property and the report agree. With a limit of 0.25 and a top speed of
  // 8000, anything above 2000 becomes 2000; slower motion stays as it is.
  const auto cap = [&](const AccelerateParam& motion, int gear) {
    const float speed =
        std::min(float(motion.GetCurSpeed(*properties)), float(motion.GetMaxSpeed(*properties, gear)) * limit);
    properties->SetActorProperty(motion.CurSpeed, speed);
    return TruncToInt(speed);
  };
  report.moveSpeed = cap(MoveAndRotConfig::MoveConfig, moving.GetNextMoveGear());
  report.rotSpeed = cap(MoveAndRotConfig::RotConfig, -1);
  report.shiftSpeed = cap(MoveAndRotConfig::ShiftConfig, -1);
}

bool PushOtherOwner(FrameLogicOwner& owner, FrameLogicOwner& other, const MoveAndRotLogic& moving, MoveStep& step,
                    ColSendInfo& report) {
  const PushAbility ability = CanPushOtherByProperty(owner, other);
  // The whole way is taken before `step.to` changes, so repeated calls of `shorten` don't
  // multiply: 0.4 followed by 0.3 leaves 30 percent and not 12.
  const Vec3 way = Flat(step.Way());
  const auto shorten = [&](float share) { step.to = step.from + way * share; };
  if (ability.can) {
    shorten(ability.speedLimit);
    LimitCollisionSpeed(owner, moving, report, ability.speedLimit);
  } else if (Dot(FacingOf(owner), Normalize(way)) > 0) {
    // The other vehicle doesn't give way, so a step forwards is cancelled and half of the top
    // speed remains.
    step.to = step.from;
    LimitCollisionSpeed(owner, moving, report, 0.5f);
  }

  const FrameLogicManager& logics = FrameLogicManager::Instance();
  const bool itsOwnWay = logics.GetOwnerFrameLogicByType<MoveAndRotLogic>(other),
             isPushed = logics.GetOwnerFrameLogicByType<BePushedLogic>(other);
  // A ram is sent in any case. A slow push is started only if the other vehicle neither moves by
  // itself nor is already being pushed.
  if (ability.can && owner.IsDrivenHere() && (ability.powerPush || (!itsOwnWay && !isPushed))) {
    int power = 0, angle = -1, rotPart = 0;
    if (ability.powerPush) {
      const Vec3 towards = GameUtil::Get2DDir(PlaceOf(other) - step.from);
      angle = TruncToInt(GameUtil::GetVectorAngle(towards));
      // Only the part of the momentum along the line between the vehicles counts: at 60 degrees
      // off the facing, half of it.
      power = TruncToInt(Dot(towards, FacingOf(owner)) * float(ability.power));
      rotPart = std::clamp(GetPushRotPart(other, owner), -600, 600);
      shorten(0.3f);
      // Speeds are only ever lowered by this, so after the earlier call the stricter of the two
      // limits holds.
      LimitCollisionSpeed(owner, moving, report, 0.25f);
      if (owner.IsLogicOwnerLocal()) owner.FrameLogicEventCall(FrameEvent::CollisionShakeCamera, {}, 0.03f);
    }
    // One hit pushes it only once.
    if (power < 1 || other.IsPushImpluseInfoValid(owner.GetLogicOwnerGUID(), Now()))
      LockStepManager::Instance().AddAction(
          SyncPushAction(other.GetLogicOwnerGUID(), power, owner.GetLogicOwnerGUID(), angle, rotPart));
  }
  // Has to come after the last change to the step, because the report carries the place that was
  // really reached.
  report.pos = step.to;
  report.rot = step.toRot;
  return ability.can;
}

int GetPushRotPart(FrameLogicOwner& owner, FrameLogicOwner& hitter) {
  constexpr float kFar = 1000;
  const float hitterAngle = hitter.GetFrameLogicOwnerParamF(FrameParam::Rot);
  const float angle = GameUtil::Angle0To360(owner.GetFrameLogicOwnerParamF(FrameParam::Rot));
  const Vec3 hitterPlace = PlaceOf(hitter), place = PlaceOf(owner), direction = DrivingDirection(hitter),
             axis = GameUtil::GetAngleVector(angle);
  // Where a point that moves in the hitter's driving direction meets the owner's length axis,
  // which is extended far beyond the vehicle.
  const auto onAxis = [&](Vec3 point) {
    return IsLineSegmentCrossed(point, point + direction * kFar, place + axis * kFar, place - axis * kFar);
  };
  const auto middle = onAxis(hitterPlace);
  // The hitter moves along the axis or away from it, so the push has no side to turn the owner to.
  if (!middle) return 0;
  // The contact is the hitter's corner that reaches the owner first.
  Vec3 contact = *middle;
  // The hitter's centre is the measure to beat. A corner becomes the contact only if its way to
  // the axis is shorter than that and than those of the corners before it.
  float distance = GameUtil::DistanceWithoutY(*middle, hitterPlace);
  for (const Vec3 corner : CatchColCheckPoints(hitter, GetSelfCollideBoxPos(hitter, hitterPlace), direction,
                                               TruncToInt(hitterAngle * 1000)))
    if (const auto point = onAxis(corner); point && GameUtil::DistanceWithoutY(*point, corner) < distance) {
      contact = corner;
      distance = GameUtil::DistanceWithoutY(*point, corner);
    }
  const Vec3 arm = contact - place;
  float push = hitterAngle;
  // A hit on the rear half turns the vehicle the other way, so the push angle is reversed and kept
  // below 360: 200 becomes 20.
  if (Dot(axis, Normalize(arm)) < 0) push = push + 180 >= 360 ? push - 180 : push + 180;
  int sign = push > angle ? 1 : -1;
  // The shorter way round crosses 0 degrees. For a push at 350 and an axis at 10 the difference is
  // 340, so the sign changes to -1.
  if (std::abs(push - angle) > 180) sign = -sign;
  // A push along the owner's axis doesn't turn it.
  const float length = SizeOf(owner).z, across = std::abs(trig::SinDegrees(hitterAngle - angle));
  // The turn grows with the distance of the contact from the centre, capped at one vehicle length,
  // and with the angle to the axis. A hit at 90 degrees, 2 m ahead of the centre of a 6 m long
  // vehicle that faces 0, gives 333; the same hit behind the centre gives -333.
  return length > 0 ? TruncToInt(float(sign) * std::min(Length(arm), length) / length * across * 1000) : 0;
}
