#include "ui/Register.h"

#include "core/Services.h"
#include "ui/UISubsystem.h"

class DepotMainUILogic;

std::span<const ScreenRow> UiScreens() { return {}; }

void RegisterUI() {
  Services& services = Services::Ins();
  services.LobbyMainVisible = [] { return UISubsystem::IsTop<DepotMainUILogic>(); };
  services.SyncServerFunctionSwitchState = UISubsystem::SyncServerFunctionSwitchState;
  services.Back = UISubsystem::BackUIFrame;
}
