/*
 * Moves a vehicle that is pushed, thrown by an impulse or sliding on a slope. In each game frame
 * OnSyncTick collects these forces and the contacts, Choose picks the pusher or cancels blocked
 * movement, and Arrive writes the new pose. Between game frames OnTick only blends the shown pose
 * from the frame's start to its end. The client that drives the vehicle sends the outcome to the
 * others and counts the quiet frames after which the logic ends.
 */
#include "battle/movement/BePushedLogic.h"

#include "battle/actions/MovementActions.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/lockstep/LogicState.h"
#include "battle/movement/BoxCollision.h"
#include "battle/movement/MoveAndRotLogic.h"
#include "battle/movement/PushRules.h"
#include "battle/movement/TerrainSlide.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/util/Geometry.h"

#include <algorithm>
#include <cmath>

using engine::Vec3;

namespace {

// Within 10 frames of a relive the logic ends itself; from 10 to 19 it moves the vehicle but sends
// nothing.
constexpr int kQuietAfterRelive = 20, kOverAfterRelive = 10;  // game frames

int Now() { return LockStepManager::Instance().GameTurn(); }
int SinceRelive(FrameLogicOwner& owner) {
  return Now() - owner.GetFrameLogicOwnerParamI(FrameParam::LastReliveGameTurn);
}
bool StopsWay(const PenBoxInfo& contact, Vec3 way) {
  // The normal points out of the obstacle, so movement passes only if it leads clearly away,
  // within about 72 degrees of the normal. A nearly vertical normal blocks whatever the direction.
  return Dot(Normalize(way), contact.Normal) < 0.3f || std::abs(contact.Normal.y) > 0.95f;
}

// Whether a nearby collider lies on the line along which the pusher drives into the target.
bool CanBlock(FrameLogicOwner& pusher, FrameLogicOwner& target, const NearColliders& near) {
  const Vec3 goal = target.GetFrameLogicOwnerParamV(FrameParam::Location);
  const Vec3 way = GameUtil::Get2DDir(goal - pusher.GetFrameLogicOwnerParamV(FrameParam::Location));
  const Vec3 facing = GameUtil::GetAngleVector(pusher.GetFrameLogicOwnerParamF(FrameParam::Rot));
  // A pusher that drives or turns, but whose front points more than about 81 degrees away from the
  // target, can't squeeze it.
  if ((pusher.IsLogicOwnerMoving() || pusher.IsLogicOwnerRotating()) && Dot(way, facing) < 0.15f) return false;
  return std::ranges::any_of(near.All(), [&](const Ref<engine::Collider>& collider) {
    const Ref<VehicleBase> vehicle = VehicleOf(collider);
    // The pusher lies exactly on its own line and would count as a block, so it is left out.
    if (!collider || vehicle.get() == dynamic_cast<VehicleBase*>(&pusher)) return false;
    const float along = Dot(way, GameUtil::Get2DDir(goal - PlaceOf(*collider).position));
    // Negative means that the collider is beyond the target, where a cone of 60 degrees to each
    // side counts. Positive means that it is on the pusher's side, where only about 25 degrees
    // count.
    return along < -0.5f || along > 0.9f;
  });
}

}  // namespace

// What moves the vehicle in this game frame.
struct BePushedLogic::Forces {
  Vec3 impulse, slide;
  // Points into the contact list of the running OnSyncTick, which mustn't change once this is set.
  const PenBoxInfo* chosen = nullptr;
};

void BePushedLogic::Init(FrameLogicOwner& owner, int predictTurn) {
  FrameLogic::Init(owner, predictTurn);
  owner.OnFrameLogicStateChange(*this, FrameLogicState::Begin);
}

void BePushedLogic::CalcOwnerCollideResult() {
  if (Owner()) GatherColliders(*Owner());
}

