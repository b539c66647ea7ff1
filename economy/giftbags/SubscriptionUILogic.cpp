/*
 * Shows the monthly membership: its benefits, its remaining days, the daily gifts and the gifts
 * for a first subscription. ReloadDatas redraws the screen from SubscriptionDatas and is also
 * called when that reports a change, so nothing has to be remembered here. One of two buttons is
 * visible at a time: one buys or renews, the other claims today's gifts.
 */
#include "economy/giftbags/SubscriptionUILogic.h"

#include "base/Format.h"
#include "state/economy/giftbags/SubscriptionDatas.h"
#include "ui/language/StringMessageLoc.h"

void SubscriptionUILogic::LoadResource() {
  CardScreen::LoadResource();
  need("Privileges", mPrivileges);
  need("DallyGrid", mDaily);
  need("MaidenGrid", mFirst);
  need("BuyButton", mBuy);
  need("GetButton", mGet);
  mGet->OnClaim = {this, &SubscriptionUILogic::OnClickGetBtn};
}

void SubscriptionUILogic::ShowUI(const Param& param) {
  Listen(SubscriptionDatas::Ins().changed, &SubscriptionUILogic::ReloadDatas);
  CardScreen::ShowUI(param);
}

void SubscriptionUILogic::ReloadDatas() {
  const SubscriptionDatas& datas = SubscriptionDatas::Ins();
  mPrivileges.Show(SubscriptionDatas::DesInfo(),
                   [](Cell<>& cell, const char* text) { cell.UpdateLabel("Privilege", L(text)); });
  mDaily.Show(SubscriptionDatas::DallyAward(), &PublicItemUI::ShowReward);
  UpdateActive("Maiden", datas.IsFirstSubscription());
  mFirst.Show(SubscriptionDatas::MaidenAward(), &PublicItemUI::ShowReward);

  // A waiting gift goes before renewal. While EndsSoon() holds and today's gift is open, the claim
  // button shows; after the claim, the renewal takes its place.
  const bool active = datas.IsSubscription(), sells = !active || (datas.EndsSoon() && !datas.CanClaim());
  UpdateActive("TitleRow", active);
  // Find() is dereferenced only while a subscription is active. Because of the added 1, a DaysLeft
  // of 0 reads as one day.
  UpdateLabel(
      "ExpireTime",
      active ? Format(L("ID_YueKaLastTime"),
                      Cards::DaysLeft(std::int64_t(datas.Find()->expireTime), GlobalDatas::Datas().CurServerTime()) + 1)
             : "");
  UpdateActive("BuyButton", sells);
  UpdateActive("GetButton", !sells);
  if (sells)
    mBuy->Show({.tag = "dingyue",
                .caption = active ? L("ID_CardRenew") : "",
                .termsTitle = L("ID_Subscriptionhelptile"),
                .terms = L("ID_Subscriptionhelp")});
  else
    mGet->Show(datas.CanClaim() ? Claim::Now : Claim::Taken);
}

void SubscriptionUILogic::OnClickGetBtn() {
  mGet->Send(PROTO_SUBSCRIBE::TCM_SUBSCRIBE_GETREWARD{.subuscribeId = SubscriptionDatas::kId});
}
