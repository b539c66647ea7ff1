/*
 * Adds the calendar of daily rewards and the New Year presents to the main screen's buttons. Their
 * conditions are lambdas that read SignDatas, NewYearDatas and ActivityDatas when called, so no
 * state is kept here. The calendar is also registered as a greeting.
 */
#include "lobby/main/MainEntrances.h"
#include "state/activities/ActivityDatas.h"
#include "state/activities/sign/NewYearDatas.h"
#include "state/activities/sign/SignDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"

class NewYearSignUILogic;
class SignUILogic;

void SignEntrance(MainEntrances& main) {
  main.Add({.name = "ActiveSignButton",
            .place = MainPlace::Options,
            .order = 40,
            .text = "ID_SignBut",
            .function = FunctionType::SignSystem,
            .open = Opens<SignUILogic>(),
            .red = [] { return SignDatas::Ins().IsShowRedPoint(); },
            .page = 23});
  main.Add(
      {.name = "NewYearSignButton",
       .place = MainPlace::Events,
       .order = 30,
       .text = "ID_StdTaskNewYear_recommend",
       .open = Opens<NewYearSignUILogic>(),
       .shown =
           [] {
             // An announced event already shows the button, but the red dot below also needs the
             // event to be running.
             return !NewYearDatas::Ins().tasks.All().empty() && ActivityDatas::Ins().IsAnnounced(NewYearDatas::Event());
           },
       .red =
           [] { return int(NewYearDatas::Ins().tasks.Waits() && ActivityDatas::Ins().RunsNow(NewYearDatas::Event())); },
       .page = 2,
       .ends = [] { return ActivityDatas::Ins().EndOf(NewYearDatas::Event()); }});
  // Due only while the function is unlocked and today (day 0) is still unsigned, so signing in
  // ends it.
  main.Greet({.order = 40,
              .due =
                  [] {
                    return FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::SignSystem)) &&
                           !SignDatas::Ins().CheckSignStateByDayNum(0);
                  },
              .open = Opens<SignUILogic>()});
}
