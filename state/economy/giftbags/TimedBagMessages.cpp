// Server messages about gift bags that are offered for a limited time.
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/economy/giftbags/TimedBagDatas.h"
#include "state/economy/store/StoreEvents.h"
#include "ui/language/StringMessageLoc.h"

namespace {

namespace bags = PROTO_FLASHSALEGIFT;

void ReceiveTimedBagGiftData(const bags::TSM_GIFT_LIST& message) { TimedBagDatas::Ins().Receive(message); }
void ReceiveTimedBagAddGiftData(const bags::TSM_GIFT_ADD& message) { TimedBagDatas::Ins().Add(message.list); }
// The bag is marked as bought and not removed, so Of still lists it while ToBuy and EndsFirst pass
// over it.
void ReceiveTimedBagGiftDel(const bags::TSM_GIFT_DEL& message) { TimedBagDatas::Ins().SetBought(message.ID); }

void ReceiveTaskReward(const bags::TSM_TASK_REWARD& message) {
  TimedBagDatas& datas = TimedBagDatas::Ins();
  // Has to be compared before the new list replaces the old one. A longer list means that a trial
  // has just begun: going from 2 rewards to 3 shows the toast. The very first list shows none,
  // because `tried` is still empty and there is nothing to compare with.
  const bool begins = datas.tried && datas.tried->size() < message.reward_list.size();
  datas.tried = message.reward_list;
  if (begins) Services::Ins().Toast(L("ID_TrialBegins"));
  datas.changed();
  // CanTry depends on `tried`, so the listeners of the bags and those of the store are both told.
  StoreEvents::Ins().changed();
}

void ReceiveTimedBagError(const bags::TSM_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }

}  // namespace

std::span<const StageMessage> TimedBagMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_FLASHSALEGIFT;
  // Static, because the returned span only refers to the array and must outlive the call.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_FLASHSALEGIFT, bags::SM_GIFT_LIST, HandledBy<ReceiveTimedBagGiftData>},
      {CMD_TYPE_FLASHSALEGIFT, bags::SM_GIFT_ADD, HandledBy<ReceiveTimedBagAddGiftData>},
      {CMD_TYPE_FLASHSALEGIFT, bags::SM_GIFT_DEL, HandledBy<ReceiveTimedBagGiftDel>},
      {CMD_TYPE_FLASHSALEGIFT, bags::SM_TASK_REWARD, HandledBy<ReceiveTaskReward>},
      {CMD_TYPE_FLASHSALEGIFT, bags::SM_ERROR, HandledBy<ReceiveTimedBagError>},
  };
  return kMessages;
}
