#pragma once

#include "core/event/MessageObject.h"
#include "engine/component.h"
#include "engine/scene.h"
#include "resources/AssetBundleManager.h"

#include <memory>
#include <string>

// A component of the loading scene, which loads the next scene beside it: from a downloaded bundle, or from the
// program's own files. It is destroyed once that scene runs.
class AsynSceneLoading : public engine::Component {
public:
  static constexpr std::string_view kName = "AsynSceneLoading";
  float UpdateFrame = 0;  // seconds since the scene came in; it gets 2 to settle down
  static void Describe(auto& v) { v("UpdateFrame", &AsynSceneLoading::UpdateFrame); }

  void OnStart() override;
  void OnUpdate() override;

private:
  void OnLoadScene(const MessageObject& Msg);
  void AssetbundleSceneLoadFinished(const AssetBundleManager::Bundle& bundle);
  void Load(std::shared_ptr<engine::AssetStore> from);
  void FinshedLoadScene();
  void Fail();

  std::string scene_;
  std::shared_ptr<const engine::SceneLoad> load_;
};
