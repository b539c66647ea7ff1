#pragma once

#include "base/Callback.h"
#include "engine/component.h"
#include "engine/math/curve.h"
#include "engine/render/frame_list.h"
#include "lobby/showroom/UIInfo.h"

#include <memory>
#include <vector>

// Darkens the lobby around its vehicle while that is upgraded, and brightens it again. A component of the lobby's
// scene. It dims the materials that have a "_LightmapBrighter", and the widgets on the wall, which it also hides.
class SceneDarker final : public engine::Component {
public:
  static constexpr std::string_view kName = "SceneDarker";
  engine::Curve AnimCurve;   // brightness over time, from 1 to 0
  float AnimTime = 1;        // seconds
  Ref<engine::Node> UIObjs;  // above the wall's widgets
  static void Describe(auto& v) {
    v("AnimCurve", &SceneDarker::AnimCurve);
    v("AnimTime", &SceneDarker::AnimTime);
    v("UIObjs", &SceneDarker::UIObjs);
  }

  // They continue from the current brightness. The callback is called at the end, or at once if nothing fades, as with
  // low graphics quality. It is never called if the opposite fade starts before the end.
  static void StartDarkerScene(VoidFunctionCallback Callback = {}) { Start(1, std::move(Callback)); }
  static void StartBrighterScene(VoidFunctionCallback Callback = {}) { Start(-1, std::move(Callback)); }

  void OnStart() override;
  void OnUpdate() override;
  void OnDisable() override;

private:
  struct MaterialInfo {
    std::shared_ptr<engine::Material> Mat;
    float MatValue;
  };
  static void Start(int direction, VoidFunctionCallback callback);
  void ProcessScene();
  void Show(float brightness) const;
  void Finish(bool dark);

  std::vector<MaterialInfo> sceneMaterials_;
  std::vector<UIInfo> sceneUIs_;
  float curTime_ = 0;  // 0: bright, AnimTime: dark
  int animDir_ = 0;    // 1: it gets dark, -1: bright
  VoidFunctionCallback callback_;
};
