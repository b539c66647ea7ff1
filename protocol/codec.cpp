#include "protocol/codec.h"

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

// Every enumeration has its own type, so its number is copied, never referred to.
std::int32_t EnumNumber(const void* value) {
  std::int32_t number;
  std::memcpy(&number, value, sizeof number);
  return number;
}

bool Lists(const Enum& type, std::int32_t number) {
  const std::size_t guess = std::uint32_t(number) - std::uint32_t(type.values.front().number);  // most have no gaps
  if (guess < type.values.size() && type.values[guess].number == number) return true;
  return std::ranges::binary_search(type.values, number, {}, &EnumValue::number);
}

// What went wrong in a record, and the names of the fields that lead there.
class Fault {
public:
  std::string What() const { return path_.empty() ? what_ : path_ + ": " + what_; }

protected:
  bool Fail(std::string what) {
    what_ = std::move(what);
    return false;
  }
  bool FailIn(const Field& field) {
    path_.insert(0, path_.empty() ? "" : ".").insert(0, field.name);
    return false;
  }

private:
  std::string path_, what_;
};

// Writes from the end of the buffer towards its start: the length of a nested record is known when it is due.
class Writer : public Fault {
public:
  explicit Writer(std::span<std::uint8_t> buffer)
      : floor_(buffer.data() + kHeadroom), end_(buffer.data() + buffer.size()), at_(end_) {}

  bool WriteRecord(const Record& type, const void* record) {
    const auto* base = static_cast<const std::uint8_t*>(record);
    if (!WriteBytes(As<Extra>(base + type.extra).Get())) return false;
    for (std::size_t i = type.fields.size(); i-- > 0;)
      if (!WriteField(type.fields[i], base + type.fields[i].offset)) return FailIn(type.fields[i]);
    return true;
  }

  std::span<std::uint8_t> Written() const { return {at_, end_}; }

private:
  bool WriteField(const Field& field, const void* member) {
    if (!field.nested) return !IsSent(field, member) || WriteValue(field, member);
    std::size_t count;
    const auto* values = static_cast<const std::uint8_t*>(field.nested->first(member, count));
    while (count-- > 0)
      if (!WriteValue(field, values + count * field.nested->size)) return false;
    return true;
  }

  // Required values are sent when there is one, optional ones when they differ from 0, false and "".
  static bool IsSent(const Field& field, const void* member) {
    const bool required = field.rule == Rule::Required;
    switch (field.kind) {
      case Kind::Text: return required ? As<Text>(member).has_value() : !As<std::string>(member).empty();
      case Kind::Bytes: return As<Bytes>(member).has_value();
      case Kind::Bool: return required || As<bool>(member);
      case Kind::Float: return required || As<float>(member) != 0;
      case Kind::Uint64:
      case Kind::Int64: return required || As<std::uint64_t>(member) != 0;
      default: return required || EnumNumber(member) != 0;
    }
  }

  bool WriteValue(const Field& field, const void* value) {
    switch (field.kind) {
      case Kind::Uint32: WriteVarint(As<std::uint32_t>(value)); break;
      case Kind::Int32: WriteVarint(std::uint64_t(As<std::int32_t>(value))); break;
      case Kind::Uint64: WriteVarint(As<std::uint64_t>(value)); break;
      case Kind::Int64: WriteVarint(std::uint64_t(As<std::int64_t>(value))); break;
      case Kind::Bool: WriteVarint(As<bool>(value)); break;
      case Kind::Enum: {
        const std::int32_t number = EnumNumber(value);
        if (!Lists(As<Enum>(field.type), number)) return Fail(Format("its enumeration doesn't list {0}", number));
        WriteVarint(std::uint64_t(number));
        break;
      }
      case Kind::Float: {
        const auto bits = std::bit_cast<std::uint32_t>(As<float>(value));
        for (int shift = 24; shift >= 0; shift -= 8) *--at_ = std::uint8_t(bits >> shift);
        break;
      }
      case Kind::Text: {
        const auto& text = As<std::string>(value);
        if (!WriteBytes({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()})) return false;
        WriteVarint(text.size());
        break;
      }
      case Kind::Bytes: {
        const auto& bytes = As<std::vector<std::uint8_t>>(value);
        if (!WriteBytes(bytes)) return false;
        WriteVarint(bytes.size());
        break;
      }
      case Kind::Record: {
        const std::uint8_t* end = at_;
        if (!WriteRecord(As<Record>(field.type), value)) return false;
        WriteVarint(std::uint64_t(end - at_));
        break;
      }
    }
    WriteVarint(std::uint32_t(field.number) << 3 | WireOf(field.kind));
    return at_ >= floor_ || Fail("no room left");
  }

