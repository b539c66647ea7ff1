/*
 * Turns engine time into game frames and groups these into turns that wait for confirmation.
 * OnUpdate passes the elapsed time to RunGameByTime, which calls GameFrameTurn for each frame
 * length that has accumulated; the first game frame of a turn goes through LockStepTurn, where
 * actions are sent and applied. PrepareGame has to come first, because turns can't advance without
 * the objects that ResetRefrences makes. The rest counts joined and loaded players, remembers past
 * frame lengths and hands over the vehicles that this client drives.
 */
#include "battle/lockstep/LockStepManager.h"

#include "base/Guard.h"
#include "battle/lockstep/FrameLogicManager.h"
#include "battle/lockstep/MoveSettings.h"
#include "core/event/TimerSubsystem.h"
#include "core/state/ArenaMatch.h"
#include "core/state/GlobalDatas.h"
#include "engine/engine.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FRAME_SyncAction.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

// The manager of the running scene, which is destroyed when the scene changes.
struct Current : RunDatas<Current> {
  Ref<LockStepManager> manager;
};

void CountNoActions(int count) {
  NoActionCounts::Ins().ReceiveNoActionCount = NoActionCounts::Ins().SendNoActionCount = count;
}

}  // namespace

LockStepManager& LockStepManager::Instance() {
  Ref<LockStepManager>& manager = Current::Ins().manager;
  if (manager) return *manager;
  manager = engine::Node::New("_LockStepManager_")->Add<LockStepManager>();
  const LockStepSettings& settings = LockStepSettings::Ins();
  manager->m_iFrameLength = settings.FirstFrameLength;
  // What a server set in an earlier scene still holds. At -1 the manager keeps its own default of
  // 4 game frames per turn.
  if (settings.ServerSyncPerLockStepTurn > 0)
    manager->SetSyncServerFrameLengthAndPerLockStepTurnFrameCount(settings.ServerSyncFrameLenght,
                                                                  settings.ServerSyncPerLockStepTurn, false);
  manager->NewFrameLength = settings.FirstFrameLength;
  return *manager;
}

// ---- start and end

void LockStepManager::PrepareGame(int gameTurnID, int stepTurnID, int frameLength, int gameFrame) {
  // Comes before ResetRefrences, which sizes the averages by the player count.
  RestoreMaxPlayerCount();
  m_iGameFrame = gameFrame;
  m_fAccumilatedTime = 0;
  SetStepTurnID(stepTurnID);
  SetGameTurn(gameTurnID);
  // Both lengths are set, since online the next turn copies NewFrameLength over the current one.
  NewFrameLength = frameLength;
  SetGameFrameLength(frameLength);
  m_bReady = true;
  ResetRefrences();
  SyncControlType();
  LockStepSettings::Ins().onRunStart();
}

void LockStepManager::ResetRefrences() {
  m_rSyncComfirm.emplace();
  m_rPendingAction.emplace();
  m_rPredictingAction.emplace();
  m_nCurrentFrameRuntime = 0;
  m_rNetworkAverage = {MaxPlayerCount(), int(std::lround(m_fTurnLength * 1000))};
  m_rRuntimeAverage = {MaxPlayerCount(), m_iFrameLength};
  FrameLogicManager::Instance().Reset();
}

void LockStepManager::PlayOffline() {
  m_nAllPlayerNum = m_nLoadedPlayerNum = 0;
  m_bOffLine = true;
  MoveSettings::Ins().s_bUseMutiplyGear = true;
}

void LockStepManager::ForceLockStepReady() {
  if (IsReady()) return;
  m_bReady = true;
  ForceAllPlayerIn();
  ResetRefrences();
}

void LockStepManager::Reset() {
  MoveSettings::Ins().s_bUseMutiplyGear = false;
  m_nPredictLockStepTurnID = LocalPlayerGuid = -1;
  m_bReady = false;
  SetStepTurnID(FirstLockStepTurnID);
  m_nGameFrameTurnCount = m_nReportedGameTurn = 0;
  m_rSyncComfirm.reset();
  m_rPendingAction.reset();
  m_rPredictingAction.reset();
  EConnectState = ConnectState::Normal;
  m_nAllPlayerNum = 1;
  m_nLoadedPlayerNum = 0;
  m_bLoadOverSent = false;
  SetMaxPlayerCount(1);
  ResetLogicOwnerBePushedInfo();
  // A list that still waits for its game frame must not take effect in the next run. The empty
  // list below then takes back the vehicles that were handed over.
  m_rRegistAICollideInfo.reset();
  RegistCollideAI({});
  m_lsFrameLengthRecords.clear();
  FrameLogicManager::Instance().Reset();
}

