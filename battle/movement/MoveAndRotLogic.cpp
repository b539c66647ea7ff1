/*
 * Advances one vehicle frame by frame from the orders in three channels: driving, turning and
 * sliding sideways. OnApplyOrderSync merely stores an order. OnSyncTick then turns the stored
 * orders into speeds and the speeds into a step with a start and an end, corrects that step for
 * pushes, ground and obstacles, and writes its end to the owner. The speeds live in the owner's
 * ActorProperty, where the stages read and change them, while step_ carries the geometry. Between
 * game frames OnTick shows the model along the step. When the logic is over, OnSelfLogicOver calls
 * Stop, which resets orders and speeds.
 */
#include "battle/movement/MoveAndRotLogic.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/lockstep/LogicState.h"
#include "battle/lockstep/MoveSettings.h"
#include "battle/movement/AccelerateParam.h"
#include "battle/movement/BoxCollision.h"
#include "battle/movement/TerrainSlide.h"
#include "core/util/Geometry.h"
#include "engine/log.h"
#include "scene/GameActor.h"

#include <cstdlib>

using namespace MoveAndRotConfig;
using engine::Vec3;
using enum ControlEvent;

namespace {

constexpr int ROT_EFFECT_GATE = 300;   // thousandths of a degree per second; slower turning leaves the path straight
constexpr int kFramesAfterReport = 4;  // after a report, in which the logic continues although the vehicle is at rest

int Now() { return LockStepManager::Instance().GameTurn(); }
FrameActorState& LockOf(const FrameLogicOwner& owner) { return FrameLogicManager::Instance().GetLogicLock(owner); }

int ToThousandths(float degrees) { return FitRotRange(TruncToInt(degrees * 1000 + 0.5f)); }
Vec3 ForwardOf(int rot) { return GameUtil::GetAngleVector(GameUtil::GetRealRot(rot)); }
Vec3 RightOf(int rot) { return ForwardOf(rot + 90000); }

int MoveFlag(MotionDir dir) { return dir == MotionDir::backward ? -1 : 1; }
int ShiftFlag(MotionDir dir) { return dir == MotionDir::ShiftLeft ? -1 : 1; }
int DirFlag(MotionDir dir, MotionDir moveDir) { return MoveFlag(moveDir) * (dir == MotionDir::Left ? -1 : 1); }

}  // namespace

// ---- start and end

void MoveAndRotLogic::Init(FrameLogicOwner& owner, int preTurn) {
  FrameLogic::Init(owner, preTurn);
  owner.OnFrameLogicStateChange(*this, FrameLogicState::Begin);
  for (const AccelerateParam* motion : {&MoveConfig, &RotConfig, &ShiftConfig}) SetSpeed(*motion, 0);
  owner.SetWaitForCollision(false);
}

void MoveAndRotLogic::SetConfig() {
  FrameLogicOwner& owner = *Owner();
  position_ = owner.GetFrameLogicOwnerParamV(FrameParam::Location);
  calcRot_ = ToThousandths(owner.GetFrameLogicOwnerParamF(FrameParam::Rot));
  float height = 0;
  // A height of 0 counts as unknown, which is how Stop leaves it. Otherwise the height that the
  // logic has tracked is kept and the terrain isn't sampled.
  if (curHeight_ == 0 && GameActor::SampleTerrainHeight(position_, height, 0, true, false))
    curHeight_ = TruncToInt(height * 1000);
}

void MoveAndRotLogic::Stop() {
  logicParam_.m_bOver = logicParam_.m_bRealOver = true;
  FrameLogicOwner* owner = Owner();
  // Has to run before the loop below, because MarkOrders reads the orders to find the marks to
  // clear. With the orders at 0, the old marks would stay set.
  MarkOrders(false);
  for (auto* channel : {&logicParam_.move, &logicParam_.rot, &logicParam_.shift}) channel->next = 0;
  curHeight_ = 0;
  isInAir_ = wasPushed_ = false;
  if (!owner) return;
  for (const AccelerateParam* motion : {&MoveConfig, &RotConfig, &ShiftConfig}) SetSpeed(*motion, 0);
  SetFallSpeed(0);
  owner->SetWaitForCollision(false);
  owner->SetFrameLogicOwnerParamI(FrameParam::AirState, 0);
  owner->ShowPose(owner->GetFrameLogicOwnerParamV(FrameParam::Location),
                  owner->GetFrameLogicOwnerParamF(FrameParam::Rot));
}

