#pragma once

#include "battle/lockstep/AverageCalculator.h"
#include "battle/lockstep/FrameLogicOwner.h"
#include "battle/lockstep/PenBoxInfo.h"
#include "battle/lockstep/PendingAction.h"
#include "battle/lockstep/PredictingAction.h"
#include "battle/lockstep/SyncComfirm.h"
#include "battle/lockstep/SyncFrameActionBase.h"
#include "core/state/RunDatas.h"
#include "core/util/Random.h"
#include "engine/component.h"

#include <algorithm>
#include <functional>
#include <map>
#include <optional>
#include <vector>

constexpr int kGameFrameMs = 50;  // the usual length of a game frame; a server may set another one

// Settings that outlive a scene's engine: the lobby sets them before the battle's scene is loaded.
struct LockStepSettings : RunDatas<LockStepSettings> {
  int ServerSyncFrameLenght = -1;                    // ms, as last set by a server; -1: never set
  int ServerSyncPerLockStepTurn = -1;                // game frames per turn, also set by a server
  int FirstFrameLength = kGameFrameMs;               // ms, with which a run starts
  int MaxPlayerCount = 0, BackupMaxPlayerCount = 0;  // the second waits for RestoreMaxPlayerCount; 0: none

  // All random numbers that the logic uses; effects have their own.
  Rand random{1};

  // The longest game frame since the last turn, in ms, which is sent to all players with each turn. Recordings set
  // their own value, because the length of offline frames depends on it.
  std::function<int(int turnID, int measured)> runtime = [](int, int measured) { return measured; };

  // The vehicle with this id, as the engine knows it; both null when there is none. `Battlefield` answers.
  struct Owner {
    FrameActionOwner* action = nullptr;
    FrameLogicOwner* logic = nullptr;
  };
  std::function<Owner(int guid)> owner = [](int) { return Owner{}; };

  // Shows the briefing of a special battle once all players have loaded; the briefing calls DoPlayerLoadOver when the
  // player has seen it. False: there is none, and the battle can begin.
  std::function<bool()> briefing = [] { return false; };

  bool playerDrives = true;  // false while a recording gives the player's orders

  // What recordings listen to: a run has been prepared; a game frame has ended and the logic's state is complete; the
  // player gave an order between game frames, or one that joined a collision of their vehicle.
  VoidFunctionCallback onRunStart, onGameFrame;
  Callback<void(const SyncFrameActionBase&)> onPlayerAction;
  Callback<void(int guid, int order)> onMergedOrder;
};

// The clock and the turns of a battle. All clients run the same logic in game frames of a fixed length, and a turn is a
// few of them. A turn begins only when the server has confirmed the one before; then all clients apply the same actions
// in the same game frame.
//
//   LockStepManager::Instance().AddAction(std::move(action));  // runs everywhere in its game frame
class LockStepManager : public engine::Component {
public:
  static LockStepManager& Instance();  // of the running scene, made when there is none

  static constexpr int FirstLockStepTurnID = 0;
  static constexpr int MaxRunTimeAverage = 80;  // ms
  static constexpr int MAX_STACK_TURN_COUNT = 3;
  enum class ConnectState : std::int32_t { Normal, Reconnect, LookBattle };

  // ---- running
  void PrepareGame(int gameTurnID, int stepTurnID, int frameLength, int gameFrame);  // starts a run, or starts it again
  void PlayOffline();  // no server: the own empty action confirms each turn
  void Pause() { m_bReady = false; }
  void Resume() { m_bReady = true; }
  void Reset();  // ends the run
  bool IsReady() const { return IsPlayerFull() && m_bReady; }
  void OnUpdate() override;

