#include "battle/hud/status/CountersUI.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_CMD_TYPE.h"

namespace {

void ReceivePingpong(const PROTO_ARENA_LOGIC::TSM_PINGPONG& answer) { PingPong::Ins().OnRevicePingpong(answer.Time); }

constexpr StageMessage kMessages[] = {
    {PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::SM_PINGPONG, HandledBy<ReceivePingpong>},
};

}  // namespace

std::span<const StageMessage> PingBattleMessages() { return kMessages; }
