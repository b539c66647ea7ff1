#include "resources/CryptoDatas.h"

#include <array>
#include <bit>

namespace {

// One mask for each bit of the result, the highest first: the bit is the parity of the masked byte. No mask may be a
// combination of others, or two bytes would have the same result.
constexpr std::array<std::uint8_t, 8> EncryptionKey{0xA5, 0x59, 0xBD, 0xF1, 0xD5, 0x69, 0x5A, 0xED};

constexpr std::uint8_t EncryptionDatas(std::uint8_t b) {
  std::uint8_t result = 0;
  for (const std::uint8_t mask : EncryptionKey)
    result = std::uint8_t(result << 1 | (std::popcount(std::uint8_t(b & mask)) & 1));
  return result;
}

constexpr auto kBack = [] {
  std::array<std::uint8_t, 256> back{};
  for (int b = 0; b < 256; ++b) back[EncryptionDatas(std::uint8_t(b))] = std::uint8_t(b);
  return back;
}();
static_assert([] {
  for (int b = 0; b < 256; ++b)
    if (kBack[EncryptionDatas(std::uint8_t(b))] != b) return false;
  return true;
}());

}  // namespace

void CryptoDatas::DoEncryptoDatas(std::span<std::uint8_t> Datas) {
  for (std::uint8_t& b : Datas) b = EncryptionDatas(b);
}

void CryptoDatas::DoDecryptoDatas(std::span<std::uint8_t> Datas) {
  for (std::uint8_t& b : Datas) b = kBack[b];
}
