/*
 * Opens the greetings in their order, one per call at most, with mNext as the place reached so
 * far.
 */
#include "lobby/main/Greetings.h"

#include "base/Clock.h"
#include "lobby/guide/FunctionGuideSubsystem.h"
#include "lobby/main/MainEntrances.h"
#include "ui/UIHelper.h"

class DepotMainUILogic;

namespace {

constexpr double kScreenComes = 1;  // seconds that a screen may take until it is on top

}  // namespace

void Greetings::Step() {
  const auto greetings = MainEntrances::Ins().Greetings();
  if (mNext >= greetings.size() || UIHelper::IsLoading() || !UISubsystem::IsTop<DepotMainUILogic>() ||
      UISubsystem::IsAnimationUI())
    return;
  if (!FunctionGuideSubsystem::IsFunctionGuideFinish()) {
    mNext = greetings.size();
    return;
  }
  // The last screen may not be on top yet, so the main screen would still look free and a second
  // greeting would open over it.
  if (mOpened >= 0 && Clock::Now() < mOpened + kScreenComes) return;
  while (mNext < greetings.size()) {
    // Moves on before the checks: one that isn't due now is not asked again here.
    const MainGreeting& greeting = greetings[mNext++];
    if ((greeting.offer && mOffered) || !MainEntrances::IsWritten(greeting.open) || (greeting.due && !greeting.due()))
      continue;
    mOffered |= greeting.offer;
    mOpened = Clock::Now();
    return greeting.open.run();
  }
}
