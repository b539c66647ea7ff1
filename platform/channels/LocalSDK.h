#pragma once

#include "platform/ChannelConnector.h"
#include "platform/channels/ServerKey.h"
#include "platform/halls/GameHall.h"

#include <functional>
#include <set>

// Replaces the platforms of all editions with accounts of our own servers: a name and a secret. A player begins as a
// guest with a random name and secret; both are stored for each server in a file that only the player can read, by its
// key: whoever runs the server can move it to another address. Older servers have none, and are known by their address.
// If the game hall of this edition is installed, it identifies the player and takes the payments.
class LocalSDK final : public ChannelConnector {
public:
  struct Account {
    std::string name, secret;
    bool guest = true;
    bool operator==(const Account&) const = default;
  };

  void Login() override;
  void Logout() override;
  void SwitchAccount() override;
  void BindingAccount() override;
  void CleanAccount(std::string_view logOffType) override;
  void Pay(const PaymentOrder&) override;
  std::function<void()> OpenVIP() override;
  void GetSkuDetailsList(const std::vector<std::string>& items) override;
  void Restart() override;
  void SetLoginGameInfo(const GameInfo&) override;
  void OnRefused() override;

  bool CheckIsVisitorLogin() const override;
  LoginChannelType GetLoginChannelType() const override {
    return CheckIsVisitorLogin() ? LoginChannelType::Visitor : LoginChannelType::None;
  }

  // Logs in with this account from now on, also after the next start.
  void Use(Account account);

private:
  void AskAccount(bool refused, const std::string& suggested = {});
  void LogInto(const Account& account);
  bool AskHall(bool refused, bool another);
  void Bind(const Account& wanted, int tries = 4);
  void Ask(const std::string& path, const Json& more,
           std::function<void(int error, const Json& answer)> answered) const;
  void LogInAsKept();
  void AskAboutNewAddress(std::function<void()> goOn);  // if the player has an account at this server's old one
  static bool IsUsedHere(const Json& kept);             // whether a stored account was used at this address
  bool IsSealed() const { return !fromHall_ && !server_.Name().empty(); }
  // The name and secret as the server gets them, sealed with `more` if it has a key.
  Account Sent(std::string_view purpose, const Json& more = Json::object()) const;
  std::string KeptAs() const;
  static Account KeptAs(const std::string& name);
  Account Kept() const;                  // for this server; without a name when there is none
  bool Keep() const;                     // false if that has failed
  std::string LoggedIn() const;          // in the form of this edition's platform
  void Notify(std::string event) const;  // in the next frame, as platforms do

  Account account_;
  ServerKey server_;
  bool sealedAgain_ = false;
  bool asks_ = false;             // the player wants another account
  std::set<std::string> paying_;  // goods whose payment the server hasn't answered yet
  std::string taken_;             // the name of an account of theirs that they tried to bind: they may switch to it
  const std::unique_ptr<GameHall> hall_ = GameHall::OfEdition();
  bool fromHall_ = false;  // the game hall has identified the player
  HallValues more_;        // and more about the player
};
