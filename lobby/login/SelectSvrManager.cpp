/*
 * Measures the time a TCP connection to a server takes, again and again, driven by Update. Begin
 * opens a socket, the network thread records the outcome in an Attempt, and Update reads it in a
 * later frame and lets End report it. next_ serves as the start time while idle and as the
 * deadline while an attempt runs.
 */
#include "lobby/login/SelectSvrManager.h"

#include "base/Clock.h"
#include "base/HostAndPort.h"
#include "base/JsonText.h"
#include "net/session/NetThread.h"
#include "net/socket/TcpSocket.h"

#include <atomic>
#include <random>

namespace {

constexpr double kPause = 1, kTimeout = 2.4;  // seconds between measurements, and the timeout of each

struct Address {
  std::string host;
  int port = 80;
};
// The host and port of "http://host:port/path".
Address AddressOf(std::string_view url) {
  constexpr int kSecurePort = 443;
  Address address;
  // The scheme sets the default port first, so that a port written in the address can replace it.
  if (url.starts_with("https:")) address.port = kSecurePort;
  if (const std::size_t scheme = url.find("://"); scheme != url.npos) url.remove_prefix(scheme + 3);
  url = url.substr(0, url.find('/'));
  const auto [host, port] = HostAndPort(url);
  JsonText::Read(port, address.port);
  address.host = host;
  return address;
}

}  // namespace

// Set by the network thread.
class SelectSvrManager::Attempt final : public ISocketOwner {
public:
  void SocketConnected() override { end = Clock::Now(); }
  void SocketDisconnect() override { failed = true; }
  bool SocketRecevied(std::span<std::uint8_t>, std::string&) override { return true; }

  const double start = Clock::Now();
  // Atomic because the network thread writes while Update reads; 0 means not connected yet.
  std::atomic<double> end = 0;
  std::atomic<bool> failed = false;
};

void SelectSvrManager::StartCheckSvrDelay(LoginData::Server server, TFunctionCallback<int> callback) {
  // This also resets next_ to 0, so the next Update measures at once.
  EndCheckSvrDelay();
  server_ = std::move(server);
  callback_ = std::move(callback);
}

void SelectSvrManager::Begin() {
  if (server_->Entrance.empty()) return End(kNoAnswer);
  const Address address = AddressOf(server_->Entrance[std::random_device()() % server_->Entrance.size()]);
  attempt_ = std::make_shared<Attempt>();
  socket_ = std::make_shared<TcpSocket>(NetThread::Ins().Loop(), attempt_);
  socket_->Init(address.host, address.port);
  next_ = Clock::Now() + kTimeout;
}

void SelectSvrManager::End(int milliseconds) {
  if (socket_) socket_->Close(CloseFlag::Local);
  socket_ = nullptr;
  attempt_ = nullptr;
  next_ = Clock::Now() + kPause;
  callback_(milliseconds);
}

void SelectSvrManager::Update() {
  if (!server_) return;
  const bool due = Clock::Now() >= next_;
  if (!attempt_) return due ? Begin() : void();
  // A connection counts even if it has closed since or the deadline has passed. From 10 s to 10.25
  // s gives 250.
  if (const double end = attempt_->end; end > 0)
    End(int((end - attempt_->start) * 1000));
  else if (attempt_->failed || due)
    End(kNoAnswer);
}
