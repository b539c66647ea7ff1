#include "protocol/codec.h"

#include "base/Bytes.h"
#include "base/Format.h"
#include "base/Utf8.h"
#include "protocol/tables.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace proto {
namespace {

enum Wire : std::uint32_t { kVarint = 0, kFixed64 = 1, kLength = 2, kFixed32 = 5 };

constexpr Wire WireOf(Kind kind) {
  switch (kind) {
    case Kind::Float: return kFixed32;
    case Kind::Text:
    case Kind::Bytes:
    case Kind::Record: return kLength;
    default: return kVarint;
  }
}

template <class T> const T& As(const void* value) { return *static_cast<const T*>(value); }
template <class T> T& As(void* value) { return *static_cast<T*>(value); }

bool Lists(const Enum& type, std::int32_t number) {
  // Most enumerations have no gaps.
  const std::size_t guess = std::uint32_t(number) - std::uint32_t(type.values.front().number);
  if (guess < type.values.size() && type.values[guess].number == number) return true;
  return std::ranges::binary_search(type.values, number, {}, &EnumValue::number);
}

// The error in a record, and the names of the fields that lead to it. Its functions stay out of the fast paths.
class Fault {
public:
  std::string What() const { return path_.empty() ? what_ : path_ + ": " + what_; }

protected:
  [[gnu::cold]] std::nullptr_t Fail(std::string_view what) {
    what_ = what;
    return nullptr;
  }
  [[gnu::cold]] std::nullptr_t FailIn(const Field& field) {
    path_.insert(0, path_.empty() ? "" : ".").insert(0, field.name);
    return nullptr;
  }

private:
  std::string path_, what_;
};

[[gnu::cold]] std::string NotListed(std::int32_t number) { return Format("its enumeration doesn't list {0}", number); }

// Writes from the end of the buffer towards its start, so that the length of a nested record is known when it must be
// written. Each function writes before `at` and returns the new start, or null if it fails.
class Writer : public Fault {
public:
  explicit Writer(std::uint8_t* floor) : floor_(floor) {}

  std::uint8_t* WriteRecord(std::uint8_t* at, const Record& type, const void* record) {
    const auto* base = static_cast<const std::uint8_t*>(record);
    at = WriteBytes(at, As<Extra>(base + type.extra).Get());
    for (auto field = type.fields.rbegin(); at && field != type.fields.rend(); ++field) {
      at = WriteField(at, *field, base + field->offset);
      if (!at) return FailIn(*field);
    }
    return at;
  }

private:
  std::uint8_t* WriteField(std::uint8_t* at, const Field& field, const void* member) {
    if (!field.nested) return IsSent(field, member) ? WriteValue(at, field, member) : at;
    std::size_t count;
    const auto* values = static_cast<const std::uint8_t*>(field.nested->first(member, count));
    while (at && count-- > 0) at = WriteValue(at, field, values + count * field.nested->size);
    return at;
  }

  // Required values are always sent, since common decoders refuse a record that lacks one; optional ones if they differ
  // from 0, false and "".
  static bool IsSent(const Field& field, const void* member) {
    if (field.rule == Rule::Required) return true;
    switch (field.kind) {
      case Kind::Text: return !As<std::string>(member).empty();
      case Kind::Bytes: return As<Bytes>(member).has_value();
      case Kind::Bool: return As<bool>(member);
      case Kind::Float: return As<float>(member) != 0;
      case Kind::Uint64:
      case Kind::Int64: return As<std::uint64_t>(member) != 0;
      default: return EnumNumber(member) != 0;
    }
  }

  std::uint8_t* WriteValue(std::uint8_t* at, const Field& field, const void* value) {
    // More than half of all fields.
    if (field.kind == Kind::Uint32) return WriteNumber(at, field, As<std::uint32_t>(value));
    return WriteOther(at, field, value);
  }

