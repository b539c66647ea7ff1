/*
 * Renders a gun model with its own camera into a texture and shows that in a picture. Show loads
 * the model, Aim turns it and PlayGunAnimation switches the firing; the latter two find their
 * parts below mRoot by name, so they matter only between Show and Hide.
 */
#include "economy/draws/targets/TurntableMachineGunRenderer.h"

#include "core/util/SceneUtil.h"
#include "engine/animation/clip.h"
#include "engine/engine.h"
#include "engine/math/trig.h"
#include "engine/render/camera.h"
#include "engine/render/screen.h"
#include "resources/ResourceSubsystem.h"
#include "scene/GameActor.h"
#include "ui/motion/Effects.h"

#include <cmath>

namespace {
constexpr float kScreenHeight = 750;  // units
constexpr engine::Vec2 kPicture{460, 250};
constexpr float kMostPitch = 12, kMostYaw = 38;  // degrees
}  // namespace

void TurntableMachineGunRenderer::Show(const Ref<engine::Picture>& picture) {
  Hide();
  const auto gun = ResourceSubsystem::LoadResourceSync<engine::NodeTemplate>("Common/Models/machine_gun_stand");
  if (!gun || !picture) return;
  mRoot = engine::Clone(*gun->Root());
  GameUtil::SetLayer(mRoot, GameActor::LAYER_PREVIEW);
  // A screen 1500 pixels high gives a scale of 2 and a texture of 920 × 500.
  const float scale = float(engine::Module<engine::Screen>().height) / kScreenHeight;
  if (const auto camera = mRoot->GetBelow<engine::Camera>()) {
    camera->target = engine::TakeRenderTexture(int(kPicture.x * scale), int(kPicture.y * scale));
    picture->SetTexture(camera->target);
  }
  PlayGunAnimation(false);
}

void TurntableMachineGunRenderer::Hide() {
  if (mRoot) mRoot->SetActive(false);
  engine::Destroy(std::exchange(mRoot, {}));
}

void TurntableMachineGunRenderer::Aim(engine::Vec2 way) {
  const auto gun = Part("jiqiang");
  // An aim level with the gun or below it keeps the last pose.
  if (!gun || way.y <= 0) return;
  const float yaw = std::atan2(way.x, way.y) * trig::kDegrees;
  // The pitch reaches its limit at half the screen's height: 187.5 units give 6 degrees, 375 give
  // 12.
  const float pitch = way.y / kScreenHeight * 2 * kMostPitch;
  gun->SetLocalEuler({-std::min(pitch, kMostPitch), std::clamp(yaw, -kMostYaw, kMostYaw), 0});
}

void TurntableMachineGunRenderer::PlayGunAnimation(bool fires) {
  if (const auto gun = Part("jiqiang_a"))
    if (const auto animation = gun->Get<engine::Animation>()) animation->SetInteger("Fire", fires);
  UIHelper::PlayParitcle(Part("FireStateObj"), fires);
}

Ref<engine::Node> TurntableMachineGunRenderer::Part(std::string_view name) const {
  return GameActor::GetGameObject(mRoot, name);
}