void MoveAndRotLogic::OnSelfLogicOver() {
  if (FrameLogicOwner* owner = Owner()) {
    LockStepManager::RemoveLogicOwnerBePushedInfo(owner->GetLogicOwnerGUID());
    if (owner->IsLogicOwnerControlSyncLocation()) {
      LockStepManager::Instance().AddAction(SyncLocationFrameAction(
          owner->GetLogicOwnerGUID(), position_, SyncLocationFrameAction::SyncLocationSource::MoveAndRot,
          GameUtil::GetRealRot(calcRot_), true));
      owner->MaskLastSyncLocationGameTurn();
    }
  }
  Stop();
}

void MoveAndRotLogic::DescribeState(LogicState& state) const {
  FrameLogic::DescribeState(state);
  logicParam_.DescribeState(state);
  state("CheckPointPos", step_.from);
  state("CheckDestPos", step_.to);
  state("CheckPointRot", step_.fromRot);
  state("CheckDestRot", step_.toRot);
  state("Position", position_);
  state("CalcRot", calcRot_);
  state("CurHeight", curHeight_);
  state("IsInAir", isInAir_);
  state("LastSendColInfoFrameCount", lastSendColInfoFrameCount_);
}

// ---- orders

MoveAndRotLogicParam::Channel* MoveAndRotLogic::ChannelOf(ControlEvent real) {
  // The range tests rely on the order in which ControlEvent declares its events. An event of no
  // channel gives null, which the callers here check.
  if (real == HalfForwardBegin || (real >= ForwardBegin && real <= BackwardEnd)) return &logicParam_.move;
  if (real >= LeftBegin && real <= RightEnd) return &logicParam_.rot;
  if (real >= ShiftLeftBegin && real <= ShiftRightEnd) return &logicParam_.shift;
  return nullptr;
}

bool MoveAndRotLogic::JudgeNeedSyncUpdate(int orderEvt, int, int) {
  const auto* channel = ChannelOf(GetRealEvent(orderEvt));
  // Compares the whole order, gear included, so the same direction in another gear is new, while a
  // repeated order changes nothing.
  return channel && channel->next != orderEvt;
}

void MoveAndRotLogic::OnApplyOrderSync(int orderEvt, int, int) {
  auto* channel = ChannelOf(GetRealEvent(orderEvt));
  if (!channel) return;
  if (const FrameLogicOwner* owner = Owner()) {
    // The old mark is cleared before the new one is set. The other way round, an order equal to
    // the old one would lose its mark.
    LockOf(*owner).SetActorState(channel->next, false, 16);
    LockOf(*owner).SetActorState(orderEvt, true, 16);
  }
  channel->next = orderEvt;
  if (const FrameLogicOwner* owner = Owner();
      owner && MoveSettings::Ins().tracesOrders && !owner->IsLogicOwnerLocal()) {
    const Vec3 at = Owner()->GetFrameLogicOwnerParamV(FrameParam::Location);
    engine::LogMessage("Turn {0}: vehicle {1} gets order {2} at {3}, {4}", Now(), owner->GetLogicOwnerGUID(), orderEvt,
                       at.x, at.z);
  }
}

void MoveAndRotLogic::MarkOrders(bool active) {
  if (!Owner()) return;
  for (const auto* channel : {&logicParam_.move, &logicParam_.rot, &logicParam_.shift})
    LockOf(*Owner()).SetActorState(channel->next, active, 16);
}

