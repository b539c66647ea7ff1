/*
 * Carries out path orders on the vehicle they name, either through a PathMoveLogic or, for a
 * vehicle that AIDriver drives, by giving it a goal. Received sections are converted to PathMoveOp
 * and put behind a waiting section at the start position. A new path or a snapshot ends the
 * running PathMoveLogic before it creates another, while further sections are appended to the one
 * that runs.
 */
#include "battle/movement/PathActions.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/movement/AIDriver.h"
#include "battle/movement/PathMoveLogic.h"
#include "core/util/Geometry.h"

#include <algorithm>
#include <iterator>

namespace {

// StartPos and StartDir keep their defaults here; PathFrom sets both for the section it puts in
// front.
PathMoveOp ReadOp(const PROTO_FRAME_SyncAction::SPathMoveOpData& data) {
  PathMoveOp op;
  op.StartTime = data.startTime;
  op.DuringTime = data.duringTime;
  op.AccVAngle = data.AccVAngle;
  op.AccVSpeed = data.AccVSpeed;
  op.DecVSpeed = data.DecVSpeed;
  op.MaxSpeed = data.MaxSpeed;
  op.MaxAngle = data.MaxAngle;
  op.StartVS = data.StartVS;
  op.StartVA = data.StartVA;
  frame_action::Copy(data.DestPos, op.DestPos);
  op.DestDir = GameUtil::GetAngleVector(data.DestDir);
  op.DestVS = data.DestVS;
  op.DestVA = data.DestVA;
  op.TurnDir = TurnDir(data.TurnDir);
  op.AccTime = data.AccTime;
  op.bOver = data.bOver;
  op.bBackRuning = data.bBackRuning;
  return op;
}

bool HasOps(const PathMoveOps& ops) { return ops && !ops->oplist.empty(); }
// All clients follow a planned path, whose sections have their times. Our server leaves the way to the client that
// computes the vehicle: see TCM_LOGIN::steers.
bool NamesOnlyGoal(const PathMoveOps& ops) {
  // The check for sections comes first because `all_of` is true for an empty list, and
  // PathMoveAction reads the last section when this holds.
  return HasOps(ops) && std::ranges::all_of(ops->oplist, [](const auto& op) { return op.duringTime <= 0; });
}
std::vector<PathMoveOp> ReadOps(const PathMoveOps& from) {
  std::vector<PathMoveOp> ops;
  if (from) std::ranges::transform(from->oplist, std::back_inserter(ops), ReadOp);
  return ops;
}

PathMoveLogic* PathOf(const FrameLogicOwner& owner) {
  return FrameLogicManager::Instance().GetOwnerFrameLogicByType<PathMoveLogic>(owner);
}

void EndPath(const FrameLogicOwner& owner) {
  if (PathMoveLogic* path = PathOf(owner)) path->OverLogic();
}

}  // namespace

PathMove PathFrom(const PathMoveOps& ops, engine::Vec3 pos, float rot) {
  PathMoveOp place;
  place.StartPos = place.DestPos = pos;
  place.StartDir = place.DestDir = GameUtil::GetAngleVector(rot);
  // If the first section starts at 500, the vehicle waits for 500 at its place.
  if (HasOps(ops)) place.DuringTime = ops->oplist.front().startTime;
  PathMove path({place});
  path.Append(ReadOps(ops));
  return path;
}

PathMoveAction::PathMoveAction(int ctrlGuid, engine::Vec3 startPos, float startRot, std::vector<engine::Vec3> path,
                               bool bRotStayFirst)
    : m_vStartPos(startPos), m_fStartRot(startRot), m_lvPath(std::move(path)), m_bRotStayFirst(bRotStayFirst) {
  m_iGuid = ctrlGuid;
  MaskPredict(0);
}

void PathMoveAction::ProcessAction(int) {
  FrameLogicOwner* owner = AcceptingLogicOwner();
  if (!owner) return;
  if (VehicleBase* driven = AIDriver::DrivenVehicle(m_iGuid)) {
    // The driver gets just the last destination and plans the way itself. Timed sections stop it
    // instead, so that it doesn't steer against the path.
    if (NamesOnlyGoal(m_rOps)) return AIDriver::DriveTo(*driven, GameUtil::ToGamePos(*m_rOps->oplist.back().DestPos));
    AIDriver::Stop(*driven);
  }
  EndPath(*owner);
  // An action without sections and points has done its work by now: it ended the old path.
  if (!HasOps(m_rOps) && m_lvPath.empty()) return;
  PathMoveLogic& path = FrameLogic::CreateFrameLogic<PathMoveLogic>(*owner, GameTurn);
  if (m_lvPath.empty())
    path.StartNewMovePath(PathFrom(m_rOps, m_vStartPos, m_fStartRot));
  else
    path.StartNewMovePath(m_vStartPos, m_fStartRot, m_lvPath, m_bRotStayFirst);
}

void PathMoveOpListAction::ProcessAction(int) {
  FrameLogicOwner* owner = AcceptingLogicOwner();
  // Sections for a vehicle without a running path are dropped.
  if (PathMoveLogic* path = owner ? PathOf(*owner) : nullptr) path->GetPathMove().Append(ReadOps(m_rNewOps));
}

PathMoveStopAction::PathMoveStopAction(int ctrlGuid) {
  m_iGuid = ctrlGuid;
  MaskPredict(0);
}

void PathMoveStopAction::ProcessAction(int) {
  if (VehicleBase* driven = AIDriver::DrivenVehicle(m_iGuid)) AIDriver::Stop(*driven);
  if (const FrameLogicOwner* owner = AcceptingLogicOwner()) EndPath(*owner);
}

void SnapshotPathmoveAction::ProcessAction(int) {
  FrameLogicOwner* owner = AcceptingLogicOwner();
  if (!owner) return;
  EndPath(*owner);
  // For the player's own vehicle, the snapshot ends the path but starts none.
  if (owner->IsLogicOwnerLocal() || !HasOps(m_rOps)) return;
  PathMoveLogic& path = FrameLogic::CreateFrameLogic<PathMoveLogic>(*owner, GameTurn);
  path.StartNewMovePath(PathFrom(m_rOps, m_vStartPos, m_fStartRot));
  // The elapsed time must be set before SyncUpdate, which carries the path on from there to the
  // current game frame.
  path.SetRunTime(m_iTickedTime);
  path.SyncUpdate(GameTurn - 1, LockStepManager::Instance().GameTurn(), false);
}
