#pragma once

#include "economy/draws/capsules/CapsulePanels.h"
#include "net/wait/AnswerWait.h"
#include "protocol/PROTO_GASHAPON.h"
#include "protocol/PROTO_SHOP.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/offers/PageTurner.h"
#include "widgets/offers/PriceButton.h"

#include <array>

// The capsule machine. Each capsule of the same colour adds a star, up to seven; another colour ends the round. Players
// can stop before.
class CapsuleToyUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool IsOutdated() const override;  // the event's shop has closed, too

protected:
  void OnUpdate(float deltaTime) override;
  void EverySecond() override;

private:
  class Level;
  class Ball;

  void ShowMachine();
  void ShowButtons();
  void ShowAdvertisement(int page);
  void OnLook();
  void ShowTime();
  void OnOdds(const PROTO_SHOP::TSM_DRAW_ODDS& message);

  void Play(PROTO_GASHAPON::emPlayMode mode);
  void OnPlayed();
  void SetShowing(bool shows);
  void ShowResult();
  void EndResult();
  void OnStop();
  void Claim(std::uint32_t choice);
  void OnClaimed();
  void WhetherCompulsoryGetAward();
  void OnRefused();

  void OpenTickets() { PushUIBase(mPay); }

  AnswerWait mWait;
  bool mAsked = false;                     // a capsule was requested, and the server hasn't answered yet
  std::array<std::uint32_t, 6> mBefore{};  // CapsuleToyUIManager::Capsules at that time
  bool mShowing = false;                   // the result of a draw is being shown
  LifeSpan mResult;                        // its timers: who leaves earlier gets the reward when they return
  bool mClaimsTop = false;                 // the last claim was for a round with all stars
  bool mClosed = false;                    // the buttons say that the event has ended
  int mSeconds = 0;                        // since the advertisement's page was turned
  int mStarNum = 0;                        // number of lit stars
  float mSpeed = 0, mWay = 0;              // speed and position of the capsules that move behind the glass
  std::string mOddsOf;                     // name of the draw whose odds are shown
  bool mTellsOdds = false;                 // as only our own server does
  std::array<CellList<Ball>, 3> mStrips;
  std::array<Ref<engine::Node>, 3> mStripObjects;
  CellList<Level> mLevels;
  std::vector<const StdCapsuletoysAdvertising*> mAdvertisements;
  std::shared_ptr<PageTurner> mPages;
  std::shared_ptr<PublicItemUI> mAdvertised;
  std::shared_ptr<PriceButton> mOrdinary, mProtected;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
  Ref<CapsuleToyUIPay> mPay;
  Ref<CapsuleToyUIChoiceItem> mChoice;
  Ref<CapsuleToyUIHelp> mHelp;
};
