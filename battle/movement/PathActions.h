#pragma once

#include "battle/lockstep/FrameAction.h"
#include "battle/movement/PathMove.h"

#include <vector>

// The server leads vehicles along paths: a new path replaces the old one, more pieces may follow, and it can end early.

using PathMoveOps = proto::One<PROTO_FRAME_SyncAction::SPathMoveOpList>;  // as they travel
// A path that waits at this position until its first section begins.
PathMove PathFrom(const PathMoveOps& ops, engine::Vec3 pos, float rot);

class PathMoveAction final : public FrameAction<PathMoveAction, PROTO_FRAME_SyncAction::CSPathMoveAction,
                                                PROTO_FRAME_SyncAction::SCPathMoveAction> {
public:
  PathMoveAction() = default;
  PathMoveAction(int ctrlGuid, engine::Vec3 startPos, float startRot, std::vector<engine::Vec3> path = {},
                 bool bRotStayFirst = false);

  engine::Vec3 m_vStartPos;
  float m_fStartRot = 0;               // degrees
  PathMoveOps m_rOps;                  // either these
  std::vector<engine::Vec3> m_lvPath;  // or points to plan a path through; with neither, it ends the running one
  bool m_bRotStayFirst = false;        // turns towards the first point on the spot
  static void Fields(auto&& field, auto& action, auto& data) {
    field(action.m_vStartPos, data.startPos);
    field(action.m_fStartRot, data.startRot);
    field(action.m_rOps, data.initOpList);
  }
  void ProcessAction(int delayTime) override;
  int GetActionType() const override { return Command(); }
};

class PathMoveOpListAction final
    : public FrameAction<PathMoveOpListAction, void, PROTO_FRAME_SyncAction::SCPathMoveOpListAction> {
public:
  PathMoveOps m_rNewOps;
  static void Fields(auto&& field, auto& action, auto& data) { field(action.m_rNewOps, data.oplist); }
  void ProcessAction(int delayTime) override;
  int GetActionType() const override { return Command(); }
};

class PathMoveStopAction final : public FrameAction<PathMoveStopAction, PROTO_FRAME_SyncAction::CSPathMoveStopAction,
                                                    PROTO_FRAME_SyncAction::SCPathMoveStopAction> {
public:
  PathMoveStopAction() = default;
  explicit PathMoveStopAction(int ctrlGuid);
  static void Fields(auto&&, auto&, auto&) {}
  void ProcessAction(int delayTime) override;
  int GetActionType() const override { return Command(); }
};

// A running path, for a client that joins late.
class SnapshotPathmoveAction final
    : public FrameAction<SnapshotPathmoveAction, void, PROTO_FRAME_SyncAction::SCSnapshotPathMoveAction> {
public:
  engine::Vec3 m_vStartPos;
  float m_fStartRot = 0;  // degrees
  PathMoveOps m_rOps;
  int m_iTickedTime = 0;  // ms
  static void Fields(auto&& field, auto& action, auto& data) {
    field(action.m_vStartPos, data.startPos);
    field(action.m_fStartRot, data.startRot);
    field(action.m_rOps, data.initOpList);
    field(action.m_iTickedTime, data.tickedTime);
  }
  void ProcessAction(int delayTime) override;
  int GetActionType() const override { return Command(); }
};
