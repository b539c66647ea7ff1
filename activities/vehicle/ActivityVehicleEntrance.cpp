#include "lobby/main/MainEntrances.h"
#include "state/activities/ActivityDatas.h"
#include "state/activities/vehicle/ActivityVehicleManager.h"
#include "tables/row_names.h"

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
            .page = 35,
            .ends = ActivityDatas::Ends<EventId::VehicleWeek>});
}
