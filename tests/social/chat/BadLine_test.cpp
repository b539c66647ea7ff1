// What a player says while his line to the lobby keeps breaking.
#include "localserver/lobby/Accounts.h"
#include "social/chat/ChatRequests.h"
#include "tests/rig/LobbyRig.h"

#include <gtest/gtest.h>

TEST(ChatOverABadLine, SaysEverythingOnce) {
  localserver::World::Options options;
  options.lobby.line = {.delay = 0.2, .stall = 1, .drop = 9};
  LobbyRig rig(options);
  localserver::Lobby& lobby = rig.World().lobby;
  lobby.OnNewRole([](localserver::Player& player) { player.SetLevel(5); });
  std::string friendId;
  lobby.Do("a friend who is away", [&] {
    localserver::Player bob = lobby.Of(lobby.Part<localserver::Accounts>().Login("Bob", "secret of Bob"));
    lobby.CreateRole(bob, "Bob");
    friendId = bob.Uid();
  });
  rig.Login("Ann");
  std::vector<std::string> said;
  for (int i = 0; i < 40; ++i) {
    said.push_back("line " + std::to_string(i));
    DepotStageEvent::SendPrivateChatMsgToServer(friendId, said.back());
    rig.Step(0.8);
  }
  const auto shown = [] {
    std::vector<std::string> lines;
    for (const auto& one : ChatMsgDataManager::Ins().GetChatDataList(ChatChannel::Private)) lines.push_back(one->Content);
    return lines;
  };
  EXPECT_TRUE(rig.Until([&] { return shown().size() >= said.size(); }));
  rig.Step(20);  // nothing comes twice
  EXPECT_EQ(shown(), said);
  EXPECT_EQ(lobby.db.Rows<std::string>("SELECT text FROM chat ORDER BY id"), said);
}
