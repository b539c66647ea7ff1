/*
 * Plays the medal event between Ann and Ben on a running server. A gift leaves the giver at once,
 * waits until the receiver accepts it, and reaches somebody by mail when the event ends or an
 * account is deleted. The fixture gives both a level and twelve medals 3001 and then starts the
 * run. Its helpers send a request as one of the two and settle both clients, so that the tests can
 * read the counts on the server right afterwards.
 */
#include "base/Clock.h"
#include "localserver/activities/Activities.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_FRIEND.h"
#include "tests/rig/KeptWorld.h"

#include <set>
#include <string>

namespace medal_exchange_test {

using namespace localserver;
using namespace PROTO_FRIEND;

// The first players of a server are friends from the start.
struct MedalExchange : KeptWorld {
  LobbyClient ben{*world, "Ben"};
  // Looked up among the players online, so `ben` has to be declared above these: before he is
  // there, his name would give role 0.
  const RoleId herRole = RoleNamed("Ann"), hisRole = RoleNamed("Ben");
  MedalExchange() {
    world->lobby.Do("medals", [&] {
      for (const RoleId role : {herRole, hisRole}) {
        world->lobby.Of(role).SetLevel(12);
        world->lobby.Of(role).Give({3001, 12});
      }
    });
    world->lobby.Do("run", [&] { world->lobby.Part<Activities>().Start("medals", 600); });
  }
  RoleId RoleNamed(const std::string& name) {
    for (const Player& one : world->lobby.Online())
      if (one.Name() == name) return one.role;
    return 0;
  }
  std::int64_t Has(RoleId role, std::uint32_t medal) { return world->lobby.Of(role).Count(medal); }
  // Ann is settled again after Ben, so that what his turn sends to her is handled too.
  void Settle() {
    ann->Settle();
    ben.Settle();
    ann->Settle();
  }
  void Give(std::uint32_t medal, std::uint32_t count, RoleId to) {
    Settle();
    ann->Send(TCM_FRIEND_SEND_HONOR{.honors = {{.RoleId = std::to_string(to), .HonorId = medal, .HonorValue = count}}});
    Settle();
  }
  // Takes a copy of the gift, so that a test can accept the same one several times with different
  // counts.
  void Accept(HonorList gift, std::uint32_t count) {
    gift.HonorValue = count;
    ben.Send(TCM_FRIEND_RECE_HONOR{.honors = {gift}});
    Settle();
  }
};

TEST_F(MedalExchange, FriendsAcceptAPartAndTheRestComesBackByMail) {
  Give(3001, 3, hisRole);
  Give(3001, 2, hisRole);
  EXPECT_EQ(Has(herRole, 3001), 7);
  EXPECT_EQ(Has(hisRole, 3001), 12) << "not before they accept them";
  // Drops the messages about the first two gifts, so that the one awaited below tells of the
  // third.
  ben.Forget();
  Give(3001, 4, hisRole);
  const HonorList gift = ben.Await<TSM_FRIEND_RECE_HONOR>().honors.at(0);
  Accept(gift, 5);
  EXPECT_EQ(Has(hisRole, 3001), 12) << "more than it has";
  // The gift has 4: the first 3 are taken, and the second 3 are refused because 1 is left. 12 + 3
  // = 15.
  Accept(gift, 3);
  Accept(gift, 3);
  EXPECT_EQ(Has(hisRole, 3001), 15);

  // 3 + 2 + 4 = 9 are given today, so 2 more would make 11.
  Give(3001, 2, hisRole);
  EXPECT_EQ(Has(herRole, 3001), 3) << "more than ten a day";
  Activities& events = world->lobby.Part<Activities>();
  localserver::Run ended = *events.Now("medals");
  ended.end = Clock::UnixTime() - 1;
  world->lobby.Do("end", [&] {
    events.Put("medals", ended);
    events.Turn();
  });
  Settle();
  const auto mails = world->lobby.Part<Mails>().Of(herRole);
  ASSERT_FALSE(mails.empty());
  world->lobby.Do("mail", [&] { world->lobby.Part<Mails>().TakeAll(world->lobby.Of(herRole)); });
  // Of the 9 given 3 were accepted. The other 6 come back to the 3 she kept.
  EXPECT_EQ(Has(herRole, 3001), 9);
}

TEST_F(MedalExchange, TheMailAboutItsTasksNamesTheEvent) {
  world->lobby.Do("all tasks", [&] {
    Player player = world->lobby.Of(herRole);
    (*world->lobby.FindCheat("task"))(player, {});
  });
  world->lobby.Do("end", [&] { world->lobby.Part<Activities>().Start("medals", 0); });
  Settle();
  std::set<std::string> named;
  for (const Mails::Record& mail : world->lobby.Part<Mails>().Of(herRole))
    if (mail.template_ == kEventMail) named.insert(std::string(mail.param_list.at(0)));
  EXPECT_EQ(named, std::set<std::string>{"ID_MedalExchange_Title"}) << "not \"Tasks\"";
}

TEST_F(MedalExchange, GiftsOfADeletedAccountComeByMail) {
  Give(3001, 3, hisRole);
  // With Ann's 3 that makes 12 medals for Ben: 10 come today, 12 + 10 = 22, and 2 wait.
  world->db.Run("INSERT INTO medal_gift VALUES (99, ?, 3001, 1, 9, 9)", hisRole);  // another deleted account
  ann->DeleteAccount();
  world->lobby.Do("mail", [&] { world->lobby.Part<Mails>().TakeAll(world->lobby.Of(hisRole)); });
  EXPECT_EQ(Has(hisRole, 3001), 22) << "ten a day, as from friends";
  EXPECT_EQ(world->db.First<int>("SELECT SUM(waits) FROM medal_gift"), 2) << "for tomorrow";
}

TEST_F(MedalExchange, WhatADeletedAccountHasntAcceptedGoesBack) {
  Give(3001, 3, hisRole);
  ben.DeleteAccount();
  world->lobby.Do("mail", [&] { world->lobby.Part<Mails>().TakeAll(world->lobby.Of(herRole)); });
  EXPECT_EQ(Has(herRole, 3001), 12);
}

TEST_F(MedalExchange, OnlyMedalsAndOnlyToFriends) {
  const std::int64_t silver = Has(herRole, 2002);
  // Each of these breaks a rule: no medal, none at all, more than she has, a medal that the
  // fixture didn't give her, herself, and a role that is no friend.
  Give(2002, 5, hisRole);
  Give(3001, 0, hisRole);
  Give(3001, 13, hisRole);
  Give(3002, 1, hisRole);
  Give(3001, 1, herRole);
  Give(3001, 1, 12345);
  EXPECT_EQ(Has(herRole, 2002), silver);
  EXPECT_EQ(Has(herRole, 3001), 12);
  // No gift is waiting, as those above were refused, so there is nothing to accept.
  ben.Send(TCM_FRIEND_RECE_HONOR{.honors = {{.RoleId = std::to_string(herRole), .HonorId = 3001, .HonorValue = 1}}});
  Settle();
  EXPECT_EQ(Has(hisRole, 3001), 12);
}

}  // namespace medal_exchange_test
