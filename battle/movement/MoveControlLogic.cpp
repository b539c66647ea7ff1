#include "battle/movement/MoveControlLogic.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/movement/MoveAndRotAction.h"
#include "battle/movement/TurnMotion.h"
#include "battle/vehicle/ActorProperty.h"
#include "core/app/GameManager.h"
#include "core/util/Geometry.h"

#include <algorithm>
#include <array>
#include <utility>

using engine::Vec3;
using GameUtil::Flat;
using enum ControlEvent;

namespace {

constexpr float kRadian = 0.017453292f;
constexpr float kAcross = 100;    // degrees; more, and it turns round first
constexpr float kStands = 0.03f;  // metres in a game frame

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
  m_vMark = m_vLast = pos;
  m_fMark = m_fHeading = Owner()->GetFrameLogicOwnerParamF(FrameParam::Rot);
  m_iSinceMark = 0;
  if (m_lvPath.empty() || Distance(pos, m_lvPath.front()) <= 1) return;
  m_lvPath.insert(m_lvPath.begin(), pos);
  if (!m_lfRoom.empty()) m_lfRoom.insert(m_lfRoom.begin(), 0);
  if (m_iBack > 0) ++m_iBack;
}

void MoveControlLogic::Continue(const MoveControlLogic& before) {
  m_vMark = before.m_vMark;
  m_fMark = before.m_fMark;
  m_fHeading = before.m_fHeading;
  m_iSinceMark = before.m_iSinceMark;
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
  if (!owner || !owner->CanTickLogic(*this)) return OverLogic();
  if (m_iCurStep >= m_lvPath.size()) return Halt();
  constexpr float kShort = 6, kBend = 45, kSlight = 5;  // metres, degrees
  const Way way = Measure();
  if (deltaTime > 0) m_fTurning = GameUtil::DeltaAngle(m_fHeading, way.heading) * 1000 / float(deltaTime);
  m_fAhead = Dot(way.pos - m_vLast, GameUtil::GetAngleVector(way.heading));
  m_fHeading = way.heading;
  m_vLast = way.pos;
  if (IsFreeingItself() || !MakesProgress(way, deltaTime)) return FreeItself(deltaTime);
  // On the segment it turns before it drives, unless it needs to turn only a little.
  const float bend = GameUtil::DistanceWithoutY(way.pos, way.to) < kShort ? kSlight : kBend;
  if (m_iCurStep <= m_iBack)
    RollBack(way);
  else if (way.skew > kAcross || (way.skew > bend && way.dist < 1))
    Align(way);
  else
    Follow(way);
  Advance(way);
}

bool MoveControlLogic::MakesProgress(const Way& way, int deltaTime) {
  constexpr int kPatience = 2500;               // ms
  constexpr float kProgress = 3, kTurned = 30;  // metres, degrees
  m_iSinceMark += deltaTime;
  if (GameUtil::DistanceWithoutY(way.pos, m_vMark) >= kProgress || Between(way.heading, m_fMark) >= kTurned) {
    m_vMark = way.pos;
    m_fMark = way.heading;
    m_iSinceMark = 0;
  }
  return m_iSinceMark < kPatience;
}

// Stuck: it backs off, or drives ahead if it was reversing. The next path begins there.
void MoveControlLogic::FreeItself(int deltaTime) {
  constexpr int kLong = 1500, kTries = 500;  // ms
  constexpr double kRemembers = 15;          // s
  constexpr float kHull = 4;                 // metres from its middle to what it is stuck on
  if (!IsFreeingItself()) {
    m_bFreesAhead = IsActive(BackwardBegin);
    StuckPlaces::Ins().places[Owner()->GetLogicOwnerGUID()] = {
        m_vLast + GameUtil::GetAngleVector(m_fHeading) * (m_bFreesAhead ? -kHull : kHull),
        GameManager::RealtimeSinceStartup() + kRemembers};
  }
  m_iFreeing += deltaTime;
  if (m_iFreeing > kTries && GameUtil::Abs(m_fAhead) < kStands) {  // something is behind it, too
    if (std::exchange(m_bFreesBothWays, true)) return Halt();
    m_bFreesAhead = !m_bFreesAhead;
    m_iFreeing = 1;
  }
  if (m_iFreeing > kLong) return Halt();
  for (const ControlEvent order : {LeftEnd, RightEnd, m_bFreesAhead ? BackwardEnd : ForwardEnd}) DoOrder(order);
  DoOrder(m_bFreesAhead ? ForwardBegin : BackwardBegin);
}

// Drives in reverse to the next point.
void MoveControlLogic::RollBack(const Way& way) {
  constexpr float kNear = 3;  // metres: closer to the point, the direction to it is unreliable
  DoOrder(ForwardEnd);
  DoOrder(BackwardBegin);
  Steer(way.heading,
        GameUtil::DistanceWithoutY(way.pos, way.to) < kNear ? way.heading : GameUtil::Angle0To360(way.towards + 180));
}

