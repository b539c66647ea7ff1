/*
 * Turns the command line into one Options value, then runs the server until a signal stops it or,
 * if a game started it, until nobody needs it any more. Each entry of kArguments holds its help
 * text and the function that stores its value, so parsing and help share one table. Run prepares
 * the process, claims the state folder, and then either deletes a player or builds the World and
 * turns its loop. Failures reach main as exceptions, and end as a line on standard error with exit
 * code 2.
 */
#include "base/Clock.h"
#include "base/Format.h"
#include "base/Guard.h"
#include "base/HostAndPort.h"
#include "base/Number.h"
#include "base/Split.h"
#include "localserver/ErrorLog.h"
#include "localserver/RunningServer.h"
#include "localserver/World.h"
#include "localserver/lobby/Accounts.h"

#include <poll.h>
#include <sys/resource.h>
#include <sys/signalfd.h>
#include <unistd.h>

#include <array>
#include <csignal>
#include <cstdio>
#include <random>
#include <stdexcept>

namespace {

using namespace localserver;

// These values apply where an argument is missing. -1 stands for a descriptor that wasn't handed
// over.
struct Options {
  World::Options world{.state = StateFolder(), .battle = {.udp = true}, .seed = 0, .machineCheats = false};
  int port = 8001;
  std::string deletes{};  // a player's name
  int lock = -1;          // if a game has started this server: the descriptor that locks the state folder
  std::array<int, 3> sockets{-1, -1, -1};  // the same: the sockets that listen already
  bool ofGame = false;
};

// Refuses negative numbers as well as text that isn't a number. The exception's text completes the
// sentence that main prints: "--port abc" gives "--port needs a number, see --help".
template <class T> T Number(std::string_view text) {
  const auto value = ReadNumber<T>(text);
  if (!value || *value < 0) throw std::invalid_argument("a number");
  return *value;
}
// The port 0 is only there for the parser, which is asked whether the text is an address at all.
// Launcher, lobby and battle all get the same one.
void Listen(Options& options, std::string_view ip) {
  if (!SocketHelper::ParseAddress(std::string(ip), 0).length) throw std::invalid_argument("an address such as 0.0.0.0");
  options.world.launcher.ip = options.world.lobby.ip = options.world.battle.ip = ip;
}
// The member is a template argument, so that each instance is a plain function that fits
// Argument::take. It sets the same value for lobby and battle, and leaves the launcher alone.
template <class T, T BadNetworkOptions::* Member> void Line(Options& options, std::string_view value) {
  options.world.lobby.line.*Member = options.world.battle.line.*Member = Number<T>(value);
}

// `take` is a plain function pointer, so lambdas in the table can't capture anything: they get all
// that they change through `options`. `value` is what the help and the error messages call the
// missing value.
struct Argument {
  std::string_view name, value, help;
  void (*take)(Options& options, std::string_view value);
};
constexpr Argument kArguments[] = {
    {"--listen", "IP",
     "0.0.0.0 admits players on the network, :: also over IPv6; by default only those on this machine", Listen},
    {"--port", "N", "the first of its three TCP ports, by default 8001; the third also uses UDP. 0: any free ones",
     [](Options& o, std::string_view v) {
       o.port = Number<int>(v);
       // The two ports after the first must exist too: 65533 leads to 65534 and 65535.
       if (o.port > 65533) throw std::invalid_argument("a number up to 65533");
     }},
    {"--state", "FOLDER", "where the players are stored; \"\": in memory only",
     [](Options& o, std::string_view v) { o.world.state = v; }},
    {"--cheats", "NAMES", "existing players who may cheat, such as Ann,Bob; \"*\": everybody, for tests",
     [](Options& o, std::string_view v) {
       ForEachPart(v, ",", [&](std::string_view name) { o.world.cheats.emplace(name); });
     }},
    {"--delete", "NAME", "delete this player with their account, and exit. Stop the server before",
     [](Options& o, std::string_view v) { o.deletes = v; }},
    {"--delay", "S", "simulate a slow network: delay in seconds, in each direction",
     Line<double, &BadNetworkOptions::delay>},
    {"--stall", "S", "simulate interruptions of up to this many seconds", Line<double, &BadNetworkOptions::stall>},
    {"--drop", "S", "close connections after this many seconds", Line<double, &BadNetworkOptions::drop>},
    {"--split", "N", "deliver data in pieces of up to this many bytes", Line<int, &BadNetworkOptions::split>},
    {"--udp", "0|1", "1 (default): battles use UDP where that works",
     [](Options& o, std::string_view v) { o.world.battle.udp = Number<int>(v) > 0; }},
    {"--lose", "N", "lose this percentage of UDP packets",
     [](Options&, std::string_view v) { UdpHost::loses = Number<double>(v) / 100; }},
    {"--game", "FDS", "internal: lock and sockets, when the game starts the server",
     [](Options& o, std::string_view v) {
       // "5,6,7,8" means lock 5, and sockets 6, 7 and 8 for launcher, lobby and battle, in the
       // order in which Run configures them. A part that can't be read becomes -1, as if it hadn't
       // been handed over.
       std::vector<int> all;
       ForEachPart(v, ",", [&](std::string_view part) { all.push_back(ReadNumber<int>(part).value_or(-1)); });
       if (all.size() != 4) throw std::invalid_argument("four numbers");
       o.lock = all[0];
       std::copy_n(all.begin() + 1, 3, o.sockets.begin());
       o.ofGame = o.world.machineCheats = true;
     }},
};

constexpr const char* kOperation = R"(
Start it in the project's folder: a systemd service needs that as its WorkingDirectory. SIGTERM and Ctrl+C stop it.
The state folder holds everything that players own; by default it is ~/.local/share/tarskwar-server. The project's folder
holds what you have set in data/server, and prices and rewards in data/tables. Keep and move both together: banned players,
for example, could return without their list.
  Backup:   stop the server, and save copy.db and the project's folder without build. While it runs, copy.db can be a day
            old: the server writes this complete copy when the first players have come, then once a day, and when it stops.
            copy.older.db is the one before it. The disk needs space for five databases; with less, there is only one
            copy, or none, and the server says so here.
  Restore:  stop the server, rename state.db, and put the backup there as copy.db. The server continues with that. Never
            overwrite state.db: files beside it belong to the old one, and would damage the backup.
            Put the project's folder back as a whole, not over the present one, and run tools/build play tarskwar there.
  Move:     stop the server, copy both folders, and run tools/build play tarskwar there. The user who runs the server must
            own the files. Under its new address, players' games recognise the server, and continue with their players.
  Update:   newer versions continue with the folder. If you return to an older one, it may refuse the database, and say so:
            restore copy.before-update.db, which the server has written before the update that changed the database.
            Games that are too old for the server ask for an update.
  Trouble:  a damaged database is kept as damaged-….db, and the server continues with the last copy and says so here.
  Players:  complaints.txt contains what players say about others, reports.txt the problems that they report.
  Accounts: players begin as guests, who are lost with their game's folder on their machine. "Link account" in the game's
            settings gives them a name and a password for any machine. Nobody can restore a forgotten password.
            Those who are banned can begin again as another guest: only a firewall keeps them out.
Files in data/server, such as banned.tsv, mails.tsv and notices.tsv, can be changed while it runs, and each explains itself.
A line that can't be used is named here at once, and left out. launcher.txt is a notice for the login screen,
maintenance.txt closes the server after a warning.
A firewall must let through its three TCP ports, and the last one for UDP. For players on the internet, a router must
forward the same ones to this machine.
Errors are written to standard error. Days begin at midnight in the machine's time zone: keep its clock synchronised.)";

// Printing data() with %s needs a terminating zero, which these views have because they come from
// string literals.
int Help() {
  std::puts("The game's server. Players keep what they have between its runs.");
  for (const auto& [name, value, help, take] : kArguments)
    std::printf("  %-8s %-6s  %s\n", name.data(), value.data(), help.data());
  std::puts(kOperation);
  return 0;
}

// The copy into a string adds the terminating zero that a string_view needn't have.
int Fail(std::string_view what) {
  std::fprintf(stderr, "tarskwar-server: %s\n", std::string(what).c_str());
  return 2;
}

// Calls `ready` when the descriptor can be read.
class Watch final : public IoLoop::Source {
public:
  Watch(int fd, std::function<bool()> ready) : fd_(fd), ready_(std::move(ready)) {}
  pollfd Wanted() override { return {fd_, POLLIN, 0}; }
  void Ready(short) override {
    // poll ignores negative descriptors, so the source may stay in the loop without waking it
    // again. This matters because the signal is never read from its descriptor, and a closed input
    // stays readable: either would end each wait at once.
    if (!ready_()) fd_ = -1;
  }

private:
  int fd_;
  const std::function<bool()> ready_;  // returns false to stop
};

// By default, a program may only have 1,024 open connections and files.
void TakeAllDescriptors() {
  // A process may raise its soft limit up to the hard one without special rights. If that fails,
  // the server goes on with the limit that it has.
  rlimit limit{};
  if (getrlimit(RLIMIT_NOFILE, &limit) != 0) return;
  limit.rlim_cur = limit.rlim_max;
  setrlimit(RLIMIT_NOFILE, &limit);
}

// Limits for all clients, so that none can use up all connections or CPU time. Battles limit the requests themselves.
void Protect(World::Options& world) {
  world.lobby.requests = 200;
  for (Server::Options* server : {&world.lobby, &world.battle}) {
    server->loginSeconds = 30;
    server->strangers = 32;
  }
}

// When this program and its tables were built: later after an update.
auto Built() {
  std::error_code none;
  // The path is kept from the first call, because the link names a deleted file once the program
  // has been replaced, while the kept path leads to the new one. Run therefore has to call this
  // once before its loop. With the error_code, a missing file gives a fixed time instead of an
  // exception.
  static const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe", none);
  return std::pair(std::filesystem::last_write_time(program, none),
                   std::filesystem::last_write_time("build/data/tables", none));
}

void LogErrors() {
  SetExceptionReport([](std::string_view context, std::string_view what) {
    // Made at the first report and then kept, so that all reports go through the same log.
    static ErrorLog log([](const std::string& line) {
      std::fprintf(stderr, "%s  %s\n", Clock::LocalText().substr(0, 19).c_str(), line.c_str());
    });
    log.Report(context, what);
  });
}

void Run(Options options) {
  LogErrors();
  std::signal(SIGPIPE, SIG_IGN);  // else the next error ends a server whose output went to a program that has exited
  TakeAllDescriptors();
  Protect(options.world);
  // Blocked signals don't end the process but make the descriptor from signalfd readable, so the
  // loop can finish its turn and the world can stop in order. Threads inherit the mask from their
  // creator, so it is set before the World is built.
  sigset_t signals;
  sigemptyset(&signals);
  sigaddset(&signals, SIGINT);
  sigaddset(&signals, SIGTERM);
  struct sigaction onHangup{};
  // Without a new action, this call only reads the present one.
  sigaction(SIGHUP, nullptr, &onHangup);
  if (onHangup.sa_handler != SIG_IGN) sigaddset(&signals, SIGHUP);  // nohup lets it outlive its terminal
  sigprocmask(SIG_BLOCK, &signals, nullptr);
  const int stopSignals = signalfd(-1, &signals, SFD_CLOEXEC);

  // A lock handed over by a game comes first; otherwise the server claims the folder itself. A
  // server in memory has no folder to claim, and goes on without.
  auto running = RunningServer::Inherited(options.lock);
  if (!running && !options.world.state.empty()) {
    // The server of a game that was just closed runs for kGrace longer.
    constexpr int kPatience = 15;  // s
    running = RunningServer::Take(options.world.state);
    if (!running) std::fprintf(stderr, "waiting for the server that uses %s to end\n", options.world.state.c_str());
    for (int second = 0; !running && second < kPatience; ++second) {
      pollfd stop{stopSignals, POLLIN, 0};
      // This is both the pause of a second between two tries and the check for a signal, which
      // ends the wait without an error.
      if (poll(&stop, 1, 1000) > 0) return;
      running = RunningServer::Take(options.world.state);
    }
    if (!running) throw std::runtime_error("it is still running: stop it, or close all games on this machine");
  }
  // Deleting comes after the folder is claimed, so that no other server is using it. The loop of
  // this World is never turned, and Stop comes before the message that reports success.
  if (!options.deletes.empty()) {
    World world(std::make_shared<IoLoop>(), options.world);
    if (!DeletePlayer(world.lobby, options.deletes))
      throw std::runtime_error(Format("there is no player {0}, so nobody was deleted", options.deletes));
    world.Stop();
    std::printf("%s is deleted. Older copies of the database contain them until these are replaced or deleted.\n",
                options.deletes.c_str());
    return;
  }
  // The port 8001 gives 8001, 8002 and 8003. 0 must stay 0 for all three, or the second and third
  // would ask for ports 1 and 2.
  const auto configure = [&](auto& server, int number) {
    server.port = options.port ? options.port + number : 0;
    server.socket = options.sockets[std::size_t(number)];
  };
  configure(options.world.launcher, 0);
  configure(options.world.lobby, 1);
  configure(options.world.battle, 2);
  const auto loop = std::make_shared<IoLoop>();
  World world(loop, options.world);
  const std::string& ip = options.world.launcher.ip;
  const std::string host = ip == "0.0.0.0" || ip == "::" ? "127.0.0.1" : ip;
  const std::string address = Format("{0}:{1}", HostForUrl(host), world.LauncherPort());
  if (running && !options.ofGame) running->Publish(address);
  std::printf("listening at %s\n", address.c_str());
  if (!options.ofGame && !options.world.state.empty())
    std::printf("players are stored in %s\n", absolute(options.world.state).lexically_normal().c_str());
  // Output to a pipe or file is buffered, so without this a reader might wait for the address in
  // vain.
  std::fflush(stdout);

  bool stop = false, alone = false;
  // The comma sets `stop` and then returns false, which ends the watch after the first signal.
  loop->Add(std::make_shared<Watch>(stopSignals, [&] { return stop = true, false; }));
  if (options.ofGame)
    loop->Add(std::make_shared<Watch>(STDIN_FILENO, [&] {
      char ignored[256];
      // read returns 0 once the other end has closed, and -1 on an error: both set `alone` and end
      // the watch. What arrives before that is thrown away.
      return !(alone = read(STDIN_FILENO, ignored, sizeof ignored) <= 0);
    }));
  // When the game that started this server exits, players of other windows can continue. kGrace: s without any players
  // before the server exits. After an update it doesn't wait, since the next game needs a new server.
  constexpr double kGrace = 10;
  const auto built = Built();
  // `busy` is the last time that there was a reason to stay. If the last player leaves at 100 s,
  // the server ends at the first check from 110 s on, unless someone returns before. Without a
  // game that started it, `alone` stays false and only a signal stops it.
  for (double busy = Clock::Now(); !stop;) {
    loop->Turn(1000);
    if (!alone || world.Busy())
      busy = Clock::Now();
    else
      stop |= Clock::Now() >= busy + kGrace || Built() != built;
  }
  world.Stop();
}

}  // namespace

int main(int count, char** texts) {
  Options options;
  for (int i = 1; i < count; ++i) {
    const std::string name = texts[i];
    if (name == "--help") return Help();
    const auto argument = std::ranges::find(kArguments, name, &Argument::name);
    if (argument == std::end(kArguments)) return Fail("unknown argument " + name + ", see --help");
    // Each argument but --help takes a value, so i moves on to it here; a name at the very end has
    // none.
    if (++i == count) return Fail(name + " needs " + std::string(argument->value) + ", see --help");
    try {
      argument->take(options, texts[i]);
    } catch (const std::invalid_argument& wanted) {
      return Fail(name + " needs " + wanted.what() + ", see --help");
    }
  }
  // Copied because the options are moved into Run, and the handler below still needs the folder.
  const std::filesystem::path state = options.world.state;
  try {
    Run(std::move(options));
  } catch (const std::exception& error) {
    // A full disk can show itself as quite different errors, so it is checked first and named as
    // the cause, with the original error in brackets.
    if (!state.empty() && IsFull(state))
      return Fail(Format("the disk of {0} is full ({1})", state.string(), error.what()));
    return Fail(error.what());
  }
}
