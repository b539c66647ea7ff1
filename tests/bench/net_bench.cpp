#include "core/event/EventSubsystem.h"
#include "localserver/Server.h"
#include "net/codec/GameNetProtocolDefine.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_ARENA_MAIN.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_PING_PONG.h"
#include "tests/core/TestGame.h"

#include <benchmark/benchmark.h>

#include <future>
#include <thread>

namespace {

using namespace PROTO_CMD_TYPE;

// Packets from record to handler, half of them to the server and half back, through one encrypted connection. The rate
// is relative to the CPU time of all threads on both sides: it is what one core could do.
void Packages(benchmark::State& state) {
  GameNetProtocolDefine::InitializeGameNetProtocolCM();
  GameNetProtocolDefine::InitializeGameNetProtocolSM();
  IoThread serverThread;
  auto server = std::make_unique<localserver::Server>(serverThread.Loop(), localserver::Server::Options{});
  server->entered = [](localserver::Connection& player) {
    player.Send(CMD_TYPE_ARENA_MAIN, PROTO_ARENA_MAIN::SM_ARENA_READY);
  };

  TestGame game({Subsystem<NetSubsystem>("NetSubsystem"), Subsystem<EventSubsystem>("EventSubsystem")});
  bool ready = false;
  std::int64_t answers = 0;
  EventSubsystem::RegisterEventFunc(CMD_TYPE_ARENA_MAIN, PROTO_ARENA_MAIN::SM_ARENA_READY,
                                    [&](const MessageObject&) { ready = true; });
  EventSubsystem::RegisterEventFunc(
      9, 1, [&](const MessageObject& pong) { answers += pong.Rec<PROTO_PING_PONG::TSM_PONG>()->clt_tick == 1.5f; });
  auto* net = GameManager::GetSubsystem<NetSubsystem>();
  net->ConnectTo(SocketType::Socket_Arena, {{"127.0.0.1", server->Port()}}, {}, {});
  const auto frame = [&] {
    std::this_thread::sleep_for(std::chrono::microseconds(200));
    game.engine.Step(0);
  };
  while (!ready) frame();

  constexpr int kBatch = 1000;
  std::int64_t sent = 0;
  for (auto _ : state) {
    for (int i = 0; i < kBatch; ++i)
      NetSubsystem::SendNetMessage(SocketType::Socket_Arena,
                                   MessageObject::New(9, 1, PROTO_PING_PONG::TCM_PING{.clt_tick = 1.5}));
    sent += kBatch;
    while (answers < sent - 3 * kBatch) frame();
  }
  while (answers < sent) frame();
  state.counters["messages/s"] = benchmark::Counter(double(2 * sent), benchmark::Counter::kIsRate);

  // The server must be destroyed on its own thread.
  std::promise<void> gone;
  serverThread.Loop()->Post([&] {
    server.reset();
    gone.set_value();
  });
  gone.get_future().wait();
}
BENCHMARK(Packages)->MeasureProcessCPUTime()->Unit(benchmark::kMicrosecond);

}  // namespace
