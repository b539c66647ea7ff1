/*
 * Runs the login stage from the scene load to the lobby server's answer. RegisteLoginStageEvent
 * has to run first: it hooks up the stage's events and fills the callbacks of the platform channel
 * and of Services. Entering the stage registers the message handlers and switches the scene; after
 * that CDNManager is given CreateUI, which opens the login screen and starts the login. An
 * accepted lobby login leads to the depot stage, while a refusal or an error goes through
 * EndDepotLogin. IsFromBattleGuideFinished decides along the way what is logged for newcomers.
 */
#include "lobby/login/LoginStageEvent.h"

#include "base/Archive.h"
#include "base/Format.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/setting/GamePrefs.h"
#include "core/stage/StageSubsystem.h"
#include "core/util/GameShader.h"
#include "engine/render/camera.h"
#include "engine/scene.h"
#include "engine/video/film_screen.h"
#include "io/video/MediaPlayerController.h"
#include "io/video/VideoPlayerSubSystem.h"
#include "lobby/login/LoginUILogic.h"
#include "lobby/login/LoginWebRequestFunc.h"
#include "lobby/stage/ComingBack.h"
#include "lobby/stage/DepotStageEvent.h"
#include "lobby/stage/LoadingWatch.h"
#include "net/session/NetSubsystem.h"
#include "net/wait/WaitingManager.h"
#include "platform/Payment.h"
#include "platform/SDKChannelManager.h"
#include "platform/journal/PlayerReports.h"
#include "platform/updates/CDNManager.h"
#include "platform/updates/CDNUpdateChecker.h"
#include "platform/updates/LauncherManager.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "scene/GameActor.h"
#include "scene/SceneSubsystem.h"
#include "state/lobby/login/LoginData.h"
#include "state/lobby/unlock/Refusals.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TouchParticle.h"
#include "widgets/UIHelper.h"
#include "widgets/loading/LoadingUILogic.h"

class LoginNoticeUILogic;

namespace {

void Point(std::string_view point, const std::string& parameter = {}) { Services::Ins().PointEvent(point, parameter); }

// Players who come from the tutorial battle have log points of their own.
bool IsNewcomer() { return StageSubsystem::LoginStage().IsFromBattleGuideFinished; }
void PointNewcomer(std::string_view point) {
  if (IsNewcomer()) Point(point);
}

void OnPlatformLogin() {
  PointNewcomer("战场引导完成达到登录界面成功SDK登录成功");
  // Reading the flag also clears it, so the milestone is reported once and later logins count as
  // ordinary ones. PointNewcomer reads the same flag and therefore has to come first.
  if (std::exchange(StageSubsystem::LoginStage().IsFromBattleGuideFinished, false))
    PlayerReports::Milestone(PlayerReports::LoginResult);
}
void OnPlatformRefused(const std::string& why) {
  // Unlike a success, a refusal leaves the flag set, so the next try still counts as a newcomer's.
  // A newcomer refused with "timeout" is logged as "NewPlayer_登陆失败|timeout".
  const bool newcomer = IsNewcomer();
  Point("SDK登陆结果", Format("{0}_登陆失败|{1}", newcomer ? "NewPlayer" : "OldPlayer", why));
  PointNewcomer("战场引导完成达到登录界面成功SDK登录异常");
  Point("SDK登录失败", (newcomer ? "新玩家 ->" : "老玩家 -> ") + why);
}

// Plays a film behind the screen. If it can't be played, the scene itself stays visible. Automatic runs skip it.
void ShowFilm() {
  const Ref<engine::Node> node = engine::Find("Film");
  const auto film = node ? node->Get<MediaPlayerController>() : nullptr;
  if (!film || !engine::Module<engine::FilmScreen>().watched) return;
  film->Init([](bool plays) {
    if (plays) GameActor::GetCachedCamera()->mask = 0;
  });
}

void ReceiveDepotServerReady(const MessageObject& Msg) {
  if (const auto ready = Msg.Rec<PROTO_ROOM_MAIN::TSM_READY>()) DepotStageEvent::OnDepotServerReady(*ready);
}

// The player can press START again.
void EndDepotLogin(std::string why) {
  // Undoes what the attempt left behind before the reason is shown: the waiting display, the lobby
  // connection, the entering state and the pending return. If one of them stayed, the next attempt
  // would start from a half-finished login.
  WaitingManager::HideLoadingUI(WaitingManager::GET_LOGIN_GATEWAY_CMD_TYPE, WaitingManager::STOP);
  if (auto* net = GameManager::GetSubsystem<NetSubsystem>()) net->Disconnect(SocketType::Socket_Depot);
  LoginWebRequestFunc::EndEntering();
  ComingBack::Ins().Clear();
  UIHelper::ShowDialog({.Desc = std::move(why), .OKStr = L("ID_OK")});
}

void ReceiveDepotServerRefusedLogin(const MessageObject& Msg) {
  const auto refused = Msg.Rec<PROTO_ROOM_MAIN::TSM_REFUSED_LOGIN>();
  if (refused) EndDepotLogin(DepotStageEvent::TextOfRefusedLogin(refused->RefuseLoginReason));
}

void ReceiveDepotServerError(const MessageObject& Msg) {
  const auto error = Msg.Rec<PROTO_ROOM_MAIN::TSM_ERROR>();
  // Error 1 has a text of its own here; other codes, 7 for example, are looked up with
  // TextOfRefusal.
  if (error) EndDepotLogin(error->error == 1 ? L("ID_ServerHasNoData") : UICommon::TextOfRefusal(error->error));
}

void ReceiveDepotServerLogin(const MessageObject& Msg) {
  const auto answer = Msg.Rec<PROTO_ROOM_MAIN::TSM_LOGIN>();
  if (!answer) return;
  // The session may have expired in the meantime.
  if (answer->Error != PROTO_ROOM_MAIN::EInsideLoginError_Sccess) return EndDepotLogin(L("ID_DengLuFail"));
  WaitingManager::HideLoadingUI(WaitingManager::GET_LOGIN_GATEWAY_CMD_TYPE, WaitingManager::STOP);
  ComingBack::Ins().Enters(SocketType::Socket_Depot);
  // Set before the stage is entered, so the theme is known when the depot starts.
  SceneSubsystem::SetDeportThemeID(LoginDataDepot::Ins().HallThemeID);
  StageSubsystem::EnterDepotStage();
}

}  // namespace

