#include "lobby/main/MainEntrances.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "core/Services.h"
#include "core/setting/GamePrefs.h"
#include "core/setting/TodayKey.h"
#include "state/lobby/GuideDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/lobby/unlock/Refusals.h"
#include "tables/rows_guide.h"
#include "tables/store.h"
#include "ui/ScreenTable.h"
#include "ui/UISoundPlayer.h"

#include <algorithm>
#include <utility>

class DepotMainUILogic;

MainEntrances::MainEntrances() {
  for (EntranceRecords* add : AllEntrances()) add(*this);
}

void MainEntrances::Clear() {
  all_.clear();
  returns_.clear();
  greetings_.clear();
  panels_.clear();
  turns_.clear();
  opened_ = nullptr;
}

void MainEntrances::Add(MainEntrance entrance) {
  auto added = std::make_unique<const MainEntrance>(std::move(entrance));
  const auto before = [](const auto& a, const auto& b) { return a->order < b->order; };
  all_.insert(std::ranges::upper_bound(all_, added, before), std::move(added));
}
void MainEntrances::Return(MainReturn way) {
  returns_.insert(std::ranges::upper_bound(returns_, way.order, {}, &MainReturn::order), std::move(way));
}

void MainEntrances::Greet(MainGreeting greeting) {
  greetings_.insert(std::ranges::upper_bound(greetings_, greeting.order, {}, &MainGreeting::order),
                    std::move(greeting));
}

const MainEntrance* MainEntrances::Find(std::string_view name) const {
  const auto found = std::ranges::find(all_, name, [](const auto& one) { return one->name; });
  return found == all_.end() ? nullptr : found->get();
}

// The setting that holds how much was waiting there when the player last left, today.
static std::string SeenButtonKey(const MainEntrance& entrance) { return TodayKey(Format("_Seen_{0}", entrance.name)); }

void MainEntrances::Open(std::string_view name) {
  if (const MainEntrance* entrance = Ins().Find(name)) Open(*entrance);
}
void MainEntrances::Open(const MainEntrance& entrance) {
  if (!IsWritten(entrance.open)) return;
  if (IsLocked(entrance)) return void(UICommon::FunctionUnlockPrompt(std::int32_t(entrance.function)));
  FunctionUnlockManager::OpenFunction(entrance.function);
  if (entrance.reminds && entrance.red) {
    GamePrefs::SetIntValue(SeenButtonKey(entrance), entrance.red());
    Ins().opened_ = &entrance;
  }
  SoundReplace::PlayUISound(entrance.sound);
  if (!entrance.event.empty()) Services::Ins().MarketEvent(entrance.event);
  if (entrance.open.run) entrance.open.run();
}

void MainEntrances::Return() {
  // A window over the main screen may be what the player has opened. Nothing is on top yet when a scene begins.
  if (UISubsystem::GetTopUI() && !UISubsystem::IsTop<DepotMainUILogic>()) return;
  const MainEntrance* left = std::exchange(Ins().opened_, nullptr);
  if (!left) return;
  const std::string key = SeenButtonKey(*left);
  if (const int waits = left->red(); waits < GamePrefs::GetIntValue(key)) GamePrefs::SetIntValue(key, waits);
}

bool MainEntrances::IsWritten(const Opening& opening) {
  return !opening.screen || ScreenTable::Ins().Find(*opening.screen);
}

namespace {

bool IsOpen(FunctionType function) { return FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(function)); }

// How the button looks until a rank unlocks its function. Default: as it does afterwards.
FunctionEntranceLockType LockOf(FunctionType function) {
  const StdFunctionOpen* row = IsOpen(function) ? nullptr : GetMetaData<StdFunctionOpen>(std::int32_t(function));
  return row ? FunctionEntranceLockType(row->unlock_type) : FunctionEntranceLockType::Default;
}

}  // namespace

void MainEntrances::SetArriving(FunctionType function, bool arriving) {
  std::erase(arriving_, function);
  if (arriving) arriving_.push_back(function);
}

// Events and offers are only for those who can use them. The panel with the ways into battle has the locked ones, too,
// with the rank that unlocks them.
static bool IsHiddenByRank(const MainEntrance& entrance) {
  switch (entrance.place) {
    case MainPlace::Modes: return false;
    case MainPlace::Events:
    case MainPlace::Offers: return !IsOpen(entrance.function);
    default: return LockOf(entrance.function) == FunctionEntranceLockType::Hide;
  }
}
bool MainEntrances::IsShown(const MainEntrance& entrance) {
  const bool hidden =
      IsHiddenByRank(entrance) && std::ranges::find(Ins().arriving_, entrance.function) == Ins().arriving_.end();
  return IsWritten(entrance.open) && !hidden && (!entrance.shown || entrance.shown());
}
bool MainEntrances::IsLocked(const MainEntrance& entrance) {
  if (entrance.place == MainPlace::Modes) return !IsOpen(entrance.function);
  return LockOf(entrance.function) == FunctionEntranceLockType::Disabled;
}
bool MainEntrances::IsRed(const MainEntrance& entrance) {
  if (!IsOpen(entrance.function)) return false;
  const int waits = entrance.red ? entrance.red() : 0;
  if (!entrance.reminds && waits > 0) return true;
  const bool isNew = entrance.marksNew && FunctionUnlockManager::QueryRedPointState(entrance.function);
  return Ins().TakesTurn(entrance, isNew || (waits > 0 && waits > GamePrefs::GetIntValue(SeenButtonKey(entrance))));
}

// Limits the red dots: after several promotions at once, nearly every button would have one.
bool MainEntrances::TakesTurn(const MainEntrance& entrance, bool due) {
  constexpr std::size_t kMost = 3;
  constexpr double kForgotten = 2;  // s without an update: its button is gone
  const double now = Clock::Now();
  std::erase_if(turns_,
                [&](const auto& turn) { return turn.first == &entrance ? !due : now - turn.second > kForgotten; });
  if (!due || (turns_.size() >= kMost && !turns_.contains(&entrance))) return false;
  turns_[&entrance] = now;
  return true;
}
bool MainEntrances::Beckons(const MainEntrance& entrance) {
  return entrance.beckons && GuideDatas::IsFinished() && IsOpen(entrance.function) && IsShown(entrance) &&
         entrance.beckons();
}
