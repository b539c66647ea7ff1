// LockStepManager: how actions are created, sent two turns ahead, queued and run.
#include "base/Clock.h"
#include "battle/actions/ControlActions.h"
#include "battle/lockstep/FrameLogicManager.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/lockstep/NoAction.h"
#include "battle/movement/MoveAndRotLogic.h"
#include "battle/vehicle/ActorProperty.h"
#include "core/setting/ControlChoices.h"
#include "net/session/NetSubsystem.h"

#include <algorithm>

using namespace PROTO_FRAME_SyncAction;

namespace {

// Measures the time that a scope takes, and adds it to `sum`.
class ScopeTimer {
public:
  explicit ScopeTimer(double& sum) : sum_(sum) {}
  // Adds the time on every way out of the scope, early returns included; `sum` has to outlive the
  // timer.
  ~ScopeTimer() { sum_ += Clock::Now() - start_; }

private:
  double& sum_;
  double start_ = Clock::Now();
};

bool IsNoAction(const SyncFrameActionBase& action) { return action.Command() == SM_NO_ACTION; }

}  // namespace

// ---- actions of this client

bool LockStepManager::Offer(FrameActionPtr action) {
  // The lock lets one action of each kind be under way per owner. It is taken here, and Drop
  // releases it once the action has run or is removed; until then further offers of the kind are
  // refused.
  const FrameActionOwner* owner = action->GetActionOwner();
  if (!owner || !IsReady() || IsWaitingForPredictTurn()) return false;
  FrameActorState& lock = FrameLogicManager::Instance().GetActionLock(*owner);
  if (lock.IsActorHaveState(action->GetActionLockValue())) return false;
  lock.SetActorState(action->GetActionLockValue(), true, -1);
  // Orders that arise while game frames are computed aren't reported to the settings' callback.
  if (!m_bInGameFrames) LockStepSettings::Ins().onPlayerAction(*action);
  // Two turns ahead leaves time for the action to reach the other clients: one given in turn 10 is
  // sent for turn 12.
  SendPendingAction(m_nLockStepTurnID + 2, std::move(action));
  return true;
}

void LockStepManager::SendPendingAction(int turnID, FrameActionPtr action) {
  // An action that can't be sent has to give back the lock that Offer took, or its owner could
  // send no more of this kind.
  if (IsWaitingForPredictTurn() || !GetLocalPlayerLogicOwner()) return Drop(*action);
  Stamp(*action, turnID);
  // Queued here at once, without waiting for the server. The pointer is copied, not moved, because
  // the sending below still needs the action.
  ApplyAction(action, LocalPlayerGuid, turnID);
  NetSendAction(*action, turnID);
}

// Tells the others that this client has finished its orders for the turn. It doesn't pass through
// SendPendingAction, so it goes out even while the client waits for a predicted turn.
void LockStepManager::SendNoAction(int turnID) {
  const auto action = std::make_shared<NoAction>();
  Stamp(*action, turnID);
  // Only this action reports the longest game frame, so it is reset only here.
  const int longest = std::min(std::exchange(m_nCurrentFrameRuntime, 0), MaxRunTimeAverage);
  action->RuntimeAverage = LockStepSettings::Ins().runtime(turnID, longest);
  if (!GetLocalPlayerLogicOwner()) return;
  action->m_iGuid = LocalPlayerGuid;
  // Online, the server relays the action back, which confirms the turn.
  if (m_bOffLine) ApplyAction(action, LocalPlayerGuid, turnID);
  NetSendAction(*action, turnID);
}

// In the first two turns the length of a game frame stands in for the network time: a turn length
// of 0.5 with 4 frames gives 125. Later turns take the last timer of the confirmations, or 0 if
// there are none. The lower bound of 1 prevents a division by zero.
void LockStepManager::Stamp(SyncFrameActionBase& action, int turnID) {
  action.NetworkAverage = turnID <= FirstLockStepTurnID + 1
                              ? int(m_fTurnLength * 1000 / float(std::max(1, m_iGameFramesPerLockstepTurn)))
                          : m_rSyncComfirm ? m_rSyncComfirm->GetLastTimer()
                                           : 0;
}

