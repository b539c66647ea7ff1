#include "lobby/main/MainEntrances.h"
#include "state/activities/ActivityDatas.h"
#include "state/activities/sign/NewYearDatas.h"
#include "state/activities/sign/SignDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/row_names.h"

class NewYearSignUILogic;
class SignUILogic;

void SignEntrance(MainEntrances& main) {
  main.Add({.name = "ActiveSignButton",
            .place = MainPlace::Options,
            .order = 40,
            .text = "ID_SignBut",
            .function = FunctionType::SignSystem,
            .open = Opens<SignUILogic>(),
            .red = [] { return SignDatas::Ins().IsShowRedPoint(); }});
  main.Add({.name = "NewYearSignButton",
            .place = MainPlace::Events,
            .order = 30,
            .text = "ID_StdTaskNewYear_recommend",
            .open = Opens<NewYearSignUILogic>(),
            .shown = ActivityDatas::Runs<EventId::NewYear>,
            .red = [] { return int(NewYearDatas::Ins().tasks.Waits()); },
            .page = 2,
            .ends = ActivityDatas::Ends<EventId::NewYear>});
  main.Greet({.order = 40,
              .due =
                  [] {
                    return FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::SignSystem)) &&
                           !SignDatas::Ins().CheckSignStateByDayNum(0);
                  },
              .open = Opens<SignUILogic>()});
}
