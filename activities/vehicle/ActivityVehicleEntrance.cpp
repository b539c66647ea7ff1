/*
 * Adds the button of the vehicle events to the main screen's entrances. Visibility, red mark and
 * end time are callbacks, so they are worked out from the current data when asked for.
 */
#include "lobby/main/MainEntrances.h"
#include "state/activities/ActivityDatas.h"
#include "state/activities/vehicle/ActivityVehicleManager.h"

#include <algorithm>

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
            .ends = [] {  // of the last vehicle
              // Events ending at 100 and 250 give 250, so the entrance lasts as long as the
              // longest; with none running, the result is 0.
              std::int64_t last = 0;
              for (const auto* group : ActivityVehicleManager::Ins().Running())
                last = std::max(last, ActivityDatas::Ins().EndOf(group->activity_id));
              return last;
            }});
}
