#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_TASKVEHICLE.h"

#include <vector>

struct StdVehicleActiveGiftList;

// Vehicles that are featured for a limited time, each with an event of the activity centre and sometimes a gift pack.
struct ActivityVehicleManager : LoginDatas<ActivityVehicleManager> {
  using Group = PROTO_TASKVEHICLE::TTaskVehicleGroup;
  std::vector<Group> groups;
  VoidFunctionCallback changed;

  static void RequestData();
  void Update(const Group& group);
  std::vector<const Group*> Running() const;  // groups whose events are open, in display order
  bool IsOpenActivity() const;
  int CountWaiting() const;                                           // events with something to claim
  static const StdVehicleActiveGiftList* GiftOf(const Group& group);  // null if there is no pack, or its time is over
};
