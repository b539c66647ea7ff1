/*
 * Measures with Google Benchmark what a frame costs when nothing happens, with 200 timers waiting,
 * and with a thousand events, and what one subsystem lookup costs. Each benchmark builds its own
 * game first, since the static subsystem calls rely on it.
 */
#include "base/Clock.h"
#include "core/app/GameStartEntrance.h"
#include "core/event/EventSubsystem.h"
#include "core/event/TimerSubsystem.h"
#include "core/log/ConsoleSubSystem.h"
#include "core/log/LogSubsystem.h"
#include "core/stage/StageSubsystem.h"
#include "net/session/NetSubsystem.h"

#include <benchmark/benchmark.h>

namespace {

constexpr SubsystemRow kSubsystems[] = {
    Subsystem<NetSubsystem>("NetSubsystem"),         Subsystem<EventSubsystem>("EventSubsystem"),
    Subsystem<LogSubsystem>("LogSubsystem"),         Subsystem<TimerSubsystem>("TimerSubsystem"),
    Subsystem<ConsoleSubSystem>("ConsoleSubSystem"), Subsystem<StageSubsystem>("StageSubsystem"),
};

struct Game {
  void Step() {
    // Game time moves by 1/30 s per step, however long the step really took.
    clock.Advance(1 / 30.0);
    entrance.Step();
  }
  // Members are built in this order and destroyed in reverse, so the entrance goes before engine
  // and clock.
  Clock::Stepped clock;
  engine::Engine engine;
  GameStartEntrance entrance{AppTable{.before = {}, .subsystems = kSubsystems, .managers = {}, .after = {}}};
};

void EmptyFrame(benchmark::State& state) {
  Game game;
  for (auto _ : state) game.Step();
}
BENCHMARK(EmptyFrame);

void FrameWithWaitingTimers(benchmark::State& state) {
  Game game;
  auto& timers = *GameManager::GetSubsystem<TimerSubsystem>();
  for (int i = 0; i < 200; ++i) timers.RegisteTime(1e9, nullptr);
  for (auto _ : state) game.Step();
}
BENCHMARK(FrameWithWaitingTimers);

void Events(benchmark::State& state) {
  Game game;
  int received = 0;
  EventSubsystem::RegisterEventFunc(MsgType_UI, 1, [&received](const MessageObject&) { ++received; });
  for (auto _ : state) {
    // One iteration is 1000 messages plus one frame, so its time covers both.
    for (int i = 0; i < 1000; ++i) EventSubsystem::ProcessMessage(MessageObject::New(MsgType_UI, 1));
    game.Step();
  }
  // Counts handler calls, not messages sent.
  state.SetItemsProcessed(received);
}
BENCHMARK(Events);

void FindSubsystem(benchmark::State& state) {
  Game game;
  // Without DoNotOptimize the compiler could drop the unused result.
  for (auto _ : state) benchmark::DoNotOptimize(GameManager::GetSubsystem<TimerSubsystem>());
}
BENCHMARK(FindSubsystem);

}  // namespace
