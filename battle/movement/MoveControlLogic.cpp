#include "battle/movement/MoveControlLogic.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/movement/MoveAndRotAction.h"
#include "battle/movement/TurnMotion.h"
#include "battle/vehicle/ActorProperty.h"
#include "core/util/Geometry.h"

#include <utility>

using engine::Vec3;
using GameUtil::Flat;
using enum ControlEvent;

namespace {

float Between(float a, float b) { return GameUtil::Abs(GameUtil::DeltaAngle(a, b)); }

Vec3 ToSegment(Vec3 point, Vec3 from, Vec3 to) {
  const Vec3 way = to - from;
  const float length = Dot(way, way);
  return from + way * (length > 0 ? engine::Clamp01(Dot(point - from, way) / length) : 0) - point;
}

}  // namespace

struct MoveControlLogic::Way {
  Vec3 pos, from, to;             // the owner, and the segment
  float heading, along, towards;  // of the owner, of the segment, and from the owner to the segment's end
  Vec3 offset;                    // from the owner to the segment
  float dist, skew;               // how far away it is, and how far it heads elsewhere
  float speed;                    // metres a second
};

void MoveControlLogic::Init(FrameLogicOwner& owner, int predectTurn) {
  FrameLogic::Init(owner, predectTurn);
  owner.OnFrameLogicStateChange(*this, FrameLogicState::Begin);
}

void MoveControlLogic::SetMovePath(std::vector<Vec3> path, bool back) {
  m_lvPath = std::move(path);
  m_bBack = back;
  m_iCurStep = 1;
  m_eLastOrder = None, m_iLastActionGameTurn = -1;
  const Vec3 pos = Owner()->GetFrameLogicOwnerParamV(FrameParam::Location);
  m_vMark = pos, m_iSinceMark = 0;
  if (!m_lvPath.empty() && Distance(pos, m_lvPath.front()) > 1) m_lvPath.insert(m_lvPath.begin(), pos);
}

float MoveControlLogic::Property(ActPropDef def) const {
  const ActorProperty* properties = Owner()->GetActorProperty();
  return properties ? properties->GetActorPropertyF(def) / 1000 : 0;
}

MoveControlLogic::Way MoveControlLogic::Measure() const {
  const Vec3 pos = Owner()->GetFrameLogicOwnerParamV(FrameParam::Location);
  const Vec3 from = m_lvPath[m_iCurStep - 1], to = m_lvPath[m_iCurStep],
             offset = ToSegment(Flat(pos), Flat(from), Flat(to));
  const float heading = Owner()->GetFrameLogicOwnerParamF(FrameParam::Rot), along = GameUtil::GetLineAngle(from, to);
  return {.pos = pos,
          .from = from,
          .to = to,
          .heading = heading,
          .along = along,
          .towards = GameUtil::GetLineAngle(pos, to),
          .offset = offset,
          .dist = Length(offset),
          .skew = Between(heading, along),
          .speed = Property(ActPropDef::CurMoveSpeed)};
}

void MoveControlLogic::OnSyncTick(int, int deltaTime, bool) {
  FrameLogicOwner* owner = Owner();
  if (!owner || !owner->CanTickLogic(*this) || m_iCurStep >= m_lvPath.size()) return OverLogic();
  const Way way = Measure();
  if (!GetsOn(way.pos, deltaTime)) return OverLogic();
  if (m_bBack)
    for (const ControlEvent order : {BackwardBegin, LeftEnd, RightEnd}) DoOrder(order);
  else if (way.dist >= 1)
    Return(way);
  else if (way.skew > 2)
    Align(way);
  else
    for (const ControlEvent order : {ForwardBegin, LeftEnd, RightEnd}) DoOrder(order);
  Advance(way);
}

bool MoveControlLogic::GetsOn(Vec3 pos, int deltaTime) {
  constexpr int kPatience = 3000;  // ms
  constexpr float kProgress = 3;   // metres
  m_iSinceMark += deltaTime;
  if (GameUtil::DistanceWithoutY(pos, m_vMark) >= kProgress) m_vMark = pos, m_iSinceMark = 0;
  return m_iSinceMark < kPatience;
}

// How fast a turn is under way, as a measure for when to end it.
float MoveControlLogic::GetCurRotParam() const {
  return std::max(Property(ActPropDef::CurRotSpeed), 0.1f) * Property(ActPropDef::RotAccelerate) / 100;
}

