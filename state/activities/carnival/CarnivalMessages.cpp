/*
 * Maps server messages to the carnival and half-month events. A carnival data record names its
 * event by type and brings the group; the later lists and updates carry the group, so they reach
 * an event only after its data has arrived. The half-month event is a single object and takes its
 * messages directly. Refusals are shown to the player and change no event.
 */
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/activities/carnival/CarnivalDataManager.h"

using namespace PROTO_TASKCARNIVAL;
using namespace PROTO_TASKHALFMONTH;

namespace {

// A message whose group belongs to no running event is dropped silently.
template <class Record, class F> void ToItsEvent(const Record& message, F&& pass) {
  if (EventTasks* event = CarnivalDataManager::Ins().OfGroup(message.group_id)) pass(*event);
}

constexpr auto kCarnival = PROTO_CMD_TYPE::CMD_TYPE_TASKCARNIVAL;
constexpr auto kHalfMonth = PROTO_CMD_TYPE::CMD_TYPE_TASKHALFMONTH;
constexpr StageMessage kCarnivalMessages[] = {
    {kCarnival, SM_TASKCARNIVAL_DATA,
     [](const TSM_TASKCARNIVAL_DATA& message) {
       // The type is a plain number from the server: one without an event, such as 0, gives null
       // and the record is ignored. A lookup by group would fail for a first record, because
       // Receive is what stores the group.
       if (EventTasks* event = CarnivalDataManager::Ins().Of(CarnivalShowType(message.group_type)))
         event->Receive(message);
     }},
    {kCarnival, SM_TASKCARNIVAL_REWARD_LIST,
     [](const TSM_TASKCARNIVAL_REWARD_LIST& message) {
       ToItsEvent(message, [&](EventTasks& event) { event.ReceiveClaimed(message.task_list); });
     }},
    {kCarnival, SM_TASKCARNIVAL_ACTIVE_LIST,
     [](const TSM_TASKCARNIVAL_ACTIVE_LIST& message) {
       ToItsEvent(message, [&](EventTasks& event) { event.ReceiveOpened(message.active_list); });
     }},
    {kCarnival, SM_TASKCARNIVAL_ACTIVE_UDPATE,
     [](const TSM_TASKCARNIVAL_ACTIVE_UDPATE& message) {
       ToItsEvent(message, [&](EventTasks& event) { event.ReceivePoints(message.active_value); });
     }},
    {kCarnival, SM_TASKCARNIVAL_DISCOUNT_UDPATE,
     [](const TSM_TASKCARNIVAL_DISCOUNT_UDPATE& message) {
       ToItsEvent(message, [&](EventTasks& event) { event.ReceiveBought(message.discount_id); });
     }},
    {kCarnival, SM_TASKCARNIVAL_ERROR,
     [](const TSM_TASKCARNIVAL_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
    {kHalfMonth, SM_TASKHALFMONTH_DATA,
     [](const TSM_TASKHALFMONTH_DATA& message) { HalfMonthDataManager::Ins().events.Receive(message); }},
    {kHalfMonth, SM_TASKHALFMONTH_REWARD_LIST,
     [](const TSM_TASKHALFMONTH_REWARD_LIST& message) {
       HalfMonthDataManager::Ins().events.ReceiveClaimed(message.task_list);
     }},
    {kHalfMonth, SM_TASKHALFMONTH_ACTIVE_LIST,
     [](const TSM_TASKHALFMONTH_ACTIVE_LIST& message) {
       HalfMonthDataManager::Ins().events.ReceiveOpened(message.active_list);
     }},
    {kHalfMonth, SM_TASKHALFMONTH_ACTIVE_UDPATE,
     [](const TSM_TASKHALFMONTH_ACTIVE_UDPATE& message) {
       HalfMonthDataManager::Ins().events.ReceivePoints(message.active_value);
     }},
    {kHalfMonth, SM_TASKHALFMONTH_ERROR,
     [](const TSM_TASKHALFMONTH_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
};

}  // namespace

// The span refers to a table with static storage, so callers may keep it.
std::span<const StageMessage> CarnivalMessages() { return kCarnivalMessages; }
