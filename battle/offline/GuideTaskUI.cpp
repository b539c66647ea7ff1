/*
 * Shows what the tutorial asks for now: a task with its keys or gesture, a marked place, a foe on
 * the map and a missile warning. ShowTask stores the task in mShown and ShowHow draws the controls
 * from it, again whenever PlayedByFingers reports a change; Mark then puts the effect on one
 * button or key. The place is kept on the screen by a ScreenFollower, and Update writes its
 * distance.
 */
#include "battle/offline/GuideTaskUI.h"

#include "base/Format.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/PlayedByFingers.h"
#include "battle/hud/parts/MapMarker.h"
#include "battle/hud/parts/ScreenFollower.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/util/Geometry.h"
#include "resources/GamePathHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"

namespace {

std::unique_ptr<UIParticleAnimator> Effect(std::string_view name, const Ref<engine::Node>& at) {
  return at ? UIHelper::PointAt(at, GamePathHelper::GetUIParticlesPath(name)) : nullptr;
}

}  // namespace

void GuideTaskUI::Bind() {
  need("Task", mTask);
  need("Place", mPlace);
  need("Missile", mMissile);
  need("Key1", mKeys[0]);
  need("Key2", mKeys[1]);
  need("Word", mKeys[2]);
  need("Swipe", mSwipe);
  PlayedByFingers::Ins().changed += {this, &GuideTaskUI::ShowHow};
  // Without that node mFollower stays empty, which ShowPlace and Update check.
  if (!mPlace) return;
  mFollower = mPlace->Add<ScreenFollower>();
  mFollower->above = 4;
  mFollower->rim = {60, 60};
}

void GuideTaskUI::ShowTask(const Task& task) {
  if (mShown == task) return;
  mShown = task;
  UpdateActive(mTask, task.text != nullptr);
  if (task.text) UpdateLabel(GetUIComponet<engine::Label>(mTask, "Text"), L(task.text));
  ShowHow();
  if (task.text) UICommonUtil::PlayAnimation(mTask);
}

// Shows the task's keys, or its gesture for touch controls.
void GuideTaskUI::ShowHow() {
  mMark.reset();
  for (const auto& key : mKeys) UpdateActive(key, false);
  const bool fingers = PlayedByFingers::Now();
  UpdateActive(mSwipe, mShown.text && fingers && mShown.button == BattleAction::Aim && !mShown.actions.empty());
  if (mShown.actions.empty()) return;
  if (!mShown.text) return Mark({});  // the officer talks about this button
  Ref<engine::Node> first;
  // At most two keys are shown. With the caps W and Space, W goes on mKeys[0], Space on the wide
  // mKeys[2], and the mark on mKeys[0]. Touch players get no key here, so Mark receives none.
  for (std::size_t i = 0; !fingers && i < std::min(mShown.actions.size(), mKeys.size() - 1); ++i) {
    const std::string cap = BattleActions::Cap(mShown.actions[i]);
    const Ref<engine::Node>& key = cap.size() == 1 ? mKeys[i] : mKeys.back();
    UpdateActive(key, true);
    UpdateLabel(GetUIComponet<engine::Label>(key, "Cap"), cap);
    if (!first) first = key;
  }
  Mark(first);
}

// Marks the task's button, or its key if the button isn't on the screen.
void GuideTaskUI::Mark(const Ref<engine::Node>& key) {
  Ref<engine::Node> at =
      engine::FindBelow(*GameArenaManager::CanvasRootGameObject(), BattleActions::Of(mShown.button).button);
  if (at && at == mSwipe) at = nullptr;  // it has its own animation
  // Without an active button and without a key, Effect returns null and nothing is marked.
  mMark = Effect("razi_ui_dianji_kaihuo", at && at->Active() ? at : key);
}

void GuideTaskUI::ShowPlace(std::optional<engine::Vec3> place) {
  UpdateActive(mPlace, place.has_value());
  if (place && mFollower) mFollower->point = *place;
}

void GuideTaskUI::ShowOnMap(const Ref<VehicleBase>& vehicle) {
  // The effect goes before the node that it was attached to.
  mMapMark.reset();
  if (mOnMap) engine::DestroyNow(mOnMap);
  const Ref<engine::Node> flags = engine::FindBelow(*GameArenaManager::CanvasRootGameObject(), "MapOutline/Mask/Flags");
  if (!vehicle || !flags) return;
  mOnMap = engine::Node::New("GuideFoe", flags);
  // Taken once: Update doesn't refresh it, so the mark stays here until the next call.
  mOnMap->Add<MapMarker>()->point = vehicle->GetPosition();
  mMapMark = Effect("razi_ui_yindao_xiaoditu", mOnMap);
}

void GuideTaskUI::ShowMissile(bool comes) {
  if (UpdateActive(mMissile, comes); comes) UICommonUtil::PlayAnimation(mMissile);
}

void GuideTaskUI::Update(float) {
  const Ref<VehicleBase> own = VehicleLocalPlayer::GetVehicle();
  if (!own || !mPlace || !mPlace->ActiveSelf() || !mFollower) return;
  const float distance = GameUtil::DistanceWithoutY(own->GetPosition(), mFollower->point);
  // Cut to whole units before the factor: 12.7 shows as 120, not 127.
  UpdateLabel(GetUIComponet<engine::Label>(mPlace, "Distance"), Format(L("ID_UI_Distance"), int(distance) * 10));
}
