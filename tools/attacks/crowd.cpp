// How long does one turn of the server's loop take when very many players are online? Everybody waits meanwhile, also
// those in battles:
//
//   attack_crowd [PLAYERS] [EVENT]
//
// Starts a server of its own, and prints the longest turn of each event in CPU time. It means something in an optimised
// build only (build/play), and on a machine that has little else to do: on a busy one it takes twice as long.
#include "localserver/World.h"
#include "localserver/activities/Activities.h"
#include "localserver/lobby/Midnight.h"
#include "localserver/social/guild/Guilds.h"
#include "protocol/PROTO_CHAT.h"
#include "tests/rig/Tables.h"
#include "tests/rig/TempFolder.h"
#include "tools/attacks/NetPlayer.h"
#include "tools/attacks/RealTime.h"

#include <sys/resource.h>
#include <sys/syscall.h>
#include <sys/wait.h>

#include <array>
#include <csignal>
#include <ranges>
#include <string_view>

// The players' processes are forked before this changes and have their own copy, so a jump of the
// calendar concerns the server's process alone.
static std::int64_t sAhead = 0;  // s by which the calendar is ahead of the system's

// Replaces the system's function, since the clocks must go on within each turn.
extern "C" int clock_gettime(clockid_t clock, timespec* time) noexcept {
  // The kernel is asked directly, since a call of clock_gettime would land in this function again.
  const int result = int(syscall(SYS_clock_gettime, clock, time));
  // Only the calendar is moved. Clocks that measure durations stay as they are, so a jump doesn't
  // look like a very long turn.
  if (clock == CLOCK_REALTIME) time->tv_sec += sAhead;
  return result;
}

namespace {

using namespace localserver;

// s in one turn. A login sends a player everything at once, however many others there are.
constexpr double kMost = 0.02, kMostOfLogins = 0.06;

// ---- the players: processes of their own, which do what one byte tells them

constexpr int kProcesses = 4;
// One byte for each command, so that a single read of one byte gets a whole order.
enum Command : char { Leave = 'l', Return = 'r', Fight = 'f' };

// One process of players as the server's side sees it: the writing end of its own pipe for orders,
// and the process to kill at the end.
struct Crowd {
  int orders = -1;  // to write to
  pid_t process = 0;
};

// Runs in a forked process and doesn't return: it ends when the pipe of orders fails or closes, or
// when it is killed. It answers with one byte on `done` after the first logins and again after
// each order, which is what Stage::Await counts.
void PlayAll(int orders, int done, int port, int first, int count) {
  std::vector<std::unique_ptr<NetPlayer>> all;
  const auto turn = [&](double seconds) {
    // What the players receive is thrown away at each round, or it would pile up in memory for as
    // long as the test runs.
    for (const double end = Clock::Now() + seconds; Clock::Now() < end; NetPlayer::Turn(20))
      for (const auto& one : all) one->lobby.received.clear();
  };
  for (int i = 0; i < count; ++i) {
    all.push_back(std::make_unique<NetPlayer>(port, "Crowd" + std::to_string(first + i)));
    if (!all.back()->Login() || !all.back()->Enter()) std::printf("player %d can't enter\n", first + i);
    all.back()->lobby.received.clear();
  }
  const auto said = [&] { return write(done, "", 1) == 1; };
  said();
  for (;;) {
    turn(0.05);
    pollfd news{orders, POLLIN, 0};
    char order = 0;
    // The poll doesn't wait, so the players' connections are served again at once when there is no
    // order.
    if (poll(&news, 1, 0) <= 0) continue;
    if (read(orders, &order, 1) != 1) std::_Exit(0);
    // Does `work` once for each player as soon as `isReady` holds for them, in whatever order they
    // get there. After 60 s it gives up on the rest, so that a stuck player can't hold back the
    // answer. It uses NetPlayer::Turn and not `turn`, which would clear the very messages that the
    // conditions look for.
    const auto each = [&](auto&& isReady, auto&& work) {
      std::vector<NetPlayer*> left;
      for (const auto& one : all) left.push_back(one.get());
      for (const double end = Clock::Now() + 60; !left.empty() && Clock::Now() < end; NetPlayer::Turn(5))
        std::erase_if(left, [&](NetPlayer* one) { return isReady(*one) && (work(*one), true); });
    };
    using namespace PROTO_ROOM_MAIN;
    using namespace PROTO_CMD_TYPE;
    switch (order) {
      case Leave:
        for (const auto& one : all) one->lobby.link->Close(CloseFlag::Local);
        break;
      case Return:
        // All connect first, and each later stage begins when the one before has ended for
        // everybody. This makes the server meet the whole crowd in the same stage of the login.
        for (const auto& one : all) one->lobby.Connect(one->LobbyPort());
        each([](NetPlayer& one) { return one.lobby.Received(CMD_TYPE_ROOM_MAIN, SM_READY); },
             [](NetPlayer& one) { one.lobby.Send(TCM_LOGIN{.login_data = one.login}); });
        each([](NetPlayer& one) { return one.lobby.Last<TSM_LOGIN>() != nullptr; },
             [](NetPlayer& one) { one.lobby.Send(CMD_TYPE_ROOM_MAIN, CM_READY); });
        each([](NetPlayer& one) { return one.lobby.Received(CMD_TYPE_ROOM_MAIN, SM_DATA_END); }, [](NetPlayer&) {});
        break;
      case Fight:
        for (const auto& one : all) one->AskForBattle();
        break;
    }
    // For Leave and Fight the answer says merely that the orders were carried out on this side.
    // For Return it comes after the players have their data, or after the time limits.
    said();
  }
}

// ---- the server

struct Stage {
  World& world;
  std::array<Crowd, kProcesses>& crowds;
  // The reading end of the one pipe on which all processes answer. The bytes don't say whose they
  // are.
  int done;
  // CPU time of the longest turn since the last report, in seconds.
  double longest = 0;

