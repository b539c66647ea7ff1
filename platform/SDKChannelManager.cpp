#include "platform/SDKChannelManager.h"

#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/GlobalDatas.h"
#include "engine/engine.h"
#include "net/session/NetSubsystem.h"
#include "ui/UISubsystem.h"

namespace SDKChannelManager {
namespace {

SDKConnectorBase* Connector() { return Channel::Ins().mSdkConnector.get(); }

}  // namespace

bool IsSupportReturnLogin() { return !Connector() || Connector()->IsSupportReturnLogin(); }
bool CheckIsVisitorLogin() { return Connector() && Connector()->CheckIsVisitorLogin(); }

void BindingAccount() {
  if (Connector()) Connector()->BindingAccount();
}
void SwitchAccount() { Connector() ? Connector()->SwitchAccount() : LogoutSuccess(); }
void Logout() { Connector() ? Connector()->Logout() : LogoutSuccess(); }
void CleanAccount(std::string_view logOffType) {
  Connector() ? Connector()->CleanAccount(logOffType) : LogoutSuccess();
}

void LogoutSuccess() {
  UISubsystem::ClearAllUI();
  GlobalDatas::ClearDatas();
  if (auto* net = GameManager::GetSubsystem<NetSubsystem>()) net->Disconnect(SocketType::Socket_Depot);
  StageSubsystem::EnterLoginStage(false);
}

void Quit() {
  const Services& services = Services::Ins();
  services.PushDialog({.text = services.L("ID_EndGame"),
                       .ok = services.L("ID_OK"),
                       .onOk = [] { engine::Engine::Current().quit = true; },
                       .cancel = services.L("ID_Cancel")});
}

}  // namespace SDKChannelManager
