#pragma once

#include "battle/hud/modes/MissionBriefing.h"

// The start of a convoy or a defence: the camera circles the vehicle to protect, then the officer speaks.
class ArenaPveBattleGifUI final : public MissionBriefing {
public:
  ArenaPveBattleGifUI() : MissionBriefing(4, 5) {}  // in Chinese, two seconds would end it before it can be read
  // False when this battle has nothing to introduce.
  static bool Introduce();

  void LoadResource() override;
  void ShowUI(const Param& param) override;

private:
  Words Mission() const override;
  void Leave() override;
  void LookAtTarget();
  void OnClickSkip();
  void CircleTarget();
  void Speak();
};
