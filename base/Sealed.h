#pragma once

#include <optional>
#include <string>
#include <string_view>

// Texts that only their receiver can read, whoever forwards them. Each side has a pair of keys, tells the other one the
// public key, and both compute the same shared key from what they have then. Keys and sealed texts are hexadecimal.
namespace Sealed {

struct Keys {
  std::string secret, open;
};
Keys NewKeys();
// Nothing if `open` is no key.
std::optional<std::string> SharedKey(const Keys& own, std::string_view open);

std::string Seal(std::string_view text, const std::string& sharedKey);
// Nothing if it was sealed with another key, or has been changed.
std::optional<std::string> Unseal(std::string_view text, const std::string& sharedKey);

}  // namespace Sealed

std::string Sha256(std::string_view text);  // hexadecimal
std::string RandomHex(std::size_t bytes);   // can't be guessed
