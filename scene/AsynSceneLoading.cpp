/*
 * Loads the scene that a MsgCmd_Scene_Load message names and reports back through scene messages.
 * A bundle is fetched first if one exists, then the scene is loaded additively; OnUpdate polls
 * that load and sends progress until it fails or has settled. Both outcomes end in one message,
 * failed or finished, that carries the scene's name.
 */
#include "scene/AsynSceneLoading.h"

#include "core/event/EventSubsystem.h"
#include "core/setting/GameQuality.h"
#include "engine/log.h"
#include "resources/ResourceSubsystem.h"
#include "scene/SceneSubsystem.h"

namespace {

void Notify(MsgCommand command, Param what) {
  EventSubsystem::ProcessMessage(MessageObject::New(MsgType_Scene, command, std::move(what)));
}

}  // namespace

void AsynSceneLoading::OnStart() {
  EventSubsystem::RegisterEventFunc(MsgType_Scene, MsgCmd_Scene_Load, {this, &AsynSceneLoading::OnLoadScene});
}

void AsynSceneLoading::OnLoadScene(const MessageObject& Msg) {
  if (SceneSubsystem::IsSwitching()) return;  // another switch has begun meanwhile
  scene_ = Msg.Obj.Text();
  GameSetting::UpdateVehicleShaderQuality(GameSetting::Quality());
  const std::string path = Format("Assets/Scenes/Levels/{0}/{0}", scene_);
  // Without a bundle, the null store makes LoadScene use the program's own files.
  if (!AssetBundleManager::IsBundleExists(path, engine::kSceneKind)) return Load(nullptr);
  ResourceSubsystem::LoadSceneAsyn(path, {this, &AsynSceneLoading::AssetbundleSceneLoadFinished});
}

void AsynSceneLoading::AssetbundleSceneLoadFinished(const AssetBundleManager::Bundle& bundle) {
  if (bundle)
    Load(bundle);
  else
    Fail();
}

void AsynSceneLoading::Load(std::shared_ptr<engine::AssetStore> from) {
  load_ = engine::LoadScene(scene_, engine::LoadMode::Additive, std::move(from));
  if (!load_) Fail();
}

void AsynSceneLoading::Fail() {
  // Dropping the load makes OnUpdate return early, so a failure is reported once.
  load_ = nullptr;
  engine::LogError("[Scene Loading] Scene Load Failed : {0}", scene_);
  Notify(MsgCmd_Scene_Failded, scene_);
}

void AsynSceneLoading::OnUpdate() {
  if (!load_ || SceneSubsystem::IsSwitching()) return;
  Notify(MsgCmd_Scene_Progress, load_->Progress());
  if (load_->Current() == engine::SceneLoad::State::Failed) return Fail();
  if (load_->Current() == engine::SceneLoad::State::Loading) return;
  // Counts only after loading has ended; progress is still sent during this wait.
  UpdateFrame += engine::Time().smoothDelta;
  if (UpdateFrame > 2) FinshedLoadScene();
}

void AsynSceneLoading::FinshedLoadScene() {
  engine::Scene* scene = engine::FindScene(scene_);
  if (!scene) return Fail();
  engine::SetActiveScene(*scene);
  GameSetting::UpdateGameQuality();
  Notify(MsgCmd_Scene_Finished, scene_);
  // Comes last, because it destroys the node that owns this component.
  engine::DestroyNow(&Node());
}
