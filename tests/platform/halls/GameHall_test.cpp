#include "lobby/login/LoginData.h"
#include "platform/Editions.h"
#include "platform/SDKChannelManager.h"
#include "platform/halls/LaunchValues.h"
#include "tests/rig/LobbyRig.h"

#include <cstdlib>
#include <filesystem>

namespace {

std::string AccountAfterLogin(LobbyRig& rig) {
  rig.StartGame();
  EXPECT_TRUE(rig.Until([] { return SDKChannelManager::Channel::Ins().mELoginStage == ELoginState::LoginSuccess; }))
      << LoginData::Ins().ErrorMsg;
  return rig.World().db.First<std::string>("SELECT name FROM account").value_or("");
}

TEST(GameHall, ThatHasStartedTheGameTellsWhoPlays) {
  LobbyRig rig;
  Editions::Choose("PC_360");
  LaunchValues::Ins().values["LOGIN_DATA"] = "IHVpZCA9IDM2MC0wMDcgLGF1dGhfa2V5PWE9YixleHRyYUluZm89eA==";  // " uid = 360-007 ,auth_key=a=b,extraInfo=x"
  EXPECT_EQ(AccountAfterLogin(rig), "360-007");
}

TEST(GameHall, AsksThroughItsLoginProgram) {
  const auto folder = std::filesystem::temp_directory_path() / "game_hall_test";
  std::filesystem::create_directories(folder);
  const std::string answer = R"({"type":1,"result":1,"uid":"lumo-5","token":"t","expiressIn":60})";
  const auto program = folder / "LumoOAuth2";
  GameUtil::SaveStringToFile(program, Format("#!/bin/sh\nprintf '\\{0}\\000\\000\\000'\nprintf '%s' '{1}'\n", 100, answer));
  std::filesystem::permissions(program, std::filesystem::perms::owner_all);
  const std::string path = std::getenv("PATH");
  setenv("PATH", (folder.string() + ":" + path).c_str(), 1);
  {
    LobbyRig rig;
    Editions::Choose("PC_LumoOAuth2");
    EXPECT_EQ(AccountAfterLogin(rig), "lumo-5");
  }
  setenv("PATH", path.c_str(), 1);
  std::filesystem::remove_all(folder);
}

}  // namespace