  std::uint8_t* WriteOther(std::uint8_t* at, const Field& field, const void* value) {
    switch (field.kind) {
      case Kind::Uint32: break;
      case Kind::Int32: return WriteNumber(at, field, std::uint64_t(As<std::int32_t>(value)));
      case Kind::Uint64: return WriteNumber(at, field, As<std::uint64_t>(value));
      case Kind::Int64: return WriteNumber(at, field, std::uint64_t(As<std::int64_t>(value)));
      case Kind::Bool: return WriteNumber(at, field, As<bool>(value));
      case Kind::Enum: {
        const std::int32_t number = EnumNumber(value);
        if (!Lists(As<Enum>(field.type), number)) return Fail(NotListed(number));
        return WriteNumber(at, field, std::uint64_t(number));
      }
      case Kind::Float: {
        at -= sizeof(float);
        std::memcpy(at, value, sizeof(float));
        return WriteKey(at, field, kFixed32);
      }
      case Kind::Text: return WriteBlock(at, field, AsBytes(As<std::string>(value)));
      case Kind::Bytes: return WriteBlock(at, field, As<Bytes>(value));
      case Kind::Record: {
        std::uint8_t* start = WriteRecord(at, As<Record>(field.type), value);
        return start ? WriteKey(PutVarint(start, std::uint64_t(at - start)), field, kLength) : nullptr;
      }
    }
    return nullptr;
  }

  std::uint8_t* WriteNumber(std::uint8_t* at, const Field& field, std::uint64_t number) {
    return WriteKey(PutVarint(at, number), field, kVarint);
  }

  std::uint8_t* WriteBlock(std::uint8_t* at, const Field& field, ByteView bytes) {
    at = WriteBytes(at, bytes);
    return at ? WriteKey(PutVarint(at, bytes.size()), field, kLength) : nullptr;
  }

  std::uint8_t* WriteBytes(std::uint8_t* at, ByteView bytes) {
    if (bytes.empty()) return at;
    if (bytes.size() > std::size_t(at - floor_)) return Fail("no room left");
    return static_cast<std::uint8_t*>(std::memcpy(at - bytes.size(), bytes.data(), bytes.size()));
  }

  std::uint8_t* WriteKey(std::uint8_t* at, const Field& field, Wire wire) {
    at = PutVarint(at, std::uint32_t(field.number) << 3 | wire);
    return at >= floor_ ? at : Fail("no room left");
  }

  static std::uint8_t* PutVarint(std::uint8_t* at, std::uint64_t value) {
    if (value < 0x80) {
      *--at = std::uint8_t(value);
      return at;
    }
    if (value < 0x4000) {
      *--at = std::uint8_t(value >> 7);
      *--at = std::uint8_t(value | 0x80);
      return at;
    }
    const int more = (std::bit_width(value) - 1) / 7;
    at -= more + 1;
    for (int i = 0; i < more; ++i, value >>= 7) at[i] = std::uint8_t(value | 0x80);
    at[more] = std::uint8_t(value);
    return at;
  }

  std::uint8_t* const floor_;  // numbers are written without a check of the space left, into the headroom below
};

// Each function reads something between `at` and `end` and returns the position after it, or null if it fails.
class Reader : public Fault {
public:
  using Place = const std::uint8_t*;

  Place ReadRecord(Place at, Place end, const Record& type, void* record) {
    auto* base = static_cast<std::uint8_t*>(record);
    while (at < end) {
      const Place start = at;
      std::uint64_t key;
      if (!(at = ReadVarint(at, end, key))) return nullptr;
      if (key < 8 || key > 0xFFFFFFFF) return Fail(at, "no such field number");
      const auto wire = Wire(key & 7);
      if (const Field* field = FindField(type, std::uint32_t(key >> 3))) {
        if (!(at = ReadField(at, end, type, *field, wire, base + field->offset))) return FailIn(*field);
      } else {
        if (!(at = Skip(at, end, wire))) return nullptr;
        As<Extra>(base + type.extra).Append({start, at});
      }
    }
    return at;
  }

  Place FailedAt() const { return failed_at_; }

private:
  Place ReadField(Place at, Place end, const Record& type, const Field& field, Wire wire, void* member) {
    if (wire == WireOf(field.kind)) return ReadValue(at, end, field, field.nested ? field.nested->add(member) : member);
    if (wire != kLength || field.rule != Rule::Repeated || !type.packed) return Fail(at, "wrong wire type");
    ByteView list;
    if (!(at = ReadBytes(at, end, list))) return nullptr;
    for (Place item = list.data(); item < at;)
      if (!(item = ReadValue(item, at, field, field.nested->add(member)))) return nullptr;
    return at;
  }

