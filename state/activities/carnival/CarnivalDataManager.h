#pragma once

#include "core/state/LoginDatas.h"
#include "state/activities/carnival/EventTasks.h"

#include <cstdint>

// The seven-day events: for beginners, for everybody, for returning players.
enum class CarnivalShowType : std::int32_t { E_Normal = 0, E_Trail = 1, E_Activity = 2, E_Veteran = 3 };
enum class CarnivalEnterType : std::int32_t { E_Normal = 0, E_Depot = 1 };

// Parameter of CarnivalUILogic.
struct CarnivalUIParam {
  CarnivalEnterType enterType = CarnivalEnterType::E_Normal;
  CarnivalShowType showType = CarnivalShowType::E_Normal;
};

struct CarnivalDataManager : LoginDatas<CarnivalDataManager> {
  EventTasks training{EventTasks::kCarnival}, activity{EventTasks::kCarnival}, veteran{EventTasks::kCarnival};

  EventTasks* Of(CarnivalShowType type);     // null for E_Normal
  EventTasks* OfGroup(std::uint32_t group);  // the running event with this task group, or null
  bool OpenCarnival(CarnivalShowType type);
};

// The half-month event.
struct HalfMonthDataManager : LoginDatas<HalfMonthDataManager> {
  EventTasks events{EventTasks::kHalfMonth};
};