void LockStepManager::SetStepTurnID(int stepTurnID) {
  m_nLockStepTurnID = stepTurnID;
  // The newest confirmed turn belonged to the old count, so catching up towards it ends.
  m_nStackLockStepTurnID = -1;
  CountNoActions(stepTurnID);
}

// ---- game frames and turns

void LockStepManager::OnUpdate() {
  if (!IsReady()) return;
  m_bInGameFrames = true;
  Guard("LockStepManager", [this] {
    // Offline nothing confirms the turns, so a computer that has slept would drive on for all that time at once.
    constexpr float kLongest = 10;  // s; whoever stood still for longer has lost the connection
    RunGameByTime(std::min(engine::Time().delta, kLongest));
    CatchUp();
  });
  m_bInGameFrames = false;
}

// If the server is turns ahead, runs additional game frames, but only a few turns per engine frame.
void LockStepManager::CatchUp() {
  if (m_nStackLockStepTurnID < 1) return;
  const int start = m_nLockStepTurnID;
  // With turn 100 running and 140 confirmed, the limit is 40 / 5 = 8; a lead of 10 turns gives 2,
  // which is raised to 3. The loop goes on while the progress is at most the limit, so the lead
  // shrinks over several engine frames.
  const int limit = std::max(MAX_STACK_TURN_COUNT, (m_nStackLockStepTurnID - start) / 5);
  // Stops after two calls without progress, since a turn may be unconfirmed. A single one may just fill up a frame's
  // time.
  for (int idle = 0; m_nLockStepTurnID <= m_nStackLockStepTurnID && m_nLockStepTurnID - start <= limit && idle < 2;) {
    // Progress is measured in game frames, because a turn takes several of them and its id stands
    // still in between.
    const int before = m_nGameFrameTurnCount;
    RunGameByTime(float(m_iFrameLength) * 0.001f);
    idle = m_nGameFrameTurnCount == before ? idle + 1 : 0;
  }
  // Otherwise the value stays, and the next engine frame goes on catching up.
  if (m_nLockStepTurnID > m_nStackLockStepTurnID) m_nStackLockStepTurnID = -1;
}

void LockStepManager::RunGameByTime(float time) {
  // With a length of 0 the loop below would subtract nothing and never end.
  if (m_iFrameLength < 1) return;
  FrameLogicManager::Instance().TickFrameLogics();
  // At 50 ms per game frame, 120 ms give two of them, and 20 ms stay for the next call.
  m_fAccumilatedTime += time;
  // Time that passes while a turn is unconfirmed is lost: CatchUp makes up for it.
  while (m_fAccumilatedTime > float(m_iFrameLength) / 1000) {
    GameFrameTurn();
    m_fAccumilatedTime -= float(m_iFrameLength) / 1000;
  }
}

void LockStepManager::GameFrameTurn() {
  // With 4 game frames per turn the place goes 0, 1, 2, 3 and back to 0, which asks for the next
  // turn. If that isn't confirmed, the place stays 0 and no game frame is counted, so the next
  // call asks again.
  if (m_iGameFrame == 0) {
    if (!LockStepTurn()) return;
    m_iGameFrame = 1;
  } else {
    m_iGameFrame = m_iGameFrame + 1 < m_iGameFramesPerLockstepTurn ? m_iGameFrame + 1 : 0;
    // The engine frame's length plus the time spent on actions: 16 ms and 3 ms count as 19.
    const int runtime = int(engine::Time().delta * 1000 + float(m_fProcessTime * 1000));
    m_nCurrentFrameRuntime = std::max(m_nCurrentFrameRuntime, runtime);
    m_fProcessTime = 0;
  }
  ++m_nGameFrameTurnCount;
  // Checked before the logics' PreTick, so the new drivers hold for this whole game frame. A list
  // whose game frame was passed over still applies, since the test isn't for equality.
  if (m_rRegistAICollideInfo && m_rRegistAICollideInfo->PredectGameTurn <= m_nGameFrameTurnCount)
    RegistCollideAI(std::exchange(m_rRegistAICollideInfo, {})->AIList);
  // Uses the count just raised and the length that LockStepTurn may just have changed, so it must
  // follow both.
  AddGameTurnFrameLength();
  FrameLogicManager::Instance().ReSetFrameLogicTickTime(m_iFrameLength);
  PredictAction();
  LockStepSettings::Ins().onGameFrame();
}

