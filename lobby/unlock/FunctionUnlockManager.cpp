/*
 * Keeps which functions the player's rank has opened, both in FunctionUnlocks and in settings on
 * the device. At login Clear and then Init rebuild the states. After a promotion StartCheckUnlock
 * queues the new functions, and CheckUnlockComplete unlocks them at once or hands them to the
 * animation screen, which unlocks each as it lands and finally calls UnlockAnimationComplete.
 * Functions that must wait for the guide stay in a second queue until GuideUnlockComplete moves
 * them over.
 */
#include "lobby/unlock/FunctionUnlockManager.h"

#include "base/Format.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/log/ConsoleSubSystem.h"
#include "core/setting/GamePrefs.h"
#include "core/state/GlobalDatas.h"
#include "lobby/main/MainEntrances.h"
#include "lobby/unlock/FunctionUnlockUILogic.h"
#include "tables/rows_guide.h"
#include "tables/store.h"
#include "ui/ScreenTable.h"
#include "ui/UISubsystem.h"

#include <algorithm>

namespace {

using Rows = std::vector<const StdFunctionOpen*>;

// The key contains the account, so that players sharing a device don't share their unlocks:
// account 42 and function 7 give "42_function_7".
std::string KeyOf(std::int32_t function) { return Format("{0}_function_{1}", GlobalDatas::Datas().Uid, function); }
std::string RedKeyOf(std::int32_t function) {
  return Format("{0}_RedPointState_{1}", GlobalDatas::Datas().Uid, function);
}

// Writes the setting and the list together, because QueryRedPointState stops reading the setting
// once the list has an entry.
void SetRed(std::int32_t function, bool red) {
  GamePrefs::SetBoolValue(RedKeyOf(function), red);
  FunctionUnlocks::Ins().FunctionRedPointStateList[function] = red;
}

// Compares addresses, not contents. The queues hold pointers into the table, so its rows must stay
// in place while something is queued.
void AddOnce(Rows& rows, const StdFunctionOpen* row) {
  if (std::ranges::count(rows, row) == 0) rows.push_back(row);
}

struct UnlockShow : RunDatas<UnlockShow> {
  bool IsDisabled = false;  // new functions unlock at once, without an animation
};

// Whether a button of the main screen opens the function.
bool HasButton(std::int32_t function) {
  // An entrance counts if the function is its own or one of its locks, and only if its screen is
  // written.
  return std::ranges::any_of(MainEntrances::Ins().All(), [&](const auto& entrance) {
    return (std::int32_t(entrance->function) == function ||
            std::ranges::count(entrance->locks, FunctionType(function))) &&
           MainEntrances::IsWritten(entrance->open);
  });
}

// Opens the screen of a new function, if it has one. The caller does this for one function at most.
bool OpensByItself(const StdFunctionOpen& row) {
  if (row.unlock_popup.empty() || !ScreenTable::Ins().FindByName(row.unlock_popup)) return false;
  UISubsystem::PushUIPlugin(row.unlock_popup, {});
  return true;
}

}  // namespace

// Only "0" switches the animations off; any other argument switches them on again.
void FunctionUnlockManager::RegisterCommand() {
  GameManager::GetSubsystem<ConsoleSubSystem>()->RegisterCommand(
      "EFU", "临时开启功能解锁; 0: what a rank opens is there at once",
      [](const std::string& on) { UnlockShow::Ins().IsDisabled = on == "0"; });
}

// ---- unlocked functions

void FunctionUnlockManager::Init(std::int32_t level) {
  for (const StdFunctionOpen& row : GetMetaDataMap<StdFunctionOpen>()) {
    // Such rows get no entry in the state list. Queries about them fall back to the rank, and
    // SetFunctionUnlockState ignores them.
    if (row.level < 2) continue;
    // At rank 5 a row of level 5 is open. If its setting isn't true yet, it is new here and gets a
    // red dot; otherwise the dot stays as the player left it. A row of level 6 is closed and loses
    // its dot.
    const bool open = level >= row.level;
    // the setting may be missing on this device
    if (!open || !GamePrefs::GetBoolValue(KeyOf(row.ID))) SetRed(row.ID, open);
    // Written after the check above, which needs the setting's former value.
    GamePrefs::SetBoolValue(KeyOf(row.ID), open);
    FunctionUnlocks::Ins().FunctionUnlockStateList[row.ID] = open;
  }
}

