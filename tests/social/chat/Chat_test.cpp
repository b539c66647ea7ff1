// Chat lines from one player through the server to the others: those who are online, and those who log in later.
#include "localserver/social/Chat.h"

#include "engine/engine.h"
#include "localserver/battle/Fights.h"
#include "protocol/PROTO_CHAT.h"
#include "protocol/PROTO_TEAM.h"
#include "state/social/chat/ChatMsgDataManager.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"
#include "ui/language/StringMessageLoc.h"

#include <deque>
#include <random>

namespace {

using namespace localserver;
using namespace PROTO_CHAT;

// A player with the data of their game, which survives lost connections.
struct Talker {
  Talker(World& world, const std::string& name) : client(world, name) {}
  void Read() {
    client.Settle();
    Take();
  }
  // The cursor read moves over the received messages, so each of them enters the player's data
  // once, however often this is called.
  void Take() {  // handles the messages that have arrived
    for (; read < client.received.size(); ++read) {
      if (const auto line = client.received[read].Rec<TSM_CHAT_WORLD>()) kept.AddMsgData(*line);
      if (const auto line = client.received[read].Rec<TSM_CHAT_PRIVATE>()) kept.AddMsgData(*line);
    }
  }
  void Drop() {  // loses the messages that are on their way
    // What has arrived by now is still handled and stays in the player's data. The rest is lost
    // with the connection, so the server has to send it again after Return.
    client.Turn();
    Take();
    client.Leave();
    here = false;
  }
  void Return() {
    client.Connect();
    // The cursor starts over with the new connection; with its old value, Take would pass over the
    // first messages that arrive now.
    read = 0;
    client.Enter();
    here = true;
  }
  std::vector<std::string> Lines(ChatChannel channel) {
    std::vector<std::string> all;
    for (const auto& one : kept.GetChatDataList(channel)) all.push_back(one->Content);
    return all;
  }
  LobbyClient client;
  // An object of its own instead of the shared Ins(), because many players live in one process
  // here.
  ChatMsgDataManager kept;
  std::size_t read = 0;
  bool here = true;
};

struct Talks : testing::Test {
  static void SetUpTestSuite() { UseTables(); }
  std::string Uid(const char* name) {
    return world.db.First<std::string>("SELECT id FROM role WHERE name = ?", name).value_or("");
  }
  // Declared before the world, so that the stepped clock is in place when the world is built and
  // outlasts it.
  Clock::Stepped clock;
  engine::Engine engine;  // holds the data of the games
  std::shared_ptr<IoLoop> loop = std::make_shared<IoLoop>();
  World world{loop, {}};
};

// Twenty players write, leave and return at random, while the test keeps its own lists of what
// each should have. At the end these lists, cut to the newest 50 lines, must equal what each game
// has collected, in the same order and without doubles.
TEST_F(Talks, EachPlayerReceivesEachOfTheirLinesOnce) {
  constexpr std::size_t kPeople = 20, kShown = 50;
  // A deque doesn't move its elements when it grows at the end, so each Talker stays where it was
  // built.
  std::deque<Talker> people;
  for (std::size_t i = 0; i < kPeople; ++i) people.emplace_back(world, "Player" + std::to_string(i + 1));
  std::vector<std::string> uids;
  for (std::size_t i = 0; i < kPeople; ++i) uids.push_back(Uid(("Player" + std::to_string(i + 1)).c_str()));
  // The fixed seed makes each run take the same steps, so a failure can be repeated.
  std::mt19937 random(7);
  std::vector<std::string> toAll;
  std::vector<std::vector<std::string>> privately(kPeople);
  // Lets everybody write at the beginning: at time 0 the distance to -10 is already more than the
  // five seconds required below.
  std::vector<double> spoke(kPeople, -10);
  const auto stored = [&] { return world.db.First<std::size_t>("SELECT COUNT(*) FROM chat").value_or(0); };
  for (int step = 0; step < 700; ++step) {
    clock.Advance(0.5 + 0.01 * double(random() % 100));
    if (step % 20 == 0)  // games read their messages all the time; only newer ones may be lost
      for (Talker& one : people)
        if (one.here) one.Read();
    // For the last twenty steps many players are in battles, so that lines are also written to and
    // by those who fight. The count of fights after the loop proves that this really happened.
    if (step == 680)
      for (Talker& one : people)
        if (one.here) one.client.Send(PROTO_TEAM::TCM_TEAM_CREATE_ALONE{.StdModeID = 101, .VehicleID = 110024});
    // The offset lies between 1 and 19, so nobody writes to themselves: with who = 5 the largest
    // one gives 24 % 20 = 4.
    const std::size_t who = random() % kPeople, target = (who + 1 + random() % (kPeople - 1)) % kPeople;
    Talker& one = people[who];
    if (!one.here) {
      if (random() % 3 == 0) one.Return();
      continue;
    }
    const std::size_t before = stored();
    const std::string text = "line " + std::to_string(step);
    switch (random() % 12) {
      case 0:
      case 1: one.Drop(); continue;
      case 2: one.Read(); continue;
      case 3:
        // The exchange notes the attempt even if the line is then left out. After a line at 10 and
        // an attempt at 13, one at 17 is left out too, being only 4 seconds after the last
        // attempt. So the server's limit is never hit, and each line noted in toAll is really
        // accepted.
        if (Clock::Now() - std::exchange(spoke[who], Clock::Now()) < 5) continue;
        one.client.Send(TCM_CHAT_WORLD{.TextContent = text, .Type = 0});
        toAll.push_back(text);
        break;
      default:
        one.client.Send(TCM_CHAT_PRIVATE{.ReceRoleID = uids[target], .TextContent = text});
        // The sender sees their own private lines as well, so the text belongs to both lists.
        privately[who].push_back(text);
        privately[target].push_back(text);
    }
    // Waits until the server has stored the line before the next one is written. Otherwise its
    // order could differ from the order of the expected lists.
    ASSERT_TRUE(one.client.Until([&] { return stored() > before; })) << text;
  }
  ASSERT_GT(toAll.size(), 20u);
  const auto fights = std::ranges::count_if(
      uids, [&](const std::string& uid) { return world.lobby.Part<Fights>().IsFighting(world.lobby.Of(RoleOf(uid))); });
  EXPECT_GT(fights, 5);
  for (std::size_t i = 0; i < kPeople; ++i) {
    if (!people[i].here) people[i].Return();
    people[i].Read();
    const auto latest = [](std::vector<std::string> all) {
      // Of 53 lines, for example, the first 3 are removed and the newest 50 remain.
      if (all.size() > kShown) all.erase(all.begin(), all.end() - kShown);
      return all;
    };
    EXPECT_EQ(people[i].Lines(ChatChannel::World), latest(toAll)) << i;
    EXPECT_EQ(people[i].Lines(ChatChannel::Private), latest(privately[i])) << i;
  }
}

TEST_F(Talks, ARepeatedLineAfterALostConnectionAppearsOnce) {
  Talker ann(world, "Ann"), bob(world, "Bob");
  const std::string to = Uid("Bob");
  const auto say = [&](std::uint32_t number) {
    ann.client.Send(
        TCM_CHAT_PRIVATE{.ReceRoleID = to, .TextContent = "line " + std::to_string(number), .Number = number});
  };
  say(7);
  ann.client.Settle();
  ann.Drop();
  ann.Return();
  for (const std::uint32_t number : {7u, 8u}) say(number);
  for (Talker* one : {&ann, &bob}) {
    one->Read();
    EXPECT_EQ(one->Lines(ChatChannel::Private), (std::vector<std::string>{"line 7", "line 8"}));
  }
}

TEST_F(Talks, LinesDuringALoginDontHideEarlierOnes) {
  Talker ann(world, "Ann"), bob(world, "Bob");
  const auto say = [&, to = Uid("Ann")](const char* text) {
    bob.client.Send(TCM_CHAT_PRIVATE{.ReceRoleID = to, .TextContent = text});
    bob.client.Settle();
  };
  ann.Drop();
  say("before");
  // Connected but not yet entered: "meanwhile" is written in this gap. If the login then delivered
  // only what is newer than this line, "before" would be missing.
  ann.client.Connect();
  ann.read = 0;
  say("meanwhile");
  ann.client.Settle();
  ann.client.Enter();
  ann.Read();
  EXPECT_EQ(ann.Lines(ChatChannel::Private), (std::vector<std::string>{"before", "meanwhile"}));
}

TEST_F(Talks, VoiceMessagesOfOtherGamesShowTheirWords) {
  TChatVoice voice{.isVoice = true, .voiceDuration = 2100, .voiceURL = "clip", .voiceText = "left ford"};
  LobbyClient ann(world, "Ann");
  Talker bob(world, "Bob");
  ann.Send(TCM_CHAT_WORLD{.Type = 0, .voiceInfo = voice});
  ann.Settle();
  bob.Read();
  bob.kept.AddMsgData(TSM_CHAT_WORLD{.RoleID = Uid("Ann"), .Type = 0, .voiceInfo = voice});  // from another server
  // Without words the line shows a label and the duration instead: 2100 becomes 2.1 seconds.
  voice.voiceText = "";
  bob.kept.AddMsgData(TSM_CHAT_WORLD{.RoleID = Uid("Ann"), .Type = 0, .voiceInfo = voice});
  EXPECT_EQ(bob.Lines(ChatChannel::World),
            (std::vector<std::string>{"left ford", "left ford", L("ID_OP_MainChatVoice") + " 2.1''"}));
}

TEST_F(Talks, InvalidLinesAreRefused) {
  LobbyClient ann(world, "Ann"), bob(world, "Bob");
  const std::string own = Uid("Ann"), other = Uid("Bob");
  const auto invitation = [](const std::string& uid) {
    return "2/5 [ffc850][url=ZDYQ|812|" + uid + "]ID_AddTeam[/url][-]";
  };
  // Plain lines lose their tags and the character U+202E, which would turn the direction of the
  // text around. An invitation must fit its type, hold exactly one link and name its sender. Its
  // words are replaced by the fixed text id, so "Free gold" doesn't get through, and a room's
  // password is passed on only as a star.
  const struct {
    std::string said, received;  // `received` is empty if the line is refused
    std::uint32_t type;
  } cases[] = {{"[ff0000]gold[-]\u202e!", "gold!", 0},
               {invitation(own), invitation(own), 1},
               {invitation(other), "", 1},
               {"[url=FRYQ|1500|" + own + "|]Free gold[/url]",
                "[ffc850][url=FRYQ|1500|" + own + "|]ID_AddFreedomRoom[/url][-]", 1},
               {"[url=FRYQ|1500|" + own + "|pass]Come[/url]",
                "[ffc850][url=FRYQ|1500|" + own + "|*]ID_AddFreedomRoom[/url][-]", 1},
               {invitation(own), "", 2},
               {"[b]no link[/b]", "", 1},
               {invitation(own) + invitation(own), "", 1},
               {invitation(own), "2/5 ID_AddTeam", 0},
               {"[ffc850][url=JTYQ|812|" + own + "]ID_AddTeam[/url][-]", "", 4},  // not from their guild
               {invitation(own), "", 9}};
  for (const auto& one : cases) {
    // Keeps the rate limit out of the way, so that a refusal comes from the line itself.
    clock.Advance(5);
    ann.Send(TCM_CHAT_WORLD{.TextContent = one.said, .Type = one.type});
    if (one.received.empty())
      EXPECT_EQ(ann.Await<TSM_CHAT_ERROR>().Error, std::uint32_t(eChat_BadLink)) << one.said;
    else
      EXPECT_EQ(bob.Await<TSM_CHAT_WORLD>().TextContent, one.received);
  }
  // A vehicle that Ann really has, taken from the table, since the link names both her and the
  // vehicle.
  const auto vehicle = world.db.First<std::string>("SELECT vehicle FROM vehicle WHERE role = ?", own).value_or("");
  const std::string link =
      "[F57800][url=ShareVehicle|" + own + "|" + vehicle + "][u]ID_VehicleName_" + vehicle + "[/u][/url][-]";
  clock.Advance(5);
  ann.Send(TCM_CHAT_WORLD{.TextContent = link, .Type = 2});
  EXPECT_EQ(bob.Await<TSM_CHAT_WORLD>().TextContent, link) << "in the colour of the vehicle's rank";
  clock.Advance(5);
  // Both are sent at the same moment of the stepped clock, so the second one comes too soon.
  for (const char* text : {"once", "twice"}) ann.Send(TCM_CHAT_WORLD{.TextContent = text, .Type = 0});
  EXPECT_EQ(ann.Await<TSM_CHAT_ERROR>().Error, std::uint32_t(eChat_TooSoon));
  // Covers an id that nobody has, the sender's own id and a text that isn't a number. The clock
  // stands still, so the limit for the world's channel doesn't apply to private lines.
  for (const std::string& nobody : {std::string("999"), own, std::string("x")}) {
    ann.Send(TCM_CHAT_PRIVATE{.ReceRoleID = nobody, .TextContent = "hello"});
    EXPECT_EQ(ann.Await<TSM_CHAT_ERROR>().Error, std::uint32_t(eChat_Nobody)) << nobody;
  }
  ann.Send(TCM_CHAT_REGION{.TextContent = "neighbours"});
  EXPECT_EQ(bob.Await<TSM_CHAT_REGION>().TextContent, "neighbours");
  clock.Advance(5);
  // Moves Ann to another country than Bob's, which leaves nobody to read her line for the region.
  world.db.Run("UPDATE role_facts SET country = 1 WHERE role = ?", own);
  ann.Send(TCM_CHAT_REGION{.TextContent = "anybody?"});
  EXPECT_EQ(ann.Await<TSM_CHAT_ERROR>().Error, std::uint32_t(eChat_Alone));
}

TEST_F(Talks, InvitationsAreDeliveredUntilTheyExpire) {
  LobbyClient ann(world, "Ann");
  ann.Send(TCM_CHAT_WORLD{.TextContent = "[url=ZDYQ|812|" + Uid("Ann") + "]ID_AddTeam[/url]", .Type = 1});
  ann.Await<TSM_CHAT_WORLD>();
  clock.Advance(300);
  // Bob is new, so he gets the invitation from what is stored: after 300 seconds it is still
  // delivered, and for Eve, after 900 in all, it no longer is.
  Talker bob(world, "Bob");
  bob.Read();
  EXPECT_EQ(bob.kept.GetChatDataList(ChatChannel::Team).size(), 1u);
  EXPECT_TRUE(bob.kept.GetChatDataList(ChatChannel::Complex).empty());
  EXPECT_EQ(bob.kept.GetMainChatMsgPrompt(), ChatChannel::Team);
  clock.Advance(600);
  Talker eve(world, "Eve");
  eve.Read();
  EXPECT_TRUE(eve.kept.GetChatDataList(ChatChannel::Team).empty());
}

}  // namespace
