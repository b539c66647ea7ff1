#pragma once

#include <cstddef>
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

namespace localserver {

bool IsHostName(std::string_view text);  // or an IPv4 address

struct HttpRequest {
  std::string method, path, query, body;
  // The address that the client has used for the server, for links in answers. Behind a router, or in a data centre,
  // the machine itself doesn't know it.
  std::string host;
  std::string network;  // the client's network (NetworkOf); empty: a call within the program
  bool fromSameMachine = true;
};

// Something large, of which each connection only keeps the piece that is being sent.
struct HttpContent {
  std::size_t size = 0;
  std::function<std::string(std::size_t from, std::size_t count)> read{};
};

struct HttpAnswer {
  std::string body;
  std::string type = "application/json;charset=utf-8";
  int status = 200;
  // One of these can replace the body.
  std::filesystem::path file{};
  HttpContent content{};
};

using HttpHandler = std::function<HttpAnswer(const HttpRequest&)>;

constexpr std::size_t kUsualBody = 64 * 1024;  // the most that a request may send, unless its handler takes more

}  // namespace localserver
