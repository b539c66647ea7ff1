// MoveAndRotLogic: slopes, jumps and falls. Heights are thousandths of a unit; the speed of a fall is positive.
#include "battle/lockstep/LockStepManager.h"
#include "battle/lockstep/MoveSettings.h"
#include "battle/movement/AccelerateParam.h"
#include "battle/movement/MoveAndRotAction.h"
#include "battle/movement/MoveAndRotLogic.h"
#include "battle/movement/TerrainSlide.h"
#include "core/util/Geometry.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "scene/GameActor.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

using namespace MoveAndRotConfig;
using engine::Vec3;
using GameUtil::SinInterSlerp;
using enum ControlEvent;

namespace {

constexpr int GRAVITY_ADD_GATE = 8000, GRAVITY_MUL = 3;  // falls faster than this accelerate more

int Millis(float height) { return TruncToInt(height * 1000); }
// BackwardEnd counts too, so a vehicle that still rolls backwards after the order has ended is
// treated the same.
bool Backwards(ControlEvent order) { return order == BackwardBegin || order == BackwardEnd; }
// A rise is a negative fall speed, so this is a lower bound: with gravity 10000, CalcFall and
// FollowHeight give no speed below -13000.
int FastestRise(int gravity) { return TruncToInt(float(gravity) * -1.3f); }
float Share(int tenThousandths) { return float(tenThousandths) / 10000; }

}  // namespace

// Slope physics goes first and CheckJump runs only when it declines, so at most one of them sets
// the height for this step. A vehicle in the air skips the slopes. `wasInAir` is taken beforehand
// because CheckJump can take off or land.
std::optional<ColSendInfo> MoveAndRotLogic::CheckGround(int deltaTime, bool& wasInAir) {
  wasInAir = isInAir_;
  const auto report = isInAir_ ? std::nullopt : CheckTerrainPhysics(deltaTime);
  if (!report) {
    CheckJump(deltaTime);
    return {};
  }
  int speed = 0;
  if (Owner()->GetFrameLogicOwnerParamI(FrameParam::IsRacingOwner) == 1 &&
      CheckClimbingAndCalcVSpeed(deltaTime, speed)) {
    // This speed already contains the climb. The flag makes the next CheckJump ignore the climb
    // once, or CalcFall would count it again.
    checkedClimbingVSpeed_ = speed < 0;
    SetFallSpeed(speed);
  }
  // CheckJump, which otherwise updates the height, did not run, so the height is taken from the
  // step that the slope physics changed.
  curHeight_ = Millis(step_.to.y);
  return report;
}

// ---- slopes

namespace {

// How the slope changes the speed. `steep`: 0 for the gentlest slope that has an effect, 1 for the steepest.
int SpeedUphill(const ActorProperty& p, int speed, int top, float steep, bool active) {
  const float gain = Share(p.GetActorPropertyI(ActPropDef::TerPhyUpHillSpeedUp)),
              loss = Share(p.GetActorPropertyI(ActPropDef::TerPhyUpHillSpeedDown));
  // The steeper the slope, the lower the limit. With a top speed of 10000 and no gain, `steep` 0.5
  // allows 6000 and 1 about 1000, while gentle slopes are held at 9000. It applies even when
  // `active` is false.
  const int limit =
      std::min(TruncToInt((1.1f - steep) * float(top)) + TruncToInt(float(top) * gain), TruncToInt(float(top) * 0.9f));
  if (active) speed = std::max(0, speed + TruncToInt(steep * float(speed) * gain - steep * float(speed) * loss));
  return std::min(limit, speed);
}

// `pull` grows from 1 on the gentlest slope to 2.5 at `steep` 1, and further beyond that, since
// the caller doesn't cap `steep` downhill. The slope adds its own acceleration for this frame, and
// the result may reach 1.8 times the top speed.
int SpeedDownhill(const ActorProperty& p, int speed, int top, float steep, bool active, int deltaTime) {
  const float pull = 1 + 1.5f * steep;
  const float gain = Share(p.GetActorPropertyI(ActPropDef::TerPhyDownHillSpeedUp)),
              loss = Share(p.GetActorPropertyI(ActPropDef::TerPhyDownHillSpeedDown));
  if (active)
    speed = std::max(
        0, speed + TruncToInt(pull * float(deltaTime * p.GetActorPropertyI(ActPropDef::MoveAccelerate) / 1000)) +
               TruncToInt(pull * float(speed) * gain - pull * float(speed) * loss));
  return std::min(speed, TruncToInt(float(top) * 1.8f));
}

}  // namespace

