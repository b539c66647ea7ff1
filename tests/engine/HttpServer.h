/*
 * Answers HTTP requests on a loopback port from a thread of its own. The constructor binds and
 * starts that thread; Run then accepts a client, collects bytes until Whole sees a complete
 * request, sends what the answer function returns and closes the connection. Waits go through
 * Readable, which gives up after 20 ms, so a stop request is soon noticed.
 */
#pragma once

#include <arpa/inet.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <functional>
#include <string>
#include <thread>

// A web server for tests, on a free port of this machine. It handles one connection after the other, with one request
// each.
class HttpServer {
public:
  // Gets the whole request with its body, and returns the whole answer. After an empty one the client keeps waiting.
  using Answer = std::function<std::string(const std::string& request)>;

  explicit HttpServer(Answer answer) : answer_(std::move(answer)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t length = sizeof address;
    bind(listener_, reinterpret_cast<sockaddr*>(&address), length);
    listen(listener_, 16);
    // The port was 0 at bind, so the system chose one; this asks which.
    getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &length);
    port_ = ntohs(address.sin_port);
    thread_ = std::jthread([this](std::stop_token stop) { Run(stop); });
  }
  ~HttpServer() {
    // The thread must end before the listener is closed, as Run polls it and accepts from it.
    thread_.request_stop();
    thread_.join();
    close(listener_);
  }

  std::string Host() const { return "127.0.0.1:" + std::to_string(port_); }
  int Requests() const { return requests_; }

  static std::string Ok(const std::string& body) {
    return "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
  }

private:
  void Run(std::stop_token stop) {
    while (!stop.stop_requested()) {
      if (!Readable(listener_)) continue;
      const int client = accept(listener_, nullptr, nullptr);
      std::string request;
      char buffer[4096];
      while (!Whole(request) && !stop.stop_requested()) {
        if (!Readable(client)) continue;
        const ssize_t count = read(client, buffer, sizeof buffer);
        if (count <= 0) break;
        request.append(buffer, std::size_t(count));
      }
      // Runs on the server's thread, and also gets a partial request if the client closed early or
      // a stop came.
      const std::string answer = answer_(request);
      ++requests_;
      // After an empty answer the client's closing makes the socket readable and ends the wait.
      if (!answer.empty())
        send(client, answer.data(), answer.size(), MSG_NOSIGNAL);
      else
        while (!stop.stop_requested() && !Readable(client)) {
        }
      close(client);
    }
  }

  static bool Readable(int fd) {
    pollfd wanted{fd, POLLIN, 0};
    return poll(&wanted, 1, 20) > 0;
  }

  static bool Whole(const std::string& request) {
    const std::size_t head = request.find("\r\n\r\n"), length = request.find("Content-Length: ");
    if (head == std::string::npos) return false;
    // Without a Content-Length the headers are the whole request. With the blank line at 100 and a
    // length of 7 it takes 100 + 4 + 7 = 111 bytes.
    return length == std::string::npos || request.size() >= head + 4 + std::stoul(request.substr(length + 16));
  }

  const Answer answer_;
  const int listener_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  int port_ = 0;
  std::atomic<int> requests_ = 0;
  std::jthread thread_;
};