bool LockStepManager::LockStepTurn() {
  if (!NextTurn()) return false;
  // Needs the new turn id, and comes before anything else in the turn uses the frame length.
  UpdateGameFrameRate();
  SendNoAction(m_nLockStepTurnID);
  SendMoveStateAction(m_nLockStepTurnID);
  // Actions must meet logics that have completed the last game frame, however many engine frames
  // it was spread over.
  FrameLogicManager::Instance().TickFrameLogicByLeftTime();
  // Applies the actions of the turn before. The first time is in turn 3, for turn 2, so those of
  // turns 0 and 1 are not processed here.
  if (m_nLockStepTurnID >= FirstLockStepTurnID + 3) ProcessActions(m_nLockStepTurnID - 1);
  // After the actions, so that logics which they add are sorted in and get their PreTick in this
  // same game frame.
  FrameLogicManager::Instance().FlashFrameLogics();
  return true;
}

bool LockStepManager::NextTurn() {
  // Nothing has changed at this point, so a refused turn can be tried again later.
  if (!m_rSyncComfirm || !m_rSyncComfirm->ReadyForNextTurn(m_nLockStepTurnID)) return false;
  ++m_nLockStepTurnID;
  m_rSyncComfirm->NextTurn(m_nLockStepTurnID);
  if (m_rPendingAction) m_rPendingAction->NextTurn(m_nLockStepTurnID);
  m_rRuntimeAverage.NextTurn(m_nLockStepTurnID);
  // The awaited turn is reached, and ordinary actions may be sent again.
  if (m_nLockStepTurnID >= m_nPredictLockStepTurnID) m_nPredictLockStepTurnID = -1;
  return true;
}

// Online, the server sets the length of game frames; offline, it depends on how long they take to compute.
void LockStepManager::UpdateGameFrameRate() {
  if (!m_bOffLine) {
    SetGameFrameLength(NewFrameLength);
  } else if (m_nLockStepTurnID % 10 == 0) {
    const int longest = m_rRuntimeAverage.GetMax();
    // The next multiple of 5 above the longest time: 43 ms become 45, and 45 become 50, so there
    // is some reserve even at an exact multiple.
    SetGameFrameLength(longest - longest % 5 + 5);
  }
  // The number of game frames stays and the turn's duration follows their length: 4 of 50 ms make
  // 200 ms, 4 of 45 ms make 180.
  const int length = m_iTurnLenMulFromFrame * m_iFrameLength;
  m_fTurnLength = float(length) / 1000;
  int frames = m_iFrameLength > 0 ? length / m_iFrameLength : 0;
  if (frames >= m_iGameFramesPerLockstepTurn) {
    const int server = LockStepSettings::Ins().ServerSyncPerLockStepTurn;
    // At most two and a half times the server's number, rounded down: 10 for 4, and 7 for 3.
    if (server > 0) frames = std::min(frames, int(float(server) * 2.5f));
  } else if (m_iGameFrame >= frames) {
    m_iGameFrame = 0;
  }
  m_iGameFramesPerLockstepTurn = frames;
}

// ---- lengths of game frames

void LockStepManager::SetGameFrameLength(int len) {
  // Zero means that no length was given, and the current one stays.
  if (len != 0) m_iFrameLength = len;
}

void LockStepManager::SetSyncServerFrameLengthAndPerLockStepTurnFrameCount(int FrameLength, int StepTurnFrameCount,
                                                                           bool bCacheSyncServerData) {
  LockStepSettings& settings = LockStepSettings::Ins();
  if (bCacheSyncServerData) {
    settings.ServerSyncFrameLenght = FrameLength;
    settings.ServerSyncPerLockStepTurn = StepTurnFrameCount;
  }
  m_iGameFramesPerLockstepTurn = m_iTurnLenMulFromFrame = StepTurnFrameCount;
  // FirstFrameLength is a setting that outlives the scene, and it is written even when the
  // server's values aren't cached. NewFrameLength has to match, or the next online turn would
  // bring the old length back.
  settings.FirstFrameLength = m_iFrameLength = NewFrameLength = FrameLength;
  m_fTurnLength = float(StepTurnFrameCount * FrameLength) * 0.001f;
}

void LockStepManager::AddGameTurnFrameLength() {
  // Only changes are recorded, so a long battle at a constant length needs a single entry.
  if (m_lsFrameLengthRecords.empty() || m_lsFrameLengthRecords.back().FrameLength != m_iFrameLength)
    m_lsFrameLengthRecords.push_back({m_nGameFrameTurnCount, m_iFrameLength});
}

int LockStepManager::GetGameTurnFrameLength(int gameTurn) const {
  // Searches from the newest entry. With 50 ms from game frame 1 and 45 ms from 41, frame 40 gives
  // 50 and frame 41 gives 45. A frame before the first entry gets the current length.
  for (auto record = m_lsFrameLengthRecords.rbegin(); record != m_lsFrameLengthRecords.rend(); ++record)
    if (record->GameTurn <= gameTurn) return record->FrameLength;
  return m_iFrameLength;
}