// Also drops functions still queued for an animation. They aren't lost, since Init opens
// everything up to the player's rank.
void FunctionUnlockManager::Clear() {
  FunctionUnlocks& unlocks = FunctionUnlocks::Ins();
  unlocks.FunctionUnlockStateList.clear();
  unlocks.PreUnlockFunctionList.clear();
  unlocks.GuidePreUnlockFunctionList.clear();
}

bool FunctionUnlockManager::FunctionSatisfyUnlockLevel(std::int32_t function, std::uint32_t roleLevel) {
  const StdFunctionOpen* row = GetMetaData<StdFunctionOpen>(function);
  // A function without a row is open at every rank. The 64-bit comparison holds the whole unsigned
  // range of the rank next to the signed level.
  return !row || std::int64_t(roleLevel) >= row->level;
}
bool FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t function) {
  // A stored state wins over the rank. After a promotion the rank already suffices, yet the
  // function stays locked until its animation has ended.
  const auto& states = FunctionUnlocks::Ins().FunctionUnlockStateList;
  const auto state = states.find(function);
  return state != states.end() ? state->second
                               : FunctionSatisfyUnlockLevel(function, GlobalDatas::Datas().Militaryrank());
}

void FunctionUnlockManager::SetFunctionUnlockState(std::int32_t function, bool state) {
  auto& states = FunctionUnlocks::Ins().FunctionUnlockStateList;
  const auto known = states.find(function);
  if (known == states.end()) return;
  known->second = state;
  GamePrefs::SetBoolValue(KeyOf(function), state);
  static constexpr std::pair<FunctionType, std::string_view> kPoints[] = {{FunctionType::ArmyGroup, "解锁军团"},
                                                                          {FunctionType::Skill, "解锁科技"},
                                                                          {FunctionType::MemberSystem, "解锁成员"}};
  // Only these three functions are reported, and only when they unlock, not when they are locked
  // again.
  for (const auto& [unlocked, point] : kPoints)
    if (state && std::int32_t(unlocked) == function) Services::Ins().PointEvent(point, "|");
}

// ---- red dots of new functions

bool FunctionUnlockManager::QueryRedPointState(FunctionType type) {
  const auto function = std::int32_t(type);
  auto& states = FunctionUnlocks::Ins().FunctionRedPointStateList;
  const auto known = states.find(function);
  if (known != states.end()) return known->second;
  // The first question for a function decides and is then remembered. A missing setting counts as
  // a red dot, but a locked function never shows one; SetRed replaces the remembered answer when
  // it unlocks.
  return states[function] = GamePrefs::GetBoolValue(RedKeyOf(function), true) && QueryFunctionUnlockState(function);
}
void FunctionUnlockManager::OpenFunction(FunctionType function) {
  if (QueryFunctionUnlockState(std::int32_t(function))) SetRed(std::int32_t(function), false);
}

// ---- the next functions to unlock

Rows FunctionUnlockManager::GetFunctionPrompt(std::int32_t level) {
  // A function is announced from start_push_level up to the rank before its own: with 3 and 6, at
  // ranks 3, 4 and 5. Rows where the two are equal, or where the first isn't positive, are never
  // announced.
  Rows next;
  for (const StdFunctionOpen& row : GetMetaDataMap<StdFunctionOpen>())
    if (row.start_push_level > 0 && row.start_push_level != row.level && row.level > level &&
        row.start_push_level <= level && HasButton(row.ID))
      next.push_back(&row);
  const auto order = [](const StdFunctionOpen* row) { return std::tuple(row->level, row->start_push_level); };
  std::ranges::sort(next, {},
                    [&](const StdFunctionOpen* row) { return std::tuple(order(row), row->sort_contrl, row->ID); });
  // Keeps only the rows that share level and start_push_level with the first. From (6, 3), (6, 3)
  // and (8, 4) the two of rank 6 remain. The captured pointer leads to the table's row, not into
  // the vector, so erasing doesn't disturb it; with an empty list the comparison never runs.
  std::erase_if(next, [&, first = next.empty() ? nullptr : next.front()](const StdFunctionOpen* row) {
    return order(row) != order(first);
  });
  return next;
}

