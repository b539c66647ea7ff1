/*
 * Computes how far and how much a single push moves and turns a vehicle in a given game frame.
 * Mass and power give a top speed, from which the number of frames follows, and the speed then
 * falls with the frames since the push began. No progress is stored, so the same frame and
 * properties give the same result again.
 */
#include "battle/movement/PushImpluseInfo.h"

#include "battle/lockstep/FrameLogicOwner.h"
#include "battle/lockstep/MoveSettings.h"
#include "battle/vehicle/ActorProperty.h"
#include "core/util/Geometry.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int c_iFrameLen = 50;  // ms
constexpr std::int64_t kTopSpeed = 20000;

// How fast the push slows down, which increases with time.
std::int64_t GetDesc(int deltaFrame) { return MoveSettings::Ins().s_iInitDesc + deltaFrame / 3 * 2000; }

}  // namespace

std::int64_t PushImpluseInfo::GetMaxPushSpeed(FrameLogicOwner& owner) const {
  const ActorProperty* properties = owner.GetActorProperty();
  if (!properties) return 0;
  const int mass = properties->GetActorPropertyI(ActPropDef::OwnerMass);
  // A power of 300 on a mass of 20 gives 15000; a power of 600 would give 30000 and is capped.
  return std::min(std::int64_t(m_iPushPower) * 1000 / (mass == 0 ? 1 : mass), kTopSpeed);
}

int PushImpluseInfo::GetTotalFrameCount(FrameLogicOwner& owner) const {
  if (!owner.GetActorProperty()) return 0;
  const std::int64_t slowing = GetDesc(0);
  // The 1 makes a push last at least one frame. From 15000 with a slowing of 10000 it lasts 1500
  // ms, which is 31 frames.
  return int((slowing == 0 ? 0 : GetMaxPushSpeed(owner) * 1000 / slowing) / c_iFrameLen + 1);
}

bool PushImpluseInfo::HasEffect(FrameLogicOwner& owner, int curGameTurn) const {
  return curGameTurn - m_iPredectTurnID < GetTotalFrameCount(owner);
}

int PushImpluseInfo::GetMoveSpeed(FrameLogicOwner& owner, int curGameTurn) const {
  if (!HasEffect(owner, curGameTurn)) return 0;
  const int frame = curGameTurn - m_iPredectTurnID;
  return int(std::max<std::int64_t>(0, GetMaxPushSpeed(owner) - frame * GetDesc(frame) / GetTotalFrameCount(owner)));
}

engine::Vec3 PushImpluseInfo::GetMoveDist(FrameLogicOwner& owner, int curGameTurn) const {
  const int speed = GetMoveSpeed(owner, curGameTurn);
  // Thousandths a second times milliseconds, hence two divisions: 15000 over 50 ms is 0.75 units.
  return GameUtil::GetAngleVector(float(m_iPushAngle)) * float(speed * c_iFrameLen) / 1000 / 1000;
}

int PushImpluseInfo::GetDeltaRot(FrameLogicOwner& owner, int curGameTurn) const {
  const ActorProperty* properties = owner.GetActorProperty();
  if (!properties || !HasEffect(owner, curGameTurn)) return 0;
  const int frame = curGameTurn - m_iPredectTurnID;
  const int turn = std::abs(m_iRotPart) * properties->GetActorPropertyI(ActPropDef::MaxRotSpeed);
  int slowing = properties->GetActorPropertyI(ActPropDef::RotDesc);
  if (slowing > turn / 1000) slowing = turn / 2000;
  const int left = turn / 1000 - frame * (slowing + slowing / 3 * frame / 2) / GetTotalFrameCount(owner);
  // The amount was computed without the sign, which comes back with this factor.
  return std::max(0, left) * m_iRotPart / 1000;
}