// On a slope, or when it is tilted too far, the vehicle follows the ground. Returns a report of this movement.
std::optional<ColSendInfo> MoveAndRotLogic::CheckTerrainPhysics(int deltaTime) {
  FrameLogicOwner& owner = *Owner();
  ActorProperty* properties = owner.GetActorProperty();
  if (!MoveSettings::Ins().s_bUseTerrainPhysics || !properties || !owner.IsDrivenHere() ||
      owner.GetFrameLogicOwnerParamI(FrameParam::CanUseTerrainPhysics) == 0)
    return {};
  const auto fromHeight = GroundUnder(step_.from, 1), toHeight = GroundUnder(step_.to, 1);
  if (!fromHeight || !toHeight) return {};
  // The slope runs between the two ground points rather than the planned heights, so an error in
  // the height of the step doesn't change it.
  const Vec3 ground{step_.from.x, *fromHeight, step_.from.z};
  const Vec3 slope = Normalize(Vec3{step_.to.x, *toHeight, step_.to.z} - ground);
  const bool tilted = IsNeedPhysicsSlerp(owner);
  const int steepest = properties->GetActorPropertyI(ActPropDef::TerPhyUpGate),
            gentle = properties->GetActorPropertyI(ActPropDef::TerPhyAffectGate);
  // The y of a unit vector is the sine of the slope: 3 up for 4 ahead gives 0.6, so 600 here. Both
  // gates are on this scale.
  const float grade = std::abs(slope.y) * 1000;
  if (!tilted && grade < float(gentle)) return {};
  // More than a tenth of a unit above the ground, the vehicle isn't pulled down to it; CheckJump
  // lets it fall instead.
  if (curHeight_ - Millis(*toHeight) > 100) return {};

  const bool uphill = slope.y > 0;
  // With gates of 100 and 500, a grade of 300 gives 0.5. A tilted vehicle can get here below the
  // gentle gate, which makes the value negative.
  float steep = (grade - float(gentle)) / float(steepest - gentle);
  const int speed = properties->GetActorPropertyI(ActPropDef::CurMoveSpeed);
  if (uphill)
    steep = std::min(steep, 1.f);
  else if (steep > 1 && speed >= TruncToInt(float(properties->GetActorPropertyI(ActPropDef::MaxMoveSpeed)) * 0.7f))
    return {};  // it takes off

  const ControlEvent order = GetRealNextMoveOrder();
  const bool driving = order == ForwardBegin || order == BackwardBegin, active = tilted || driving;
  Vec3 way;
  if (const float length = Length(step_.Way()); length > 0) {
    const int top =
        properties->GetActorPropertyI(order == BackwardBegin ? ActPropDef::MaxMoveBackSpeed : ActPropDef::MaxMoveSpeed);
    // A standing vehicle counts as slightly moving, because the way below is scaled by `next /
    // counted` and 0 would divide by zero.
    const int counted = speed == 0 ? 100 : speed;
    const int next = uphill ? SpeedUphill(*properties, counted, top, steep, active)
                            : SpeedDownhill(*properties, counted, top, steep, active, deltaTime);
    SetSpeed(MoveConfig, std::max(next, 0));
    // The planned length is laid along the slope and scaled with the speed: 0.5 units at a speed
    // raised from 4000 to 5000 become 0.625.
    way = slope * (length * float(next) / float(counted));
  }
  if (tilted) {
    CalcPhysicsSlerp(deltaTime, owner, step_.from, GetCurBodyNormal(owner), way);
    if (!driving) SetSpeed(MoveConfig, 0);
  }
  // The step starts from the ground height, not from `step_.from.y`, so a small gap to the ground
  // closes here.
  step_.to = ground + way;

  // It brakes if it slides backwards without an order.
  constexpr int kBackwards = 136000;  // thousandths of a degree between its heading and its way
  // The difference is folded to at most half a turn: a heading of 350000 and a way of 10000 give
  // 340000, which counts as 20000. The brake is three times MoveDesc per second, and stops at 0.
  const int apart = FitRotRange(step_.toRot - TruncToInt(GameUtil::GetVectorAngle(step_.Way()) * 1000));
  if (order != BackwardBegin && std::min(apart, 360000 - apart) >= kBackwards)
    SetSpeed(MoveConfig, std::max(0, Speed(MoveConfig) -
                                         deltaTime * properties->GetActorPropertyI(ActPropDef::MoveDesc) * 3 / 1000));
  ColSendInfo report = GetCurColSendInfo();
  report.colliderID = SyncCollisionAction::TERRAIN_PHY;
  return report;
}

