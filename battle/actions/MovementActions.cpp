/*
 * Applies reported positions, collisions, pushes and driving orders to vehicles. Each
 * ProcessAction finds its vehicle by guid and first discards reports that no longer fit, mostly by
 * comparing the action's GameTurn with the start of the current drive or the last correction. What
 * remains goes to the vehicle's MoveAndRotLogic or BePushedLogic, which is created if an order
 * needs it, or straight into its location and rotation. Vehicles driven on this client follow
 * stricter rules, since their own state is ahead of what others report.
 */
#include "battle/actions/MovementActions.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/lockstep/MoveSettings.h"
#include "battle/movement/BePushedLogic.h"
#include "battle/movement/MoveAndRotLogic.h"
#include "battle/movement/PushImpluseInfo.h"
#include "battle/vehicle/ActorProperty.h"
#include "core/util/Geometry.h"
#include "scene/GameActor.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int kAfterRelive = 20;               // game frames after a respawn in which a vehicle can't be pushed
constexpr float kSmallStep = 8, kBigStep = 5;  // metres
constexpr int kBigTurn = 5000;                 // thousandths of a degree

int Now() { return LockStepManager::Instance().GameTurn(); }

FrameLogicOwner* OwnerOf(const SyncFrameActionBase& action) { return LockStepManager::GetLogicOwner(action.m_iGuid); }

template <class T> T* LogicOf(const FrameLogicOwner& owner) {
  return FrameLogicManager::Instance().GetOwnerFrameLogicByType<T>(owner);
}

// On bridges and ramps, a reported position gets the height that the vehicle would reach by driving there.
engine::Vec3 Grounded(FrameLogicOwner& owner, engine::Vec3 place) {
  // Starts from where the vehicle stands now, so it has to run before Location is overwritten.
  GameActor::SmpleTerrainBunkerHeightRevise(owner.GetFrameLogicOwnerParamV(FrameParam::Location), place, place.y);
  return place;
}

bool JustRelived(FrameLogicOwner& owner, int gameTurn) {
  // After a respawn in frame 100, an action for frame 119 still counts as too early, one for frame
  // 120 doesn't.
  return gameTurn - owner.GetFrameLogicOwnerParamI(FrameParam::LastReliveGameTurn) < kAfterRelive;
}

// The second remainder brings negative angles into the range 0 to 359999: -90 degrees gives
// 270000, and 450 degrees gives 90000.
int Thousandths(float degrees) { return (TruncToInt(degrees * 1000) % 360000 + 360000) % 360000; }

void StopAndFinish(auto* logic) {
  if (!logic) return;
  logic->Stop();
  logic->FinishLogic();
}

}  // namespace

// ---- SyncLocationFrameAction

SyncLocationFrameAction::SyncLocationFrameAction(int ctrlGuid, engine::Vec3 p, SyncLocationSource source, float rot,
                                                 bool notLocal)
    : m_vPos(p), m_fSyncRot(rot), bNotLocal(notLocal), m_iSource(source) {
  m_iGuid = ctrlGuid;
  MaskPredict(0);
}

