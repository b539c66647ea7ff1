/*
 * Implements the RC4 stream cipher with a second keying round. XOR with the key stream both
 * enciphers and deciphers, so two ends stay in step only while they process equally many bytes.
 */
#include "net/codec/RC4.h"

#include <numeric>
#include <utility>

void RC4::Init(std::uint32_t key) {
  std::array<std::uint8_t, 4> bytes;
  // Lowest byte first: 0x01020304 becomes 04 03 02 01.
  for (std::size_t i = 0; i < bytes.size(); ++i) bytes[i] = static_cast<std::uint8_t>(key >> 8 * i);
  Schedule(bytes);
  // Must precede Works, which leaves the bytes unchanged without a key.
  keyed_ = true;
  Works(bytes);
  // Also resets the positions that Works has advanced.
  Schedule(bytes);
}

void RC4::Schedule(std::span<const std::uint8_t> key) {
  std::iota(bySTab_.begin(), bySTab_.end(), std::uint8_t{0});
  byIt_ = byJt_ = 0;
  std::uint8_t at = 0;
  for (std::size_t n = 0; n < bySTab_.size(); ++n) {
    at = static_cast<std::uint8_t>(at + bySTab_[n] + key[n % key.size()]);
    std::swap(bySTab_[n], bySTab_[at]);
  }
}

void RC4::Works(std::span<std::uint8_t> bytes) {
  if (!keyed_) return;
  std::uint8_t* const table = bySTab_.data();
  std::uint8_t i = byIt_, j = byJt_;
  for (std::uint8_t& byte : bytes) {
    // The 8-bit index wraps from 255 to 0.
    const std::uint8_t a = table[++i];
    j = static_cast<std::uint8_t>(j + a);
    const std::uint8_t b = table[j];
    table[i] = b;
    table[j] = a;
    byte ^= table[static_cast<std::uint8_t>(a + b)];
  }
  byIt_ = i;
  byJt_ = j;
}
