/*
 * Logs in with each edition whose name starts with a given prefix, in a rig of its own, and
 * expects a user id at the end. The edition is chosen before the game starts, as the login runs
 * through its channel.
 */
#include "platform/Editions.h"

#include "platform/SDKChannelManager.h"
#include "state/lobby/login/LoginData.h"
#include "tests/rig/LobbyRig.h"

namespace {

void LogInAs(std::string_view family) {
  for (const Edition& edition : Editions::All()) {
    if (!edition.name.starts_with(family)) continue;
    SCOPED_TRACE(edition.name);
    LobbyRig rig;
    ASSERT_TRUE(Editions::Choose(edition.name));
    rig.StartGame();
    ASSERT_TRUE(rig.Until([] { return SDKChannelManager::Channel::Ins().mELoginStage == ELoginState::LoginSuccess; }))
        << LoginData::Ins().ErrorMsg;
    EXPECT_FALSE(LoginData::Ins().UID.empty());
  }
}

TEST(Editions, AndroidLogsIn) { LogInAs("Android"); }
TEST(Editions, AppleLogsIn) { LogInAs("IOS"); }
TEST(Editions, ComputersLogIn) { LogInAs("PC"); }

TEST(Editions, OursIsTheFirst) {
  LobbyRig rig;
  // A refused name leaves the current edition as it was.
  EXPECT_FALSE(Editions::Choose("PC_Nowhere"));
  EXPECT_EQ(Editions::Current().name, "PC");
}

}  // namespace
