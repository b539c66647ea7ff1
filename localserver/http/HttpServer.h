#pragma once

#include "localserver/ConnectionLimit.h"
#include "localserver/Listener.h"
#include "localserver/http/Http.h"

#include <memory>
#include <set>

namespace localserver {

// Answers the few and small requests that launchers send, one a connection. A request has at most 64 KB, or 512 with a
// player's picture, and 20 s.
class HttpServer {
public:
  HttpServer(std::shared_ptr<IoLoop> loop, int socket, HttpHandler handler);  // one that listens
  ~HttpServer() { listener_->Close(); }
  int Port() const { return listener_->Port(); }

private:
  class Exchange;
  using Exchanges = std::set<std::shared_ptr<Exchange>>;
  const std::shared_ptr<IoLoop> loop_;
  const std::shared_ptr<HttpHandler> handler_;
  const std::shared_ptr<Exchanges> open_ = std::make_shared<Exchanges>();
  ConnectionLimit crowd_{100};  // requests from one network at once
  std::shared_ptr<Listener> listener_;
};

}  // namespace localserver
