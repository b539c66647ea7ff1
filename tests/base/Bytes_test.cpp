/*
 * Checks that numbers and texts are read from and written to bytes, lowest byte first. The
 * reader's offset belongs to the caller: a successful read moves it on, and one that throws leaves
 * it where it was.
 */
#include "base/Bytes.h"

#include <gtest/gtest.h>

namespace {

TEST(Bytes, AreReadAtARunningOffset) {
  const Bytes bytes{1, 2, 3, 4, 3, 0, 0, 0, 'a', 'b', 'c', 0xFE, 0xFF};
  std::size_t at = 0;
  EXPECT_EQ(ByteUtil::BytesToInt(bytes, at), 0x04030201);
  EXPECT_EQ(ByteUtil::ToUTF8String(bytes, at), "abc");
  EXPECT_EQ(at, 11u);
  EXPECT_THROW(ByteUtil::BytesToInt(bytes, at), std::out_of_range);
  EXPECT_EQ(at, 11u);
  EXPECT_EQ(ByteUtil::BytesToShort(bytes, at), -2);
  EXPECT_EQ(ByteUtil::ToUTF8String(bytes, at), "");
  EXPECT_EQ(at, bytes.size());
  // Adding the number's 8 bytes to this offset wraps round to 6, which is less than the 13 bytes
  // there are, so a bounds check by that sum would pass.
  at = std::size_t(-2);
  EXPECT_THROW(ByteUtil::BytesToUlong(bytes, at), std::out_of_range);
}

TEST(Bytes, ATruncatedTextLeavesTheOffset) {
  for (const std::int32_t length : {4, -1, 0x7FFFFFFF}) {
    Bytes bytes{0, 'a', 'b', 'c'};
    const auto head = ByteUtil::IntToBytes(length);
    bytes.insert(bytes.begin() + 1, head.begin(), head.end());
    std::size_t at = 1;
    EXPECT_THROW(ByteUtil::ToUTF8String(bytes, at), std::out_of_range);
    EXPECT_EQ(at, 1u);
  }
}

TEST(Bytes, AreWrittenLowestFirst) {
  EXPECT_EQ(ByteUtil::ShortToBytes(-2), (std::array<std::uint8_t, 2>{0xFE, 0xFF}));
  EXPECT_EQ(ByteUtil::FloatToBytes(1), (std::array<std::uint8_t, 4>{0, 0, 0x80, 0x3F}));
  EXPECT_EQ(ByteUtil::UlongToBytes(1), (std::array<std::uint8_t, 8>{1}));
}

}  // namespace
