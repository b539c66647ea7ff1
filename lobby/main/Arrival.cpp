#include "lobby/main/Arrival.h"

#include "base/Clock.h"
#include "battle/arena/BattleReportDataManager.h"
#include "battle/results/ShowResults.h"
#include "core/app/GameManager.h"
#include "lobby/guide/FunctionGuideSubsystem.h"
#include "lobby/main/MainEntrances.h"
#include "lobby/ranks/MilitaryUpUILogic.h"
#include "lobby/unlock/NewFunctions.h"
#include "state/garage/items/ObtainItemData.h"
#include "state/lobby/GuideDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "ui/UISubsystem.h"
#include "ui/controls/UIEventListener.h"
#include "widgets/UIHelper.h"

class DepotMainUILogic;

namespace {

// `buttons`: the main screen's buttons are visible, so what the ranks unlock flies to them.
void CelebrateRank(bool buttons) {
  UISubsystem::PushUIPlugin<MilitaryUpUILogic>([buttons](const Ref<MilitaryUpUILogic>& ui) {
    if (!ui) return;
    ui->SetCloseAction([buttons](std::uint32_t rank, bool complete) {
      FunctionUnlockManager::StartCheckUnlock(std::int32_t(rank), GuideDatas::IsFinished());
      if (complete) FunctionUnlockManager::CheckUnlockComplete(!buttons);
    });
  });
}

bool IsBusy() {
  return UISubsystem::IsAnimationUI() || UIHelper::IsLoading() || BattleReportDataManager::Ins().IsHaveReportData();
}

// Also false if another screen has already shown the new ranks.
bool HasRisen() {
  GlobalDatas& player = GlobalDatas::Datas();
  return std::exchange(player.IsMilitaryUp, false) && player.MilitaryUpStart != 0;
}

}  // namespace

void Arrival::ShowResult() {
  if (!UISubsystem::IsAnimationUI() && !UIHelper::IsLoading() && std::exchange(mResultWaits, false)) ShowUnreadResult();
}

void Arrival::Step(bool greets) {
  constexpr double kNextRank = 1.5;  // s; longer than the pause between the celebrations of several ranks
  const double now = Clock::Now();
  if (UISubsystem::IsTop<DepotMainUILogic>()) ShowResult();
  if (!UISubsystem::IsTop<DepotMainUILogic>() || IsBusy()) {
    mOpen = now;
    return;
  }
  if (HasRisen()) return CelebrateRank(true);
  // Nothing else opens before the next rank, or over the new buttons that fly to their places.
  if (FunctionUnlockManager::CelebratesRanks() && now < mOpen + kNextRank) return;
  if (ObtainedEarlier::Ins().ShowNext()) return;
  if (!Lead() && greets) Greet();
}

bool Arrival::InSight() const {
  constexpr double kOpens = 0.5;  // s in which a result, a new rank or rewards open
  return UISubsystem::IsTop<DepotMainUILogic>() && !IsBusy() && !mResultWaits && Clock::Now() >= mOpen + kOpens;
}

void Arrival::CelebrateOver(const Ref<UIBase>& room) {
  if (UISubsystem::GetTopUI() != room) return;
  ShowResult();
  if (!IsBusy() && HasRisen()) CelebrateRank(false);
}

bool Arrival::Lead() {
  constexpr double kPause = 1;  // s
  if (GuideDatas::IsFinished()) return false;
  mNext = MainEntrances::Ins().Greetings().size();
  const double now = Clock::Now();
  if (FunctionGuideSubsystem::IsLeading() || !UIEventListener::CanTriggerEvent()) mLed = now;
  if (now < mLed + kPause || !GameManager::GetSubsystem<FunctionGuideSubsystem>()) return true;
  mLed = now;
  const int step = FunctionGuideSubsystem::StepToResume();
  if (!FunctionGuideSubsystem::TriggerAutoGoToGuideUI(step))
    UISubsystem::GetTopUI()->SetFunctionGuide(step, false, true);
  return true;
}

void Arrival::Greet() {
  constexpr double kScreenComes = 1;  // seconds that a screen may need to open
  if (mGreeted >= 0 && Clock::Now() < mGreeted + kScreenComes) return;
  for (const auto greetings = MainEntrances::Ins().Greetings(); mNext < greetings.size();) {
    const MainGreeting& greeting = greetings[mNext++];
    if ((greeting.offer && mOffered) || !MainEntrances::IsWritten(greeting.open) || (greeting.due && !greeting.due()))
      continue;
    mOffered |= greeting.offer;
    mGreeted = Clock::Now();
    return greeting.open.run();
  }
  constexpr double kApart = 20;  // s between screens that open by themselves
  constexpr double kCalm = 2;    // s after a promotion or anything else that covered the main screen
  if (FunctionUnlockManager::CelebratesRanks() || Clock::Now() < mOpen + kCalm ||
      (mGreeted >= 0 && Clock::Now() < mGreeted + kApart))
    return;
  for (const MainGreeting& greeting : MainEntrances::Ins().Greetings())
    if (greeting.later && MainEntrances::IsWritten(greeting.open) && greeting.due()) {
      mGreeted = Clock::Now();
      return greeting.open.run();
    }
}
