#include "tests/rig/LobbyRig.h"

#include <unistd.h>

#include <filesystem>

namespace {

TEST(Lobby, PlayerLogsInAndIsTold) {
  LobbyRig rig;
  rig.Login("Ann");
  rig.Player().Give({2001, 100});
  EXPECT_TRUE(rig.Until([&] { return rig.Text("MoneyLabel").find("1100") != std::string::npos; })) << rig.Text("MoneyLabel");
}

TEST(Lobby, ServerDiesTenTimesAndThePlayerGoesOn) {
  const auto folder = std::filesystem::temp_directory_path() / ("lobby_app_" + std::to_string(getpid()));
  {
    LobbyRig rig({.state = folder});
    rig.Login("Ann");
    for (int i = 0; i < 10; ++i) {
      rig.RestartServer();
      ASSERT_TRUE(rig.Until([&] { return rig.InLobby(); })) << "after " << i + 1 << " times";
      rig.Player().Give({2001, 1});
    }
    EXPECT_TRUE(rig.Until([&] { return rig.Text("MoneyLabel").find("1010") != std::string::npos; })) << rig.Text("MoneyLabel");
  }
  std::filesystem::remove_all(folder);
}

}  // namespace
