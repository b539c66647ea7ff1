/*
 * Decides what an action's state is by comparing press numbers from keys and fingers. Touch files
 * a finger's press under an action and Spend strikes a press out; the queries combine these two
 * shared maps with the live input, so a release needs no call here.
 */
#include "battle/hud/Hands.h"

#include "battle/hud/BattleActions.h"
#include "battle/vehicle/aiming/DrivingGuide.h"
#include "engine/input.h"
#include "io/input/BattleCover.h"
#include "io/input/InputSubsystem.h"

#include <algorithm>

namespace {

using enum BattleAction;

// Whether the tutorial keeps the player from it.
bool IsForbidden(BattleAction action) {
  // Sliding sideways shares the flags of turning, so a ban on A or D blocks both.
  constexpr std::pair<BattleAction, bool DrivingGuide::*> kForbidden[] = {
      {Forward, &DrivingGuide::IsForbidKeyCodeDownW}, {Back, &DrivingGuide::IsForbidKeyCodeDownS},
      {Left, &DrivingGuide::IsForbidKeyCodeA},        {Right, &DrivingGuide::IsForbidKeyCodeD},
      {SlideLeft, &DrivingGuide::IsForbidKeyCodeA},   {SlideRight, &DrivingGuide::IsForbidKeyCodeD},
  };
  return std::ranges::any_of(
      kForbidden, [action](const auto& row) { return row.first == action && DrivingGuide::Forbids(row.second); });
}

}  // namespace

std::uint32_t Hands::PressOf(BattleAction action) {
  const engine::Touch* finger = FingerOn(action);
  return std::max(KeyOn(action), finger ? finger->press : 0);
}

std::uint32_t Hands::KeyOn(BattleAction action) {
  // Where the player has a cursor, such as over a dialog or the large map, they click.
  if (IsForbidden(action) || (action == Fire && InputSubsystem::IsVisibleCursor())) return 0;
  std::uint32_t newest = 0;
  for (const int key : BattleActions::Of(action).keys) {
    const std::uint32_t press = InputSubsystem::PressOf(key);
    // A mark counts only for the press it was made for. If press 7 of a key is spent, the key
    // gives 0 while held; pressed again as 9, it gives 9.
    const auto spent = Ins().spent_.find(key);
    if (spent == Ins().spent_.end() || spent->second != press) newest = std::max(newest, press);
  }
  return newest;
}

const engine::Touch* Hands::FingerOn(BattleAction action) {
  if (IsForbidden(action) || BattleCover::HidesControls()) return nullptr;
  const engine::Touch* newest = nullptr;
  for (const engine::Touch& touch : engine::Module<engine::Input>().Touches()) {
    const auto on = Ins().touched_.find(touch.press);
    // Relies on the order of the phases: from Ended on, a finger holds nothing.
    const bool holds = on != Ins().touched_.end() && on->second == action && touch.phase < engine::TouchPhase::Ended;
    if (holds && (!newest || touch.press > newest->press)) newest = &touch;
  }
  return newest;
}

int Hands::Side(BattleAction first, BattleAction second) {
  // With left held as 12 and right as 15 the result is 1; once right is released it is -1 again.
  const std::uint32_t one = PressOf(first), other = PressOf(second);
  return one > other ? -1 : one < other ? 1 : 0;
}

void Hands::Touch(BattleAction action, int finger) {
  const auto touches = engine::Module<engine::Input>().Touches();
  // Drops presses whose touch is gone, so the map stays as small as the number of fingers.
  std::erase_if(Ins().touched_, [&](const auto& old) {
    return std::ranges::find(touches, old.first, &engine::Touch::press) == touches.end();
  });
  const auto touch = std::ranges::find(touches, finger, &engine::Touch::finger);
  // The press is the key, so a finger that slides to another button replaces its old action.
  if (touch != touches.end()) Ins().touched_[touch->press] = action;
}

bool Hands::Drives(const engine::Touch& finger) {
  const auto on = Ins().touched_.find(finger.press);
  // Takes the driving controls as one unbroken range of the enum, from Drive to SlideRight.
  return on != Ins().touched_.end() && on->second >= Drive && on->second <= SlideRight;
}

void Hands::Spend(BattleAction action) {
  // Read before the erase, which would change the answer. Only this press is spent: an older one
  // still holds the action.
  const std::uint32_t press = PressOf(action);
  Ins().touched_.erase(press);
  for (const int key : BattleActions::Of(action).keys)
    if (InputSubsystem::PressOf(key) == press) Ins().spent_[key] = press;
}
