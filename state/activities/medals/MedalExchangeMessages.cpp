/*
 * Passes the server's messages about medals to MedalExchangeDataManager. News of single gifts goes
 * through its own methods, which adjust the lists entry by entry. Of the full records, waiting and
 * accepted replace what was there, while given is merged. The records of sent and received gifts
 * also bring the daily limits, and each handler ends with the callback, after its data is stored.
 */
#include "base/MergeBy.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/activities/medals/MedalExchangeDataManager.h"

#include <tuple>

using namespace PROTO_FRIEND;

namespace {

MedalExchangeDataManager& Medals() { return MedalExchangeDataManager::Ins(); }

void ReceiveGiveRecord(const TSM_FRIEND_SENDHONOR_LIST& list) {
  // The same three fields identify a gift in ReceiveGiveInfo and ReceiveReceInfo, so they have to
  // change together. given isn't emptied here; BeginLogin does that.
  const auto id = [](const HonorList& one) { return std::tuple(one.RoleId, one.HonorId, one.SendTime); };
  for (const HonorList& one : list.honors) MergeBy(Medals().given, one, id);
  Medals().GiveCount = list.SendCount;
  Medals().GiveMaxCount = list.MaxSendCount;
  Medals().until = list.until;
  Medals().OnReceiveGiveCallBack();
}
void ReceiveRecord(const TSM_FRIEND_RECEHONOR_LIST& list) {
  Medals().waiting = list.honors;
  std::erase_if(Medals().waiting, [](const HonorList& one) { return one.ReceFlag == 1; });  // accepted already
  Medals().ReceiveCount = list.ReceCount;
  Medals().ReceiveMaxCount = list.MaxReceCount;
  Medals().OnReceiveGiveCallBack();
}
void ReceiveGetRecord(const TSM_FRIEND_GETHONOR_LIST& list) {
  Medals().accepted = list.honors;
  Medals().OnReceiveGiveCallBack();
}

}  // namespace

std::span<const StageMessage> MedalExchangeMessages() {
  constexpr auto kArea = PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_FRIEND;
  // The array has to be static, since the returned span only points to it.
  static constexpr StageMessage kMessages[] = {
      {kArea, SM_FRIEND_SEND_HONOR, [](const TSM_FRIEND_SEND_HONOR& news) { Medals().ReceiveGiveInfo(news); }},
      {kArea, SM_FRIEND_RECE_HONOR, [](const TSM_FRIEND_RECE_HONOR& news) { Medals().ReceiveReceInfo(news); }},
      {kArea, SM_FRIEND_SENDHONOR_LIST, HandledBy<ReceiveGiveRecord>},
      {kArea, SM_FRIEND_RECEHONOR_LIST, HandledBy<ReceiveRecord>},
      {kArea, SM_FRIEND_GETHONOR_LIST, HandledBy<ReceiveGetRecord>},
  };
  return kMessages;
}
