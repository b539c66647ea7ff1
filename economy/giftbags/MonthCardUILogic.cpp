/*
 * Gives the card screens their common frame and fills those for month cards. CardScreen binds the
 * shared parts and connects the data signals; a derived screen calls its LoadResource, binds its
 * own parts and draws them in ReloadDatas. The reward for holding both month cards has its own
 * status and its own claim command, apart from the two panels.
 */
#include "economy/giftbags/MonthCardUILogic.h"

#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/jumps/UICommon.h"

void CardScreen::LoadResource() {
  ClosesWith("CloseButton");
  need("Wallet", mWallet);
  need("Toggle", mNotToday);
}

void CardScreen::ShowUI(const Param& param) {
  // ReloadDatas is virtual, so this pointer to the base method still reaches the version of the
  // derived screen.
  Listen(CardDatas::Ins().changed, &CardScreen::ReloadDatas);
  Listen(ChargeEvents::Ins().onChargeListUpdate, &CardScreen::ReloadDatas);
  Screen::ShowUI(param);
  const bool returns = IsCovered();  // from the shop, for example
  // The toggle is set up only on a new opening. A parameter of 1 passes true; another number or
  // none passes false.
  if (!returns) mNotToday->Show("PrefsType_PopWelfare", param.Int().value_or(0) == 1);
}
void CardScreen::HideUI() {
  // Under a covering screen the inner screens stay open for the return; otherwise they are closed
  // before this one hides.
  if (!IsCovered()) PopAllUI();
  Screen::HideUI();
}

// ---- WelfareMonthCard: the first month card

void WelfareMonthCard::LoadResource() {
  CardScreen::LoadResource();
  need("Card", mCard);
}

void WelfareMonthCard::ReloadDatas() { mCard->ShowCard(Cards::kMonth); }

// ---- MonthCardUILogic: both month cards

void MonthCardUILogic::LoadResource() {
  CardScreen::LoadResource();
  need("Card1", mFirst);
  need("Card2", mSecond);
  need("AwardGrid", mAwards);
  need("GetAwardBtn", mGetAward);
  mGetAward->first = L("ID_YuekaTogether");
  mGetAward->OnClaim = {this, &MonthCardUILogic::OnClickGetAwardButton};
  need("ShopButton").click(this, &MonthCardUILogic::OnClickMonthCardShopButton);
}

void MonthCardUILogic::ReloadDatas() {
  mFirst->ShowCard(Cards::kMonth);
  mSecond->ShowCard(Cards::kSecondMonth);
  const CardDatas& cards = CardDatas::Ins();
  mAwards.Show(cards.bothCardAward, &PublicItemUI::ShowReward);
  // Without a joint reward, both its frame and its button are hidden.
  for (const char* part : {"YuekaTogether", "GetAwardBtn"}) UpdateActive(part, !cards.bothCardAward.empty());
  using namespace PROTO_CARD;
  // Any status other than these two is shown as not yet available.
  mGetAward->Show(cards.bothCardStatus == ECARDTYPE_CanGet       ? Claim::Now
                  : cards.bothCardStatus == ECARDTYPE_AlreadyGet ? Claim::Taken
                                                                 : Claim::NotYet);
}

void MonthCardUILogic::OnClickGetAwardButton() {
  mGetAward->Send(PROTO_CMD_TYPE::CMD_TYPE_CARD, PROTO_CARD::CM_GET_DOUBLE_CARD_REWARD);
}

void MonthCardUILogic::OnClickMonthCardShopButton() { UICommon::ShowQuickUI({QUI_RaridiShop}); }
