#include "economy/shop/Offer.h"
#include "economy/store/StorePage.h"
#include "lobby/showroom/PreviewController.h"
#include "rules/economy/OfferRules.h"
#include "scene/GameActor.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "ui/Screen.h"
#include "widgets/offers/VehicleIn.h"

namespace NewStoreNamespace {
namespace {

// The first group on sale in this tab; 0: in any.
std::optional<ShopOffers::Group> VehicleOn(std::int32_t tab) {
  for (const ShopOffers::Group& group : ShopOffers::Ins().GetShopRecommendInfos(OfferRules::kVehicleShop))
    if (!tab || GetMetaData<StdShopRecommendGroup>(group.shop_group)->ShopSortLabelNumber == tab) return group;
  return std::nullopt;
}

}  // namespace

// The vehicle that is on offer, with its extras. There is one at a time.
class NewStoreVehicleBagUILogic : public Screen {
public:
  void LoadResource() override {
    need("Bag", mBag);
    mBag->OnEnd = {*this, [this] {
                     ReloadDatas();
                     StoreEvents::Ins().changed();  // without another vehicle the store leaves this page
                   }};
    need("VehiclePlate", mVehicle);
  }
  void ShowUI(const Param& param) override {
    mTab = std::int32_t(param.Int().value_or(0));
    Listen(ShopOfferEvents::Ins().OnReceiveShopRecommendUpdate, &NewStoreVehicleBagUILogic::ReloadDatas);
    Screen::ShowUI(param);
  }
  void HideUI() override {
    mPreview.ClearPreview();
    GameActor::EnableGameCamera(GetRootOwner()->EnableGameCamera());  // the store's other pages cover the hall
    Screen::HideUI();
  }
  void ReloadDatas() override {
    const auto group = VehicleOn(mTab);
    const auto bag = group ? OfferOf(OfferRules::kVehicleShop, *group) : std::nullopt;
    UpdateActive("Bag", bag.has_value());
    if (!bag) return;
    mBag->ShowOffer(*bag);
    // The bag's first item needn't be its vehicle.
    const auto vehicle =
        VehicleDatas::Ins().Of(std::uint32_t(GetMetaData<StdShopRecommendGroup>(group->shop_group)->ShowVehicle));
    if (!mVehicle->Show(vehicle)) return;
    constexpr PreviewController::Size kView{720, 700};
    mPreview.CreateVehiclePreview(vehicle, kView);
    if (const auto picture = Find<engine::Picture>("VehicleRender")) picture->SetTexture(mPreview.GetTexture());
  }

protected:
  void OnUpdate(float DeltaTime) override {  // the vehicle turns slowly
    constexpr float kTurn = 8;               // degrees a second
    const auto vehicle = mPreview.GetPreviewDepotVehicle();
    if (!vehicle) return;
    vehicle->BodyAngle += kTurn * DeltaTime;
    vehicle->TurretAngle += kTurn * DeltaTime;
  }

private:
  std::shared_ptr<OfferView> mBag;
  std::shared_ptr<VehicleIn> mVehicle;
  PreviewController mPreview;
  std::int32_t mTab = 0;
};

}  // namespace NewStoreNamespace

StorePage VehicleStorePage() {
  return {.type = ENewStoreType::Vehicle,
          .name = "ID_Store_Vehicles",
          .panel = ShopTab::Of<NewStoreNamespace::NewStoreVehicleBagUILogic>(),
          .open = [] { return ShopOffers::Ins().Sells(OfferRules::kVehicleShop); },
          .sells = [](std::int32_t tab) { return NewStoreNamespace::VehicleOn(tab).has_value(); }};
}
