/*
 * Follows a push token from its request to the role's row in the lobby's database, and checks that
 * a second request in the same run changes nothing.
 */
#include "platform/push/JPushSDKManager.h"

#include "core/setting/GamePrefs.h"
#include "tests/rig/LobbyRig.h"

namespace {

TEST(Push, ItsTokenReachesTheLobbyServer) {
  LobbyRig rig;
  rig.Login("Ann");
  const auto token = [&] { return rig.World().db.First<std::string>("SELECT push FROM role_facts").value_or(""); };
  JPushSDKManager::InitJPushSDK();
  EXPECT_TRUE(GamePrefs::GetBoolValue("isCanInitJPush")) << "not tried again after a crash during the start";
  EXPECT_TRUE(rig.Until([&] { return token().starts_with("JPushSDK "); }));
  EXPECT_FALSE(GamePrefs::GetBoolValue("isCanInitJPush"));

  const std::string first = token();
  JPushSDKManager::InitJPushSDK();
  // Time in which a second token could replace the first.
  rig.Step(1);
  EXPECT_EQ(token(), first) << "requested once per run";
}

}  // namespace
