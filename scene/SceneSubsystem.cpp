/*
 * Runs a scene switch as a small state machine around step_. AsyncSwitchScene stores the target
 * and the callback, then goes on to DoAsyncSwitchScene, directly or after a fade, which runs the
 * clean-ups and requests the loading scene. The engine's scene-loaded event leads to
 * LoadingLevelWasLoaded, which starts unloading unused assets and calls the callback. Update polls
 * for the end of that unloading, or for a failed load, returns to Idle and sends the message with
 * the target's name.
 */
#include "scene/SceneSubsystem.h"

#include "base/Guard.h"
#include "core/app/AppTable.h"
#include "core/app/GameManager.h"
#include "core/event/EventSubsystem.h"
#include "core/event/TimerSubsystem.h"
#include "core/setting/GameQuality.h"
#include "core/setting/GameSetting.h"
#include "core/state/RunDatas.h"
#include "engine/assets/store.h"
#include "io/input/InputSubsystem.h"
#include "resources/ResourceSubsystem.h"
#include "scene/camera/DepotCameraFollow.h"
#include "scene/effects/CameraEffectManager.h"
#include "scene/effects/ParticleManager.h"
#include "tables/hall_themes.h"
#include "tables/rows_social.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"

namespace {

// Kept outside the subsystem, so the static getters and setters work even when no SceneSubsystem
// exists.
struct Target : RunDatas<Target> {
  std::string name, description;
  int theme = kFirstHallTheme;
};

void ClearTimers() {
  if (auto* timers = GameManager::GetSubsystem<TimerSubsystem>()) timers->Clear();
}
void ClearResources() {
  if (auto* resources = GameManager::GetSubsystem<ResourceSubsystem>()) resources->ClearCachedResourceTemplate();
}

// Features that clean up before the old scene is destroyed, in this order.
constexpr AppStep kCleanUps[] = {
    {"GameSetting.UpdateQualityLevel", GameSetting::UpdateQualityLevel},
    {"ParticleManager.DestoryParticleManager", ParticleManager::DestoryParticleManager},
    {"UISubsystem.ClearAllUI", UISubsystem::ClearAllUI},
    {"InputSubsystem.ClearKeycodeFunctions", InputSubsystem::ClearKeycodeFunctions},
    {"DepotCameraFollow.ClearCameraCacheParam", DepotCameraFollow::ClearCameraCacheParam},
    {"GameManager.SwitchSceneClearManagerDatas", GameManager::SwitchSceneClearManagerDatas},
    {"TimerSubsystem.Clear", ClearTimers},
    {"GameSetting.ClearQualityCallback", GameSetting::ClearQualityCallback},
    {"GameSetting.ClearRealTimeCallback", GameSetting::ClearRealTimeCallback},
    {"ResourceSubsystem.ClearCachedResourceTemplate", ClearResources},
};

}  // namespace

// ---- SceneSubsystem: the next scene

const std::string& SceneSubsystem::LoadSceneName() { return Target::Ins().name; }
void SceneSubsystem::SetTargetLoadingScene(std::string_view SceneName) { Target::Ins().name = SceneName; }
void SceneSubsystem::SetLodSceneDesc(std::string_view TextId) { Target::Ins().description = TextId; }

int SceneSubsystem::DEPOT_THEME_ID() { return Target::Ins().theme; }

bool SceneSubsystem::SetDeportThemeID(int id) {
  constexpr int kLobbyTheme = 5;  // StdTitle::Type of lobby themes
  const StdTitle* title = GetMetaData<StdTitle>(id);
  if (!title || title->Type != kLobbyTheme) return false;
  // Stores the id and compares the old one with it in one step: going from 40001 to 40005 gives
  // true, setting 40005 again gives false. A rejected id never gets here, so the stored theme
  // stays valid.
  return std::exchange(Target::Ins().theme, id) != id;
}