// The heading at which the owner comes to rest when it stops turning now.
float MoveControlLogic::GetRotByStopNow(float heading) const {
  const float turning = Property(ActPropDef::CurRotSpeed), braking = Property(ActPropDef::RotDesc);
  if (turning == 0 || braking == 0) return heading;
  const float rest = turning * turning / (2 * braking);
  return heading + (InForce(LeftBegin) || InForce(LeftEnd) ? -rest : rest);
}

// On the segment: turns until it heads along it.
void MoveControlLogic::Align(const Way& way) {
  const float rest = GetRotByStopNow(way.heading);
  if (Between(rest, way.along) < 1 || Between(rest, way.heading) > way.skew) {
    DoOrder(LeftEnd);
    DoOrder(RightEnd);
    return;
  }
  DoOrder(way.skew > 100 ? BackwardBegin : BackwardEnd);
  const bool toLeft = InForce(LeftBegin) || InForce(LeftEnd), toRight = InForce(RightBegin) || InForce(RightEnd);
  bool left = GetTurnDir(way.heading, way.along) == TurnDir::Left;
  if (way.skew > 179 && toLeft != toRight) left = toLeft;  // about straight back it goes on turning as it does
  const bool nearly = way.skew / GetCurRotParam() < 0.1f && (left ? toLeft : toRight);
  DoOrder(left ? nearly ? LeftEnd : LeftBegin : nearly ? RightEnd : RightBegin);
}

// Away from the segment: drives towards it, backwards when the way leads back.
void MoveControlLogic::Return(const Way& way) {
  const bool back = Between(way.towards, way.heading) > 15 && way.skew > 100;
  DoOrder(back ? ForwardEnd : BackwardEnd);
  DoOrder(back ? BackwardBegin : ForwardBegin);
  const TurnDir toSegment = GetTurnDir(way.heading, GameUtil::GetVectorAngle(way.offset), back);
  const TurnDir alongSegment = GetTurnDir(way.heading, way.along, back);
  const float turnTime = way.skew / Property(ActPropDef::RotAccelerate);
  if (way.dist >= way.speed * turnTime) {
    DoOrder((way.skew < 15 ? toSegment : alongSegment) == TurnDir::Left ? LeftBegin : RightBegin);
  } else if (way.skew / GetCurRotParam() > 5) {
    DoOrder(alongSegment == TurnDir::Left ? LeftBegin : RightBegin);
  } else {
    DoOrder(toSegment == TurnDir::Left ? LeftEnd : RightEnd);
  }
}

void MoveControlLogic::Advance(const Way& way) {
  const bool passed = Dot(Flat(way.to - way.pos), Flat(way.to - way.from)) < 0,
             last = m_iCurStep + 1 == m_lvPath.size();
  const float braking = Property(ActPropDef::MoveDesc), ahead = braking > 0 ? way.speed * way.speed / (2 * braking) : 0;
  const Vec3 rest = last ? way.pos : way.pos + GameUtil::GetAngleVector(way.heading) * ahead;
  const float near = last ? 0.5f : Property(ActPropDef::RotAccelerate) / 10;
  if (!passed && GameUtil::DistanceWithoutY(rest, way.to) >= near) return;
  if (++m_iCurStep == m_lvPath.size()) OverLogic();
}

void MoveControlLogic::OnSelfLogicOver() {
  if (!Owner()) return;
  for (const ControlEvent order : {ForwardEnd, LeftEnd, RightEnd, ShiftLeftEnd, ShiftRightEnd, BackwardEnd})
    DoOrder(order);
}

// ---- orders

bool MoveControlLogic::InForce(ControlEvent order) const {
  return FrameLogicManager::Instance().GetLogicLock(*Owner()).IsActorHaveState(Num(order));
}

void MoveControlLogic::DoOrder(ControlEvent order) {
  constexpr std::pair<ControlEvent, ControlEvent> kEnds[] = {
      {ForwardEnd, ForwardBegin}, {BackwardEnd, BackwardBegin}, {LeftEnd, LeftBegin}, {RightEnd, RightBegin}};
  if (order == m_eLastOrder && LockStepManager::Instance().GameTurn() - m_iLastActionGameTurn <= 1) return;
  if (InForce(order)) return;
  for (const auto& [end, begin] : kEnds)
    if (order == end && !InForce(begin)) return;
  if (order == RightBegin && InForce(LeftBegin)) Send(LeftEnd);
  if (order == LeftBegin && InForce(RightBegin)) Send(RightEnd);
  Send(order);
}

void MoveControlLogic::Send(ControlEvent order) {
  if (!MoveAndRotAction::CheckAndSendMoveAndRotAction(*Owner(), order)) return;
  m_eLastOrder = order;
  m_iLastActionGameTurn = LockStepManager::Instance().GameTurn();
}
