/*
 * Carries the login through its stages, kept in the channel's mELoginStage: the account request
 * yields LoginSuccess and the servers, the gateway request yields GatewaySuccess, and then the
 * lobby is connected. Requests holds what must outlive a single call, such as the pending lock,
 * the retry pauses and the server being entered. The player may change the account meanwhile, so
 * the answers for account and gateway are checked against the sent data or the stage before they
 * count. Failed requests go out again after a pause, except the list refresh. Screens learn of the
 * outcome through Events.
 */
#include "lobby/login/LoginWebRequestFunc.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "base/JsonText.h"
#include "base/Number.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/util/Retry.h"
#include "core/util/TimeText.h"
#include "engine/log.h"
#include "lobby/stage/DepotStageEvent.h"
#include "net/http/EngineWebRequestUtil.h"
#include "net/http/ResolveHost.h"
#include "net/session/NetSubsystem.h"
#include "net/wait/WaitingManager.h"
#include "platform/SDKChannelManager.h"
#include "platform/journal/PlayerReports.h"
#include "platform/updates/LauncherManager.h"
#include "state/lobby/LobbyState.h"
#include "state/lobby/login/LoginData.h"
#include "state/lobby/login/LoginErrors.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <random>
#include <utility>

namespace LoginWebRequestFunc {
namespace {

using Answer = WebReuqestEventArgs<std::string>;
using Failure = WebReuqestEventArgs<void>;

constexpr int kGatewayTries = 4;          // then the account is requested again
constexpr double kMaintenancePause = 10;  // s
constexpr engine::Color kRed{1, 0, 0, 1}, kWhite{1, 1, 1, 1};

struct Requests : RunDatas<Requests> {
  std::string LoginJsonData;
  bool mIsLock = false;  // the account request is pending
  // Counts readable answers. A planned retry compares it to find out whether another request was
  // answered in the meantime.
  int accountAnswers = 0;
  Pause accountPause, gatewayPause;
  int gatewayFailures = 0;
  std::string entered;   // the server whose lobby the game connects to
  double enteredAt = 0;  // and since when
  bool reportedOffline = false;
};

ELoginState& LoginStage() { return SDKChannelManager::Channel::Ins().mELoginStage; }
void Point(std::string_view point, const std::string& parameter) { Services::Ins().PointEvent(point, parameter); }

void Post(const std::string& url, const std::string& body, EngineWebRequestUtil::Event<std::string> done,
          EngineWebRequestUtil::Event<void> failed) {
  EngineWebRequestUtil{.methodType = WebRequestMethodType::Post, .Timeout = 20}.GetHttpContent(
      url, body, std::move(done), std::move(failed));
}

// Our server's messages are ids of texts. Others show as they are.
std::string ErrorText(int code, const std::string& message) { return Format(L("ID_NameAndNote"), L(message), code); }

void RequestError(const Failure& error) {
  Requests& requests = Requests::Ins();
  requests.mIsLock = false;
  Point("获取服务器列表失败", "HTTP 请求失败-> " + error.ErrorMsg);
  engine::LogWarning("The launcher service doesn't answer: {0}", error.ErrorMsg);
  constexpr double kLong = 2;  // s; until then, the player hardly notices
  const double wait = requests.accountPause.Next();
  if (wait >= kLong) UIHelper::ShowToast({.mDesc = L("ID_Connect_ServerError"), .mColor = kRed});
  // Impatient players have asked themselves meanwhile. Each login ends the session of the one before.
  Later(wait, [answers = requests.accountAnswers] {
    // A retry planned at count 3 is dropped once the player's own request has raised it to 4. If
    // that one is still pending, mIsLock stops this one.
    if (answers == Requests::Ins().accountAnswers) GetLoginAccout();
  });
}

}  // namespace

// ---- the account

void SetLoginJsonData(std::string json) { Requests::Ins().LoginJsonData = std::move(json); }

void GetLoginAccout() {
  Requests& requests = Requests::Ins();
  if (requests.mIsLock) return;
  const std::string url = ResolveHost::LauncherUrl("/account_login");
  // Without data or an address nothing can be sent. Going back to NotLogin makes the next click on
  // the login button open the platform's login.
  if (requests.LoginJsonData.empty() || url.empty()) {
    LoginStage() = ELoginState::NotLogin;
    return;
  }
  requests.mIsLock = true;
  auto logged = JsonText::Object(requests.LoginJsonData);
  logged.erase("login_data");  // contains the account's secret
  Point("获取服务器列表", JsonText::Dump(logged));
  Post(
      url, requests.LoginJsonData,
      [sent = requests.LoginJsonData](const Answer& answer) {
        Requests& now = Requests::Ins();
        // SetLoginJsonData doesn't cancel a running request. An answer to older data is therefore
        // thrown away, and the request is sent again with the new data.
        if (now.LoginJsonData == sent) return RequestSuccess(answer.Value);
        now.mIsLock = false;  // the player has chosen another account since then
        GetLoginAccout();
      },
      RequestError);
}

void RequestSuccess(const std::string& answer) {
  Requests& requests = Requests::Ins();
  ResolveHost::SetLauncherFinished();
  LoginData& login = LoginData::Ins();
  // An unreadable answer counts as a failed request: RequestError then releases the lock and plans
  // the retry.
  if (!login.ReloadDatas(answer)) return RequestError({.HttpUrl = {}, .ErrorMsg = "it makes no sense"});
  requests.mIsLock = false;
  ++requests.accountAnswers;
  requests.accountPause = {};
  if (login.ErrorCode != 0) {
    const bool refused =
        login.ErrorCode >= eHttp_TokenCheckPlatformDataError && login.ErrorCode <= eHttp_TokenCheckDataError;
    // Only codes in the refused range make the player log in on the platform again. With other
    // errors the stage stays, so a click can repeat the account request.
    if (refused) LoginStage() = ELoginState::NotLogin;
    Events::Ins().OnReceiveLoginSuccessCallback();
    const std::string text = ErrorText(login.ErrorCode, login.ErrorMsg);
    UIHelper::ShowToast({.mDesc = text, .mColor = kRed});
    Point("区服状态请求", "|2");
    Point("获取服务器列表失败", text);
    if (const auto& sdk = SDKChannelManager::Channel::Ins().mSdkConnector; sdk && refused) sdk->OnRefused();
    return;
  }
  LoginStage() = ELoginState::LoginSuccess;
  Events::Ins().OnReceiveLoginSuccessCallback();
  PlayerReports::ServerList();
  const auto& server = login.CurSelectedSvr;
  Point("获取服务器列表成功", !server                    ? "svr_list:false"
                              : server->Entrance.empty() ? "svr_list：true, entrance：false"
                                                         : "svr_list：true, entrance：true");
}

// ---- the list of servers

void SendToRefreshSvrList() {
  const LoginData& login = LoginData::Ins();
  if (login.Refresh_data.empty()) return;
  Post(
      ResolveHost::LauncherUrl("/refresh_groups"), login.Refresh_data,
      [](const Answer& answer) {
        ResolveHost::SetLauncherFinished();
        LoginData& data = LoginData::Ins();
        if (!data.ReloadDatas(answer.Value)) return;
        if (data.ErrorCode != 0) return UIHelper::ShowToast({.mDesc = L(data.ErrorMsg), .mColor = kRed});
        Requests::Ins().reportedOffline = false;
        Events::Ins().OnReceiveSvrListRefreshCallback(int(data.SvrList.size()));
      },
      [](const Failure&) {
        // Only the first failure without a network opens the dialog: exchange sets the flag and
        // returns its old value, and a good answer clears it. With a network the first condition
        // ends the check, and the flag stays as it was.
        if (ResolveHost::HasNetwork() || std::exchange(Requests::Ins().reportedOffline, true)) return;
        UIHelper::PushDialog({.Desc = L("ID_NotReachable"), .OKStr = L("ID_OK")});
      });
}

void SendScanQRCodeData(int failures, const std::string& json) {
  constexpr int kTries = 4;
  // Called with 0, this sends at most four times: the failures make the count 1, 2, 3 and 4, and 4
  // ends it. Each wait comes from a new Pause, so it doesn't build on earlier ones.
  if (failures >= kTries) return;
  Post(
      ResolveHost::LauncherUrl("/scan_code_date"), json,
      [](const Answer& answer) {
        const auto json = JsonText::Object(answer.Value);
        const std::string message = JsonText::Text(json, "message");  // some servers also send one when all is well
        if (JsonText::Number(json, "error") != 0 && !message.empty())
          UIHelper::ShowToast({.mDesc = L(message), .mColor = kRed});
      },
      [=](const Failure&) { Later(Pause().Next(), [=] { SendScanQRCodeData(failures + 1, json); }); });
}

// ---- the gateway

namespace {

void EndWait() { WaitingManager::HideLoadingUI(WaitingManager::GET_LOGIN_GATEWAY_CMD_TYPE, WaitingManager::STOP); }

void ShowGatewayError() {
  const LoginDataDepot& gateway = LoginDataDepot::Ins();
  const std::string text = ErrorText(gateway.ErrorCode, gateway.ErrorMsg);
  UIHelper::ShowToast({.mDesc = text, .mColor = kRed});
  Point("获取网关失败", text);
}

// `until`: Unix time
void ShowBan(std::int64_t until) {
  constexpr std::int64_t kForGood = std::int64_t{10} * 365 * 24 * 60 * 60;  // s
  const std::int64_t left = until - Clock::UnixTime();
  // A ban with more than ten years left, 315,360,000 seconds, is shown as permanent. A shorter one
  // names the time left, such as 3,600 seconds formatted as text.
  UIHelper::ShowDialog({.Desc = left > kForGood ? L("ID_onlineBanned")
                                                : Format(L("ID_loginBanned"), GameUtil::FormatTimerToStringEx(left)),
                        .OKStr = L("ID_OK")});
}

// Asks for the servers again. Not for players whom another device has let in: they would get this device's own account.
void Renew() {
  if (LoginData::Ins().ScanCodeLogin != "1") GetLoginAccout();
}

void HandleGatewayError() {
  const LoginDataDepot& gateway = LoginDataDepot::Ins();
  // An earlier attempt may have reached GatewaySuccess. Falling back lets the maintenance retry
  // below run and keeps the account logged in.
  LoginStage() = ELoginState::LoginSuccess;
  EndEntering();
  switch (gateway.ErrorCode) {
    case eHttp_LoginNotAllowed:
    case eHttp_LoginError: GetLoginAccout(); break;
    case eHttp_LoginMaintain:
      Later(kMaintenancePause, [] {
        if (LoginStage() != ELoginState::GatewaySuccess) Renew();  // otherwise they are entering the lobby
      });
      break;
    case eHttp_BannedLogin:
      // For a ban, the message can be a number, the Unix time at which it ends. Any other text
      // falls through to the general error message.
      if (const auto until = ReadNumber<std::int64_t>(gateway.ErrorMsg)) return ShowBan(*until);
      break;
    default: break;
  }
  ShowGatewayError();
}

void GatewayFailed(const std::string& error) {
  Requests& requests = Requests::Ins();
  Point("获取网关失败", "HTTP 请求失败-> " + error);
  EndWait();
  // The first three failures each plan another attempt. The fourth resets the count and the pause
  // and hands over to Renew.
  if (++requests.gatewayFailures < kGatewayTries) return Later(requests.gatewayPause.Next(), GetLoginGateway);
  requests.gatewayFailures = 0;
  requests.gatewayPause = {};
  Renew();
}

// On slow connections, players press the button again before they are in the lobby. That mustn't interrupt the
// connection, or they would never get there.
bool IsEntering() {
  constexpr double kPatience = 60;  // s
  const Requests& requests = Requests::Ins();
  const NetSubsystem* net = GameManager::GetSubsystem<NetSubsystem>();
  const auto lobby = net ? net->GetSocket(SocketType::Socket_Depot) : nullptr;
  const auto& server = LoginData::Ins().CurSelectedSvr;
  // All of these must hold: after a connection began at 100 s, repeated clicks leave it alone
  // until 160 s, but choosing another server or losing the socket allows a new one at once.
  return lobby && lobby->IsConnected() && server && requests.entered == server->ID &&
         Clock::Now() < requests.enteredAt + kPatience;
}

// False while the player changes their account. A late answer or another attempt mustn't take them into the lobby then.
bool IsLoggedIn() { return LoginStage() >= ELoginState::LoginSuccess; }

void ReceiveGateway(const std::string& answer) {
  // IsLoggedIn compares stages by order, so the values of ELoginState must keep rising along the
  // login.
  if (!IsLoggedIn()) return EndWait();
  LoginDataDepot& gateway = LoginDataDepot::Ins();
  if (!gateway.ReloadDatas(answer)) return GatewayFailed("the answer makes no sense");
  Requests::Ins().gatewayFailures = 0;
  Requests::Ins().gatewayPause = {};
  if (gateway.ErrorCode != 0) return HandleGatewayError();
  Point("获取网关成功", "");
  LoginStage() = ELoginState::GatewaySuccess;
  if (LauncherManager::CheckClientVersionIsCanLogin()) {
    // Two answers can arrive for one entry, for instance after a repeated click. The second one
    // mustn't start another connection.
    if (IsEntering()) return;
    const auto& server = LoginData::Ins().CurSelectedSvr;
    Requests::Ins().entered = server ? server->ID : "";
    Requests::Ins().enteredAt = Clock::Now();
    return DepotStageEvent::DoConnectDepotServer();
  }
  EndEntering();
  UIHelper::ShowToast({.mDesc = LauncherManager::DebugVersionInfo(), .mColor = kWhite});
}

}  // namespace

void EndEntering() {
  EndWait();
  Events::Ins().OnReceiveLoginGatewayError();
}

void GetLoginGateway() {
  // The waiting display may already be up from the login button, so it must go even though nothing
  // is sent.
  if (!IsLoggedIn()) return EndWait();
  const LoginData& login = LoginData::Ins();
  // A null server and one without entrances get different texts. The check also keeps the modulo
  // below from dividing by zero.
  if (!login.CurSelectedSvr || login.CurSelectedSvr->Entrance.empty()) {
    EndEntering();
    return UIHelper::ShowToast(
        {.mDesc = L(login.CurSelectedSvr ? "ID_UnderMaintenance" : "ID_Connect_ServerError"), .mColor = kRed});
  }
  const auto& entrances = login.CurSelectedSvr->Entrance;
  // Shown again because GatewayFailed hides it before each retry.
  WaitingManager::ShowLoadingUI(WaitingManager::GET_LOGIN_GATEWAY_CMD_TYPE, WaitingManager::START);
  if (IsEntering()) return;
  // Each attempt draws an entrance at random, so a retry can reach another gateway of the same
  // server: with three entrances the index is 0, 1 or 2.
  Post(
      entrances[std::random_device()() % entrances.size()], login.Login_data,
      [](const Answer& answer) { ReceiveGateway(answer.Value); },
      [](const Failure& error) { GatewayFailed(error.ErrorMsg); });
}

}  // namespace LoginWebRequestFunc
