#include "battle/movement/MoveControlLogic.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/movement/MoveAndRotAction.h"
#include "battle/movement/TurnMotion.h"
#include "battle/vehicle/ActorProperty.h"
#include "core/util/Geometry.h"

#include <algorithm>
#include <utility>

using engine::Vec3;
using GameUtil::Flat;
using enum ControlEvent;

namespace {

constexpr float kRadian = 0.017453292f;

float TanOfHalf(float degrees) { return trig::SinDegrees(degrees) / std::max(0.01f, 1 + trig::CosDegrees(degrees)); }

float Between(float a, float b) { return GameUtil::Abs(GameUtil::DeltaAngle(a, b)); }

Vec3 ToSegment(Vec3 point, Vec3 from, Vec3 to) {
  const Vec3 way = to - from;
  const float length = Dot(way, way);
  return from + way * (length > 0 ? engine::Clamp01(Dot(point - from, way) / length) : 0) - point;
}

}  // namespace

struct MoveControlLogic::Way {
  Vec3 pos, from, to;             // position of the vehicle; ends of the path's segment
  float heading, along, towards;  // headings of the vehicle, of the segment, and from the vehicle to the segment's end
  Vec3 offset;                    // from the vehicle to the nearest point of the segment
  float dist, skew;               // length of `offset`; angle between vehicle and segment
  float speed;                    // metres per second
};

void MoveControlLogic::Init(FrameLogicOwner& owner, int predectTurn) {
  FrameLogic::Init(owner, predectTurn);
  owner.OnFrameLogicStateChange(*this, FrameLogicState::Begin);
}

void MoveControlLogic::SetMovePath(std::vector<Vec3> path, std::size_t back, std::vector<float> room) {
  m_lvPath = std::move(path);
  m_lfRoom = std::move(room);
  m_iBack = back;
  m_iCurStep = 1;
  m_eLastOrder = None;
  m_iLastActionGameTurn = -1;
  const Vec3 pos = Owner()->GetFrameLogicOwnerParamV(FrameParam::Location);
  m_vMark = pos;
  m_iSinceMark = 0;
  if (m_lvPath.empty() || Distance(pos, m_lvPath.front()) <= 1) return;
  m_lvPath.insert(m_lvPath.begin(), pos);
  if (!m_lfRoom.empty()) m_lfRoom.insert(m_lfRoom.begin(), 0);
  if (m_iBack > 0) ++m_iBack;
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
  constexpr float kFar = 25;  // metres; the longest way in reverse
  const Way way = Measure();
  const bool turnsRound = way.skew > 100 && GameUtil::DistanceWithoutY(way.pos, way.to) > kFar;
  if (!MakesProgress(way.pos, deltaTime)) return OverLogic();
  if (m_iCurStep <= m_iBack)
    RollBack(way);
  else if (way.dist >= 1 && !turnsRound)
    Return(way);
  else if (way.skew > 2)
    Align(way);
  else {
    Forward(way);
    for (const ControlEvent order : {LeftEnd, RightEnd}) DoOrder(order);
  }
  Advance(way);
}

bool MoveControlLogic::MakesProgress(Vec3 pos, int deltaTime) {
  constexpr int kPatience = 3000;  // ms
  constexpr float kProgress = 3;   // metres
  m_iSinceMark += deltaTime;
  if (GameUtil::DistanceWithoutY(pos, m_vMark) >= kProgress) {
    m_vMark = pos;
    m_iSinceMark = 0;
  }
  return m_iSinceMark < kPatience;
}

// How fast the vehicle turns, as a measure for when to end the turn.
float MoveControlLogic::GetCurRotParam() const {
  return std::max(Property(ActPropDef::CurRotSpeed), 0.1f) * Property(ActPropDef::RotAccelerate) / 100;
}

// The heading at which the vehicle comes to rest if it stops turning now.
float MoveControlLogic::GetRotByStopNow(float heading) const {
  const float turning = Property(ActPropDef::CurRotSpeed), braking = Property(ActPropDef::RotDesc);
  if (turning == 0 || braking == 0) return heading;
  const float rest = turning * turning / (2 * braking);
  return heading + (IsActive(LeftBegin) || IsActive(LeftEnd) ? -rest : rest);
}

// Drives in reverse to the next point.
void MoveControlLogic::RollBack(const Way& way) {
  constexpr float kAskew = 5, kNear = 3;  // degrees; metres: closer to the point, the direction to it is unreliable
  const float heading = GameUtil::Angle0To360(way.towards + 180);
  DoOrder(ForwardEnd);
  DoOrder(BackwardBegin);
  if (Between(way.heading, heading) < kAskew || GameUtil::DistanceWithoutY(way.pos, way.to) < kNear) {
    DoOrder(LeftEnd);
    DoOrder(RightEnd);
  } else {
    DoOrder(GetTurnDir(way.heading, heading, true) == TurnDir::Left ? LeftBegin : RightBegin);
  }
}

// On the segment: turns until the vehicle heads along it.
void MoveControlLogic::Align(const Way& way) {
  const float rest = GetRotByStopNow(way.heading);
  if (Between(rest, way.along) < 1 || Between(rest, way.heading) > way.skew) {
    DoOrder(LeftEnd);
    DoOrder(RightEnd);
    return;
  }
  DoOrder(way.skew > 100 ? BackwardBegin : BackwardEnd);
  const bool toLeft = IsActive(LeftBegin) || IsActive(LeftEnd), toRight = IsActive(RightBegin) || IsActive(RightEnd);
  bool left = GetTurnDir(way.heading, way.along) == TurnDir::Left;
  if (way.skew > 179 && toLeft != toRight) left = toLeft;  // at about 180 degrees, it keeps its turning direction
  const bool nearly = way.skew / GetCurRotParam() < 0.1f && (left ? toLeft : toRight);
  DoOrder(left ? nearly ? LeftEnd : LeftBegin : nearly ? RightEnd : RightBegin);
}

