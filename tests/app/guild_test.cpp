// Two games: one player founds a guild, and the other joins it with one tap.
#include "app/ScriptFinger.h"
#include "social/chat/ChatRequests.h"
#include "tests/rig/Players.h"

namespace {

// Founds a guild in game 0 and joins it from game 1 through the real buttons, then checks that
// both games show the same guild. The new-role hook prepares each player before the lobby is
// entered. Since the games hear of each other's steps later, the test mostly waits with Until
// before it reads a label.
struct GuildOfTwo : Players<2> {
  GuildOfTwo() {
    server.world.lobby.OnNewRole([](localserver::Player& player) {
      player.SetLevel(5);  // which opens guilds
      player.Give({{2002, 60'000}});
      player.db.Run("INSERT INTO sign VALUES (?, 0, 1)", player.role);  // no calendar pops up
    });
  }
  // Empty both when the object or its label isn't there and when the label has no text, so callers
  // can poll it while a screen is still filling.
  std::string Text(std::size_t game, std::string_view label) {
    return games[game].In([&] {
      const Ref<engine::Node> object = engine::Find(label);
      const Ref<engine::Label> found = object ? object->GetBelow<engine::Label>(engine::Include::All) : nullptr;
      return found ? found->Text() : std::string();
    });
  }
};

// The founding must be done before game 1 applies. 500 points are expected as level 2 with
// 350/400, so 150 went into the first level.
TEST_F(GuildOfTwo, OneFoundsItAndTheOtherJoinsWithOneTap) {
  EnterLobby();
  PressIn(0, "ArmyGroupButton");
  PressIn(0, "CreateButton");
  ASSERT_TRUE(Until([&] { return Shows(games[0], "CNameInput"); }));
  games[0].In([] { engine::Find("CNameInput")->Get<engine::InputField>()->SetValue("Copper Foxes"); });
  PressIn(0, "UpgradeButton");
  ASSERT_TRUE(Until([&] { return Shows(games[0], "LegionFrame"); }));
  PressIn(1, "ArmyGroupButton");
  PressIn(1, "ApplyButton");
  ASSERT_TRUE(Until([&] { return Shows(games[1], "LegionFrame") && !Text(1, "LeaderName").empty(); }));
  const auto name = [&](std::size_t game) { return games[game].In([] { return GlobalDatas::Datas().Name; }); };
  EXPECT_EQ(Text(1, "LeaderName"), name(0));
  EXPECT_TRUE(Until([&] { return Text(0, "MemberNum") == "2/20"; }));
  games[0].In([] { DepotStageEvent::SendGmChatMsgToServer("@guild exp 500"); });
  for (const std::size_t game : {0, 1}) EXPECT_TRUE(Until([&] { return Text(game, "LevelLabel") == "2"; }));
  EXPECT_EQ(Text(1, "ExpLabel"), "350/400");
}

}  // namespace
