/*
 * Reads and writes a row's members through its column table. A column's kind picks the C++ type
 * and its offset the place in the object; Member doesn't check this, so each switch must keep to
 * the type that belongs to the kind. Values come in through SerializeFromBytes, or as text through
 * SetProperty, which SerializeFromString calls for each filled cell. The getters look for a column
 * of the given name first, and then for a composed name in the array.
 */
#include "tables/row_class.h"

#include "base/Guard.h"
#include "base/Number.h"

#include <algorithm>

namespace {

std::string_view Trim(std::string_view text) {
  constexpr std::string_view kBlank = " \t\r\n";
  const std::size_t first = text.find_first_not_of(kBlank);
  // A text of blanks alone has no first character to start from, and substr would throw for npos.
  return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(kBlank) + 1 - first);
}

// The index in an array for a composed name: "fight_prop_id1" and "param1" are the first pair of a PairArray,
// "propid1" and "param11" to "param13" the first four numbers of an IntArray.
std::optional<std::size_t> ArrayPlace(const Column& column, std::string_view name) {
  const bool pairs = column.kind == ColumnKind::PairArray;
  const std::string_view id = pairs ? "fight_prop_id" : "propid";
  const int size = pairs ? 2 : 4;
  int place = pairs ? 1 : 0;
  if (name.starts_with(id)) {
    name.remove_prefix(id.size());
    place = 0;
  } else if (name.starts_with("param")) {
    name.remove_prefix(5);
    // The last digit is the place in the group, and what stands before it is the group: "param23"
    // gives (2 - 1) * 4 + 3 = 7.
    if (!pairs) {
      if (name.empty() || name.back() < '0' || name.back() > '9') return {};
      place = name.back() - '0';
      name.remove_suffix(1);
    }
  } else {
    return {};
  }
  const auto group = ReadNumber<int>(name);
  // Groups count from 1. A leading zero is refused, so in a PairArray "param01" is no second name
  // for "param1".
  if (!group || name.starts_with('0') || *group < 1 || *group > column.count / size) return {};
  const int found = (*group - 1) * size + place;
  // The digit may be up to 9, so a valid group can still lead behind the end: "param29" is 4 + 9 =
  // 13, too far for 8 numbers.
  return found < column.count ? std::optional(std::size_t(found)) : std::nullopt;
}

}  // namespace

const RowClass* FindRowClass(std::string_view name) {
  const auto found = std::ranges::find(kRowClasses, name, &RowClass::name);
  return found == kRowClasses.end() ? nullptr : *found;
}

std::int32_t MetaDataBase::GetProtoID() const { return Member<std::int32_t>(Class().columns.front()); }

const Column* MetaDataBase::FindColumn(std::string_view name) const {
  const RowClass& row = Class();
  const auto nameOf = [&](std::uint16_t place) { return row.columns[place].name; };
  // The search needs byName in order. It stops at the first name that isn't smaller, which may be
  // another one, hence the comparison after it.
  const auto found = std::ranges::lower_bound(row.byName, name, {}, nameOf);
  if (found == row.byName.end() || nameOf(*found) != name) return nullptr;
  return &row.columns[*found];
}

// A double can hold the numbers of both kinds of arrays.
std::optional<double> MetaDataBase::ArrayNumber(std::string_view name) const {
  const Column& column = Class().columns.back();
  if (column.count == 1) return {};
  const auto place = ArrayPlace(column, name);
  if (!place) return {};
  return column.kind == ColumnKind::PairArray ? (&Member<float>(column))[*place]
                                              : (&Member<std::int32_t>(column))[*place];
}

ColumnValue MetaDataBase::GetProperty(std::string_view name) const {
  if (const Column* column = FindColumn(name)) {
    switch (column->kind) {
      case ColumnKind::Int: return Member<std::int32_t>(*column);
      case ColumnKind::Float: return Member<float>(*column);
      case ColumnKind::Bool: return Member<bool>(*column);
      case ColumnKind::Text: return std::string_view(Member<std::string>(*column));
      // An array asked for by its own name gives nothing; its numbers are reached by composed
      // names.
      default: return {};
    }
  }
  const auto number = ArrayNumber(name);
  if (!number) return {};
  if (Class().columns.back().kind == ColumnKind::PairArray) return float(*number);
  return std::int32_t(*number);
}