void LoginStageEvent::RegisteLoginStageEvent() {
  // Restart fetches the same module, so the stage's events and a restart work on one object and
  // one bFadeoutCamera.
  LoginStageEvent* self = &engine::Module<LoginStageEvent>();
  StageSubsystem::LoginStage().SetStageEvent({.CreateStageEvent = {self, &LoginStageEvent::OnCreateLoginStage},
                                              .EnterStageEvent = {self, &LoginStageEvent::OnEnterLoginStage},
                                              .LeaveStageEvent = {self, &LoginStageEvent::OnLeaveLoginStage}});
  SDKChannelManager::Channel& platform = SDKChannelManager::Channel::Ins();
  platform.LogIn = [](const std::string& json) {
    // GetLoginAccout takes no argument, so the platform's JSON must be stored before it is called.
    // The login screen relies on this too when it repeats the account request alone.
    LoginWebRequestFunc::SetLoginJsonData(json);
    LoginWebRequestFunc::GetLoginAccout();
  };
  platform.ScanQR = [](const std::string& json) { LoginWebRequestFunc::SendScanQRCodeData(0, json); };
  platform.RestartLogin = &LoginStageEvent::Restart;
  Services& services = Services::Ins();
  services.NewPlayer = [] { return LoginData::Ins().NewPlayer; };
  services.SdkChannelId = &SDKChannelManager::GetSDKChannelID;
  services.AskLocalPrices = SDKChannelManager::GetSkuDetailsList;
  services.CheckResourceUpdate = [](const TFunctionCallback<bool>& needed) {
    // The callback is copied into the lambda because the check may end after this call has
    // returned. Results other than NeedUpdate, failures among them, reach the caller as false.
    CDNUpdateChecker::StartCheck([needed](CDNUpdateCheckerResult result, const std::string&) {
      needed(result == CDNUpdateCheckerResult::NeedUpdate);
    });
  };
  services.StartResourceUpdate = CDNResourceUpdater::Start;
}

// Goes through leave, create and enter by hand, without a change of stage. Leaving comes first
// because it removes the message handlers; otherwise entering would register them a second time
// and each message would be handled twice.
void LoginStageEvent::Restart() {
  LoginStageEvent& self = engine::Module<LoginStageEvent>();
  self.OnLeaveLoginStage(StageType_Login);
  self.OnCreateLoginStage(StageType_Login);
  self.OnEnterLoginStage(StageType_Login);
}

// Players who get here can skip the tutorial battle. If it follows the login, they must have finished it.
void LoginStageEvent::OnCreateLoginStage(StageType) {
  if (!GameManager::IsAdjustBattleGuideToLoginAfter() || StageSubsystem::LoginStage().IsFromBattleGuideFinished) {
    VideoPlayerSubSystem::CanSkipCGVideo.Set(true);
    if (auto* videos = GameManager::GetSubsystem<VideoPlayerSubSystem>()) videos->Exit();
  }
  // SceneReady sets this again. Clearing it here keeps a restart from taking the previous scene
  // for the new one.
  SDKChannelManager::Channel::Ins().mLoginSceneReady = false;
}

