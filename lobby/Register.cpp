/*
 * Connects the lobby to events of battles, people, equipment and paint, so that their code can
 * notify it through hooks, and registers its components and settings. The hooks do nothing for the
 * lobby until RegisterLobby has run.
 */
#include "lobby/Register.h"

#include "battle/vehicle/BattleEvents.h"
#include "lobby/guide/FunctionGuideSubsystem.h"
#include "lobby/options/OptionUILogic.h"
#include "lobby/showroom/DepotAdvertisingPictureManager.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "lobby/showroom/SceneDarker.h"
#include "lobby/stage/ArenaEntry.h"
#include "platform/phones/MobilePhoneDeviceChecker.h"
#include "resources/UpdateResources.h"
#include "state/garage/equipment/EquipManager.h"
#include "state/garage/paint/PaintDataManager.h"
#include "state/social/people/PeopleRequests.h"

void RegisterLobby() {
  PeopleEvents::Ins().watch = &ArenaEntry::Watch;
  // Added to the listeners, while the hooks around it are assigned and hold one handler each.
  BattleEvents::Ins().reportArrived += FunctionGuideSubsystem::BattleOver;
  EquipEvents::Ins().OnMounted = [] { DepotVehicleDatas::Ins().ShowWeapons(); };
  PaintEvents::Ins().OnWorn = [] { DepotVehicleDatas::Ins().WearOwn(); };
  engine::RegisterComponent<DepotAdvertisingPictureManager>();
  engine::RegisterComponent<SceneDarker>();
  // Takes addresses, not values, so the settings can be reached where they live.
  RegisterSettings({&MobilePhoneDeviceChecker::DomainName, &MobilePhoneDeviceChecker::IsChecked,
                    &OptionUILogic::TermsServer, &UpdateResources::Server});
}
