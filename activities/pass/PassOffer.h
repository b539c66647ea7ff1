#pragma once

#include "activities/pass/PassScreen.h"
#include "ui/lists/CellList.h"
#include "widgets/count/CountControler.h"
#include "widgets/items/PublicRewardItem.h"
#include "widgets/offers/PriceButton.h"

struct StdBattlepassBuy;

// Something that a pass sells: honour, levels, or both. It is filled with the pass and a row of StdBattlepassBuy.
class PassOffer : public LooseCell<const StdBattlepassBuy*> {
public:
  using LooseCell::LooseCell;
  void LoadUI() override;
  void Show(const BattlePassManager& pass, const PassLook& look, const StdBattlepassBuy& offer);
  void StartAtOne() { mCount.ReloadDatas(1); }  // Show keeps the count that the player has picked

private:
  void Refresh(std::uint32_t count);
  void Buy();

  const BattlePassManager* mPass = nullptr;
  const PassLook* mLook = nullptr;
  CountControler mCount;
  CellList<PublicRewardItem> mItems, mExtras, mBest;
  std::shared_ptr<PriceButton> mBuy;
};

// The offers of a pass: for honour, or for more levels. Those with more levels than are left aren't sold.
std::vector<const StdBattlepassBuy*> OffersOf(const BattlePassManager& pass, bool honour);
