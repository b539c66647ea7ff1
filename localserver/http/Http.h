#pragma once

#include <filesystem>
#include <functional>
#include <string>

namespace localserver {

struct HttpRequest {
  std::string method, path, query, body;
  std::string host;     // the server's address as the client reached it: what answers must name
  std::string network;  // from where they come (NetworkOf); empty: from within the program
  bool fromSameMachine = true;
};

struct HttpAnswer {
  std::string body;
  std::string type = "application/json;charset=utf-8";
  int status = 200;
  std::filesystem::path file{};  // instead of a body: the bytes of this file
};

using HttpHandler = std::function<HttpAnswer(const HttpRequest&)>;

}  // namespace localserver