// ---- after a promotion

void FunctionUnlockManager::StartCheckUnlock(std::int32_t level, bool guideIsComplete) {
  FunctionUnlocks& unlocks = FunctionUnlocks::Ins();
  Rows rows;
  // Takes only rows of exactly this rank that are still locked. This relies on the states that
  // Init stored at the earlier rank: without an entry, the new rank itself would count as unlocked
  // and the row would be skipped.
  for (const StdFunctionOpen& row : GetMetaDataMap<StdFunctionOpen>())
    if (row.level == level && !QueryFunctionUnlockState(row.ID)) rows.push_back(&row);
  std::ranges::sort(rows, {}, [](const StdFunctionOpen* row) { return std::tuple(row->sort_contrl, row->ID); });
  // Rows with a nonzero guide_contrl wait in the second queue while the guide is incomplete.
  for (const StdFunctionOpen* row : rows)
    AddOnce(
        row->guide_contrl == 0 || guideIsComplete ? unlocks.PreUnlockFunctionList : unlocks.GuidePreUnlockFunctionList,
        row);
}

void FunctionUnlockManager::CheckUnlockComplete(bool isSkipAnimation) {
  Rows shown;
  // The queue itself stays filled, because UnlockAnimationComplete still needs all its rows,
  // including those unlocked here without an animation, for their red dots and screens.
  for (const StdFunctionOpen* row : FunctionUnlocks::Ins().PreUnlockFunctionList) {
    if (row->play > 0 && !isSkipAnimation && !UnlockShow::Ins().IsDisabled && HasButton(row->ID))
      shown.push_back(row);
    else
      SetFunctionUnlockState(row->ID, true);
  }
  if (shown.empty()) return UnlockAnimationComplete();
  // The callback keeps its own copy of the rows, as it may run after this function has returned.
  // If the screen couldn't be opened, it unlocks them directly, so that no function stays locked
  // for lack of an animation.
  UISubsystem::PushUIPlugin<FunctionUnlockUILogic>([shown](const Ref<FunctionUnlockUILogic>& ui) {
    if (ui) return ui->PlayUnlockAnimation(shown);
    for (const StdFunctionOpen* row : shown) SetFunctionUnlockState(row->ID, true);
    UnlockAnimationComplete();
  });
}

void FunctionUnlockManager::GuideUnlockComplete(bool isSkipAnimation) {
  FunctionUnlocks& unlocks = FunctionUnlocks::Ins();
  if (unlocks.GuidePreUnlockFunctionList.empty()) return;
  // The exchange empties the waiting queue first, so a second call ends at the check above.
  for (const StdFunctionOpen* row : std::exchange(unlocks.GuidePreUnlockFunctionList, {}))
    AddOnce(unlocks.PreUnlockFunctionList, row);
  CheckUnlockComplete(isSkipAnimation);
}

void FunctionUnlockManager::UnlockAnimationComplete() {
  FunctionUnlocks& unlocks = FunctionUnlocks::Ins();
  bool opened = false;
  // Takes the rows out before opening any screen, so that whatever the screen sets off can fill
  // the queue anew without disturbing this loop.
  for (const StdFunctionOpen* row : std::exchange(unlocks.PreUnlockFunctionList, {})) {
    SetRed(row->ID, true);
    // Once one screen has opened, the || skips the call for the remaining rows. The first row in
    // the queue with a usable screen therefore wins.
    opened = opened || OpensByItself(*row);
  }
  // Called even if the queue was empty, so whoever waits for the end of the check always gets an
  // answer.
  unlocks.UnlockCompleteHandler();
}
