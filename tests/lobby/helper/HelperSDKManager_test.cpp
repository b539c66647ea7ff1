/*
 * Checks which helper pages the game offers and how it obeys the messages of the service behind
 * them. Messages are JSON texts: an "Entrance" switches a page on or off, and others control the
 * music. The first test clicks through the pages against a local server, the second feeds messages
 * directly to the manager.
 */
#include "lobby/helper/HelperSDKManager.h"

#include "core/setting/GamePrefs.h"
#include "core/setting/GameSetting.h"
#include "lobby/main/MainEntrances.h"
#include "state/lobby/CustomParams.h"
#include "tests/rig/LobbyRig.h"

namespace {

TEST(HelperPages, HaveButtonsThatOpenThem) {
  LobbyRig rig;
  rig.Login("Ann");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("HelperSDKButton"); }));
  rig.Click("HelperSDKButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("HelperSDKPullNewButton"); }));
  EXPECT_FALSE(rig.Shown("HelperSDKActivityButton")) << "the page doesn't exist";
  EXPECT_TRUE(HelperSDKManager::Ins().IsNew(HelperSDKManager::PullNew));
  rig.Picture("helper");
  std::string opened;
  // Catches the address instead of opening a browser; the comma expression stores it and returns
  // true for success.
  engine::Module<engine::Desktop>().openAddress = [&](const std::string& address) { return opened = address, true; };
  rig.Click("HelperSDKPullNewButton");
  EXPECT_TRUE(opened.ends_with("/pull/index.html?language=English")) << opened;

  HelperSDKManager::Ins().Ask();
  rig.Step(1);
  EXPECT_FALSE(HelperSDKManager::Ins().IsNew(HelperSDKManager::PullNew)) << "unchanged since the player has seen it";

  // With these two switched off a single page is left, so the button has no choice to offer and
  // opens it directly.
  HelperSDKManager::Ins().OnReceiveHelperSDKCallback(R"({"EventType": "Entrance", "spread": false})");
  HelperSDKManager::Ins().OnReceiveHelperSDKCallback(R"({"EventType": "Entrance", "club": false})");
  MainEntrances::Open("HelperSDKButton");
  EXPECT_TRUE(opened.ends_with("/sdk/index.html?language=English")) << "a single page opens at once";
}

TEST(HelperPages, ObeyTheirService) {
  const engine::Engine engine;
  auto& pages = HelperSDKManager::Ins();
  // Values may be texts in either case as well as booleans. Only the first module in the message
  // takes effect.
  pages.OnReceiveHelperSDKCallback(R"({"EventType": "Entrance", "activity": "True", "club": "true"})");
  EXPECT_TRUE(pages.IsThere(HelperSDKManager::Acitvity));
  EXPECT_FALSE(pages.IsThere(HelperSDKManager::Club)) << "each message sets only one module";
  pages.OnReceiveHelperSDKCallback(R"({"EventType": "clubpot"})");
  pages.OnReceiveHelperSDKCallback("no message");
  pages.OnReceiveHelperSDKCallback(R"({"EventType": 1, "tactic": true})");
  EXPECT_TRUE(pages.IsThere(HelperSDKManager::Tactic)) << "events may come by their numbers";

  GameSetting::MusicVolume.Set(0.5f);
  pages.OnReceiveHelperSDKCallback(R"({"EventType": "MusicVolume", "MusicVolume": false})");
  // Sent twice to check that a second pause doesn't spoil the first: the later true must still
  // bring back 0.5, not 0.
  pages.OnReceiveHelperSDKCallback(R"({"EventType": "MusicVolume", "MusicVolume": false})");
  EXPECT_EQ(GameSetting::PlayMusicVolume(), 0);
  EXPECT_EQ(GameSetting::MusicVolume(), 0.5f) << "the player's own setting doesn't change";
  pages.OnReceiveHelperSDKCallback(R"({"EventType": "MusicVolume", "MusicVolume": true})");
  pages.OnReceiveHelperSDKCallback(R"({"EventType": "MusicVolume"})");
  EXPECT_EQ(GameSetting::PlayMusicVolume(), 0.5f) << "a message without its value changes nothing";

  // This parameter overrules the service, which switched the page on above.
  CustomParams::Ins().ListCustomParam = {{.param_id = 6, .param_list = {"0"}}};
  EXPECT_FALSE(pages.IsThere(HelperSDKManager::Acitvity));
}

}  // namespace
