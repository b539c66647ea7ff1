#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/social/guild/LegionSkillDatas.h"

// The skills of the player's guild.
std::span<const StageMessage> GuildSkillMessages() {
  static constexpr StageMessage kMessages[] = {
      {PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_ARMY_FRAME, PROTO_ARMY_FRAME::SM_SKILL_LIST,
       [](const PROTO_ARMY_FRAME::TSM_SKILL_LIST& message) { LegionSkillDatas::Ins().Apply(message); }}};
  return kMessages;
}
