#pragma once

#include "battle/lockstep/FrameLogic.h"
#include "battle/lockstep/PenBoxInfo.h"

#include <vector>

struct NearColliders;

// Moves a vehicle that is pushed and doesn't drive. It ends when nothing has touched the vehicle for a while.
class BePushedLogic final : public FrameLogic {
public:
  static constexpr int MAX_NO_COLLIDE_COUNT = 15;  // game frames

  ControlEvent GetLogicType() const override { return ControlEvent::Push; }
  void Init(FrameLogicOwner& owner, int predictTurn) override;
  void CalcOwnerCollideResult() override;
  void OnSyncTick(int gameTurn, int deltaTime, bool _bRestoreUpdate) override;
  void OnTick(int deltaTime) override;
  void OnSelfLogicOver() override;
  void DescribeState(LogicState& state) const override;
  void Stop() { m_iNoCollideCount = 0; }

private:
  struct Forces;
  void NoCollideThisTime();
  bool Choose(const std::vector<PenBoxInfo>& contacts, const NearColliders& near, Forces& forces);
  int GetPushedRot(const PenBoxInfo& contact) const;
  void Arrive(engine::Vec3 to, int rot);
  void BroadcastDestPosAndRot(const PenBoxInfo* contact);

  int m_iNoCollideCount = 0;
  int m_iTurnTimeCounter = 0, m_iCurTimeCounter = 0;  // ms of the game frame, and of it what is shown
  engine::Vec3 m_vCheckPointPos, m_vCheckDestPos;
  int m_iCheckPointRot = 0, m_iCheckDestRot = 0;  // thousandths of a degree
};