// ---- falling

struct MoveAndRotLogic::Fall {
  int ground;       // height of the ground at the end of the step
  int speed, next;  // speed of the fall in this game frame, and after it
};

bool MoveAndRotLogic::CanJump() const {
  return MoveSettings::Ins().s_bUseJump && Owner()->GetActorProperty() &&
         Owner()->GetFrameLogicOwnerParamI(FrameParam::CanUseJump) != 0;
}

// Works out the vertical speed from the ground's rise during the step, the tilt and gravity. It
// returns nothing if jumping is off, a ground height is unknown or no time has passed, which would
// divide by zero. It may also reset the stored fall speed.
std::optional<MoveAndRotLogic::Fall> MoveAndRotLogic::CalcFall(int deltaTime, Vec3 normal, bool ignoreClimb) {
  if (!CanJump()) return {};
  const auto fromHeight = GroundUnder(step_.from, 1), toHeight = GroundUnder(step_.to, 1);
  if (!fromHeight || !toHeight || deltaTime <= 0) return {};

  const int ground = Millis(*toHeight), rise = ground - Millis(*fromHeight);
  int speed = FallSpeed();
  // Rising ground ends a fall that was still stored for a vehicle on the ground. The climb then
  // has to count, whatever the caller asked, as the speed starts again from 0.
  if (rise >= 1 && speed >= 1 && !isInAir_) {
    SetFallSpeed(0);
    speed = 0;
    ignoreClimb = false;
  }
  // Rising ground lifts the vehicle, at most as fast as it drives up along its own tilt.
  const int lifted = rise >= 1 ? 2 * rise / 3 : rise;
  // A rise of 90 in 50 ms counts as 60 and gives -1200, upwards; a drop of 90 counts in full and
  // gives 1800.
  if (!isInAir_ && !ignoreClimb) speed -= TruncToInt(float(lifted) / float(deltaTime) * 1000);
  // `normal.y` is the cosine of the tilt, so 0.8 gives a sine of 0.6. Rounding can make it
  // slightly more than 1, and the clamp keeps the root from becoming NaN.
  const float sine = std::sqrt(std::max(0.f, 1 - normal.y * normal.y));
  const int alongTilt = TruncToInt(float(Speed(MoveConfig)) * sine);
  if (rise >= 1)
    speed = std::max(speed, -alongTilt);
  else if (!isInAir_)
    speed = std::min(speed, alongTilt);

  int gravity = MoveSettings::Ins().GRAVITY;
  if (speed > GRAVITY_ADD_GATE) gravity += TruncToInt(SinInterSlerp(float(gravity * GRAVITY_MUL), float(speed), false));
  // `speed` moves the vehicle in this frame, while `next`, with gravity added, is for the
  // following one. Gravity 10000 adds 500 in 50 ms.
  return Fall{ground, speed, std::max(speed + gravity * deltaTime / 1000, FastestRise(gravity))};
}

