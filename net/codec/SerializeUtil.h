#pragma once

#include "net/codec/PackHead.h"
#include "protocol/record.h"

#include <cstdint>
#include <memory>
#include <span>

// Bodies of packages. Each thread encodes into a buffer of its own.
namespace SerializeUtil {

SerializeResult Serialize(std::uint8_t cmdType, std::uint8_t cmd);

// Empty if the record can't be encoded or is too long for a package, which is logged. A record without any value gives
// only the header.
SerializeResult Serialize(std::uint8_t cmdType, std::uint8_t cmd, const proto::Record& type, const void* record);

// Null if the body is damaged, which is logged. An empty body is a record of initial values.
std::shared_ptr<void> Deserialize(const proto::Record& type, std::span<const std::uint8_t> body);

template <class T> std::shared_ptr<T> Deserialize(std::span<const std::uint8_t> body) {
  return std::static_pointer_cast<T>(Deserialize(T::kRecord, body));
}

}  // namespace SerializeUtil