std::int32_t MetaDataBase::GetIntProperty(std::string_view name) const {
  if (const Column* column = FindColumn(name))
    return column->kind == ColumnKind::Int ? Member<std::int32_t>(*column) : 0;
  const double number = ArrayNumber(name).value_or(0);
  // A float from a PairArray can be too big for an int32, and the cast would be undefined. NaN
  // fails this comparison too and gives 0.
  return std::abs(number) <= 0x7FFFFFFF ? std::int32_t(number) : 0;
}

float MetaDataBase::GetFloatProperty(std::string_view name) const {
  if (const Column* column = FindColumn(name)) return column->kind == ColumnKind::Float ? Member<float>(*column) : 0;
  return float(ArrayNumber(name).value_or(0));
}

std::string_view MetaDataBase::GetStringProperty(std::string_view name) const {
  const Column* column = FindColumn(name);
  return column && column->kind == ColumnKind::Text ? Member<std::string>(*column) : std::string_view();
}

void MetaDataBase::SerializeFromBytes(ByteView data) {
  std::size_t offset = 0;
  for (const Column& column : Class().columns) {
    // A row may end between two numbers: packing leaves out zeros at the end of an array, and they
    // come back only if the members were 0 before.
    for (std::size_t i = 0; i < column.count && offset < data.size(); ++i) {
      // Each column starts with a word; for a text it is the length in bytes.
      const auto word = ByteUtil::BytesToInt(data, offset);
      switch (column.kind) {
        case ColumnKind::Int: Member<std::int32_t>(column) = word; break;
        case ColumnKind::Float: Member<float>(column) = std::bit_cast<float>(word); break;
        case ColumnKind::Bool: Member<bool>(column) = word == 1; break;
        case ColumnKind::IntArray: (&Member<std::int32_t>(column))[i] = word; break;
        case ColumnKind::PairArray:
          (&Member<float>(column))[i] = i % 2 == 0 ? float(word) : std::bit_cast<float>(word);
          break;
        case ColumnKind::Text:
          if (word <= 0) {
            Member<std::string>(column).clear();
          } else if (std::size_t(word) <= data.size() - offset) {
            Member<std::string>(column) = Utf8Sanitize(AsText(ByteUtil::Take(data, offset, std::size_t(word))));
          } else {
            // The key can be named here because column 0 was read before.
            ReportException(Class().name, "row " + std::to_string(GetProtoID()) + ": a text is longer than the row");
            return;
          }
      }
    }
  }
}

void MetaDataBase::SerializeFromString(std::span<const std::string_view> cells) {
  for (std::size_t i = 0; i < cells.size(); ++i)
    if (const std::string_view text = Trim(cells[i]); !text.empty()) SetProperty(i, text);
}

bool MetaDataBase::SetProperty(std::size_t place, std::string_view text) {
  const auto columns = Class().columns;
  // Places behind the last column count on inside it: with 5 columns, place 6 is number 2 of
  // column 4, all counted from 0.
  const Column& column = columns[std::min(place, columns.size() - 1)];
  const std::size_t i = place - std::size_t(&column - columns.data());
  if (i >= column.count) return false;
  const auto store = [](auto& member, auto number) {
    member = static_cast<std::remove_reference_t<decltype(member)>>(number.value_or(0));
    return number.has_value();
  };
  switch (column.kind) {
    case ColumnKind::Int: return store(Member<std::int32_t>(column), ReadNumber<std::int32_t>(text));
    case ColumnKind::Float: return store(Member<float>(column), ReadNumber<float>(text));
    case ColumnKind::IntArray: return store((&Member<std::int32_t>(column))[i], ReadNumber<std::int32_t>(text));
    case ColumnKind::PairArray:
      if (i % 2 == 0) return store((&Member<float>(column))[i], ReadNumber<std::int32_t>(text));
      return store((&Member<float>(column))[i], ReadNumber<float>(text));
    case ColumnKind::Bool: {
      const auto number = ReadNumber<std::int32_t>(text);
      // A number other than 1 is stored as false and still returns true; ReadCell in the sheet
      // reader is stricter.
      Member<bool>(column) = number == 1;
      return number.has_value();
    }
    case ColumnKind::Text: Member<std::string>(column) = text;
  }
  return true;
}
