#pragma once

#include "base/Clock.h"
#include "base/Format.h"
#include "localserver/World.h"
#include "localserver/http/Json.h"
#include "net/session/NetLink.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ROLE.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "protocol/tables.h"
#include "tests/rig/Meanings.h"

#include <gtest/gtest.h>

#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

// A client without a game, for tests of server features. It sends and receives records, and runs the server's event
// loop while it waits.
//
//   localserver::World world(std::make_shared<IoLoop>(), {});
//   LobbyClient ann(world, "Ann");  // a new player, in the lobby
//   ann.Send(TCM_MINE{.id = 3});
//   EXPECT_EQ(ann.Await<TSM_MINE>().count, 1);
class LobbyClient {
public:
  // `host`: the address that the client connects to. With 127.0.0.2, the server sees another client address, if it
  // listens there.
  LobbyClient(localserver::World& world, const std::string& name, std::string host = "127.0.0.1")
      : name(name), world_(world), host_(std::move(host)) {
    Login();
    Enter();
  }

  // Login gets a new session, as when the game starts; Connect reuses the last one, as after a lost connection.
  void Login() {
    const auto account = Ask("/account_login", {{"login_data", {{"uid", name}, {"token", "secret of " + name}}}});
    gateway = Ask("/gateway", account["login_data"]);
    Connect();
  }
  void Connect() {
    link_ = NetLink::Connect(world_.loop, host_, gateway["gates"][0]["port"]);
    Forget();
    Await<PROTO_ROOM_MAIN::TSM_READY>();
    Send(PROTO_ROOM_MAIN::TCM_LOGIN{.login_data = gateway["login_data"].dump()});
    EXPECT_EQ(Await<PROTO_ROOM_MAIN::TSM_LOGIN>().Error, 0) << name << " isn't let in";
  }
  void Enter() {
    using namespace PROTO_CMD_TYPE;
    const auto entered = [this] { return Received(CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::SM_DATA_END); };
    const auto isNew = [this] { return Received(CMD_TYPE_ROLE, PROTO_ROLE::SM_NO_ROLE); };
    Send(CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::CM_READY);
    if (!Until([&] { return entered() || isNew(); })) FAIL() << name << " waits for their lobby";
    if (!isNew()) return;
    Send(PROTO_ROLE::TCM_CREATE_ROLE{.RoleName = name});
    EXPECT_TRUE(Until(entered)) << name << " can't have their name";
  }
  void Leave() { link_->Close(CloseFlag::Local); }

  localserver::Json Ask(const std::string& path, const localserver::Json& body) {
    localserver::HttpRequest request{};
    request.path = path;
    request.body = body.dump();
    request.host = host_;
    return localserver::ReadJson(world_.lobby.Answer(request).body);
  }

  void DeleteAccount() { Ask("/platform/clean", {{"uid", name}, {"token", "secret of " + name}}); }

  template <class T> void Send(T record) { Send(NetProtocolManager::MessageOf(std::move(record))); }
  template <class Type, class Command> void Send(Type type, Command command) {
    Send(MessageObject::New(type, command));
  }
  void Send(const MessageObject& message) {
    EXPECT_TRUE(link_->Send(NetProtocolManager::SerializeMessageObject(message)))
        << message.CmdType << "/" << message.Cmd;
  }

  // Waits for a record of this type, and returns the first one after the last awaited record.
  template <class T> T Await() {
    std::size_t found = 0;
    const bool came = Until([&] {
      for (found = seen_; found < received.size(); ++found)
        if (received[found].Rec<T>()) return true;
      return false;
    });
    EXPECT_TRUE(came) << name << " waits for " << T::kRecord.name << " and has received " << ReceivedNumbers();
    if (!came) return {};
    seen_ = found + 1;
    return *received[found].Rec<T>();
  }
  void Forget() {
    received.clear();
    seen_ = 0;
  }
  std::string ReceivedNumbers() const {  // of the messages: "10/1 10/2 …"
    std::string text;
    for (const MessageObject& one : received) text += Format("{0}/{1} ", one.CmdType, one.Cmd);
    return text;
  }
  bool Received(std::uint32_t type, std::uint32_t command) const {
    return std::ranges::any_of(received, [&](const MessageObject& one) { return one.Is(type, command); });
  }
  template <class F> bool Until(F good) {
    for (int i = 0; i < 2000 && !good(); ++i) Turn();
    return good();
  }
  void Turn() {
    world_.loop->Turn(1);
    link_->Take(news_);
    for (auto& one : news_.messages)
      if (one.message.CmdType) {  // without the gateway's probes
        if (comparesMeanings) meanings_.Check(proto::Sender::Server, one.message);
        received.push_back(std::move(one.message));
      }
  }
  // Waits until no more messages arrive.
  void Settle() {
    for (int quiet = 0; quiet < 5; ++quiet) {
      const std::size_t before = received.size();
      Turn();
      if (received.size() != before) quiet = 0;
    }
  }

  // This player as the server's features see them, after it has answered everything.
  localserver::Player OnServer() {
    Settle();
    for (const localserver::Player& player : world_.lobby.Online())
      if (player.Name() == name) return player;
    throw std::runtime_error(name + " isn't in the lobby");
  }

  const std::string name;               // also the account's name
  std::vector<MessageObject> received;  // messages since the client connected, or since Forget()
  bool comparesMeanings = true;         // with the marks of protocol/schema
  localserver::Json gateway;

private:
  localserver::World& world_;
  const std::string host_;
  std::shared_ptr<NetLink> link_;
  NetLink::News news_;
  Meanings meanings_;
  std::size_t seen_ = 0;
};
