// What a player writes while their connection to the lobby keeps breaking.
#include "lobby/stage/DepotStageEvent.h"
#include "localserver/lobby/Accounts.h"
#include "localserver/match/Teams.h"
#include "localserver/social/Chat.h"
#include "net/session/NetSubsystem.h"
#include "platform/SDKChannelManager.h"
#include "protocol/PROTO_CHAT.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "state/social/chat/ChatRequests.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

namespace {

struct ChatOverABadLine : testing::Test {
  // Static, because the initializer of rig calls it while the fixture is still being built.
  static localserver::World::Options Options() {
    localserver::World::Options options;
    options.lobby.line = {.delay = 0.2, .stall = 1, .drop = 9};
    return options;
  }
  LobbyRig rig{Options()};
  // Refers into the world of rig, so rig must be declared first: members are initialized in the
  // order of their declaration.
  localserver::Lobby& lobby = rig.World().lobby;
  ChatOverABadLine() {
    // Set before any role exists, so that both Bob and Ann start at level 5.
    lobby.OnNewRole([](localserver::Player& player) { player.SetLevel(5); });
  }

  // Sends forty lines and receives each of them once. Returns them.
  std::vector<std::string> Talk(ChatChannel channel, const std::function<void(const std::string&)>& say) {
    std::vector<std::string> said;
    for (int i = 0; i < 40; ++i) {
      said.push_back("line " + std::to_string(i));
      say(said.back());
      rig.Step(0.8);
    }
    const auto shown = [channel] {
      std::vector<std::string> lines;
      for (const auto& one : ChatMsgDataManager::Ins().GetChatDataList(channel)) lines.push_back(one->Content);
      return lines;
    };
    // Waits with >= rather than ==, so that a doubled line ends the wait too and is then reported
    // by the comparison of the whole lists, which also notices a lost line or a wrong order.
    EXPECT_TRUE(rig.Until([&] { return shown().size() >= said.size(); }));
    rig.Step(20);  // no line arrives twice
    EXPECT_EQ(shown(), said);
    return said;
  }
};

TEST_F(ChatOverABadLine, DeliversEachLineToAFriendOnce) {
  std::string friendId;
  lobby.Do("a friend who is away", [&] {
    localserver::Player bob = lobby.Of(lobby.Part<localserver::Accounts>().Login("Bob", "secret of Bob"));
    lobby.CreateRole(bob, "Bob");
    friendId = bob.Uid();
  });
  rig.Login("Ann");
  const auto said = Talk(ChatChannel::Private,
                         [&](const std::string& line) { DepotStageEvent::SendPrivateChatMsgToServer(friendId, line); });
  // Talk has checked only what Ann's game shows. The server's table must hold the forty lines once
  // each as well, because a repeated line that was stored twice could still look right on her
  // screen.
  EXPECT_EQ(lobby.db.Rows<std::string>("SELECT text FROM chat ORDER BY id"), said);
}

TEST_F(ChatOverABadLine, DeliversEachLineToTheTeamOnce) {
  rig.Login("Ann");
  lobby.Do("a team", [&] {
    // Ann is the only one who has logged in here, so the first player online is her.
    localserver::Player ann = lobby.Online().front();
    lobby.Part<localserver::Teams>().Create(ann, 101);
  });
  Talk(ChatChannel::Team, [](const std::string& line) { DepotStageEvent::SendTeamChatMsgToServer(line); });
}

// Whoever closes their game, or loses it in a battle, hasn't read what friends wrote to them meanwhile.
TEST(ChatOfAPlayerWhoLeaves, LinesComeAgainAtTheNextLogin) {
  LobbyRig rig;
  localserver::Lobby& lobby = rig.World().lobby;
  rig.Login("Ann", 9);
  lobby.Do("a friend's line", [&] {
    localserver::Player bob = lobby.Of(lobby.Part<localserver::Accounts>().Login("Bob", "secret of Bob"));
    lobby.CreateRole(bob, "Bob");
    bob.SetLevel(9);
    lobby.Part<localserver::Chat>().Say(bob, localserver::Chat::Private, 0, "At nine", rig.Player().role);
  });
  const auto lines = [] { return ChatMsgDataManager::Ins().GetChatDataList(ChatChannel::Private).size(); };
  // Logs out and in again under the same name and returns how many private lines the game then
  // has. The first pause lets messages on their way arrive before the logout.
  const auto comeBack = [&] {
    rig.Step(3);
    SDKChannelManager::Logout();
    rig.Login("Ann");
    rig.Step(3);
    return lines();
  };
  const auto unread = [] { return ChatMsgDataManager::Ins().GetChatMsgPrompt(ChatChannel::Private); };
  EXPECT_EQ(comeBack(), 1u);
  EXPECT_TRUE(unread());
  // The line itself must come again after the next login, but the mark for unread lines must stay
  // off.
  ChatMsgDataManager::Ins().SetChatMsgPrompt(ChatChannel::Private, false);  // as the chat does when it shows them
  EXPECT_EQ(comeBack(), 1u) << "they can read it again";
  EXPECT_FALSE(unread());
  // After three logins that brought the same line, Bob is still listed once.
  EXPECT_EQ(ChatMsgDataManager::Ins().PrivateChatNameList.size(), 1u);
}

TEST(ChatOutbox, NewLinesDontOvertakeThoseBeforeTheReconnection) {
  PlayerRig ui;
  const auto say = [](const char* line) { DepotStageEvent::SendPrivateChatMsgToServer("2", line); };
  say("first");
  NetSubsystem::Send(PROTO_ROOM_MAIN::TCM_LOGIN{});
  DepotStageEvent::Run(DepotStageEvent::ReloginSteps());
  // Forgets that "first" has been sent. Since it is expected below, it must go out a second time
  // after the reconnection, and before "second", which was written between the two groups of
  // steps.
  ui.sent.clear();
  say("second");
  DepotStageEvent::Run(DepotStageEvent::DataEndSteps());
  say("third");
  std::vector<std::string> lines;
  // Other messages are sent as well, so only the private lines are picked out, in the order of
  // sending.
  for (const MessageObject& one : ui.sent)
    if (const auto line = one.Rec<PROTO_CHAT::TCM_CHAT_PRIVATE>()) lines.push_back(line->TextContent);
  EXPECT_EQ(lines, (std::vector<std::string>{"first", "second", "third"}));
}

}  // namespace
