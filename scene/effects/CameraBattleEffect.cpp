/*
 * Chooses in each frame which post effects the camera draws and how strongly. The static methods
 * reach the component through `Current`, which `OnStart` fills, and do nothing while there is
 * none; they only store values that `OnUpdate` later copies to `camera_->post`. Quality decides
 * between two ways: post effects, or at low quality a plain picture for the frame or scope.
 */
#include "scene/effects/CameraBattleEffect.h"

#include "core/setting/GameQuality.h"
#include "core/util/EffectRandom.h"
#include "engine/engine.h"
#include "resources/ResourceSubsystem.h"
#include "scene/GameActor.h"
#include "scene/camera/CameraFallow.h"
#include "scene/camera/CameraView.h"

using engine::Texture;

namespace {

constexpr float kBrokenTime = 2, kBrokenPause = 2.5f;  // seconds
constexpr float kBrokenValue = 128;                    // full strength
constexpr float kFadeSpeed = 3.3f;                     // per second
constexpr float kBloom = 0.5f;

// The component that started last; another one replaces it in `OnStart`.
struct Current : RunDatas<Current> {
  Ref<CameraBattleEffect> effect;
};

// Linear: from 0 to 1 takes about 0.3 s.
void Fade(float& strength, bool on, float seconds) {
  strength = engine::Clamp01(strength + (on ? kFadeSpeed : -kFadeSpeed) * seconds);
}

}  // namespace

void CameraBattleEffect::CreateCameraBattleEffect() {
  GameActor::GetCachedCamera()->Node().GetOrAdd<CameraBattleEffect>();
}
Ref<CameraBattleEffect> CameraBattleEffect::Effect() { return Current::Ins().effect; }

void CameraBattleEffect::ShowBrokenRandom() {
  const auto effect = Effect();
  // `brokenTime_` starts at 10, so the first hit shows at once. The pause is longer than a crack's
  // 2 s, so one has ended before the next begins. An invisible crack uses up the pause as well.
  if (!effect || effect->brokenTime_ <= kBrokenPause) return;
  effect->brokenTime_ = 0;
  effect->brokenType_ = FRandom::RangedRandom(EffectRandom::Ins().random, 0, 4);
}

void CameraBattleEffect::SetScreenBloodTexture(std::shared_ptr<const Texture> Tex) {
  if (const auto effect = Effect()) effect->blood_ = std::move(Tex);
}
void CameraBattleEffect::UpdateBloodAlpha(float BloodAlpha) {
  if (const auto effect = Effect()) effect->bloodAlpha_ = engine::Clamp01(BloodAlpha);
}

void CameraBattleEffect::OnStart() {
  Current::Ins().effect = this;
  camera_ = Node().Get<engine::Camera>();
  const auto load = [](const char* path) { return ResourceSubsystem::LoadResourceSync<Texture>(path); };
  glass_ = load("Shaders/Fx/BattleEffect_BrokenGlass");
  // In the depot `scope_` stays null, and `ShowOverlay` shows nothing for a null mask.
  if (GameActor::IsOnDepotStage()) {
    frame_ = load("Gui/Battle/ScreenMaskDepot_t");
  } else {
    frame_ = load("Gui/Battle/ScreenMask_t");
    scope_ = load("Gui/Battle/CameraZoom_c");
  }
}

void CameraBattleEffect::OnUpdate() {
  if (!camera_) return;
  const float seconds = engine::Time().smoothDelta;
  const CameraView& view = CameraView::Ins();
  const bool low = !EnablePostProcess || GameSetting::Quality() == EQuality_Low,
             follows = !CameraFallow::IsCameraFreeView();
  const auto& mask = view.CameraKickoff() && view.bShowKickOffTexture ? scope_ : frame_;
  // Called in every frame, also with false, so the picture disappears when the quality is raised
  // or the free view begins.
  ShowOverlay(low && follows, mask);

  engine::PostSettings& post = camera_->post;
  post.grading = !low;
  post.bloom = !low && GameSetting::EnableBloomPostProcess() ? kBloom : 0;
  const bool full = !low && follows;
  // `post.grey` is only a switch, so the strength is kept in `grey_`. The effect stays on while it
  // fades out, until the strength is 0.
  Fade(grey_, full && EnableBattleGrayEffect, seconds);
  post.grey = grey_ > 0;
  if (post.grey) post.inputs.Set("_Grey", grey_);
  Fade(post.blur, full && EnableBattleBlurEffect, seconds);
  brokenTime_ += seconds;
  post.glass = full && brokenTime_ < kBrokenTime && brokenType_ < 3;
  post.screen = full && GameSetting::EnableBattlePostProcess();
  if (post.glass) {
    // Only the channel of the present type is set: type 1 gives {0, 128, 0, 0}.
    const auto value = [this](int type) { return type == brokenType_ ? kBrokenValue : 0; };
    post.inputs.Set("_BrokenTex", glass_);
    post.inputs.Set("_BrokenValue", engine::Vec4{value(0), value(1), value(2), 0});
  }
  if (post.Any()) {
    // Shared inputs, needed only if something is drawn. With the screen effect off, the mask is
    // null and the blood's alpha 0, so values from earlier frames don't remain.
    post.inputs.Set("_ScreenMaskTex", post.screen ? mask : nullptr);
    post.inputs.Set("_BloodTex", blood_);
    post.inputs.Set("_BloodAlpha", post.screen && blood_ ? bloodAlpha_ : 0);
  }
}

// At low quality there are no post effects, so the frame or scope is a picture below all other widgets.
void CameraBattleEffect::ShowOverlay(bool show, const std::shared_ptr<const Texture>& mask) {
  // Created when first needed, then kept and switched on or off.
  if (!overlay_) {
    if (!show) return;
    const auto node = engine::Node::New("_CamKickoff_");
    node->Add<engine::Canvas>()->band = engine::Band::World;
    overlay_ = node->Add<engine::Picture>();
  }
  overlay_->Node().SetActive(show && mask);
  overlay_->texture = mask;
  // Set in each frame, so it follows a change of the canvas size.
  overlay_->size = overlay_->Node().Get<engine::Canvas>()->Size();
}

void CameraBattleEffect::OnDestroy() {
  // The picture has a node of its own, which would outlive this component.
  if (overlay_) engine::Destroy(&overlay_->Node());
}