void LockStepManager::NetSendAction(const SyncFrameActionBase& action, int targetTurnID) {
  const MessageObject message = action.GetSerializeData(targetTurnID);
  // A message whose CmdType is 0 isn't sent.
  if (message.CmdType) NetSubsystem::SendNetMessage(SocketType::Socket_Arena, message);
}

// The server needs positions to check hits. Sends that of the player's vehicle after some game frames without an order,
// or at last after half a second: who steers with quick taps gives orders all the time. Those of the AI vehicles that
// this client computes are sent about twice a second.
void LockStepManager::SendMoveStateAction(int turnID) {
  const auto reportOf = [](const FrameLogicOwner& owner) {
    auto* moving = FrameLogicManager::Instance().GetOwnerFrameLogicByType<MoveAndRotLogic>(owner);
    return moving ? moving->GetSendMoveStateActionInfo() : std::nullopt;
  };
  // Adding the guid spreads the reports over the turns, so that they don't all go out together.
  // With a pause of 5, guid 7 reports in turns 3, 8 and 13, guid 8 in turns 2, 7 and 12.
  const int pause = std::max(1, LockTurnCount() / 2);
  for (const int guid : m_liRegistedCollideAI)
    if (const FrameLogicOwner* owner = (turnID + guid) % pause == 0 ? GetLogicOwner(guid) : nullptr)
      if (const auto report = reportOf(*owner)) SendOnly(*report);

  FrameLogicOwner* owner = GetLocalPlayerLogicOwner();
  if (!owner || owner->GetFrameLogicOwnerParamI(FrameParam::IsLookBattle) == 1) return;
  const int quiet = owner->GetFrameLogicOwnerParamI(FrameParam::IsRacingOwner) == 1 ? 6 : 4;
  constexpr int kLongest = 10;  // game frames
  // Waits only while both limits are unmet. With an order in frame 100, a report in frame 95 and
  // `quiet` at 4, frame 103 still waits and frame 104 reports. If orders keep coming, frame 105 is
  // the first that reports, ten after the last one.
  if (GameTurn() - owner->GetFrameLogicOwnerParamI(FrameParam::LastActionGameTurn) < quiet &&
      GameTurn() - m_nReportedGameTurn < kLongest)
    return;
  m_nReportedGameTurn = GameTurn();
  // Unlike the AI reports above, this one takes the way of the player's orders, which also puts it
  // into the local queue.
  if (auto report = reportOf(*owner))
    SendPendingAction(turnID, std::make_shared<SyncMoveStateAction>(std::move(*report)));
}

void LockStepManager::ComfirmTurnSelf(int turnID) {
  if (m_rSyncComfirm) m_rSyncComfirm->AddComfirm(0, turnID);
  SendNoAction(turnID);
}

// With bComfirm, the current turn and the next are confirmed at once, although orders are held
// back until the predicted turn is reached.
void LockStepManager::SetPredictLockStepTurnID(int turnID, bool bComfirm) {
  m_nPredictLockStepTurnID = turnID;
  if (!bComfirm) return;
  SendNoAction(m_nLockStepTurnID);
  SendNoAction(m_nLockStepTurnID + 1);
}

// Also ends the wait, so calling it can change the state. With a target of 20 it returns true up
// to turn 19; in turn 20 it sets the target to -1, which means no wait, and returns false.
bool LockStepManager::IsWaitingForPredictTurn() {
  if (m_nLockStepTurnID >= m_nPredictLockStepTurnID) m_nPredictLockStepTurnID = -1;
  return m_nPredictLockStepTurnID >= 0;
}

// Steering orders that still wait for their game frame are discarded on leaving as well as on
// coming back. Other waiting actions, such as pushes and position reports, stay.
void LockStepManager::OnAppFocusChange(bool bOnFocus) {
  if (!GetLocalPlayerLogicOwner()) return;
  AddAction(FocusChangeAction(LocalPlayerGuid, bOnFocus));
  RemoveOwnerActionIf(LocalPlayerGuid, [](const SyncFrameActionBase& action) {
    return action.Command() == SM_MOVEANDROT_ACTION || action.Command() == SM_DELAY_MOVEANDROT_ACTION;
  });
}

