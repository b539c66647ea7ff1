#include "lobby/login/LoginStageEvent.h"

#include "lobby/updates/CDNUpdateChecker.h"
#include "tests/rig/LobbyRig.h"

namespace {

// A player who stands at the login already isn't logged in anew: the game starts from its first scene, which updates.
TEST(LoginStage, BeginsAnewForAnUpdate) {
  LobbyRig rig;
  rig.StartGame();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LoginButton"); }));
  rig.Step(1);
  CDNResourceUpdater::Start();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("DialogFrame"); }));
  rig.Click("DialogFrame/OKButton");
  ASSERT_TRUE(rig.Until([&] { return UIHelper::IsLoading(); })) << "nothing begins anew";
  rig.Login("Ann");
}

}  // namespace
