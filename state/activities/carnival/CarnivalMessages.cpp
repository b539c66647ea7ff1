#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/activities/carnival/CarnivalDataManager.h"

using namespace PROTO_TASKCARNIVAL;
using namespace PROTO_TASKHALFMONTH;

namespace {

template <class Record, class F> void ToItsEvent(const Record& told, F&& tell) {
  if (EventTasks* event = CarnivalDataManager::Ins().OfGroup(told.group_id)) tell(*event);
}

constexpr auto kCarnival = PROTO_CMD_TYPE::CMD_TYPE_TASKCARNIVAL;
constexpr auto kHalfMonth = PROTO_CMD_TYPE::CMD_TYPE_TASKHALFMONTH;
constexpr StageMessage kCarnivalMessages[] = {
    {kCarnival, SM_TASKCARNIVAL_DATA,
     [](const TSM_TASKCARNIVAL_DATA& told) {
       if (EventTasks* event = CarnivalDataManager::Ins().Of(CarnivalShowType(told.group_type))) event->Receive(told);
     }},
    {kCarnival, SM_TASKCARNIVAL_REWARD_LIST,
     [](const TSM_TASKCARNIVAL_REWARD_LIST& told) {
       ToItsEvent(told, [&](EventTasks& event) { event.ReceiveClaimed(told.task_list); });
     }},
    {kCarnival, SM_TASKCARNIVAL_ACTIVE_LIST,
     [](const TSM_TASKCARNIVAL_ACTIVE_LIST& told) {
       ToItsEvent(told, [&](EventTasks& event) { event.ReceiveOpened(told.active_list); });
     }},
    {kCarnival, SM_TASKCARNIVAL_ACTIVE_UDPATE,
     [](const TSM_TASKCARNIVAL_ACTIVE_UDPATE& told) {
       ToItsEvent(told, [&](EventTasks& event) { event.ReceivePoints(told.active_value); });
     }},
    {kCarnival, SM_TASKCARNIVAL_DISCOUNT_UDPATE,
     [](const TSM_TASKCARNIVAL_DISCOUNT_UDPATE& told) {
       ToItsEvent(told, [&](EventTasks& event) { event.ReceiveBought(told.discount_id); });
     }},
    {kCarnival, SM_TASKCARNIVAL_ERROR,
     [](const TSM_TASKCARNIVAL_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
    {kHalfMonth, SM_TASKHALFMONTH_DATA,
     [](const TSM_TASKHALFMONTH_DATA& told) { HalfMonthDataManager::Ins().events.Receive(told); }},
    {kHalfMonth, SM_TASKHALFMONTH_REWARD_LIST,
     [](const TSM_TASKHALFMONTH_REWARD_LIST& told) {
       HalfMonthDataManager::Ins().events.ReceiveClaimed(told.task_list);
     }},
    {kHalfMonth, SM_TASKHALFMONTH_ACTIVE_LIST,
     [](const TSM_TASKHALFMONTH_ACTIVE_LIST& told) {
       HalfMonthDataManager::Ins().events.ReceiveOpened(told.active_list);
     }},
    {kHalfMonth, SM_TASKHALFMONTH_ACTIVE_UDPATE,
     [](const TSM_TASKHALFMONTH_ACTIVE_UDPATE& told) {
       HalfMonthDataManager::Ins().events.ReceivePoints(told.active_value);
     }},
    {kHalfMonth, SM_TASKHALFMONTH_ERROR,
     [](const TSM_TASKHALFMONTH_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
};

}  // namespace

std::span<const StageMessage> CarnivalMessages() { return kCarnivalMessages; }
