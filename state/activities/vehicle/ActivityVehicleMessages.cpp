#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/state/GlobalConfig.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/activities/ActivityDatas.h"
#include "state/activities/centre/ActivityLines.h"
#include "state/activities/vehicle/ActivityVehicleManager.h"
#include "tables/rows_activity.h"
#include "tables/store.h"

#include <algorithm>

using namespace PROTO_TASKVEHICLE;

void ActivityVehicleManager::Update(const Group& group) {
  const auto same = std::ranges::find(groups, group.activity_id, &Group::activity_id);
  if (same == groups.end()) return;
  *same = group;
  changed();
}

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

int ActivityVehicleManager::CountWaiting() const {
  return int(std::ranges::count_if(Running(), [](const Group* group) {
    const auto* event = ActivityDatas::Ins().GetActivity(group->activity_id);
    return event && ActivityLines::Ins().Waits(*event);
  }));
}

const StdVehicleActiveGiftList* ActivityVehicleManager::GiftOf(const Group& group) {
  return group.gift && GlobalDatas::Datas().CurServerTime() <= group.gift->end_time
             ? GetMetaData<StdVehicleActiveGiftList>(group.gift->gift_id)
             : nullptr;
}

std::span<const StageMessage> ActivityVehicleMessages() {
  constexpr auto kVehicles = PROTO_CMD_TYPE::CMD_TYPE_TASKVEHICLE;
  static constexpr StageMessage kMessages[] = {
      {kVehicles, SM_TASKVEHICLE_ACTIVITY,
       [](const TSM_TASKVEHICLE_ACTIVITY& told) {
         ActivityVehicleManager::Ins().groups = told.group_list;
         ActivityVehicleManager::Ins().changed();
       }},
      {kVehicles, SM_TASKVEHICLE_ACTIVITY_UPDATE,
       [](const TSM_TASKVEHICLE_ACTIVITY_UPDATE& told) { ActivityVehicleManager::Ins().Update(*told.group_data); }},
      {kVehicles, SM_TASKVEHICLE_ERROR,
       [](const TSM_TASKVEHICLE_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
  };
  return kMessages;
}