void BePushedLogic::OnSyncTick(int gameTurn, int deltaTime, bool _bRestoreUpdate) {
  if (Finished()) return;
  if (!Owner()) return OverLogic();
  FrameLogicOwner& owner = *Owner();
  if (SinceRelive(owner) < kOverAfterRelive) return FinishLogic();
  owner.FollowGround(deltaTime);
  // Restarts the blend of OnTick, which measures its progress against the length of this frame.
  m_iTurnTimeCounter = deltaTime;
  m_iCurTimeCounter = 0;
  // Start and end are equal at first, so a frame that returns early shows the vehicle at rest
  // instead of repeating the last movement.
  m_vCheckPointPos = m_vCheckDestPos = owner.GetFrameLogicOwnerParamV(FrameParam::Location);
  // Angles are whole thousandths of a degree here: 12.3456 becomes 12346.
  m_iCheckPointRot = m_iCheckDestRot =
      FitRotRange(TruncToInt(owner.GetFrameLogicOwnerParamF(FrameParam::Rot) * 1000 + 0.5f));

  Forces forces{owner.GetPushImpluseDist(gameTurn), {}, nullptr};
  const int impulseRot = owner.GetPushImpluseRot(gameTurn);
  const bool thrown = forces.impulse != Vec3();
  // A contact is as deep as the pusher is now. In frames that run again, it would throw the vehicle that far each time.
  const std::vector<PenBoxInfo> marks = _bRestoreUpdate
                                            ? std::vector<PenBoxInfo>()
                                            : LockStepManager::GetLogicOwnerBePushedInfo(owner.GetLogicOwnerGUID());
  const bool pushed = std::ranges::any_of(marks, IsRecent), slides = IsNeedPhysicsSlerp(owner);
  if (slides) CalcPhysicsSlerp(deltaTime, owner, m_vCheckPointPos, GetCurBodyNormal(owner), forces.slide);
  if (!thrown && !pushed && !slides) return NoCollideThisTime();

  NearColliders near = CatchCollideResult(owner, CalcOverLapCollidersType::OnlyStatic);
  Vec3 stays;
  std::vector<PenBoxInfo> contacts = pushed ? marks : std::vector<PenBoxInfo>();
  std::ranges::move(FindClosetHitByBox(owner, nullptr, 1, stays, m_iCheckPointRot + impulseRot, near),
                    std::back_inserter(contacts));
  // The search above asked for static colliders only. Adding the marked ones lets CanBlock see a
  // second pusher on the line of the first. This comes after the box query, which thus ran without
  // them.
  for (const PenBoxInfo& mark : marks)
    if (IsRecent(mark) && near.count + 1 < near.items.size()) near.Add(mark.Col);

  if (!Choose(contacts, near, forces)) return;  // squeezed from two sides
  // Without a pusher, a contact with scenery may still have to move the vehicle out. Null if there
  // is none.
  if (!forces.chosen) forces.chosen = GetMostPenInfo(contacts);
  // Only quiet frames in a row count towards the end, so a frame with movement starts again from
  // zero.
  m_iNoCollideCount = 0;
  // Free flight: only here does the impulse's rotation reach the pose. With a contact,
  // GetPushedRot turns the vehicle instead.
  if (!forces.chosen && !slides) return Arrive(m_vCheckPointPos + forces.impulse, m_iCheckPointRot + impulseRot);

  const PenBoxInfo* contact = forces.chosen;
  // An impulse against the slide keeps its direction but at most a fifth of its length: exactly
  // opposed gives a factor of 0.2, a product of -0.5 gives 0.1.
  if (const float against = Dot(Normalize(forces.impulse), Normalize(forces.slide)); against < 0)
    forces.impulse *= against * -0.2f;
  // Moves the vehicle out by the whole depth: 0.3 deep with normal (1, 0, 0) shifts it by 0.3
  // along x.
  const Vec3 out = contact ? contact->Normal * contact->PenDis : Vec3();
  Arrive(m_vCheckPointPos + forces.impulse + out + forces.slide,
         m_iCheckPointRot + (contact ? GetPushedRot(*contact) : 0));
  BroadcastDestPosAndRot(contact);
}

