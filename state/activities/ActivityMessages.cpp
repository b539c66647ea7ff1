/*
 * Connects the server's activity messages to the stores. The table at the end pairs each message
 * id with a handler, which passes the data to ActivityDatas, ActivityLines or ActivityDateManager,
 * or shows a result or refusal to the player. Messages with a whole list replace what is stored,
 * while the update messages hand over a single entry.
 */
#include "base/Format.h"
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "resources/looks/Items.h"
#include "state/activities/ActivityDatas.h"
#include "state/activities/ActivityDateManager.h"
#include "state/activities/centre/ActivityLines.h"
#include "state/garage/items/ObtainItemData.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using namespace PROTO_ACTIVITY;

namespace {

void ReceiveActivityList(const TSM_ACTIVITY_LIST& all) { ActivityDatas::Ins().AddActivityList(all.activities); }
void ReceiveActivityExpired(const TSM_ACTIVITY_EXPIRED& gone) {
  // The lines go first, because DeleteActivities notifies its listeners, and by then both stores
  // should be without these events.
  ActivityLines::Ins().Remove(gone.activity_id);
  ActivityDatas::Ins().DeleteActivities(gone.activity_id);
}

// Replaces the whole list.
template <auto field> void ReceiveLines(const auto& list) {
  // `field` is a pointer to a member, fixed at compile time, so one function serves tasks, energy,
  // goods and exchanges. The assignment must precede `changed`, or listeners would draw the old
  // list.
  ActivityLines::Ins().*field = list;
  ActivityLines::Ins().changed();
}

// Items that were bought or exchanged. A toast is enough for one item, unless it replaces another one or is shown late.
void ReceiveExchangeResult(const TSM_ACTIVITY_EXCHANGE_RESULT& result) {
  const auto come = ObtainItemData::CreatObtainItemData();
  for (const TITEM_INFO& one : result.item_list) come->Add(ItemData::Received(one, one.item_id, one.count));
  // One item without a SourceType gets a toast if it isn't too early. Two items, or an empty list,
  // go to the window; the size is tested before the first item is read, so an empty list is never
  // indexed.
  if (ObtainedEarlier::IsTooEarly() || result.item_list.size() != 1 || result.item_list[0].SourceType)
    return ObtainEvents::Ins().show(come);
  const TITEM_INFO& one = result.item_list[0];
  Services::Ins().Toast(
      Format(L("ID_Act_Got"), UICommonUtil::GetItemNameIncludeColorByLegionLog(one.item_id, one.count)));
}

}  // namespace

std::span<const StageMessage> ActivityMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_ACTIVITY;
  // Static, because the returned span only refers to the table and would dangle if it were a
  // local.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_LIST, HandledBy<ReceiveActivityList>},
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_EXPIRED, HandledBy<ReceiveActivityExpired>},
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_TASK,
       [](const TSM_ACTIVITY_TASK& message) { ReceiveLines<&ActivityLines::tasks>(message.task_list); }},
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_TASK_UPDATE,
       [](const TSM_ACTIVITY_TASK_UPDATE& message) { ActivityLines::Ins().UpdataActivityTask(*message.task); }},
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_ENERGY,
       [](const TSM_ACTIVITY_ENERGY& message) { ReceiveLines<&ActivityLines::energy>(message); }},
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_LIBAOMA, [](const MessageObject&) { ActivityDateManager::Ins().CodeTaken(); }},
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_BUY,
       [](const TSM_ACTIVITY_BUY& message) { ReceiveLines<&ActivityLines::goods>(message.buy_list); }},
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_BUY_UPDATE,
       [](const TSM_ACTIVITY_BUY_UPDATE& message) {
         // Passes just the id and the new count, so the other goods stay as they are.
         ActivityLines::Ins().UpdataActvityBuy(message.buy_id, message.buy_count);
       }},
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_EXCHANGE,
       [](const TSM_ACTIVITY_EXCHANGE& message) { ReceiveLines<&ActivityLines::exchanges>(message.exchange_list); }},
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_EXCHANGE_UPDATE,
       [](const TSM_ACTIVITY_EXCHANGE_UPDATE& message) {
         ActivityLines::Ins().UpdateExchange(message.exchange_id, message.exchange_count);
       }},
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_EXCHANGE_RESULT, HandledBy<ReceiveExchangeResult>},
      {CMD_TYPE_ACTIVITY, SM_ERROR, [](const TSM_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
  };
  return kMessages;
}
