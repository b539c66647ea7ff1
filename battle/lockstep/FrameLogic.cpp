/*
 * Steps a logic frame by frame and rolls it back when an order arrives late. ApplyOrder files the
 * order, restores the state of the frame after `predectTurn`, applies the order and lets
 * SyncUpdate run the frames up to the current one again. States and orders are both stored by game
 * frame and dropped after the same span, Keep.
 */
#include "battle/lockstep/FrameLogic.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/lockstep/LogicState.h"
#include "battle/lockstep/SerialMemPool.h"

namespace {

int Now() { return LockStepManager::Instance().GameTurn(); }
// How many game frames records are kept.
int Keep() { return LockStepManager::Instance().FramePerTurn() * 10; }

struct GuidCounter : RunDatas<GuidCounter> {
  int last = 0;
};

void Recycle(Bytes&& record) { SerialMemPool::Ins().RecycleSerialBuffer(std::move(record)); }

}  // namespace

void FrameLogic::Init(FrameLogicOwner& owner, int predectTurn) {
  m_iGuid = ++GuidCounter::Ins().last;
  m_rLogicOwner = &owner;
  m_iGameTurnOnBorn = predectTurn;
}

void FrameLogic::OverLogicClear() {
  // The buffers go back to the pool before the map lets go of them.
  for (auto& [turn, record] : m_mrLogicParamRecords) Recycle(std::move(record));
  m_mrLogicParamRecords.clear();
  m_meLogicOrderRecords.clear();
  if (m_rLogicOwner) m_rLogicOwner->OnFrameLogicStateChange(*this, FrameLogicState::Over);
}

void FrameLogic::DescribeState(LogicState& state) const {
  state("BornTurn", m_iGameTurnOnBorn);
  state("TickedTime", m_iTickedTime);
}

// ---- steps

void FrameLogic::PreTick(int turnID, int deltaTime, bool _bRestoreUpdate) {
  if (m_bFinished) return;
  // Recorded before the step, so a frame's record holds the state at its start. Undoing what came
  // after frame 10 therefore means restoring record 11.
  RecordLogicState(turnID);
  m_bStarted = true;
  OnSyncTick(turnID, deltaTime, _bRestoreUpdate);
}

int FrameLogic::OnTickStep(int deltaTime) {
  m_iTickedTime += deltaTime;
  // Counts steps from the total time, so remainders carry over: ticks of 7 and 4 ms give one step
  // each, and 1 ms waits.
  const int steps = m_iTickedTime / m_nDoStepTickCount;
  return steps - std::exchange(m_nCurrentDoStepCount, steps);
}

// ---- records

const Bytes* FrameLogic::GetRecord(int turnID) const {
  const auto found = m_mrLogicParamRecords.find(turnID);
  return found == m_mrLogicParamRecords.end() ? nullptr : &found->second;
}

void FrameLogic::RecordLogicState(int turnID) {
  // The local vehicle's orders never arrive late, so it needs no records.
  if (!IsLogicRecordEnable() || !m_rLogicOwner || m_rLogicOwner->IsLogicOwnerLocal()) return;
  auto& records = m_mrLogicParamRecords;
  // A frame that runs again already has a record, whose buffer is recycled as the new one replaces
  // it.
  Recycle(std::exchange(records[turnID], GetLogicRecord(turnID)));
  const auto forget = [&records](auto record) {
    Recycle(std::move(record->second));
    records.erase(record);
  };
  // Removes the record exactly Keep frames before this one. The loop after it clears those too far
  // behind the current frame, but leaves at least one.
  if (int(records.size()) > Keep())
    if (const auto old = records.find(turnID - Keep()); old != records.end()) forget(old);
  while (records.size() > 1 && Now() - records.begin()->first > Keep()) forget(records.begin());
}

bool FrameLogic::CheckRecoverLogicState(int predectTurn, int curTurn) {
  if (predectTurn >= curTurn || !IsLogicRecordEnable()) return true;
  const int turn = predectTurn + 1;
  if (!m_mrLogicParamRecords.contains(turn)) {
    // A past frame that is missing among other records can't be restored. If the frame is the
    // current one, or nothing is recorded yet, the present state is taken as its record.
    if (turn < curTurn && !m_mrLogicParamRecords.empty()) return false;
    RecordLogicState(turn);
  }
  RecoverLogicStateTo(turn);
  return true;
}

// ---- orders

void FrameLogic::AddRecordOrder(int turnID, int order) { m_meLogicOrderRecords[turnID].push_back(order); }

void FrameLogic::RemoveUselessRecordOrder() {
  std::erase_if(m_meLogicOrderRecords,
                [now = Now(), keep = Keep()](const auto& orders) { return now - orders.first > keep; });
}

void FrameLogic::MarkOrder(int order) {
  // 16 parts the event from the gear. Order 0 sets no bit.
  if (m_rLogicOwner) FrameLogicManager::Instance().GetLogicLock(*m_rLogicOwner).SetActorState(order, true, 16);
}

void FrameLogic::ApplyOrder(int order, int predectTurn, int curTurn, bool bInterrupt) {
  if (order != 0) {
    RemoveUselessRecordOrder();
    // An order takes effect in the frame after the one it was given in.
    AddRecordOrder(predectTurn + 1, order);
  }
  if (!CheckRecoverLogicState(predectTurn, curTurn)) return;  // the order stays recorded for a later replay
  if (JudgeNeedSyncUpdate(order, predectTurn, curTurn)) OnApplyOrderSync(order, predectTurn, curTurn);
  MarkOrder(order);
  SyncUpdate(predectTurn, curTurn, bInterrupt);
}

void FrameLogic::FixOrder(int turnID) {
  const auto orders = m_meLogicOrderRecords.find(turnID);
  if (orders == m_meLogicOrderRecords.end()) return;
  // Works on a copy, so that changes to the recorded orders while one is applied can't disturb the
  // loop.
  for (const int order : std::vector(orders->second)) {
    if (JudgeNeedSyncUpdate(order, turnID, Now())) OnApplyOrderSync(order, turnID, Now());
    MarkOrder(order);
  }
}

// ---- replay

void FrameLogic::SyncUpdate(int predectTurn, int curTurn, bool bInterrupted) {
  if (predectTurn >= curTurn) return;
  m_bSyncUpdating = true;
  // Orders of the five frames up to `predectTurn` are applied again first: for 10, those of 6 to
  // 10.
  if (bInterrupted)
    for (int turn = predectTurn - 4; turn <= predectTurn; ++turn) FixOrder(turn);
  for (int turn = predectTurn + 1; turn <= curTurn; ++turn) {
    if (bInterrupted) {
      FixOrder(turn);
      if (turn == predectTurn + 1) CheckRecoverLogicState(predectTurn, curTurn);
    }
    SyncUpdateOnTurn(turn);
  }
  // Orders given in the current frame are filed under the next one, which the loop doesn't reach.
  if (bInterrupted) FixOrder(curTurn + 1);
  m_bSyncUpdating = false;
}

void FrameLogic::SyncUpdateOnTurn(int turnID) {
  const int length = LockStepManager::Instance().GetGameTurnFrameLength(turnID);
  if (length < 0) return;
  // PreTick also records the frame anew, so a later rollback starts from the corrected state.
  PreTick(turnID, length, true);
  OnTick(turnID == Now() ? 0 : length);  // the current frame's time hasn't passed yet
}