// ---- speeds

int MoveAndRotLogic::Speed(const AccelerateParam& motion) const {
  const ActorProperty* properties = Owner() ? Owner()->GetActorProperty() : nullptr;
  return properties ? motion.GetCurSpeed(*properties) : 0;
}

void MoveAndRotLogic::SetSpeed(const AccelerateParam& motion, int speed) {
  if (ActorProperty* properties = Owner()->GetActorProperty())
    properties->SetActorProperty(motion.CurSpeed, float(speed));
}

int MoveAndRotLogic::FallSpeed() const {
  const ActorProperty* properties = Owner() ? Owner()->GetActorProperty() : nullptr;
  return properties ? properties->GetActorPropertyI(ActPropDef::VeticalSpeed) : 0;
}

void MoveAndRotLogic::SetFallSpeed(int speed) {
  if (ActorProperty* properties = Owner()->GetActorProperty())
    properties->SetActorProperty(ActPropDef::VeticalSpeed, float(speed));
}

// Describes a channel to UpdateOrder, which serves all three. Enumerators are reached by counting
// from the first: the second direction is dir + 1, braking is stat + 2 and rest is stat + 3, so
// their declaration order matters.
struct MoveAndRotLogic::Way {
  MotionDir dir;       // the first of its two directions
  MotionStat stat;     // the first of its four phases
  ControlEvent begin;  // of the first direction
  const AccelerateParam *first, *second;
  bool gears = false;
};

bool MoveAndRotLogic::UpdateSpeeds(int deltaTime) {
  // With a half forward order, UpdateOrder counts from HalfForwardBegin itself. The order thus
  // comes out as 0, the start of the first direction, just as ForwardBegin does.
  const bool half = GetRealNextMoveOrder() == HalfForwardBegin;
  const Way drive{MotionDir::Forward,
                  MotionStat::MoveAcc,
                  half ? HalfForwardBegin : ForwardBegin,
                  half ? &HalfMoveConfig : &MoveConfig,
                  &BackConfig,
                  true};
  static constexpr Way kTurn{MotionDir::Left, MotionStat::RotAcc, LeftBegin, &RotConfig, &RotConfig};
  static constexpr Way kSlide{MotionDir::ShiftLeft, MotionStat::ShiftAcc, ShiftLeftBegin, &ShiftConfig, &ShiftConfig};
  const int before = Speed(MoveConfig);
  // The three results are computed separately, since joining the calls with || would skip the
  // remaining channels once one is active.
  const bool driving = UpdateOrder(logicParam_.move, deltaTime, drive);
  const bool turning = UpdateOrder(logicParam_.rot, deltaTime, kTurn);
  const bool sliding = UpdateOrder(logicParam_.shift, deltaTime, kSlide);
  BrakeOnTurn(before, deltaTime);
  return driving || turning || sliding;
}

