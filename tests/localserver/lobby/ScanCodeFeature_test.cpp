/*
 * Follows a code from its creation to the login and checks that it stays with the device that
 * asked first.
 */
#include "tests/rig/LobbyClient.h"

namespace {

using namespace localserver;

TEST(ScannedCodes, LetTheDeviceInThatAsksAgainWhenTheAnswerIsLost) {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  const std::string code = ann.Ask("/create_code", Json::object())["CODE"];
  const Json second{{"ScanCode", code}, {"deviceID", "second"}}, third{{"ScanCode", code}, {"deviceID", "third"}};
  // Nobody has confirmed the code yet, so there is no login so far, but the code now belongs to
  // this device.
  EXPECT_EQ(ann.Ask("/scan_code_login", second)["RefreshCode"], "0");
  ann.Ask("/scan_code_date", {{"ScanCode", code}, {"login_data", {{"uid", "Ann"}, {"token", "secret of Ann"}}}});
  const Json answer = ann.Ask("/scan_code_login", second);
  EXPECT_TRUE(answer.contains("login_data"));
  EXPECT_EQ(ann.Ask("/scan_code_login", second), answer);
  EXPECT_EQ(ann.Ask("/scan_code_login", third)["RefreshCode"], "1");
}

}  // namespace
