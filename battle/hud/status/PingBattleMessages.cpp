#include "battle/hud/status/CountersUI.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_CMD_TYPE.h"

namespace {

void ReceivePingpong(const MessageObject& Msg) {
  if (const auto answer = Msg.Rec<PROTO_ARENA_LOGIC::TSM_PINGPONG>()) PingPong::Ins().OnRevicePingpong(answer->Time);
}

constexpr StageMessage kMessages[] = {
    {PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::SM_PINGPONG, ReceivePingpong},
};

}  // namespace

std::span<const StageMessage> PingBattleMessages() { return kMessages; }
