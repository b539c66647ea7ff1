#pragma once

#include "net/codec/PackCutter.h"
#include "net/codec/RC4.h"
#include "net/socket/TcpSocket.h"

// Packages over one socket, encrypted in each direction once there are keys. Both ends of a connection derive from it.
// What arrives is handled on the thread that runs the loop.
class PackStream : public ISocketOwner {
public:
  // Enciphers the package in place and sends it; any thread. False, and nothing is touched, unless connected.
  bool Send(std::span<std::uint8_t> package);
  template <std::size_t Length> bool Send(std::array<std::uint8_t, Length> package) { return Send(std::span(package)); }

  bool SocketRecevied(std::span<std::uint8_t> bytes, std::string& error) override;

protected:
  virtual void HandlePackage(TPACK_HEAD head, std::span<const std::uint8_t> body) = 0;
  virtual bool Write(std::span<const std::uint8_t> bytes) { return socket_->Send(bytes); }

  // From the next chunk on what arrives is deciphered, and from the next package on what leaves is enciphered. Two keys
  // of 0 leave both directions plain.
  void InitRC4(std::uint32_t receiveKey, std::uint32_t sendKey);

  const PackCutter& Cutter() const { return cutter_; }

  std::shared_ptr<TcpSocket> socket_;

private:
  PackCutter cutter_;
  RC4 receiveCipher_;
  std::mutex sendLock_;  // enciphering and writing one package go together
  RC4 sendCipher_;
};
