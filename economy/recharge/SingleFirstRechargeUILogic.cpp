/*
 * Shows offers as tabs, the days of the chosen offer as a second row of tabs, and the rewards of
 * the chosen day. The choice lives in currentClickTabID_ and currentClickDateID_, where 0 means
 * none yet. A click only changes these and calls ReloadDatas, which replaces an offer that is gone
 * and then calls ShowDay, which does the same for the day. OnClickGet sends the claim and sets
 * claims_, so that a later reload can move on to the next day that is due.
 */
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

// Tab of one offer; its id in mTData is the kind of value that OnClickTab takes.
class SingleFirstRechargeUILogic::FirstRechargeActivityTabItem : public ChoiceCell<std::uint32_t> {
public:
  using ChoiceCell::ChoiceCell;
  void Show(const Offer& offer, bool chosen) {
    mTData = offer.stdid;
    const auto* row = GetMetaData<StdFirstrecharge>(offer.stdid);
    UpdateLabel("BtnItemLabel", offer.cur_day ? L("ID_OP_Bought") : L(row->Thelabelname));
    ShowChosen(chosen);
    const auto days = FirstRechargeDataManager::GetFirstRechargeAwards(offer);
    // One claimable day is enough, so an offer that isn't selected can draw attention too.
    UpdateActive("Red", std::ranges::any_of(days, [&offer](const auto& day) {
                   return FirstRechargeDataManager::FirstRechargeAwardState(offer, *day.second) == Award::Now;
                 }));
  }
};

// Tab of one day within the chosen offer. Its red mark and its taken mark exclude each other, as
// both come from the same state.
class SingleFirstRechargeUILogic::DateTabItem : public ChoiceCell<std::int32_t> {
public:
  using ChoiceCell::ChoiceCell;
  void Show(const Offer& offer, const StdFirstrechargeAward& award, bool chosen) {
    mTData = award.Day;
    const Award state = FirstRechargeDataManager::FirstRechargeAwardState(offer, award);
    UpdateLabel("BtnItemLabel", DayName(award.Day));
    ShowChosen(chosen);
    UpdateActive("Red", state == Award::Now);
    UpdateActive("Taken", state == Award::Taken);
  }
};

void SingleFirstRechargeUILogic::LoadResource() {
  FirstRechargeScreen::LoadResource();
  // Cells are connected when they are created, and not each time they are filled.
  tabs_.OnNew(
      [this](FirstRechargeActivityTabItem& tab) { tab.OnSelect = {this, &SingleFirstRechargeUILogic::OnClickTab}; });
  need("TabWrap", tabs_);
  days_.OnNew([this](DateTabItem& tab) { tab.OnSelect = {this, &SingleFirstRechargeUILogic::OnClickDate}; });
  need("DateWrap", days_);
  need("AwardItemView", awards_);
  need("Vehicle", vehicle_);
  need("GetButton", get_);
  get_->OnClaim = {this, &SingleFirstRechargeUILogic::OnClickGet};
}

void SingleFirstRechargeUILogic::ShowUI(const Param& param) {
  // As a page of the store this is only a panel, and it is the screen around it that gets covered,
  // so the root is asked.
  const bool returns = GetRootOwner()->IsCovered();  // from a day's vehicle
  if (!returns) {
    currentClickTabID_ = 0;
    currentClickDateID_ = 0;
    claims_ = false;
  }
  FirstRechargeScreen::ShowUI(param);
  if (!returns) UpdateScrollViewReposition("TabView");
}

void SingleFirstRechargeUILogic::OnClickTab(std::uint32_t offer) {
  currentClickTabID_ = offer;
  // The day belonged to the other offer. With 0, ShowDay chooses one for the new offer.
  currentClickDateID_ = 0;
  ReloadDatas();
}
void SingleFirstRechargeUILogic::OnClickDate(std::int32_t day) {
  currentClickDateID_ = day;
  // A day chosen by hand wins over a claim that is still under way, which would otherwise move the
  // choice on once it is taken.
  claims_ = false;
  ReloadDatas();
}

