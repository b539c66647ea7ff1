#pragma once

#include "platform/SDKInfoManager.h"
#include "platform/SDKParamters.h"

#include <functional>
#include <nlohmann/json_fwd.hpp>

#include <string>
#include <string_view>
#include <vector>

// The service that authenticates a logged-in account.
enum class LoginChannelType : std::int32_t { None, Visitor, Google, FaceBook, IOS, GameCenter };

// The player's role, as platforms are told it.
struct GameInfo {
  std::string roleID, roleName, roleLevel, vipLevel, serverID, serverName, createTime, gold, silver, roleNumID;
};

// One purchase for real money.
struct PaymentOrder {
  std::string orderId, itemId, itemName, priceType, goodsTokenUrl;
  float price = 0;  // in units of its currency
  int count = 0;
  int bonus = 0;  // comes on top, for example with a first purchase
  GameInfo buyer;
  std::string guild;  // the buyer's; empty: in none
};

// The publisher's accounts, as a platform provides them. Results of a call are events of the platform, which reach
// SDKChannelManager::ReceiveSDKCallback as JSON; that calls the `On…` functions.
class SDKConnectorBase {
public:
  using Json = nlohmann::ordered_json;
  virtual ~SDKConnectorBase() = default;

  virtual void Login() {}
  virtual void Logout() = 0;
  virtual void SDKQuit();  // asks whether the game may end
  virtual void SwitchAccount() {}
  virtual void BindingAccount() {}
  virtual void CleanAccount(std::string_view logOffType) = 0;  // deletes it
  virtual void Pay(const PaymentOrder&) {}
  virtual std::function<void()> OpenVIP() { return {}; }                        // GameHall::OpenVIP
  virtual void GetSkuDetailsList(const std::vector<std::string>& /*items*/) {}  // asks its store what they cost
  virtual void SetRegisterGameInfo(const GameInfo&) {}                          // a new role
  virtual void SetLoginGameInfo(const GameInfo&) {}
  virtual void OnRoleLevelUp(const GameInfo&) {}
  virtual void HideFloatButton() {}
  virtual void Restart() {}  // the platform starts the game again, with what is new

  virtual bool IsSupportReturnLogin() const { return true; }
  virtual bool IsEnabledResourceUpdate() const { return true; }
  virtual bool CheckIsVisitorLogin() const { return false; }  // a guest, whose progress is bound to this device
  virtual LoginChannelType GetLoginChannelType() const { return LoginChannelType::None; }
  virtual ESDKType GetChannelName() const { return ESDKType::PC; }
  virtual int GetSDKChannelID() const { return 0; }
  virtual std::string GetAppChannelID() const { return "default "; }
  virtual std::string GetChannelCode() const { return {}; }
  virtual std::string GetSDKChannelMsg() const { return {}; }
  virtual SDKParamters GetLoginParamter() const { return {}; }  // what the launcher service checks

  // Whether the event is a login; `error` is the reason if it isn't.
  virtual bool OnLogin(const Json&, std::string&) { return false; }
  virtual bool IsLoginCounted() const { return true; }  // in the common record
  virtual void OnRefused() {}                           // the launcher service has refused the account
};
