#include "lobby/Register.h"

#include "core/Services.h"
#include "economy/shop/screens/CommonItem.h"
#include "lobby/options/OptionUILogic.h"
#include "lobby/showroom/DepotAdvertisingPictureManager.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "lobby/showroom/SceneDarker.h"
#include "platform/Payment.h"
#include "platform/phones/MobilePhoneDeviceChecker.h"
#include "social/guild/campwar/WarCampDepotUI.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "state/garage/equipment/EquipManager.h"
#include "state/garage/paint/PaintDataManager.h"

void RegisterLobby() {
  Services::Ins().OfferToBuy = [](std::uint32_t shop, std::uint32_t item) { return ShopUI::OfferToBuy(shop, item); };
  ChargeEvents::Ins().pay = [](const ChargeDatas::Item& item, const std::string& activity) {
    return SDKChannelManager::Pay(item, activity);
  };
  EquipEvents::Ins().OnMounted = [] { DepotVehicleDatas::Ins().ShowWeapons(); };
  PaintEvents::Ins().OnWorn = [] { DepotVehicleDatas::Ins().WearOwn(); };
  engine::RegisterComponent<DepotAdvertisingPictureManager>();
  engine::RegisterComponent<SceneDarker>();
  engine::RegisterComponent<WarCampDepotUI>();
  RegisterSettings(
      {&MobilePhoneDeviceChecker::DomainName, &MobilePhoneDeviceChecker::IsChecked, &OptionUILogic::TermsServer});
}