void SingleFirstRechargeUILogic::ReloadDatas() {
  const std::vector<const Offer*> offers = FirstRechargeDataManager::Ins().GetFirstRecharges(Type());
  UpdateActive("Body", !offers.empty());
  if (offers.empty()) {  // the event has ended, and the store leaves this page
    if (Type() == FirstRechargeType::E_Activity && !GetOwner()) CloseEnded(this);
    return;
  }
  // An id that is gone, or the 0 of a new opening, falls back to the first offer. Its id is stored
  // below, before the tabs are filled, so that the marked tab and OnClickGet agree with what is
  // shown.
  const auto chosen = std::ranges::find(offers, currentClickTabID_, &Offer::stdid);
  const Offer offer = **(chosen == offers.end() ? offers.begin() : chosen);
  currentClickTabID_ = offer.stdid;
  ShowOffer(offer);
  UpdateActive("TabView", offers.size() > 1);
  tabs_.Show(
      offers,
      [this](FirstRechargeActivityTabItem& tab, const Offer* one) { tab.Show(*one, one->stdid == currentClickTabID_); },
      kKeepPlace);

  const auto& row = *GetMetaData<StdFirstrecharge>(offer.stdid);
  UpdateTexture("VehicleBg", GamePathHelper::GetVehicleTexturePath(row.vehicleBg1));
  UpdateTexture("VehicleBg2", GamePathHelper::GetVehicleTexturePath(row.vehicleBg2));
  for (const auto& [label, text] : {std::pair("FeaturedVehicle", &row.vehicleName),
                                    {"VehicleTip1", &row.vehicleTip1},
                                    {"VehicleTip2", &row.vehicleTip2}}) {
    // A label without text is hidden, so that it doesn't keep the text of the offer shown before.
    UpdateActive(label, !text->empty());
    if (!text->empty()) UpdateLabel(label, L(*text));
  }
  UpdateLabel("ReceiveTips", L(row.receiveTips));
  const bool event = Type() == FirstRechargeType::E_Activity;
  UpdateActive("LimitTime", event);
  const auto date = [](std::uint64_t time) {
    return GameUtil::DateText(std::int64_t(time), "ID_DateSlashes") + " " + GameUtil::HourText(std::int64_t(time));
  };
  // The period runs from showbegin to endtime, the end of buying, and not to showend.
  if (event) UpdateLabel("LimitTime", Format(L("ID_PaymentTime"), date(offer.showbegin), date(offer.endtime)));
  ShowDay(offer);
}

void SingleFirstRechargeUILogic::ShowDay(const Offer& offer) {
  const auto awards = FirstRechargeDataManager::GetFirstRechargeAwards(offer);
  get_->Show(Claim::NotYet);
  if (awards.empty()) {  // not even those of the offer that was selected before
    days_.Clear();
    awards_.Clear();
    vehicle_->Show(0);
    UpdateActive("GetButton", false);
    return;
  }
  const auto state = [&offer](const auto& day) {
    return FirstRechargeDataManager::FirstRechargeAwardState(offer, *day.second);
  };
  // The first day that can be claimed now, or the end if there is none.
  const auto due = std::ranges::find(awards, Award::Now, state);
  // With day 1 taken and day 2 claimable, a new opening lands on day 2; if no day is claimable, it
  // lands on the first. A day that the offer does have is left as chosen.
  if (!awards.contains(currentClickDateID_)) {
    currentClickDateID_ = (due == awards.end() ? awards.begin() : due)->first;
  } else if (claims_ && state(*awards.find(currentClickDateID_)) == Award::Taken) {
    // The claimed day has become Taken, so the choice moves to the next one due, or stays if there
    // is none. Clearing the flag makes this happen once per claim; until the state changes, the
    // flag waits for a later reload.
    claims_ = false;
    if (due != awards.end()) currentClickDateID_ = due->first;
  }
  // The cells compare with currentClickDateID_, so the day must be settled before this.
  days_.Show(std::vector(awards.begin(), awards.end()), [this, offer](DateTabItem& tab, const auto& day) {
    tab.Show(offer, *day.second, day.first == currentClickDateID_);
  });
  // This finds an entry: the list isn't empty, and a day that it lacks has been replaced above.
  const auto& award = *awards.find(currentClickDateID_);
  const Items items = FirstPayments::ItemsOf(*award.second);
  awards_.Show(items, &PublicRewardItem::ShowReward);
  // The first item decides. If it is shown as a lent vehicle, both backgrounds give way to it.
  const bool lends = vehicle_->Show(items.empty() ? 0 : std::uint32_t(items[0].id));
  UpdateActive("VehicleBg", !lends);
  UpdateActive("VehicleBg2", !lends && !GetMetaData<StdFirstrecharge>(offer.stdid)->vehicleBg2.empty());
  // Before the purchase there is nothing to claim, and the button is hidden.
  UpdateActive("GetButton", offer.cur_day != 0);
  get_->Show(ClaimOf(state(award)));
}

void SingleFirstRechargeUILogic::OnClickGet() {
  // Both the offer and the day are looked up again, since the data may have changed after they
  // were shown. If either is gone, nothing is sent.
  const Offer* offer = FirstRechargeDataManager::Ins().Find(currentClickTabID_);
  if (!offer) return;
  const auto awards = FirstRechargeDataManager::GetFirstRechargeAwards(*offer);
  const auto award = awards.find(currentClickDateID_);
  if (award == awards.end()) return;
  // Set before sending, so that a reload caused by the answer already finds it.
  claims_ = true;
  get_->Send(PROTO_CARD::TCM_FIRST_RECHARGE_REWARD{.awardstdid = std::uint32_t(award->second->ID)});
}
