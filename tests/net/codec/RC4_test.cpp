/*
 * Checks the cipher against known key streams, and that it changes nothing before Init or after
 * Resest. Works alters the bytes in place and moves the stream on, so both ends must process the
 * same bytes in the same order.
 */
#include "net/codec/RC4.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

namespace {

using Bytes = std::vector<std::uint8_t>;

TEST(RC4, KeyStreams) {
  const struct {
    std::uint32_t key;
    Bytes stream;
  } cases[] = {
      {0x00000001, {0x0B, 0xC9, 0xE6, 0xBA, 0x9C, 0x31, 0x28, 0xF7, 0xE8, 0x17, 0xA5, 0x3F, 0x03, 0xDD, 0xDA, 0xCE}},
      {0x12345678, {0x4F, 0x91, 0xB9, 0xD8, 0x46, 0xD3, 0x9B, 0x4F, 0x16, 0x6B, 0x27, 0xEE, 0xB2, 0x24, 0xAF, 0xFE}},
      {0xA1B2C3D4, {0x56, 0x23, 0xC6, 0x20, 0xF5, 0x0D, 0xD5, 0x21, 0x2C, 0xEB, 0x83, 0x61, 0x2C, 0x29, 0x08, 0x2F}},
      {0x00000000, {0xCE, 0x24, 0xA8, 0x74, 0x9E, 0xC2, 0xD8, 0x4C, 0xDB, 0x66, 0x63, 0x44, 0x6F, 0xB0, 0xEE, 0x15}},
  };
  for (const auto& [key, stream] : cases) {
    RC4 cipher;
    cipher.Init(key);
    // XOR with zeros leaves the bare key stream, which can be compared directly.
    Bytes zeros(stream.size());
    cipher.Works(std::span(zeros).first(5));  // the key stream continues over several calls
    cipher.Works(std::span(zeros).subspan(5));
    EXPECT_EQ(zeros, stream) << std::hex << key;
  }
}

TEST(RC4, PlainWithoutKey) {
  RC4 cipher;
  Bytes bytes{1, 2, 3};
  cipher.Works(bytes);
  EXPECT_EQ(bytes, (Bytes{1, 2, 3}));
  cipher.Init(7);
  cipher.Works(bytes);
  EXPECT_NE(bytes, (Bytes{1, 2, 3}));
  bytes = {1, 2, 3};
  // Drops the key, so bytes pass through unchanged as before the first Init.
  cipher.Resest();
  cipher.Works(bytes);
  EXPECT_EQ(bytes, (Bytes{1, 2, 3}));
}

}  // namespace
