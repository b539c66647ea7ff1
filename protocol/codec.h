#pragma once

#include "base/Bytes.h"
#include "protocol/record.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>

// Turns records into the bytes of a package's body and back, led by their field tables. The format is that of protocol
// buffers, with rules of its own for absent values, enumerations and broken text.
namespace proto {

// `Encode` may use this much in front of the bytes that it returns, and leaves it to the caller afterwards.
inline constexpr std::size_t kHeadroom = 16;

struct Encoded {
  std::span<std::uint8_t> bytes;  // ends at the end of the buffer
  std::string error;              // empty when all went well
};

// Fails if an enumeration holds a number that it doesn't list (often 0), or if the buffer is too small.
Encoded Encode(const Record& type, const void* record, std::span<std::uint8_t> buffer);

// Reads into a new or existing record. The result is empty, or names the invalid field; discard the record then.
std::string Decode(const Record& type, void* record, ByteView bytes);

// A new record with its initial values.
std::shared_ptr<void> MakeRecord(const Record& type);

}  // namespace proto
