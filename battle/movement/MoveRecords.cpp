// MoveAndRotLogic: its record of each game frame, and corrections from other clients.
#include "battle/lockstep/LockStepManager.h"
#include "battle/lockstep/SerialMemPool.h"
#include "battle/movement/AccelerateParam.h"
#include "battle/movement/MoveAndRotLogic.h"
#include "core/util/Geometry.h"

#include <cstdlib>
#include <cstring>

using namespace MoveAndRotConfig;
using engine::Vec3;

// ---- records

// The height and fall in a game frame. Frames that run again would begin with the present ones otherwise: vehicles
// would hop uphill, and land too soon.
struct MoveAndRotLogic::Flight {
  bool inAir;
  int airState;           // FrameParam::AirState
  int height, fallSpeed;  // thousandths of a unit, and a second
  Vec3 jumpStartPos;
};

// The parameters come first, in the format that is also sent to other clients. The flight and the body's record follow;
// they never leave this client.
Bytes MoveAndRotLogic::GetLogicRecord(int) {
  MoveAndRotLogicParam record = logicParam_;
  record.pos = position_;
  if (isInAir_) record.pos.y = float(curHeight_) / 1000;  // `position_` stays on the ground
  record.m_iRot = calcRot_;
  record.m_iMoveSpeed = Speed(MoveConfig);
  record.m_iRotSpeed = Speed(RotConfig);
  record.m_iShiftSpeed = Speed(ShiftConfig);
  const int airState = Owner() ? Owner()->GetFrameLogicOwnerParamI(FrameParam::AirState) : 0;
  const Flight flight{isInAir_, airState, curHeight_, FallSpeed(), jumpStartPos_};
  Bytes body = Owner() ? Owner()->GetBodyRecord() : Bytes();
  Bytes data = record.Serialize(sizeof flight + body.size());
  std::memcpy(data.data() + MoveAndRotLogicParam::kSize, &flight, sizeof flight);
  std::ranges::copy(body, data.begin() + MoveAndRotLogicParam::kSize + sizeof flight);
  SerialMemPool::Ins().RecycleSerialBuffer(std::move(body));
  return data;
}

void MoveAndRotLogic::RecoverLogicStateTo(int turnID) {
  if (const Bytes* record = GetRecord(turnID)) RecoverLogicStateByData(Bytes(*record));
}

void MoveAndRotLogic::RecoverLogicStateByData(ByteView data) {
  if (data.size() < MoveAndRotLogicParam::kSize || !Owner()) return;
  MarkOrders(false);
  logicParam_.DeSerialize(data);
  MarkOrders(true);
  data = data.subspan(MoveAndRotLogicParam::kSize);
  if (Flight flight; data.size() >= sizeof flight) {
    std::memcpy(&flight, data.data(), sizeof flight);
    SetAir(flight.inAir, flight.height, flight.airState);
    SetFallSpeed(flight.fallSpeed);
    jumpStartPos_ = flight.jumpStartPos;
    Owner()->SetBodyRecord(data.subspan(sizeof flight));
  }
  SetPosition(logicParam_.pos);
  SetRot(logicParam_.m_iRot);
  SetSpeed(MoveConfig, logicParam_.m_iMoveSpeed);
  SetSpeed(RotConfig, logicParam_.m_iRotSpeed);
  SetSpeed(ShiftConfig, logicParam_.m_iShiftSpeed);
}

void MoveAndRotLogic::RecoverRunTimeStateByData(ByteView data, int curRunTime, int turnTime) {
  RecoverLogicStateByData(data);
  curTimeCounter_ = curRunTime;
  turnTimeCounter_ = turnTime;
}

// ---- corrections by others

// The vehicle was like this when game frame `turn` began.
void MoveAndRotLogic::OnSyncSnapshot(ByteView data, int curRunTime, int turnTime, int turn, int curTurn) {
  if (data.size() < MoveAndRotLogicParam::kSize) return;
  RecoverLogicStateTo(turn);  // a snapshot doesn't contain the body, nor how fast it rises or falls
  RecoverRunTimeStateByData(data, curRunTime, turnTime);
  FollowHeight(turn);
  RecordLogicState(turn);
  SyncUpdate(turn - 1, curTurn, true);  // with the orders since then, which arrived earlier
}

void MoveAndRotLogic::OnSyncCollide(const SyncCollisionAction& result, int curTurn) {
  FrameLogicOwner* owner = Owner();
  if (!owner) return;
  owner->SetWaitForCollision(!owner->IsLogicOwnerLocal() && !result.m_bLastCollision);
  const Vec3 pos = result.m_vSyncPos;
  SetAir(false, TruncToInt(pos.y * 1000), 0);
  owner->SetFrameLogicOwnerParamI(FrameParam::AirHeight, curHeight_);
  SetFallSpeed(0);
  OnSyncApply(result, pos, result.GameTurn, curTurn);
}

// The vehicle was here at the end of game frame `turn`, and moved like this. The frames since then run again.
void MoveAndRotLogic::OnSyncApply(const auto& truth, Vec3 pos, int turn, int curTurn) {
  step_ = {pos, pos, truth.m_iRot, truth.m_iRot};
  MarkOrders(false);
  logicParam_.TakeLists(truth.m_iCurOrderList, truth.m_iCurDirList, truth.m_iCurStatList);
  MarkOrders(true);
  SetRot(truth.m_iRot);
  SetPosition(pos);
  SetSpeed(MoveConfig, TruncToInt(truth.m_fMoveSpeed));
  SetSpeed(RotConfig, TruncToInt(truth.m_fRotSpeed));
  SetSpeed(ShiftConfig, TruncToInt(truth.m_fShiftSpeed));
  RecordLogicState(turn + 1);
  SyncUpdate(turn, curTurn, true);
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
  report.m_iRot = calcRot_;
  report.m_fMoveSpeed = float(Speed(MoveConfig));
  report.m_fRotSpeed = float(Speed(RotConfig));
  report.m_fShiftSpeed = float(Speed(ShiftConfig));
  return report;
}

// A vehicle that only this client saw bump into another one would stay metres away from its true place until its next
// collision or stop.
void MoveAndRotLogic::OnSyncMoveState(const SyncMoveStateAction& report, int curTurn) {
  FrameLogicOwner* owner = Owner();
  if (!owner || curTurn < report.m_iSyncTurn || CheckIsSyncByTurnId(report)) return;
  if (isInAir_ || owner->GetLastSyncCollideGameTurn() > report.m_iSyncTurn) return;  // a later correction holds
  OnSyncApply(report, report.m_vPos, report.m_iSyncTurn, curTurn);
  owner->SetLastSyncCollideGameTurn(report.m_iSyncTurn);
}

bool MoveAndRotLogic::CheckIsSyncByTurnId(const SyncMoveStateAction& report) const {
  constexpr float kAstray = 0.5f;                         // metres
  constexpr int kTurned = 5000;                           // thousandths of a degree
  const Bytes* data = GetRecord(report.m_iSyncTurn + 1);  // a record is made before its game frame, a report after it
  if (!data || data->empty()) return true;
  MoveAndRotLogicParam record;
  record.DeSerialize(*data);
  const int turn = FitRotRange(record.m_iRot - report.m_iRot);
  return std::min(turn, FitRotRange(-turn)) < kTurned && record.GetOrderList() == report.m_iCurOrderList &&
         record.GetDirList() == report.m_iCurDirList && record.GetStatList() == report.m_iCurStatList &&
         GameUtil::DistanceWithoutY(record.pos, report.m_vPos) < kAstray;
}