void SyncLocationFrameAction::ProcessAction(int) {
  using enum SyncLocationSource;
  FrameLogicOwner* owner = OwnerOf(*this);
  if (!owner) return;
  const bool pushed = m_iSource == CollidePush || m_iSource == CollidePushEnd;
  // A push from before the respawn would drag the vehicle back to where it was destroyed.
  if (pushed && JustRelived(*owner, GameTurn)) return;
  const engine::Vec3 place = Grounded(*owner, m_vPos);
  const float distance = GameUtil::DistanceWithoutY(owner->GetFrameLogicOwnerParamV(FrameParam::Location), place);
  const auto turn = [&] {
    // A negative rotation means that the report has none, and the vehicle keeps its own.
    if (m_fSyncRot >= 0) owner->SetFrameLogicOwnerParamF(FrameParam::Rot, m_fSyncRot);
  };

  // The end of a drive. The drive is ended before the position is set, so that it can't move the
  // vehicle on from there.
  if (m_iSource == MoveAndRot || m_iSource == ChangeFocus) {
    if (auto* moving = LogicOf<MoveAndRotLogic>(*owner)) {
      if (moving->GetFrameLogicBornTurn() >= GameTurn) return;  // it has started to drive again
      moving->OverLogic();
    }
    // While a push still moves the vehicle, a small difference in place is expected. Below 8 m
    // just the rotation is taken over, so the vehicle doesn't jump.
    const bool beingPushed = MoveSettings::Ins().s_bUsePush && (engine::Length(owner->GetPushImpluseDist(Now())) > 0 ||
                                                                owner->GetPushImpluseRot(Now()) > 0);
    if (beingPushed && distance < kSmallStep) return turn();
  } else if (m_iSource == CollidePushEnd) {
    // A vehicle driven here keeps its push logic, but takes the final place below like the others.
    if (!owner->IsDrivenHere()) StopAndFinish(LogicOf<BePushedLogic>(*owner));
  } else if (m_iSource == CollidePush) {
    const int current = TruncToInt(owner->GetFrameLogicOwnerParamF(FrameParam::Rot) * 1000);
    // During a push, a correction needs both a big step and a big turn: 6 m with a difference of 2
    // degrees changes nothing, 6 m with 10 degrees does. The own vehicle waits for the end of the
    // push.
    if (owner->IsDrivenHere() || distance < kBigStep || std::abs(current - Thousandths(m_fSyncRot)) < kBigTurn) return;
  } else if (m_iSource == ServerForceStop) {
    StopAndFinish(LogicOf<MoveAndRotLogic>(*owner));
    // If its game has just reported where it or a push came to rest, this report would move it back there.
    if (owner->IsDrivenHere())
      LockStepManager::Instance().RemoveOwnerActionIf(m_iGuid, [](const SyncFrameActionBase& action) {
        // The cast gives null for other kinds of action, which therefore stay in the queue.
        const auto* report = dynamic_cast<const SyncLocationFrameAction*>(&action);
        return report && report->m_iSource != ServerForceStop;
      });
  }
  owner->SetFrameLogicOwnerParamV(FrameParam::Location, place);
  turn();
}

// ---- SyncCollisionAction

std::optional<SyncCollisionAction> SyncCollisionAction::InitWithCurrentMoveAndLastCollideData(
    const SyncCollisionAction& other, int mergeOrder) {
  // Builds a new report from the last one: what the drive knows now replaces the old values, the
  // rest is kept from `other`. Without a drive there is nothing to report.
  FrameLogicOwner* owner = OwnerOf(other);
  auto* moving = owner ? LogicOf<MoveAndRotLogic>(*owner) : nullptr;
  if (!moving) return {};
  SyncCollisionAction made = other;
  made.m_vSyncPos = moving->CheckDestPos();
  // A zero vector means that the drive has no checked destination; the vehicle's present location
  // serves instead.
  if (made.m_vSyncPos == engine::Vec3()) made.m_vSyncPos = owner->GetFrameLogicOwnerParamV(FrameParam::Location);
  made.m_iRot = moving->CheckDestRot();
  if (const ActorProperty* speeds = owner->GetActorProperty()) {
    made.m_fMoveSpeed = float(speeds->GetActorPropertyI(ActPropDef::CurMoveSpeed));
    made.m_fRotSpeed = float(speeds->GetActorPropertyI(ActPropDef::CurRotSpeed));
    made.m_fShiftSpeed = float(speeds->GetActorPropertyI(ActPropDef::CurShiftSpeed));
  }
  made.m_iCurDirList = moving->GetDirList();
  made.m_iCurStatList = moving->GetStatList();
  made.GameTurn = Now();
  // Comes last, because it applies the order to the running drive. Speeds, directions and states
  // above are thus those from before the order, and the order list is the one after it.
  made.MergeOrder(mergeOrder);
  return made;
}