// An order against the current direction brakes twice as hard. At rest, the direction is reversed.
bool MoveAndRotLogic::UpdateOrder(MoveAndRotLogicParam::Channel& channel, int deltaTime, const Way& way) {
  const ControlEvent real = channel.Real();
  if (real == None) return false;
  FrameLogicOwner& owner = *Owner();
  const ActorProperty* properties = owner.GetActorProperty();
  const bool gears = way.gears && MoveSettings::Ins().s_bUseMutiplyGear && properties &&
                     properties->GetActorPropertyI(ActPropDef::ControlType) != 1;
  const int gear = gears ? GetRealGear(channel.next) : -1;
  const MotionDir second = MotionDir(Num(way.dir) + 1);
  const int order = Num(real) - Num(way.begin);  // begin and end of the first direction, then of the second
  const bool forFirst = order == 0 || order == 1, begins = order == 0 || order == 2;

  if (channel.dir == MotionDir::None) channel.dir = forFirst ? way.dir : second;
  const bool sameWay = (channel.dir == way.dir) == forFirst;
  const bool accelerate = sameWay && begins;
  channel.stat = MotionStat(Num(way.stat) + (accelerate ? 0 : 2));
  const AccelerateParam& motion = channel.dir == way.dir ? *way.first : *way.second;
  for (int steps = sameWay ? 1 : 2; steps > 0; --steps) motion.DoAccelerate(owner, real, deltaTime, accelerate, gear);
  // Accelerating counts as active even while the speed is still 0, so a channel isn't put to rest
  // in the frame in which it starts.
  if (accelerate || Speed(motion) != 0) return true;

  // Braked to 0 against an opposing order, the channel turns round and stays active. In the next
  // frame a begin order accelerates the new way, while an end order finds the speed at 0 and leads
  // to rest.
  if (!sameWay) {
    channel.dir = channel.dir == way.dir ? second : way.dir;
    return true;
  }
  channel.stat = MotionStat(Num(way.stat) + 3);
  channel.dir = MotionDir::None;
  LockOf(owner).SetActorState(Num(real), false, 16);
  // With gears, the event is dropped but the gear stays in the order, so that GetNextMoveGear can
  // still return it at rest.
  channel.next = gears ? GetOrderEvt(gear, 0) : 0;
  return false;
}

// Caps the forward speed in a curve. It has to run after the turn order was carried out, because
// it reads the new turning speed.
void MoveAndRotLogic::BrakeOnTurn(int before, int deltaTime) {
  const ControlEvent real = GetRealNextMoveOrder();
  const ActorProperty* properties = Owner()->GetActorProperty();
  if (MoveSettings::Ins().s_bUseDrift || !properties || Speed(RotConfig) == 0) return;
  if ((real != ForwardBegin && real != HalfForwardBegin) || IsChasingStraight(*Owner(), real)) return;
  const bool automatic = properties->GetActorPropertyI(ActPropDef::ControlType) == 1;
  const int cap =
      properties->GetActorPropertyI(automatic ? ActPropDef::MaxMoveSpeedOnRot : ActPropDef::MaxMoveSpeedOnRotManual);
  if (before > cap) {
    // Above the cap, the speed that the order produced is discarded and braking starts from
    // `before`. With a cap of 5000 and braking by 1000, 8000 becomes 7000, while 5400 ends at 5000
    // and not at 4400.
    SetSpeed(MoveConfig, before);
    (automatic ? MoveOnRotAP : MoveOnRotAPManual).DoAccelerate(*Owner(), real, deltaTime, false, GetNextMoveGear());
    SetSpeed(MoveConfig, std::max(cap, Speed(MoveConfig)));
  } else {
    // Up to the cap, the order's own speed stands but is cut there: with a cap of 5000, 4800
    // raised to 5300 gives 5000.
    SetSpeed(MoveConfig, std::min(cap, Speed(MoveConfig)));
  }
}

// ---- movement in one game frame

bool MoveAndRotLogic::IsRotEffecting() const { return Speed(RotConfig) >= ROT_EFFECT_GATE; }

// Turning radius in thousandths of a unit.
int MoveAndRotLogic::TurnRadio() const {
  // Divides the speed by the turning speed in radians. Driving at 5000 and turning at 90000, which
  // is 5 units and 90 degrees a second, gives 900000 / 282743 * 1000, about 3183. A turning speed
  // of 0 is handled first, as it would divide by zero.
  const int move = Speed(MoveConfig), rot = Speed(RotConfig);
  if (rot == 0) return move * 3000;
  return TruncToInt(float(move * 180) / (float(rot) * 3.1415927f) * 1000);
}