  // ---- time. A game frame is one step of the logic; fields named GameTurn count them.
  int GameTurn() const { return m_nGameFrameTurnCount; }
  // Since a game frame. The same for all players, because each frame counts as long as usual.
  float SecondsSince(int gameTurn) const { return float(GameTurn() - gameTurn) * (kGameFrameMs / 1000.f); }
  int LockStepTurnID() const { return m_nLockStepTurnID; }
  int FrameLength() const { return m_iFrameLength; }  // ms
  int FramePerTurn() const { return m_iGameFramesPerLockstepTurn; }
  int LockTurnCount() const { return int(1 / m_fTurnLength); }  // turns a second
  int NewFrameLength = kGameFrameMs;                            // ms; holds from the next turn on
  void SetSyncServerFrameLengthAndPerLockStepTurnFrameCount(int FrameLength, int StepTurnFrameCount,
                                                            bool bCacheSyncServerData);
  void SetGameFrameLength(int len);
  void SetStepTurnID(int stepTurnID);
  void SetGameTurn(int gameTurn) { m_nGameFrameTurnCount = gameTurn; }
  void AddGameTurnFrameLength();                               // this length holds from here on
  int GetGameTurnFrameLength(int gameTurn) const;              // ms, as it was then
  int GetGameTurnFrameLengthDuring(int begin, int end) const;  // the sum, without `end`
  void SyncRuntimeAverage(int avgValue) { m_rRuntimeAverage.SyncSetAverageValue(avgValue); }

  // ---- players
  int LocalPlayerGuid = -1;  // of the own vehicle
  void NewPlayerJoin() { ++m_nAllPlayerNum; }
  void RemovePlayer() { --m_nAllPlayerNum; }
  void ForceAllPlayerIn() { m_nAllPlayerNum = std::max(2, MaxPlayerCount()); }  // 1: no player has joined yet
  void NewPlayerLoadOver();
  void DoPlayerLoadOver();  // tells the server that loading is over, once per run
  bool IsPlayerFull() const { return EnoughPlayers(m_nAllPlayerNum); }
  bool IsAllPlayerLoaded() const { return m_nLoadedPlayerNum > 0 && m_nLoadedPlayerNum >= MaxPlayerCount(); }
  int PlayerCount() const { return m_nAllPlayerNum; }
  static int MaxPlayerCount() { return LockStepSettings::Ins().MaxPlayerCount; }
  static void SetMaxPlayerCount(int count) { LockStepSettings::Ins().MaxPlayerCount = count; }
  static void SetBackupMaxPlayerCount(int count) { LockStepSettings::Ins().BackupMaxPlayerCount = count; }
  static void RestoreMaxPlayerCount();

  // The vehicle with this id; null when there is none.
  static FrameActionOwner* GetActionOwner(int guid) { return LockStepSettings::Ins().owner(guid).action; }
  static FrameLogicOwner* GetLogicOwner(int guid) { return LockStepSettings::Ins().owner(guid).logic; }
  FrameLogicOwner* GetLocalPlayerLogicOwner() const { return GetLogicOwner(LocalPlayerGuid); }

  // ---- actions
  // Queues an action of this client for sending. It is dropped if its owner already has a similar one in flight, or
  // while the run isn't ready or waits.
  template <std::derived_from<SyncFrameActionBase> A> bool AddAction(A action) {
    return Offer(std::make_shared<A>(std::move(action)));
  }
  bool Offer(FrameActionPtr action);
  // Only sends it to the other clients: this client has already applied it.
  void SendOnly(const SyncFrameActionBase& action) { NetSendAction(action, m_nLockStepTurnID); }
  void ApplyAction(FrameActionPtr action, int playerGuid, int turnID);  // for actions of any player
  void NotifyMergedOrder(int guid, int order) const;
  void ComfirmTurnSelf(int turnID);
  // Removes the actions, logics and locks of a vehicle that leaves, is destroyed or respawns.
  void RemoveOwnerRelative(int playerGuid);
  void RemoveOwnerAction(int playerGuid);
  // Only those of this vehicle that are stamped for a game frame.
  void RemoveOwnerActionIf(int guid, const std::function<bool(const SyncFrameActionBase&)>& drops);

  // ---- reconnecting
  ConnectState EConnectState = ConnectState::Normal;
  // Until this turn, only empty actions are sent. `bComfirm` sends them for this turn and the next one.
  void SetPredictLockStepTurnID(int turnID, bool bComfirm);
  bool IsWaitingForPredictTurn();
  bool IsLockstepTurnStacked() const { return m_nStackLockStepTurnID > 0; }  // the server is turns ahead

