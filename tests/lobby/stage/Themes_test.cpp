#include "engine/scene.h"
#include "net/session/NetSubsystem.h"
#include "platform/SDKChannelManager.h"
#include "protocol/PROTO_TITLE.h"
#include "scene/SceneSubsystem.h"
#include "tests/rig/LobbyRig.h"

namespace {

TEST(Themes, TheHallChangesAndStaysSo) {
  LobbyRig rig;
  rig.Login("Ann");
  const auto scene = [] { return engine::Engine::Current().activeScene->name; };
  EXPECT_EQ(scene(), "cheku_xin");
  for (const auto& [theme, hall] : {std::pair(40001u, "cheku_sulian"), std::pair(40006u, "cheku_shengdanjie")}) {
    NetSubsystem::Send(PROTO_TITLE::TCM_TITLE_EQUIP{.equip_list = {theme}});
    ASSERT_TRUE(rig.Until([&] { return scene() == hall && rig.InLobby(); })) << hall << " doesn't come";
  }
  SDKChannelManager::Logout();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LoginButton"); }));
  rig.Click("LoginButton");
  EXPECT_TRUE(rig.Until([&] { return scene() == "cheku_shengdanjie" && rig.InLobby(); }));
}

}  // namespace
