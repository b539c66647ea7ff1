/*
 * Posts logins and version questions as bare JSON and checks that the answers fit what such a game
 * sent, whatever names its fields have.
 */
#include "rules/lobby/GameVersion.h"
#include "tests/rig/LobbyClient.h"

// Games that know nothing but the protocol.
namespace {

using namespace localserver;

TEST(PlainClients, LogInWithTheirPlatformsFields) {
  World world{std::make_shared<IoLoop>(), {}};
  const LobbyClient ann(world, "Ann");
  LobbyClient other(world, "Bob");
  // Bob's client asks for Ann, so the UserID has to come from the fields of the request. The
  // logins below must all lead to this same one.
  const std::string secret = "secret of Ann",
                    own = other.Ask("/account_login",
                                    {{"login_data", {{"uid", "Ann"}, {"token", secret}}}})["login_data"]["UserID"];
  // Each carries the same name and secret under other keys; the third joins them with a dot in a
  // single field.
  for (const Json& login :
       {Json{{"token", secret}, {"uid", "Ann"}, {"channel_id", "11"}, {"channel", "android_hw_tarskug"}},
        Json{{"openid", "Ann"}, {"openkey", secret}, {"channel", "TENCENT-WEB"}},
        Json{{"code", "Ann." + secret}, {"channel", "shunwang_3551"}},
        Json{{"channel", "local"}, {"username", "Ann"}, {"password", secret}}}) {
    const Json answer = other.Ask("/account_login", {{"version", "3.0.0-1442970-1442970"}, {"login_data", login}});
    EXPECT_EQ(answer["login_data"]["UserID"], own) << login;
  }
}

// They compare it with the number of their own version, and show texts as they are.
TEST(PlainClients, AreLetInAndCanReadWhatTheServerSays) {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  // A request with a version gets an empty minimum, one that only has tables gets the server's own
  // version.
  EXPECT_EQ(ann.Ask("/notice_upgrade", {{"version", "3.0.0-1442970-1442970"}})["minVersion"], "");
  EXPECT_EQ(ann.Ask("/notice_upgrade", {{"tables", "1"}})["minVersion"], std::string(GameVersion()));
  // Ann exists with another secret, so a guess must be refused and not open a second account.
  const Json refused = ann.Ask("/account_login", {{"login_data", {{"username", "Ann"}, {"password", "a guess"}}}});
  EXPECT_EQ(refused["error"], 1000024);
  EXPECT_EQ(refused["message"], "The name or the password is wrong.");
}

}  // namespace