void MoveAndRotLogic::ReCalcCenter() {
  step_ = {position_, position_, calcRot_, calcRot_};
  hasStep_ = true;
  curTimeCounter_ = 0;
  curTurnCenter_ = step_.from;
  if (!IsRotEffecting()) return;
  // The centre lies on the side towards which the vehicle turns.
  const int side = logicParam_.rot.dir == MotionDir::Left ? -1 : 1;
  curTurnCenter_ += RightOf(calcRot_) * float(side) * (float(TurnRadio()) / 1000);
  // The direction from the centre to the vehicle. At heading 0 and turning right, the centre lies
  // at 90 degrees, so the vehicle is seen from it at -90. CalcDestRotAndPos turns this angle to
  // find the end of the arc.
  checkPointAngle_ = FitRotRange(calcRot_ - side * 90000);
}

void MoveAndRotLogic::CalcDestRotAndPos(int deltaTime) {
  const MotionDir move = logicParam_.move.dir, shift = logicParam_.shift.dir;
  // Milliseconds times thousandths of a unit a second, hence the division by 1000000: 50 ms at
  // 5000 make 0.25 units.
  const auto way = [deltaTime](Vec3 direction, int flag, int speed) {
    return direction * float(flag) * float(deltaTime) * float(speed) / 1000000;
  };
  if (IsRotEffecting()) {
    // 50 ms at 90000 make 4500, or 4.5 degrees. In reverse the sign flips while the centre stays
    // on the side steered to, so the vehicle runs backward along the same circle.
    const int turned = deltaTime * Speed(RotConfig) * DirFlag(logicParam_.rot.dir, move) / 1000;
    step_.toRot = FitRotRange(step_.fromRot + turned);
    // The radius is 0 when the vehicle doesn't drive. It then turns on the spot, and the end of
    // the step stays at its start.
    if (const int radius = TurnRadio())
      step_.to = curTurnCenter_ + GameUtil::GetAngleVector(float(FitRotRange(checkPointAngle_ + turned)) / 1000) *
                                      (float(radius) / 1000);
    // Otherwise a helicopter that slides would stand still until it has turned.
    if (shift != MotionDir::None) step_.to += way(RightOf(calcRot_), ShiftFlag(shift), Speed(ShiftConfig));
    return;
  }
  if (move == MotionDir::None && shift == MotionDir::None) return;
  step_.to += way(ForwardOf(calcRot_), MoveFlag(move), Speed(MoveConfig)) +
              way(RightOf(calcRot_), ShiftFlag(shift), Speed(ShiftConfig));
}

Vec3 MoveAndRotLogic::Get2DMoveDir() const {
  return Speed(MoveConfig) > 0 ? ForwardOf(calcRot_) * float(MoveFlag(logicParam_.move.dir)) : Vec3();
}

// ---- game frames

void MoveAndRotLogic::CalcOwnerCollideResult() {
  if (Owner()) GatherColliders(*Owner());
}

void MoveAndRotLogic::OnSyncTick(int gameTurn, int deltaTime, bool _bRestoreUpdate) {
  if (Finished()) return;
  FrameLogicOwner* owner = Owner();
  if (!owner || !owner->CanTickLogic(*this) || (logicParam_.m_bRealOver && !logicParam_.m_bOver)) return OverLogic();
  owner->FollowGround(deltaTime);
  turnTimeCounter_ = deltaTime;
  const bool active = UpdateSpeeds(deltaTime);
  ReCalcCenter();
  CalcDestRotAndPos(deltaTime);

  const bool push = MoveSettings::Ins().s_bUsePush;
  const Vec3 pushedWay = push ? owner->GetPushImpluseDist(gameTurn) : Vec3();
  const int pushedRot = push ? owner->GetPushImpluseRot(gameTurn) : 0;
  const bool pushed = engine::Length(pushedWay) > 0 || pushedRot != 0;
  step_.to += pushedWay;
  // The sum may leave the range of a heading; SetRot fits it again in Arrive.
  step_.toRot += pushedRot;
  // The end of the step before the ground changes it. CheckCollision falls back on it when the
  // changed step is blocked.
  const Vec3 driven = step_.to;
  std::optional<ColSendInfo> report;
  // True in the one game frame after a push has ended. The ground and collision checks below may
  // replace this report with their own, so a single report goes out and the collision has
  // precedence.
  if (push && !pushed && wasPushed_ && owner->IsDrivenHere()) {
    report = GetCurColSendInfo();
    report->colliderID = SyncCollisionAction::PUSH_IMPLUSE_END;
  }
  wasPushed_ = pushed;

  bool wasInAir = false;
  if (auto ground = CheckGround(deltaTime, wasInAir)) report = ground;
  if (auto collision = CheckCollision(driven, _bRestoreUpdate)) {
    report = collision;
    if (!isInAir_ && FallSpeed() >= 1) SetFallSpeed(0);
    if (!wasInAir && isInAir_) LandAfterCollision();
  }
  Arrive();
  if (owner->IsDrivenHere()) Report(report);
  if (!IsAtRest(active, pushed) || BSyncUpdating()) return;
  if (!owner->IsLogicOwnerLocal()) {
    // Cleared before the closing report, which reads its order list from these fields.
    for (auto* channel : {&logicParam_.move, &logicParam_.rot, &logicParam_.shift}) channel->next = 0;
    ForceSendCollisionOver();
  }
  OverLogic();
}

