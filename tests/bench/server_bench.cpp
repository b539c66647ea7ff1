// How many battles of 20 players one core can run. The players are bare connections that send as much as active
// players; the server runs on a thread of its own, whose CPU time is measured.
#include "base/Clock.h"
#include "localserver/battle/Battles.h"
#include "net/codec/GameNetProtocolDefine.h"
#include "net/codec/NetProtocolManager.h"
#include "net/session/NetLink.h"
#include "protocol/PROTO_ARENA_LOADING.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_ARENA_MAIN.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FRAME_SyncAction.h"

#include <pthread.h>
#include <sys/resource.h>

#include <atomic>
#include <cstdio>
#include <future>
#include <thread>

namespace {

using namespace PROTO_CMD_TYPE;
using namespace PROTO_FRAME_SyncAction;

// Robots are dealt out by index among the feeder threads, so robot 7 belongs to feeder 7 % 3 = 1.
constexpr int kSeats = 20, kFeeders = 3;
constexpr double kWarm = 3, kMeasured = 10;  // seconds
constexpr double kLatest = 0.020;            // seconds that a turn may open late

// One player: joins the battle, reports their position and speed in each turn, and sometimes turns.
struct Robot {
  localserver::Battles::Ticket ticket;
  // Seat number from 1 to 20, sent as player_guid. It repeats in every battle, while the role in
  // the ticket is unique across the whole run.
  int id = 0;
  std::shared_ptr<NetLink> link;
  double begins = 0;  // battles start at different times, else all their turns would open at the same moment
  // Set by SM_NEW_LOCAL_PLAYER and cleared once Prepare has sent its message, so that message goes
  // out only once per load.
  bool loaded = false;
  int turn = 0, received = 0;
  double first = 0, latest = 0;  // start of turn 0, computed from the earliest turn; delay of the latest turn

  template <class T>
  requires requires { &T::kRecord; }
  void Say(T record) const {
    Say(NetProtocolManager::MessageOf(std::move(record)));
  }
  void Say(const MessageObject& message) const {
    auto package = NetProtocolManager::SerializeMessageObject(message);
    if (!package.empty()) link->Send(package);
  }

  // Answers the server's messages step by step: ready brings the login, scene info brings the load
  // confirmation, the local player allows Prepare, and each SM_NO_ACTION opens a turn that Play
  // answers.
  void Hear(const MessageObject& message, double time) {
    ++received;
    if (message.Is(CMD_TYPE_ARENA_MAIN, PROTO_ARENA_MAIN::SM_ARENA_READY))
      Say(PROTO_ARENA_MAIN::TCM_LOGIN{.battleid = ticket.battle, .roleid = ticket.role, .token = ticket.code});
    if (message.Is(CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::SM_SCENE_INFO))
      Say(MessageObject::New(CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::CM_SCENE_LOAD_OVER));
    if (message.Is(CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::SM_NEW_LOCAL_PLAYER)) loaded = true;
    if (!message.Is(CMD_TYPE_ARENA_ACTION, SM_NO_ACTION)) return;
    turn = message.Rec<SCNoAction>()->baseinfo->lock_step_turnID;
    // A turn lasts 0.2 s, so this gives the moment at which turn 0 would have started. Turn 10
    // heard at 12.03 gives 10.03; if the earliest such value is 10.00, this turn came 30 ms late.
    const double opened = time - turn * 0.2;
    if (first == 0 || opened < first) first = opened;
    latest = std::max(latest, opened - first);
    Play();
  }

  // Polled by the feeder after each round of messages, because a robot that has loaded may still
  // have to wait for its start time.
  void Prepare() {
    if (loaded && Clock::Now() >= begins) {
      Say(MessageObject::New(CMD_TYPE_ARENA_ACTION, CM_FRAME_PREPARE));
      loaded = false;
    }
  }

