#include "lobby/Register.h"

#include "lobby/options/OptionUILogic.h"
#include "lobby/showroom/DepotAdvertisingPictureManager.h"
#include "lobby/showroom/SceneDarker.h"
#include "platform/phones/MobilePhoneDeviceChecker.h"
#include "social/guild/campwar/WarCampDepotUI.h"

void RegisterLobby() {
  engine::RegisterComponent<DepotAdvertisingPictureManager>();
  engine::RegisterComponent<SceneDarker>();
  engine::RegisterComponent<WarCampDepotUI>();
  RegisterSettings(
      {&MobilePhoneDeviceChecker::DomainName, &MobilePhoneDeviceChecker::IsChecked, &OptionUILogic::TermsServer});
}
