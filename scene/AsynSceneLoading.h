#pragma once

#include "core/event/MessageObject.h"
#include "engine/component.h"
#include "engine/scene.h"
#include "resources/AssetBundleManager.h"

#include <memory>
#include <string>

// Stands in the loading scene and brings the next one in beside it: from a downloaded bundle, or from the program's own
// files. Once that scene runs, this object goes.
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
