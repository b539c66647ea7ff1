/*
 * Runs a timed show around the vehicle in the hall: Start sets up texts, effect, sound and camera,
 * and End undoes them and calls the stored function. That function also marks whether a show is
 * running, so a tap and the timer can both call End and the second call does nothing.
 */
#include "garage/vehicles/screens/VehicleCelebration.h"

#include "core/event/TimerSubsystem.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "lobby/showroom/Lifts.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Languages.h"
#include "scene/camera/DepotCameraFollow.h"
#include "ui/UISoundPlayer.h"
#include "ui/motion/Effects.h"
#include "ui/motion/TweenPlayback.h"

#include <utility>

void VehicleCelebration::LoadUI() {
  need("RankSucess", mPraise);
  need("RankBesides", mBesides);
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { End(); }});
}

// `then` must hold a function: an empty one counts as no celebration, and End would return before
// it hides anything.
void VehicleCelebration::Start(const Occasion& occasion, std::function<void()> then) {
  constexpr double kLasts = 4.5;  // s
  mThen = std::move(then);
  // The timers of a celebration that this one replaces must not end it early.
  mTimers.Restart();
  RootObj->SetActive(true);
  UpdateLabel(mPraise, occasion.praise);
  if (mPraise) UICommonUtil::PlayAnimation(&mPraise->Node());
  UpdateLabel(mBesides, occasion.besides);
  mEffect = std::make_unique<UIParticleAnimator>(
      GamePathHelper::GetUIParticlesPath(UICommonUtil::GetUIParticleByLanguage(occasion.effect)), RootObj);
  SoundReplace::PlayUISound("载具进阶旋转");
  if (const auto hall = DepotVehicleDatas::Ins().GetCurDepotVehicle()) hall->HideAmmunition(true);
  UICommonUtil::ControlDepotDizuo(true, &UICommonUtil::PLayVehicleRankParticle);
  TurnCamera();
  TimerSubsystem::After(kLasts, {mTimers, [this] { End(); }});
}

void VehicleCelebration::TurnCamera() {
  constexpr float kRound = 4;          // s
  constexpr double kLooksAgain = 0.1;  // s: there is no camera while a new vehicle is loading
  const auto camera = DepotCameraFollow::Of(DepotVehicleDatas::Ins().GetCurDepotVehicle().get());
  // Looks again every 0.1 s until there is a camera. End restarts mTimers, which also stops this
  // search.
  if (!camera) return TimerSubsystem::After(kLooksAgain, {mTimers, [this] { TurnCamera(); }});
  camera->SetCameraAutoRotate(360, kRound, {}, false);
  camera->OpenTurnFlag = false;  // it would stop the camera
}

void VehicleCelebration::End() {
  const auto then = std::exchange(mThen, nullptr);
  if (!then) return;
  mTimers.Restart();
  RootObj->SetActive(false);
  mEffect = nullptr;
  UICommonUtil::ControlDepotDizuo(false);
  if (const auto hall = DepotVehicleDatas::Ins().GetCurDepotVehicle()) {
    hall->HideAmmunition(false);
    if (const auto camera = DepotCameraFollow::Of(hall.get())) {
      camera->ResetAutoRotateState();
      camera->ResetCamaraParam();  // the turn may have stopped halfway
    }
  }
  // Comes last, when all is put back, so that the function may start the next celebration.
  then();
}
