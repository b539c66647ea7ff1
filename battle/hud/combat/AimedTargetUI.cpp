/*
 * Draws a pulsing frame around the enemy under the player's aim. Update asks the player's vehicle
 * for its target in each call, decides whether that target counts, fades the panel and spreads the
 * corners. HalfSize reads mTarget without a check, so it may only run after Update has found it
 * set.
 */
#include "battle/hud/combat/AimedTargetUI.h"

#include "battle/hud/parts/AimedEnemy.h"
#include "battle/vehicle/MiddleOf.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/app/GameManager.h"
#include "engine/math/trig.h"
#include "engine/render/camera.h"
#include "engine/ui/touch.h"

#include <algorithm>
#include <cmath>

using engine::Vec2;
using engine::Vec3;

void AimedTargetUI::Bind() {
  need("AimedTarget", mBox);
  if (!mBox) return;
  mFollower = mBox->Add<ScreenFollower>();
  mPanel = mBox->GetOrAdd<engine::Panel>();
  constexpr const char* kCorners[] = {"LT", "RT", "LB", "RB"};
  for (std::size_t i = 0; i < mCorners.size(); ++i) mCorners[i] = GetUIGameObject(mBox, kCorners[i]);
}

void AimedTargetUI::Update(float seconds) {
  constexpr float kFades = 5, kUnseen = 0.02f;  // per second; alpha
  constexpr double kPulse = 7.5;                // radians per second
  if (!mBox) return;
  const Ref<VehicleBase> own = VehicleLocalPlayer::GetVehicle();
  const Ref<VehicleBase> aimed = own ? own->GetCameraAimedTarget() : Ref<VehicleBase>();
  const bool aims = aimed && !aimed->IsTeam() && !aimed->IsDie() && aimed->GetVehicleView() == View_InView &&
                    !aimed->HideInGrassViewFlag && GunBlocked(*own) < kGunStopped;
  // The last target is kept when aiming ends, so that the corners can fade out around it.
  if (aims) mTarget = aimed;
  // Covers a share of the remaining way: with 0.02 s it is a tenth, so 0 becomes 0.1 and then
  // 0.19. The cap of 1 prevents overshooting after a long frame.
  mAlpha += ((aims ? 1.f : 0.f) - mAlpha) * std::min(1.f, kFades * seconds);
  const bool shown = mTarget && mAlpha > kUnseen;
  UpdateActive(mBox, shown);
  if (!shown) return;
  mPanel->alpha = mAlpha;
  mFollower->point = DrawnPlaceOf(*mTarget);
  mFollower->above = mTarget->GetBodySize().y / 2;
  const float pulse = (trig::Sin(float(kPulse * GameManager::RealtimeSinceStartup())) + 1) / 2;
  const Vec2 corner = HalfSize() * engine::Lerp(0.5f, 1.f, pulse);
  // The order is that of kCorners: odd indexes are on the right, the first two at the top.
  for (std::size_t i = 0; i < mCorners.size(); ++i)
    if (mCorners[i]) mCorners[i]->SetLocalPosition({i % 2 ? corner.x : -corner.x, i < 2 ? corner.y : -corner.y, 0});
}

Vec2 AimedTargetUI::HalfSize() const {
  constexpr float kLeast = 34, kMost = 130, kFlat = 0.62f, kAround = 1.3f;  // units; height by width
  const Ref<engine::Camera> camera = engine::Camera::Main();
  if (!camera) return {kLeast, kLeast * kFlat};
  const auto place = [&](Vec3 point) {
    const Vec3 pixel = camera->WorldToScreen(point);
    return engine::FromScreen(*mRoot, {pixel.x, pixel.y});
  };
  const Vec3 body = mTarget->GetBodySize(), at = mTarget->GetPosition();
  const float half = std::max(body.x, body.z) / 2;
  // Measured upwards, so that turning the hull doesn't change the size. 40 units on the screen
  // become a half width of 52 and a half height of 32.24.
  const float units = std::abs(place(at + engine::kUp * half).y - place(at).y) * kAround;
  const float width = std::clamp(units, kLeast, kMost);
  return {width, width * kFlat};
}