// The logic is now at the end of the step; the visible vehicle starts at its beginning.
void MoveAndRotLogic::Arrive() {
  SetRot(step_.toRot);
  SetPosition(step_.to);
  Owner()->ShowPose(step_.from, GameUtil::GetRealRot(step_.fromRot));
}

void MoveAndRotLogic::Report(const std::optional<ColSendInfo>& info) {
  if (info)
    SendCollisionInfoToServer(*info, false);
  else
    ForceSendCollisionOver();
}

bool MoveAndRotLogic::IsAtRest(bool active, bool pushed) const {
  // In a frame that sent a report the difference is 0, so the logic goes on.
  // ForceSendCollisionOver sets the field to -1; in game frame 100 the difference is then 101,
  // which passes.
  return Now() - lastSendColInfoFrameCount_ >= kFramesAfterReport && Owner()->IsLogicOwnerControlSyncLocation() &&
         !active && !isInAir_ && !pushed && !IsNeedPhysicsSlerp(*Owner());
}

// ---- between game frames

void MoveAndRotLogic::OnTick(int deltaTime) {
  // Before the first OnSyncTick there is no step to show, and a frame length of 0 would divide by
  // zero below.
  if (!IsStarted() || Finished() || !Owner() || !hasStep_ || turnTimeCounter_ <= 0) return;
  const int steps = OnTickStep(deltaTime);
  if (steps == 0) return;
  curTimeCounter_ += steps * m_nDoStepTickCount;
  const float share = float(curTimeCounter_) / float(turnTimeCounter_);
  const float from = float(step_.fromRot) / 1000, to = float(calcRot_) / 1000;
  // Aims at the owner's present location, and above at calcRot_, instead of the stored end of the
  // step. A correction made since then is thus approached gradually.
  const Vec3 place = Owner()->GetFrameLogicOwnerParamV(FrameParam::Location);
  Owner()->ShowPose(Lerp(step_.from, place, share), GameUtil::Angle0To360(GameUtil::LerpAngle(from, to, share)));
}

// ---- position

void MoveAndRotLogic::SetPosition(Vec3 pos) {
  FrameLogicOwner& owner = *Owner();
  owner.SetFrameLogicOwnerParamV(FrameParam::Location, pos);
  // Read back, so that position_ holds what the owner has stored. In the air its y then becomes
  // the terrain height: the owner's location keeps the flying height, position_ the ground below.
  position_ = owner.GetFrameLogicOwnerParamV(FrameParam::Location);
  if (isInAir_) position_.y = owner.GetFrameLogicOwnerParamF(FrameParam::TerrainHeight);
}

void MoveAndRotLogic::SetRot(int rot) {
  calcRot_ = FitRotRange(rot);
  Owner()->SetFrameLogicOwnerParamF(FrameParam::Rot, GameUtil::GetRealRot(calcRot_));
}