// Away from the segment: drives towards it, in reverse if the segment leads back.
void MoveControlLogic::Return(const Way& way) {
  const bool back = Between(way.towards, way.heading) > 15 && way.skew > 100;
  if (back) {
    DoOrder(ForwardEnd);
    DoOrder(BackwardBegin);
  } else {
    DoOrder(BackwardEnd);
    Forward(way);
  }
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

// How far before a point the vehicle starts to turn by `turn` degrees towards the next one. Slow vehicles need little
// room. Beside a wall or before a bridge there is little room, so the corner mustn't be cut.
float MoveControlLogic::TurnsBefore(std::size_t point, float turn) const {
  constexpr float kLeast = 1.5f;  // metres
  const float turning = Property(ActPropDef::MaxRotSpeed) * kRadian;
  float most = Property(ActPropDef::RotAccelerate) / 10;
  if (turning > 0) most = std::min(most, Property(ActPropDef::MaxMoveSpeed) / turning);
  if (point >= m_lfRoom.size() || turn < 1) return most;
  return std::min(most, std::max(kLeast, m_lfRoom[point] / TanOfHalf(turn / 2)));
}

// Whether the vehicle is too fast to stay on the path in one of the next corners.
bool MoveControlLogic::TooFast(const Way& way) const {
  constexpr float kSlow = 3, kSlight = 15,
                  kAgain = 0.8f;  // metres per second; degrees; share of the speed limit at which it accelerates again
  const float turning = Property(ActPropDef::MaxRotSpeed) * kRadian, braking = Property(ActPropDef::MoveDesc);
  const float speed = IsActive(ForwardBegin) ? way.speed : way.speed / kAgain;
  float far = GameUtil::DistanceWithoutY(way.pos, way.to), along = way.towards;
  for (std::size_t i = m_iCurStep; i + 1 < m_lfRoom.size() && 2 * braking * far < speed * speed; ++i) {
    const float next = GameUtil::GetLineAngle(m_lvPath[i], m_lvPath[i + 1]), turn = Between(along, next);
    if (turn > kSlight) {
      const float room = TurnsBefore(i, turn), there = std::max(kSlow, turning * room / TanOfHalf(turn));
      if (speed * speed > there * there + 2 * braking * std::max(0.f, far - room)) return true;
    }
    far += GameUtil::DistanceWithoutY(m_lvPath[i], m_lvPath[i + 1]);
    along = next;
  }
  return false;
}

void MoveControlLogic::Forward(const Way& way) { DoOrder(TooFast(way) ? ForwardEnd : ForwardBegin); }

void MoveControlLogic::Advance(const Way& way) {
  const bool passed = Dot(Flat(way.to - way.pos), Flat(way.to - way.from)) < 0,
             last = m_iCurStep + 1 == m_lvPath.size();
  const float braking = Property(ActPropDef::MoveDesc), ahead = braking > 0 ? way.speed * way.speed / (2 * braking) : 0;
  const Vec3 rest = last ? way.pos : way.pos + GameUtil::GetAngleVector(way.heading) * ahead;
  float near = 0.5f;
  if (!last && m_iCurStep <= m_iBack)
    near = 1;
  else if (!last)
    near = TurnsBefore(m_iCurStep, Between(way.towards, GameUtil::GetLineAngle(way.to, m_lvPath[m_iCurStep + 1])));
  if (!passed && GameUtil::DistanceWithoutY(rest, way.to) >= near) return;
  if (++m_iCurStep == m_lvPath.size()) OverLogic();
}

void MoveControlLogic::OnSelfLogicOver() {
  if (!Owner()) return;
  for (const ControlEvent order : {ForwardEnd, LeftEnd, RightEnd, ShiftLeftEnd, ShiftRightEnd, BackwardEnd})
    DoOrder(order);
}

// ---- orders

bool MoveControlLogic::IsActive(ControlEvent order) const {
  return FrameLogicManager::Instance().GetLogicLock(*Owner()).IsActorHaveState(Num(order));
}

void MoveControlLogic::DoOrder(ControlEvent order) {
  constexpr std::pair<ControlEvent, ControlEvent> kEnds[] = {
      {ForwardEnd, ForwardBegin}, {BackwardEnd, BackwardBegin}, {LeftEnd, LeftBegin}, {RightEnd, RightBegin}};
  if (order == m_eLastOrder && LockStepManager::Instance().GameTurn() - m_iLastActionGameTurn <= 1) return;
  if (IsActive(order)) return;
  for (const auto& [end, begin] : kEnds)
    if (order == end && !IsActive(begin)) return;
  if (order == RightBegin && IsActive(LeftBegin)) Send(LeftEnd);
  if (order == LeftBegin && IsActive(RightBegin)) Send(RightEnd);
  Send(order);
}

void MoveControlLogic::Send(ControlEvent order) {
  if (!MoveAndRotAction::CheckAndSendMoveAndRotAction(*Owner(), order)) return;
  m_eLastOrder = order;
  m_iLastActionGameTurn = LockStepManager::Instance().GameTurn();
}
