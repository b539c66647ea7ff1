#include "tests/rig/LobbyRig.h"

namespace {

TEST(Lobby, PlayerLogsInAndIsTold) {
  LobbyRig rig;
  rig.Login("Ann");
  rig.Player().Give({2001, 100});
  EXPECT_TRUE(rig.Until([&] { return rig.Text("MoneyLabel").find("1100") != std::string::npos; })) << rig.Text("MoneyLabel");
}

}  // namespace
