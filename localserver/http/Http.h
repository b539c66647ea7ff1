#pragma once

#include <cstddef>
#include <filesystem>
#include <functional>
#include <string>

namespace localserver {

struct HttpRequest {
  std::string method, path, query, body;
  std::string host;     // the server's address as the client reached it, for links in answers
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
