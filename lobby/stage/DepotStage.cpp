/*
 * Drives the lobby's stage from its creation to its end. Entering it registers the handlers for
 * the scene's messages and starts the switch to the hall. When the scene is loaded and the tables
 * are ready, Continue either asks the server for the player's data or goes straight on to
 * OnReceiveDepotServerDataEnd, which opens the main screen. A hall that can't be loaded is
 * replaced by the first theme, or else the player is logged out.
 */
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/app/MetaDataSubsystem.h"
#include "core/setting/GamePrefs.h"
#include "core/setting/GameQuality.h"
#include "core/setting/GameSetting.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/LoginDatas.h"
#include "io/input/CameraInput.h"
#include "lobby/main/Arrival.h"
#include "lobby/stage/DepotStageEvent.h"
#include "lobby/stage/LoadingWatch.h"
#include "platform/SDKChannelManager.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "resources/DepotResReplaceSubSystem.h"
#include "scene/GameActor.h"
#include "scene/SceneSubsystem.h"
#include "scene/effects/CameraBattleEffect.h"
#include "state/lobby/login/LoginData.h"
#include "tables/hall_themes.h"
#include "ui/UISubsystem.h"
#include "ui/motion/TouchParticle.h"
#include "widgets/UIHelper.h"
#include "widgets/loading/LoadingUILogic.h"

// A declaration is enough, as the class only serves as the key to its screen.
class DepotMainUILogic;

namespace DepotStageEvent {
namespace {

constexpr float kShadowDistance = 20;

// `all_` holds the message handlers that run from the first entry into the lobby to the logout, `front_` those that end
// when another stage covers the lobby.
class Processor final : public Tracked {
public:
  void OnCreateDepotStage(StageType) {
    if (const auto& server = LoginData::Ins().CurSelectedSvr)
      GamePrefs::SetStringValue(PrefsType_LastServerId, server->ID);
    all_.UnRegisteStageEvents();  // returning to the lobby creates the stage again
    all_.RegisteStageEvents(AllLobbyMessages());
    // Runs after the registration, so that messages caused by a step already find their handlers.
    Run(CreateSteps());
  }
  void OnDestoryDepotStage(StageType) { all_.UnRegisteStageEvents(); }

  void OnEnterDepotStage(StageType last) {
    front_.RegisteStageEvent(PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::SVR_CMD::SM_DATA_END,
                             [](const MessageObject&) { OnReceiveDepotServerDataEnd(); });
    front_.RegisteStageEvent(MsgType_Scene, MsgCmd_Scene_Load, {this, &Processor::OnDepotSceneLoadStart});
    front_.RegisteStageEvent(MsgType_Scene, MsgCmd_Scene_Finished, {this, &Processor::OnLoadingSceneLoadFinished});
    front_.RegisteStageEvent(MsgType_Scene, MsgCmd_Scene_Failded, {this, &Processor::OnDepotSceneLoadFailed});
    // The callback is a member so that OnLeaveDepotStage can remove the very object added here; a
    // second, equal lambda would be a different callback.
    Events::Ins().OnReceiveAreanFightEnd += backFromBattle_;
    State::Ins().mIsLoadingSceneLoadFinished = false;
    // Comes last, because the switch sends the scene messages registered above. The fade is left
    // out after StageType_ReplaceDepot, whose own switch to the temporary scene has already faded;
    // coming from the login, for example, `fade` is true.
    SwitchScene(last != StageType_ReplaceDepot);
  }

  void OnLeaveDepotStage(StageType) {
    // Only `front_` ends here. The handlers in `all_` keep receiving the lobby's messages while
    // another stage is in front.
    front_.UnRegisteStageEvents();
    Events::Ins().OnReceiveAreanFightEnd -= backFromBattle_;
    Run(LeaveSteps());
    GameManager::StopRecordFps();
    GameManager::CalculateFPSAvg(false);
    GamePrefs::SaveGamePrefs();  // the battle may not end well
    State::Ins().mIsLoadingSceneLoadFinished = false;
    if (auto* resources = GameManager::GetSubsystem<DepotResReplaceSubSystem>()) resources->Clear();
  }

private:
  static void SwitchScene(bool fade) {
    SceneSubsystem::AsyncSwitchScene(SceneSubsystem::DepotSceneName(), [] { UIHelper::ShowLoadingUI(); }, fade);
  }

