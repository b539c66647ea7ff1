#pragma once

#include "battle/hud/HudPanel.h"
#include "battle/hud/parts/MatchClock.h"

// The match's clock, and the countdown before the fight with the battle's objective. Other panels use its places
// "TopBar" and "ModeState".
class MatchStateUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  void AdviseNewPlayer();
  void UpdateCountDown(int seconds);
  void ShowInterruption();
  void FitBesideMap();

  MatchClock clock_;
  Ref<engine::Node> clockObj_, modeState_, downTimeBg_, desc_, noTurn_, waits_;
  Ref<engine::Label> gameCountDownText_, gameMode_, gameModeDesc_, gameModeGuideDesc_;
  int cachedCountDownTime_ = 0;
  int turn_ = 0;               // the last game frame that has run
  double turnSince_ = 0;       // Clock::Now()
  bool showBattleGif_ = true;  // the rules haven't been explained yet
};
