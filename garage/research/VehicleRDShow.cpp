/*
 * Fills the side panel for one vehicle: texts, radar chart, price, family, slots, rewards and a
 * rendered model. Init is the entry point and rewrites the whole panel, calling ShowPrice and
 * ShowFamily on its way; LoadUI must have run before, as it binds the lists and the reward view. A
 * click on a family cell goes through the cell's OnSelect to the panel's own OnSelect, which the
 * owner sets. Clear empties the preview and the rewards.
 */
#include "garage/research/VehicleRDShow.h"

#include "base/Format.h"
#include "core/util/Text.h"
#include "engine/ui/drawn.h"
#include "garage/research/VehicleCard.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Currency.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Quality.h"
#include "resources/looks/Vehicles.h"
#include "rules/garage/VehicleWays.h"
#include "state/garage/items/SecondOne.h"
#include "state/garage/vehicles/AVehicleHelper.h"
#include "state/garage/vehicles/VehicleProperties.h"
#include "tables/enums.h"
#include "tables/ids.h"
#include "tables/rows_equip.h"
#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/offers/Paying.h"
#include "widgets/vehicles/VehicleSigns.h"

void RelativeCell::LoadUI() {
  // The vehicle is read when the click comes, so a cell that was filled again reports the one it
  // shows now.
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { OnSelect(mTData); }});
}

void RelativeCell::Show(const VehicleDatas::Vehicle& vehicle, bool shown) {
  mTData = vehicle;
  RootObj->name = Format("Relative{0}", vehicle->Id());
  UpdateTexture("Icon", GamePathHelper::GetIconPath(vehicle->VehicleData()->item_icon));
  UpdateLabel("Name", L(vehicle->VehicleData()->name), UICommonUtil::Ink(vehicle->IsOwn() ? "text" : "dim"));
  UpdateActive("PickedSprite", shown);
}

void EquipProfile::Show(const AVehicle& vehicle, const PROTO_VEHICLE::stEquip& equip) {
  Init(vehicle, equip);
  if (!Slot()) return;
  // Adds to what Init left in mLocked: a slot of a vehicle that the player doesn't own is shown as
  // locked even if it was open until here.
  mLocked = mLocked || !vehicle.IsOwn();
  UpdateActive("MaskSprite", mLocked);
  UpdateActive("LevelSprite", !mLocked);
  if (!mLocked) return;
  mRank = int(Slot()->unlock_rank);
  UpdateSprite("RankSprite", UICommonUtil::RankSign(mRank));
  UpdateActive("RankSprite", true);
}

void VehicleRDShow::LoadUI() {
  need("VehicleRwardListObj", mVehicleRewardUI);
  need("FamilyGrid", mFamily);
  mFamily.OnNew([this](RelativeCell& cell) {
    cell.OnSelect = {*this, [this](const VehicleDatas::Vehicle& vehicle) { OnSelect(vehicle); }};
  });
  need("WeaponGrid", mSlots);
}

void VehicleRDShow::ShowFamily(const VehicleDatas::Vehicle& vehicle) {
  const auto family = ResearchTree::FamilyOf(*vehicle);
  UpdateActive("FamilyView", family.size() > 1);
  mFamily.Show(family,
               [vehicle](RelativeCell& cell, const VehicleDatas::Vehicle& one) { cell.Show(one, one == vehicle); });
  const std::string second = AnotherOneBrings(InsteadOf(*vehicle));
  UpdateActive("TransformLabel", !second.empty());
  UpdateLabel("TransformLabel", second);
}

void VehicleRDShow::Init(const ResearchTree::Entry& entry) {
  entry.vehicle->GetVehicleScore(false);
  const AVehicle& vehicle = *entry.vehicle;
  const StdVehicle& row = *vehicle.VehicleData();
  UpdateSprite("TypeSprite", AVehicleHelper::GetBgSourceTypeNameByVehicleRDType(row.type, row.have_type));
  VehicleSigns(RootObj).Show(std::uint32_t(row.id));
  UpdateLabel("VehicleName", L(row.name));
  UpdateLabel("GradeLabel", GameUtil::Localized(vehicle.GradeScore()));
  UpdateLabel("SourceLabel", GetSourceStrByRdType(entry));
  UpdateLabel("DescLabel", L(row.Vehicle_describe));
  const auto radar = VehiclePropertyManager::GetRadarParam(vehicle.Setup());
  Find<engine::UIGraphics>("Graphics")->PointValues.assign(radar.begin(), radar.end());
  ShowPrice(vehicle);
  ShowFamily(entry.vehicle);
  mSlots.Show(RDEquipItem::AllOf(vehicle),
              [&vehicle](EquipProfile& cell, const PROTO_VEHICLE::stEquip& equip) { cell.Show(vehicle, equip); });
  // Both branches are needed: the panel is reused, and without Clear the rewards of the vehicle
  // shown before would stay.
  vehicle.IsVehicleReward() ? mVehicleRewardUI->Show(vehicle) : mVehicleRewardUI->Clear();

  constexpr PreviewController::Size kView{1056, 560};  // two pixels per layout unit
  mPreview.CreateVehiclePreview(entry.vehicle, kView);
  if (const auto picture = Find<engine::Picture>("VehicleRender")) {
    picture->SetTexture(mPreview.GetTexture());
    // Rotors are wider and higher than any tank.
    const bool rotors = row.type == int(EVehicleType::Vehicle_Helicopter);
    // The scale is set for every type, as the same picture serves the next vehicle: after a
    // helicopter at 0.65 a tank must return to 1.
    picture->Node().SetLocalScale(engine::kOne * (rotors ? 0.65f : 1.0f));
  }
}

void VehicleRDShow::Clear() {
  mPreview.ClearPreview();
  mVehicleRewardUI->Clear();
}

// The full price that is still to be paid, including parts.
void VehicleRDShow::ShowPrice(const AVehicle& vehicle) {
  const VehicleWay way = WayOf(*vehicle.VehicleData());
  const bool researched = way == VehicleWay::Researched;
  // Research asks for the price of the next rank, the other ways for RankPrice. No value or an
  // empty list means that there is no price to show.
  const std::optional<Items> price = researched ? vehicle.NextRank().price : vehicle.RankPrice();
  // This also guards the front() below, which needs a list with at least one item.
  const bool due = !vehicle.IsOwn() && (researched || way == VehicleWay::ForGold) && price && !price->empty();
  UpdateActive("PriceRow", due);
  if (!due) return;
  const char* cheaper = VehicleDatas::Ins().mDiscountsAreWeekly ? "ID_CheaperUntilMonday" : "ID_CheaperNow";
  UpdateLabel("PriceCaption", vehicle.PercentOff() ? Format(L(cheaper), vehicle.VehicleData()->gold_price)
                                                   : L(researched ? "ID_ResearchTakes" : "ID_BuyVehicle"));
  const ItemCount& money = price->front();
  const int currency = int(CurrencyOf(GetMetaData<StdItem>(money.id)));
  UpdateSprite("IconSprite", UICommonUtil::GetCurrencySpriteName(currency, false));
  // The number is the count of the first item alone, but the colour is worked out from the whole
  // price, so further items can still change it.
  UpdateLabel(Find<engine::Label>("NeedcurrentyLabel"), std::to_string(money.count), InkOfPrice(*price));
}
