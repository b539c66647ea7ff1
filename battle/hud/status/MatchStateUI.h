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

  MatchClock mClock;
  Ref<engine::Node> mClockObj, mModeState, mDownTimeBg, mDesc, mNoTurn, mWaits;
  Ref<engine::Label> mGameCountDownText, mGameMode, mGameModeDesc, mGameModeGuideDesc;
  int mCachedCountDownTime = 0;
  int mTurn = 0;               // the last game frame that has run
  double mTurnSince = 0;       // Clock::Now()
  bool bShowBattleGif = true;  // the rules haven't been explained yet
};
