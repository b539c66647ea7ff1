#pragma once

#include "battle/lockstep/FrameLogic.h"
#include "battle/movement/PathMove.h"

#include <span>

// Leads its owner along a path, one position per game frame. It keeps no records, because its position is never
// corrected.
class PathMoveLogic final : public FrameLogic {
public:
  void StartNewMovePath(PathMove path) { m_rPathMove = std::move(path); }
  void StartNewMovePath(engine::Vec3 startPos, float startRot, std::span<const engine::Vec3> path, bool bStayRotFirst);
  PathMove& GetPathMove() { return m_rPathMove; }

  void Init(FrameLogicOwner& owner, int predectTurn) override;
  void OnSyncTick(int gameTurn, int deltaTime, bool _bRestoreUpdate) override;
  void OnTick(int deltaTime) override;
  void OnSelfLogicOver() override;
  ControlEvent GetLogicType() const override { return ControlEvent::PathMove; }
  void DescribeState(LogicState& state) const override;

private:
  void ShowOrders(int move, int rot);

  PathMove m_rPathMove;
  int m_iSteps = 0;                             // fixed steps since the path began
  int m_iLastState = -1, m_iLastRotState = -1;  // the orders that others see in force; -1: none
  // From the place of the last game frame to that of this one.
  engine::Vec3 m_vShownFrom;
  float m_fShownFrom = 0;
  int m_iFrameLength = 0, m_iShownTime = 0;  // ms
};