// Changes more than this record: the order is carried out by the vehicle's drive, whose order list
// is then copied back.
void SyncCollisionAction::MergeOrder(int orderEvt) {
  FrameLogicOwner* owner = OwnerOf(*this);
  auto* moving = owner ? LogicOf<MoveAndRotLogic>(*owner) : nullptr;
  if (!moving) return;
  moving->OnApplyOrderSync(orderEvt, Now(), Now());
  m_iCurOrderList = moving->GetOrderList();
}

// An order given after a collision is added to the last report, which is then sent again. Without
// an earlier report nothing happens.
void SyncCollisionAction::MergeIntoLast(FrameLogicOwner& owner, int orderEvt) {
  const SyncCollisionAction* last = owner.GetLastSyncCollisionAction();
  if (!last) return;
  LockStepManager& engine = LockStepManager::Instance();
  engine.NotifyMergedOrder(owner.GetLogicOwnerGUID(), orderEvt);
  SyncCollisionAction merged = *last;
  // Set before MergeOrder, which finds the vehicle by this guid.
  merged.m_iGuid = owner.GetLogicOwnerGUID();
  merged.MergeOrder(orderEvt);
  owner.SetLastSyncCollisionAction(merged);
  engine.AddAction(merged);
}

void SyncCollisionAction::ProcessAction(int) {
  FrameLogicOwner* owner = OwnerOf(*this);
  // The own vehicle knows its collisions itself and follows only forced reports.
  if (!owner || (owner->IsLogicOwnerLocal() && !m_bForce)) return;
  const bool waits = owner->IsWaitingForCollisionInfo();
  // For a registered AI vehicle, a report counts only while it waits for one.
  if (LockStepManager::Instance().IsCollideRegist(m_iGuid)) {
    if (!waits) return;
  } else if (!owner->IsLogicOwnerLocal()) {
    const int last = owner->GetLastSyncCollideGameTurn();
    // Prevents an older report from undoing a newer one. If the last was for frame 200, one for
    // 199 is ignored, one for 201 is taken, and another for 200 is taken only if the vehicle waits
    // or the report is marked as the last.
    if (GameTurn < last || (GameTurn == last && !waits && !m_bLastCollision)) return;
  }
  auto* moving = LogicOf<MoveAndRotLogic>(*owner);
  // Without a drive nobody would take up the report, so the wait has to end here.
  if (!moving) return owner->SetWaitForCollision(false);
  // The report belongs to an earlier drive.
  if (GameTurn < moving->GetFrameLogicBornTurn()) return;
  if (GameTurn == moving->GetFrameLogicBornTurn()) m_bLastCollision = true;
  m_vSyncPos = Grounded(*owner, m_vSyncPos);
  moving->OnSyncCollide(*this, Now());
  // Noted only for reports that were applied; later reports and pushes are measured against it.
  owner->SetLastSyncCollideGameTurn(GameTurn);
}

// ---- SyncMoveStateAction

void SyncMoveStateAction::ProcessAction(int) {
  FrameLogicOwner* owner = OwnerOf(*this);
  if (!owner || owner->IsDrivenHere()) return;
  // Puts a copy back into the queue for the frame after the report: with m_iSyncTurn 300 it gets
  // GameTurn 301. The positive value leads ApplyAction to the queue by game frame, and on the
  // second run this branch is passed over.
  if (GameTurn == 0) {  // orders that arrived together with the report have to run first
    auto report = std::make_shared<SyncMoveStateAction>(*this);
    report->GameTurn = m_iSyncTurn + 1;
    return LockStepManager::Instance().ApplyAction(std::move(report), m_iGuid, 0);
  }
  if (auto* moving = LogicOf<MoveAndRotLogic>(*owner)) moving->OnSyncMoveState(*this, Now());
}

// ---- SyncPushAction

