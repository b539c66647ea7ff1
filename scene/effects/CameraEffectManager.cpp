/*
 * Fades the screen with one black sheet that is created on first use, kept across scenes and
 * switched on or off. While active, the sheet darkens itself and calls the stored callback once it
 * is black enough. Grey and blur are only flags on the present `CameraBattleEffect`, without which
 * these calls do nothing.
 */
#include "scene/effects/CameraEffectManager.h"

#include "core/state/RunDatas.h"
#include "engine/ui/widget.h"
#include "scene/effects/CameraBattleEffect.h"

#include <algorithm>

namespace {

constexpr float kSpeed = 10, kBlack = 0.975f;  // share of the remaining way per second; alpha that counts as black

// Fades the whole screen to black.
class CameraFadeInOut final : public engine::Widget {
public:
  VoidFunctionCallback callback;
  float black = 0;

  void OnUpdate() override {
    // At 60 frames per second a sixth of the rest is covered each time, passing 0.975 after about
    // 0.35 s. The limit of 1 keeps long frames from overshooting.
    black = engine::Lerp(black, 1.f, std::min(engine::Time().smoothDelta * kSpeed, 1.f));
    // Emptied before the call, so it runs once and may itself request another fade.
    if (black > kBlack) std::exchange(callback, {})();
  }
  void Fill(engine::Painter& painter) const override {
    const engine::Vec2 size = Node().Get<engine::Canvas>()->Size();
    painter.Fill({-size.x / 2, -size.y / 2, size.x, size.y}, {0, 0, 0, black});
  }
};

struct FadeInOut : RunDatas<FadeInOut> {
  Ref<CameraFadeInOut> sheet;
};

void SetGray(bool on) {
  if (const auto effect = CameraBattleEffect::Effect()) effect->EnableBattleGrayEffect = on;
}

}  // namespace

void CameraEffectManager::FadeOutCamera(VoidFunctionCallback Callback) {
  auto& sheet = FadeInOut::Ins().sheet;
  if (!sheet) {
    const auto node = engine::Node::New("_CameraFadeInOut_");
    engine::KeepForever(*node);
    node->Add<engine::Canvas>()->band = engine::Band::LoadingDialog;
    sheet = node->Add<CameraFadeInOut>();
    sheet->depth = 10000;
  }
  // Replaces a callback still waiting, which is then never called. `black` isn't reset, so a fade
  // under way continues.
  sheet->callback = std::move(Callback);
  sheet->Node().SetActive(true);
}

void CameraEffectManager::DisableFadeOut() {
  const auto& sheet = FadeInOut::Ins().sheet;
  if (!sheet) return;
  sheet->Node().SetActive(false);
  // A cancelled fade doesn't call back, and the next one starts from clear.
  sheet->callback = {};
  sheet->black = 0;
}

void CameraEffectManager::EnableCameraGray() { SetGray(true); }
void CameraEffectManager::DisableCameraGray() { SetGray(false); }
void CameraEffectManager::EnableCameraBlur() {
  if (const auto effect = CameraBattleEffect::Effect()) effect->EnableBattleBlurEffect = true;
}