void LoginStageEvent::OnEnterLoginStage(StageType) {
  using namespace PROTO_ROOM_MAIN;
  SetWindowFullScreen(true);
  RegisteStageEvent(PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN, SVR_CMD::SM_READY, &ReceiveDepotServerReady);
  RegisteStageEvent(PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN, SVR_CMD::SM_LOGIN, &ReceiveDepotServerLogin);
  RegisteStageEvent(PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN, SVR_CMD::SM_ERROR, &ReceiveDepotServerError);
  RegisteStageEvent(PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN, SVR_CMD::SM_REFUSED_LOGIN, &ReceiveDepotServerRefusedLogin);
  RegisteStageEvent(MsgType_Scene, MsgCmd_Scene_Load, {this, &LoginStageEvent::OnLoginSceneLoadStart});
  RegisteStageEvent(MsgType_Scene, MsgCmd_Scene_Finished, {this, &LoginStageEvent::OnLoginSceneLoadFinished});
  RegisteStageEvent(MsgType_Scene, MsgCmd_Scene_Failded, {this, &LoginStageEvent::OnLoginSceneLoadFailed});
  // The handlers above are in place before the switch begins, so its messages can't be missed. The
  // exchange passes false on the first entry and true on later ones, restarts included.
  SceneSubsystem::AsyncSwitchScene(SceneSubsystem::LoginSceneName, {this, &LoginStageEvent::OnLoadingLevelLoadFinished},
                                   std::exchange(bFadeoutCamera, true));
  GameShaderHelper::SwithShaderKeyword(true, "BATTLE_BREAK_GLASS");
  GameShaderHelper::SwithShaderKeyword(true, "BATTLE_SCREEN");
}

void LoginStageEvent::OnLeaveLoginStage(StageType) { UnRegisteStageEvents(); }

// ---- loading the scene

void LoginStageEvent::OnLoadingLevelLoadFinished() {
  PointNewcomer("战场引导完成登录场景加载完成");
  // CreateUI is handed over, not called, so the login screen waits for CDNManager. That hears from
  // two sides: here that the switch is done, and from SceneReady that the scene has loaded or
  // failed.
  CDNManager::Ins().Init({this, &LoginStageEvent::CreateUI}, &LoadingWatch::Start, true);
}

void LoginStageEvent::OnLoginSceneLoadStart(const MessageObject& Msg) {
  LoadingUILogic::LogStr() += "_ReceiveLoginSceneLoadStart";
  Point("场景加载", Msg.Obj.Text());
}

void LoginStageEvent::OnLoginSceneLoadFinished(const MessageObject& Msg) {
  Point("场景加载", Msg.Obj.Text());
  TouchParticle::CreateTouchParticle();
  ShowFilm();
  LoadingUILogic::LogStr() += "_ReceiveLoginSceneLoadFinished";
  SceneReady();
}

// Players can log in without the scene.
void LoginStageEvent::OnLoginSceneLoadFailed(const MessageObject&) { SceneReady(); }

// A loaded scene and a failed one both end here, so a failure holds nobody up. NotLogin lets a
// press on the login screen start a login and shows its tap hint. Both values are set before
// CDNManager is told, so whatever it starts in response already finds them.
void LoginStageEvent::SceneReady() {
  auto& channel = SDKChannelManager::Channel::Ins();
  channel.mLoginSceneReady = true;
  channel.mELoginStage = ELoginState::NotLogin;
  LoadingWatch::Start();
  CDNManager::Ins().SceneLoadFinished();
}

// ---- the login screen

void LoginStageEvent::CreateUI() {
  auto& channel = SDKChannelManager::Channel::Ins();
  // Both results need their handlers before ui->Login() below, or an early answer would be lost.
  channel.OnLoginSuccessCallback = OnPlatformLogin;
  channel.OnLoginErrorCallback = OnPlatformRefused;
  PointNewcomer("战场引导完成达到登录界面成功-开始播放登录视频");
  // After a successful platform login the flag is gone, so a restart doesn't report this milestone
  // again.
  if (IsNewcomer()) PlayerReports::Milestone(PlayerReports::GuideBattleOver);
  Point("进入登录UI");
  PointNewcomer("战场引导完成达到登录界面成功-播放登录视频完成");
  Point("登录GC播放完成");  // the film repeats behind the screen, and nobody waits for it
  PlayStageBGM("battleground1");
  Services::Ins().MarketEvent("开场动画结束");
  // What needs the screen waits in this callback. If the screen could not be made, neither the
  // login nor the notice follows.
  UISubsystem::PushUIPlugin<LoginUILogic>([](const Ref<LoginUILogic>& ui) {
    if (!ui) return;
    PointNewcomer("战场引导完成达到登录界面成功");
    Point("调用SDK登录");
    ui->Login();
    const std::string& notice = LauncherManager::Notice();
    if (notice.empty()) return;
    // The notice opens by itself if the launcher insists or its text has changed. Say the saved
    // hash is "a1" and the new text gives "b2": the notice opens and saves "b2", and at the next
    // start the two are equal and it stays closed.
    if (LauncherManager::IsShowNotice() ||
        GameUtil::GetStringMd5Hash(notice) != GamePrefs::GetStringValue(PrefsType_Notice))
      UISubsystem::PushUIPlugin<LoginNoticeUILogic>();
  });
}
