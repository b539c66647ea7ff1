// GameArenaManager at the end of a battle: its result, and the way back.
#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/stage/StageSubsystem.h"
#include "net/session/NetSubsystem.h"

namespace {

constexpr double kReportShows = 1;  // s

}  // namespace

void GameArenaManager::OnArenaGameBattleReport(std::uint32_t) { mEndDelay = kReportShows; }

// The battle's and the lobby's servers both tell the end; the first one counts.
void GameArenaManager::OnArenaGameEnd() {
  if (std::exchange(bGameEnd, true)) return;
  ArenaMatch::Ins().GameEndLogStr.clear();
  ShowArenaCanvas(false);
  TimerSubsystem::After(1, {*this, [this] {
                          if (auto* net = GameManager::GetSubsystem<NetSubsystem>()) net->Disconnect(SocketType::Socket_Arena);
                          TimerSubsystem::After(std::exchange(mEndDelay, 0), [] { StageSubsystem::EnterDepotStage(); });
                        }});
}
