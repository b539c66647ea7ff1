/*
 * Fills a pass's honour shop with one card for each offer, and closes it at the first update after
 * honour is unlocked. LoadResource binds the widgets, ShowUI notes the starting state, and
 * ReloadDatas draws the cards again whenever OnReceiveBPRewardUpdate fires.
 */
#include "activities/pass/BuyHonBattlePassUILogic.h"

#include "protocol/PROTO_ITEMPACK.h"
#include "tables/rows_task.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

using namespace PROTO_ITEMPACK;

void BuyHonBattlePassUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("Title").text(Look().title);
  need("RoleCurrencyGrid", mPlayerCurrencyUI, this);
  need("HelpButton").click(this, &BuyHonBattlePassUILogic::OnHelpBattlePassHelp);
  need("ItemGrid", mCards);
}

void BuyHonBattlePassUILogic::ShowUI(const Param& param) {
  Listen(BattlePassEvents::Ins().OnReceiveBPRewardUpdate, &BuyHonBattlePassUILogic::ReloadDatas);
  // Only a change from locked to unlocked closes the screen, so it stays open for a player who had
  // honour before.
  mHadHonour = Pass().BattlePassHonorUnlock;
  Screen::ShowUI(param);
}

void BuyHonBattlePassUILogic::ReloadDatas() {
  if (Pass().BattlePassHonorUnlock && !mHadHonour) return UISubsystem::CloseUI(this);  // it has just been bought
  mPlayerCurrencyUI->ReloadDatas({CurrencyType_Medals, CurrencyType_Silver, CurrencyType_Gold});
  mCards.Show(OffersOf(mKind, true),
              [this](PassOffer& card, const StdBattlepassBuy* offer) { card.Show(Pass(), Look(), *offer); });
}
