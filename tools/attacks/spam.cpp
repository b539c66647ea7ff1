// What do others get if modified games repeat a request as fast as they can?
//
//   attack_spam [SECONDS] [REQUEST]
//
// Fifteen players send each request of the lobby, with others of its kind in between, since some only work in turn.
// Vera is their friend, a member of their guild, and in their team or room, then in their battle. She must not get more
// than 20 messages a second because of a request, apart from how vehicles drive and aim. Everything runs in one
// process; SECONDS of its simulated time for each request are 20 by default. REQUEST: only those whose name contains
// it, such as TEAM_READY or 151/.
#include "base/Guard.h"
#include "localserver/battle/ActionHash.h"
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/match/Teams.h"
#include "net/codec/SerializeUtil.h"
#include "protocol/PROTO_ARENA_LOADING.h"
#include "protocol/PROTO_ARMY_FRAME.h"
#include "protocol/PROTO_FRAME_SyncAction.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/OddRequests.h"
#include "tests/rig/Tables.h"
#include "tools/attacks/OddRecords.h"

#include <cstdio>
#include <cstdlib>
#include <deque>
#include <map>
#include <string_view>

using namespace localserver;

namespace {

constexpr int kAttackers = 15;
constexpr double kStep = 0.05, kMost = 20;  // s; messages a second
constexpr int kAStep = 2;                   // requests of each player

enum class Together { InNoTeam, InATeam, InARoom };
constexpr const char* kWhere[] = {"", " in a team", " in a room"};

class Attack {
public:
  Attack() : vera_(world_, "Vera") {
    for (int i = 0; i < kAttackers; ++i) clients_.emplace_back(world_, "Eve " + std::to_string(i));
    for (const Player& player : world_.lobby.Online()) {
      odd_.Prepare(player);
      if (player.Name() != "Vera") attackers_.push_back(player);
    }
  }

  // Returns how many messages a second Vera has got.
  double Repeat(OddRequests::Command command, Together where, double seconds) {
    constexpr OddRequests::Command kLeave{PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM, PROTO_TEAM::CM_TEAM_EXIT},
        kExpel{PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM, PROTO_TEAM::CM_TEAM_EXPEL};
    std::vector<OddRequests::Command> others;
    for (const auto& other : odd_.Commands())
      if (other.first == command.first && other != command && !odd_.IsRare(other) && other != kLeave && other != kExpel)
        others.push_back(other);
    Gather(where);
    got.clear();
    const auto send = [&](const Player& player) {
      if (!others.empty() && odd_.Below(3) == 0) {
        if (const auto request = odd_.NextOf(others[odd_.Below(others.size())], player.role))
          world_.lobby.Serve(player.role, *request);
      } else if (const auto request = odd_.NextOf(command, player.role)) {
        counts_ = true;
        world_.lobby.Serve(player.role, *request);
        counts_ = false;
      }
    };
    double passed = 0;
    const auto rate = [&] {
      double sum = 0;
      for (const auto& [what, times] : got) sum += double(times);
      return sum / passed;
    };
    // What stays below the limit at the beginning, when everything may come at once, needn't be tried for longer.
    for (constexpr double kFirst = 1; passed < seconds && (passed < kFirst || rate() > kMost); passed += kStep) {
      for (const Player& player : attackers_)
        for (int i = 0; i < kAStep; ++i) send(player);
      clock_.Advance(kStep);
      counts_ = true;  // what was sent later
      for (int i = 0; i < 3; ++i) world_.loop->Turn(0);
      counts_ = false;
    }
    return rate();
  }

  std::map<OddRequests::Command, long> got;  // by Vera

  std::vector<OddRequests::Command> Commands() const { return odd_.Commands(); }
  std::string NameOf(OddRequests::Command command) const {
    return odd_.NameOf(MessageObject::New(command.first, command.second));
  }

private:
  // Nobody's game gets anything while they attack: it is only counted.
  MessageFilter Filter() {
    return [this, isVera = connections_++ == 0](MessageObject message, bool sent) -> std::vector<MessageObject> {
      if (sent && isVera && counts_) ++got[{std::uint8_t(message.CmdType), std::uint8_t(message.Cmd)}];
      if (attacks_) return {};
      return {std::move(message)};
    };
  }
  World::Options Options() {
    World::Options options;
    options.lobby.filter = [this] { return Filter(); };
    return options;
  }

