/*
 * Sends requests through EngineWebRequestUtil to a server inside the test and checks both ends:
 * the raw request that arrived and the callbacks that the game got. Get clears the record, starts
 * one request and steps the game until something other than progress has been recorded, so a test
 * can compare the list as soon as Get returns. The failure test also replaces hooks in Services to
 * see what reaches the player besides the callbacks.
 */
#include "net/http/EngineWebRequestUtil.h"

#include "base/Format.h"
#include "core/Services.h"
#include "net/wait/WaitingManager.h"
#include "tests/core/TestGame.h"
#include "tests/engine/HttpServer.h"

#include <gtest/gtest.h>

namespace {

struct WebRequestTest : testing::Test {
  TestGame game;
  // The server's handler uses both strings, so they are declared before it and outlive it.
  std::string request, answer = HttpServer::Ok("text");
  HttpServer server{[this](const std::string& got) {
    request = got;
    return answer;
  }};
  std::vector<std::string> received;

  void Get(const EngineWebRequestUtil& util, const std::string& args) {
    received.clear();
    util.GetHttpContent(
        server.Host() + "/a", args, [this](const auto& text) { received.push_back("got " + text.Value); },
        [this](const auto& error) { received.push_back(Format("error {0} {1}", error.ErrorCode, error.HttpUrl)); },
        [this](const auto& part) {
          // Values between the ends depend on how the answer is split on its way, so a fixed list
          // can't hold them.
          if (part.Value == 0 || part.Value == 1) received.push_back(Format("{0}", part.Value));
        });
    // `back()` needs an entry, so the request has to report progress 0 before GetHttpContent
    // returns. A text or an error ends the loop; 5000 naps of a millisecond bound it.
    for (int i = 0; i < 5000 && (received.back() == "0" || received.back() == "1"); ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      game.Step();
    }
    // Progress may be reported repeatedly: 0, 0, 1, 1, "got text" becomes 0, 1, "got text".
    received.erase(std::unique(received.begin(), received.end()), received.end());
  }
};

TEST_F(WebRequestTest, QueriesAndJsonBodies) {
  Get({}, "x=1");
  EXPECT_EQ(received, (std::vector<std::string>{"0", "1", "got text"}));
  // The space at the end belongs to the check: it shows that nothing follows the query. Below, it
  // shows that empty arguments add no question mark.
  EXPECT_EQ(request.substr(0, 11), "GET /a?x=1 ");
  Get({}, "");
  EXPECT_EQ(request.substr(0, 7), "GET /a ");
  Get({.methodType = WebRequestMethodType::Post}, "{}");
  EXPECT_NE(request.find("\r\nContent-Type: application/json;charset=utf-8\r\n"), std::string::npos);
  Get({.methodType = WebRequestMethodType::Post, .mHeaders = {{"Content-Type", "text/plain"}}}, "{}");
  EXPECT_NE(request.find("\r\nContent-Type: text/plain\r\n"), std::string::npos);
}

TEST_F(WebRequestTest, FailureIsReportedAndEndsTheWait) {
  std::string point;
  bool shown = false;
  auto& services = Services::Ins();
  services.PointEvent = [&](std::string_view name, const std::string& text) { point = Format("{0}: {1}", name, text); };
  services.ShowWaitingOverlay = [&](float) { shown = true; };
  services.HideWaitingOverlay = [&] { shown = false; };
  // An answer without a body: the expected list goes from progress 0 straight to the error,
  // without a 1.
  answer = "HTTP/1.1 404 Not Found\r\nConnection: close\r\nContent-Length: 0\r\n\r\n";
  Get({.ConnectCmdType = WaitingManager::PC360_REQUEST_PAY_URL_CMD_TYPE, .DisconnectCmd = WaitingManager::STOP}, "");
  const std::string url = server.Host() + "/a";
  EXPECT_EQ(received, (std::vector<std::string>{"0", "error 404 " + url}));
  EXPECT_EQ(point, "WebRequestError: WebRequest Error HTTP error 404, url:" + url + ", ErrorCode:404");
  // The error alone doesn't take the overlay away; that happens in the next Update.
  EXPECT_TRUE(shown);
  WaitingManager::Update();
  EXPECT_FALSE(shown);
}

TEST(EngineWebRequestUtil, AddressesWithoutSchemeGetOne) {
  const struct {
    WebRequestURLType type;
    const char *url, *standard;
  } cases[] = {{WebRequestURLType::Http, "a.com/x", "Http://a.com/x"},
               {WebRequestURLType::Https, "a.com", "Https://a.com"},
               {WebRequestURLType::Http, "HTTP://a.com", "HTTP://a.com"},
               {WebRequestURLType::Http, "https://a.com", "https://a.com"},
               {WebRequestURLType::Http, "a.com/?back=http://b.com", "Http://a.com/?back=http://b.com"},
               {WebRequestURLType::Http, "", ""}};
  for (const auto& [type, url, standard] : cases)
    EXPECT_EQ(EngineWebRequestUtil{.urlType = type}.StandardizationHttpUrl(url), standard);
}

}  // namespace
