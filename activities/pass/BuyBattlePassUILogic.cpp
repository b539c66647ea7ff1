#include "activities/pass/BuyBattlePassUILogic.h"

#include "tables/rows_task.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

void BuyBattlePassUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("Title").text(Look().title);
  need("RoleCurrencyGrid", mPlayerCurrencyUI, this);
  LoadHelp();
  need("ItemGrid", mCards);
  need("Left", mLeft);
}

void BuyBattlePassUILogic::ShowUI(const Param& param) {
  Listen(BattlePassEvents::Ins().OnReceiveBPRewardUpdate, &BuyBattlePassUILogic::ReloadDatas);
  if (!IsCovered()) {  // a payment can also arrive while another screen is open
    mHadHonour = Pass().BattlePassHonorUnlock;
    mCards.Each([](PassOffer& card, int) { card.StartAtOne(); });
  }
  Screen::ShowUI(param);
}

void BuyBattlePassUILogic::ReloadDatas() {
  if (IsOutdated()) return UISubsystem::CloseUI(this);
  // Levels and honour end with the season, as the text beside it says for honour.
  mLeft->Until(Pass().BpbuyendTime, mHonour ? "" : "ID_LadderSeasonEnds");
  mPlayerCurrencyUI->ShowUsual();
  mCards.Show(OffersOf(Pass(), mHonour),
              [this](PassOffer& card, const StdBattlepassBuy* offer) { card.Show(Pass(), Look(), *offer); });
}
