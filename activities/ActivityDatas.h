#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_ACTIVITY.h"

#include <cstdint>
#include <vector>

// What goes on for some days, as the server tells it, and from when until when.
struct ActivityDatas : LoginDatas<ActivityDatas> {
  using Activity = PROTO_ACTIVITY::TACTIVITY;

  std::vector<Activity> activityList;        // for everybody to see
  std::vector<Activity> ShieldActivityList;  // those with screens of their own, and what a higher rank opens
  VoidFunctionCallback changed;

  void AddActivityList(std::vector<Activity> all);
  void DeleteActivities(const std::vector<std::uint32_t>& ids);
  const Activity* GetShieldActivityData(std::uint32_t type) const;  // the first of that type; null: there is none
};
