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
  m_vPosition = owner.GetFrameLogicOwnerParamV(FrameParam::Location);
  m_iCalcRot = ToThousandths(owner.GetFrameLogicOwnerParamF(FrameParam::Rot));
  float height = 0;
  if (m_iCurHeight == 0 && GameActor::SampleTerrainHeight(m_vPosition, height, 0, true, false))
    m_iCurHeight = TruncToInt(height * 1000);
}

void MoveAndRotLogic::Stop() {
  m_rLogicParam.m_bOver = m_rLogicParam.m_bRealOver = true;
  FrameLogicOwner* owner = Owner();
  for (auto* channel : {&m_rLogicParam.move, &m_rLogicParam.rot, &m_rLogicParam.shift}) {
    if (owner) LockOf(*owner).SetActorState(channel->next, false, 16);
    channel->next = 0;
  }
  m_iCurHeight = 0;
  m_bIsInAir = m_bHasPushImpluseLastFrame = false;
  if (!owner) return;
  for (const AccelerateParam* motion : {&MoveConfig, &RotConfig, &ShiftConfig}) SetSpeed(*motion, 0);
  if (ActorProperty* properties = owner->GetActorProperty()) properties->SetActorProperty(ActPropDef::VeticalSpeed, 0);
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
          owner->GetLogicOwnerGUID(), m_vPosition, SyncLocationFrameAction::SyncLocationSource::MoveAndRot,
          GameUtil::GetRealRot(m_iCalcRot), true));
      owner->MaskLastSyncLocationGameTurn();
    }
  }
  Stop();
}

void MoveAndRotLogic::DescribeState(LogicState& state) const {
  FrameLogic::DescribeState(state);
  m_rLogicParam.DescribeState(state);
  state("CheckPointPos", m_step.from);
  state("CheckDestPos", m_step.to);
  state("CheckPointRot", m_step.fromRot);
  state("CheckDestRot", m_step.toRot);
  state("Position", m_vPosition);
  state("CalcRot", m_iCalcRot);
  state("CurHeight", m_iCurHeight);
  state("IsInAir", m_bIsInAir);
  state("LastSendColInfoFrameCount", m_iLastSendColInfoFrameCount);
}

// ---- orders

MoveAndRotLogicParam::Channel* MoveAndRotLogic::ChannelOf(ControlEvent real) {
  if (real == HalfForwardBegin || (real >= ForwardBegin && real <= BackwardEnd)) return &m_rLogicParam.move;
  if (real >= LeftBegin && real <= RightEnd) return &m_rLogicParam.rot;
  if (real >= ShiftLeftBegin && real <= ShiftRightEnd) return &m_rLogicParam.shift;
  return nullptr;
}

bool MoveAndRotLogic::JudgeNeedSyncUpdate(int orderEvt, int, int) {
  const auto* channel = ChannelOf(GetRealEvent(orderEvt));
  return channel && channel->next != orderEvt;
}