// Sends the player's current choice of control; who only watches the battle has no vehicle to
// control and sends nothing.
void LockStepManager::SyncControlType() {
  FrameLogicOwner* owner = GetLocalPlayerLogicOwner();
  if (IsReady() && owner && owner->GetFrameLogicOwnerParamI(FrameParam::IsLookBattle) != 1)
    AddAction(ChangeControlTypeAction(LocalPlayerGuid, ControlChoices::Buttons()));
}

// Like the callback in Offer, this one isn't called for orders that arise within game frames.
void LockStepManager::NotifyMergedOrder(int guid, int order) const {
  if (!m_bInGameFrames) LockStepSettings::Ins().onMergedOrder(guid, order);
}

// ---- actions of all players

void LockStepManager::ApplyAction(FrameActionPtr action, int playerGuid, int turnID) {
  // Before the queues exist, actions are discarded.
  if (!m_rPendingAction) return;
  if (IsNoAction(*action)) {
    // A NoAction also counts as the player's confirmation of the turn. If it lies at least two
    // turns ahead, it marks how far turns have piled up: in turn 10, one for turn 12 sets the mark
    // and one for turn 11 doesn't.
    m_rSyncComfirm->AddComfirm(playerGuid, turnID);
    if (turnID >= m_nLockStepTurnID + 2) m_nStackLockStepTurnID = turnID;
  }
  // GameTurn decides the queue. Zero or less means that the action runs with its lock-step turn,
  // in ProcessActions; a positive value names the game frame for which PredictAction takes it up.
  if (action->GameTurn <= 0)
    m_rPendingAction->AddAction(std::move(action), turnID);
  else if (m_rPredictingAction)
    m_rPredictingAction->AddAction({std::move(action), playerGuid, turnID}, IsAllPlayerLoaded());
}

void LockStepManager::ProcessActions(int turnID) {
  const ScopeTimer watch(m_fProcessTime);
  int index = 0;
  // Here playerID is the place in the turn's list, not a guid; ProcessAction uses it just for the
  // runtime average. The delay of -1 tells the action that it runs with its turn, not by
  // prediction.
  for (const FrameActionPtr& action : m_rPendingAction->GetActions(turnID)) ProcessAction(*action, index++, turnID, -1);
}

void LockStepManager::PredictAction() {
  const ScopeTimer watch(m_fProcessTime);
  if (!m_rPredictingAction) return;
  m_rPredictingAction->Pick(m_nGameFrameTurnCount);
  bool any = false;
  // The queue is looked up again before each step, because a running action may have removed it.
  while (const auto due = m_rPredictingAction ? m_rPredictingAction->Next() : std::nullopt) {
    const int command = due->sab->Command();
    // An action that comes late gets the time since its own game frame as delay, to catch up. A
    // snapshot gets 0, as it takes its times from its own data.
    const bool snapshot = command == SM_SNAPSHOT_MOVEANDROT_ACTION || command == SM_SNAPSHOT_PATHMOVE_ACTION;
    ProcessAction(*due->sab, due->guid, due->lockTurn,
                  snapshot ? 0 : GetGameTurnFrameLengthDuring(due->sab->GameTurn, m_nGameFrameTurnCount));
    any = true;
  }
  if (any) FrameLogicManager::Instance().FlashFrameLogics();
}

// The lock is released only after the action has taken effect, so a second one of its kind can't
// overtake it.
void LockStepManager::ProcessAction(SyncFrameActionBase& action, int playerID, int turnID, int delayTime) {
  action.ProcessAction(delayTime);
  Drop(action);
  if (IsNoAction(action)) m_rRuntimeAverage.Add(playerID, action.RuntimeAverage, turnID);
}

// ---- removing actions

// Releases the lock, so that the owner can send the next action of this kind.
void LockStepManager::Drop(const SyncFrameActionBase& action) {
  // Actions without an owner, such as a new frame length, hold no lock.
  if (const FrameActionOwner* owner = action.GetActionOwner())
    FrameLogicManager::Instance().GetActionLock(*owner).SetActorState(action.GetActionLockValue(), false, -1);
}

