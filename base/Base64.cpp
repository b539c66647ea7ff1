#include "base/Base64.h"

#include <openssl/evp.h>

std::string ToBase64(std::string_view bytes) {
  std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');  // with the zero at the end
  const auto* from = reinterpret_cast<const unsigned char*>(bytes.data());
  text.resize(std::size_t(EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()), from, int(bytes.size()))));
  return text;
}

std::string FromBase64(std::string_view text) {
  std::string bytes(text.size() + 1, '\0');
  const auto* from = reinterpret_cast<const unsigned char*>(text.data());
  const int size = EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()), from, int(text.size()));
  if (size <= 0) return {};
  // The size includes the padding of the last group.
  const std::size_t filled = text.ends_with("==") ? 2 : text.ends_with("=") ? 1 : 0;
  bytes.resize(std::size_t(size) - filled);
  return bytes;
}
