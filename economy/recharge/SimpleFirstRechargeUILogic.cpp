/*
 * Shows the first-payment offer with all its days at once. ReloadDatas takes the first offer, lets
 * the base fill in texts and price, and gives each day a cell that claims its own award. Changes
 * of the data come back to ReloadDatas through the listener that the base sets up in ShowUI. The
 * vehicles come from a general table and not from the offer, so they are filled in separately.
 */
#include "economy/recharge/SimpleFirstRechargeUILogic.h"

#include "base/Format.h"
#include "core/util/Text.h"
#include "resources/GamePathHelper.h"
#include "rules/economy/FirstPayments.h"
#include "rules/garage/VehicleWays.h"
#include "state/garage/vehicles/AVehicle.h"
#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/rows_shop.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/items/PublicRewardItem.h"
#include "widgets/offers/ClaimButton.h"

class VehicleUpgradeUILogic;

// One day with its rewards.
class SimpleFirstRechargeUILogic::FRDateTabItem : public Cell<> {
public:
  using Cell<>::Cell;
  void LoadUI() override {
    need("AwardItemView", mItems);
    need("GetAwardButton", mGet);
    // The award is read from mAward when the claim is made, so a cell that has been filled again
    // claims the one it shows now.
    mGet->OnClaim = {*this, [this] { mGet->Send(PROTO_CARD::TCM_FIRST_RECHARGE_REWARD{.awardstdid = mAward}); }};
  }
  void Show(const Offer& offer, int day, const StdFirstrechargeAward& award) {
    mAward = std::uint32_t(award.ID);
    UpdateLabel("BtnItemLabel", DayName(day));
    mItems.Show(FirstPayments::ItemsOf(award), &PublicRewardItem::ShowReward);
    // cur_day is 0 until the offer is bought. Until then the button is hidden, whatever state it
    // is given below.
    UpdateActive("GetAwardButton", offer.cur_day != 0);
    mGet->Show(ClaimOf(FirstRechargeDataManager::FirstRechargeAwardState(offer, award)));
  }

private:
  std::uint32_t mAward = 0;
  CellList<PublicRewardItem> mItems;
  std::shared_ptr<ClaimButton> mGet;
};

// One of the lent vehicles with its score. The cell shares ownership of the vehicle and passes the
// same object to the upgrade screen on a tap.
class SimpleFirstRechargeUILogic::VehicleView : public Cell<std::shared_ptr<AVehicle>> {
public:
  explicit VehicleView(Ref<engine::Node> object) : Cell<std::shared_ptr<AVehicle>>(std::move(object), true) {}
  void OnClickItem(Ref<engine::Node>) override { UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, mTData); }
  void Show(const std::shared_ptr<AVehicle>& vehicle) {
    mTData = vehicle;
    UpdateTexture("VehicleIcon", GamePathHelper::GetIconPath(vehicle->VehicleData()->item_icon));
    UpdateLabel("VehiclenameLabel", L(vehicle->VehicleData()->name));
    UpdateLabel("VScoreLabel", Format(L("ID_VehicleScore"), GameUtil::Localized(vehicle->GradeScore())));
  }
};

void SimpleFirstRechargeUILogic::LoadResource() {
  FirstRechargeScreen::LoadResource();
  need("DateWrap", mDays);
  need("Vehicles", mVehicles);
}

void SimpleFirstRechargeUILogic::ShowUI(const Param& param) {
  const bool returns = IsCovered();  // from a vehicle
  FirstRechargeScreen::ShowUI(param);
  // A new opening starts at the beginning of the list, while a return keeps the place.
  if (!returns) UpdateScrollViewReposition("DateView");
}

void SimpleFirstRechargeUILogic::ReloadDatas() {
  const auto offers = FirstRechargeDataManager::Ins().GetFirstRecharges(FirstRechargeType::E_FirstRecharge);
  if (offers.empty()) return;
  // A copy instead of the manager's pointer, so that it doesn't depend on how long the manager
  // keeps its offers. The lambda below has its own copy for the same reason.
  const Offer offer = *offers[0];
  ShowOffer(offer);
  const auto awards = FirstRechargeDataManager::GetFirstRechargeAwards(offer);
  mDays.Show(
      std::vector(awards.begin(), awards.end()),
      [offer](FRDateTabItem& cell, const auto& day) { cell.Show(offer, day.first, *day.second); }, kKeepPlace);
  // The vehicles don't depend on the offer, so later reloads leave them alone once there are some.
  if (!mVehicles.Count()) SetVehicleView();
}

void SimpleFirstRechargeUILogic::SetVehicleView() {
  constexpr std::size_t kMost = 3;
  std::vector<std::shared_ptr<AVehicle>> vehicles;
  const auto* row = GetMetaData<StdOther>(OtherRow::FirstPaymentVehicles);
  for (const std::int32_t id : ReadIds(row ? row->type_string : std::string())) {
    auto vehicle = std::make_shared<AVehicle>(std::uint32_t(id));
    // Unknown ids are skipped and don't use up a place: of five ids with the second unknown, the
    // first, third and fourth are shown.
    if (!vehicle->VehicleData() || vehicles.size() == kMost) continue;
    vehicle->GetVehicleScore(WayOf(*vehicle->VehicleData()) != VehicleWay::Lent);  // lent ones can't be upgraded
    vehicles.push_back(std::move(vehicle));
  }
  mVehicles.Show(std::move(vehicles), &VehicleView::Show);
}
