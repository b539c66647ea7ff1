#include "state/lobby/unlock/FunctionUnlockManager.h"

#include "base/Format.h"
#include "core/Services.h"
#include "core/setting/GamePrefs.h"
#include "core/state/GlobalDatas.h"
#include "state/economy/giftbags/TimedBagDatas.h"
#include "tables/rows_guide.h"
#include "tables/store.h"

#include <algorithm>

namespace {

using Rows = std::vector<const StdFunctionOpen*>;

std::string KeyOf(std::int32_t function) { return Format("{0}_function_{1}", GlobalDatas::Datas().Uid, function); }
std::string RedKeyOf(std::int32_t function) {
  return Format("{0}_RedPointState_{1}", GlobalDatas::Datas().Uid, function);
}

void SetRed(std::int32_t function, bool red) {
  GamePrefs::SetBoolValue(RedKeyOf(function), red);
  FunctionUnlocks::Ins().FunctionRedPointStateList[function] = red;
}

bool IsUnlockedByRank(std::int32_t function) {
  const auto& states = FunctionUnlocks::Ins().FunctionUnlockStateList;
  const auto state = states.find(function);
  return state != states.end()
             ? state->second
             : FunctionUnlockManager::FunctionSatisfyUnlockLevel(function, GlobalDatas::Datas().Militaryrank());
}

void AddOnce(Rows& rows, const StdFunctionOpen* row) {
  if (std::ranges::count(rows, row) == 0) rows.push_back(row);
}

}  // namespace

// ---- unlocked functions

void FunctionUnlockManager::Init(std::int32_t level) {
  for (const StdFunctionOpen& row : GetMetaDataMap<StdFunctionOpen>()) {
    if (row.level < 2) continue;
    const bool open = level >= row.level;
    // the setting may be missing on this device
    if (!open || !GamePrefs::GetBoolValue(KeyOf(row.ID))) SetRed(row.ID, open);
    GamePrefs::SetBoolValue(KeyOf(row.ID), open);
    FunctionUnlocks::Ins().FunctionUnlockStateList[row.ID] = open;
  }
}

void FunctionUnlockManager::Clear() {
  FunctionUnlocks& unlocks = FunctionUnlocks::Ins();
  unlocks.FunctionUnlockStateList.clear();
  unlocks.PreUnlockFunctionList.clear();
  unlocks.GuidePreUnlockFunctionList.clear();
}

bool FunctionUnlockManager::FunctionSatisfyUnlockLevel(std::int32_t function, std::uint32_t roleLevel) {
  const StdFunctionOpen* row = GetMetaData<StdFunctionOpen>(function);
  return !row || std::int64_t(roleLevel) >= row->level;
}
bool FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t function) {
  return IsUnlockedByRank(function) || TimedBagDatas::Ins().Unlocks(function);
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
  for (const auto& [unlocked, point] : kPoints)
    if (state && std::int32_t(unlocked) == function) Services::Ins().PointEvent(point, "|");
}

// ---- red dots of new functions

bool FunctionUnlockManager::QueryRedPointState(FunctionType type) {
  const auto function = std::int32_t(type);
  auto& states = FunctionUnlocks::Ins().FunctionRedPointStateList;
  const auto known = states.find(function);
  if (known != states.end()) return known->second;
  return states[function] = GamePrefs::GetBoolValue(RedKeyOf(function), true) && QueryFunctionUnlockState(function);
}
void FunctionUnlockManager::OpenFunction(FunctionType function) {
  if (QueryFunctionUnlockState(std::int32_t(function))) SetRed(std::int32_t(function), false);
}

void FunctionUnlockManager::MarkNew(std::int32_t function) { SetRed(function, true); }

// ---- after a promotion

void FunctionUnlockManager::StartCheckUnlock(std::int32_t level, bool guideIsComplete) {
  FunctionUnlocks& unlocks = FunctionUnlocks::Ins();
  Rows rows;
  for (const StdFunctionOpen& row : GetMetaDataMap<StdFunctionOpen>())
    if (row.level == level && !IsUnlockedByRank(row.ID)) rows.push_back(&row);
  std::ranges::sort(rows, {}, [](const StdFunctionOpen* row) { return std::tuple(row->sort_contrl, row->ID); });
  for (const StdFunctionOpen* row : rows)
    AddOnce(
        row->guide_contrl == 0 || guideIsComplete ? unlocks.PreUnlockFunctionList : unlocks.GuidePreUnlockFunctionList,
        row);
}

bool FunctionUnlockManager::CelebratesRanks() {
  return GlobalDatas::Datas().MilitaryUpStart != 0 || !FunctionUnlocks::Ins().PreUnlockFunctionList.empty();
}
