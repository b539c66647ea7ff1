/*
 * Compares a vehicle with the one it converts to, sends the paid request and hands the new vehicle
 * over to the garage's page. ShowUI stores the vehicle and ReloadDatas looks up its target; while
 * targetAv_ is null, there is nothing to compare, price or receive. The answer comes as a vehicle
 * event: OnReceiveAddVe closes the screen and starts the celebration. OnReconnected takes the same
 * path if the vehicle list shows that the conversion has already happened.
 */
#include "garage/remould/VehicleRemouldUILogic.h"

#include "base/Format.h"
#include "core/util/Text.h"
#include "garage/remould/VehicleSkillLevelUpUILogic.h"
#include "garage/vehicles/screens/VehicleUpgradeUILogic.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "lobby/showroom/Lifts.h"
#include "resources/GamePathHelper.h"
#include "rules/garage/PaintRules.h"
#include "rules/garage/VehicleReturns.h"
#include "state/garage/paint/PaintDataManager.h"
#include "state/garage/properties/PropertyChanges.h"
#include "state/garage/remould/RemouldedSetup.h"
#include "state/garage/vehicles/AVehicleHelper.h"
#include "state/garage/vehicles/VehicleRemouldData.h"
#include "tables/rows_item.h"
#include "tables/rows_paint.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/AppendAnd.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/obtain/NewVehicles.h"

#include <algorithm>
#include <cmath>
#include <utility>

// The new vehicle as the player will get it: of its highest rank, which unlocks all abilities. The page of the
// abilities sells nothing for it.
static VehicleDatas::Vehicle AsMade(const VehicleSetup& setup) {
  const auto made = std::make_shared<AVehicle>(
      setup.vehicle, AVehicle::Record{.VehicleStdID = setup.vehicle, .Rank = std::uint32_t(setup.rank)});
  // With a SharedSetup, the page of the abilities reads the levels from this setup instead of the
  // player's own data, and hides the price.
  made->SharedSetup = setup;
  return made;
}

// One side of the comparison: the vehicle before or after the remoulding.
class VehicleRemouldUILogic::VRemouldProp : public Cell<VehicleDatas::Vehicle> {
public:
  using Cell<VehicleDatas::Vehicle>::Cell;
  void LoadUI() override { need("ViewSkillButton").click(this, &VRemouldProp::OnClickViewSkill); }
  void Init(const VehicleDatas::Vehicle& vehicle, const VehicleSetup& setup) {
    // An owned vehicle is passed on as it is, so that its abilities can still be upgraded from
    // here. One that isn't owned yet is replaced by a copy built from the setup.
    mTData = vehicle->IsOwn() ? vehicle : AsMade(setup);
    const StdVehicle& row = *vehicle->VehicleData();
    UpdateLabel("VehiclenameLabel", L(row.name));
    UpdateLabel("VehicleScoreLabel", GameUtil::Localized(VehicleScore(setup)));
    UpdateSprite("TypeSprite", AVehicleHelper::GetBgSourceTypeNameByVehicleRDType(row.type, row.have_type));
    UpdateTexture("VehicleIconTexture", GamePathHelper::GetIconPath(row.item_icon));
    // The page of the abilities shows nothing for an empty list, so a vehicle without abilities
    // gets no button to it.
    UpdateActive("ViewSkillButton", !VehicleRemouldData::GetProtoVehicleSkillList(row.id).empty());
  }

private:
  void OnClickViewSkill() { UISubsystem::PushUIPlugin<VehicleSkillLevelUpUILogic>(nullptr, VehicleSkillParam{mTData}); }
};

void VehicleRemouldUILogic::LoadResource() {
  ShowsNewVehicles(*this);
  ClosesWith("CloseButton");
  need("LVehicleProp", leftProperties_);
  need("RVehicleProp", rightProperties_);
  need("PropertyGrid", propertyItems_);
  need("RemouldButton", cost_);
  cost_->OnPay = {this, &VehicleRemouldUILogic::OnRemouldVehicle};
  readingTime_.Fills(GetUIGameObject(cost_->PayButton(), "WaitSprite"));
}

void VehicleRemouldUILogic::ShowUI(const Param& param) {
  // A param without a vehicle keeps the one from before.
  if (const auto vehicle = param.As<AVehicle>()) curAv_ = vehicle;
  constexpr int kReadingTime = 20;                     // s
  if (!IsCovered()) readingTime_.Begin(kReadingTime);  // otherwise they have read it, and come back with what it costs
  Screen::ShowUI(param);
  Listen(readingTime_.changed, &VehicleRemouldUILogic::ShowPrice);
  Listen(VehicleEvents::Ins().OnReceiveAddVhicle, &VehicleRemouldUILogic::OnReceiveAddVe);
  Listen(VehicleEvents::Ins().OnReceiveVehicleList, &VehicleRemouldUILogic::OnReconnected);
  ShowTools(true);
}
void VehicleRemouldUILogic::HideUI() {
  ShowTools(false);
  Screen::HideUI();
}

