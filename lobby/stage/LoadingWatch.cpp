/*
 * Runs a timer alongside the loading screen. When it expires, GiveUp logs the stages and the
 * loading report, and logs the player out if the lobby's connection is gone as well. With a
 * working connection it only logs, as the loading may still finish.
 */
#include "lobby/stage/LoadingWatch.h"

#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/stage/StageSubsystem.h"
#include "engine/log.h"
#include "net/session/NetSubsystem.h"
#include "platform/SDKChannelManager.h"
#include "widgets/loading/LoadingUILogic.h"

namespace {

void GiveUp(StageType current, StageType last) {
  const auto* net = GameManager::GetSubsystem<NetSubsystem>();
  engine::LogError("Depot.loading超时卡死！___CurStage:_{0}___PreStage:_{1}==>{2}", int(current), int(last),
                   LoadingUILogic::Report());
  // In the login stage no player is logged in yet, and the launch keeps retrying.
  if (current != StageType_Login && net && !net->IsSocketConnected(SocketType::Socket_Depot))
    SDKChannelManager::Logout();
}

}  // namespace

void LoadingWatch::Start() {
  auto* timers = GameManager::GetSubsystem<TimerSubsystem>();
  const auto* stages = GameManager::GetSubsystem<StageSubsystem>();
  if (!timers || !stages) return;
  // Both calls use the same id, so a new loading screen gets the full time instead of the rest of
  // the previous one's.
  timers->UnregisteTime(LoadingUILogic::MAX_TIME_OUT_ID);
  timers->RegisteTime(
      LoadingUILogic::MAX_TIME_OUT_ID, LoadingUILogic::MAX_TIME_OUT_TIME,
      [current = stages->GetCurStageType(), last = stages->GetLastStageType()] { GiveUp(current, last); });
}