  void OnDepotSceneLoadStart(const MessageObject& Msg) {
    Services::Ins().PointEvent("场景加载", Msg.Obj.Text());
    LoadingUILogic::LogStr() += "_ReceiveDepotSceneLoadStart";
  }

  void OnLoadingSceneLoadFinished(const MessageObject& Msg) {
    State::Ins().mIsLoadingSceneLoadFinished = true;
    GameManager::ClearGameTime();
    GameManager::StartRecordFps();
    Services::Ins().PointEvent("场景加载", Msg.Obj.Text());
    if (auto* resources = GameManager::GetSubsystem<DepotResReplaceSubSystem>()) resources->SceneLoadFinished(true);
    GameSetting::UpdateDynamicShadowDistance(kShadowDistance);
    CameraBattleEffect::CreateCameraBattleEffect();
    TouchParticle::CreateTouchParticle();
    // Applies the current quality once; the callback below takes care of later changes in the
    // settings.
    GameActor::UpdateCameraDepthFlag(GameSetting::Quality());
    GameSetting::AddQualityCallback(GameActor::UpdateCameraDepthFlag);
    LoadingUILogic::LogStr() += "_ReceiveDepotSceneLoadFinished";
    // Closing the loading screen is what stops the watch, so it is only started while that screen
    // is open.
    if (UIHelper::IsLoading()) LoadingWatch::Start();
    // The scene can be finished before the tables are. What follows needs both, so it waits here.
    MetaDataSubsystem::Ins().WhenReady({*this, [] { Continue(); }});
  }

  // After a login the lobby's server has to send the player's data; otherwise the data is complete.
  static void Continue() {
    State& state = State::Ins();
    // Both flags describe the way into the lobby, which ends here. ReplaceDepotFinished sets
    // IsReplaceDepot before it enters the lobby again.
    state.IsReplaceDepot = state.BackDepotFromArenaLookBattleFlag = false;
    // The flag is raised by OnDepotServerReady. With it, the main screen has to wait for the
    // server's SM_DATA_END; without it, as after a change of the hall, the same function is called
    // directly.
    state.mIsFirstLoginFlag ? SendToServerDepotReady() : OnReceiveDepotServerDataEnd();
  }

  void OnDepotSceneLoadFailed(const MessageObject&) {
    // The retry starts another load, whose result arrives through the same messages. If the first
    // theme can't be set, no other hall is left to try.
    if (SceneSubsystem::SetDeportThemeID(kFirstHallTheme)) return SwitchScene(false);
    SDKChannelManager::Logout();
  }

  // The main screen shows the result. Players who have left the battle earlier may be elsewhere in the lobby by now.
  const VoidFunctionCallback backFromBattle_ = [] {
    const Ref<UIBase> main = UISubsystem::GetUI(kScreenType<DepotMainUILogic>);
    if (!main) return;  // it opens after the login, or once the hall is loaded
    // Three cases: without a main screen nothing is done, since opening it runs the ResultSteps
    // anyway. If it exists below another screen, Arrival is told, and the player stays where they
    // are. Otherwise the path of a normal entry is taken, which pushes the main screen and so
    // shows the result.
    const bool elsewhere = UISubsystem::IsExistUI(main) && !UISubsystem::IsTop<DepotMainUILogic>();
    elsewhere ? Arrival::Ins().ResultArrived() : OnReceiveDepotServerDataEnd();
  };
  IStageEventProcessor all_, front_;
};

}  // namespace

void RegisteDepotStageEvent() {
  // The stage's callbacks keep this plain pointer, so the Processor must outlive the stage.
  Processor* self = &engine::Module<Processor>();
  StageSubsystem::DepotStage().SetStageEvent({.CreateStageEvent = {self, &Processor::OnCreateDepotStage},
                                              .DestoryStageEvent = {self, &Processor::OnDestoryDepotStage},
                                              .EnterStageEvent = {self, &Processor::OnEnterDepotStage},
                                              .LeaveStageEvent = {self, &Processor::OnLeaveDepotStage}});
  // Tied to the end of the login rather than to the stage's destruction, because the stage is also
  // created anew within one login.
  LoginEvents::Ins().ends += [] { Run(LogoutSteps()); };
}

}  // namespace DepotStageEvent
