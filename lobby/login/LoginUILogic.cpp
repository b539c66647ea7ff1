/*
 * Logs the player in through the platform, then puts the server panel on top and keeps the server
 * list fresh. LoadResource finds the nodes, creates three hidden sub-panels and connects the
 * events of LoginWebRequestFunc. Login starts the platform's part, and the account's answer comes
 * back to OnReceiveLoginSuccessCallback, which shows the servers or, if another panel is in use,
 * leaves that to OnUpdate. The login sprite doubles as state between them: active while a login is
 * wanted, inactive once one has succeeded.
 */
#include "lobby/login/LoginUILogic.h"

#include "base/Format.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/setting/GamePrefs.h"
#include "engine/engine.h"
#include "lobby/login/LoginNoticeUILogic.h"
#include "lobby/login/LoginQRCodeUILogin.h"
#include "lobby/login/LoginUI_DownloadCND.h"
#include "lobby/login/LoginUI_LoginLumoSDK.h"
#include "lobby/login/LoginWebRequestFunc.h"
#include "platform/ProblemReport.h"
#include "platform/SDKChannelManager.h"
#include "platform/updates/LauncherManager.h"
#include "resources/cdn/InstalledResources.h"
#include "rules/lobby/GameVersion.h"
#include "state/lobby/login/LoginData.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

class ScanQRCodeUILogic;
class TimeDialogUILogic;
using engine::Node;

void LoginUILogic::Init(Ref<UIBase> Owner, Ref<Node> UIObj, OnDelegateCloseUI) {
  // Going back folds an open box first; with both folded it leaves the game.
  UIBase::Init(std::move(Owner), std::move(UIObj), {*this, [this](const Ref<Node>&) {
                                                      const bool unfolded =
                                                          mAccountBox->ActiveSelf() || mHelpBox->ActiveSelf();
                                                      unfolded ? Unfold({}) : SDKChannelManager::Quit();
                                                    }});
}

void LoginUILogic::LoadResource() {
  need("CurVersionLabel", mCurVersionLabel).click(this, &LoginUILogic::OnClickVersion);
  need("LoginSprite", mLoginSprite).click(this, &LoginUILogic::OnClickLoginCallback);
  need("TapHint", mTapHint);
  need("AccountButton").click(this, &LoginUILogic::OnClickAccount);
  need("AccountBox", mAccountBox);
  need("HelpButton").click(this, &LoginUILogic::OnClickHelp);
  need("HelpBox", mHelpBox);
  need("NoticeButton", mNoticeButton).click(this, &LoginUILogic::OnClickNoticeButton);
  need("SwitchAccount", mLumoSwitchBtn).click(this, &LoginUILogic::OnSwitchAccountCallBack);
  need("bindBtnObj", mLumoBindBtnObj).click(this, &LoginUILogic::OnBindAccountCallBack);
  need("QRCodeButton", mQRCodeButton).click(this, &LoginUILogic::OnClickQRCodeButton);
  need("ScanQRCodeButton", mScanQRCodeButton).click(this, &LoginUILogic::OnClickScanQRCodeButton);
  need("AgeTipButton").click(this, &LoginUILogic::OnClickAgeTipButton);
  need("ReportButton").click(this, &LoginUILogic::OnClickReportResourcesBtn);
  need("CDNClearCache").click(this, &LoginUILogic::OnClickClearCacheButton);
  mServers = AddSubUI(std::make_unique<LoginUI_LoginLumoSDK>());
  mServers->Init(this, GetUIGameObject(mRoot, "LUMOSDKLoginPanel"), {});
  mServers->ActiveRoot(false);
  mLoginQRCodeUILogin = AddSubUI(std::make_unique<LoginQRCodeUILogin>());
  mLoginQRCodeUILogin->Init(this, GetUIGameObject(mRoot, "QRCodePanel"), {});
  mLoginQRCodeUILogin->ActiveRoot(false);
  mDownload = AddSubUI(std::make_unique<LoginUI_DownloadCND>());
  mDownload->Init(this, GetUIGameObject(mRoot, "CheckCDN"), {});
  mDownload->ActiveRoot(false);
  // Assigned after the panels exist, because two of the events go straight to mServers. Assigning
  // replaces earlier handlers, so a screen that is created anew takes over from the old one.
  auto& events = LoginWebRequestFunc::Events::Ins();
  events.OnReceiveLoginSuccessCallback = {this, &LoginUILogic::OnReceiveLoginSuccessCallback};
  events.OnReceiveLoginGatewayError = {&*mServers, &LoginUI_LoginLumoSDK::OnReceiveLoginGatewayError};
  events.OnReceiveSvrListRefreshCallback = {&*mServers, &LoginUI_LoginLumoSDK::OnReceiveSvrListRefreshCallback};
}

void LoginUILogic::ShowUI(const Param& param) {
  UIBase::ShowUI(param);
  mClickVersionNum = 0;
  // By now the press count is reset, but the boxes stay as they were and no second visit is
  // logged.
  if (IsCovered()) return;  // the player returns from another screen
  Unfold({});
  Services::Ins().PointEvent("闪屏后首页面", "");
}