  void WriteVarint(std::uint64_t value) {
    if (value < 0x80) {
      *--at_ = std::uint8_t(value);
      return;
    }
    const int more = (std::bit_width(value) - 1) / 7;
    at_ -= more + 1;
    for (int i = 0; i < more; ++i, value >>= 7) at_[i] = std::uint8_t(value | 0x80);
    at_[more] = std::uint8_t(value);
  }

  bool WriteBytes(std::span<const std::uint8_t> bytes) {
    if (bytes.empty()) return true;
    if (bytes.size() > std::size_t(at_ - floor_)) return Fail("no room left");
    at_ -= bytes.size();
    std::memcpy(at_, bytes.data(), bytes.size());
    return true;
  }

  std::uint8_t* const floor_;  // numbers are written without a look at the room left, into the headroom below
  std::uint8_t* const end_;
  std::uint8_t* at_;
};

class Reader : public Fault {
public:
  explicit Reader(std::span<const std::uint8_t> bytes)
      : begin_(bytes.data()), end_(begin_ + bytes.size()), at_(begin_) {}

  bool ReadRecord(const Record& type, void* record) {
    auto* base = static_cast<std::uint8_t*>(record);
    while (at_ < end_) {
      const std::uint8_t* start = at_;
      std::uint64_t key;
      if (!ReadVarint(key)) return false;
      if (key < 8 || key > 0xFFFFFFFF) return Fail("no such field number");
      const auto wire = Wire(key & 7);
      if (const Field* field = Find(type.fields, std::uint32_t(key >> 3))) {
        if (!ReadField(type, *field, wire, base + field->offset)) return FailIn(*field);
      } else {
        if (!Skip(wire)) return false;
        As<Extra>(base + type.extra).Append({start, at_});
      }
    }
    return true;
  }

private:
  static const Field* Find(std::span<const Field> fields, std::uint32_t number) {
    if (number <= fields.size() && fields[number - 1].number == number) return &fields[number - 1];  // most have no gaps
    const auto found = std::ranges::lower_bound(fields, number, {}, &Field::number);
    return found != fields.end() && found->number == number ? &*found : nullptr;
  }

  bool ReadField(const Record& type, const Field& field, Wire wire, void* member) {
    if (wire == WireOf(field.kind)) return ReadValue(field, field.nested ? field.nested->add(member) : member);
    if (wire != kLength || field.rule != Rule::Repeated || !type.packed) return Fail("wrong wire type");
    return ReadWithin([&] {
      while (at_ < end_)
        if (!ReadValue(field, field.nested->add(member))) return false;
      return true;
    });
  }

  bool ReadValue(const Field& field, void* value) {
    switch (field.kind) {
      case Kind::Text: return ReadText(field.rule == Rule::Required ? As<Text>(value).Make() : As<std::string>(value));
      case Kind::Bytes: {
        std::span<const std::uint8_t> bytes;
        if (!ReadBytes(bytes)) return false;
        As<Bytes>(value).Make().assign(bytes.begin(), bytes.end());
        return true;
      }
      case Kind::Record: return ReadWithin([&] { return ReadRecord(As<Record>(field.type), value); });
      case Kind::Float: {
        if (end_ - at_ < 4) return Fail("cut short");
        const std::uint32_t bits = at_[0] | at_[1] << 8 | at_[2] << 16 | std::uint32_t(at_[3]) << 24;
        As<float>(value) = std::bit_cast<float>(bits);
        at_ += 4;
        return true;
      }
      default: {
        std::uint64_t number;
        return ReadVarint(number) && SetNumber(field, value, number);
      }
    }
  }