// The result is an index into BuildInScenes, so the order of that array must not change: 40001
// gives 5, which is "cheku_sulian", and an id without a case gives 2, "cheku_xin".
std::size_t SceneSubsystem::GetDeportThemeIndex(int id) {
  switch (id) {
    case 40001: return 5;
    case 40005: return 6;
    case 40006: return 7;
    default: return 2;
  }
}

// ---- SceneSubsystem: switching scenes

void SceneSubsystem::Init() { engine::OnSceneLoaded() += {this, &SceneSubsystem::LoadingLevelWasLoaded}; }

void SceneSubsystem::AsyncSwitchScene(std::string_view SceneName, VoidFunctionCallback LoadingSceneIn,
                                      bool EnableFadeOut) {
  auto* scenes = GameManager::GetSubsystem<SceneSubsystem>();
  if (!scenes) return;
  SetTargetLoadingScene(SceneName);
  // If an earlier switch hasn't called its callback yet, that one is dropped here and won't be
  // called.
  scenes->loadingSceneIn_ = std::move(LoadingSceneIn);
  // Must be set before either branch below, because DoAsyncSwitchScene returns at once in any
  // other step.
  scenes->step_ = Step::FadingOut;
  if (EnableFadeOut)
    CameraEffectManager::FadeOutCamera({scenes, &SceneSubsystem::DoAsyncSwitchScene});
  else
    scenes->DoAsyncSwitchScene();
}

void SceneSubsystem::DoAsyncSwitchScene() {
  if (step_ != Step::FadingOut) return;  // another switch has started without fading out
  GameSetting::UpdateVehicleShaderQuality(EQuality_Low);
  for (const AppStep& step : kCleanUps) Guard(step.name, step.run);
  // LoadingLevelWasLoaded accepts the loading scene only in this step, so it is set before the
  // load is requested.
  step_ = Step::LoadingSceneComes;
  // If the loading scene is being loaded already, that load serves this switch too.
  if (!loadingScene_ || loadingScene_->Current() != engine::SceneLoad::State::Loading)
    loadingScene_ = engine::LoadScene(std::string(LoadingSceneName), engine::LoadMode::Single);
}

void SceneSubsystem::LoadingLevelWasLoaded(engine::Scene& scene, engine::LoadMode) {
  // The event also comes for other scenes, and those must not move the switch on. The step check
  // also ignores a loading scene that arrives after a newer switch has gone back to FadingOut.
  if (scene.name != LoadingSceneName || step_ != Step::LoadingSceneComes) return;
  step_ = Step::Unloading;
  // Screens that were created since the clean-up have lost their objects with the old scene. A toast of that moment,
  // for example, would keep all later ones from being seen.
  UISubsystem::ClearAllUI();
  engine::assets::UnloadUnused();
  CameraEffectManager::DisableFadeOut();
  // The member is emptied before the call, so a callback that starts another switch can store a
  // new one without losing it afterwards.
  std::exchange(loadingSceneIn_, {})();
}

void SceneSubsystem::Update() {
  const auto notify = [this](MsgCommand command) {
    // Idle comes before the message, so that a listener which starts the next switch while
    // handling it doesn't have its step overwritten.
    step_ = Step::Idle;
    EventSubsystem::ProcessMessage(MessageObject::New(MsgType_Scene, command, LoadSceneName()));
  };
  if (step_ == Step::Unloading && !engine::assets::Store().Unloading()) notify(MsgCmd_Scene_Load);
  // This happens only if the installation is damaged.
  if (step_ == Step::LoadingSceneComes &&
      (!loadingScene_ || loadingScene_->Current() == engine::SceneLoad::State::Failed))
    notify(MsgCmd_Scene_Failded);
}

bool SceneSubsystem::IsSwitching() {
  const auto* scenes = GameManager::GetSubsystem<SceneSubsystem>();
  return scenes && scenes->step_ != Step::Idle;
}
