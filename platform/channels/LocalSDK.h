#pragma once

#include "platform/SDKConnectorBase.h"

#include <functional>

// Accounts of our own servers: a name and a secret. A player begins as a guest, whose name and secret are drawn; both are
// kept for each server in a file that only he can read.
class LocalSDK final : public SDKConnectorBase {
public:
  struct Account {
    std::string name, secret;
    bool guest = true;
  };

  void Login() override;
  void Logout() override;
  void SwitchAccount() override;
  void BindingAccount() override;
  void CleanAccount(std::string_view logOffType) override;

  bool CheckIsVisitorLogin() const override { return account_.guest; }
  int GetSDKChannelID() const override { return 1; }
  SDKParamters GetLoginParamter() const override;

  // Logs in with this account from now on.
  void Use(Account account);

private:
  void AskAccount();
  void Ask(const std::string& path, const Json& more, std::function<void(int error)> answered) const;
  void Keep() const;
  void Tell(std::string event) const;  // in the next frame, as platforms do

  Account account_;
  bool asks_ = false;  // the player wants another account
};
