/*
 * Derives a slow, salted secret from a name and a password, and a quick hash from a name and such
 * a secret.
 */
#include "base/Password.h"

#include "base/Sealed.h"

#include <openssl/evp.h>

#include <array>
#include <stdexcept>

std::string SecretOf(std::string_view name, std::string_view password) {
  constexpr int kRounds = 200'000;  // about 0.1 s
  // The name is in the salt, so equal passwords of two accounts give different secrets.
  const std::string salt = "tarskwar account " + std::string(name);
  std::array<unsigned char, 32> key;
  if (!PKCS5_PBKDF2_HMAC(password.data(), int(password.size()), reinterpret_cast<const unsigned char*>(salt.data()),
                         int(salt.size()), kRounds, EVP_sha256(), int(key.size()), key.data()))
    throw std::runtime_error("the password can't be used");
  std::string text;
  for (const unsigned char byte : key) {
    text += "0123456789abcdef"[byte >> 4];
    text += "0123456789abcdef"[byte & 15];
  }
  return text;
}

std::string AccountHash(std::string_view name, std::string_view secret) {
  // The line break keeps "ab" with "c" apart from "a" with "bc".
  return Sha256(std::string(name) + '\n' + std::string(secret));
}
