/*
 * Takes the functions waiting in FunctionUnlocks::PreUnlockFunctionList to their unlocked state,
 * with or without an animation. CheckUnlockComplete unlocks the rows that need no animation on the
 * spot and hands the rest to FunctionUnlockUILogic; UnlockAnimationComplete empties the list,
 * marks each function as new and calls UnlockCompleteHandler. GuideUnlockComplete feeds the rows
 * held back for the guide into the same path. GetFunctionPrompt stands apart and only reads the
 * table to tell what comes next.
 */
#include "lobby/unlock/NewFunctions.h"

#include "core/app/GameManager.h"
#include "core/log/ConsoleSubSystem.h"
#include "lobby/main/MainEntrances.h"
#include "lobby/unlock/FunctionUnlockUILogic.h"
#include "state/activities/ActivityDatas.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "state/lobby/GuideDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_guide.h"
#include "tables/store.h"
#include "ui/ScreenTable.h"
#include "ui/UISubsystem.h"

#include <algorithm>

namespace {

using Rows = std::vector<const StdFunctionOpen*>;

struct UnlockShow : RunDatas<UnlockShow> {
  bool IsDisabled = false;  // new functions unlock at once, without an animation
};

// Whether a button of the main screen opens the function.
bool HasButton(std::int32_t function) {
  return std::ranges::any_of(MainEntrances::Ins().All(), [&](const auto& entrance) {
    return (std::int32_t(entrance->function) == function ||
            std::ranges::count(entrance->locks, FunctionType(function))) &&
           MainEntrances::IsWritten(entrance->open);
  });
}

// Opens the screen of a new function, if it has one. The caller does this for one function at most.
bool OpensByItself(const StdFunctionOpen& row) {
  if (row.unlock_popup.empty() || !ScreenTable::Ins().FindByName(row.unlock_popup)) return false;
  // The first purchase is only offered to players who can still make it.
  if (row.unlock_popup == "SimpleFirstRechargeUILogic" && !ChargeDatas::Ins().GetCardChargeItem("shouchong"))
    return true;
  UISubsystem::PushUIPlugin(row.unlock_popup, {});
  return true;
}

// The new activity centre has a dot of its own: the events that run already don't need one each.
void SeeAllEvents() {
  const ActivityDatas& events = ActivityDatas::Ins();
  for (const auto& list : {events.GetDaylyActivityList(), events.GetTimeLimitActivityList()})
    for (const auto* event : list) ActivityDatas::SetSeen(*event);
}

}  // namespace

void FunctionUnlockManager::RegisterCommand() {
  // Only the argument 0 turns the animation off; any other one turns it on again.
  GameManager::GetSubsystem<ConsoleSubSystem>()->RegisterCommand(
      "EFU", "临时开启功能解锁; 0: what a rank opens is there at once",
      [](const std::string& on) { UnlockShow::Ins().IsDisabled = on == "0"; });
}

// ---- the next functions to unlock

Rows FunctionUnlockManager::GetFunctionPrompt(std::int32_t level) {
  Rows next;
  // At level 5, a row with level 8 and start_push_level 4 is announced, but one with
  // start_push_level 6 is not yet.
  for (const StdFunctionOpen& row : GetMetaDataMap<StdFunctionOpen>())
    if (row.start_push_level > 0 && row.start_push_level != row.level && row.level > level &&
        row.start_push_level <= level && (row.guide_contrl == 0 || GuideDatas::IsFinished()))
      next.push_back(&row);
  const auto order = [](const StdFunctionOpen* row) { return std::tuple(row->level, row->start_push_level); };
  std::ranges::sort(next, {},
                    [&](const StdFunctionOpen* row) { return std::tuple(order(row), row->sort_contrl, row->ID); });
  // Keeps the rows that equal the first in both level and start_push_level: of (8,3), (8,3), (8,4)
  // and (10,2), the first two stay. The capture copies the pointer, so erasing can't change it,
  // and with an empty list the null is never dereferenced.
  std::erase_if(next, [&, first = next.empty() ? nullptr : next.front()](const StdFunctionOpen* row) {
    return order(row) != order(first);
  });
  return next;
}

// ---- after a promotion

void FunctionUnlockManager::CheckUnlockComplete(bool isSkipAnimation) {
  Rows shown;
  for (const StdFunctionOpen* row : FunctionUnlocks::Ins().PreUnlockFunctionList) {
    if (row->play > 0 && !isSkipAnimation && !UnlockShow::Ins().IsDisabled && HasButton(row->ID))
      shown.push_back(row);
    else
      SetFunctionUnlockState(row->ID, true);
  }
  if (shown.empty()) return UnlockAnimationComplete();
  // If ui is null, no screen will play the animation, so the callback unlocks the rows itself. It
  // holds its own copy of shown, because it may run after this function has returned.
  UISubsystem::PushUIPlugin<FunctionUnlockUILogic>([shown](const Ref<FunctionUnlockUILogic>& ui) {
    if (ui) return ui->PlayUnlockAnimation(shown);
    for (const StdFunctionOpen* row : shown) SetFunctionUnlockState(row->ID, true);
    UnlockAnimationComplete();
  });
}

void FunctionUnlockManager::GuideUnlockComplete(bool isSkipAnimation) {
  FunctionUnlocks& unlocks = FunctionUnlocks::Ins();
  if (unlocks.GuidePreUnlockFunctionList.empty()) return;
  // The guide's list is emptied first, so a second call returns early. A row that already waits
  // isn't queued twice.
  for (const StdFunctionOpen* row : std::exchange(unlocks.GuidePreUnlockFunctionList, {}))
    if (!std::ranges::count(unlocks.PreUnlockFunctionList, row)) unlocks.PreUnlockFunctionList.push_back(row);
  CheckUnlockComplete(isSkipAnimation);
}

void FunctionUnlockManager::UnlockAnimationComplete() {
  FunctionUnlocks& unlocks = FunctionUnlocks::Ins();
  bool opened = false;
  // The list is taken out before the loop, so a row queued by one of the calls below stays for the
  // next round.
  for (const StdFunctionOpen* row : std::exchange(unlocks.PreUnlockFunctionList, {})) {
    MarkNew(row->ID);
    if (row->ID == std::int32_t(FunctionType::Activity)) SeeAllEvents();
    // Once OpensByItself has returned true, it isn't called for the remaining rows, but they are
    // still marked as new.
    opened = opened || OpensByItself(*row);
  }
  unlocks.UnlockCompleteHandler();
}
