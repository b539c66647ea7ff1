/*
 * Connects two team messages with PVEDataManager, which takes their decoded records.
 */
#include "core/stage/IStageEventProcessor.h"
#include "match/pve/PVEDataManager.h"
#include "protocol/PROTO_CMD_TYPE.h"

using namespace PROTO_TEAM;

namespace {
template <class T> void Keep(const MessageObject& Msg) {
  // A message that yields no record is dropped.
  if (const auto record = Msg.Rec<T>()) PVEDataManager::Ins().Take(*record);
}
}  // namespace

std::span<const StageMessage> PveMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM;
  // Has to be static, because the returned span refers to the array without owning it.
  static constexpr StageMessage kMessages[] = {{CMD_TYPE_SOCIAL_TEAM, SM_TEAM_PVEMODEL, Keep<TSM_TEAM_PVEMODEL>},
                                               {CMD_TYPE_SOCIAL_TEAM, SM_TEAM_PVECOUNT, Keep<TSM_TEAM_PVECOUNT>}};
  return kMessages;
}