int LockStepManager::GetGameTurnFrameLengthDuring(int begin, int end) const {
  int sum = 0;
  // With those entries, 39 to 42 sums frames 39, 40 and 41: 50 + 50 + 45 = 145 ms. An empty or
  // reversed range gives 0.
  for (int turn = begin; turn < end; ++turn) sum += GetGameTurnFrameLength(turn);
  return sum;
}

// ---- players

// The count starts at 1, so online a count of 1 may mean that no player has joined yet.
bool LockStepManager::EnoughPlayers(int count) const { return (count != 1 || m_bOffLine) && count >= MaxPlayerCount(); }

void LockStepManager::RestoreMaxPlayerCount() {
  LockStepSettings& settings = LockStepSettings::Ins();
  // The held count is used up here, so calling this again changes nothing until a new one is set.
  if (const int held = std::exchange(settings.BackupMaxPlayerCount, 0)) settings.MaxPlayerCount = held;
}

void LockStepManager::NewPlayerLoadOver() {
  ++m_nLoadedPlayerNum;
  RestoreMaxPlayerCount();
  // The flag is set only when the count is complete, because the test before it ends the
  // evaluation otherwise. Vehicles that load later find it set and don't report again.
  if (!IsAllPlayerLoaded() || std::exchange(m_bLoadOverSent, true)) return;
  if (!m_rPredictingAction) m_rPredictingAction.emplace();
  TimerSubsystem::After(0.2, {*this, [this] {
                                const bool comes = !m_bOffLine && EConnectState == ConnectState::Normal &&
                                                   !GlobalDatas::Datas().IsLookBattle && !ArenaMatch::Ins().Running;
                                // The briefing is asked for only in an ordinary online battle. If
                                // it is shown, it must call DoPlayerLoadOver itself; otherwise
                                // that happens here at once.
                                if (!comes || !LockStepSettings::Ins().briefing()) DoPlayerLoadOver();
                              }});
}

void LockStepManager::DoPlayerLoadOver() {
  using namespace PROTO_CMD_TYPE;
  // Read before the state returns to Normal below, since a client that reconnects or watches must
  // send the other message.
  const bool prepared = EConnectState == ConnectState::Normal && !GlobalDatas::Datas().IsLookBattle;
  if (!m_bOffLine)
    NetSubsystem::SendNetMessage(
        SocketType::Socket_Arena,
        prepared ? MessageObject::New(CMD_TYPE_ARENA_ACTION, PROTO_FRAME_SyncAction::CM_FRAME_PREPARE)
                 : MessageObject::New(CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::CM_LOCKSTEP_RESTORE_READY));
  EConnectState = ConnectState::Normal;
  if (m_rPredictingAction) m_rPredictingAction->ProcessDelayPredictingAction();
}

// ---- AI vehicles

void LockStepManager::ReceiveRegistAICollideInfo(int predectTurn, std::vector<int> aiList) {
  // The newest list replaces one that still waits, which would otherwise override it later.
  m_rRegistAICollideInfo.reset();
  if (m_nGameFrameTurnCount >= predectTurn)
    RegistCollideAI(std::move(aiList));
  else
    m_rRegistAICollideInfo = {predectTurn, std::move(aiList)};
}

void LockStepManager::RegistCollideAI(std::vector<int> aiList) {
  // The member is replaced before any HandOver, so IsDrivenHere already gives the new answer
  // inside it. From 4, 5 to 5, 6, vehicle 4 is released, 6 is taken over and 5 hears nothing. Ids
  // without a vehicle are skipped.
  const std::vector<int> before = std::exchange(m_liRegistedCollideAI, std::move(aiList));
  const auto handOver = [](const std::vector<int>& guids, const std::vector<int>& except, bool here) {
    for (const int guid : guids)
      if (FrameLogicOwner* owner = std::ranges::find(except, guid) == except.end() ? GetLogicOwner(guid) : nullptr)
        owner->HandOver(here);
  };
  handOver(before, m_liRegistedCollideAI, false);
  // Loops over a copy, which stays valid if a HandOver registers another list.
  handOver(std::vector(m_liRegistedCollideAI), before, true);
}

bool FrameLogicOwner::IsDrivenHere() const {
  return IsLogicOwnerLocal() || LockStepManager::Instance().IsCollideRegist(GetLogicOwnerGUID());
}

bool LockStepManager::IsCollideRegist(int guid) const {
  return std::ranges::find(m_liRegistedCollideAI, guid) != m_liRegistedCollideAI.end();
}
