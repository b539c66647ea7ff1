/*
 * Works out how fast a vehicle may go and changes its current speed step by step. DoAccelerate
 * first finds the limit, from the maximum, the bonus for a chase and the gear, then moves the
 * speed towards it and stores it in the vehicle's properties. Gears count only if the setting is
 * on and the control type isn't 1.
 */
#include "battle/movement/AccelerateParam.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/lockstep/MoveSettings.h"
#include "core/util/Geometry.h"

namespace {

// Share of the maximum speed that each gear adds, in thousandths.
constexpr int kGearShare = 200;

bool ByGears(const ActorProperty& ap) {
  return MoveSettings::Ins().s_bUseMutiplyGear && ap.GetActorPropertyI(ActPropDef::ControlType) != 1;
}

}  // namespace

int AccelerateParam::GetMaxSpeed(const ActorProperty& ap, int gear) const {
  const int most = ap.GetActorPropertyI(MaxSpeed);
  // With a maximum of 10000, gear 3 gives 3 * 10000 * 200 / 1000 = 6000 and gear 5 the whole
  // 10000.
  return gear >= 0 && ByGears(ap) ? gear * most * kGearShare / 1000 : most;
}

bool IsChasingStraight(FrameLogicOwner& owner, ControlEvent realOrder) {
  if (!owner.IsLogicOwnerTracingTarget()) return false;
  if (realOrder != ControlEvent::ForwardBegin && realOrder != ControlEvent::BackwardBegin) return false;
  const ActorProperty* ap = owner.GetActorProperty();
  const int id = ap ? ap->GetActorPropertyI(ActPropDef::TracingTarget) : -1;
  FrameLogicOwner* target = LockStepManager::GetLogicOwner(id);
  if (!target) return false;
  const engine::Vec3 way = GameUtil::Get2DDir(target->GetFrameLogicOwnerParamV(FrameParam::Location) -
                                              owner.GetFrameLogicOwnerParamV(FrameParam::Location));
  engine::Vec3 facing = GameUtil::GetAngleVector(owner.GetFrameLogicOwnerParamF(FrameParam::Rot));
  if (realOrder == ControlEvent::BackwardBegin) facing = -facing;
  // Above 0.5 means that the target lies less than 60 degrees off the direction of travel, height
  // ignored. An owner that traces itself also passes, as there is no direction to compare.
  return id == owner.GetLogicOwnerGUID() || Dot(way, facing) > 0.5f;
}

void AccelerateParam::DoAccelerate(FrameLogicOwner& owner, ControlEvent realOrder, int deltaTime, bool bAcc,
                                   int gear) const {
  ActorProperty* ap = owner.GetActorProperty();
  if (!ap) return;
  const std::int64_t current = GetCurSpeed(*ap);
  std::int64_t limit = ap->GetActorPropertyI(MaxSpeed);
  if (IsChasingStraight(owner, realOrder)) {
    const ActPropDef most =
        realOrder == ControlEvent::BackwardBegin ? ActPropDef::MaxMoveBackSpeed : ActPropDef::MaxMoveSpeed;
    const float bonus = float(ap->GetActorPropertyI(ActPropDef::SpeedAdv)) + 10000;
    // SpeedAdv counts in ten-thousandths on top of the whole: 2000 turns a limit of 10000 into
    // 12000.
    limit = TruncToInt(float(ap->GetActorPropertyI(most)) * bonus / 10000);
  }
  if (gear >= 1 && ByGears(*ap)) limit = limit * gear * kGearShare / 1000;

  const auto change = [&](ActPropDef rate) {
    return std::int64_t(double(deltaTime) * (double(ap->GetActorPropertyI(rate)) / 1000));
  };
  const std::int64_t slower = current - change(Desc);
  std::int64_t next = bAcc ? current + change(Accelerate) : slower;
  // A speed above the limit falls at the braking rate and stops at the limit. With limit 5000 and
  // a braking step of 1000, 8000 becomes 7000, but 5200 becomes 5000.
  if (next >= limit) next = std::max(limit, slower);
  ap->SetActorProperty(CurSpeed, float(std::max<std::int64_t>(next, 0)));
}
