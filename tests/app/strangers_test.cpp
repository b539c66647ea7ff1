// Two players become friends, each in their own game.
#include "engine/ui/label.h"
#include "localserver/lobby/Accounts.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_ROLE.h"
#include "state/social/people/OtherRoles.h"
#include "tests/rig/Players.h"

namespace {

// Two new players who aren't friends yet: a server's first 20 players become friends automatically, so it already has
// those.
struct Strangers : Players<2> {
  Strangers() {
    localserver::Lobby& lobby = server.world.lobby;
    lobby.Do("the first players", [&] {
      for (int i = 0; i < 20; ++i) {
        const std::string name = "Early" + std::to_string(i);
        localserver::Player player = lobby.Of(lobby.Part<localserver::Accounts>().Login(name, "secret of " + name));
        lobby.CreateRole(player, name);
      }
    });
    lobby.OnNewRole([](localserver::Player& player) {
      player.SetLevel(2);  // the first level that allows friends
      player.db.Run("INSERT INTO sign VALUES (?, 0, 1)", player.role);
    });
  }
  std::string RoleOf(std::size_t game) {
    return games[game].In([] { return GlobalDatas::Datas().Uid; });
  }
  std::string Text(std::size_t game, std::string_view object) {  // of the first active object with this name
    return games[game].In([&] {
      const Ref<engine::Node> found = engine::Find(object);
      const auto label = found ? found->GetBelow<engine::Label>() : nullptr;
      return label ? label->Text() : "";
    });
  }
};

TEST_F(Strangers, BecomeFriendsExchangeGiftsAndSeeEachOthersState) {
  EnterLobby();
  Press("FriendButton");
  PressIn(0, "AddButton");  // the only online player is listed first
  PressIn(1, "FriendApplyTab");
  PressIn(1, "AgreeButton");
  for (std::size_t i = 0; i < 2; ++i) PressIn(i, "FriendTab");
  PressIn(0, "SendButton");
  const localserver::Player taker = server.world.lobby.Of(localserver::RoleOf(RoleOf(1)));
  const std::uint32_t fuel = MoneyItem(PROTO_ITEMPACK::CurrencyType_Medals);
  const std::int64_t before = taker.Count(fuel);
  PressIn(1, "ReceiveButton");
  EXPECT_TRUE(Until([&] { return taker.Count(fuel) == before + 5; }));

  EXPECT_EQ(Text(1, "State"), "Online");
  games[0].In([] { NetSubsystem::Send(PROTO_ROLE::TCM_CHANGE_COUNTRY{.country = 1}); });
  const auto flag = [&, asked = RoleOf(0)] {
    return games[1].In([&] {
      const auto who = OtherRoles::Ins().GetOtherRoleInfo(asked);
      return who ? who->about.country : 0;
    });
  };
  EXPECT_TRUE(Until([&] { return flag() == 1; }));
  for (const char* button : {"CloseButton", "PlayButton", "SingleGameButton"}) PressIn(0, button);
  EXPECT_TRUE(Until([&] { return Text(1, "State") == "In battle"; })) << Text(1, "State");
}

}  // namespace
