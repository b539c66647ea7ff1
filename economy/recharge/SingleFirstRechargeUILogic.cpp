#include "economy/recharge/SingleFirstRechargeUILogic.h"

#include "base/Format.h"
#include "core/util/TimeText.h"
#include "resources/GamePathHelper.h"
#include "rules/economy/FirstPayments.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/ChoiceCell.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/toast/CloseEnded.h"

#include <algorithm>

class SingleFirstRechargeUILogic::FirstRechargeActivityTabItem : public ChoiceCell<std::uint32_t> {
public:
  using ChoiceCell::ChoiceCell;
  void Show(const Offer& offer, bool chosen) {
    mTData = offer.stdid;
    const auto* row = GetMetaData<StdFirstrecharge>(offer.stdid);
    UpdateLabel("BtnItemLabel", offer.cur_day ? L("ID_OP_Bought") : L(row->Thelabelname));
    ShowChosen(chosen);
    const auto days = FirstRechargeDataManager::GetFirstRechargeAwards(offer);
    UpdateActive("Red", std::ranges::any_of(days, [&offer](const auto& day) {
                   return FirstRechargeDataManager::FirstRechargeAwardState(offer, *day.second) == Award::Now;
                 }));
  }
};

class SingleFirstRechargeUILogic::DateTabItem : public ChoiceCell<std::int32_t> {
public:
  using ChoiceCell::ChoiceCell;
  void Show(const Offer& offer, const StdFirstrechargeAward& award, bool chosen) {
    mTData = award.Day;
    const Award state = FirstRechargeDataManager::FirstRechargeAwardState(offer, award);
    UpdateLabel("BtnItemLabel", Format(L("ID_OP_Day"), award.Day));
    ShowChosen(chosen);
    UpdateActive("Red", state == Award::Now);
    UpdateActive("Taken", state == Award::Taken);
  }
};

void SingleFirstRechargeUILogic::LoadResource() {
  FirstRechargeScreen::LoadResource();
  mTabs.OnNew([this](FirstRechargeActivityTabItem& tab) {
    tab.OnSelect = {this, &SingleFirstRechargeUILogic::OnClickTab};
  });
  need("TabWrap", mTabs);
  mDays.OnNew([this](DateTabItem& tab) { tab.OnSelect = {this, &SingleFirstRechargeUILogic::OnClickDate}; });
  need("DateWrap", mDays);
  need("AwardItemView", mAwards);
  need("Vehicle", mVehicle);
  need("GetButton", mGet);
  mGet->OnClaim = {this, &SingleFirstRechargeUILogic::OnClickGet};
}

void SingleFirstRechargeUILogic::ShowUI(const Param& param) {
  if (!GetRootOwner()->IsCovered()) {  // otherwise the player returns from a day's vehicle
    CurrentClickTabID = 0;
    CurrentClickDateID = 0;
    mClaims = false;
  }
  FirstRechargeScreen::ShowUI(param);
}

void SingleFirstRechargeUILogic::OnClickTab(std::uint32_t offer) {
  CurrentClickTabID = offer;
  CurrentClickDateID = 0;
  ReloadDatas();
}
void SingleFirstRechargeUILogic::OnClickDate(std::int32_t day) {
  CurrentClickDateID = day;
  mClaims = false;
  ReloadDatas();
}

void SingleFirstRechargeUILogic::ReloadDatas() {
  const std::vector<const Offer*> offers = FirstRechargeDataManager::Ins().GetFirstRecharges(Type());
  UpdateActive("Body", !offers.empty());
  if (offers.empty()) {  // the event has ended, and the store leaves this page
    if (Type() == FirstRechargeType::E_Activity && !GetOwner()) CloseEnded(this);
    return;
  }
  const auto chosen = std::ranges::find(offers, CurrentClickTabID, &Offer::stdid);
  const Offer offer = **(chosen == offers.end() ? offers.begin() : chosen);
  CurrentClickTabID = offer.stdid;
  ShowOffer(offer);
  UpdateActive("TabWrap", offers.size() > 1);
  mTabs.Show(offers, [this](FirstRechargeActivityTabItem& tab, const Offer* one) {
    tab.Show(*one, one->stdid == CurrentClickTabID);
  });

  const auto& row = *GetMetaData<StdFirstrecharge>(offer.stdid);
  UpdateTexture("VehicleBg", GamePathHelper::GetVehicleTexturePath(row.vehicleBg1));
  UpdateLabel("ReceiveTips", L(row.receiveTips));
  const bool event = Type() == FirstRechargeType::E_Activity;
  UpdateActive("LimitTime", event);
  const auto date = [](std::uint64_t time) {
    return GameUtil::DateText(std::int64_t(time), "ID_DateSlashes") + " " + GameUtil::HourText(std::int64_t(time));
  };
  if (event) UpdateLabel("LimitTime", Format(L("ID_PaymentTime"), date(offer.begintime), date(offer.endtime)));
  ShowDay(offer);
}

void SingleFirstRechargeUILogic::ShowDay(const Offer& offer) {
  const auto awards = FirstRechargeDataManager::GetFirstRechargeAwards(offer);
  mGet->Show(Claim::NotYet);
  if (awards.empty()) return;
  const auto state = [&offer](const auto& day) {
    return FirstRechargeDataManager::FirstRechargeAwardState(offer, *day.second);
  };
  const auto due = std::ranges::find(awards, Award::Now, state);
  if (!awards.contains(CurrentClickDateID)) {
    CurrentClickDateID = (due == awards.end() ? awards.begin() : due)->first;
  } else if (mClaims && state(*awards.find(CurrentClickDateID)) == Award::Taken) {
    mClaims = false;
    if (due != awards.end()) CurrentClickDateID = due->first;
  }
  mDays.Show(std::vector(awards.begin(), awards.end()), [this, offer](DateTabItem& tab, const auto& day) {
    tab.Show(offer, *day.second, day.first == CurrentClickDateID);
  });
  const auto& award = *awards.find(CurrentClickDateID);
  const Items items = FirstPayments::ItemsOf(*award.second);
  mAwards.Show(items, &PublicRewardItem::ShowReward);
  const bool lends = mVehicle->Show(items.empty() ? 0 : std::uint32_t(items[0].id));
  UpdateActive("VehicleBg", !lends);
  UpdateActive("GetButton", offer.cur_day != 0);
  mGet->Show(ClaimOf(state(award)));
}

void SingleFirstRechargeUILogic::OnClickGet() {
  const Offer* offer = FirstRechargeDataManager::Ins().Find(CurrentClickTabID);
  if (!offer) return;
  const auto awards = FirstRechargeDataManager::GetFirstRechargeAwards(*offer);
  const auto award = awards.find(CurrentClickDateID);
  if (award == awards.end()) return;
  mClaims = true;
  mGet->Send(PROTO_CARD::TCM_FIRST_RECHARGE_REWARD{.awardstdid = std::uint32_t(award->second->ID)});
}