  void Gather(Together where) {
    attacks_ = false;
    Lobby& lobby = world_.lobby;
    Player vera = lobby.Of(1), leader = attackers_.front();
    Teams& teams = lobby.Part<Teams>();
    for (const Player& player : lobby.Online()) lobby.Part<Fights>().battles.Leave(player.Uid());
    clock_.Advance(30);  // rate limits have recovered
    for (LobbyClient* client : All()) {
      client->Turn();
      client->Forget();
    }
    lobby.Do("friends and a guild", [&] {
      world_.db.Run("DELETE FROM blocked");
      world_.db.Run("DELETE FROM fighting");
      world_.db.Run("INSERT OR IGNORE INTO friend SELECT a.id, b.id FROM role a, role b WHERE a.id <> b.id");
      world_.db.Run(
          "INSERT OR IGNORE INTO guild (id, name, level, join_set, join_level, join_vip, created) VALUES "
          "(1001, 'Guild', 5, ?, 0, 0, 0)",
          PROTO_ARMY_FRAME::eJoinSet_Immediate);
      world_.db.Run(
          "INSERT OR REPLACE INTO guild_member (role, guild, job, joined) SELECT id, 1001, CASE id WHEN ? "
          "THEN ? WHEN 1 THEN ? ELSE ? END, 0 FROM role",
          leader.role, PROTO_ARMY_FRAME::eArmyJob_Master, PROTO_ARMY_FRAME::eArmyJob_Normal,
          PROTO_ARMY_FRAME::eArmyJob_ViceMaster);
    });
    for (Player player : lobby.Online())
      if (teams.Of(player.role)) lobby.Do("leaving a team", [&] { teams.Exit(player); });
    if (where != Together::InNoTeam) {
      lobby.Do("a team", [&] {
        if (where == Together::InATeam) return teams.Create(leader, 101);
        teams.CreateRoom(leader,
                         {.RoomName = "Room", .RoleNum = 12, .MatchModeID = 212, .BattleMode = 1, .bWarchWar = true});
      });
      lobby.Do("a way into it", [&] { teams.Open(leader, 7); });
      for (Player player : lobby.Online())
        if (player.role != leader.role) lobby.Do("joining", [&] { teams.Join(player, leader.Uid(), 7, ""); });
      if (!teams.Of(vera.role)) std::puts("Vera isn't in the team");
    }
    for (LobbyClient* client : All()) client->Turn();
    attacks_ = true;
  }
  std::vector<LobbyClient*> All() {
    std::vector<LobbyClient*> all{&vera_};
    for (LobbyClient& client : clients_) all.push_back(&client);
    return all;
  }