  // Numbers wider than their field keep the low bits: a negative one may come in five bytes or in ten.
  bool SetNumber(const Field& field, void* value, std::uint64_t number) {
    switch (field.kind) {
      case Kind::Uint64: As<std::uint64_t>(value) = number; break;
      case Kind::Int64: As<std::int64_t>(value) = std::int64_t(number); break;
      case Kind::Int32: As<std::int32_t>(value) = std::int32_t(number); break;
      case Kind::Bool:
        if (number > 1) return Fail("neither true nor false");
        As<bool>(value) = number != 0;
        break;
      case Kind::Enum: {
        const auto listed = std::int32_t(number);
        if (!Lists(As<Enum>(field.type), listed)) return Fail(Format("its enumeration doesn't list {0}", listed));
        std::memcpy(value, &listed, sizeof listed);
        break;
      }
      default: As<std::uint32_t>(value) = std::uint32_t(number);
    }
    return true;
  }

  bool ReadText(std::string& text) {
    std::span<const std::uint8_t> bytes;
    if (!ReadBytes(bytes)) return false;
    text.assign(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    if (!IsUtf8(text)) text = Utf8Sanitize(text);  // one player's broken name must not cost the whole list
    return true;
  }

  bool ReadVarint(std::uint64_t& value) {
    value = 0;
    for (int shift = 0; shift < 70; shift += 7) {
      if (at_ == end_) return Fail("cut short");
      const std::uint8_t byte = *at_++;
      value |= std::uint64_t(byte & 0x7F) << shift;
      if (byte < 0x80) return true;
    }
    return Fail("a number of more than ten bytes");
  }

  bool ReadBytes(std::span<const std::uint8_t>& bytes) {
    std::uint64_t size;
    if (!ReadVarint(size)) return false;
    if (size > std::uint64_t(end_ - at_)) return Fail("cut short");
    bytes = {at_, std::size_t(size)};
    at_ += size;
    return true;
  }

  // Reads a length, then whatever `read` makes of just that many bytes.
  template <class F> bool ReadWithin(F read) {
    std::span<const std::uint8_t> bytes;
    if (!ReadBytes(bytes)) return false;
    const std::uint8_t* outer = std::exchange(end_, at_);
    at_ = bytes.data();
    const bool good = read();
    end_ = outer;
    return good;
  }

  bool Skip(Wire wire) {
    std::uint64_t number;
    std::span<const std::uint8_t> bytes;
    switch (wire) {
      case kVarint: return ReadVarint(number);
      case kLength: return ReadBytes(bytes);
      case kFixed32:
      case kFixed64: {
        const int size = wire == kFixed32 ? 4 : 8;
        if (end_ - at_ < size) return Fail("cut short");
        at_ += size;
        return true;
      }
    }
    return Fail("an unknown field of an unknown kind");
  }

  bool Fail(std::string_view what) { return Fault::Fail(Format("{0} at byte {1}", what, at_ - begin_)); }

  const std::uint8_t* const begin_;
  const std::uint8_t* end_;  // of the record or list that is being read
  const std::uint8_t* at_;
};

}  // namespace

Encoded Encode(const Record& type, const void* record, std::span<std::uint8_t> buffer) {
  if (buffer.size() < kHeadroom) return {{}, "no room left"};
  Writer writer(buffer);
  if (writer.WriteRecord(type, record)) return {writer.Written(), {}};
  return {{}, writer.What()};
}

std::string Decode(const Record& type, void* record, std::span<const std::uint8_t> bytes) {
  Reader reader(bytes);
  return reader.ReadRecord(type, record) ? std::string() : reader.What();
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
