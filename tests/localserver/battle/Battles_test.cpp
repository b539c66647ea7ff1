#include "localserver/battle/Battles.h"

#include "base/Clock.h"
#include "net/codec/GameNetProtocolDefine.h"
#include "net/codec/NetProtocolManager.h"
#include "net/session/NetLink.h"

#include <gtest/gtest.h>

namespace {

// A modified client that keeps sending after it has left the battle.
TEST(Battles, CloseConnectionsOfPlayersWhoHaveLeft) {
  GameNetProtocolDefine::InitializeGameNetProtocolCM();
  GameNetProtocolDefine::InitializeGameNetProtocolSM();
  Clock::Stepped clock;
  const auto loop = std::make_shared<IoLoop>();
  localserver::Server server(loop, {});
  localserver::Battles battles(loop, server);
  localserver::BattlePlan plan{.countdown = 0};
  for (const char* role : {"Ann", "Bob"}) plan.seats.push_back({.role = role, .vehicle = {.HP = 9000}});
  const std::string id = battles.Start(std::move(plan));

  struct Line {
    std::shared_ptr<NetLink> link;
    int received = 0;
    bool closed = false;
  } ann, bob;
  const auto say = [](Line& from, const MessageObject& message) {
    from.link->Send(NetProtocolManager::SerializeMessageObject(message));
  };
  const auto live = [&](int seconds) {
    for (int i = 0; i < seconds * 10; ++i) {
      clock.Advance(0.1);
      for (Line* line : {&ann, &bob}) {
        if (!line->link) continue;
        say(*line, MessageObject::New(153, 5));
        for (int turn = 0; turn < 4; ++turn) loop->Turn(0);
        NetLink::News news;
        line->link->Take(news);
        line->received += int(news.messages.size());
        line->closed |= news.closed;
      }
    }
  };
  for (const auto& [line, role] : {std::pair(&ann, "Ann"), std::pair(&bob, "Bob")}) {
    line->link = NetLink::Connect(loop, "127.0.0.1", server.Port());
    const auto ticket = battles.TicketOf(role);
    live(1);
    say(*line, NetProtocolManager::MessageOf(PROTO_ARENA_MAIN::TCM_LOGIN{
                   .battleid = ticket->battle, .roleid = ticket->role, .token = ticket->code}));
    live(1);
  }
  ASSERT_GT(ann.received, 1);
  battles.Leave("Ann");
  live(30);
  EXPECT_FALSE(ann.closed) << "they may see first why";
  live(40);
  EXPECT_TRUE(ann.closed);
  EXPECT_FALSE(bob.closed);
  battles.Leave("Bob");
  live(70);
  EXPECT_TRUE(bob.closed);
  EXPECT_FALSE(battles.Find(id)) << "the battle is deleted";
}

}  // namespace
