#pragma once

#include "base/Clock.h"
#include "net/codec/GameNetProtocolDefine.h"
#include "net/codec/NetProtocolManager.h"
#include "net/session/NetLink.h"
#include "protocol/PROTO_ARENA_LOADING.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_ARENA_MAIN.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FRAME_SyncAction.h"
#include "protocol/PROTO_MATCH.h"
#include "protocol/PROTO_PING_PONG.h"
#include "protocol/PROTO_ROLE.h"
#include "protocol/PROTO_ROLEABSTRACT.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "protocol/PROTO_TEAM.h"
#include "tables/enums.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <functional>
#include <map>
#include <memory>
#include <nlohmann/json.hpp>
#include <set>
#include <string>
#include <thread>
#include <utility>
#include <vector>

using Json = nlohmann::ordered_json;

// In MB, without what the system can read again from files; 0 if the process has ended.
inline long MemoryOf(int process) {
  std::ifstream status("/proc/" + std::to_string(process) + "/status");
  for (std::string line; std::getline(status, line);)
    if (line.starts_with("RssAnon:")) return std::atol(line.c_str() + 8) >> 10;
  return 0;
}

// Gives a socket an address of its own, since the server limits what each may do. `number`: any. False: it has one.
inline bool BindTo(unsigned number, int fd) {
  const sockaddr_in from{.sin_family = AF_INET,
                         .sin_port = 0,
                         .sin_addr = {htonl(0x7F010000u + number % 60'000 + 1)},  // 127.1.0.1 …
                         .sin_zero = {}};
  return bind(fd, reinterpret_cast<const sockaddr*>(&from), sizeof from) == 0;
}
inline int SocketAt(unsigned number) {
  const int fd = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  if (!BindTo(number, fd)) std::perror("bind");
  return fd;
}

inline std::string Http(int port, const std::string& path, const std::string& body, int seconds = 10,
                        unsigned address = 0) {
  const int fd = SocketAt(address);
  sockaddr_in to{.sin_family = AF_INET,
                 .sin_port = htons(std::uint16_t(port)),
                 .sin_addr = {htonl(INADDR_LOOPBACK)},
                 .sin_zero = {}};
  const timeval longest{seconds, 0};
  setsockopt(fd, SOL_SOCKET, SO_RCVTIMEO, &longest, sizeof longest);
  std::string answer;
  if (connect(fd, reinterpret_cast<sockaddr*>(&to), sizeof to) == 0) {
    const std::string text =
        "POST " + path + " HTTP/1.1\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
    for (std::size_t at = 0; at < text.size();) {
      const ssize_t count = send(fd, text.data() + at, text.size() - at, MSG_NOSIGNAL);
      if (count <= 0) break;
      at += std::size_t(count);
    }
    char buffer[65536];
    for (ssize_t count; (count = recv(fd, buffer, sizeof buffer, 0)) > 0;) answer.append(buffer, std::size_t(count));
  }
  close(fd);
  return answer;
}

inline Json Ask(int port, const std::string& path, const Json& body, unsigned address = 0) {
  const std::string answer = Http(port, path, body.dump(), 10, address);
  const std::size_t start = answer.find("\r\n\r\n");
  Json json = start == answer.npos ? Json() : Json::parse(answer.substr(start + 4), nullptr, false);
  return json.is_object() ? json : Json::object();
}

// All players of a program share one event loop: the one that waits runs it for all.
inline std::shared_ptr<IoLoop> SharedLoop() {
  static const auto loop = [] {
    GameNetProtocolDefine::InitializeGameNetProtocolCM();
    GameNetProtocolDefine::InitializeGameNetProtocolSM();
    return std::make_shared<IoLoop>();
  }();
  return loop;
}

// A connection that stores the messages that it has received.
class NetLine {
public:
  void Connect(int port, bool udp = false) {
    if (link) link->Close(CloseFlag::Local);  // the server refuses clients with too many open connections
    link = NetLink::Connect(SharedLoop(), "127.0.0.1", port, udp);
    received.clear();
    closed = false;
  }
  template <class T>
  requires requires { &T::kRecord; }
  bool Send(T record) {
    return Send(NetProtocolManager::MessageOf(std::move(record)));
  }
  template <class Type, class Command> bool Send(Type type, Command command) {
    return Send(MessageObject::New(type, command));
  }
  bool Send(const MessageObject& message) {
    return link && link->Send(NetProtocolManager::SerializeMessageObject(message));
  }
  bool Raw(std::vector<std::uint8_t> package) { return link && link->Send(std::span(package)); }

  void Take() {
    if (!link) return;
    link->Take(news_);
    closed |= news_.closed;
    for (auto& one : news_.messages) {
      if (onMessage) onMessage(one.message);
      if (keeps) received.push_back(std::move(one.message));
    }
  }
  int Count(std::uint32_t type, std::uint32_t command) const {
    return int(std::ranges::count_if(received, [=](const MessageObject& one) { return one.Is(type, command); }));
  }
  bool Received(std::uint32_t type, std::uint32_t command) const { return Count(type, command) > 0; }
  template <class T> std::shared_ptr<const T> Last() const {
    for (auto one = received.rbegin(); one != received.rend(); ++one)
      if (auto record = one->Rec<T>()) return record;
    return nullptr;
  }

  std::shared_ptr<NetLink> link;
  std::vector<MessageObject> received;
  std::function<void(const MessageObject&)> onMessage;
  bool closed = false, keeps = true;

private:
  NetLink::News news_;
};

// A player without a game, connected to a running tarskwar-server.
class NetPlayer {
public:
  NetPlayer(int launcherPort, std::string ofName) : port(launcherPort), name(std::move(ofName)) { All().insert(this); }
  ~NetPlayer() { All().erase(this); }
  NetPlayer(const NetPlayer&) = delete;

  // ---- lobby
  bool Login() {
    const auto address = unsigned(std::hash<std::string>()(name) % 60'000);
    const Json account =
        Ask(port, "/account_login", {{"login_data", {{"uid", name}, {"token", "secret of " + name}}}}, address);
    if (!account.contains("login_data")) return false;
    id = account["login_data"]["UserID"];
    const std::string session = account["login_data"]["session"];
    const Json gateway = Ask(port, "/gateway", {{"session", session}});
    if (!gateway.contains("gates")) return false;
    lobbyPort_ = int(gateway["gates"][0]["port"]);
    lobby.Connect(lobbyPort_);
    if (!Until([this] { return lobby.Received(PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::SM_READY); }))
      return false;
    login = Json{{"session", session}}.dump();
    lobby.Send(PROTO_ROOM_MAIN::TCM_LOGIN{.login_data = login});
    if (!Until([this] { return lobby.Last<PROTO_ROOM_MAIN::TSM_LOGIN>() != nullptr; })) return false;
    return lobby.Last<PROTO_ROOM_MAIN::TSM_LOGIN>()->Error == 0;
  }
  bool Enter() {
    using namespace PROTO_CMD_TYPE;
    const auto entered = [this] { return lobby.Received(CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::SM_DATA_END); };
    const auto isNew = [this] { return lobby.Received(CMD_TYPE_ROLE, PROTO_ROLE::SM_NO_ROLE); };
    lobby.received.clear();
    lobby.Send(CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::CM_READY);
    if (!Until([&] { return entered() || isNew(); })) return false;
    if (entered()) return true;
    lobby.Send(PROTO_ROLE::TCM_CREATE_ROLE{.RoleName = name});
    return Until(entered);
  }

  // ---- battle
  bool AskForBattle(std::uint32_t mode = 101, std::uint32_t vehicle = 0) {
    return lobby.Send(PROTO_TEAM::TCM_TEAM_CREATE_ALONE{.StdModeID = mode, .VehicleID = vehicle});
  }
  bool TestDrive(std::uint32_t vehicle = 0) {
    return lobby.Send(
        PROTO_MATCH::TCM_ROOM_MATCH_ENTER{.ShipID = vehicle, .Mode = std::uint32_t(EMatchMode::EMatchModeTestDrive)});
  }
  bool Called() {  // the server has sent the battle's address
    const auto take = [this](const auto& call) {
      if (call.addresss.empty()) return false;
      battleId_ = call.battle_id;
      code_ = call.check_code;
      battlePort_ = int(call.addresss[0].port);
      return true;
    };
    for (auto one = lobby.received.rbegin(); one != lobby.received.rend(); ++one) {
      if (const auto call = one->Rec<PROTO_TEAM::TSM_TEAM_FIGHT_START>()) return take(*call);
      if (const auto call = one->Rec<PROTO_MATCH::TSM_ROOM_FIGHT_START>()) return take(*call);
    }
    return false;
  }
  int BattlePort() const { return battlePort_; }
  int LobbyPort() const { return lobbyPort_; }
  bool BeginTestDrive() {
    return TestDrive() && Until([this] { return Called(); });
  }
  bool Join(bool udp = false) {
    using namespace PROTO_ARENA_LOGIC;
    using namespace PROTO_CMD_TYPE;
    own = 0;
    battle.onMessage = [this](const MessageObject& message) { Learn(message); };
    battle.Connect(battlePort_, udp);
    if (!Until([this] { return battle.Received(CMD_TYPE_ARENA_MAIN, PROTO_ARENA_MAIN::SM_ARENA_READY); })) return false;
    battle.Send(PROTO_ARENA_MAIN::TCM_LOGIN{.battleid = battleId_, .roleid = id, .token = code_});
    if (!Until([this] { return battle.Last<PROTO_ARENA_MAIN::TSM_LOGIN>() != nullptr; })) return false;
    if (battle.Last<PROTO_ARENA_MAIN::TSM_LOGIN>()->error) return false;
    battle.Send(CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::CM_SCENE_LOAD_OVER);
    if (!Until([this] { return own != 0; })) return false;
    battle.Send(CMD_TYPE_ARENA_ACTION, PROTO_FRAME_SyncAction::CM_FRAME_PREPARE);
    return true;
  }

  // ---- time
  template <class F> static bool Until(F good, double seconds = 10) {
    for (const double end = Clock::Now() + seconds; !good() && Clock::Now() < end;) Turn(5);
    return good();
  }
  static void Turn(int milliseconds = 5) {
    SharedLoop()->Turn(milliseconds);
    for (NetPlayer* one : std::vector(All().begin(), All().end())) {
      one->lobby.Take();
      one->battle.Take();
      if (one->battle.link && Clock::Now() - one->beat_ > 1) one->Beat();
    }
  }

  const int port;
  const std::string name;
  std::string id, login;  // login: for the lobby
  NetLine lobby, battle;
  int frame = 0;          // of the battle
  std::uint32_t own = 0;  // the player's vehicle
  std::map<std::uint32_t, PROTO_ARENA_LOGIC::TVehicleInfo> vehicles;
  std::vector<std::uint32_t> computes;  // the vehicles that this player's client would control

private:
  static std::set<NetPlayer*>& All() {
    static std::set<NetPlayer*> all;
    return all;
  }
  void Beat() {  // connections that are silent for 5 s are closed
    beat_ = Clock::Now();
    PROTO_FRAME_SyncAction::CSNoAction beat;
    beat.baseinfo.Make() = {.player_guid = std::int32_t(own)};
    beat.particulData.Make();
    battle.Send(beat);
  }
  void Learn(const MessageObject& message) {
    using namespace PROTO_ARENA_LOGIC;
    const auto put = [this](const TVehicleInfo& vehicle) { vehicles[vehicle.RemoteID] = vehicle; };
    if (const auto born = message.Rec<TSM_NEW_LOCAL_PLAYER>()) {
      own = born->vehicle->RemoteID;
      put(*born->vehicle);
    }
    if (const auto born = message.Rec<TSM_NEW_REMOTE_PLAYER>()) put(*born->vehicle);
    if (const auto turn = message.Rec<PROTO_FRAME_SyncAction::SCNoAction>())
      frame = turn->baseinfo->lock_step_turnID * 4;
    if (const auto list = message.Rec<PROTO_FRAME_SyncAction::SCRegistAICollide>())
      computes.assign(list->aiGUIDList.begin(), list->aiGUIDList.end());
    if (const auto at = message.Rec<PROTO_FRAME_SyncAction::SCSyncLOcationAction>()) {
      auto& vehicle = vehicles[std::uint32_t(at->baseinfo->player_guid)];
      vehicle.x = at->particulData->pos->x;
      vehicle.y = at->particulData->pos->y;
      vehicle.z = at->particulData->pos->z;
    }
  }

  std::string battleId_, code_;
  int battlePort_ = 0, lobbyPort_ = 0;
  double beat_ = 0;
};

// What an honest player notices while somebody attacks the server.
struct Experience {
  double launcher = 0, lobby = 0, frame = 0;  // s: the longest waits for their answers and for the battle's next frame
  long memory = 0;                            // MB that the server has grown by
  bool thrownOut = false, serverIsGone = false;

  bool IsGood(long mostMemory) const {
    return launcher < 1 && lobby < 1 && frame < 1 && memory < mostMemory && !thrownOut && !serverIsGone;
  }
  std::string Text() const {
    char text[120];
    std::snprintf(text, sizeof text, "launcher %.2f s, lobby %.2f s, frames %.2f s, %ld MB more%s", launcher, lobby,
                  frame, memory,
                  serverIsGone ? "; the server has crashed"
                  : thrownOut  ? "; the player was thrown out"
                               : "");
    return text;
  }
};

// The player stays in their battle, uses the lobby, and asks the launcher. `process`: the server's.
inline Experience PlayUntil(double end, NetPlayer& player, int process) {
  Experience experience;
  const long before = MemoryOf(process);
  std::thread launcher([&] {
    while (Clock::Now() < end) {
      const double asked = Clock::Now();
      Http(player.port, "/refresh_groups", "{}", 30);
      experience.launcher = std::max(experience.launcher, Clock::Now() - asked);
      usleep(100'000);
    }
  });
  double lastFrame = Clock::Now(), asked = 0;
  for (int frame = player.frame; Clock::Now() < end && !experience.thrownOut;) {
    NetPlayer::Turn(5);
    if (std::exchange(frame, player.frame) != player.frame) lastFrame = Clock::Now();
    experience.frame = std::max(experience.frame, Clock::Now() - lastFrame);
    if (asked > 0) experience.lobby = std::max(experience.lobby, Clock::Now() - asked);
    if (asked == 0 || player.lobby.Last<PROTO_PING_PONG::TSM_PONG>()) {
      player.lobby.received.clear();
      player.lobby.Send(PROTO_ROLEABSTRACT::TCM_ROLEABSTRACT_REQUEST{.RoleID = player.id});
      player.lobby.Send(PROTO_PING_PONG::TCM_PING{.clt_tick = 1});
      asked = Clock::Now();
    }
    player.battle.received.clear();
    experience.memory = std::max(experience.memory, MemoryOf(process) - before);
    experience.thrownOut = player.battle.closed || player.lobby.closed;
  }
  launcher.join();
  experience.serverIsGone = !MemoryOf(process);
  return experience;
}
