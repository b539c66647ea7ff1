/*
 * Fills a pass's level shop with one card for each offer and draws it again after every reward
 * update, so that counts and prices follow the new level.
 */
#include "activities/pass/BuyLevBattlePassUILogic.h"

#include "protocol/PROTO_ITEMPACK.h"
#include "tables/rows_task.h"
#include "ui/language/StringMessageLoc.h"

using namespace PROTO_ITEMPACK;

void BuyLevBattlePassUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("Title").text(Look().title);
  need("RoleCurrencyGrid", mPlayerCurrencyUI, this);
  need("HelpButton").click(this, &BuyLevBattlePassUILogic::OnHelpBattlePassHelp);
  need("ItemGrid", mCards);
}

void BuyLevBattlePassUILogic::ShowUI(const Param& param) {
  Listen(BattlePassEvents::Ins().OnReceiveBPRewardUpdate, &BuyLevBattlePassUILogic::ReloadDatas);
  Screen::ShowUI(param);
}

// Nothing here closes the screen after a purchase, because further levels can be bought from the
// same cards.
void BuyLevBattlePassUILogic::ReloadDatas() {
  mPlayerCurrencyUI->ReloadDatas({CurrencyType_Medals, CurrencyType_Silver, CurrencyType_Gold});
  mCards.Show(OffersOf(mKind, false),
              [this](PassOffer& card, const StdBattlepassBuy* offer) { card.Show(Pass(), Look(), *offer); });
}
