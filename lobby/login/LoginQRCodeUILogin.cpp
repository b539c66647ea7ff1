/*
 * Fetches a code from the launcher service, draws it as a QR picture and then asks at intervals
 * whether another device has scanned it. mLoginData is both the body of that request and its
 * switch: ReceiveCode fills it, and OnUpdate sends nothing while it is empty. Hiding the panel,
 * asking for a new code, a login by scan and a demand to refresh all empty it.
 */
#include "lobby/login/LoginQRCodeUILogin.h"

#include "base/JsonText.h"
#include "engine/qr_code.h"
#include "lobby/login/LoginWebRequestFunc.h"
#include "net/http/EngineWebRequestUtil.h"
#include "net/http/ResolveHost.h"
#include "platform/SDKInfoManager.h"

namespace {

constexpr float kPoll = 2;  // seconds between requests

}  // namespace

void LoginQRCodeUILogin::LoadResource() {
  ClosesWith("QRCodeCloseButton");
  need("RefreshButton").click(this, &LoginQRCodeUILogin::ReloadDatas);
}

void LoginQRCodeUILogin::HideUI() {
  mLoginData.clear();
  Screen::HideUI();
}

void LoginQRCodeUILogin::ShowCode(bool shown) {
  UpdateActive("QRCodeSub", shown);
  UpdateActive("RefreshSub", !shown);
}

void LoginQRCodeUILogin::ReloadDatas() {
  ShowCode(true);
  UpdateActive("QrCode", false);
  mLoginData.clear();
  EngineWebRequestUtil{}.GetHttpContent(
      ResolveHost::LauncherUrl("/create_code"), "",
      {*this, [this](const auto& answer) { ReceiveCode(JsonText::Text(JsonText::Object(answer.Value), "CODE")); }},
      {*this, [this](const auto&) { ShowCode(false); }});
}

void LoginQRCodeUILogin::ReceiveCode(const std::string& code) {
  const auto picture = code.empty() ? nullptr : engine::MakeQrCode(code);
  ShowCode(picture != nullptr);
  // An answer that arrives after the panel was closed must not start the requests again.
  if (!picture || !IsVisible()) return;
  UpdateActive("QrCode", true);
  Screen::UpdateTexture(Find<engine::Picture>("QrCode"), picture);
  mLoginData = JsonText::Dump({{"deviceID", SDKInfoManager::GetDeviceInfo()},
                               {"ScanCode", code},
                               {"packagename", SDKInfoManager::GetPackageName()},
                               {"version", SDKInfoManager::GetGameVersion()}});
  mNextPoll = kPoll;
}

void LoginQRCodeUILogin::OnUpdate(float DeltaTime) {
  // With no code the countdown stands still. At 0.5 s a frame, 2 s run out on the fourth frame,
  // which sends.
  if (mLoginData.empty() || (mNextPoll -= DeltaTime) > 0) return;
  mNextPoll = kPoll;
  // Failures need no handler: the next request is the retry.
  EngineWebRequestUtil{.methodType = WebRequestMethodType::Post, .Timeout = 10}.GetHttpContent(
      ResolveHost::LauncherUrl("/scan_code_login"), mLoginData,
      {*this, [this](const auto& answer) { ReceiveScan(answer.Value); }}, {});
}

void LoginQRCodeUILogin::ReceiveScan(const std::string& answer) {
  const auto json = JsonText::Object(answer);
  // The code may have been dropped while this request was under way; its answer no longer counts.
  if (mLoginData.empty() || json.empty()) return;
  if (!json.contains("RefreshCode")) {  // the answer to a login: maybe only that nobody has scanned the code yet
    const auto login = json.find("login_data");
    // Ends the requests before the login is handed on, so the same success isn't asked for twice.
    if (login != json.end() && JsonText::Text(*login, "ScanCodeLogin") == "1") mLoginData.clear();
    return LoginWebRequestFunc::RequestSuccess(answer);  // closes this panel if the device is let in
  }
  if (JsonText::Text(json, "RefreshCode") != "1") return;
  mLoginData.clear();
  ShowCode(false);
}
