/*
 * Joins packages into one stream, feeds it in pieces of various lengths and expects the same heads
 * and bodies back in order. Cut collects what the cutter hands over; a head with an impossible
 * length must make Feed refuse.
 */
#include "net/codec/PackCutter.h"

#include <gtest/gtest.h>

#include <numeric>
#include <utility>

namespace {

using Bytes = std::vector<std::uint8_t>;
using Packages = std::vector<std::pair<TPACK_HEAD, Bytes>>;

Bytes Package(std::uint8_t type, std::uint8_t command, std::size_t bodyLength) {
  const auto head = SerializeUtil::TPACK_HEADToBytes({static_cast<std::uint16_t>(4 + bodyLength), type, command});
  Bytes package(head.begin(), head.end());
  package.resize(4 + bodyLength);
  // Bodies count up from the command, wrapping after 255, so a lost or shifted byte shows.
  std::iota(package.begin() + 4, package.end(), std::uint8_t(command));
  return package;
}

// Feeds a stream in pieces of this length; nullopt if the cutter refuses a piece.
std::optional<Packages> Cut(std::span<const std::uint8_t> stream, std::size_t piece) {
  PackCutter cutter;
  Packages found;
  for (; !stream.empty(); stream = stream.subspan(std::min(piece, stream.size())))
    if (!cutter.Feed(stream.first(std::min(piece, stream.size())),
                     [&](TPACK_HEAD head, auto body) { found.emplace_back(head, Bytes(body.begin(), body.end())); }))
      return std::nullopt;
  EXPECT_EQ(cutter.Waiting(), 0u);
  return found;
}

TEST(PackCutter, AnyPieces) {
  Bytes stream;
  Packages sent;
  // 65531 plus the head's 4 bytes is 65535, the largest length that fits; 0 gives a head alone.
  for (std::size_t length : {0, 1, 9, 1000, 65531, 0, 3}) {
    const auto command = std::uint8_t(sent.size());
    const Bytes package = Package(10, command, length);
    stream.insert(stream.end(), package.begin(), package.end());
    sent.emplace_back(TPACK_HEAD{static_cast<std::uint16_t>(package.size()), 10, command},
                      Bytes(package.begin() + 4, package.end()));
  }
  // Pieces of 1 and 3 split even the head, while the largest takes all 66,572 bytes at once.
  for (std::size_t piece : {1, 3, 5, 1024, 65536, 1 << 20}) EXPECT_EQ(Cut(stream, piece), sent) << piece;
}

TEST(PackCutter, ImpossibleHead) {
  // The length counts the head too, so it can't be below 4.
  for (std::uint8_t length = 0; length < 4; ++length) EXPECT_EQ(Cut(Bytes{length, 0, 10, 1}, 4), std::nullopt);
}

}  // namespace
