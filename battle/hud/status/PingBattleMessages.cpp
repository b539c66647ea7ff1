#include "battle/hud/status/CountersUI.h"
#include "core/app/GameManager.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_CMD_TYPE.h"

namespace {

// The answer has waited for this frame, which isn't the connection's fault. On slow computers it would look bad.
void ReceivePingpong(const PROTO_ARENA_LOGIC::TSM_PINGPONG& answer) {
  constexpr float kWaited = 0.66f;  // frames, on average
  PingPong::Ins().OnRevicePingpong(answer.Time + kWaited * GameManager::RealDeltaTime());
}

constexpr StageMessage kMessages[] = {
    {PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::SM_PINGPONG, HandledBy<ReceivePingpong>},
};

}  // namespace

std::span<const StageMessage> PingBattleMessages() { return kMessages; }
