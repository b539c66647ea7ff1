// MoveAndRotLogic: its record of each game frame, and corrections from other clients.
#include "battle/lockstep/LockStepManager.h"
#include "battle/lockstep/SerialMemPool.h"
#include "battle/movement/AccelerateParam.h"
#include "battle/movement/MoveAndRotLogic.h"
#include "core/util/Geometry.h"
#include "engine/log.h"

#include <cstdlib>

using namespace MoveAndRotConfig;
using engine::Vec3;

// The parameters come first, in the format that is also sent to other clients.
// The body's record follows; it never leaves this client.
Bytes MoveAndRotLogic::GetLogicRecord(int) {
  MoveAndRotLogicParam record = m_rLogicParam;
  record.pos = m_vPosition;
  record.m_iRot = m_iCalcRot;
  record.m_iMoveSpeed = Speed(MoveConfig);
  record.m_iRotSpeed = Speed(RotConfig);
  record.m_iShiftSpeed = Speed(ShiftConfig);
  Bytes body = Owner() ? Owner()->GetBodyRecord() : Bytes();
  Bytes data = record.Serialize(body.size());
  std::ranges::copy(body, data.begin() + MoveAndRotLogicParam::kSize);
  SerialMemPool::Ins().RecycleSerialBuffer(std::move(body));
  return data;
}

void MoveAndRotLogic::RecoverLogicStateTo(int turnID) {
  if (const Bytes* record = GetRecord(turnID)) RecoverLogicStateByData(Bytes(*record));
}

void MoveAndRotLogic::RecoverLogicStateByData(ByteView data) {
  if (data.size() < MoveAndRotLogicParam::kSize || !Owner()) return;
  m_rLogicParam.DeSerialize(data);
  Owner()->SetBodyRecord(data.subspan(MoveAndRotLogicParam::kSize));
  SetPosition(m_rLogicParam.pos);
  SetRot(m_rLogicParam.m_iRot);
  SetSpeed(MoveConfig, m_rLogicParam.m_iMoveSpeed);
  SetSpeed(RotConfig, m_rLogicParam.m_iRotSpeed);
  SetSpeed(ShiftConfig, m_rLogicParam.m_iShiftSpeed);
}

void MoveAndRotLogic::RecoverRunTimeStateByData(ByteView data, int curRunTime, int turnTime) {
  RecoverLogicStateByData(data);
  m_iCurTimeCounter = curRunTime;
  m_iTurnTimeCounter = turnTime;
}

// ---- collisions that another client computed

void MoveAndRotLogic::OnSyncCollide(const SyncCollisionAction& result, int curTurn) {
  FrameLogicOwner* owner = Owner();
  if (!owner) return;
  owner->SetWaitForCollision(!owner->IsLogicOwnerLocal() && !result.m_bLastCollision);
  const Vec3 pos = result.m_vSyncPos;
  SetAir(false, TruncToInt(pos.y * 1000), 0);
  owner->SetFrameLogicOwnerParamI(FrameParam::AirHeight, m_iCurHeight);
  if (ActorProperty* properties = owner->GetActorProperty()) properties->SetActorProperty(ActPropDef::VeticalSpeed, 0);
  OnSyncApply(result, pos, curTurn);
}

void MoveAndRotLogic::OnSyncApply(const SyncCollisionAction& result, Vec3 pos, int curTurn) {
  m_step = {pos, pos, result.m_iRot, result.m_iRot};
  FrameActorState& lock = FrameLogicManager::Instance().GetLogicLock(*Owner());
  const auto mark = [&](bool on) {
    for (const auto* channel : {&m_rLogicParam.move, &m_rLogicParam.rot, &m_rLogicParam.shift})
      lock.SetActorState(channel->next, on, 16);
  };
  mark(false);
  m_rLogicParam.TakeLists(result.m_iCurOrderList, result.m_iCurDirList, result.m_iCurStatList);
  mark(true);
  SetRot(result.m_iRot);
  SetPosition(pos);
  SetSpeed(MoveConfig, TruncToInt(result.m_fMoveSpeed));
  SetSpeed(RotConfig, TruncToInt(result.m_fRotSpeed));
  SetSpeed(ShiftConfig, TruncToInt(result.m_fShiftSpeed));
  RecordLogicState(result.GameTurn + 1);
  SyncUpdate(result.GameTurn, curTurn, true);
}

// ---- movement reports of the vehicles that this client computes

std::optional<SyncMoveStateAction> MoveAndRotLogic::GetSendMoveStateActionInfo() {
  FrameLogicOwner* owner = Owner();
  const ActorProperty* speeds = owner ? owner->GetActorProperty() : nullptr;
  if (!speeds || !owner->IsLogicOwnerControlSyncLocation()) return {};
  SyncMoveStateAction report;
  report.m_iGuid = owner->GetLogicOwnerGUID();
  report.m_iSyncTurn = LockStepManager::Instance().GameTurn();
  report.m_iCurOrderList = GetOrderList();
  report.m_iCurDirList = GetDirList();
  report.m_iCurStatList = GetStatList();
  report.m_vPos = owner->GetFrameLogicOwnerParamV(FrameParam::Location);
  report.m_iRot = m_iCalcRot;
  report.m_fMoveSpeed = float(Speed(MoveConfig));
  report.m_fRotSpeed = float(Speed(RotConfig));
  report.m_fShiftSpeed = float(Speed(ShiftConfig));
  return report;
}

void MoveAndRotLogic::OnSyncMoveState(const SyncMoveStateAction& report, int curTurn) {
  if (curTurn < report.m_iSyncTurn || !Owner() || CheckIsSyncByTurnId(report)) return;
  engine::LogWarning("Vehicle {0} moved by other orders in game frame {1} than its player says.",
                     Owner()->GetLogicOwnerGUID(), report.m_iSyncTurn);
}

bool MoveAndRotLogic::CheckIsSyncByTurnId(const SyncMoveStateAction& report) const {
  const Bytes* data = GetRecord(report.m_iSyncTurn + 1);  // a record is made before its game frame, a report after it
  if (!data || data->empty()) return true;
  MoveAndRotLogicParam record;
  record.DeSerialize(*data);
  return record.GetOrderList() == report.m_iCurOrderList && record.GetDirList() == report.m_iCurDirList &&
         record.GetStatList() == report.m_iCurStatList;
}
