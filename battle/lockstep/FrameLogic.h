#pragma once

#include "base/Bytes.h"
#include "battle/lockstep/ControlEvent.h"
#include "battle/lockstep/FrameLogicOwner.h"

#include <map>
#include <vector>

// One deterministic behaviour of one owner: its movement, its turret, a push that it suffers, a shell's flight. Actions
// create logics and give them orders; FrameLogicManager steps them. Times are whole milliseconds.
//
//   auto& logic = FrameLogic::CreateFrameLogic<MoveAndRotLogic>(owner, GameTurn);
//   logic.ApplyOrder(order, GameTurn, now, false);
//
// A logic that keeps records can go back: an order that arrives late restores the state of its game frame, and the
// frames since then run again.
class FrameLogic {
public:
  static constexpr int m_nDoStepTickCount = 5;  // ms of a fixed step

  virtual ~FrameLogic() = default;
  template <std::derived_from<FrameLogic> T> static T& CreateFrameLogic(FrameLogicOwner& owner, int predectTurn);

  // ---- what a logic does
  // Starts the logic. Call this base function first, then notify the owner.
  virtual void Init(FrameLogicOwner& owner, int predectTurn);
  virtual ControlEvent GetLogicType() const = 0;
  // Called before any vehicle moves in a game frame: finds collisions near the owner, for its GetFrameCollideResult.
  virtual void CalcOwnerCollideResult() {}
  // At each game frame's start: computes where the owner will be at its end. `_bRestoreUpdate`: the frame runs again.
  virtual void OnSyncTick(int /*gameTurn*/, int /*deltaTime*/, bool /*_bRestoreUpdate*/) {}
  // Between game frames, for the display. May be called before the first OnSyncTick.
  virtual void OnTick(int deltaTime) = 0;
  virtual void OnSelfLogicOver() {}
  virtual void DescribeState(LogicState& state) const;

  // Records. A logic without them returns false, and is never rolled back.
  virtual bool IsLogicRecordEnable() const { return false; }
  virtual Bytes GetLogicRecord(int /*turnID*/) { return {}; }
  virtual void RecoverLogicStateTo(int /*turnID*/) {}

  // Whether an order changes anything, and how it is applied.
  virtual bool JudgeNeedSyncUpdate(int /*order*/, int /*predectTurn*/, int /*curTurn*/) { return false; }
  virtual void OnApplyOrderSync(int /*order*/, int /*predectTurn*/, int /*curTurn*/) {}

  // ---- life
  int GetGuid() const { return m_iGuid; }  // grows with every logic made
  FrameLogicOwner* Owner() const { return m_rLogicOwner; }
  int GetFrameLogicBornTurn() const { return m_iGameTurnOnBorn; }  // of the action that made it
  bool IsStarted() const { return m_bStarted; }
  bool Finished() const { return m_bFinished; }
  void FinishLogic() { m_bFinished = true; }  // the next tick removes it
  void OverLogic() {
    OnSelfLogicOver();
    FinishLogic();
  }
  bool BSyncUpdating() const { return m_bSyncUpdating; }  // earlier frames are running again
  void SetRunTime(int tickedTime) { m_iTickedTime = tickedTime; }

  // ---- steps
  void PreTick(int turnID, int deltaTime, bool _bRestoreUpdate);
  int OnTickStep(int deltaTime);  // how many fixed steps are due

  // ---- orders and replay
  // An order of game frame `predectTurn` that arrives in `curTurn`. `bInterrupt` applies recorded orders again.
  void ApplyOrder(int order, int predectTurn, int curTurn, bool bInterrupt);
  void SyncUpdate(int predectTurn, int curTurn, bool bInterrupted);  // runs the frames after predectTurn again
  void RecordLogicState(int turnID);
  bool CheckRecoverLogicState(int predectTurn, int curTurn);  // false: the record that it needs no longer exists
  const Bytes* GetRecord(int turnID) const;

private:
  friend class FrameLogicManager;
  void OverLogicClear();
  void AddRecordOrder(int turnID, int order);
  void RemoveUselessRecordOrder();
  void FixOrder(int turnID);
  void SyncUpdateOnTurn(int turnID);
  void MarkOrder(int order);

  FrameLogicOwner* m_rLogicOwner = nullptr;
  int m_iGuid = 0;
  int m_iGameTurnOnBorn = 0;
  int m_iTickedTime = 0, m_nCurrentDoStepCount = 0;
  bool m_bStarted = false, m_bFinished = false, m_bSyncUpdating = false;
  std::map<int, Bytes> m_mrLogicParamRecords;             // by game frame
  std::map<int, std::vector<int>> m_meLogicOrderRecords;  // by the game frame in which they take effect
};

#include "battle/lockstep/FrameLogicManager.h"

template <std::derived_from<FrameLogic> T> T& FrameLogic::CreateFrameLogic(FrameLogicOwner& owner, int predectTurn) {
  auto logic = std::make_shared<T>();
  T& made = *logic;
  made.Init(owner, predectTurn);
  FrameLogicManager::Instance().AddFrameLogic(std::move(logic));
  return made;
}
