#pragma once

#include "economy/draws/DrawOdds.h"
#include "state/activities/supply/RaiseDataManager.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/offers/DrawOffer.h"
#include "widgets/rewards/RewardBar.h"

#include <memory>

struct ObtainItemData;

// Fundraising: pays gold, and shows the silver that it gives, one multiplier after the other.
class RaiseNewUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool EnableGameCamera() const override { return false; }

private:
  class RaiseRecordItem;
  void Raise(std::uint32_t way);  // a row of StdGoldExchange
  void ShowOffer(DrawOffer& offer, std::uint32_t way) const;
  void OnResult(const PROTO_EXCHANGE::TSM_GOLD_EXCHANGE_RESULT& result);
  void ShowMultiplier(int run, std::size_t index);
  void ShowRaiseResultInfo();  // the complete result; also called when the player skips the animation
  std::shared_ptr<ObtainItemData> TakeResult();

  PROTO_EXCHANGE::TSM_GOLD_EXCHANGE_RESULT mResult;
  int mRun = 0;  // incremented for each result, so that the steps of an older animation stop
  std::shared_ptr<DrawOffer> mOperate1, mOperate2;
  std::shared_ptr<OddsButton> mOdds;
  RewardBar mBox;
  CellList<RaiseRecordItem> mRecords;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrencyUI;
};
