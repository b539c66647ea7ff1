#pragma once

#include "base/Callback.h"
#include "core/state/RunDatas.h"
#include "platform/SDKConnectorBase.h"

#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// How far a login has come.
enum class ELoginState : std::int32_t {
  NotLogin,
  Logining,         // the platform is asked
  SDKLoginSuccess,  // it has named an account
  LoginSuccess,     // confirmed by the launcher service
  GatewaySuccess,   // with the lobby's addresses
  SvrLoginSuccess,
};

// The connection to the platform of this build: identifies the player, takes payments, and receives events. Without a
// connector the login continues by itself, and players leave an account by going back to it.
namespace SDKChannelManager {

struct Channel : RunDatas<Channel> {
  std::unique_ptr<SDKConnectorBase> mSdkConnector;
  ELoginState mELoginStage = ELoginState::NotLogin;
  bool mLoginSceneReady = false;         // the login waits for the login screen
  bool mIsSwitchAccountSuccess = false;  // the platform has changed the account already, outside of the login
  bool mIsRegisterGame = false;          // the next role to enter is a new one
  double mLoginEnd = 0;                  // when a login that isn't answered counts as failed
  std::string mSDKLoginFaildStr;         // why the platform sends the player away
  bool mIsLoginFaild = false;            // the player hasn't been told yet
  std::string mLogOffText;               // which account was deleted; the login screen says so

  // Once each, at the next login.
  VoidFunctionCallback OnLoginSuccessCallback;
  TFunctionCallback<const std::string&> OnLoginErrorCallback;

  // The login's next steps; the lobby fills them.
  Callback<void(const std::string& json)> LogIn;   // at the launcher service, as this account of the platform
  Callback<void(const std::string& json)> ScanQR;  // logs in another device
  VoidFunctionCallback RestartLogin;               // from its first scene on

  Callback<void(const std::string& permission, bool granted)> OnRequestPermissionCallback;
  VoidFunctionCallback OnUserAgreeProtoCallback;
};

void InitSDK();  // the connector of this build

// ---- login
void Login();
double SDKStageProtectTime();  // seconds until a login that isn't answered may be tried again
void OnLoginSuccess();
void SendScanQRCode(const std::string& code);  // logs in the device that shows it, with this account
void OnloginError(const std::string& errorMsg);
void ReceiveSDKCallback(const std::string& msg);  // an event of the platform, as JSON

// ---- leaving
void Logout();
void LogoutSuccess();  // to the login stage, with nothing left of the player
void ForceLogout();    // the platform has refused the player: tells them, then logs out
void Quit();           // asks the player first
void Restart();        // the hall that has started the game does it again

// ---- accounts
bool IsSupportReturnLogin();
bool IsEnabledResourceUpdate();
bool IsShowSwitchAccountBtn();
bool CheckIsVisitorLogin();
LoginChannelType GetLoginChannelType();
int GetSDKChannelID();
void BindingAccount();
void SwitchAccount();
void CleanAccount(std::string_view logOffType);
void HideFloatButton();

// ---- the role
GameInfo DescribeRole(std::uint32_t vipLevel);
void SetRegisterGameInfo();  // the server has made a new one
void SetGameInfo(const GameInfo& info);
void OnRoleLevelUp(const GameInfo& info);

// ---- what servers are told
inline constexpr std::string_view kServerBean = "tarsk_vrdkserverbean_key";  // setting; the platform names it
SDKParamters GetParamters();                                                 // the launcher service
std::vector<std::pair<std::string, std::string>> GetCltParam();              // the lobby: names and values

}  // namespace SDKChannelManager
