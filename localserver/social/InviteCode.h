#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

// A veteran's code for newcomers: the role's number in six characters, scrambled so that consecutive roles have very
// different codes. It doesn't have to be stored.
namespace localserver::InviteCode {

constexpr std::string_view kSigns = "23456789ABCDEFGHJKLMNPQRSTUVWXYZ";  // without similar characters
constexpr std::size_t kLength = 6;
constexpr std::uint32_t kMost = (1u << 30) - 1, kFactor = 0x2545F491;

constexpr std::uint32_t Fold(std::uint32_t number) { return number ^ (number >> 15); }  // its own inverse
constexpr std::uint32_t Inverse(std::uint32_t odd) {
  std::uint32_t inverse = odd;
  for (int i = 0; i < 5; ++i) inverse *= 2 - odd * inverse;
  return inverse;
}

inline std::string Of(std::int64_t role) {  // empty for an invalid role
  if (role < 1 || role > kMost) return {};
  std::uint32_t rest = Fold(Fold(std::uint32_t(role)) * kFactor & kMost);
  std::string code;
  for (std::size_t i = 0; i < kLength; ++i, rest /= kSigns.size()) code += kSigns[rest % kSigns.size()];
  return code;
}

// Accepts lower-case letters and blanks. 0 for an invalid code.
inline std::int64_t RoleOf(std::string_view typed) {
  std::uint32_t number = 0, value = 1;
  std::size_t length = 0;
  for (char sign : typed) {
    if (sign == ' ') continue;
    if (sign >= 'a' && sign <= 'z') sign = char(sign - 'a' + 'A');
    const std::size_t digit = kSigns.find(sign);
    if (digit == kSigns.npos || ++length > kLength) return 0;
    number += std::uint32_t(digit) * value;
    value *= std::uint32_t(kSigns.size());
  }
  return length == kLength ? Fold(Fold(number) * Inverse(kFactor) & kMost) : 0;
}

}  // namespace localserver::InviteCode
