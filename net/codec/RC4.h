#pragma once

#include <array>
#include <cstdint>
#include <span>

// The cipher of one direction of a connection. Plain until it has a key.
class RC4 {
public:
  // The key is scheduled, enciphered with its own key stream and scheduled again.
  void Init(std::uint32_t key);

  // Enciphers or deciphers in place; successive calls continue one key stream.
  void Works(std::span<std::uint8_t> bytes);

  // ---- Nothing in the game calls what follows.
  void Resest() { keyed_ = false; }

private:
  void Schedule(std::span<const std::uint8_t> key);

  std::array<std::uint8_t, 256> bySTab_{};
  std::uint8_t byIt_ = 0, byJt_ = 0;
  bool keyed_ = false;
};