void LockStepManager::RemoveOwnerAction(int playerGuid) {
  std::vector<FrameActionPtr> values;
  // The test also does work: for each action that it selects, it releases the lock and keeps new
  // values for later.
  const auto owned = [&](const FrameActionPtr& action) {
    const FrameActionOwner* owner = action->GetActionOwner();
    if (!owner || owner->GetActionOwnerGUID() != playerGuid) return false;
    if (action->Command() == SM_SYNC_EXTEND_ACTION) values.push_back(action);
    Drop(*action);
    return true;
  };
  // Both queues are emptied before any kept value runs, so the order is that of the pending queue,
  // then that of the predicted one.
  if (m_rPendingAction) m_rPendingAction->RemoveIf(owned);
  if (m_rPredictingAction) m_rPredictingAction->RemoveIf([&](const auto& info) { return owned(info.sab); });
  // The server sends new values only once. Those that still wait take effect now, before any later ones arrive.
  for (const FrameActionPtr& action : values) action->ProcessAction(0);
}

// Searches only the actions that wait for a game frame; those queued by lock-step turn stay. The
// lock of each removed action is released.
void LockStepManager::RemoveOwnerActionIf(int guid, const std::function<bool(const SyncFrameActionBase&)>& drops) {
  if (!m_rPredictingAction) return;
  m_rPredictingAction->RemoveIf([&](const auto& info) {
    if (info.sab->m_iGuid != guid || !drops(*info.sab)) return false;
    Drop(*info.sab);
    return true;
  });
}

// Clears everything that could still move the vehicle. The actions go first, because removing them
// can carry out kept values and touches the action lock, which is taken away last. If the vehicle
// itself is gone, its actions are removed all the same.
void LockStepManager::RemoveOwnerRelative(int playerGuid) {
  if (!IsReady()) return;
  RemoveOwnerAction(playerGuid);
  FrameLogicOwner* owner = GetLogicOwner(playerGuid);
  if (!owner) return;
  // The answer to a collision would find no drive any more, so the vehicle must not go on waiting
  // for it.
  owner->SetWaitForCollision(false);
  if (ActorProperty* properties = owner->GetActorProperty())
    for (const ActPropDef speed :
         {ActPropDef::CurMoveSpeed, ActPropDef::CurRotSpeed, ActPropDef::CurShiftSpeed, ActPropDef::VeticalSpeed})
      properties->SetActorProperty(speed, 0.f);
  FrameLogicManager& logics = FrameLogicManager::Instance();
  logics.RemoveOwnerFrameLogic(*owner);
  logics.RemoveLogicLock(*owner);
  if (const FrameActionOwner* actor = GetActionOwner(playerGuid)) logics.RemoveActionLock(*actor);
}

// ---- contacts with pushing vehicles

namespace {
struct BePushedInfos : RunDatas<BePushedInfos> {
  std::map<int, std::vector<PenBoxInfo>> byGuid;
};
}  // namespace

// Keeps one contact for each Col: a newer one with the same Col replaces the old one instead of
// adding to it.
void LockStepManager::AddLogicOwnerBePushedInfo(int guid, const PenBoxInfo& rInfo) {
  auto& infos = BePushedInfos::Ins().byGuid[guid];
  const auto same = std::ranges::find(infos, rInfo.Col, &PenBoxInfo::Col);
  if (same == infos.end())
    infos.push_back(rInfo);
  else
    *same = rInfo;
}

// A guid without contacts gets an empty list entered, so there is always something to refer to.
// The reference ends when the guid is removed or all contacts are reset.
const std::vector<PenBoxInfo>& LockStepManager::GetLogicOwnerBePushedInfo(int guid) {
  return BePushedInfos::Ins().byGuid[guid];
}

void LockStepManager::RemoveLogicOwnerBePushedInfo(int guid) { BePushedInfos::Ins().byGuid.erase(guid); }
void LockStepManager::ResetLogicOwnerBePushedInfo() { BePushedInfos::Ins().byGuid.clear(); }
