#include "lobby/main/MainEntrances.h"
#include "state/activities/ActivityDatas.h"
#include "state/activities/vehicle/ActivityVehicleManager.h"

class ActivityVehicleUILogic;

void ActivityVehicleEntrance(MainEntrances& main) {
  main.Add({.name = "ActivityVehicleButton",
            .place = MainPlace::Events,
            .order = 86,
            .text = "ID_ActivityVehicleTile",
            .function = FunctionType::ActivityVehicle,
            .open = Opens<ActivityVehicleUILogic>(),
            .shown = [] { return ActivityVehicleManager::Ins().IsOpenActivity(); },
            .red = [] { return ActivityVehicleManager::Ins().CountWaiting(); },
            .ask = ActivityVehicleManager::RequestData,
            .page = 35,
            .ends =
                [] {
                  const auto running = ActivityVehicleManager::Ins().Running();
                  return running.empty() ? 0 : ActivityDatas::Ins().EndOf(running.front()->activity_id);
                }});
}
