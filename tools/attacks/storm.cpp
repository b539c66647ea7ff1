// Players who send random data at any time to a running server:
//
//   attack_storm PORT PID SECONDS [SEED] [PLAYERS]
//
// Meanwhile an honest player logs in every 3 seconds, and the time is measured. PORT is the launcher's port, PID the
// server's process. Start the server with sanitizers: build/test/tarskwar-server --port 0
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_PING_PONG.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "protocol/PROTO_TEAM.h"
#include "tools/attacks/NetPlayer.h"
#include "tools/attacks/OddRecords.h"

#include <csignal>

namespace {

using namespace PROTO_CMD_TYPE;

struct Rows {
  std::vector<const proto::Command*> lobby, battle;
  Rows() {
    for (const proto::Area* area : proto::Areas())
      for (const proto::Command& row : area->commands)
        if (row.sender == proto::Sender::Client) (row.type >= CMD_TYPE_ARENA_MAIN ? battle : lobby).push_back(&row);
  }
};

struct Attacker {
  Attacker(int port, std::string name) : player(port, std::move(name)) {}

  NetPlayer player;
  int pings = 0;
  bool forgotten = false;  // a failed login ends the previous one

  void Enter() {
    forgotten = false;
    pings = 0;
    if (player.Login() && Below(10)) player.Enter();
  }
  Truth Knows() const {
    Truth truth{.frame = player.frame, .own = player.own, .vehicles = player.computes};
    truth.texts = {player.id, "1", "2", "3", player.name};
    truth.oddness = 2 << Below(5);
    if (player.vehicles.empty()) return truth;
    const auto& [id, vehicle] =
        *std::next(player.vehicles.begin(), std::ptrdiff_t(Below(std::uint32_t(player.vehicles.size()))));
    truth.vehicles.push_back(id);
    truth.x = vehicle.x;
    truth.y = vehicle.y;
    truth.z = vehicle.z;
    return truth;
  }
  bool Fights() const { return player.battle.link && !player.battle.closed; }

  int Send(const Rows& all) {
    const Truth truth = Knows();
    int sent = 0;
    for (int n = 0; n < 20; ++n) {
      const bool toBattle = Fights() && Below(3);
      const auto& rows = toBattle ? all.battle : all.lobby;
      const auto package = OddPackage(*rows[Below(std::uint32_t(rows.size()))], truth);
      if (package.empty()) continue;
      const bool login = package[2] == CMD_TYPE_ROOM_MAIN && package[3] == PROTO_ROOM_MAIN::CM_LOGIN;
      const bool quits = package[2] == CMD_TYPE_ARENA_LOGIC && package[3] == PROTO_ARENA_LOGIC::CM_QUIT;
      if ((login && Below(100)) || (quits && Below(200))) continue;
      forgotten |= login;
      sent += (toBattle ? player.battle : player.lobby).Raw(package);
    }
    player.lobby.Send(PROTO_PING_PONG::TCM_PING{.clt_tick = 1});
    ++pings;
    return sent;
  }

  int Fight() {  // returns 1 if the player has joined another battle
    if (Fights()) {
      if (Below(3000) == 0) {
        player.battle.link->Close(CloseFlag::Local);
        player.battle.closed = true;
      }
    } else if (player.Called()) {
      player.lobby.received.clear();
      pings = 0;
      return player.Join();
    } else if (Below(100) == 0) {
      player.lobby.Send(CMD_TYPE_SOCIAL_TEAM, PROTO_TEAM::CM_TEAM_EXIT);
      if (Below(3))
        player.AskForBattle(101 + 100 * (Below(2) ? 0 : Below(9)));
      else
        player.TestDrive(110024 + Below(20));
    }
    return 0;
  }
};

}  // namespace

int main(int count, char** texts) {
  if (count < 4) return std::puts("attack_storm PORT PID SECONDS [SEED] [PLAYERS]"), 2;
  const int port = std::atoi(texts[1]), process = std::atoi(texts[2]);
  const double end = Clock::Now() + std::atof(texts[3]);
  sRandom.seed(count > 4 ? std::uint32_t(std::atoi(texts[4])) : 1);
  std::signal(SIGPIPE, SIG_IGN);
  SharedLoop();
  const Rows rows;
  std::vector<std::unique_ptr<Attacker>> attackers;
  for (int i = 0; i < (count > 5 ? std::atoi(texts[5]) : 8); ++i)
    attackers.push_back(std::make_unique<Attacker>(port, "Storm" + std::to_string(i)));
  long sent = 0, battles = 0, lost = 0;
  int honest = 0, refused = 0;
  double slowest = 0, nextHonest = Clock::Now() + 2;
  while (Clock::Now() < end && MemoryOf(process)) {
    for (auto& one : attackers) {
      NetPlayer& player = one->player;
      if (!player.lobby.link || player.lobby.closed || one->forgotten || Below(4000) == 0) {
        lost += player.lobby.link && player.lobby.closed;
        one->Enter();
        continue;
      }
      if (player.lobby.Count(9, 1) < one->pings) continue;  // waits until the server has read the last ones
      sent += one->Send(rows);
      battles += one->Fight();
      if (player.lobby.received.size() > 2000) {
        player.lobby.received.clear();
        one->pings = 0;
      }
      if (player.battle.received.size() > 5000) player.battle.received.clear();
    }
    NetPlayer::Turn(1);
    if (Clock::Now() < nextHonest) continue;
    const double start = Clock::Now();
    NetPlayer ann(port, "Honest" + std::to_string(honest + refused));
    if (ann.Login() && ann.Enter()) {
      ++honest;
    } else {
      ++refused;
      std::printf("after %.1f s %s isn't let in; they received", Clock::Now() - start, ann.name.c_str());
      for (const MessageObject& one : ann.lobby.received) std::printf(" %u/%u", one.CmdType, one.Cmd);
      std::printf("%s\n", ann.lobby.closed ? ", and the line is dead" : "");
    }
    slowest = std::max(slowest, Clock::Now() - start);
    nextHonest = Clock::Now() + 3;
    if (ann.lobby.link) ann.lobby.link->Close(CloseFlag::Local);
  }
  const long memory = MemoryOf(process);
  std::printf(
      "%s: %ld packets, %ld battles, %ld connections lost; honest players: %d got in within %.2f s, %d didn't; %ld "
      "MB\n",
      memory ? "alive" : "THE SERVER IS GONE", sent, battles, lost, honest, slowest, refused, memory);
  std::fflush(stdout);
  std::_Exit(!memory || refused);
}
