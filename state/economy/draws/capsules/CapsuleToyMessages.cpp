// Server messages about the capsule machine.
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/economy/draws/capsules/CapsuleToyUIManager.h"

using namespace PROTO_GASHAPON;

// Both round messages have the same structure and go through the same refresh; only the event
// differs. The activity's times and machine are stored without an event.
std::span<const StageMessage> CapsuleToyMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_GASHAPON;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_GASHAPON, SM_ACTIVITY_INFO,
       [](const TSM_ACTIVITY_INFO& message) { CapsuleToyUIManager::Ins().RefrshCapsuleToyBasicInfo(message); }},
      {CMD_TYPE_GASHAPON, SM_GASHAPON_INFO,
       [](const TSM_GASHAPON_INFO& round) {
         CapsuleToyUIManager::Ins().RefrshCapsuleToyData(round);
         CapsuleToyEvents::Ins().OnPlayed();
       }},
      {CMD_TYPE_GASHAPON, SM_SEND_REWARD_RES,
       [](const TSM_GASHAPON_INFO& round) {
         // If the message says that the reward was taken, the level is already 0 when OnClaimed
         // runs.
         CapsuleToyUIManager::Ins().RefrshCapsuleToyData(round);
         CapsuleToyEvents::Ins().OnClaimed();
       }},
      {CMD_TYPE_GASHAPON, SM_SEND_GIFT_RES, [](const TSM_SEND_GIFT_RES&) {}},  // a window of its own shows the tickets
      {CMD_TYPE_GASHAPON, SM_SEND_ERROR,
       [](const TSM_SEND_ERROR& refused) {
         Services::Ins().ShowRefusal(refused.error);
         // A refusal changes no round data, so neither OnPlayed nor OnClaimed is raised for it.
         CapsuleToyEvents::Ins().OnRefused();
       }},
  };
  return kMessages;
}
