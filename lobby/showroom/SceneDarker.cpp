/*
 * Fades the lobby by moving one time value forwards or backwards along a brightness curve. Start
 * sets the direction, OnUpdate advances the time and applies the brightness, and Finish settles on
 * one end and calls the callback. The stored materials and widgets are the reference for full
 * brightness, so they are collected only when a fade starts from there.
 */
#include "lobby/showroom/SceneDarker.h"

#include "core/setting/GameQuality.h"
#include "core/state/RunDatas.h"
#include "engine/render/renderer.h"
#include "lobby/showroom/SceneWall.h"

#include <algorithm>

namespace {

constexpr const char* kBrighter = "_LightmapBrighter";

struct Started : RunDatas<Started> {
  Ref<SceneDarker> sSceneDarker;
};

}  // namespace

void SceneDarker::OnStart() { Started::Ins().sSceneDarker = this; }

// Stores the current brightness of all materials and widgets.
void SceneDarker::ProcessScene() {
  sceneMaterials_.clear();
  std::vector<Ref<engine::Renderer>> renderers;
  for (const auto& scene : engine::Engine::Current().scenes)
    for (const engine::Node* root : scene->roots) root->Collect(renderers, engine::Include::All);
  for (const auto& renderer : renderers)
    for (const auto& material : renderer->materials)
      if (material && material->properties.Find(kBrighter) &&
          !std::ranges::count(sceneMaterials_, material, &MaterialInfo::Mat))
        sceneMaterials_.push_back({material, material->properties.Float(kBrighter)});
  std::vector<Ref<engine::Widget>> widgets;
  if (UIObjs) UIObjs->Collect(widgets, engine::Include::All);
  sceneUIs_ = std::vector<UIInfo>(widgets.begin(), widgets.end());
}

void SceneDarker::Show(float brightness) const {
  const engine::PropertyId brighter = kBrighter;
  for (const MaterialInfo& info : sceneMaterials_) info.Mat->properties.Set(brighter, brightness * info.MatValue);
  for (const UIInfo& info : sceneUIs_) info.LerpColor(brightness);
}

void SceneDarker::Start(int direction, VoidFunctionCallback callback) {
  const Ref<SceneDarker> darker = Started::Ins().sSceneDarker;
  if (!darker) return callback();
  UICommonUtil::SetWallGameobjectActive(direction < 0);
  darker->callback_ = std::move(callback);
  darker->animDir_ = direction;
  const bool fades = darker->Running() && darker->AnimCurve && GameSetting::Quality() != EQuality_Low;
  if (!fades)
    darker->Finish(false);
  else if (darker->curTime_ == 0)
    darker->ProcessScene();
}

void SceneDarker::OnUpdate() {
  if (!animDir_) return;
  // A reversed fade takes only as long as the way back: turned round after 0.4 s, it is bright
  // again in about 0.4 s.
  curTime_ += float(animDir_) * engine::Time().smoothDelta;
  Show(AnimCurve.At(curTime_));
  if (curTime_ < 0 || curTime_ > AnimTime) Finish(animDir_ > 0);
}

// The fade is over.
void SceneDarker::Finish(bool dark) {
  // The last step may have gone past the start of the curve, so the stored values are restored
  // exactly.
  if (!dark && curTime_ != 0) Show(1);
  curTime_ = dark ? AnimTime : 0;
  animDir_ = 0;
  std::exchange(callback_, {})();  // it may start the next fade
}

void SceneDarker::OnDisable() { Finish(false); }
