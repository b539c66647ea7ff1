#pragma once

#include "localserver/Listener.h"
#include "localserver/http/Http.h"

#include <memory>

namespace localserver {

// Answers the few and small requests that launchers send, one a connection. A request has at most 64 KB and 20 s.
class HttpServer {
public:
  HttpServer(std::shared_ptr<IoLoop> loop, int socket, HttpHandler handler);  // one that listens
  ~HttpServer() { listener_->Close(); }
  int Port() const { return listener_->Port(); }

private:
  class Exchange;
  const std::shared_ptr<IoLoop> loop_;
  const std::shared_ptr<HttpHandler> handler_;  // connections may outlive the server, but then don't call it
  std::shared_ptr<Listener> listener_;
};

}  // namespace localserver
