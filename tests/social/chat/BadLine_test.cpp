// What a player writes while their connection to the lobby keeps breaking.
#include "localserver/lobby/Accounts.h"
#include "localserver/match/Teams.h"
#include "state/social/chat/ChatRequests.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/LobbyRig.h"

#include <gtest/gtest.h>

namespace {

struct ChatOverABadLine : testing::Test {
  static localserver::World::Options Options() {
    localserver::World::Options options;
    options.lobby.line = {.delay = 0.2, .stall = 1, .drop = 9};
    return options;
  }
  LobbyRig rig{Options()};
  localserver::Lobby& lobby = rig.World().lobby;
  ChatOverABadLine() {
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
  EXPECT_EQ(lobby.db.Rows<std::string>("SELECT text FROM chat ORDER BY id"), said);
}

TEST_F(ChatOverABadLine, DeliversEachLineToTheTeamOnce) {
  rig.Login("Ann");
  lobby.Do("a team", [&] {
    localserver::Player ann = lobby.Online().front();
    lobby.Part<localserver::Teams>().Create(ann, 101);
  });
  Talk(ChatChannel::Team, [](const std::string& line) { DepotStageEvent::SendTeamChatMsgToServer(line); });
}

}  // namespace
