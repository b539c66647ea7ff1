/*
 * Enciphers outgoing packages and deciphers incoming chunks before the cutter splits them into
 * packages for HandlePackage.
 */
#include "net/socket/PackStream.h"

bool PackStream::Send(std::span<std::uint8_t> package) {
  // The cipher advances with each package, so packages must be written in the order in which they
  // were enciphered.
  std::scoped_lock hold(sendLock_);
  if (package.empty() || !socket_->SocketConnected()) return false;
  sendCipher_.Works(package);
  return Write(package);
}

bool PackStream::SocketRecevied(std::span<std::uint8_t> bytes, std::string& error) {
  receiveCipher_.Works(bytes);
  if (cutter_.Feed(bytes, [this](TPACK_HEAD head, std::span<const std::uint8_t> body) { HandlePackage(head, body); }))
    return true;
  error = "Arithmetic operation resulted in an overflow.";
  return false;
}

void PackStream::InitRC4(std::uint32_t receiveKey, std::uint32_t sendKey) {
  if (!receiveKey && !sendKey) return;
  std::scoped_lock hold(sendLock_);
  receiveCipher_.Init(receiveKey);
  sendCipher_.Init(sendKey);
}
