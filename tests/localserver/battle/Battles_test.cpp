/*
 * Starts a battle with the seats Ann and Bob on a local server and plays their clients over
 * connections to 127.0.0.1. Tests log a line in with a ticket from the battles, let time pass, and
 * judge from outside: by what a line has received, whether it was closed, and whether the battle
 * can still be found. Time is moved by stepping the clock, while messages need turns of the loop,
 * so waiting for the server mostly takes both.
 */
#include "localserver/battle/Battles.h"

#include "base/Clock.h"
#include "net/codec/GameNetProtocolDefine.h"
#include "net/codec/NetProtocolManager.h"
#include "net/session/NetLink.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FRAME_SyncAction.h"

#include <gtest/gtest.h>

namespace {

using namespace PROTO_ARENA_MAIN;
using namespace PROTO_CMD_TYPE;

struct BattlesTest : testing::Test {
  struct Line {
    std::shared_ptr<NetLink> link{};
    int received = 0;
    bool closed = false;
  };

  void SetUp() override {
    GameNetProtocolDefine::InitializeGameNetProtocolCM();
    GameNetProtocolDefine::InitializeGameNetProtocolSM();
    localserver::BattlePlan plan{.countdown = 0};
    // The size is read before the seat is added, so Ann gets camp 0 and Bob camp 1.
    for (const char* role : {"Ann", "Bob"})
      plan.seats.push_back({.role = role, .camp = std::uint32_t(plan.seats.size()), .vehicle = {.HP = 9000}});
    id = battles.Start(std::move(plan));
  }
  static void Say(const Line& from, const MessageObject& message) {
    from.link->Send(NetProtocolManager::SerializeMessageObject(message));
  }
  // A second is ten steps of 0.1 s. Each connected line sends in each step, even after its player
  // has left, so silence can't be why a line closes.
  void Live(int seconds) {
    for (int i = 0; i < seconds * 10; ++i) {
      clock.Advance(0.1);
      for (Line* line : {&ann, &bob, &eve}) {
        if (!line->link) continue;
        Say(*line, MessageObject::New(CMD_TYPE_ARENA_ACTION, PROTO_FRAME_SyncAction::CM_FIREROT_ACTION));
        for (int turn = 0; turn < 4; ++turn) loop->Turn(0);
        NetLink::News news;
        line->link->Take(news);
        line->received += int(news.messages.size());
        // The news is new in each step, so a closing seen once has to be kept.
        line->closed |= news.closed;
      }
    }
  }
  // The first second lets the connection come about, the other lets the server answer the login.
  // Lines that are already connected live on meanwhile.
  template <class Login> void Enter(Line& line, Login login) {
    line.link = NetLink::Connect(loop, "127.0.0.1", server.Port());
    Live(1);
    Say(line, NetProtocolManager::MessageOf(std::move(login)));
    Live(1);
  }

  Clock::Stepped clock;
  const std::shared_ptr<IoLoop> loop = std::make_shared<IoLoop>();
  localserver::Server server{loop, {}};
  localserver::Battles battles{loop, server};
  std::string id;
  Line ann, bob, eve;
};

// A modified client that keeps sending after it has left the battle.
TEST_F(BattlesTest, CloseConnectionsOfPlayersWhoHaveLeft) {
  for (const auto& [line, role] : {std::pair(&ann, "Ann"), std::pair(&bob, "Bob")})
    Enter(*line, TCM_LOGIN{.battleid = id, .roleid = role, .token = battles.TicketOf(role)->code});
  // Without a login that worked, the closing below would prove nothing.
  ASSERT_GT(ann.received, 1);
  battles.Leave("Ann");
  Live(30);
  EXPECT_FALSE(ann.closed) << "they may see first why";
  Live(40);
  EXPECT_TRUE(ann.closed);
  EXPECT_FALSE(bob.closed);
  battles.Leave("Bob");
  Live(70);
  EXPECT_TRUE(bob.closed);
  EXPECT_FALSE(battles.Find(id)) << "the battle is deleted";
}

// Each time, all clients in the battle learn anew who computes which vehicle.
TEST_F(BattlesTest, LimitHowOftenAPlayerReconnects) {
  const TCM_LOGIN login{.battleid = id, .roleid = "Ann", .token = battles.TicketOf("Ann")->code};
  // Connects anew and tells whether the server has left the line open after the login. It turns
  // the loop without stepping the clock, so on that clock all attempts come at the same moment.
  const auto enters = [&] {
    Line line{.link = NetLink::Connect(loop, "127.0.0.1", server.Port())};
    NetLink::News news;
    const auto turn = [&] {
      for (int i = 0; i < 10; ++i) loop->Turn(1);
      line.link->Take(news);
    };
    turn();
    Say(line, NetProtocolManager::MessageOf(TCM_LOGIN(login)));
    turn();
    return !news.closed;
  };
  // The 50 only ends the loop if nothing limits the attempts.
  int times = 0;
  while (times < 50 && enters()) ++times;
  EXPECT_GE(times, 5) << "on a bad line";
  EXPECT_LT(times, 20);
  clock.Advance(5);
  EXPECT_TRUE(enters());
}

// Spectators get the chat of the side that they watch: a player's friend could tell them what the enemies plan.
TEST_F(BattlesTest, SpectatorsWatchOnlyTheirFriends) {
  const auto ticket = battles.WatchTicketOf("Eve", "Ann");
  ASSERT_TRUE(ticket);
  // The request names Bob but the ticket was made for Ann, and the ticket has to win.
  Enter(eve, TCM_WATCH_WAR{.battleid = id, .roleid = "Eve", .friend_roleid = "Bob", .token = ticket->code});
  ASSERT_TRUE(battles.Find(id)->Watched("Eve"));
  EXPECT_EQ(battles.Find(id)->Watched("Eve")->role, "Ann");
  EXPECT_FALSE(eve.closed);
}

// Eve watches Ann, but stays when Ann leaves because Bob still has his seat.
TEST_F(BattlesTest, SendSpectatorsHomeWhenAllPlayersHaveLeft) {
  const auto ticket = battles.WatchTicketOf("Eve", "Ann");
  ASSERT_TRUE(ticket);
  Enter(eve, TCM_WATCH_WAR{.battleid = id, .roleid = "Eve", .friend_roleid = "Ann", .token = ticket->code});
  std::string home;
  battles.unwatched = [&home](const std::string& role) { home = role; };
  battles.Leave("Ann");
  Live(3);
  EXPECT_EQ(home, "");
  battles.Leave("Bob");
  Live(3);
  EXPECT_EQ(home, "Eve");
  EXPECT_FALSE(battles.Find(id));
}

}  // namespace
