/*
 * Feeds literal JSON texts to the login data and the gateway data and checks what is taken over,
 * what is kept and when ReloadDatas returns false. The fixture builds an engine before it fetches
 * both objects through Ins(), since members are initialised in the order of their declaration.
 * Within the first test the calls build on one another: a later answer replaces just the parts it
 * contains. The last test stands apart and checks that quotes and braces in SDK parameters still
 * give valid JSON.
 */
#include "state/lobby/login/LoginData.h"

#include "base/Clock.h"
#include "engine/engine.h"
#include "platform/SDKParamters.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

namespace {

struct LoginDataTest : testing::Test {
  engine::Engine engine;
  LoginData& login = LoginData::Ins();
  LoginDataDepot& gateway = LoginDataDepot::Ins();
};

TEST_F(LoginDataTest, AnErrorKeepsTheKnownServers) {
  ASSERT_TRUE(login.ReloadDatas(R"({"login_data": {"UserID": 7, "session": "s"}, "refresh_data": {"a": 1},
      "ServerGroup": [{"ID": "1", "Name": "Home", "Entrance": ["http://x/gateway"]}, {"ID": 2}], "HAVE_ROLE": "0"})"));
  EXPECT_EQ(login.UID, "7");
  EXPECT_TRUE(login.NewPlayer);
  ASSERT_EQ(login.SvrList.size(), 2u);
  EXPECT_TRUE(login.Find("2")->Entrance.empty());

  // An error is a valid answer too, so the result is true and the two servers from before stay.
  ASSERT_TRUE(login.ReloadDatas(R"({"error": 1000024, "message": "no"})"));
  EXPECT_EQ(login.ErrorCode, 1000024);
  EXPECT_EQ(login.ErrorMsg, "no");
  EXPECT_EQ(login.SvrList.size(), 2u);

  // The next list doesn't have an address for the selected server any more.
  login.CurSelectedSvr = login.Find("1");
  // CurSelectedSvr must still be usable after the list is replaced, and show the new entry.
  // Login_data isn't in this answer, so the first one's remains.
  ASSERT_TRUE(login.ReloadDatas(R"({"ServerGroup": [{"ID": "1", "Name": "Home"}]})"));
  EXPECT_TRUE(login.CurSelectedSvr->Entrance.empty());
  EXPECT_EQ(login.Login_data, R"({"UserID":7,"session":"s"})");
  for (const char* text : {"", "<html>", "[]", "{}"}) EXPECT_FALSE(login.ReloadDatas(text)) << text;
}

TEST_F(LoginDataTest, OnlyAnAnswerWithAddressesLeadsIntoALobby) {
  for (const char* text : {"<html>", "{}", R"({"login_data": {}, "gates": []})", R"({"gates": [{"ip": "x"}]})"})
    EXPECT_FALSE(gateway.ReloadDatas(text)) << text;
  ASSERT_TRUE(gateway.ReloadDatas(R"({"login_data": {"RoleID": "5", "HallThemeID": "40001"},
                                      "gates": [{"id": 1, "ip": "127.0.0.1", "port": "8002", "type": "8"}]})"));
  EXPECT_TRUE(gateway.HaveRole);
  EXPECT_EQ(gateway.HallThemeID, 40001);
  EXPECT_EQ(gateway.LoginSvrDataDepots.at(0).Port, 8002);
}

TEST_F(LoginDataTest, ABanEndsByTheServersClock) {
  // The ban ends 3600 seconds after the server's time. With the local clock at 5000 that is 5000 +
  // 3600 = 8600.
  const Clock::Stepped wrong(5000);
  ASSERT_TRUE(gateway.ReloadDatas(R"({"error": 1000053, "message": "1700003600", "time": 1700000000})"));
  EXPECT_EQ(gateway.ErrorMsg, "8600");
}

TEST(SDKParamters, AreValidJsonForAnyDeviceName) {
  SDKParamters parameters{{"name", "a \"fast\" {one}"}, {"token", R"({"id": 1})"}, {"odd", "{not json}"}};
  parameters.AddParamter("name", "another");
  // The value is an object with single quotes inside a pair of double quotes. It must still become
  // an object, and its "7" stays a string.
  parameters.AddParamter("adverts", R"("{'id': '7'}")");
  EXPECT_EQ(parameters.ToJson().dump(),
            R"({"name":"a \"fast\" {one}","token":{"id":1},"odd":"{not json}","adverts":{"id":"7"}})");
}

}  // namespace