  void Turn() {
    // CPU time leaves out the waiting for news within the loop's turn, so an idle turn counts as a
    // short one.
    const double begin = CpuTime();
    world.loop->Turn(10);
    longest = std::max(longest, CpuTime() - begin);
  }
  void Turn(double seconds) {
    for (const double end = Clock::Now() + seconds; Clock::Now() < end;) Turn();
  }
  void Await() {  // until all processes have done what they were told
    // The server's loop has to go on turning here, because the players can't finish their logins
    // without its replies.
    for (int answers = 0; answers < kProcesses;) {
      Turn();
      pollfd news{done, POLLIN, 0};
      char answer = 0;
      while (poll(&news, 1, 0) > 0 && read(done, &answer, 1) == 1) ++answers;
    }
  }
  void Tell(Command order) {
    // All processes get the order before the first answer is awaited. A new order must not go out
    // before Await has ended, since answers to two orders couldn't be told apart.
    for (const Crowd& one : crowds)
      if (write(one.orders, &order, 1) != 1) std::perror("write");
    Await();
  }
  // Requests of these many players, one after the other.
  template <class T> void Ask(const T& request, int players) {
    const std::vector<Player> all = world.lobby.Online();
    for (const Player& one : all | std::views::take(players)) {
      // Posted to the loop instead of called here, so that the work happens within a measured
      // turn. The captured request is const in the lambda, hence the fresh copy for MessageOf.
      world.loop->Post(
          [this, role = one.role, request] { world.lobby.Serve(role, NetProtocolManager::MessageOf(T(request))); });
      // Gives each request 0.1 s of turns of its own, so that a long turn comes from one request
      // and not from twenty together.
      Turn(0.1);
    }
  }
  // The difference is added, since the time it is taken from already contains the earlier jumps.
  void GoTo(std::int64_t time) { sAhead += time - Clock::UnixTime(); }
};

// They have played for a while, have friends, and are in guilds of different sizes.
void Age(World& world) {
  Lobby& lobby = world.lobby;
  const std::vector<Player> all = lobby.Online();
  for (const Player& one : all) lobby.Do("a rank", [&] { one.SetLevel(30); });
  lobby.Do("friends and guilds", [&] {
    constexpr std::size_t kFriends = 25, kMembers = 20;
    // Everyone befriends the next 25 in the list, which wraps round at its end, and both
    // directions are stored. With 1000 players each thus has 50 friends: 25 after them and 25
    // before. OR IGNORE covers pairs that a small crowd meets twice.
    for (std::size_t i = 0; i < all.size(); ++i)
      for (std::size_t j = i + 1; j <= i + kFriends; ++j) {
        const RoleId one = all[i].role, other = all[j % all.size()].role;
        lobby.db.Run("INSERT OR IGNORE INTO friend VALUES (?, ?), (?, ?)", one, other, other, one);
      }
    std::int64_t guild = 0;
    for (std::size_t i = 0; i < all.size(); ++i) {
      // The first half forms guilds of 20, and everyone in the second half founds their own. 1000
      // players make 25 guilds of 20 and 500 of one.
      const bool founds = i >= all.size() / 2 || i % kMembers == 0;
      if (founds) {
        lobby.db.Run(
            "INSERT INTO guild (name, level, exp, join_set, join_level, join_vip, created) VALUES (?, ?, ?, "
            "1, 1, 0, 0)",
            "Guild " + std::to_string(i), 1 + i % 5, i);
        // Has to be read before the next insert, which would change the last id. The members that
        // follow join this guild until another is founded.
        guild = lobby.db.LastId();
      }
      lobby.db.Run("INSERT INTO guild_member (role, guild, job, joined, level_seen) VALUES (?, ?, ?, ?, 1)",
                   all[i].role, guild, founds ? PROTO_ARMY_FRAME::eArmyJob_Master : PROTO_ARMY_FRAME::eArmyJob_Normal,
                   Clock::UnixTime() - Clock::kHour);
    }
  });
}

// The events run in this order on the same server, so each finds what those before it have left:
// the calendar stays moved, and `return` needs the players whom `leave` has sent away. `run` is a
// plain function pointer, so the lambdas can't capture anything.
constexpr struct Event {
  std::string_view name, about;
  void (*run)(Stage&);
} kEvents[] = {
    {"nothing", "two minutes, for everything that comes once a minute", [](Stage& stage) { stage.Turn(121); }},
    {"line", "players write to everybody",
     [](Stage& stage) { stage.Ask(PROTO_CHAT::TCM_CHAT_WORLD{.TextContent = "Who plays?", .Type = 0}, 20); }},
    {"flag", "players change what their friends see of them",
     [](Stage& stage) {
       for (const std::uint32_t country : {1, 2, 3}) stage.Ask(PROTO_ROLE::TCM_CHANGE_COUNTRY{.country = country}, 20);
     }},
    {"guilds", "players look for a guild that doesn't exist",
     [](Stage& stage) {
       PROTO_ARMY_FRAME::TCM_ARMY_SEARCH search{.AutoAgree = true};
       for (auto* range : {&search.ArmyLevel, &search.MemberCount, &search.ArmyRank, &search.VIPLevel})
         range->Make() = {.min_id = 0, .max_id = 9999};
       // Age gives guilds the levels 1 to 5, so level 9 fits none of them and the search can't end
       // early with a find.
       search.ArmyLevel.Make() = {.min_id = 9, .max_id = 9};
       stage.Ask(search, 20);
     }},
    {"names", "players look for a part of a name",
     [](Stage& stage) { stage.Ask(PROTO_ROLEABSTRACT::TCM_ROLEABSTRACT_NAME{.Name = "qqq", .flag = 1}, 20); }},
    {"event", "an event begins and ends",
     [](Stage& stage) {
       Lobby& lobby = stage.world.lobby;
       lobby.Do("event", [&] { lobby.Part<Activities>().Start("carddiscount", 3); });
       stage.Turn(10);
     }},
    {"midnight", "that between Sunday and Monday",
     [](Stage& stage) {
       // Days until the next Monday, from 1 to 7: Sunday gives 1, Wednesday 5, and Monday itself
       // 7, so the jump goes forward on any day.
       const std::int64_t days = (7 - (Clock::LocalDate().tm_wday + 6) % 7);
       // Stops 3 s short, so that the clock passes midnight by itself while the turns are
       // measured.
       stage.GoTo(Midnight(int(days)) - 3);
       stage.Turn(30);
     }},
    {"month", "the midnight before the first of a month",
     [](Stage& stage) {
       std::tm date = Clock::LocalDate();
       ++date.tm_mon;
       // The day is set to 1 along with the new month, or a 31st could fall into a month without
       // one and slip into the next.
       date.tm_mday = 1;
       date.tm_hour = date.tm_min = date.tm_sec = 0;
       stage.GoTo(Clock::TimeOf(date) - 3);
       stage.Turn(30);
     }},
    {"fight", "all want to fight",
     [](Stage& stage) {
       stage.Tell(Fight);
       stage.Turn(20);
     }},
    {"leave", "all leave at once",
     [](Stage& stage) {
       stage.Tell(Leave);
       stage.Turn(10);
     }},
    {"return", "all come back at once",
     [](Stage& stage) {
       stage.Tell(Return);
       stage.Turn(3);
     }},
};

}  // namespace

