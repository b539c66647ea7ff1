#pragma once

#include "economy/draws/DrawOdds.h"
#include "economy/draws/treasure/JackpotBoard.h"
#include "lobby/showroom/PreviewController.h"
#include "state/economy/draws/treasure/TreasureDataNewManager.h"
#include "ui/Screen.h"
#include "ui/tabs/CommonTabUILogic.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/offers/DrawOffer.h"
#include "widgets/rewards/RewardBar.h"

#include <array>
#include <optional>

struct StdItem;
class TreasureSubExchangeUI;

// The treasure hunt: a board on which a light stops at the drawn prizes, boxes for the number of draws, and the
// vouchers' shop.
class TreasureUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool EnableGameCamera() const override { return false; }
  bool IsOutdated() const override { return !Store::IsShowTreasure(); }

protected:
  void OnUpdate(float DeltaTime) override;

private:
  using Store = TreasureDataNewManager;
  using Result = PROTO_SNATCH_TREASURE::TSM_SNATCH_TREASUR_RESULT;
  void OnTab(std::shared_ptr<CommonTabData> tab);
  void OnChange();
  void OnClickTreasure(std::size_t offer);
  void OnResult(const Result& result, bool& shown);
  void TreasureAniPlayEnd();
  void JackpotItemClick(const JackpotPrize& prize);
  bool ShowVehicle(const StdItem& item);  // returns false if the item gives neither a vehicle nor a paint
  void OnClickSkipAniBtn();
  void OnClickExchange();
  void OnClickCloseButton();  // or the Back key: while the light runs, it skips to the prizes
  void OnClickProgressBoxn(std::uint32_t box);

  std::uint32_t mShownHunt = 0;
  JackpotPrize mChosen;  // the prize in large; none: the first one
  CommonTabUILogic mTabs;
  JackpotBoard mBoard;
  std::optional<Result> mResult;  // the last draw's result until it has been shown
  std::array<std::shared_ptr<DrawOffer>, 2> mOffers;
  RewardBar mBoxes;
  std::shared_ptr<PublicItemUI> mShowItem;
  PreviewController mPreview;
  std::shared_ptr<Countdown> mEnds;
  std::shared_ptr<OddsButton> mOdds;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrencyUI;
  Ref<TreasureSubExchangeUI> mExchange;
};