void LoginUILogic::ReloadDatas() {
  const std::string resources = Services::Ins().ResourceVersionNum();
  // With resources "1.4", version "2.0" and code version 35 the label reads "Res v1.4   Version
  // 2.0-35" in English; without a resource version it starts at "Version".
  UpdateLabel(mCurVersionLabel, Format("{0}{1} {2}-{3}", resources.empty() ? "" : "Res v" + resources + "   ",
                                       L("ID_Version"), GameVersion(), GameManager::CODE_VERSION));
  UpdateActive(mNoticeButton, !LauncherManager::Notice().empty());
  // Buttons that need an account stay hidden until the login has succeeded, which is why
  // OnReceiveLoginSuccessCallback calls this method again.
  const bool loggedIn = LoginData::Ins().ErrorCode == 0;
  UpdateActive(mLumoBindBtnObj, loggedIn && SDKChannelManager::CheckIsVisitorLogin());
  const LoginChannelType type = SDKChannelManager::GetLoginChannelType();
  const auto sign = GetUIComponet<engine::Sprite>(mRoot, "LoginTypeTex");
  UpdateActive(sign, loggedIn && type != LoginChannelType::None);
  UpdateSprite(sign, Format("login.{0}", int(type)));
  UpdateActive(mQRCodeButton, loggedIn && LoginData::Ins().EnableScanCode == "1");
  UpdateActive(mScanQRCodeButton, loggedIn && LoginData::Ins().CanLetOthersIn());
  UpdateActive(mLumoSwitchBtn, SDKChannelManager::IsShowSwitchAccountBtn());
}

void LoginUILogic::OnUpdate(float DeltaTime) {
  UpdateActive(mTapHint, SDKChannelManager::Channel::Ins().mELoginStage == ELoginState::NotLogin);
  // The answer came while a panel was open.
  if (!mLoginSprite->ActiveSelf() && !GetSubTopUI()) ShowServers();
  constexpr float kRefresh = 5;  // seconds between updates of the server list
  // The countdown starts at 10, so the first request goes out after about ten seconds and later
  // ones at intervals of five. It stands still while the code panel is open and after a login by
  // scan.
  if (LoginData::Ins().ScanCodeLogin == "1" || mLoginQRCodeUILogin->IsVisible()) return;
  mUpdateServerListTime -= DeltaTime;
  if (mUpdateServerListTime > 0) return;
  mUpdateServerListTime = kRefresh;
  LoginWebRequestFunc::SendToRefreshSvrList();
}

// ---- the account

void LoginUILogic::Login() {
  // Marks the player as not logged in until the new answer comes; otherwise OnUpdate could bring
  // up the servers of the previous login.
  UpdateActive(mLoginSprite, true);
  SDKChannelManager::Login();
}

void LoginUILogic::OnClickLoginCallback(Ref<Node>) {
  const ELoginState stage = SDKChannelManager::Channel::Ins().mELoginStage;
  // A platform login that has used up its protection time may be started again. Until then a press
  // just shows the seconds left, cut to a whole number: 3.7 becomes 3.
  if (stage == ELoginState::Logining && SDKChannelManager::SDKStageProtectTime() <= 0) return Login();
  switch (stage) {
    case ELoginState::NotLogin: return Login();
    // The platform's part is done and its JSON stored, so the account request alone is repeated.
    case ELoginState::SDKLoginSuccess: return LoginWebRequestFunc::GetLoginAccout();
    default:
      UIHelper::ShowToast({.mDesc = Format(L("ID_NameAndNote"), L("ID_SDKLoginIng"),
                                           Format(L("ID_Seconds"), int(SDKChannelManager::SDKStageProtectTime()))),
                           .mColor = {1, 0, 0, 1}});
  }
}

// A late answer doesn't close the panel in which the player types another account.
void LoginUILogic::OnReceiveLoginSuccessCallback() {
  const LoginData& login = LoginData::Ins();
  // The sprite stays active after an error, so the player can press it again.
  if (login.ErrorCode != 0) return;
  UpdateActive(mLoginSprite, false);
  ReloadDatas();
  const Ref<UIBase> open = GetSubTopUI();
  // Three cases go on to the servers: no open panel, the server panel itself, and the code panel
  // if the login came from its scan. Otherwise the hidden sprite remains as the note for OnUpdate
  // to show them later.
  const bool scanned = open == mLoginQRCodeUILogin && login.ScanCodeLogin == "1";
  if (open && open != mServers && !scanned) return;
  // The open panel goes first, even if it is mServers, which ShowServers then pushes afresh.
  PopUIBase();
  ShowServers();
}