  void Play() const {
    CSNoAction here;
    // Actions are stamped two turns ahead of the turn just heard.
    here.baseinfo.Make() = {.player_guid = id, .lock_step_turnID = turn + 2};
    here.particulData.Make().runtimeAverage = 20;
    Say(here);
    CSSyncMoveStateAction report;
    report.baseinfo.Make() = {.player_guid = id, .lock_step_turnID = turn + 2};
    auto& data = report.particulData.Make();
    data.predictGameTurn = turn * 4;
    data.curPos.Make() = {.x = float(id), .y = 12, .z = float(turn % 100)};
    data.curMoveSpeed = 5000;
    Say(report);
    // Each robot turns in every fifth turn. The ids shift this, so that 4 of the 20 players do it
    // in any one turn.
    if ((turn + id) % 5 != 0) return;
    CSMoveAndRotAction order;
    order.baseinfo.Make() = {.player_guid = id, .lock_step_turnID = turn + 2};
    order.particulData.Make() = {.predictGameTurn = turn * 4 + 1, .order = 5};
    Say(order);
  }
};

// Reads the CPU time of the calling thread, so it has to be posted to the server's thread to
// measure the server.
double WorkOfThread() {
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

struct Outcome {
  double work = 0, late = 0;  // share of a core; seconds
  double received = 0;        // messages per second to each player
};

Outcome Run(int battles) {
  IoThread thread;
  // Runs work on the server's thread and blocks until its result is there, which keeps the
  // captured references valid. Calling it from that thread would wait forever. The work has to
  // return a value, since it goes through set_value.
  const auto onServer = [&](auto work) {
    std::promise<decltype(work())> done;
    thread.Loop()->Post([&] { done.set_value(work()); });
    return done.get_future().get();
  };
  std::unique_ptr<localserver::Server> server;
  std::unique_ptr<localserver::Battles> all;
  std::vector<Robot> robots(std::size_t(battles * kSeats));
  const int port = onServer([&] {
    server = std::make_unique<localserver::Server>(thread.Loop(), localserver::Server::Options{});
    all = std::make_unique<localserver::Battles>(thread.Loop(), *server);
    for (int battle = 0; battle < battles; ++battle) {
      localserver::BattlePlan plan{.countdown = 0};
      for (int i = 0; i < kSeats; ++i)
        plan.seats.push_back(
            {.role = std::to_string(battle * kSeats + i), .camp = std::uint32_t(i % 2), .vehicle = {.HP = 9000}});
      all->Start(std::move(plan));
      for (int i = 0; i < kSeats; ++i) {
        Robot& robot = robots[std::size_t(battle * kSeats + i)];
        robot.ticket = *all->TicketOf(std::to_string(battle * kSeats + i));
        robot.id = i + 1;
        // Starts are spread over 1.2 s: of 20 battles, number 5 begins 1 + 1.2 * 5 / 20 = 1.3 s
        // from now.
        robot.begins = Clock::Now() + 1 + 1.2 * battle / battles;
      }
    }
    return server->Port();
  });

  std::atomic<bool> stop = false;
  std::vector<std::jthread> feeders;
  for (int f = 0; f < kFeeders; ++f)
    feeders.emplace_back([&, f] {
      // Each feeder has a loop of its own and touches only the links and counters of its own
      // robots, so these need no lock.
      const auto loop = std::make_shared<IoLoop>();
      NetLink::News news;
      for (std::size_t i = std::size_t(f); i < robots.size(); i += kFeeders)
        robots[i].link = NetLink::Connect(loop, "127.0.0.1", port);
      while (!stop) {
        loop->Turn(1);
        for (std::size_t i = std::size_t(f); i < robots.size(); i += kFeeders) {
          robots[i].link->Take(news);
          for (const auto& [message, time] : news.messages) robots[i].Hear(message, time);
          robots[i].Prepare();
        }
      }
    });

  const auto wait = [](double seconds) { std::this_thread::sleep_for(std::chrono::duration<double>(seconds)); };
  // Asked on the server's thread, where the battles live. It reads only the robots' tickets, which
  // no longer change once the feeders run.
  while (onServer([&] {
    return std::ranges::any_of(robots, [&](const Robot& robot) { return !all->Of(robot.ticket.role)->Running(); });
  }))
    wait(0.1);
  wait(kWarm);
  const double before = onServer(WorkOfThread);
  wait(kMeasured);
  // CPU seconds used divided by seconds passed: 4 s of work in 10 s is 0.4 of a core.
  Outcome outcome{.work = (onServer(WorkOfThread) - before) / kMeasured};
  stop = true;
  // Destroying the jthreads joins them. Only then may this thread read the robots' counters.
  feeders.clear();
  for (const Robot& robot : robots) {
    outcome.late = std::max(outcome.late, robot.latest);
    // The mean of the robots' own rates: 500 messages by turn 50 are 500 / (50 * 0.2) = 50 per
    // second.
    outcome.received += robot.received / double(robots.size()) / (robot.turn * 0.2);
  }
  onServer([&] {
    // Battles were built on a reference to the server, so they go first, and both go on the thread
    // that made them.
    all.reset();
    server.reset();
    return 0;
  });
  return outcome;
}

}  // namespace

int main() {
  GameNetProtocolDefine::InitializeGameNetProtocolCM();
  GameNetProtocolDefine::InitializeGameNetProtocolSM();
  int carried = 0;
  // Stops at the first load that exceeds a limit and reports the one before: if 80 battles are too
  // many, the last line says 60.
  for (int battles = 20; battles <= 200; battles += 20) {
    const auto [work, late, received] = Run(battles);
    std::printf("%d battles: %.0f %% of a core, the latest turn %.1f ms, %.0f messages per second to each player\n",
                battles, work * 100, late * 1000, received);
    if (work > 0.95 || late > kLatest) break;
    carried = battles;
  }
  std::printf("%d battles\n", carried);
}