  Clock::Stepped clock_;
  int connections_ = 0;
  bool attacks_ = false, counts_ = false;
  World world_{std::make_shared<IoLoop>(), Options()};
  LobbyClient vera_;
  std::deque<LobbyClient> clients_;
  OddRequests odd_{world_, 1};
  std::vector<Player> attackers_;
};

// ---- battles

struct Client final : BattleClient {
  void Send(std::span<const std::uint8_t> package) override {
    if (counts) ++got[{package[2], package[3]}];
  }
  void Close() override { closed = true; }
  bool counts = false, closed = false;
  std::map<OddRequests::Command, long> got;
};

// The same in a battle. Random values are often refused, and players who send too many of these are thrown out.
double RepeatInBattle(const proto::Command& row, double seconds, Client& vera) {
  constexpr EBattleMode kRules = EBattleMode::EBattleModeNormal;
  BattlePlan plan{.map = BattleMaps::Any(kRules), .mode = kRules, .seconds = 1000, .countdown = 1};
  for (int i = 0; i <= kAttackers; ++i)
    plan.seats.push_back({.role = std::to_string(i), .camp = std::uint32_t(i % 2), .vehicle = VehicleOf(110024)});
  Battle battle("battle", std::move(plan), 1);
  battle.quit = [&](Seat& seat) { battle.Dismiss(seat); };
  std::deque<Client> clients(kAttackers);
  const auto say = [&](Seat& seat, Client& client, std::uint8_t type, int command) {
    battle.Receive(seat, MessageObject::New(type, command), client);
  };
  const auto enter = [&](int i) {
    using namespace PROTO_CMD_TYPE;
    Seat* const seat = battle.SeatOf(std::to_string(i));
    if (!seat) return;
    Client& client = i ? clients[std::size_t(i - 1)] : vera;
    client.closed = false;
    battle.Enter(*seat, client);
    say(*seat, client, CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::CM_SCENE_LOAD_OVER);
    say(*seat, client, CMD_TYPE_ARENA_ACTION, PROTO_FRAME_SyncAction::CM_FRAME_PREPARE);
  };
  double now = 0;
  battle.Step(now);
  for (int i = 0; i <= kAttackers; ++i) enter(i);
  for (; now < 2; now += kStep) battle.Step(now);
  vera.got.clear();
  const auto send = [&](int i) {
    Seat* const seat = battle.SeatOf(std::to_string(i));
    Client& client = clients[std::size_t(i - 1)];
    if (!seat || client.closed) return;
    const Truth truth{.frame = battle.Frame(),
                      .own = seat->id,
                      .vehicles = {seat->id, 1 + Below(kAttackers + 1)},
                      .x = seat->place.x,
                      .y = seat->place.y,
                      .z = seat->place.z,
                      .oddness = 1000};
    const auto package = OddPackage(row, truth);
    const auto message = package.size() < 4 ? std::nullopt
                                            : NetProtocolManager::DeserializeMessageObject(
                                                  SerializeUtil::BytesToTPACK_HEAD(std::span(package).first<4>()),
                                                  std::span(package).subspan(4), proto::Sender::Client);
    vera.counts = true;
    if (message) battle.Receive(*seat, *message, client);
    vera.counts = false;
  };
  for (const double end = now + seconds; now < end; now += kStep) {
    for (int i = 1; i <= kAttackers; ++i)
      for (int n = 0; n < kAStep; ++n) send(i);
    say(*battle.SeatOf("0"), vera, PROTO_CMD_TYPE::CMD_TYPE_ARENA_ACTION, PROTO_FRAME_SyncAction::CM_NO_ACTION);
    battle.Step(now);
  }
  double sum = 0;
  for (const auto& [what, times] : vera.got) sum += double(times);
  return sum / seconds;
}

struct Verdict {
  int tried = 0, faults = 0;
  double most = 0;  // messages a second
  std::string worst;

  void Add(const std::string& request, double rate, const std::map<OddRequests::Command, long>& got) {
    if (rate > most) {
      most = rate;
      worst = request;
    }
    if (rate <= kMost) return;
    ++faults;
    std::printf("%s: %.0f messages a second:", request.c_str(), rate);
    for (const auto& [what, times] : got) std::printf(" %d/%d*%ld", what.first, what.second, times);
    std::puts("");
    std::fflush(stdout);
  }
};

}  // namespace

int main(int count, char** texts) {
  const double seconds = count > 1 ? std::atof(texts[1]) : 20;
  const std::string_view only = count > 2 ? texts[2] : "";
  UseTables();
  SetExceptionReport([](std::string_view, std::string_view) {});
  Attack attack;
  Verdict verdict;
  for (const auto& command : attack.Commands()) {
    const std::string name = attack.NameOf(command);
    if (name.find(only) == name.npos) continue;
    ++verdict.tried;
    const bool isForTeams =
        command.first == PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM || command.first == PROTO_CMD_TYPE::CMD_TYPE_MATCH;
    for (const Together where : {Together::InARoom, Together::InATeam, Together::InNoTeam}) {
      if (where != Together::InARoom && !isForTeams) continue;
      const double rate = attack.Repeat(command, where, seconds);
      verdict.Add(name + kWhere[int(where)], rate, attack.got);
    }
  }
  for (const proto::Area* area : proto::Areas())
    for (const proto::Command& row : area->commands) {
      using namespace PROTO_CMD_TYPE;
      const bool isDriving = row.type == CMD_TYPE_ARENA_ACTION && RelayedAs(row.command);
      const std::string name = Format("{0}/{1}", int(row.type), row.name);
      if (row.sender != proto::Sender::Client || row.type < CMD_TYPE_ARENA_LOADING ||
          row.type > CMD_TYPE_ARENA_ACTION || isDriving || name.find(only) == name.npos)
        continue;
      ++verdict.tried;
      Client vera;
      const double rate = RepeatInBattle(row, seconds, vera);
      verdict.Add(name + " in a battle", rate, vera.got);
    }
  std::printf("%d requests, %d of them send too much; the most are %.0f messages a second: %s\n", verdict.tried,
              verdict.faults, verdict.most, verdict.worst.c_str());
  std::fflush(stdout);
  std::_Exit(verdict.faults > 0 || verdict.most == 0);  // skips all destructors
}
