#include "localserver/World.h"

#include "localserver/battle/Fights.h"
#include "localserver/http/HttpServer.h"
#include "localserver/lobby/TimeZone.h"
#include "net/codec/GameNetProtocolDefine.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "tables/store.h"

#include "base/Clock.h"
#include "base/Guard.h"

#include <cmath>
#include <filesystem>
#include <stdexcept>
#include <utility>

namespace localserver {
namespace {

// Runs before the other members of World are created: they send records and read tables.
std::shared_ptr<IoLoop> Prepare(std::shared_ptr<IoLoop> loop) {
  GameNetProtocolDefine::InitializeGameNetProtocolCM();
  GameNetProtocolDefine::InitializeGameNetProtocolSM();
  if (!TableSet::Game()) {
    const std::filesystem::path tables = "build/data/tables";
    if (!std::filesystem::exists(tables / "manifest.bytes"))
      throw std::runtime_error("there are no tables in " + tables.string() +
                               ": start in the project's folder, after it was built");
    TableSet::Publish(std::make_unique<TableSet>(tables));
  }
  return loop;
}

// By how much the calendar is ahead of the clock that is never corrected, in seconds.
double CalendarAhead() { return double(Clock::UnixMilliseconds()) / 1000 - Clock::Now(); }

}  // namespace

World::World(std::shared_ptr<IoLoop> turned, Options chosen)
    : loop(Prepare(std::move(turned))),
      options(std::move(chosen)),
      turnTime(loop),
      store(options.state),
      db(store.Db()),
      battleServer(loop, options.battle),
      lobby(*this, db, loop, options.seed),
      lobbyServer_(loop, options.lobby, turnTime) {
  for (LobbyFeature* feature : AllFeatures()) feature(lobby);
  lobbyServer_.entered = [zone = TimeZone()](Connection& player) {
    const std::int64_t now = Clock::UnixMilliseconds();
    player.Send(PROTO_ROOM_MAIN::TSM_READY{.serverid = 1,
                                           .version = "1.0",
                                           .servertime = std::uint32_t(now / 1000),
                                           .utc_offsets = zone,
                                           .milliseconds = std::uint32_t(now % 1000)});
  };
  lobbyServer_.other = [this](Connection& player, const MessageObject& message) { lobby.Receive(player, message); };
  lobbyServer_.left = [this](Connection& player) { lobby.Left(player); };
  const auto& [ip, port, socket] = options.launcher;
  launcher_ = std::make_unique<HttpServer>(
      loop, socket >= 0 ? socket : ListenAt(ip, port),
      [this](const HttpRequest& request) { return lobby.Answer(request); }, turnTime,
      [this](const std::string& path) { return lobby.LongestBody(path); });
  // Games follow the server's clock by the time in its probes. When it is corrected, they shouldn't wait for the next
  // one. This runs before the lobby's own timer, which may then begin another day.
  lobby.schedule.Every(1, [this, before = CalendarAhead()]() mutable {
    const double now = CalendarAhead();
    if (std::abs(now - std::exchange(before, now)) < 1) return;
    lobby.ForAll([this](const Player& player) { lobby.WhenReceived(player.role, [] {}); });
  });
  lobby.Start();
  Tidy();
  ShortenLog();
}

// Copying the database stops everything for a moment, with thousands of players for a second. While players are here,
// it is done on another thread.
void World::Tidy() {
  Guard("localserver::Store", [this] {
    if (HasPlayers()) store.Tidy(Busy());
  });
  lobby.schedule.At(Clock::Now() + Clock::kMinute, [this] { Tidy(); });
}

// Without any, a copy would only be in the way of the one that is made when the first have come.
bool World::HasPlayers() const { return db.First<int>("SELECT 1 FROM role LIMIT 1").has_value(); }

void World::Stop() {
  Guard("localserver::Store", [this] {
    if (HasPlayers()) store.CopyAtEnd();
  });
}

void World::ShortenLog() {
  bool soon = false;
  Guard("localserver::Store", [&] { soon = store.ShortenLog(); });
  lobby.schedule.At(Clock::Now() + (soon ? 0.02 : 1), [this] { ShortenLog(); });
}

World::~World() = default;

int World::LauncherPort() const { return launcher_->Port(); }

}  // namespace localserver
