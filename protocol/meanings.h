#pragma once

#include "protocol/tables.h"

#include <cstdint>
#include <span>

namespace proto {

// What the mark of a field in protocol/schema says of its values (protocol/README.md): each is in this table or between
// these numbers, or meets another line of the same field. For tests: games don't contain this list.
struct Meaning {
  const char* record;  // "PROTO_VEHICLE.stVehicle"
  std::uint16_t field;
  const char* mark;    // as it is written
  const char* table;   // empty: a number between the last two
  const char* column;  // empty: the rows' id
  std::int64_t lowest, highest;
};
std::span<const Meaning> Meanings();

// While the player's data arrive, `message` comes after this other one, if both come.
struct Order {
  CommandId message, after;
};
std::span<const Order> Orders();

}  // namespace proto