SyncPushAction::SyncPushAction(int ctrlGuid, int pushPower, int pusherID, int pushAngle, int rotPart)
    : m_iPushPower(pushPower), m_iPusherID(pusherID), m_iPushAngle(pushAngle), m_iRotPart(rotPart) {
  m_iGuid = ctrlGuid;
  MaskPredict(-2);
}

void SyncPushAction::ProcessAction(int) {
  FrameLogicOwner* owner = OwnerOf(*this);
  if (!owner || JustRelived(*owner, GameTurn)) return;
  // A late push doesn't repeat frames of a vehicle that this client drives, which would make it jump, nor those before
  // its last correction.
  const int start = std::max(GameTurn, owner->IsDrivenHere() ? Now() - 1 : owner->GetLastSyncCollideGameTurn());
  auto* moving = LogicOf<MoveAndRotLogic>(*owner);
  if (m_iPushPower > 0) {
    PushImpluseInfo push;
    push.m_iPredectTurnID = start;
    push.m_iPushPower = m_iPushPower;
    push.m_iPushAngle = m_iPushAngle;
    push.m_iRotPart = m_iRotPart;
    push.m_iPusherID = m_iPusherID;
    // A running drive takes up the push through order 0, but only if the push was accepted.
    if (owner->AddPushImpluse(push) && moving) moving->ApplyOrder(0, start, Now(), true);
  }
  // A standing vehicle has no logic that could move it, so one is created for the push. If a push
  // logic is already there, it goes on.
  if (!moving && !LogicOf<BePushedLogic>(*owner))
    FrameLogic::CreateFrameLogic<BePushedLogic>(*owner, start).ApplyOrder(0, start, Now(), false);
}

// ---- DelayMoveAction

void DelayMoveAction::ProcessAction(int) {
  FrameLogicOwner* owner = AcceptingLogicOwner();
  if (!owner) return;
  const bool local = owner->IsLogicOwnerLocal();
  // The own vehicle is put back to where the order was given before its new drive is created, so
  // the drive starts from there.
  if (local) {
    owner->SetFrameLogicOwnerParamV(FrameParam::Location, m_vStartPos);
    owner->SetFrameLogicOwnerParamF(FrameParam::Rot, GameUtil::GetRealRot(Thousandths(m_fStartRot)));
  }
  auto* moving = LogicOf<MoveAndRotLogic>(*owner);
  // Also empties `moving`, so that the next line creates a new drive. Other vehicles go on with
  // the drive they have.
  if (local) StopAndFinish(std::exchange(moving, nullptr));
  if (!moving) moving = &FrameLogic::CreateFrameLogic<MoveAndRotLogic>(*owner, GameTurn);
  moving->SetConfig();
  // The saved state has to be restored before the order is applied, or the order would act on a
  // fresh drive.
  if (local && m_abSnapShotData.size() > 1)
    moving->RecoverRunTimeStateByData(m_abSnapShotData, m_iCurTimeCounter, m_iTurnTimeCounter);
  moving->ApplyOrder(m_eOrder, GameTurn, Now(), false);
}

// ---- SnapshotMoveAndRotAction

void SnapshotMoveAndRotAction::ProcessAction(int) {
  FrameLogicOwner* owner = AcceptingLogicOwner();
  if (!owner) return;
  auto* moving = LogicOf<MoveAndRotLogic>(*owner);
  // Someone whose drive this client hasn't seen begin gets one here, starting at the frame of the
  // snapshot.
  if (!moving) moving = &FrameLogic::CreateFrameLogic<MoveAndRotLogic>(*owner, GameTurn);
  moving->SetConfig();
  if (ActorProperty* properties = owner->GetActorProperty())
    properties->SetActorProperty(ActPropDef::ControlType, m_bIsControlAuto);
  // Runs after the configuration and the control type are set, so that the snapshot is taken up
  // under them.
  moving->OnSyncSnapshot(m_abSnapshotData, m_iCurRunTime, m_iFrameRunTime, GameTurn, Now());
}
