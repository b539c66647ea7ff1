#pragma once

#include "base/Bytes.h"
#include "protocol/field.h"
#include "protocol/record.h"

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <variant>

// Members of records by their number in the schema, for code that doesn't know the record's class.
namespace proto {

struct AnyRecord {
  const Record* type = nullptr;
  void* data = nullptr;

  AnyRecord(const Record* t, void* d) : type(t), data(d) {}
  template <class T>
  requires requires { &T::kRecord; }
  AnyRecord(T& record) : type(&T::kRecord), data(&record) {}

  template <class T> T* As() const { return type == &T::kRecord ? static_cast<T*>(data) : nullptr; }
};

struct AnyList;

// An absent member is empty. Enumerations are int32. Texts, lists and records point into the record.
using Value = std::variant<std::monostate, std::uint32_t, std::int32_t, std::uint64_t, std::int64_t, bool, float,
                           std::string_view, ByteView, AnyRecord, AnyList>;

struct AnyList {
  const Field* field;
  void* list;
  std::size_t size() const;
  Value operator[](std::size_t index) const;
};

Value GetValue(AnyRecord record, int number);

// Sets a member, or appends to a list. The value must have exactly the member's type, else std::invalid_argument; null
// makes a text, bytes or record absent. Both functions ignore numbers that the record doesn't have.
void SetValue(AnyRecord record, std::nullptr_t, int number);
template <class T> void SetValue(AnyRecord record, T value, int number);

// Whether `holds` is true of each member or element of a list, also of those of the records within.
bool AllOf(AnyRecord record, const std::function<bool(const Value&)>& holds);
bool IsFinite(const Value& value);  // false for a float that is infinite or no number

// The whole record on one line, for logs. It shows everything, tokens too: keep it out of logs that leave the machine.
std::string Describe(AnyRecord record);

template <class T> constexpr Kind KindOf() {
  if constexpr (std::same_as<T, std::uint32_t>)
    return Kind::Uint32;
  else if constexpr (std::same_as<T, std::int32_t>)
    return Kind::Int32;
  else if constexpr (std::same_as<T, std::uint64_t>)
    return Kind::Uint64;
  else if constexpr (std::same_as<T, std::int64_t>)
    return Kind::Int64;
  else if constexpr (std::same_as<T, bool>)
    return Kind::Bool;
  else if constexpr (std::same_as<T, float>)
    return Kind::Float;
  else if constexpr (std::same_as<T, std::string>)
    return Kind::Text;
  else if constexpr (std::same_as<T, Bytes>)
    return Kind::Bytes;
  else if constexpr (std::is_enum_v<T>)
    return Kind::Enum;
  else
    return Kind::Record;
}

// Where a value of this kind goes, null when the record has no such number.
void* PlaceOf(AnyRecord record, int number, Kind kind, const Record* type);

template <class T> void SetValue(AnyRecord record, T value, int number) {
  const Record* type = nullptr;
  if constexpr (KindOf<T>() == Kind::Record) type = &T::kRecord;
  if (void* place = PlaceOf(record, number, KindOf<T>(), type)) *static_cast<T*>(place) = std::move(value);
}

}  // namespace proto