int main(int count, char** texts) {
  const int players = count > 1 ? std::atoi(texts[1]) : 1000;
  const std::string_view only = count > 2 ? texts[2] : "";
  // With the signal ignored, a write to a process that has died returns an error, which Tell
  // prints, instead of ending the whole test.
  std::signal(SIGPIPE, SIG_IGN);
  rlimit limit{};
  getrlimit(RLIMIT_NOFILE, &limit);
  // Each player takes a connection on both sides, so a large crowd needs many open files. Done
  // before the fork, since the children inherit the limit.
  limit.rlim_cur = limit.rlim_max;
  setrlimit(RLIMIT_NOFILE, &limit);

  // The players' processes begin before there are a server and threads.
  std::array<int, 2> done{}, ports{};
  if (pipe(done.data()) || pipe(ports.data())) return 1;
  std::array<Crowd, kProcesses> crowds;
  for (int i = 0; i < kProcesses; ++i) {
    std::array<int, 2> orders{};
    if (pipe(orders.data())) return 1;
    const pid_t process = fork();
    if (process == 0) {
      int port = 0;
      close(orders[1]);
      // Blocks until the server is up and has written its port. Every process takes one copy, and
      // it doesn't matter which.
      if (read(ports[0], &port, sizeof port) != sizeof port) std::_Exit(1);
      // The bounds are computed from the total, so nobody is lost in rounding: 10 players are
      // split into 2, 3, 2 and 3.
      PlayAll(orders[0], done[1], port, i * players / kProcesses,
              (i + 1) * players / kProcesses - i * players / kProcesses);
    }
    // Closed before the next fork, so that later processes don't hold this reading end open too.
    close(orders[0]);
    crowds[std::size_t(i)] = {orders[1], process};
  }

  UseTables();
  const TempFolder state("attack_crowd");
  World::Options options{.state = state};
  options.lobby.requests = 200;  // as in localserver/main.cpp
  World world(std::make_shared<IoLoop>(), options);
  const int port = world.LauncherPort();
  for (int i = 0; i < kProcesses; ++i)
    if (write(ports[1], &port, sizeof port) != sizeof port) return 1;

  Stage stage{world, crowds, done[0]};
  const auto report = [&](std::string_view name, std::string_view about) {
    // The two events in which players log in have the wider limit, 60 ms against 20 ms.
    const bool good = stage.longest <= (name == "enter" || name == "return" ? kMostOfLogins : kMost);
    std::printf("%-10s %5.1f ms%s  %s\n", name.data(), stage.longest * 1000, good ? "  " : " !", about.data());
    std::fflush(stdout);
    // Starts the measurement of the next event afresh.
    stage.longest = 0;
    return good;
  };
  stage.Await();
  int slow = !report("enter", "new players come, one after the other");
  std::printf("%zu players are online\n", world.lobby.Online().size());
  std::fflush(stdout);
  Age(world);
  stage.Turn(3);
  // Drops the turns spent on ageing the world, which belong to no event.
  stage.longest = 0;
  for (const Event& event : kEvents) {
    // An EVENT limits just this table: the arrival of the players has been measured in any case.
    if (!only.empty() && event.name != only) continue;
    event.run(stage);
    slow += !report(event.name, event.about);
  }
  // The players' processes wait for orders without end, so they are killed, all of them before the
  // first is waited for.
  for (const Crowd& one : crowds) kill(one.process, SIGKILL);
  for (const Crowd& one : crowds) waitpid(one.process, nullptr, 0);
  std::printf("%d of these have kept the loop busy for too long\n", slow);
  return slow > 0;
}
