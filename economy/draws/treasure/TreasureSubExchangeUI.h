/*
 * Declares a screen that lists goods in mGoods and counts down to the end of the exchange in
 * mEnds; ReloadDatas refills both from the current hunt.
 */
#pragma once

#include "state/economy/draws/treasure/TreasureDataNewManager.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/offers/Countdown.h"

#include <memory>

// The vouchers' shop, over the board of the treasure hunt.
class TreasureSubExchangeUI : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  class TreasureExchangeItem;
  CellList<TreasureExchangeItem> mGoods;
  std::shared_ptr<Countdown> mEnds;
};
