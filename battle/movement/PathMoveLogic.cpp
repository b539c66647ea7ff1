/*
 * Drives a FrameLogicOwner along a PathMove. OnSyncTick counts fixed steps, turns them into a path
 * time and writes the place, rotation, speed and orders for that time to the owner. Between two
 * such ticks OnTick only blends the shown pose from the previous place to the new one and leaves
 * the owner's real place alone. The path ends when its total time has passed or the owner no
 * longer lets this logic tick.
 */
#include "battle/movement/PathMoveLogic.h"

#include "battle/lockstep/LogicState.h"
#include "battle/movement/PathPlan.h"
#include "battle/vehicle/ActorProperty.h"
#include "core/util/Geometry.h"

using engine::Vec3;

void PathMoveLogic::Init(FrameLogicOwner& owner, int predectTurn) {
  FrameLogic::Init(owner, predectTurn);
  owner.OnFrameLogicStateChange(*this, FrameLogicState::Begin);
}

void PathMoveLogic::StartNewMovePath(Vec3 startPos, float startRot, std::span<const Vec3> path, bool bStayRotFirst) {
  using enum ActPropDef;
  const ActorProperty* properties = Owner()->GetActorProperty();
  if (!properties) return;
  // The properties are in thousandths and the planner wants whole units, so 8500 becomes 8.5.
  // MoveDesc is negated below because PathMotor expects a deceleration that is not above 0.
  const auto value = [properties](ActPropDef def) { return properties->GetActorPropertyF(def) / 1000; };
  m_rPathMove = PathMove(PlanPath(path,
                                  {.pos = startPos,
                                   .dir = GameUtil::GetAngleVector(startRot),
                                   .speed = value(CurMoveSpeed),
                                   .turn = value(CurRotSpeed)},
                                  {.accSpeed = value(MoveAccelerate),
                                   .accAngle = value(RotAccelerate),
                                   .maxSpeed = value(MaxMoveSpeed),
                                   .maxAngle = value(MaxRotSpeed),
                                   .decSpeed = -value(MoveDesc)},
                                  bStayRotFirst));
}

void PathMoveLogic::OnSyncTick(int, int deltaTime, bool) {
  FrameLogicOwner* owner = Owner();
  if (!owner || !owner->CanTickLogic(*this)) return OverLogic();
  const int steps = OnTickStep(deltaTime);
  if (steps == 0) return;
  m_iSteps += steps;
  // The time is derived anew from the integer step count, so no rounding error builds up: 30 steps
  // of 50 ms would give 1.5 s.
  const float time = float(m_iSteps * m_nDoStepTickCount) / 1000;
  // Past its end the path returns zero vectors, which would put the owner at the origin, so the
  // logic must end before they are read.
  if (time > m_rPathMove.TotalTime()) return OverLogic();

  // The old pose has to be read before the lines below overwrite it.
  m_vShownFrom = owner->GetFrameLogicOwnerParamV(FrameParam::Location);
  m_fShownFrom = owner->GetFrameLogicOwnerParamF(FrameParam::Rot);
  m_iFrameLength = deltaTime;
  m_iShownTime = 0;
  owner->SetFrameLogicOwnerParamF(FrameParam::Rot, GameUtil::GetVectorAngle(m_rPathMove.GetPathMoveDestDir(time)));
  owner->SetFrameLogicOwnerParamV(FrameParam::Location, m_rPathMove.GetPathMoveDestPos(time));
  owner->FollowGround(deltaTime);
  ShowOrders(m_rPathMove.GetPathMoveOrder(time), m_rPathMove.GetPathMoveRotOrder(time));
  if (ActorProperty* properties = owner->GetActorProperty())
    properties->SetActorProperty(ActPropDef::CurMoveSpeed, m_rPathMove.GetPathMoveVMove(time));
  // The owner already has its new place, but the old pose is shown first, and OnTick moves on from
  // there.
  owner->ShowPose(m_vShownFrom, m_fShownFrom);
}

void PathMoveLogic::OnTick(int deltaTime) {
  FrameLogicOwner* owner = Owner();
  // The frame length is 0 until the first step was made, and the share below divides by it.
  if (!owner || m_iFrameLength == 0) return;
  m_iShownTime += deltaTime;
  // Clamping holds the vehicle at its new place if the next game frame comes late. After 20 of 50
  // ms the share is 0.4.
  const float share = engine::Clamp01(float(m_iShownTime) / float(m_iFrameLength));
  owner->ShowPose(Lerp(m_vShownFrom, owner->GetFrameLogicOwnerParamV(FrameParam::Location), share),
                  GameUtil::LerpAngle(m_fShownFrom, owner->GetFrameLogicOwnerParamF(FrameParam::Rot), share));
}

void PathMoveLogic::ShowOrders(int move, int rot) {
  constexpr int kGearBits = 16;
  if (move == m_iLastState && rot == m_iLastRotState) return;
  FrameActorState& lock = FrameLogicManager::Instance().GetLogicLock(*Owner());
  // The old order is released before the new one is set, and -1 stands for no order on either
  // side.
  const auto change = [&lock](int& last, int order) {
    if (last != -1) lock.SetActorState(last, false, kGearBits);
    if (order != -1) lock.SetActorState(order, true, kGearBits);
    last = order;
  };
  change(m_iLastState, move);
  change(m_iLastRotState, rot);
}

void PathMoveLogic::OnSelfLogicOver() {
  m_rPathMove = {};
  if (!Owner()) return;
  // Releases the orders still in force, which would otherwise stay set for the owner.
  ShowOrders(-1, -1);
  if (ActorProperty* properties = Owner()->GetActorProperty())
    properties->SetActorProperty(ActPropDef::CurMoveSpeed, 0);
}

void PathMoveLogic::DescribeState(LogicState& state) const {
  FrameLogic::DescribeState(state);
  state("PathSteps", m_iSteps);
  state("PathLength", m_rPathMove.TotalTime());
}
