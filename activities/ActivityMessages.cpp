#include "activities/ActivityDatas.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "widgets/UIHelper.h"

#include <algorithm>
#include <iterator>

using namespace PROTO_ACTIVITY;

void ActivityDatas::AddActivityList(std::vector<Activity> all) {
  const auto isHeldBack = [](const Activity& one) {
    return one.tab_hide == 1 || GlobalDatas::Datas().Militaryrank() < one.show_level;
  };
  const auto heldBack = std::ranges::stable_partition(all, [&](const Activity& one) { return !isHeldBack(one); });
  ShieldActivityList.assign(std::make_move_iterator(heldBack.begin()), std::make_move_iterator(heldBack.end()));
  all.erase(heldBack.begin(), heldBack.end());
  std::ranges::stable_sort(all, std::ranges::greater(), &Activity::sort);
  activityList = std::move(all);
  changed();
}

void ActivityDatas::DeleteActivities(const std::vector<std::uint32_t>& ids) {
  for (auto* list : {&activityList, &ShieldActivityList})
    std::erase_if(*list, [&](const Activity& one) { return std::ranges::find(ids, one.activity_id) != ids.end(); });
  changed();
}

const ActivityDatas::Activity* ActivityDatas::GetShieldActivityData(std::uint32_t type) const {
  const auto found = std::ranges::find(ShieldActivityList, type, &Activity::activity_type);
  return found == ShieldActivityList.end() ? nullptr : &*found;
}

std::span<const StageMessage> ActivityMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_ACTIVITY;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_LIST,
       [](const TSM_ACTIVITY_LIST& all) { ActivityDatas::Ins().AddActivityList(all.activities); }},
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_EXPIRED,
       [](const TSM_ACTIVITY_EXPIRED& gone) { ActivityDatas::Ins().DeleteActivities(gone.activity_id); }},
      {CMD_TYPE_ACTIVITY, SM_ERROR, [](const TSM_ERROR& refused) { UIHelper::ShowSvrReceiveErrorMsg(refused.error); }},
  };
  return kMessages;
}
