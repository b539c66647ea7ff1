#include "ui/Register.h"

#include "core/Services.h"
#include "ui/UISubsystem.h"
#include "ui/language/RegisterTexts.h"

class DepotMainUILogic;

std::span<const ScreenRow> UiScreens() { return {}; }

void RegisterUI() {
  RegisterTexts();
  Services& services = Services::Ins();
  services.LobbyMainVisible = [] { return UISubsystem::IsTop<DepotMainUILogic>(); };
  services.SyncServerFunctionSwitchState = UISubsystem::SyncServerFunctionSwitchState;
  services.Back = UISubsystem::BackUIFrame;
}
