/*
 * Chooses two themes in turn through the menus and checks by the name of the active scene that the
 * hall changes. The second choice must also survive a logout and a new login.
 */
#include "engine/scene.h"
#include "platform/SDKChannelManager.h"
#include "tests/rig/LobbyRig.h"

namespace {

TEST(Themes, TheHallChangesAndStaysSo) {
  LobbyRig rig;
  rig.Login("Ann");
  const auto scene = [] { return engine::Engine::Current().activeScene->name; };
  EXPECT_EQ(scene(), "cheku_xin");
  for (const auto& [theme, hall] : {std::pair(40001u, "cheku_sulian"), std::pair(40006u, "cheku_shengdanjie")}) {
    rig.Click("LTAnchor");
    rig.Step(1);
    rig.Click("ThemesButton");
    rig.Step(1);
    rig.Click("TableItem#5");
    // The mark is on the theme in use before the tap: the first item at the start, then the
    // second, which the first round chose.
    EXPECT_TRUE(rig.Shown(theme == 40001 ? "SelectItem1#1/Useidentification" : "SelectItem1#2/Useidentification"));
    rig.Click(theme == 40001 ? "SelectItem1#2" : "SelectItem1#4");
    rig.Picture(hall + std::string("_choice"));
    rig.Click("OpButton");
    ASSERT_TRUE(rig.Until([&] { return scene() == hall && rig.InLobby(); })) << hall << " doesn't come";
    rig.Step(2);
    rig.Picture(hall);
  }
  SDKChannelManager::Logout();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LoginButton"); }));
  rig.Click("LoginButton");
  EXPECT_TRUE(rig.Until([&] { return scene() == "cheku_shengdanjie" && rig.InLobby(); }));
}

}  // namespace