// Turns until the vehicle heads there. It ends the turn in time, so that the vehicle doesn't weave.
void MoveControlLogic::Steer(float heading, float wanted) {
  constexpr float kNearly = 2, kLate = 0.05f;  // degrees; s until an order has an effect
  const float rest = heading + m_fTurning * kLate +
                     m_fTurning * GameUtil::Abs(m_fTurning) / (2 * std::max(1.f, Property(ActPropDef::RotDesc)));
  const float now = GameUtil::DeltaAngle(heading, wanted), then = GameUtil::DeltaAngle(rest, wanted);
  if (GameUtil::Abs(then) < kNearly || now * then < 0) {
    DoOrder(LeftEnd);
    DoOrder(RightEnd);
  } else {  // in reverse, the orders turn it the other way
    const bool back = m_fAhead < -kStands || (m_fAhead < kStands && IsActive(BackwardBegin));
    DoOrder((then < 0) != back ? LeftBegin : RightBegin);
  }
}

// Turns round, or until it may drive ahead.
void MoveControlLogic::Align(const Way& way) {
  const bool pushes = m_fAhead < kStands;  // against something that keeps it from turning
  if (way.skew > kAcross || pushes) DoOrder(ForwardEnd);
  DoOrder(way.skew > kAcross && !turnsOnTheSpot ? BackwardBegin : BackwardEnd);
  Steer(way.heading, way.along);
}

// Drives towards a point ahead on the segment.
void MoveControlLogic::Follow(const Way& way) {
  constexpr float kAhead = 6, kSeconds = 0.8f;  // metres; of driving
  DoOrder(BackwardEnd);
  Forward(way);
  const float ahead = std::max(kAhead, way.speed * kSeconds);
  const Vec3 aim = way.offset + GameUtil::GetAngleVector(way.along) * ahead;
  Steer(way.heading, GameUtil::DistanceWithoutY(way.pos, way.to) < ahead ? way.towards : GameUtil::GetVectorAngle(aim));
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
  constexpr float kSlow = 3, kSlight = 15, kNear = 20;  // metres per second; degrees; metres
  constexpr float kAgain = 0.8f;                        // share of the speed limit at which it accelerates again
  const float turning = Property(ActPropDef::MaxRotSpeed) * kRadian, braking = Property(ActPropDef::MoveDesc);
  const float speed = IsActive(ForwardBegin) ? way.speed : way.speed / kAgain;
  float far = GameUtil::DistanceWithoutY(way.pos, way.to), along = way.towards;
  // It swings out until it heads for the next point, for which a narrow passage has no room.
  const float out = turning > 0 ? speed / turning * (1 - trig::CosDegrees(Between(way.heading, along))) : 0;
  if (m_iCurStep < m_lfRoom.size() && speed > kSlow && far < kNear && out > m_lfRoom[m_iCurStep] + 1) return true;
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
  constexpr float kHeads = 30;  // degrees
  const bool passed = Dot(Flat(way.to - way.pos), Flat(way.to - way.from)) < 0,
             last = m_iCurStep + 1 == m_lvPath.size();
  const float braking = Property(ActPropDef::MoveDesc), ahead = braking > 0 ? way.speed * way.speed / (2 * braking) : 0;
  const Vec3 rest = last ? way.pos : way.pos + GameUtil::GetAngleVector(way.heading) * ahead;
  float near = 0.5f;
  if (!last && m_iCurStep <= m_iBack)
    near = 1;
  else if (!last)  // it cuts no corner for which it doesn't head yet
    near =
        TurnsBefore(m_iCurStep, Between(way.heading, way.towards) > kHeads
                                    ? 180
                                    : Between(way.towards, GameUtil::GetLineAngle(way.to, m_lvPath[m_iCurStep + 1])));
  if (!passed && GameUtil::DistanceWithoutY(rest, way.to) >= near) return;
  if (++m_iCurStep == m_lvPath.size()) Halt();
}

// An order that was just given can't be ended before it has begun, so it goes on until none is left. Else the vehicle
// would turn on the spot until its next path.
void MoveControlLogic::Halt() {
  constexpr int kBegins = 3;  // game frames
  m_iCurStep = m_lvPath.size();
  m_iFreeing = m_iSinceMark = 0;
  OnSelfLogicOver();
  const bool moves = std::ranges::any_of(std::array{ForwardBegin, BackwardBegin, LeftBegin, RightBegin},
                                         [this](ControlEvent order) { return IsActive(order); });
  if (!moves && LockStepManager::Instance().GameTurn() - m_iLastActionGameTurn > kBegins) FinishLogic();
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
      {ForwardEnd, ForwardBegin}, {BackwardEnd, BackwardBegin},   {LeftEnd, LeftBegin},
      {RightEnd, RightBegin},     {ShiftLeftEnd, ShiftLeftBegin}, {ShiftRightEnd, ShiftRightBegin}};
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
