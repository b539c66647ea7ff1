/*
 * Sends requests through the engine to a local test server and checks both what the server
 * received and what the callback got. Answers arrive during engine steps, so Get runs frames until
 * its callback has stored one. Tests set the fixture's answer text before a request to choose a
 * good, broken or withheld answer.
 */
#include "engine/http.h"

#include "engine/engine.h"
#include "tests/engine/HttpServer.h"

#include <gtest/gtest.h>

#include <fstream>
#include <optional>

namespace {

using engine::HttpAnswer;
using engine::HttpRequest;

struct HttpTest : testing::Test {
  engine::Engine engine;
  std::string request;  // as the server received it
  std::string answer = HttpServer::Ok("some text");
  // Runs on the server's thread and uses request and answer without a lock, so a test may touch
  // them only while no request is being answered. Both are declared before the server, so they
  // outlive its thread.
  HttpServer server{[this](const std::string& got) {
    request = got;
    return answer;
  }};
  // The capital letter checks that the scheme is accepted in either case. The server must be
  // declared earlier, as its port is needed here.
  const std::string url = "Http://" + server.Host() + "/path?a=1";

  // Runs frames until the answer arrives; nullopt after ten seconds.
  std::optional<HttpAnswer> Get(const HttpRequest& wanted) {
    std::optional<HttpAnswer> got;
    engine::SendHttp(wanted, [&](const HttpAnswer& arrived) { got = arrived; });
    for (int i = 0; i < 5000 && !got; ++i) Frame();
    return got;
  }
  void Frame() {
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
    engine.Step(0.002);
  }
};

TEST_F(HttpTest, GetAndPost) {
  auto got = Get({.url = url, .headers = {{"X-Key", "value"}}});
  ASSERT_TRUE(got);
  EXPECT_EQ(got->status, 200);
  EXPECT_EQ(got->error, "");
  EXPECT_EQ(got->body, "some text");
  EXPECT_EQ(request.substr(0, 23), "GET /path?a=1 HTTP/1.1\r");
  EXPECT_NE(request.find("X-Key: value\r\n"), std::string::npos);

  got = Get({.url = url, .post = true, .body = "{\"a\":1}"});
  ASSERT_TRUE(got);
  EXPECT_EQ(request.substr(0, 5), "POST ");
  EXPECT_EQ(request.substr(request.size() - 7), "{\"a\":1}");
}

TEST_F(HttpTest, FailuresAreErrors) {
  answer = "HTTP/1.1 404 Not Found\r\nConnection: close\r\nContent-Length: 4\r\n\r\ngone";
  auto got = Get({.url = url});
  ASSERT_TRUE(got);
  EXPECT_EQ(got->status, 404);
  EXPECT_EQ(got->error, "HTTP error 404");

  // Promises 100 bytes but closes after 9, which must count as an error despite the status 200.
  answer = "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: 100\r\n\r\ncut short";
  got = Get({.url = url});
  ASSERT_TRUE(got);
  EXPECT_NE(got->error, "");

  // The server now stays silent, so the timeout has to end the request; without an answer the
  // status is 0.
  answer = "";
  got = Get({.url = url, .timeout = 1});
  ASSERT_TRUE(got);
  EXPECT_EQ(got->status, 0);
  EXPECT_NE(got->error, "");

  // Schemes other than those of the web are refused, and nothing of a local file gets into the
  // body.
  got = Get({.url = "file:///etc/hostname"});
  ASSERT_TRUE(got);
  EXPECT_NE(got->error, "");
  EXPECT_EQ(got->body, "");
}

TEST_F(HttpTest, LongerBodiesThanWantedAreRefused) {
  // The body "some text" has 9 bytes, above the limit of 5.
  const auto got = Get({.url = url, .limit = 5});
  ASSERT_TRUE(got);
  EXPECT_NE(got->error, "");
  EXPECT_LE(got->body.size(), 5u);
}

TEST_F(HttpTest, OnlyAWholeDownloadLeavesAFile) {
  const auto file = std::filesystem::temp_directory_path() / ("http_test_" + std::to_string(getpid()));
  ASSERT_TRUE(Get({.url = url, .file = file}));
  std::ifstream saved(file);
  EXPECT_EQ(std::string(std::istreambuf_iterator(saved), {}), "some text");

  answer = "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: 100\r\n\r\ncut short";
  // The file of the first download still exists, so the failed one has to remove it as well.
  ASSERT_TRUE(Get({.url = url, .file = file}));
  EXPECT_FALSE(std::filesystem::exists(file));

  // A file that can't be created is reported through the callback like other failures.
  const auto got = Get({.url = url, .file = "/no/such/folder/file"});
  ASSERT_TRUE(got);
  EXPECT_NE(got->error, "");
}

TEST_F(HttpTest, AbortedRequestsDontCallBack) {
  // The withheld answer keeps the request open, so it can be aborted halfway.
  answer = "";
  bool called = false;
  const auto task = engine::SendHttp({.url = url}, [&](const HttpAnswer&) { called = true; });
  while (!server.Requests()) Frame();
  task->aborted = true;
  // The request was counted after its empty answer had been taken, so this text can only go to the
  // next one.
  answer = HttpServer::Ok("next");
  const auto next = Get({.url = url});  // the server accepts it once the aborted connection is closed
  ASSERT_TRUE(next);
  EXPECT_EQ(next->body, "next");
  EXPECT_FALSE(called);
}

}  // namespace
