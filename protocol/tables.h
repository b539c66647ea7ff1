#pragma once

#include "protocol/field.h"
#include "protocol/record.h"

#include <compare>
#include <cstring>
#include <new>
#include <span>
#include <vector>

// Some members derive from std::string; GCC and Clang lay them out plainly all the same.
#pragma GCC diagnostic ignored "-Winvalid-offsetof"

// Type information of the generated records. Only the codec and tools that iterate over any record need it.
namespace proto {

struct EnumValue {
  std::int32_t number;
  const char* name;
};

struct Enum {
  const char* name;
  std::span<const EnumValue> values;  // by number
};

struct Record {
  const char* name;
  std::span<const Field> fields;  // by number
  std::uint32_t size;
  std::uint32_t extra;   // where the record keeps what isn't in its schema
  std::uint8_t cmdType;  // the command that carries it, 0/0 when none does
  std::uint8_t cmd;
  bool packed;  // number lists may also arrive packed
  void (*construct)(void* memory);
  void (*destroy)(void* record);
};

struct CommandId {
  std::uint32_t type, command;
  auto operator<=>(const CommandId&) const = default;
};

enum class Comes : std::uint8_t {
  Alone,
  Asked,   // only after a request that it answers
  Change,  // alone; fields that are marked as kept may be left out, since they haven't changed
};

struct Command {
  Sender sender;
  std::uint8_t type;
  std::uint8_t command;
  const char* name;
  const Record* record;  // null: sent without body
  // Of a request: each of these messages answers it. None: it has no answer, or only effects that may as well have
  // other reasons.
  std::span<const CommandId> answers;
  Comes comes;  // of a message
  bool parts;   // it may bring a part of its lists: the rest comes in others, or is known already
  bool own;     // an extension: other servers don't know it
};

// Every enumeration has its own type, so its number is copied, never referred to.
inline std::int32_t EnumNumber(const void* value) {
  std::int32_t number;
  std::memcpy(&number, value, sizeof number);
  return number;
}

// Null if the record has no field of that number. Most records have no gaps, so the number is the index.
inline const Field* FindField(const Record& type, std::uint32_t number) {
  if (number - 1 < type.fields.size() && type.fields[number - 1].number == number) return &type.fields[number - 1];
  for (const Field& field : type.fields)
    if (field.number == number) return &field;
  return nullptr;
}

// One file of protocol/schema.
struct Area {
  const char* name;
  std::span<const Record* const> records;
  std::span<const Command> commands;
};
std::span<const Area* const> Areas();
const Command* FindCommand(Sender sender, CommandId id);  // null: there is none

template <class T> void Construct(void* memory) { new (memory) T(); }
template <class T> void Destroy(void* record) { static_cast<T*>(record)->~T(); }

template <class T>
inline constexpr Nested kOne{[](const void* member, std::size_t& count) -> const void* {
                               const auto& one = *static_cast<const One<T>*>(member);
                               count = one.has_value();
                               return count ? &*one : nullptr;
                             },
                             [](void* member) -> void* { return &static_cast<One<T>*>(member)->Make(); },
                             [](void* member) { static_cast<One<T>*>(member)->reset(); }, sizeof(T)};

template <class T> inline constexpr Nested kMany{
    [](const void* member, std::size_t& count) -> const void* {
      auto& list = *static_cast<const std::vector<T>*>(member);
      count = list.size();
      return list.data();
    },
    [](void* member) -> void* { return &static_cast<std::vector<T>*>(member)->emplace_back(); },
    [](void* member) { static_cast<std::vector<T>*>(member)->clear(); }, sizeof(T)};

}  // namespace proto