// A pushing vehicle determines the direction; scenery only blocks movement. False if the vehicle can't move at all.
bool BePushedLogic::Choose(const std::vector<PenBoxInfo>& contacts, const NearColliders& near, Forces& forces) {
  for (const PenBoxInfo& contact : contacts) {
    if (!contact.Col || !IsRecent(contact)) continue;
    if (const Ref<VehicleBase> pusher = VehicleOf(contact.Col)) {
      const Vec3 away = Normalize(m_vCheckPointPos - pusher->GetFrameLogicOwnerParamV(FrameParam::Location));
      const auto opposes = [&](const PenBoxInfo& other) {
        return &other != &contact && IsRecent(other) && Dot(other.Normal, away) < 0;
      };
      // It takes both to be squeezed: something on the pusher's line, and another recent contact
      // whose normal points back against the push.
      if (CanBlock(*pusher, *Owner(), near) && std::ranges::any_of(contacts, opposes)) return false;
      // With several pushers, the last in the list wins.
      forces.chosen = &contact;
    } else {
      // Impulse and slide are tested apart, so a wall that stops one may leave the other.
      if (StopsWay(contact, forces.impulse)) forces.impulse = {};
      if (StopsWay(contact, forces.slide)) forces.slide = {};
    }
  }
  return true;
}

// Scenery doesn't turn the vehicle. A pusher turns it more the heavier it is in comparison: masses
// of 30 against 20 give 1.5, and a part of 100 then gives 100 * 1.5 * 5 = 750, or 0.75 degrees.
int BePushedLogic::GetPushedRot(const PenBoxInfo& contact) const {
  const Ref<VehicleBase> pusher = VehicleOf(contact.Col);
  if (!pusher) return 0;
  const ActorProperty *mine = Owner()->GetActorProperty(), *its = pusher->GetActorProperty();
  float ratio = 1;
  if (mine && its) {
    const auto mass = [](const ActorProperty& p) {
      // At least 1, so that a mass of zero can't lead to a division by zero.
      return float(std::max(1, p.GetActorPropertyI(ActPropDef::OwnerMass)));
    };
    ratio = std::clamp(mass(*its) / mass(*mine), 0.5f, 3.f);
  }
  return TruncToInt(float(GetPushRotPart(*Owner(), *pusher)) * ratio * 5);
}

// Needs the start pose that OnSyncTick has stored. The logic jumps to the end at once, while the
// shown pose goes back to the start for OnTick to blend from.
void BePushedLogic::Arrive(Vec3 to, int rot) {
  FrameLogicOwner& owner = *Owner();
  m_iCheckDestRot = FitRotRange(rot);
  owner.SetFrameLogicOwnerParamF(FrameParam::Rot, GameUtil::GetRealRot(m_iCheckDestRot));
  owner.SetFrameLogicOwnerParamV(FrameParam::Location, to);
  // Read back rather than copied from the argument, so that the blend ends where the owner really
  // is.
  m_vCheckDestPos = owner.GetFrameLogicOwnerParamV(FrameParam::Location);
  owner.ShowPose(m_vCheckPointPos, GameUtil::GetRealRot(m_iCheckPointRot));
}

void BePushedLogic::OnTick(int deltaTime) {
  // Before the first OnSyncTick the frame length may not be set; the check also prevents a
  // division by zero below.
  if (!IsStarted() || Finished() || !Owner() || m_iTurnTimeCounter <= 0) return;
  m_iCurTimeCounter += OnTickStep(deltaTime) * m_nDoStepTickCount;
  // 25 of 50 ms gives 0.5, the pose halfway.
  const float share = float(m_iCurTimeCounter) / float(m_iTurnTimeCounter);
  Owner()->ShowPose(
      Lerp(m_vCheckPointPos, m_vCheckDestPos, share),
      GameUtil::Angle0To360(GameUtil::LerpAngle(float(m_iCheckPointRot) / 1000, float(m_iCheckDestRot) / 1000, share)));
}

