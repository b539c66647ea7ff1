#include "garage/research/VehicleRDShow.h"

#include "base/Format.h"
#include "engine/ui/drawn.h"
#include "garage/items/ItemManager.h"
#include "garage/research/VehicleCard.h"
#include "garage/vehicles/AVehicleHelper.h"
#include "garage/vehicles/VehicleProperties.h"
#include "rules/garage/VehicleWays.h"
#include "tables/ids.h"
#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/looks/Currency.h"
#include "widgets/looks/Ink.h"

void VehicleRDShow::Init(const ResearchTree::Entry& entry) {
  entry.vehicle->GetVehicleScore(false);
  const AVehicle& vehicle = *entry.vehicle;
  const StdVehicle& row = *vehicle.VehicleData();
  UpdateSprite("TypeSprite", AVehicleHelper::GetBgSourceTypeNameByVehicleRDType(row.type, row.have_type));
  UpdateLabel("VehicleName", L(row.name));
  UpdateLabel("GradeLabel", Format("{0}", vehicle.GradeScore()));
  UpdateLabel("SourceLabel", vehicle.IsOwn() ? L("ID_YetHave") : GetSourceStrByRdType(entry));
  UpdateLabel("DescLabel", L(row.Vehicle_describe));
  const auto radar = VehiclePropertyManager::GetRadarParam(vehicle.Setup());
  Find<engine::UIGraphics>("Graphics")->PointValues.assign(radar.begin(), radar.end());
  ShowPrice(vehicle);
  mVehicleRewardUI->Show(vehicle);

  constexpr PreviewController::Size kView{1056, 560};  // two pixels a unit
  mPreview.CreateVehiclePreview(entry.vehicle, kView);
  if (const auto picture = Find<engine::Picture>("VehicleRender")) picture->SetTexture(mPreview.GetTexture());
}

void VehicleRDShow::Clear() {
  mPreview.ClearPreview();
  mVehicleRewardUI->Clear();
}

// All that is still due, parts included.
void VehicleRDShow::ShowPrice(const AVehicle& vehicle) {
  const bool researched = WayOf(*vehicle.VehicleData()) == VehicleWay::Researched;
  const std::optional<Items> price = researched ? vehicle.NextRank().price : vehicle.RankPrice();
  const bool due = !vehicle.IsOwn() && price && !price->empty();
  UpdateActive("PriceRow", due);
  if (!due) return;
  UpdateLabel("PriceCaption", L(researched ? "ID_ResearchTakes" : "ID_BuyVehicle"));
  const ItemCount& money = price->front();
  const int currency = int(CurrencyOf(GetMetaData<StdItem>(money.id)));
  UpdateSprite("IconSprite", UICommonUtil::GetCurrencySpriteName(currency, false));
  UpdateLabel(Find<engine::Label>("NeedcurrentyLabel"), std::to_string(money.count),
              UICommonUtil::Ink(ItemManager::CanPay(price) ? "text" : "bad"));
}