void LoginUILogic::ShowServers() {
  // The channel type's number is the index: 1 gives ID_LogIn_YK, and the null at 0 means no toast.
  // A new LoginChannelType needs an entry at its number.
  constexpr const char* kAccounts[] = {nullptr,       "ID_LogIn_YK",  "ID_LogIn_GD",
                                       "ID_LogIn_FB", "ID_LogIn_IOS", "ID_LogIn_GameCenter"};  // by LoginChannelType
  PushUIBase(mServers);
  if (const char* account = kAccounts[int(SDKChannelManager::GetLoginChannelType())])
    UIHelper::ShowToast({.mDesc = L(account), .mTime = 1});
  // Pushed last, so it lies on top of the servers. The exchange empties mDownload, and later
  // logins on this screen skip the question; as long as it isn't wanted, the panel is kept for the
  // next login.
  if (mDownload && LoginUI_DownloadCND::IsWanted()) PushUIBase(std::exchange(mDownload, nullptr));
}

void LoginUILogic::OnSwitchAccountCallBack(Ref<Node>) {
  if (!SDKChannelManager::CheckIsVisitorLogin()) return SDKChannelManager::SwitchAccount();
  TimeDiaLogData warning;  // guests may never get back into their account
  warning.Desc = L("ID_NotBindTips");
  warning.OKStr = L("ID_OK");
  warning.OKCallback = SDKChannelManager::SwitchAccount;
  // The second button is an offer too, not a way out: it binds the account. Closing the dialog
  // does neither, since its callback is present but empty.
  warning.CancelStr = L("ID_BindAccount");
  warning.CancelCallback = SDKChannelManager::BindingAccount;
  warning.CloseCallback.emplace();
  warning.mProTime = 10;
  UISubsystem::PushUIPlugin<TimeDialogUILogic>(nullptr, warning);
}

void LoginUILogic::OnBindAccountCallBack(Ref<Node>) { SDKChannelManager::BindingAccount(); }

void LoginUILogic::Unfold(const Ref<Node>& box) {
  // Null or a box that is already open folds both; a folded box opens and the other one folds. If
  // help is open and the account button is pressed, `open` is true, so the account box appears and
  // the help box goes.
  const bool open = box && !box->ActiveSelf();
  for (const Ref<Node>& one : {mAccountBox, mHelpBox}) UpdateActive(one, open && one == box);
}

// ---- the other buttons

void LoginUILogic::OnClickNoticeButton(Ref<Node>) { UISubsystem::PushUIPlugin<LoginNoticeUILogic>(); }

void LoginUILogic::OnClickAgeTipButton(Ref<Node>) {
  // The title is required: a LoginNoticeParam without one is ignored, and the launcher's notice
  // would appear instead.
  UIHelper::ShowLogionNotice(LoginNoticeParam{.Title = L("ID_AgeTips_Title"), .NoticeDes = L("ID_AgeTips_Desc")});
}

// Shows this device's code, or opens the camera to scan another device's.
void LoginUILogic::OnClickQRCodeButton(Ref<Node>) { PushUIBase(mLoginQRCodeUILogin); }
void LoginUILogic::OnClickScanQRCodeButton(Ref<Node>) { UISubsystem::PushUIPlugin<ScanQRCodeUILogic>(); }

void LoginUILogic::OnClickReportResourcesBtn(Ref<Node>) { ReportResourcesManager::Ask(); }

void LoginUILogic::OnClickClearCacheButton(Ref<Node>) {
  UIHelper::PushDialog({.Desc = L("ID_CDNClearCache_Des"),
                        .OKStr = L("ID_OK"),
                        .OKCallback =
                            [] {
                              CDNHelper::DeleteCDNCache();
                              // Follows the deletion directly, so this run doesn't go on with
                              // resources that are no longer there.
                              engine::Engine::Current().quit = true;
                            },
                        .CancelStr = L("ID_Cancel")});
}

// Six quick presses switch off the function guide for this player.
void LoginUILogic::OnClickVersion(Ref<Node>) {
  constexpr double kPause = 2;  // s between two presses
  constexpr int kPresses = 6;
  const double now = GameManager::RealtimeSinceStartup();
  // A press that comes too late sets the count back to 0 and isn't counted itself, so six more are
  // needed after it. With a count of 0 the pause doesn't matter.
  const bool late = mClickVersionNum > 0 && now - mLastClickVersionTime > kPause;
  mLastClickVersionTime = now;
  mClickVersionNum = late ? 0 : (mClickVersionNum + 1) % kPresses;
  // The label darkens as the presses add up: 1, 0.5, 0.33, 0.25 and 0.2 for one to five. It is
  // white again after the sixth or a late one.
  const float shade = mClickVersionNum > 0 ? 1.0f / float(mClickVersionNum) : 1;
  UpdateColor(mCurVersionLabel, {shade, shade, shade, 1});
  // The count is 0 in two cases, after the sixth press, (5 + 1) % 6, and after a late one; `late`
  // tells them apart.
  if (!late && mClickVersionNum == 0) GamePrefs::SetBoolValue(PrefsType_Skip_FuncGuide, true);
}
