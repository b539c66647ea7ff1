#pragma once

#include "economy/draws/DrawOdds.h"
#include "economy/draws/targets/NewTurntableAnimation.h"
#include "economy/draws/targets/TurntableMachineGunRenderer.h"
#include "net/wait/AnswerWait.h"
#include "state/economy/draws/targets/TurntableDatas.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/items/PublicItemUI.h"
#include "widgets/offers/DrawOffer.h"
#include "widgets/people/WinLog.h"

#include <optional>

// Targets with prizes, at which the player fires a machine gun. The server decides what each shot hits; the gun then
// sweeps over these targets.
class TurntableUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

protected:
  void OnUpdate(float DeltaTime) override;
  void EverySecond() override;

private:
  class TurntableItem;
  using Shot = PROTO_SHOOTING::TSM_TARGET_UPDATE;

  void StartShoot(int shots);
  void NextShot();
  // ---- animation of one shot, after the server's answer
  void OnShot(const Shot& shot);
  void TurntableItemOnShoot(int target);
  void AnimationOnMove(engine::Vec2 aim);
  void TurntableShootOnStop();
  void Rest();
  void Ready();                  // ends a shot, and begins the next one of a series
  void HoldButtons(bool holds);  // until the last shot has been shown
  void ShowNewBoard();

  void OnBoard();
  void OnCounts();  // also after a reconnection, which requires the board again
  void OnRefused();
  void ShowBoard();
  void ShowLogs();
  void ShowOffer(DrawOffer& offer, int shots);
  void OnClickCloseButton();
  Ref<engine::Node> CellOf(int target) const;

  std::vector<PROTO_SHOOTING::TTarget> mBoard;  // the displayed board; the server's may be newer
  std::optional<Shot> mShot;                    // the last shot
  bool mShooting = false;                       // a shot is being shown, or a new board is awaited
  bool mWaitsForBoard = false, mHasNewBoard = false;
  int mShotsLeft = 0;  // remaining shots of a series
  bool mHolds = false;
  float mNextRound = 0;  // s until the gun's next round is heard
  int mLogSeconds = 0;
  AnswerWait mWait;

  NewTurntableAnimation mSweep;
  Ref<engine::Node> mBoardObject, mHole;
  Ref<engine::Picture> mGunPicture;
  TurntableMachineGunRenderer mGun;
  CellList<TurntableItem> mGrid;
  CellList<PublicItemUI> mExtra;  // what each shot brings, too
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
  std::shared_ptr<DrawOffer> mOneDraw, mTenDraws;
  std::shared_ptr<OddsButton> mOdds;
  WinLog mWinLog;
  std::vector<WinLog::Win> mWins;  // lines of the log, to which hits are added immediately
};
