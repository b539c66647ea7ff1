/*
 * Keeps the groups of the vehicle activities and tells which of them run, have something waiting
 * or offer a gift. RequestData asks the server, and Update puts a changed group in place of the
 * old one. Running is the common filter on which IsOpenActivity and CountWaiting build.
 */
#include "state/activities/vehicle/ActivityVehicleManager.h"

#include "core/state/GlobalConfig.h"
#include "core/state/GlobalDatas.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/activities/ActivityDatas.h"
#include "state/activities/centre/ActivityLines.h"
#include "tables/rows_activity.h"
#include "tables/store.h"

#include <algorithm>

void ActivityVehicleManager::RequestData() {
  NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_TASKVEHICLE, PROTO_TASKVEHICLE::CM_TASKVEHICLE_ACTIVITY);
}

void ActivityVehicleManager::Update(const Group& group) {
  const auto same = std::ranges::find(groups, group.activity_id, &Group::activity_id);
  // An unknown group is ignored, and `changed` isn't called.
  if (same == groups.end()) return;
  *same = group;
  changed();
}

// The pointers lead into `groups`, so they mustn't be kept across a change of it. Groups without a
// table row sort as 0, and equal ones keep their order.
std::vector<const ActivityVehicleManager::Group*> ActivityVehicleManager::Running() const {
  std::vector<const Group*> running;
  for (const Group& group : groups)
    if (ActivityDatas::Ins().ActivityIsOpen(group.activity_id)) running.push_back(&group);
  std::ranges::stable_sort(running, {}, [](const Group* group) {
    const auto* row = GetMetaData<StdVehicleActive>(group->group_id);
    return row ? row->Sort : 0;
  });
  return running;
}

bool ActivityVehicleManager::IsOpenActivity() const {
  return GlobalConfig::Ins().EnableActivityVehicle && !Running().empty();
}

// Unlike IsOpenActivity, this doesn't look at EnableActivityVehicle.
int ActivityVehicleManager::CountWaiting() const {
  return int(std::ranges::count_if(Running(), [](const Group* group) {
    const auto* event = ActivityDatas::Ins().GetActivity(group->activity_id);
    return event && ActivityLines::Ins().Waits(*event);
  }));
}

const StdVehicleActiveGiftList* ActivityVehicleManager::GiftOf(const Group& group) {
  // The comparison is strict: at `end_time` itself the gift is already gone.
  return group.gift && GlobalDatas::Datas().CurServerTime() < group.gift->end_time
             ? GetMetaData<StdVehicleActiveGiftList>(group.gift->gift_id)
             : nullptr;
}