// Leaves `VSpeed` unchanged when it returns false. A racing vehicle takes its tilt from the
// surface below it, others from their body.
bool MoveAndRotLogic::CheckClimbingAndCalcVSpeed(int deltaTime, int& VSpeed) {
  FrameLogicOwner& owner = *Owner();
  Vec3 normal = engine::kUp, point;
  if (owner.GetFrameLogicOwnerParamI(FrameParam::IsRacingOwner) == 1)
    GameActor::SampleBunkerTerrain(owner.GetFrameLogicOwnerParamV(FrameParam::Location), point, normal, false, true);
  else
    normal = GetCurBodyNormal(owner);
  const auto fall = CalcFall(deltaTime, normal, false);
  if (fall) VSpeed = fall->next;
  return fall.has_value();
}

// Changes the state but not the step: whoever needs the new height in `step_.to` must copy it from
// `curHeight_`, as CheckJump does at its end.
void MoveAndRotLogic::SetAir(bool inAir, int height, int airState) {
  isInAir_ = inAir;
  curHeight_ = height;
  Owner()->SetFrameLogicOwnerParamI(FrameParam::AirState, airState);
}

// The vehicle stays on the ground, unless the ground drops faster than the vehicle falls.
void MoveAndRotLogic::CheckJump(int deltaTime) {
  FrameLogicOwner& owner = *Owner();
  const auto fall = CalcFall(deltaTime, GetCurBodyNormal(owner), std::exchange(checkedClimbingVSpeed_, false));
  if (!fall) return;
  // In the air the stored height counts, not the planned one. This precedes the fall below, so
  // Land measures the drop up to the start of this step.
  if (isInAir_) step_.from.y = float(curHeight_) / 1000;
  curHeight_ -= fall->speed * deltaTime / 1000;

  // The end that leads the way is tested, as it is the first to pass over an edge.
  const Vec3 probe = owner.GetFrameLogicOwnerParamV(Backwards(GetRealNextMoveOrder()) ? FrameParam::BackLocation
                                                                                      : FrameParam::HeadLocation);
  const int probeHeight = Millis(probe.y),
            probeGround = Millis(GroundUnder(probe).value_or(float(fall->ground) / 1000));
  const int overGround = curHeight_ - fall->ground, overProbe = curHeight_ - probeHeight;
  if (overGround >= 0 || overProbe >= 100) {
    // With the height 80 above the ground the vehicle is set down on it; at 300, with its leading
    // end 200 above its own ground, it takes off. Setting it down doesn't end a flight: `isInAir_`
    // stays until Land.
    const bool nearGround =
        (probeHeight - probeGround < 41 || overGround <= 100) && overProbe <= 1000 && overGround <= 1000;
    if (nearGround)
      curHeight_ = fall->ground;
    else if (!isInAir_)
      TakeOff(fall->ground);
    SetFallSpeed(fall->next);
  } else {
    curHeight_ = fall->ground;
    // The fall has reached the ground, but the flight ends only when the visible vehicle or its
    // leading end is within 150 of it.
    const int shown = Millis(owner.GetFrameLogicOwnerParamV(FrameParam::VisualLocation).y);
    if (isInAir_ && (shown - fall->ground < 150 || probeHeight - probeGround < 150)) Land(fall->ground);
  }
  step_.to.y = float(curHeight_) / 1000;
  owner.SetFrameLogicOwnerParamI(FrameParam::AirHeight, curHeight_);
}

void MoveAndRotLogic::TakeOff(int ground) {
  FrameLogicOwner& owner = *Owner();
  if (owner.IsLogicOwnerLocal())
    for (const ControlEvent end : {LeftEnd, RightEnd}) MoveAndRotAction::CheckAndSendMoveAndRotAction(owner, end);
  // No flight begins backwards: the vehicle is put on the ground at once.
  if (Backwards(GetRealNextMoveOrder())) return SetAir(false, ground, 0);
  jumpStartPos_ = step_.from;
  SetAir(true, curHeight_, 1);
}