  Place ReadValue(Place at, Place end, const Field& field, void* value) {
    if (field.kind < Kind::Float) {
      std::uint64_t number;
      at = ReadVarint(at, end, number);
      return at ? SetNumber(at, field, value, number) : nullptr;
    }
    if (field.kind == Kind::Float) {
      if (end - at < 4) return Fail(at, "cut short");
      std::memcpy(value, at, 4);
      return at + 4;
    }
    ByteView bytes;
    if (!(at = ReadBytes(at, end, bytes))) return nullptr;
    if (field.kind == Kind::Record) return ReadRecord(bytes.data(), at, As<Record>(field.type), value);
    if (field.kind == Kind::Bytes)
      As<Bytes>(value).Make().assign(bytes.begin(), bytes.end());
    else
      SetText(field.rule == Rule::Required ? As<Text>(value).Make() : As<std::string>(value), AsText(bytes));
    return at;
  }

  // Numbers wider than their field keep the low bits: a negative one may come in five bytes or in ten.
  Place SetNumber(Place at, const Field& field, void* value, std::uint64_t number) {
    switch (field.kind) {
      [[likely]] case Kind::Uint32:
        As<std::uint32_t>(value) = std::uint32_t(number);
        break;
      case Kind::Uint64: As<std::uint64_t>(value) = number; break;
      case Kind::Int64: As<std::int64_t>(value) = std::int64_t(number); break;
      case Kind::Int32: As<std::int32_t>(value) = std::int32_t(number); break;
      case Kind::Bool:
        if (number > 1) return Fail(at, "neither true nor false");
        As<bool>(value) = number != 0;
        break;
      case Kind::Enum: {
        const auto listed = std::int32_t(number);
        if (!Lists(As<Enum>(field.type), listed)) return Fail(at, NotListed(listed));
        std::memcpy(value, &listed, sizeof listed);
        break;
      }
      default: break;
    }
    return at;
  }

  static void SetText(std::string& text, std::string_view bytes) {
    if (IsUtf8(bytes))
      text = bytes;
    else
      text = Utf8Sanitize(bytes);  // one player's invalid name must not invalidate the whole list
  }

  Place ReadVarint(Place at, Place end, std::uint64_t& value) {
    if (at < end && *at < 0x80) {
      value = *at;
      return at + 1;
    }
    value = 0;
    for (int shift = 0; shift < 70; shift += 7) {
      if (at == end) return Fail(at, "cut short");
      const std::uint8_t byte = *at++;
      value |= std::uint64_t(byte & 0x7F) << shift;
      if (byte < 0x80) return at;
    }
    return Fail(at, "a number of more than ten bytes");
  }

  Place ReadBytes(Place at, Place end, ByteView& bytes) {
    std::uint64_t size;
    if (!(at = ReadVarint(at, end, size))) return nullptr;
    if (size > std::uint64_t(end - at)) return Fail(at, "cut short");
    bytes = {at, std::size_t(size)};
    return at + size;
  }

  Place Skip(Place at, Place end, Wire wire) {
    std::uint64_t number;
    ByteView bytes;
    if (wire == kVarint) return ReadVarint(at, end, number);
    if (wire == kLength) return ReadBytes(at, end, bytes);
    if (wire != kFixed32 && wire != kFixed64) return Fail(at, "an unknown field of an unknown kind");
    const int size = wire == kFixed32 ? 4 : 8;
    return size <= end - at ? at + size : Fail(at, "cut short");
  }

  [[gnu::cold]] std::nullptr_t Fail(Place at, std::string_view what) {
    failed_at_ = at;
    return Fault::Fail(what);
  }

  Place failed_at_ = nullptr;
};

}  // namespace

Encoded Encode(const Record& type, const void* record, std::span<std::uint8_t> buffer) {
  if (buffer.size() < kHeadroom) return {{}, "no room left"};
  Writer writer(buffer.data() + kHeadroom);
  std::uint8_t* const end = buffer.data() + buffer.size();
  std::uint8_t* const start = writer.WriteRecord(end, type, record);
  if (!start) return {{}, writer.What()};
  return {{start, end}, {}};
}

std::string Decode(const Record& type, void* record, ByteView bytes) {
  if (bytes.empty()) return {};
  Reader reader;
  if (reader.ReadRecord(bytes.data(), bytes.data() + bytes.size(), type, record)) return {};
  return Format("{0} at byte {1}", reader.What(), reader.FailedAt() - bytes.data());
}

std::shared_ptr<void> MakeRecord(const Record& type) {
  void* memory = ::operator new(type.size);
  type.construct(memory);
  return {memory, [&type](void* record) {
            type.destroy(record);
            ::operator delete(record);
          }};
}

}  // namespace proto
