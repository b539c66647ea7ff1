#pragma once

#include "battle/hud/BattleCover.h"
#include "engine/ui/typewriter.h"
#include "ui/Screen.h"

#include <optional>

class VehicleBase;

// Before a convoy or a defence: the camera circles the vehicle to protect, then an officer tells what to do. The battle waits
// until the player has read it.
class ArenaPveBattleGifUI final : public Screen {
public:
  // False when this battle has nothing to introduce.
  static bool Introduce();

  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;

private:
  void LookAtTarget();
  void OnClickSkip();
  void CircleTarget();
  void ReturnCamera();
  void UpdateMissionDes();
  void AutoCloseUI();

  std::optional<BattleCover> mCover;
  Ref<engine::TypewriterEffect> mTypewriteEffect;
  bool mBriefed = false;  // the officer speaks, or has spoken
  bool mTold = false;     // the battle's server knows that he is ready
};