void MoveAndRotLogic::Land(int ground) {
  FrameLogicOwner& owner = *Owner();
  // Read before the reset below, since the racing correction at the end depends on it.
  const int speed = FallSpeed();
  const float fallen = jumpStartPos_.y - step_.from.y;
  SetFallSpeed(0);
  if (owner.IsLogicOwnerLocal())
    owner.FrameLogicEventCall(FrameEvent::ShakeCamera, {}, 0.05f * SinInterSlerp(30, fallen, true));
  // Not again when frames run again. For the player's own vehicle, which has no records, these are new ones.
  if (owner.IsLogicOwnerLocal() || (owner.IsDrivenHere() && !BSyncUpdating()))
    NetSubsystem::Send(
        PROTO_ARENA_LOGIC::TCM_FALL{.remoteID = std::uint32_t(owner.GetLogicOwnerGUID()), .height_difference = fallen});
  SetAir(false, ground, 2);
  owner.SetFrameLogicOwnerParamF(FrameParam::HitGroundGate, std::max(SinInterSlerp(20, fallen, true), 0.3f));
  // Must follow SetAir, which would overwrite the corrected height.
  if (speed != 0 && owner.GetFrameLogicOwnerParamI(FrameParam::IsRacingOwner) == 1) CorrectRacingLanding(owner);
}

// A snapshot tells how high the vehicle was when game frame `turn` began, but not how fast it rose or fell: that
// follows from the last two.
void MoveAndRotLogic::FollowHeight(int turn) {
  constexpr int kFlies = 100;                  // thousandths of a unit above the ground
  constexpr int kShortest = 3, kLongest = 20;  // game frames
  const Vec3 pos = logicParam_.pos;
  curHeight_ = Millis(pos.y);
  // The old pair is copied before it may be replaced. Snapshots that come too soon don't replace
  // it, so the measured span can grow to a usable length.
  const auto [lastTurn, lastHeight] = heightTold_;
  if (turn >= lastTurn + kShortest) heightTold_ = {turn, curHeight_};
  if (!CanJump()) return;
  if (!isInAir_) {
    if (curHeight_ - Millis(GroundUnder(pos).value_or(pos.y)) < kFlies) return;
    jumpStartPos_ = pos;
    SetAir(true, curHeight_, 1);
  }
  if (turn < lastTurn + kShortest || turn > lastTurn + kLongest) return;
  const int time = std::max(1, LockStepManager::Instance().GetGameTurnFrameLengthDuring(lastTurn, turn));
  const int gravity = MoveSettings::Ins().GRAVITY;
  // The change in height gives the average speed, and half of gravity's gain brings it to the end
  // of the span: from 6000 to 5800 in 100 ms with gravity 10000 is 2000 + 500 = 2500.
  SetFallSpeed(std::max((lastHeight - curHeight_) * 1000 / time + gravity * time / 2000, FastestRise(gravity)));
}

// If only one end of the vehicle is on a ramp, it gets the height of the ground below its visible position.
void MoveAndRotLogic::CorrectRacingLanding(FrameLogicOwner& owner) {
  const Vec3 back = owner.GetFrameLogicOwnerParamV(FrameParam::BackLocation),
             head = owner.GetFrameLogicOwnerParamV(FrameParam::HeadLocation);
  Vec3 underBack, underHead, normal;
  const bool onBack = GameActor::SampleBunkerTerrain(back, underBack, normal, false, true),
             onHead = GameActor::SampleBunkerTerrain(head, underHead, normal, false, true);
  const float apart = std::abs(underBack.y - underHead.y);
  if (onBack == onHead || (apart <= 1 && std::abs(back.y - head.y) <= 1)) return;
  float height = 0;
  if (GameActor::SampleTerrainHeight(owner.GetFrameLogicOwnerParamV(FrameParam::VisualLocation), height, 0, true,
                                     false) &&
      apart > height)
    curHeight_ = Millis(height);
}

// Ends a flight without what Land does: no camera shake, no TCM_FALL, and an air state of 0
// instead of 2.
void MoveAndRotLogic::LandAfterCollision() {
  const float height = GroundUnder(step_.to).value_or(step_.to.y);
  SetAir(false, Millis(height), 0);
  SetFallSpeed(0);
  Owner()->SetFrameLogicOwnerParamI(FrameParam::AirHeight, curHeight_);
}
