/*
 * Keeps the state of the login between the platform's connector and the game. Calls go out through
 * the connector, and results come back as JSON to ReceiveSDKCallback, which picks a handler by
 * EventType. A login moves the stage in Channel from NotLogin to Logining and SDKLoginSuccess,
 * then passes the account to the LogIn callback; an error or a timeout sets it back. Leaving the
 * lobby or a battle ends in LogoutSuccess, which clears the player's data and returns to the login
 * stage. InitSDK has to run first, since events are dropped while there is no connector.
 */
#include "platform/SDKChannelManager.h"

#include "base/Format.h"
#include "base/JsonText.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/setting/GamePrefs.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/GlobalDatas.h"
#include "engine/engine.h"
#include "net/http/EngineWebRequestUtil.h"
#include "net/http/ResolveHost.h"
#include "net/session/NetSubsystem.h"
#include "platform/Editions.h"
#include "platform/Payment.h"
#include "platform/channels/LocalSDK.h"
#include "platform/halls/HallSettings.h"
#include "platform/journal/PlayerReports.h"
#include "platform/push/JPushSDKManager.h"
#include "state/economy/recharge/ChargeItemManager.h"
#include "state/lobby/LoginFlagDatas.h"
#include "state/lobby/login/LoginData.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

namespace SDKChannelManager {
namespace {

constexpr double kLoginGuard = 11;  // seconds: timeout for a login on the platform
constexpr int kForgetsNoSwitch = 24, kLogsOutByItself = 11, kOneAccount = 256;  // channels with exceptions

Channel& State() { return Channel::Ins(); }
// Null until InitSDK. Only the handlers in kEvents may use it unchecked, because
// ReceiveSDKCallback has checked it for them.
SDKConnectorBase* Connector() { return State().mSdkConnector.get(); }
bool AtLogin() { return StageSubsystem::CurStateType() == StageType_Login; }

// The player's identity, as the launcher service checks it.
nlohmann::ordered_json LoginBody(SDKParamters device) {
  // The device's parameters form the top level of the body, and those of the account go below
  // login_data. Without a connector that part holds no more than what SetParamter adds for PC.
  SDKParamters login = Connector() ? Connector()->GetLoginParamter() : SDKParamters();
  SDKInfoManager::SetParamter(login, Connector() ? Connector()->GetChannelName() : ESDKType::PC);
  auto body = device.ToJson();
  body["login_data"] = login.ToJson();
  return body;
}

// No timer ends an unanswered login; it expires when Login or OnloginError calls this. A login
// begun at second 100 has its end at 111, and from then on the stage falls back to NotLogin. Other
// stages stay as they are.
void CheckGuard() {
  if (State().mELoginStage == ELoginState::Logining && SDKStageProtectTime() <= 0)
    State().mELoginStage = ELoginState::NotLogin;
}

}  // namespace

void InitSDK() {
  if (Connector()) return;
  RegisterSettings({&HallAppKey, &HallPayGateway, &HallPayNotice, &ResolveHost::LauncherAddresses});
  State().mSdkConnector = std::make_unique<LocalSDK>();
  // The start is reported along the same path as the platform's own events, so the connector must
  // be in place before this one is handled.
  engine::MainThread::Post([] { ReceiveSDKCallback(R"({"EventType": 0, "InitStatus": "1"})"); });
}

// ---- Login

void Login() {
  Channel& state = State();
  // Taking the text out empties it, so the player sees it once.
  if (!state.mLogOffText.empty()) UIHelper::ShowToast({std::exchange(state.mLogOffText, {})});
  CheckGuard();
  // Has to come before the next line, which would otherwise take the flag as a finished login on
  // this channel, too.
  if (GetSDKChannelID() == kForgetsNoSwitch) state.mIsSwitchAccountSuccess = false;
  // After a switch outside of the login the account is known, so the platform isn't asked again.
  // This stands before the check of the stage, because OnLoginSuccess has by then set
  // SDKLoginSuccess, which that check would turn away. The exchange uses the flag up.
  if (!Connector() || std::exchange(state.mIsSwitchAccountSuccess, false)) return OnLoginSuccess();
  if (!state.mLoginSceneReady || state.mELoginStage != ELoginState::NotLogin) return;
  // The stage and the end are set before the call, so that an answer given within it already finds
  // them.
  state.mELoginStage = ELoginState::Logining;
  state.mLoginEnd = GameManager::RealtimeSinceStartup() + kLoginGuard;
  Connector()->Login();
}

// Four seconds after the start of a login this gives 7. It is 0 before the first login and never
// negative.
double SDKStageProtectTime() { return std::max(0.0, State().mLoginEnd - GameManager::RealtimeSinceStartup()); }

// Reached from the platform's login event, and directly from Login when there is nothing to ask.
// At the login stage it continues with the launcher service; elsewhere it first takes the player
// back there.
void OnLoginSuccess() {
  Channel& state = State();
  Services::Ins().PointEvent("SDK登陆成功", "");
  state.mELoginStage = ELoginState::SDKLoginSuccess;
  if (!AtLogin()) {  // the account was changed on the platform while the player was in the lobby or a battle
    // The next Login finds this flag and comes straight back here, this time at the login stage.
    state.mIsSwitchAccountSuccess = true;
    return LogoutSuccess();
  }
  // The callback is taken out before it runs, so one that it registers itself is kept for the next
  // login.
  std::exchange(state.OnLoginSuccessCallback, {})();
  state.LogIn(JsonText::Dump(LoginBody(GetParamters())));
}

// Sends the same body as a login, with the code at the top level beside login_data. The stage of
// this device's own login doesn't change.
void SendScanQRCode(const std::string& code) {
  SDKParamters device = GetParamters();
  device.AddParamter("ScanCode", code);
  State().ScanQR(JsonText::Dump(LoginBody(std::move(device))));
}

// The message is shown in any case, but the rest belongs to a login that is still pending. An
// error after the 11 seconds finds the stage already set back by CheckGuard, so it records nothing
// and leaves the callback in place.
void OnloginError(const std::string& errorMsg) {
  UIHelper::ShowToast({Format("{0} \nchannel:{1} code:{2}", L("ID_DengLuFail"), GetSDKChannelID(), errorMsg)});
  Channel& state = State();
  CheckGuard();
  if (state.mELoginStage != ELoginState::Logining) return;
  state.mELoginStage = ELoginState::NotLogin;
  Services::Ins().PointEvent("账号登陆", "2");
  std::exchange(state.OnLoginErrorCallback, {})(errorMsg);
}

// ---- Events of the platform

namespace {

using Json = SDKConnectorBase::Json;
using JsonText::Text;

void OnInitEvent(const Json& event) {
  static constexpr std::pair<std::string_view, std::string_view> kPoints[] = {
      {"1", "SDK初始化成功"}, {"0", "SDK初始化失败"}, {"2", "SDK登陆后检测初始化失败"}};
  for (const auto& [status, point] : kPoints)
    if (Text(event, "InitStatus") == status) Services::Ins().PointEvent(point, "");
}

void OnLoginEvent(const Json& event) {
  std::string error;
  const bool loggedIn = Connector()->OnLogin(event, error);
  // Comes before LoggedIn: when the account was changed in the lobby, OnLoginSuccess reports the
  // logout of the previous one, and the new login has to follow it.
  loggedIn ? OnLoginSuccess() : OnloginError(error);
  if (loggedIn) PlayerReports::LoggedIn();  // a closed login window brings nobody
  const bool hall = Editions::Current().os == "web";
  if (!loggedIn && !hall) return;  // only game halls count refused logins, too
  const bool counted = Connector()->IsLoginCounted();
  if (counted) PlayerReports::SDKLogin(event);
  // A hall's result is recorded here even if IsLoginCounted is false; that holds back only
  // SDKLogin.
  if (hall)
    Services::Ins().PointEvent("账号登陆", loggedIn ? "登录成功" : "登录失败");
  else if (counted)  // other publishers of phones record their own logins
    Services::Ins().PointEvent("账号登陆", Text(event, "Login"));
}

void LeaveLobby() {
  if (auto* net = GameManager::GetSubsystem<NetSubsystem>()) net->Disconnect(SocketType::Socket_Depot);
}

// At the login, the way into the previous account's lobby may have begun already.
void LogInAnew() {
  // LogoutSuccess closes the lobby's connection itself, so only the way through Login needs
  // LeaveLobby here.
  if (!AtLogin()) return LogoutSuccess();
  LeaveLobby();
  Login();
}

void OnLogoutEvent(const Json&) {
  // Comes first, since Login asks the platform only from NotLogin.
  State().mELoginStage = ELoginState::NotLogin;
  LogInAnew();
}

// AddPrice works on a copy and fills in only what the event lacks, from the order last given to
// the platform: a Price of 600 becomes an amount of 6. State -1 also tells the server that the
// order is cancelled, unless the order number is empty.
void OnPayEvent(const Json& event) {
  Json paid = event;
  AddPrice(paid);
  PlayerReports::Paid(paid);
  if (Text(event, "state") == "-1") CancelOrder(Text(event, "cpOrderID"));
}

// Status 0 leaves the question to the game, which asks the player. Any other status ends the game
// at once, and an event without one is ignored.
void OnQuitEvent(const Json& event) {
  const std::string status = Text(event, "QuitStatus");
  if (status.empty()) return;
  const auto end = [] { engine::Engine::Current().quit = true; };
  if (status != "0") return end();
  UIHelper::PushDialog(
      {.Desc = L("ID_Setting_QuitGameDefine"), .OKStr = L("ID_OK"), .OKCallback = end, .CancelStr = L("ID_Cancel")});
}

// The account that the player wanted to bind already has its own role, so this offers to switch to that account.
void RequestUserInfo(const std::string& userID) {
  // Shared by both outcomes: the switch is offered even if the request fails or no role is found,
  // just with another text.
  const auto offer = [](const std::string& text) {
    UIHelper::ShowDialog(
        {.Desc = text, .OKStr = L("ID_SwitchAccount"), .OKCallback = SwitchAccount, .CancelStr = L("ID_Cancel")});
  };
  const LoginData::Server server = LoginData::Ins().CurSelectedSvr;
  EngineWebRequestUtil{.methodType = WebRequestMethodType::Post, .Timeout = 20}.GetHttpContent(
      ResolveHost::LauncherUrl("/UserInfo/Zizu/Haiwai_CheckQueryRole"),
      JsonText::Dump({{"ServerId", server ? server->ID : ""},
                      {"UserID", userID},
                      {"PackageName", SDKInfoManager::GetPackageName()}}),
      [offer](const auto& answer) {
        // Both are declared in one statement, but json is complete before roles reads it. A
        // missing list, an empty one or a value of another type all lead to an empty role, and so
        // to no name.
        const Json json = JsonText::Object(answer.Value), roles = json.value("date", Json::array());
        const Json role = roles.is_array() && !roles.empty() ? roles.front() : Json::object();
        const std::string name = Text(role, "RoleName");
        offer(name.empty() ? L("ID_No_account")
                           : L("ID_Account") + "\n" + Format(L("ID_Role_hierarchy"), name, Text(role, "RoleLevel")));
      },
      [offer](const auto&) { offer(L("ID_No_account")); });
}

void OnBindAccountCallBack(const Json& event) {
  // Needed before the access below, because operator[] on a const object requires that the key
  // exists.
  if (!event.contains("state")) return;
  if (event["state"] == "1") {
    UISubsystem::Reflesh();  // nothing is left to bind
    return UIHelper::ShowToast({L("ID_BindAccount_Succeed")});
  }
  constexpr int kTaken = 40029;
  // Switching is offered only if the platform names the owner. The same code without a UserID gets
  // the toast for a taken account, and all other codes the general one.
  if (const std::string owner = Text(event, "UserID"); JsonText::Number(event, "FailCode") == kTaken && !owner.empty())
    return RequestUserInfo(owner);
  UIHelper::ShowToast(
      {L(JsonText::Number(event, "FailCode") == kTaken ? "ID_BindAccount_Taken" : "ID_BindAccount_Failed")});
}

void OnLogOffAccountCallBack(const Json& event) {
  static constexpr std::pair<std::string_view, std::string_view> kTexts[] = {
      {"1", "ID_Logout_GD"}, {"2", "ID_Logout_FB"}, {"3", "ID_Logout_YK"}, {"5", "ID_Logout_ALL"}};
  State().mELoginStage = ELoginState::NotLogin;
  const std::string type = Text(event, "LogOffType");
  if (type.empty()) return;
  // The text is stored before LogInAnew because Login shows it: at once at the login stage,
  // otherwise with the next login. A type outside the table still leads to a new login, but
  // without a text.
  for (const auto& [of, text] : kTexts)
    if (of == type) State().mLogOffText = L(text);
  LogInAnew();
}

void OnReceiveSDKLoginFaild(const Json& event) {
  State().mIsLoginFaild = true;
  if (event.contains("LoginFaildReason")) State().mSDKLoginFaildStr = Text(event, "LoginFaildReason");
  // During a battle only the flag and the reason are kept, and ForceLogout works from them later.
  if (StageSubsystem::CurStateType() != StageType_Arena) ForceLogout();  // after a battle the lobby does it
}

void OnPermission(const Json& event) {
  // The type is checked because get<bool> throws on a value that isn't a boolean.
  if (event.contains("permission") && event.contains("state") && event["state"].is_boolean())
    State().OnRequestPermissionCallback(Text(event, "permission"), event["state"].get<bool>());
}

void AuthenticationcallBack(const Json& event) {
  LoginFlagDatas& flags = LoginFlagDatas::Ins();
  flags.AuthenticationAge = JsonText::Number(event, "Age");
  flags.IsAuthentication = Text(event, "Authentication") == "success";
}

// The first row with a matching type handles the event, so each type may appear only once. Types
// without a row, such as 4 or 6, are ignored.
constexpr struct {
  int type;
  void (*handle)(const Json& event);
} kEvents[] = {
    {0, OnInitEvent},
    {1, OnLoginEvent},
    {2, OnLogoutEvent},
    {3, OnPayEvent},
    {5, OnQuitEvent},
    {7, OnBindAccountCallBack},
    {8, OnLogOffAccountCallBack},
    {9, OnReceiveSDKLoginFaild},
    {10, AuthenticationcallBack},
    {100, OnPermission},
    {101, [](const Json&) { State().OnUserAgreeProtoCallback(); }},
    {102,
     [](const Json& event) {
       // An event without a value keeps the stored setting.
       if (const std::string bean = Text(event, "vrdkserverbean"); !bean.empty())
         GamePrefs::SetStringValue(kServerBean, bean);
     }},
    {200, [](const Json& event) { ChargeItemManager::Ins().SetChargeItemSkuDetails(Text(event, "DetailsList")); }},
};

}  // namespace

// The entry for all results of the platform. An event is dropped without notice if there is no
// connector yet or its type can't be read as a number.
void ReceiveSDKCallback(const std::string& msg) {
  const Json event = JsonText::Object(msg);
  int type = 0;
  if (!Connector() || !JsonText::Read(Text(event, "EventType"), type)) return;
  for (const auto& row : kEvents)
    if (row.type == type) return row.handle(event);
}

// ---- Logout and exit

void Logout() { Connector() && GetSDKChannelID() != kLogsOutByItself ? Connector()->Logout() : LogoutSuccess(); }

// Logout comes here directly without a connector or on channel 11; otherwise it only asks the
// connector, and the logout event leads here. The logout is reported before ClearDatas, while the
// player's data still exists. At the login stage there is no stage to change to, so RestartLogin
// begins the login again.
void LogoutSuccess() {
  UISubsystem::ClearAllUI();
  PlayerReports::Logout();
  GlobalDatas::ClearDatas();
  LeaveLobby();
  AtLogin() ? State().RestartLogin() : StageSubsystem::EnterLoginStage(false);
}

// Does nothing unless a refusal is waiting, so it can be called just in case.
void ForceLogout() {
  if (!State().mIsLoginFaild) return;
  UIHelper::ShowDialog({.Desc = Format("{0} \n\n  {1}", L("ID_fangchenmi_tips"), State().mSDKLoginFaildStr),
                        .OKStr = L("ID_OK"),
                        .OKCallback = [] {
                          // Cleared only once the player confirms; until then, another call shows
                          // the dialog again.
                          State().mIsLoginFaild = false;
                          Logout();
                        }});
}

void Quit() {
  // The connector decides how to ask. The base class answers with quit status 0, which brings the
  // question in OnQuitEvent.
  if (Connector()) return Connector()->SDKQuit();
  UIHelper::PushDialog({.Desc = L("ID_EndGame"),
                        .OKStr = L("ID_OK"),
                        .OKCallback = [] { engine::Engine::Current().quit = true; },
                        .CancelStr = L("ID_Cancel")});
}

void Restart() {
  if (Connector()) Connector()->Restart();
}

// ---- Accounts

bool IsSupportReturnLogin() { return !Connector() || Connector()->IsSupportReturnLogin(); }
bool IsEnabledResourceUpdate() { return !Connector() || Connector()->IsEnabledResourceUpdate(); }
bool IsShowSwitchAccountBtn() { return GetSDKChannelID() != kOneAccount; }
bool CheckIsVisitorLogin() { return Connector() && Connector()->CheckIsVisitorLogin(); }
LoginChannelType GetLoginChannelType() {
  return Connector() ? Connector()->GetLoginChannelType() : LoginChannelType::None;
}
// Without a connector this is 0, which is none of the channels with exceptions.
int GetSDKChannelID() { return Connector() ? Connector()->GetSDKChannelID() : 0; }

void BindingAccount() {
  if (Connector()) Connector()->BindingAccount();
}
void SwitchAccount() { Connector() ? Connector()->SwitchAccount() : LogoutSuccess(); }
void CleanAccount(std::string_view logOffType) {
  Connector() ? Connector()->CleanAccount(logOffType) : LogoutSuccess();
}
void HideFloatButton() {
  if (Connector()) Connector()->HideFloatButton();
}

// ---- The player's role

GameInfo DescribeRole(std::uint32_t vipLevel) {
  const GlobalDatas& player = GlobalDatas::Datas();
  // Without a selected server its ID and name stay empty.
  const LoginData::Server server = LoginData::Ins().CurSelectedSvr;
  return {.roleID = player.Uid,
          .roleName = player.Name,
          .roleLevel = std::to_string(player.Militaryrank()),
          .vipLevel = std::to_string(vipLevel),
          .serverID = server ? server->ID : "",
          .serverName = server ? server->Name : "",
          .createTime = std::to_string(player.CreateTime),
          .gold = std::to_string(player.Gold),
          .silver = std::to_string(player.Silver),
          .roleNumID = std::to_string(player.RoleNumID)};
}

// Only sets a mark; SetGameInfo does the work when the role's details are there.
void SetRegisterGameInfo() { State().mIsRegisterGame = true; }

void SetGameInfo(const GameInfo& info) {
  if (!Connector()) return;
  // The mark is used up here, so a role is reported as created once. A new role is given to the
  // connector twice, first as registered and then as logged in. Without a connector the mark stays
  // set.
  if (std::exchange(State().mIsRegisterGame, false)) {
    Connector()->SetRegisterGameInfo(info);
    PlayerReports::RoleCreated();
    Services::Ins().PointEvent("角色创建", "2|");
  }
  Connector()->SetLoginGameInfo(info);
  const auto channel = JsonText::Object(Connector()->GetSDKChannelMsg());
  JPushSDKManager::UpDatePushToken("HuaWeiPushSDK", Text(channel, "push_token"));
}

void OnRoleLevelUp(const GameInfo& info) {
  if (Connector()) Connector()->OnRoleLevelUp(info);
}

}  // namespace SDKChannelManager