// Tools come out beside the vehicle.
void VehicleRemouldUILogic::ShowTools(bool shown) {
  // Acts only on a change. OnReceiveAddVe hides the tools early, and HideUI can then ask for the
  // same again without a second call to the depot.
  if (std::exchange(tools_, shown) != shown) UICommonUtil::ControlDepotDizuoSec(shown);
}

// What the player has bought for the old vehicle alone.
static std::string OwnPaintsOf(const StdVehicle& old, const StdVehicle& next) {
  // A paint counts if the player owns it and it fits the old vehicle but not the next one; paints
  // that fit both stay useful and are left out. An empty result hides the line about paints.
  std::string names;
  for (const StdPaint& paint : GetMetaDataMap<StdPaint>())
    if (paint.FloorPaint && PaintDataManager::Ins().GetOwnPaint(paint.id) && PaintFits(paint, old) &&
        !PaintFits(paint, next))
      AppendAnd(names, L(paint.paint_name));
  return names;
}

void VehicleRemouldUILogic::ReloadDatas() {
  // StdVehicleSkill is looked up by the ID of the old vehicle, and its LifteVehicleSkill is the ID
  // of the new one. A vehicle without such a row has no target.
  const auto* becomes = curAv_ ? GetMetaData<StdVehicleSkill>(curAv_->Id()) : nullptr;
  targetAv_ = becomes ? VehicleDatas::Ins().Of(std::uint32_t(becomes->LifteVehicleSkill)) : nullptr;
  if (!targetAv_) return;
  // Both setups are computed once, so the scores and the list of changed values compare the same
  // two states.
  const VehicleSetup now = curAv_->Setup(), next = RemouldedSetup(*curAv_, *targetAv_);
  UpdateLabel("VSTitleLabel", curAv_->RemouldBtnName());
  leftProperties_->Init(curAv_, now);
  rightProperties_->Init(targetAv_, next);
  const std::string paints = OwnPaintsOf(*curAv_->VehicleData(), *targetAv_->VehicleData());
  UpdateActive("Paints", !paints.empty());
  UpdateLabel("Paints", Format(L("ID_VehicleSkill_paints"), paints));
  propertyItems_.Show(OnlyChanged(PropertyChanges(now, next, PropertyShowInUI::SHOW_VEHICLEDETAIL)));
  ShowPrice();
}

// Separate from ReloadDatas because the reading time calls it on each change: only the price and
// the remaining time need an update then, not the whole comparison. The event can also come while
// there is no target.
void VehicleRemouldUILogic::ShowPrice() {
  if (!targetAv_) return;
  cost_->Show(curAv_->RemouldPrice(), curAv_->RemouldBtnName(), readingTime_.Text());
}

void VehicleRemouldUILogic::OnRemouldVehicle() {
  // Names only the old vehicle. The new one is reported by OnReceiveAddVhicle, so nothing changes
  // here until then.
  cost_->Send(PROTO_VEHICLE::TCM_VEHICLE_REMOULD{.VehicleStdID = std::uint32_t(curAv_->Id())});
}

void VehicleRemouldUILogic::OnReceiveAddVe(std::uint32_t id) {
  // The event reports other new vehicles too; only the awaited one may close the screen.
  if (!targetAv_ || id != std::uint32_t(targetAv_->Id())) return;
  DepotVehicleDatas::Ins().SelectUserVehicle(targetAv_);
  const VehicleDatas::Vehicle made = targetAv_;
  std::string returns;
  // Each returned item adds its name and count, such as "name × 3" for a count of 3. The spaces
  // around the sign don't break, which keeps the count on the same line as the end of the name.
  // Items without a row in StdItem are skipped.
  for (const ItemCount& one :
       AbilityReturns(VehicleRemouldData::Ins().GetVsRemouldSkillList(std::uint32_t(curAv_->Id())), made->Id()))
    if (const auto* item = GetMetaData<StdItem>(one.id))
      AppendAnd(returns, Format("{0}\u00A0×\u00A0{1}", L(item->item_name), one.count));
  ShowTools(false);  // now: later it would end the celebration's wait for the ring, whose lamps would stay dark
  UISubsystem::CloseUI(this);
  // The celebration needs the garage's page on show; otherwise the screen just closes.
  if (const auto garage = UISubsystem::GetUI<VehicleUpgradeUILogic>(); garage && garage->IsVisible())
    garage->CelebrateNew(made, {.besides = returns.empty() ? returns : Format(L("ID_PromotionBrings"), returns),
                                .effect = curAv_->GetRemouldSucessParticleName()});
}

// The answer may have been lost with the connection.
void VehicleRemouldUILogic::OnReconnected() {
  // The old vehicle gone and the new one owned means that the conversion went through. Passing the
  // target's own ID meets the check in OnReceiveAddVe.
  if (curAv_ && !curAv_->IsOwn() && targetAv_ && targetAv_->IsOwn()) OnReceiveAddVe(std::uint32_t(targetAv_->Id()));
}
