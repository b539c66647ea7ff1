/*
 * Does the common part of the first-recharge screens: it settles which type of offer is meant and
 * fills the texts, the price and the VIP hint for one offer. A derived screen calls LoadResource
 * and ShowUI from its own versions, then picks an offer in ReloadDatas and passes it to ShowOffer.
 * CurrentRechargeParam keeps the type between these calls.
 */
#include "economy/recharge/FirstRechargeScreen.h"

#include "base/Format.h"
#include "resources/looks/Players.h"
#include "rules/economy/VipRewards.h"
#include "state/economy/vip/VipDatas.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/language/HasText.h"
#include "ui/language/StringMessageLoc.h"

void FirstRechargeScreen::LoadResource() {
  if (!GetOwner()) ClosesWith("CloseButton");
  need("BuyButton", mBuy);
  need("Wallet", mWallet);
  need("Toggle", mNotToday);
}

void FirstRechargeScreen::ShowUI(const Param& param) {
  // Without such a parameter the last one stays in force. E_Normal is replaced below, before
  // anything asks for offers by type.
  if (const auto given = param.As<FirstRechargeParam>()) CurrentRechargeParam = *given;
  if (Type() == FirstRechargeType::E_Normal) CurrentRechargeParam.Type = FirstRechargeType::E_FirstRecharge;
  Listen(FirstRechargeDataManager::Ins().FirstRechageUpdateCallback, &FirstRechargeScreen::ReloadDatas);
  Screen::ShowUI(param);
  mNotToday->Show("PrefsType_PopWelfare", CurrentRechargeParam.mSource == 1);
}

// Other publishers' languages have a text for each day.
std::string FirstRechargeScreen::DayName(int day) {
  // Day 3 looks for ID_OP_Day3 first, and otherwise puts 3 into ID_OP_Day.
  return TextOr(Format("ID_OP_Day{0}", day), Format(L("ID_OP_Day"), day));
}

void FirstRechargeScreen::ShowOffer(const Offer& offer) {
  const auto* row = GetMetaData<StdFirstrecharge>(offer.stdid);
  if (!GetOwner()) UpdateLabel("TitleLabel", L(row->Title));
  const bool isFirst = Type() == FirstRechargeType::E_FirstRecharge, isVip = VipDatas::Ins().GetVipLv() > 0;
  UpdateLabel("Desc", L(isFirst && isVip ? row->receiveTips : row->describe));  // that one promises VIP 1
  const bool bought = offer.cur_day != 0;
  UpdateActive("Buy", !bought);
  if (FirstRechargeDataManager::IsBuyOpen(offer))
    mBuy->Show({.tag = row->CommodityId});
  else
    mBuy->ShowDone(L("ID_FirstRechargeActivityBeyondEndTime"));
  const auto* vip = VipRewards::RowOf(1);  // the first payment leads there
  // The hint is only for players it can still tempt: VIP level 0, and the first payment not made.
  UpdateActive("Vip", vip && isFirst && !bought && !isVip);
  UpdateSprite("VipSign", UICommonUtil::GetNewVipSprite(1));
  if (vip) UpdateLabel("VipBrings", L(vip->describe1));
}
