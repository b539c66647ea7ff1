#pragma once

#include "battle/lockstep/FrameLogic.h"
#include "core/state/RunDatas.h"

#include <map>
#include <vector>

enum class ActPropDef : std::int32_t;

// By owner: what it was last stuck on. For a while, its paths lead around that place.
struct StuckPlaces : RunDatas<StuckPlaces> {
  struct Stuck {
    engine::Vec3 place;
    double until = 0;  // seconds since start-up
  };
  std::map<int, Stuck> places;
};

// Drives its owner through some points with the same orders that a player gives. It ends at the last point, or if the
// owner gets stuck.
class MoveControlLogic final : public FrameLogic {
public:
  // At least one point must be away from the owner. `back`: the first points to which it reverses. `room`: for each
  // point, how far a hull may leave the way there, in metres. Without it there is room everywhere.
  void SetMovePath(std::vector<engine::Vec3> path, std::size_t back = 0, std::vector<float> room = {});
  // The path replaces another one, since when the vehicle may already be stuck.
  void Continue(const MoveControlLogic& before);
  void Halt();  // ends the path here
  bool IsFreeingItself() const { return m_iFreeing > 0; }
  bool turnsOnTheSpot = true;  // false: to turn round it reverses, as cars do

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
  void Steer(float heading, float wanted);
  void Follow(const Way& way);
  void Advance(const Way& way);
  bool MakesProgress(const Way& way, int deltaTime);
  void FreeItself(int deltaTime);

  bool IsActive(ControlEvent order) const;
  void DoOrder(ControlEvent order);
  void Send(ControlEvent order);

  float Property(ActPropDef def) const;                    // metres or degrees a second
  float TurnsBefore(std::size_t point, float turn) const;  // metres

  std::vector<engine::Vec3> m_lvPath;
  std::vector<float> m_lfRoom;  // by point, or empty
  std::size_t m_iCurStep = 0;   // the point ahead
  std::size_t m_iBack = 0;      // up to this point, it reverses
  ControlEvent m_eLastOrder = ControlEvent::None;
  int m_iLastActionGameTurn = -1;
  engine::Vec3 m_vMark;  // its position and heading when it last made progress
  float m_fMark = 0;     // degrees
  int m_iSinceMark = 0;  // ms
  int m_iFreeing = 0;    // ms since it got stuck
  bool m_bFreesAhead = false, m_bFreesBothWays = false;
  // In the last game frame: its position and heading, degrees that it turned in a second, and metres ahead.
  engine::Vec3 m_vLast;
  float m_fHeading = 0, m_fTurning = 0, m_fAhead = 0;
};
