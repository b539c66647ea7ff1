#pragma once

#include "battle/lockstep/FrameLogic.h"

#include <vector>

enum class ActPropDef : std::int32_t;

// Drives its owner through some points with the same orders that a player gives. It ends at the last point, or if the
// owner gets stuck.
class MoveControlLogic final : public FrameLogic {
public:
  // At least one point must be away from the owner. `back`: the first points to which it reverses. `room`: for each
  // point, how far a hull may leave the way there, in metres. Without it there is room everywhere.
  void SetMovePath(std::vector<engine::Vec3> path, std::size_t back = 0, std::vector<float> room = {});

  void Init(FrameLogicOwner& owner, int predectTurn) override;
  void OnSyncTick(int gameTurn, int deltaTime, bool _bRestoreUpdate) override;
  void OnTick(int) override {}
  void OnSelfLogicOver() override;
  ControlEvent GetLogicType() const override { return ControlEvent::MoveControl; }

private:
  struct Way;  // the owner's position relative to the current segment
  Way Measure() const;
  void RollBack(const Way& way);
  void Forward(const Way& way);
  bool TooFast(const Way& way) const;
  void Align(const Way& way);
  void Return(const Way& way);
  void Advance(const Way& way);
  bool MakesProgress(engine::Vec3 pos, int deltaTime);

  bool IsActive(ControlEvent order) const;
  void DoOrder(ControlEvent order);
  void Send(ControlEvent order);

  float Property(ActPropDef def) const;                    // metres or degrees a second
  float TurnsBefore(std::size_t point, float turn) const;  // metres
  float GetCurRotParam() const;
  float GetRotByStopNow(float heading) const;

  std::vector<engine::Vec3> m_lvPath;
  std::vector<float> m_lfRoom;  // by point, or empty
  std::size_t m_iCurStep = 0;   // the point ahead
  std::size_t m_iBack = 0;      // up to this point, it reverses
  ControlEvent m_eLastOrder = ControlEvent::None;
  int m_iLastActionGameTurn = -1;
  engine::Vec3 m_vMark;  // its position when it last made progress
  int m_iSinceMark = 0;  // ms
};