// Sends the position after a push to the other clients.
void BePushedLogic::BroadcastDestPosAndRot(const PenBoxInfo* contact) {
  FrameLogicOwner& owner = *Owner();
  if (!Owner()->IsDrivenHere() || SinceRelive(owner) < kQuietAfterRelive) return;
  LockStepManager& engine = LockStepManager::Instance();
  const auto* moving = FrameLogicManager::Instance().GetOwnerFrameLogicByType<MoveAndRotLogic>(owner);
  const float rot = GameUtil::GetRealRot(m_iCheckDestRot);
  // A plain location is enough if nothing was touched or no driving logic runs; otherwise the
  // message also carries speeds and the order lists, which come from that logic.
  if (!moving || !contact) {
    engine.AddAction(SyncLocationFrameAction(owner.GetLogicOwnerGUID(), m_vCheckDestPos,
                                             SyncLocationFrameAction::SyncLocationSource::CollidePush, rot, false));
    return;
  }
  SyncCollisionAction action;
  action.m_iGuid = owner.GetLogicOwnerGUID();
  action.GameTurn = Now();
  action.m_vSyncPos = m_vCheckDestPos;
  action.m_iRot = m_iCheckDestRot;
  if (const ActorProperty* speeds = owner.GetActorProperty()) {
    action.m_fMoveSpeed = float(speeds->GetActorPropertyI(ActPropDef::CurMoveSpeed));
    action.m_fRotSpeed = float(speeds->GetActorPropertyI(ActPropDef::CurRotSpeed));
    action.m_fShiftSpeed = float(speeds->GetActorPropertyI(ActPropDef::CurShiftSpeed));
  }
  action.m_bLastCollision = true;
  const Ref<VehicleBase> other = VehicleOf(contact->Col);
  // Vehicle 10 becomes -261: ids from 0 up map to -251 and below.
  action.m_iColliderID = other ? -other->GetVehicleID() - 251 : SyncCollisionAction::FRICTION_SCESNE;
  action.m_vHitNormal = contact->Normal;
  action.m_iCurOrderList = moving->GetOrderList();
  action.m_iCurDirList = moving->GetDirList();
  action.m_iCurStatList = moving->GetStatList();
  // Must come before the move in the next line, which may empty the action.
  owner.SetLastSyncCollisionAction(action);
  engine.AddAction(std::move(action));
}

// ---- end

void BePushedLogic::NoCollideThisTime() {
  // The count grows only where the vehicle is driven; elsewhere this test never ends the logic.
  if (Owner()->IsDrivenHere() && ++m_iNoCollideCount >= MAX_NO_COLLIDE_COUNT) OverLogic();
}

void BePushedLogic::OnSelfLogicOver() {
  FrameLogicOwner* owner = Owner();
  if (!owner) return;
  // Done on every client, hence before the check below, so that no marks outlive this logic.
  LockStepManager::RemoveLogicOwnerBePushedInfo(owner->GetLogicOwnerGUID());
  if (!Owner()->IsDrivenHere()) return;
  Stop();
  if (SinceRelive(*owner) < kQuietAfterRelive) return;
  LockStepManager::Instance().AddAction(
      SyncLocationFrameAction(owner->GetLogicOwnerGUID(), owner->GetFrameLogicOwnerParamV(FrameParam::Location),
                              SyncLocationFrameAction::SyncLocationSource::CollidePushEnd,
                              owner->GetFrameLogicOwnerParamF(FrameParam::Rot), false));
}

// The hash takes in only the bits and their order; the names appear just in the kept list.
void BePushedLogic::DescribeState(LogicState& state) const {
  FrameLogic::DescribeState(state);
  state("NoCollideCount", m_iNoCollideCount);
  state("CheckPointPos", m_vCheckPointPos);
  state("CheckDestPos", m_vCheckDestPos);
  state("CheckDestRot", m_iCheckDestRot);
}