void MoveAndRotLogic::OnApplyOrderSync(int orderEvt, int, int) {
  auto* channel = ChannelOf(GetRealEvent(orderEvt));
  if (!channel) return;
  if (const FrameLogicOwner* owner = Owner()) {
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

// ---- speeds

int MoveAndRotLogic::Speed(const AccelerateParam& motion) const {
  const ActorProperty* properties = Owner() ? Owner()->GetActorProperty() : nullptr;
  return properties ? motion.GetCurSpeed(*properties) : 0;
}

void MoveAndRotLogic::SetSpeed(const AccelerateParam& motion, int speed) {
  if (ActorProperty* properties = Owner()->GetActorProperty())
    properties->SetActorProperty(motion.CurSpeed, float(speed));
}

struct MoveAndRotLogic::Way {
  MotionDir dir;       // the first of its two directions
  MotionStat stat;     // the first of its four phases
  ControlEvent begin;  // of the first direction
  const AccelerateParam *first, *second;
  bool gears = false;
};

bool MoveAndRotLogic::UpdateSpeeds(int deltaTime) {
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
  const bool driving = UpdateOrder(m_rLogicParam.move, deltaTime, drive);
  const bool turning = UpdateOrder(m_rLogicParam.rot, deltaTime, kTurn);
  const bool sliding = UpdateOrder(m_rLogicParam.shift, deltaTime, kSlide);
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
  if (accelerate || Speed(motion) != 0) return true;

  if (!sameWay) {
    channel.dir = channel.dir == way.dir ? second : way.dir;
    return true;
  }
  channel.stat = MotionStat(Num(way.stat) + 3);
  channel.dir = MotionDir::None;
  LockOf(owner).SetActorState(Num(real), false, 16);
  channel.next = gears ? GetOrderEvt(gear, 0) : 0;
  return false;
}

void MoveAndRotLogic::BrakeOnTurn(int before, int deltaTime) {
  const ControlEvent real = GetRealNextMoveOrder();
  const ActorProperty* properties = Owner()->GetActorProperty();
  if (MoveSettings::Ins().s_bUseDrift || !properties || Speed(RotConfig) == 0) return;
  if ((real != ForwardBegin && real != HalfForwardBegin) || IsChasingStraight(*Owner(), real)) return;
  const bool automatic = properties->GetActorPropertyI(ActPropDef::ControlType) == 1;
  const int cap =
      properties->GetActorPropertyI(automatic ? ActPropDef::MaxMoveSpeedOnRot : ActPropDef::MaxMoveSpeedOnRotManual);
  if (before > cap) {
    SetSpeed(MoveConfig, before);
    (automatic ? MoveOnRotAP : MoveOnRotAPManual).DoAccelerate(*Owner(), real, deltaTime, false, GetNextMoveGear());
    SetSpeed(MoveConfig, std::max(cap, Speed(MoveConfig)));
  } else {
    SetSpeed(MoveConfig, std::min(cap, Speed(MoveConfig)));
  }
}

// ---- movement in one game frame

bool MoveAndRotLogic::IsRotEffecting() const { return Speed(RotConfig) >= ROT_EFFECT_GATE; }

// Turning radius in thousandths of a unit.
int MoveAndRotLogic::TurnRadio() const {
  const int move = Speed(MoveConfig), rot = Speed(RotConfig);
  if (rot == 0) return move * 3000;
  return TruncToInt(float(move * 180) / (float(rot) * 3.1415927f) * 1000);
}

void MoveAndRotLogic::ReCalcCenter() {
  m_step = {m_vPosition, m_vPosition, m_iCalcRot, m_iCalcRot};
  m_bHasStep = true;
  m_iCurTimeCounter = 0;
  m_vCurTurnCenter = m_step.from;
  if (!IsRotEffecting()) return;
  // The centre lies on the side towards which the vehicle turns.
  const int side = m_rLogicParam.rot.dir == MotionDir::Left ? -1 : 1;
  m_vCurTurnCenter += RightOf(m_iCalcRot) * float(side) * (float(TurnRadio()) / 1000);
  m_iCheckPointAngle = FitRotRange(m_iCalcRot - side * 90000);
}

void MoveAndRotLogic::CalcDestRotAndPos(int deltaTime) {
  const MotionDir move = m_rLogicParam.move.dir, shift = m_rLogicParam.shift.dir;
  const auto way = [deltaTime](Vec3 direction, int flag, int speed) {
    return direction * float(flag) * float(deltaTime) * float(speed) / 1000000;
  };
  if (IsRotEffecting()) {
    const int turned = deltaTime * Speed(RotConfig) * DirFlag(m_rLogicParam.rot.dir, move) / 1000;
    m_step.toRot = FitRotRange(m_step.fromRot + turned);
    if (const int radius = TurnRadio())
      m_step.to = m_vCurTurnCenter + GameUtil::GetAngleVector(float(FitRotRange(m_iCheckPointAngle + turned)) / 1000) *
                                         (float(radius) / 1000);
    // Otherwise a helicopter that slides would stand still until it has turned.
    if (shift != MotionDir::None) m_step.to += way(RightOf(m_iCalcRot), ShiftFlag(shift), Speed(ShiftConfig));
    return;
  }
  if (move == MotionDir::None && shift == MotionDir::None) return;
  m_step.to += way(ForwardOf(m_iCalcRot), MoveFlag(move), Speed(MoveConfig)) +
               way(RightOf(m_iCalcRot), ShiftFlag(shift), Speed(ShiftConfig));
}

Vec3 MoveAndRotLogic::Get2DMoveDir() const {
  return Speed(MoveConfig) > 0 ? ForwardOf(m_iCalcRot) * float(MoveFlag(m_rLogicParam.move.dir)) : Vec3();
}

// ---- game frames

void MoveAndRotLogic::CalcOwnerCollideResult() {
  if (Owner()) GatherColliders(*Owner());
}

void MoveAndRotLogic::OnSyncTick(int gameTurn, int deltaTime, bool _bRestoreUpdate) {
  if (Finished()) return;
  FrameLogicOwner* owner = Owner();
  if (!owner || !owner->CanTickLogic(*this) || (m_rLogicParam.m_bRealOver && !m_rLogicParam.m_bOver))
    return OverLogic();
  owner->FollowGround(deltaTime);
  m_iTurnTimeCounter = deltaTime;
  const bool active = UpdateSpeeds(deltaTime);
  ReCalcCenter();
  CalcDestRotAndPos(deltaTime);

  const bool push = MoveSettings::Ins().s_bUsePush;
  const Vec3 pushedWay = push ? owner->GetPushImpluseDist(gameTurn) : Vec3();
  const int pushedRot = push ? owner->GetPushImpluseRot(gameTurn) : 0;
  const bool pushed = engine::Length(pushedWay) > 0 || pushedRot != 0;
  m_step.to += pushedWay;
  m_step.toRot += pushedRot;
  const Vec3 driven = m_step.to;
  std::optional<ColSendInfo> report;
  if (push && !pushed && m_bHasPushImpluseLastFrame && owner->IsDrivenHere()) {
    report = GetCurColSendInfo();
    report->colliderID = SyncCollisionAction::PUSH_IMPLUSE_END;
  }
  m_bHasPushImpluseLastFrame = pushed;

  bool wasInAir = false;
  if (auto ground = CheckGround(deltaTime, wasInAir)) report = ground;
  if (auto collision = CheckCollision(driven, _bRestoreUpdate)) {
    report = collision;
    ActorProperty* properties = owner->GetActorProperty();
    if (properties && !m_bIsInAir && properties->GetActorPropertyI(ActPropDef::VeticalSpeed) >= 1)
      properties->SetActorProperty(ActPropDef::VeticalSpeed, 0);
    if (!wasInAir && m_bIsInAir) LandAfterCollision();
  }
  Arrive();
  if (owner->IsDrivenHere()) Report(report);
  if (!IsAtRest(active, pushed) || BSyncUpdating()) return;
  if (!owner->IsLogicOwnerLocal()) {
    for (auto* channel : {&m_rLogicParam.move, &m_rLogicParam.rot, &m_rLogicParam.shift}) channel->next = 0;
    ForceSendCollisionOver();
  }
  OverLogic();
}

// The logic is now at the end of the step; the visible vehicle starts at its beginning.
void MoveAndRotLogic::Arrive() {
  SetRot(m_step.toRot);
  SetPosition(m_step.to);
  Owner()->ShowPose(m_step.from, GameUtil::GetRealRot(m_step.fromRot));
}

void MoveAndRotLogic::Report(const std::optional<ColSendInfo>& info) {
  if (info)
    SendCollisionInfoToServer(*info, false);
  else
    ForceSendCollisionOver();
}

bool MoveAndRotLogic::IsAtRest(bool active, bool pushed) const {
  return Now() - m_iLastSendColInfoFrameCount >= kFramesAfterReport && Owner()->IsLogicOwnerControlSyncLocation() &&
         !active && !m_bIsInAir && !pushed && !IsNeedPhysicsSlerp(*Owner());
}

// ---- between game frames

void MoveAndRotLogic::OnTick(int deltaTime) {
  if (!IsStarted() || Finished() || !Owner() || !m_bHasStep || m_iTurnTimeCounter <= 0) return;
  const int steps = OnTickStep(deltaTime);
  if (steps == 0) return;
  m_iCurTimeCounter += steps * m_nDoStepTickCount;
  const float share = float(m_iCurTimeCounter) / float(m_iTurnTimeCounter);
  const float from = float(m_step.fromRot) / 1000, to = float(m_iCalcRot) / 1000;
  const Vec3 place = Owner()->GetFrameLogicOwnerParamV(FrameParam::Location);
  Owner()->ShowPose(Lerp(m_step.from, place, share), GameUtil::Angle0To360(GameUtil::LerpAngle(from, to, share)));
}

// ---- position

void MoveAndRotLogic::SetPosition(Vec3 pos) {
  FrameLogicOwner& owner = *Owner();
  owner.SetFrameLogicOwnerParamV(FrameParam::Location, pos);
  m_vPosition = owner.GetFrameLogicOwnerParamV(FrameParam::Location);
  if (m_bIsInAir) m_vPosition.y = owner.GetFrameLogicOwnerParamF(FrameParam::TerrainHeight);
}

void MoveAndRotLogic::SetRot(int rot) {
  m_iCalcRot = FitRotRange(rot);
  Owner()->SetFrameLogicOwnerParamF(FrameParam::Rot, GameUtil::GetRealRot(m_iCalcRot));
}
