#pragma once

#include "localserver/Listener.h"
#include "localserver/NetworkLimits.h"
#include "localserver/http/Http.h"

#include <cstddef>
#include <functional>
#include <memory>
#include <set>
#include <string>

namespace localserver {

// Answers the few and small requests of launchers, one per connection. A request may take 20 s.
class HttpServer {
public:
  using LongestBody = std::function<std::size_t(const std::string& path)>;   // in bytes; without it, kUsualBody
  HttpServer(std::shared_ptr<IoLoop> loop, int socket, HttpHandler handler)  // `socket` already listens
      : HttpServer(loop, socket, std::move(handler), TurnTime(loop)) {}
  HttpServer(std::shared_ptr<IoLoop> loop, int socket, HttpHandler handler, TurnTime turnTime,
             LongestBody longest = {});
  ~HttpServer() { listener_->Close(); }
  int Port() const { return listener_->Port(); }

private:
  class Exchange;
  struct Handling {
    HttpHandler answer;
    LongestBody longest;
  };
  using Requests = std::set<std::shared_ptr<Exchange>>;
  const std::shared_ptr<IoLoop> loop_;
  const std::shared_ptr<const Handling> handling_;
  const std::shared_ptr<Requests> open_ = std::make_shared<Requests>();
  const TurnTime turnTime_;
  ConnectionLimit crowd_{100};  // simultaneous requests from one network
  std::shared_ptr<Listener> listener_;
};

}  // namespace localserver
