/*
 * Takes a battle stage through its life and calls the virtual methods of its subclasses on the
 * way. Serve ties it to the stage's events; Enter then registers the messages, asks for the scene
 * and makes a new world, and the scene's messages lead on to PrepareScene or OnSceneFailed. The
 * steps share mVehicleManager, whose content is destroyed in Leave while the object itself stays
 * until the next Enter.
 */
#include "battle/stage/BattleStage.h"

#include "base/Format.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/setting/GameQuality.h"
#include "core/stage/StageSubsystem.h"
#include "scene/GameActor.h"
#include "scene/SceneSubsystem.h"
#include "scene/effects/CameraBattleEffect.h"
#include "widgets/UIHelper.h"
#include "widgets/loading/LoadingUILogic.h"

namespace {

constexpr float kShadowDistance = 20;  // metres

}  // namespace

void BattleStage::Serve(IStage& stage) {
  // Wraps a step so that it is skipped before the first visit, when there is no world yet. The
  // open argument list lets one wrapper serve events with and without a bool.
  const auto world = [this](auto&& step) {
    return [this, step](auto... arguments) {
      if (mVehicleManager) step(*mVehicleManager, arguments...);
    };
  };
  stage.SetStageEvent({
      .CreateStageEvent = {*this, [this](StageType) { OnCreate(); }},
      .DestoryStageEvent = {*this, [this](StageType) { OnDestroy(); }},
      .EnterStageEvent = {*this, [this](StageType) { Enter(); }},
      .LeaveStageEvent = {*this, [this](StageType) { Leave(); }},
      .StageUpdateEvent = {*this,
                           [this] {
                             if (mVehicleManager) OnUpdate();
                           }},
      .StageLateUpdateEvent = {*this, world([](GameArenaManager& arena) { arena.LateUpdateVehicleManager(); })},
      .StageApplicationPauseEvent = {*this,
                                     world([](GameArenaManager& arena, bool on) { arena.OnApplicationPause(on); })},
      .StageApplicationFocusEvent = {*this,
                                     world([](GameArenaManager& arena, bool on) { arena.OnApplicationFocus(on); })},
  });
}

void BattleStage::Enter() {
  sceneReady_ = false;
  // Registered before the scene is asked for, so that no message about its loading is missed.
  RegisteStageEvent(MsgType_Scene, MsgCmd_Scene_Load, {this, &BattleStage::SceneLoads});
  RegisteStageEvent(MsgType_Scene, MsgCmd_Scene_Finished, {this, &BattleStage::SceneLoaded});
  RegisteStageEvent(MsgType_Scene, MsgCmd_Scene_Failded, {this, &BattleStage::SceneFailed});
  RegisteStageEvents(AllBattleMessages());
  SceneSubsystem::SetLodSceneDesc("MapDesc");
  SceneSubsystem::AsyncSwitchScene(Map(), {*this, [this] { OnLoadingScene(); }}, true);
  // SceneLoads and PrepareScene use the world without a check, so the scene's messages must not be
  // delivered before this line.
  mVehicleManager = std::make_unique<GameArenaManager>();
  GameSetting::UpdateDynamicShadowDistance(kShadowDistance);
  OnEnter();
}

std::string BattleStage::Map() const { return SceneSubsystem::LoadSceneName(); }
void BattleStage::OnLoadingScene() { UIHelper::ShowLoadingUI(); }
void BattleStage::ReportScene(const std::string& scene, std::string_view what) const {
  Services::Ins().PointEvent("场景加载", Format("{0}_{1}", scene, what));
}

void BattleStage::Leave() {
  // Messages are cut off first, or one could reach a handler while the world is being taken down.
  // OnLeave comes last, so overrides must not count on vehicles any more.
  UnRegisteStageEvents();
  if (mVehicleManager) mVehicleManager->DestroyVehicleManager();
  GameManager::StopRecordFps();
  OnLeave();
}

void BattleStage::SceneLoads(const MessageObject& Msg) {
  ReportScene(Msg.Obj.Text(), "Start");
  LoadingUILogic::LogStr() += "_ReceiveArenaSceneLoadStart";
  mVehicleManager->PreInitVehicleManager();
}

void BattleStage::SceneLoaded(const MessageObject& Msg) {
  GameManager::ClearGameTime();
  GameManager::StartRecordFps();
  ReportScene(Msg.Obj.Text(), "Finished");
  LoadingUILogic::LogStr() += "_ReceiveArenaSceneLoadFinished";
  OnSceneLoaded();
}

void BattleStage::PrepareScene() {
  GameArenaManager::InitRootGameObject();
  mVehicleManager->PostInitVehicleManager();
  CameraBattleEffect::CreateCameraBattleEffect();
  GameActor::UpdateCameraDepthFlag(GameSetting::Quality());
  GameSetting::AddQualityCallback(GameActor::UpdateCameraDepthFlag);
  ArenaMatch::Ins().GameEndLogStr.clear();
  // Set before OnSceneReady, so that code called from there already gets true from IsSceneReady.
  sceneReady_ = true;
  OnSceneReady();
}

void BattleStage::SceneFailed(const MessageObject& Msg) {
  ReportScene(Msg.Obj.Text(), "Failed");
  ArenaMatch::Ins().GameEndLogStr += "_OnArenaSceneLoadFailed";
  OnSceneFailed();
}
// An override with steps of its own should still call this one, as ArenaStageEvent does, or the
// player stays in a stage without its scene.
void BattleStage::OnSceneFailed() { StageSubsystem::EnterDepotStage(); }

void BattleStage::PlayBGMMusic(std::string_view fallback) {
  const std::string& music = ArenaMatch::Ins().ArenaBGM;
  PlayStageBGM(music.empty() ? std::string(fallback) : music);
}
