/*
 * Encrypts texts with AES-256-GCM under a key that two sides agree on through X25519. Each side
 * makes a pair with NewKeys and hands over its `open` half; SharedKey then turns the own pair and
 * the other's half into the same key on both sides. Seal and Unseal share Run, which works on raw
 * bytes, while keys and sealed texts are hexadecimal outside. SharedKey and Unseal answer unusable
 * input with an empty optional.
 */
#include "base/Sealed.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <algorithm>
#include <array>
#include <charconv>
#include <memory>
#include <span>
#include <stdexcept>
#include <vector>

namespace {

using Octets = std::vector<unsigned char>;
constexpr std::size_t kKey = 32, kNonce = 12, kTag = 16;  // bytes

std::string Hex(std::span<const unsigned char> bytes) {
  std::string text;
  for (const unsigned char byte : bytes) text += {"0123456789abcdef"[byte >> 4], "0123456789abcdef"[byte & 15]};
  return text;
}
std::optional<Octets> FromHex(std::string_view text) {
  if (text.size() % 2) return {};
  Octets bytes(text.size() / 2);
  for (std::size_t i = 0; i < bytes.size(); ++i) {
    const char* const at = text.data() + 2 * i;
    // Both characters must be digits: "1g" stops after the first and is refused. Capitals are
    // accepted too.
    if (std::from_chars(at, at + 2, bytes[i], 16).ptr != at + 2) return {};
  }
  return bytes;
}

// The freeing function is part of the type, so the pointers below store no deleter and release on
// every return or throw.
template <auto Free> struct Freed {
  template <class T> void operator()(T* one) const { Free(one); }
};
using Key = std::unique_ptr<EVP_PKEY, Freed<EVP_PKEY_free>>;
using KeyWork = std::unique_ptr<EVP_PKEY_CTX, Freed<EVP_PKEY_CTX_free>>;
using Cipher = std::unique_ptr<EVP_CIPHER_CTX, Freed<EVP_CIPHER_CTX_free>>;

void Check(int result) {
  // OpenSSL reports some failures as negative numbers, so only 1 counts as success.
  if (result != 1) throw std::runtime_error("the encryption fails");
}

Octets RandomBytes(std::size_t count) {
  Octets bytes(count);
  Check(RAND_bytes(bytes.data(), int(count)));
  return bytes;
}

// Encrypts or decrypts, with `tag` as the check sum. False if that doesn't fit.
bool Run(bool encrypts, const Octets& key, std::span<const unsigned char> nonce, std::span<const unsigned char> from,
         unsigned char* to, unsigned char* tag) {
  const Cipher cipher(EVP_CIPHER_CTX_new());
  int length = 0;
  Check(EVP_CipherInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, key.data(), nonce.data(), encrypts));
  Check(EVP_CipherUpdate(cipher.get(), to, &length, from.data(), int(from.size())));
  // The expected tag must be set before the final call, which compares it.
  if (!encrypts) Check(EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, int(kTag), tag));
  // When decryption fails here, `to` already holds unverified text, so the caller must drop it.
  if (EVP_CipherFinal_ex(cipher.get(), to + length, &length) != 1) return false;
  if (encrypts) Check(EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, int(kTag), tag));
  return true;
}

}  // namespace

std::string Sha256(std::string_view text) {
  std::array<unsigned char, 32> hash;
  Check(EVP_Digest(text.data(), text.size(), hash.data(), nullptr, EVP_sha256(), nullptr));
  return Hex(hash);
}
std::string RandomHex(std::size_t bytes) { return Hex(RandomBytes(bytes)); }

Sealed::Keys Sealed::NewKeys() {
  const Octets secret = RandomBytes(kKey);
  const Key key(EVP_PKEY_new_raw_private_key(EVP_PKEY_X25519, nullptr, secret.data(), secret.size()));
  Octets open(kKey);
  std::size_t length = open.size();
  Check(key && EVP_PKEY_get_raw_public_key(key.get(), open.data(), &length));
  return {Hex(secret), Hex(open)};
}

std::optional<std::string> Sealed::SharedKey(const Keys& own, std::string_view open) {
  const auto secret = FromHex(own.secret), other = FromHex(open);
  if (!secret || !other || other->size() != kKey) return {};
  const Key mine(EVP_PKEY_new_raw_private_key(EVP_PKEY_X25519, nullptr, secret->data(), secret->size()));
  const Key theirs(EVP_PKEY_new_raw_public_key(EVP_PKEY_X25519, nullptr, other->data(), other->size()));
  // A secret of the wrong length ends here, as a null key.
  if (!mine || !theirs) return {};
  const KeyWork work(EVP_PKEY_CTX_new(mine.get(), nullptr));
  Octets common(kKey);
  std::size_t length = common.size();
  if (!work || EVP_PKEY_derive_init(work.get()) != 1 || EVP_PKEY_derive_set_peer(work.get(), theirs.get()) != 1 ||
      EVP_PKEY_derive(work.get(), common.data(), &length) != 1)
    return {};
  // Sorted, since each side has the two public keys in opposite roles: with "1f" and "a0", both
  // hash "1f" first. They are hashed as written, so capitals would change the result.
  const auto [first, second] = std::minmax({std::string_view(own.open), open});  // both sides must get the same
  return Sha256(Hex(common) + std::string(first) + std::string(second));
}

// The random start value, the check sum, and the encrypted text.
std::string Sealed::Seal(std::string_view text, const std::string& sharedKey) {
  // A fresh nonce for each call: repeating one under the same key would break GCM.
  const Octets key = FromHex(sharedKey).value(), nonce = RandomBytes(kNonce);
  // One spare byte gives even an empty text a real output address; the resize drops it.
  Octets sealed(text.size() + 1), tag(kTag);
  Run(true, key, nonce, {reinterpret_cast<const unsigned char*>(text.data()), text.size()}, sealed.data(), tag.data());
  sealed.resize(text.size());
  // Unseal relies on this order. A text of 2 bytes becomes 24 + 32 + 4 = 60 digits.
  return Hex(nonce) + Hex(tag) + Hex(sealed);
}

std::optional<std::string> Sealed::Unseal(std::string_view text, const std::string& sharedKey) {
  auto bytes = FromHex(text);
  const auto key = FromHex(sharedKey);
  // Nonce and tag alone, 28 bytes, are a sealed empty text; anything shorter can't be split.
  if (!bytes || !key || key->size() != kKey || bytes->size() < kNonce + kTag) return {};
  const std::span<unsigned char> all(*bytes), sealed = all.subspan(kNonce + kTag);
  std::string opened(sealed.size() + 1, '\0');
  if (!Run(false, *key, all.first(kNonce), sealed, reinterpret_cast<unsigned char*>(opened.data()),
           all.subspan(kNonce).data()))
    return {};
  opened.resize(sealed.size());
  return opened;
}
