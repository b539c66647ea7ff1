#pragma once

#include <cstddef>
#include <cstdint>

// One row describes one member of a plain struct, so that reading, writing and dumping it need no code per type.
namespace proto {

enum class Kind : std::uint8_t { Uint32, Int32, Uint64, Int64, Bool, Enum, Float, Text, Bytes, Record };
enum class Rule : std::uint8_t { Required, Optional, Repeated };

// Reaches what a member holds: the elements of a list, or the record that may be absent.
struct Nested {
  const void* (*first)(const void* member, std::size_t& count);
  void* (*add)(void* member);  // a new element; the record present or a new one
  void (*clear)(void* member);
  std::uint32_t size;  // bytes from one element to the next
};

// See protocol/README.md, "Play with a sparse server".
enum Mark : std::uint8_t { kOwn = 1, kEvent = 2, kKept = 4 };

struct Field {
  const char* name;
  std::uint32_t offset;
  std::uint16_t number;
  Kind kind;
  Rule rule;
  std::uint8_t marks;
  const void* type;      // of a record its table, of an enumeration its list of values, else null
  const Nested* nested;  // of lists and records, else null
};

}  // namespace proto
