#pragma once

#include "core/state/RunDatas.h"

#include <memory>
#include <string_view>

// The publisher's accounts, as a platform offers them. What comes of a call is told by the platform's events.
class SDKConnectorBase {
public:
  virtual ~SDKConnectorBase() = default;
  virtual bool IsSupportReturnLogin() const { return true; }
  virtual bool CheckIsVisitorLogin() const { return false; }  // a guest, whose progress hangs on this device
  virtual void BindingAccount() {}
  virtual void SwitchAccount() {}
  virtual void Logout() = 0;
  virtual void CleanAccount(std::string_view logOffType) = 0;  // deletes it
};

// The way to the platform of this build. Without one, players leave an account by going back to the login.
namespace SDKChannelManager {

struct Channel : RunDatas<Channel> {
  std::unique_ptr<SDKConnectorBase> mSdkConnector;
};

bool IsSupportReturnLogin();
bool CheckIsVisitorLogin();
void BindingAccount();
void SwitchAccount();
void Logout();
void CleanAccount(std::string_view logOffType);
void LogoutSuccess();  // to the login stage, with nothing left of the player

void Quit();  // asks the player first

}  // namespace SDKChannelManager