  // ---- vehicles without player that this client drives and computes. All that it does for one begins and ends here.
  void ReceiveRegistAICollideInfo(int predectTurn, std::vector<int> aiList);  // from this game frame on
  void RegistCollideAI(std::vector<int> aiList);
  bool IsCollideRegist(int guid) const;

  // ---- marks that vehicles leave on those that they push, by the pushed one's id; a collider has one
  static void AddLogicOwnerBePushedInfo(int guid, const PenBoxInfo& rInfo);
  static const std::vector<PenBoxInfo>& GetLogicOwnerBePushedInfo(int guid);
  static void RemoveLogicOwnerBePushedInfo(int guid);
  static void ResetLogicOwnerBePushedInfo();

  void OnAppFocusChange(bool bOnFocus);  // the program was paused or continues
  void SyncControlType();                // sends how the player steers

  // ---- Nothing in the game calls what follows.
  void ForceLockStepReady();
  const std::vector<int>& GetRegistedCollideAIList() const { return m_liRegistedCollideAI; }

private:
  bool EnoughPlayers(int count) const;
  void ResetRefrences();

  void RunGameByTime(float time);
  void CatchUp();
  void GameFrameTurn();
  bool LockStepTurn();
  bool NextTurn();
  void UpdateGameFrameRate();

  void SendPendingAction(int turnID, FrameActionPtr action);
  void SendNoAction(int turnID);
  void Stamp(SyncFrameActionBase& action, int turnID);
  void NetSendAction(const SyncFrameActionBase& action, int targetTurnID);
  void SendMoveStateAction(int turnID);
  void ProcessActions(int turnID);
  void PredictAction();
  void ProcessAction(SyncFrameActionBase& action, int playerID, int turnID, int delayTime);
  static void Drop(const SyncFrameActionBase& action);

  struct FrameLengthRecord {
    int GameTurn, FrameLength;  // holds from this game frame on
  };
  struct RegistAICollideInfo {
    int PredectGameTurn;
    std::vector<int> AIList;
  };

  int m_nLockStepTurnID = FirstLockStepTurnID;
  int m_nStackLockStepTurnID = -1;            // the newest turn that was confirmed ahead of time; -1: none
  int m_nPredictLockStepTurnID = -1;          // only empty actions are sent until then; -1: free
  std::optional<SyncComfirm> m_rSyncComfirm;  // these three: while there is a run
  std::optional<PendingAction> m_rPendingAction;
  std::optional<PredictingAction> m_rPredictingAction;
  int m_nAllPlayerNum = 1;     // joined; online it begins at 1
  int m_nLoadedPlayerNum = 0;  // vehicles that are loaded
  bool m_bLoadOverSent = false;
  bool m_bOffLine = false, m_bReady = false;
  bool m_bInGameFrames = false;  // the logic is running, so orders that are given now don't come from the player

  int m_nCurrentFrameRuntime = 0;  // ms; the longest game frame since the last report
  double m_fProcessTime = 0;       // s; spent on actions in this game frame
  AverageCalculator m_rNetworkAverage, m_rRuntimeAverage;

  float m_fTurnLength = 0.1f;  // s
  int m_iGameFramesPerLockstepTurn = 4;
  int m_iGameFrame = 0;          // place of the next game frame in its turn; 0 opens one
  float m_fAccumilatedTime = 0;  // s that aren't game frames yet
  int m_iFrameLength = kGameFrameMs;
  int m_nGameFrameTurnCount = 0;
  int m_nReportedGameTurn = 0;  // in which the own vehicle's position was last sent, or didn't change
  int m_iTurnLenMulFromFrame = 4;
  std::vector<FrameLengthRecord> m_lsFrameLengthRecords;
  std::vector<int> m_liRegistedCollideAI;
  std::optional<RegistAICollideInfo> m_rRegistAICollideInfo;
};
