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

struct HttpAnswer {
  std::string body;
  std::string type = "application/json;charset=utf-8";
  int status = 200;
  std::filesystem::path file{};  // the content of this file replaces the body
};

using HttpHandler = std::function<HttpAnswer(const HttpRequest&)>;

constexpr std::size_t kUsualBody = 64 * 1024;  // the most that a request may send, unless its handler takes more

}  // namespace localserver
