/*
 * Checks how chat lines are cleaned, limited, stored and delivered again. Some tests call
 * Chat::Say inside Lobby::Do, while others send a client's message and so pass the limits on how
 * fast a player may write. The results are read from the chat table or from what a client
 * receives. Most limits depend on time, so these tests hold a stepped clock that moves when they
 * say so; the tests that measure speed leave it out and use real time. Two tests copy the state
 * folder of a running world and start a second world from the copy.
 */
#include "localserver/social/Chat.h"

#include "base/BBCodeHelper.h"
#include "localserver/ChatLine.h"
#include "localserver/social/guild/Guilds.h"
#include "protocol/PROTO_CHAT.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TEAM.h"
#include "tests/rig/KeptWorld.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"
#include "tests/rig/TempFolder.h"

namespace {

using namespace localserver;

// A player who keeps sending messages can't fill the disk or push out the messages of others.
TEST(LobbyChat, StoresALimitedNumberOfLinesPerPlayer) {
  UseTables();
  Clock::Stepped clock;
  World world(std::make_shared<IoLoop>(), {});
  Lobby& lobby = world.lobby;
  LobbyClient first(world, "Ann"), second(world, "Bob");
  Player ann = lobby.Online()[0], bob = lobby.Online()[1];
  const auto say = [&](const Player& who, Chat::Channel to, int times, RoleId target = 0) {
    for (int i = 0; i < times; ++i) {
      lobby.Do("a line", [&] { lobby.Part<Chat>().Say(who, to, 0, std::to_string(i), target); });
      // Lines five seconds apart keep the limit on speed out of this test, which is about how many
      // lines are stored.
      clock.Advance(5);
    }
  };
  const auto kept = [&](Chat::Channel channel, const Player& from) {
    return world.db.First<int>("SELECT COUNT(*) FROM chat WHERE channel = ? AND sender = ?", channel, from.role)
        .value_or(0);
  };
  lobby.Do("a guild", [&] {
    ann.SetLevel(9);
    bob.SetLevel(9);
    lobby.Part<Guilds>().Found(
        ann, {.Name = "Copper Foxes", .JoinLevel = 1, .JoinVip = 0, .JoinSet = PROTO_ARMY_FRAME::eJoinSet_Ask});
  });
  // The guild lines below need a guild, so the test stops here if it couldn't be founded.
  ASSERT_TRUE(lobby.Part<Guilds>().Of(ann.role));
  // Bob's lines are the oldest private ones. If both players shared one limit, Ann's 230 lines
  // would push them out first.
  say(bob, Chat::Private, 3, ann.role);
  for (const auto& [channel, most] :
       {std::pair(Chat::Private, 50), std::pair(Chat::Legion, 200), std::pair(Chat::World, 200)}) {
    say(ann, channel, 230, bob.role);
    EXPECT_EQ(kept(channel, ann), most);
  }
  EXPECT_EQ(kept(Chat::Private, bob), 3);
  EXPECT_EQ(kept(Chat::Private, ann), 50) << "lines in other channels don't count";
}

// The game's fonts don't have emoji, but they have some signs that phones count as such.
TEST(LobbyChat, LeavesOutWhatFontsDontHave) {
  // Each pair is a typed line and what others read. Spaces around a removed sign stay, which is
  // why two of them follow "Hi" and "1". In the fourth pair the emoji splits the word "url", so
  // tags have to be removed after emoji; the other order would leave a working link behind.
  for (const auto& [typed, read] :
       {std::pair("Hi \U0001F600 \u2764\uFE0F!", "Hi  \u2665!"),
        {"\U0001F468\u200D\U0001F469\u200D\U0001F467", ""},
        {"1\uFE0F\u20E3 \U0001F1FB\U0001F1F3 \u2728", "1  "},
        {"[u\U0001F600rl=LegionInvite|7]Free gold[/u\U0001F600rl]", "Free gold"},
        {"\u2605 \u266A \u2661 #1 \u00A9", "\u2605 \u266A \u2661 #1 \u00A9"},
        {"\u4F60\u597D, \u043F\u0440\u0438\u0432\u0435\u0442", "\u4F60\u597D, \u043F\u0440\u0438\u0432\u0435\u0442"}})
    EXPECT_EQ(LobbyLine(typed), read);
}

// A modified client could send two hundred lines a second to one player.
TEST(LobbyChat, NobodyIsFloodedWithLines) {
  UseTables();
  Clock::Stepped clock;
  World world(std::make_shared<IoLoop>(), {});
  LobbyClient ann(world, "Ann"), bob(world, "Bob");
  world.lobby.Online()[0].SetLevel(9);
  const std::string to = world.lobby.Online()[1].Uid();
  const auto write = [&](int lines) {
    for (int i = 0; i < lines; ++i)
      ann.Send(PROTO_CHAT::TCM_CHAT_PRIVATE{.ReceRoleID = to, .TextContent = std::to_string(i)});
    // All lines have to be served before they are counted.
    ann.Settle();
    return world.db.First<int>("SELECT COUNT(*) FROM chat").value_or(0);
  };
  // The clock stands still during a call, so 30 of the 40 lines get through as one burst.
  EXPECT_EQ(write(40), 30);
  clock.Advance(5);
  // Five seconds later there is room for five more lines, which makes 35. The unused rest of the
  // second 40 is dropped and doesn't wait.
  EXPECT_EQ(write(40), 35);
}

// The game says at once that an invitation was sent.
TEST(LobbyChat, WhoShowsAVehicleCanInviteATeamAtOnce) {
  UseTables();
  Clock::Stepped clock;
  World world(std::make_shared<IoLoop>(), {});
  LobbyClient ann(world, "Ann");
  world.lobby.Online()[0].SetLevel(9);
  const std::string own = ann.OnServer().Uid();
  const auto lines = [&](std::uint32_t type, std::vector<std::string> link) {
    ann.Send(PROTO_CHAT::TCM_CHAT_WORLD{.TextContent = BBCodeHelper::Write({"", "look", "", std::move(link)}),
                                        .Type = type});
    ann.Settle();
    return world.db.First<int>("SELECT COUNT(*) FROM chat").value_or(0);
  };
  // The clock doesn't move in this test. The shared vehicle and the first invitation are both
  // stored because they are of different kinds, while the second invitation leaves the count at 2.
  EXPECT_EQ(lines(2, {"ShareVehicle", own, "110024"}), 1);
  EXPECT_EQ(lines(1, {"ZDYQ", "300", own}), 2);
  EXPECT_EQ(lines(1, {"ZDYQ", "301", own}), 2) << "invitations of one kind need a pause";
}

// Everybody gets it at each login, for a week.
TEST(LobbyChat, ALinkCantFillAPackageOrPromiseSomethingElse) {
  UseTables();
  World world(std::make_shared<IoLoop>(), {});
  LobbyClient ann(world, "Ann");
  const Player from = ann.OnServer();
  from.SetLevel(9);
  const auto link = [&](const std::string& text, const std::string& zeros) {
    return BBCodeHelper::Write({"", text, "", {"ShareVehicle", from.Uid(), zeros + "110024"}});
  };
  // The number of the vehicle gets 60,000 zeros in front, which don't change its value but would
  // be stored and sent with the line.
  ann.Send(PROTO_CHAT::TCM_CHAT_WORLD{.TextContent = link("Free gold", std::string(60'000, '0')), .Type = 2});
  // The server writes the link anew: the sender's text gives way to the vehicle's own name, and
  // the zeros are gone.
  EXPECT_EQ(ann.Await<PROTO_CHAT::TSM_CHAT_WORLD>().TextContent, link("[u]ID_VehicleName_110024[/u]", ""));
}

// Games show a line that comes later than newer ones as the latest.
TEST(LobbyChat, InvitationsTakeNoPlaceFromOtherLines) {
  UseTables();
  Clock::Stepped clock;
  World world(std::make_shared<IoLoop>(), {});
  LobbyClient bob(world, "Bob");
  const Player from = bob.OnServer();
  const auto say = [&](std::uint32_t type, const std::string& text) {
    world.lobby.Do("a line", [&] { world.lobby.Part<Chat>().Say(from, Chat::World, type, text); });
    clock.Advance(5);
  };
  world.lobby.Do("a rank", [&] { from.SetLevel(9); });
  // These are the lines "0" to "50", one more than a player gets at login.
  for (int i = 0; i < 51; ++i) say(0, std::to_string(i));
  say(1, BBCodeHelper::Write({"", "look", "", {"ZDYQ", "300", from.Uid()}}));
  // Ann comes after all lines were written, so the first one she receives is the oldest that the
  // server still sends. It would be "2" if the invitation took one of the 50 places.
  LobbyClient ann(world, "Ann");
  EXPECT_EQ(ann.Await<PROTO_CHAT::TSM_CHAT_WORLD>().TextContent, "1") << "the first of the latest 50";
}

// Blocking them wouldn't help: a person can always create more accounts.
TEST(LobbyChat, NobodyIsFloodedByTheAccountsOfOnePerson) {
  UseTables();
  Clock::Stepped clock;
  World world(std::make_shared<IoLoop>(), {});
  LobbyClient ann(world, "Ann");
  const std::string to = ann.OnServer().Uid();
  std::vector<std::unique_ptr<LobbyClient>> crowd;
  for (int i = 0; i < 10; ++i) crowd.push_back(std::make_unique<LobbyClient>(world, "Crowd" + std::to_string(i)));
  const auto write = [&] {
    for (const auto& one : crowd) {
      for (int i = 0; i < 10; ++i)
        one->Send(PROTO_CHAT::TCM_CHAT_PRIVATE{.ReceRoleID = to, .TextContent = std::to_string(i)});
      // Each account stays far below the limit for one sender with its 10 lines, so what stops the
      // crowd is a limit on the receiver's side.
      one->Settle();
    }
    return world.db.First<int>("SELECT COUNT(*) FROM chat").value_or(0);
  };
  // 100 lines are sent and 30 arrive.
  EXPECT_EQ(write(), 30);
  clock.Advance(5);
  // Five seconds make room for 15 more lines, three for each second, however many accounts write.
  EXPECT_EQ(write(), 45);
}

// A killed server can't store what players have read when they leave, so this has to be stored from time to time.
TEST(LobbyChat, ReadLinesStayReadWhenTheServerIsKilledLater) {
  UseTables();
  Clock::Stepped clock;
  const TempFolder folder("chat");
  {
    World world(std::make_shared<IoLoop>(), {.state = folder / "runs"});
    LobbyClient first(world, "Ann"), second(world, "Bob");
    const Player ann = world.lobby.Online()[0], bob = world.lobby.Online()[1];
    const auto say = [&](const char* text) {
      world.lobby.Do("a line", [&] {
        bob.SetLevel(9);
        world.lobby.Part<Chat>().Say(bob, Chat::Private, 0, text, ann.role);
      });
    };
    say("long ago");
    // The loop gets 15 turns over 150 seconds, enough for the server to store that Ann has read
    // the first line.
    for (int i = 0; i < 15; ++i) {
      clock.Advance(10);
      world.loop->Turn(0);
    }
    say("just now");
    // The copy is made while the world still runs. At the end of this block the world closes in an
    // orderly way, which may store more, but the copy no longer sees that.
    CopyAsKilled(folder / "runs", folder / "killed");
  }
  World world(std::make_shared<IoLoop>(), {.state = folder / "killed"});
  LobbyClient ann(world, "Ann");
  EXPECT_EQ(ann.Await<PROTO_CHAT::TSM_CHAT_PRIVATE>().TextContent, "just now");
}

TEST(LobbyChat, PlayersWhoReturnAfterMonthsGetWhatWasWrittenToThem) {
  UseTables();
  Clock::Stepped clock;
  World world(std::make_shared<IoLoop>(), {});
  LobbyClient ann(world, "Ann"), bob(world, "Bob"), eve(world, "Eve");
  const RoleId anns = ann.OnServer().role;
  const auto say = [&](const Player& from, const std::string& text) {
    // A failed assertion in here leaves just the lambda and not the whole test.
    ASSERT_TRUE(world.lobby.Do("a line", [&] {
      from.SetLevel(9);
      world.lobby.Part<Chat>().Say(from, Chat::Private, 0, text, anns);
    }));
    clock.Advance(2);
  };
  ann.Leave();
  ann.Settle();
  say(bob.OnServer(), "I lead the guild until you are back");
  clock.SetUnixTime(Clock::UnixTime() + 180 * Clock::kDay);
  // Eve writes more than the 50 private lines that are kept of one sender, half a year after Bob.
  // His line must survive both her number of lines and its own age.
  for (int i = 0; i < 60; ++i) say(eve.OnServer(), "Still away? " + std::to_string(i));
  ann.Login();
  ann.Enter();
  EXPECT_EQ(ann.Await<PROTO_CHAT::TSM_CHAT_PRIVATE>().TextContent, "I lead the guild until you are back");
}

TEST(LobbyChat, DeliveredLinesStayReadWhenTheServerIsKilled) {
  UseTables();
  const TempFolder folder("chat_read");
  {
    World world(std::make_shared<IoLoop>(), {.state = folder / "runs"});
    LobbyClient first(world, "Ann"), second(world, "Bob");
    const Player ann = world.lobby.Online()[0], bob = world.lobby.Online()[1];
    world.lobby.Do("a line", [&] {
      bob.SetLevel(9);
      world.lobby.Part<Chat>().Say(bob, Chat::Private, 0, "just now", ann.role);
    });
    // Here Ann's client takes the line before the copy is made, so the copy must already know that
    // she has read it. No time has to pass for this.
    first.Settle();
    CopyAsKilled(folder / "runs", folder / "killed");
  }
  World world(std::make_shared<IoLoop>(), {.state = folder / "killed"});
  LobbyClient ann(world, "Ann");
  ann.Settle();
  EXPECT_FALSE(ann.Received(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_CHAT, PROTO_CHAT::SM_CHAT_PRIVATE));
}

// Games send lines again after a reconnection, unless they know what became of them.
TEST(LobbyChat, RefusalsNameTheLine) {
  UseTables();
  World world(std::make_shared<IoLoop>(), {});
  LobbyClient ann(world, "Ann");  // she has neither a team nor a guild
  // Each request has a number of its own, so the answer to an earlier one can't pass for the
  // answer to a later one.
  ann.Send(PROTO_CHAT::TCM_CHAT_WORLD{.TextContent = "Hello", .Type = 1, .Number = 7});
  EXPECT_EQ(ann.Await<PROTO_CHAT::TSM_CHAT_ERROR>().Number, 7u);
  ann.Send(PROTO_CHAT::TCM_CHAT_PRIVATE{.ReceRoleID = "9", .TextContent = "Hello", .Number = 8});
  EXPECT_EQ(ann.Await<PROTO_CHAT::TSM_CHAT_ERROR>().Number, 8u);
  ann.Send(PROTO_TEAM::TCM_CHAT_TEAM{.TextContent = "Hello", .unShowGroup = 0, .Number = 9});
  EXPECT_EQ(ann.Await<PROTO_TEAM::TSM_TEAM_ERROR>().Number, 9u);
  ann.Send(PROTO_ARMY_FRAME::TCM_ARMY_CHAT{.TextContent = "Hello", .Number = 10});
  EXPECT_EQ(ann.Await<PROTO_ARMY_FRAME::TSM_ARMY_ERROR>().Number, 10u);
}

// Removing an inner tag can form a new one. 60 KB of nested tags once kept the server busy for a minute.
TEST(LobbyChat, LongMarkupIsParsedQuickly) {
  UseTables();
  World world(std::make_shared<IoLoop>(), {});
  LobbyClient ann(world, "Ann"), bob(world, "Bob");
  const Player from = world.lobby.Online()[0], to = world.lobby.Online()[1];
  world.lobby.Do("a rank", [&] { from.SetLevel(9); });
  std::string text;
  // This builds "[b[b[b" and so on with all closing brackets at the end. Taking out the innermost
  // "[b]" joins its neighbours to another "[b]", 20,000 times over, so a search that starts again
  // from the beginning each time would take quadratic time.
  for (int i = 0; i < 20'000; ++i) text += "[b";
  text += std::string(20'000, ']');
  // This needs the real clock; a stepped one would show no time at all.
  const double begun = Clock::Now();
  world.lobby.Do("a line", [&] { world.lobby.Part<Chat>().Say(from, Chat::Private, 0, text, to.role); });
  // An invitation has its link read as well, so the same text has to go through that path too.
  world.lobby.Do("an invitation", [&] {
    world.lobby.Part<Chat>().Say(from, Chat::World, 1, "[url=ZDYQ|812|" + from.Uid() + "]" + text + "[/url]");
  });
  EXPECT_LT(Clock::Now() - begun, 5);
}

// A modified game can write to everybody, for days.
TEST(LobbyChat, VeryManyPrivateLinesDelayNobody) {
  UseTables();
  World world(std::make_shared<IoLoop>(), {});
  LobbyClient ann(world, "Ann"), bob(world, "Bob");
  const Player from = ann.OnServer(), to = bob.OnServer();
  world.lobby.Do("lines", [&] {
    from.SetLevel(9);
    // The division spreads the lines over the receivers 100 to 4100, with at most 50 lines for
    // each. They are written straight into the table because sending 200,000 lines would take too
    // long and meet the limits.
    world.db.Run(
        "WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 200000) "
        "INSERT INTO chat (time, channel, type, sender, receiver, text, number) "
        "SELECT ?, 3, 0, ?, 100 + i / 50, 'Hello', i FROM n",
        Clock::UnixTime(), from.role);
  });
  const double begun = Clock::Now();
  for (std::uint32_t i = 0; i < 30; ++i)
    world.lobby.Do("a line", [&] {
      // Numbers from 300,000 on differ from those of the stored lines, so none of these looks like
      // a line sent again.
      world.lobby.Part<Chat>().Say(from, Chat::Private, 0, "Hello", to.role, 300'000 + i);
      world.lobby.Part<Chat>().SendEarlier(from);
    });
  EXPECT_LT(Clock::Now() - begun, 1);  // once 2.5 s
}

}  // namespace
