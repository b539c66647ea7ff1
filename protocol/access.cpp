#include "protocol/access.h"

#include "base/Format.h"
#include "protocol/tables.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <stdexcept>

namespace proto {
namespace {

template <class T> T& As(void* value) { return *static_cast<T*>(value); }

// A member, or one element of a list.
Value Read(const Field& field, void* value) {
  switch (field.kind) {
    case Kind::Uint32: return As<std::uint32_t>(value);
    case Kind::Int32: return As<std::int32_t>(value);
    case Kind::Uint64: return As<std::uint64_t>(value);
    case Kind::Int64: return As<std::int64_t>(value);
    case Kind::Bool: return As<bool>(value);
    case Kind::Enum: return EnumNumber(value);
    case Kind::Float: return As<float>(value);
    case Kind::Text:
      if (field.rule == Rule::Required && !As<Text>(value).has_value()) return {};
      return std::string_view(As<std::string>(value));
    case Kind::Bytes: return As<Bytes>(value).has_value() ? Value(ByteView(As<Bytes>(value))) : Value();
    case Kind::Record: return AnyRecord(static_cast<const Record*>(field.type), value);
  }
  return {};
}

void* MemberOf(AnyRecord record, const Field& field) { return static_cast<char*>(record.data) + field.offset; }

std::string Name(const Field& field, std::int32_t number) {
  const auto& values = static_cast<const Enum*>(field.type)->values;
  const auto found = std::ranges::lower_bound(values, number, {}, &EnumValue::number);
  return found != values.end() && found->number == number ? found->name : std::to_string(number);
}

// Converts a value to text.
struct Words {
  const Field& field;
  std::string operator()(std::monostate) const { return {}; }
  std::string operator()(std::string_view text) const { return Format("\"{0}\"", text); }
  std::string operator()(ByteView bytes) const { return Format("{0} bytes", bytes.size()); }
  std::string operator()(AnyRecord record) const { return Describe(record); }
  std::string operator()(const AnyList& list) const {
    std::string out = "[";
    for (std::size_t i = 0; i < list.size(); ++i) out += (i ? " " : "") + std::visit(*this, list[i]);
    return out + "]";
  }
  std::string operator()(std::int32_t number) const {
    return field.kind == Kind::Enum ? Name(field, number) : std::to_string(number);
  }
  template <class T> std::string operator()(T number) const { return Format("{0}", number); }
};

}  // namespace

std::size_t AnyList::size() const {
  std::size_t count;
  field->nested->first(list, count);
  return count;
}

Value AnyList::operator[](std::size_t index) const {
  std::size_t count;
  auto* first = static_cast<char*>(const_cast<void*>(field->nested->first(list, count)));
  return index < count ? Read(*field, first + index * field->nested->size) : Value();
}

Value GetValue(AnyRecord record, int number) {
  const Field* field = FindField(*record.type, std::uint32_t(number));
  if (!field) return {};
  void* member = MemberOf(record, *field);
  if (!field->nested) return Read(*field, member);
  const AnyList values{field, member};
  return field->rule == Rule::Repeated ? values : values[0];
}

void* PlaceOf(AnyRecord record, int number, Kind kind, const Record* type) {
  const Field* field = FindField(*record.type, std::uint32_t(number));
  if (!field) return nullptr;
  if (field->kind != kind || (type && field->type != type))
    throw std::invalid_argument(Format("{0}.{1} has another type", record.type->name, field->name));
  void* member = MemberOf(record, *field);
  if (field->nested) return field->nested->add(member);
  return kind == Kind::Text && field->rule == Rule::Required ? &As<Text>(member).Make() : member;
}

void SetValue(AnyRecord record, std::nullptr_t, int number) {
  const Field* field = FindField(*record.type, std::uint32_t(number));
  if (!field) return;
  void* member = MemberOf(record, *field);
  if (field->rule == Rule::Repeated || field->kind < Kind::Text)
    throw std::invalid_argument(Format("{0}.{1} needs a value", record.type->name, field->name));
  if (field->kind == Kind::Record)
    field->nested->clear(member);
  else if (field->kind == Kind::Bytes)
    As<Bytes>(member).reset();
  else if (field->rule == Rule::Required)
    As<Text>(member).reset();
  else
    As<std::string>(member).clear();
}

bool AllOf(AnyRecord record, const std::function<bool(const Value&)>& holds) {
  const auto passes = [&holds](const Value& value) {
    const auto* within = std::get_if<AnyRecord>(&value);
    return holds(value) && (!within || AllOf(*within, holds));
  };
  return std::ranges::all_of(record.type->fields, [&](const Field& field) {
    const Value value = GetValue(record, field.number);
    const auto* list = std::get_if<AnyList>(&value);
    if (!list) return passes(value);
    for (std::size_t i = 0; i < list->size(); ++i)
      if (!passes((*list)[i])) return false;
    return true;
  });
}

bool IsFinite(const Value& value) {
  const float* number = std::get_if<float>(&value);
  return !number || std::isfinite(*number);
}

std::string Describe(AnyRecord record) {
  std::string out = "{";
  for (const Field& field : record.type->fields) {
    const Value value = GetValue(record, field.number);
    if (!value.index()) continue;
    out += Format("{0}{1}={2}", out.size() > 1 ? " " : "", field.name, std::visit(Words{field}, value));
  }
  return out + "}";
}

}  // namespace proto
