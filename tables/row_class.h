#pragma once

#include "base/Bytes.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>

class MetaDataBase;

enum class ColumnKind : std::uint8_t { Int, Float, Text, Bool, IntArray, PairArray };

struct Column {
  std::string_view name;
  ColumnKind kind;
  std::uint16_t count;   // numbers in an array, else 1
  std::uint32_t offset;  // bytes from the start of the row to its member
};

// One constant for each table, made by tools/tablegen.py from tables/tables.schema.
struct RowClass {
  std::string_view name;
  std::uint16_t number;                   // place in kRowClasses
  std::span<const Column> columns;        // in file order: column 0 is the key, only the last may be an array
  std::span<const std::uint16_t> byName;  // places in `columns`, sorted by name
  MetaDataBase* (*create)();
};

extern const std::span<const RowClass* const> kRowClasses;
const RowClass* FindRowClass(std::string_view name);  // null when there is none

// Nothing, or a column's value. The text is the row's own.
using ColumnValue = std::variant<std::monostate, std::int32_t, float, bool, std::string_view>;

// Base of all rows. A row class only adds its columns as plain members: `row->item_icon`. What is needed by name or
// place goes through the column table, here, once for all of them.
class MetaDataBase {
public:
  MetaDataBase() = default;
  MetaDataBase(const MetaDataBase&) = default;
  MetaDataBase& operator=(const MetaDataBase&) = default;
  virtual ~MetaDataBase() = default;
  virtual const RowClass& Class() const = 0;

  std::int32_t GetProtoID() const;

  // For columns with numbers in their names ("item1", "item2"…). Names are compared exactly; any other name, and a
  // column of another kind, gives nothing, 0 or empty text.
  ColumnValue GetProperty(std::string_view name) const;
  std::int32_t GetIntProperty(std::string_view name) const;
  float GetFloatProperty(std::string_view name) const;
  std::string_view GetStringProperty(std::string_view name) const;

  // Fills the columns from the row's bytes. Columns that the bytes don't reach keep their values; bytes behind the last
  // column are ignored. Throws std::out_of_range when they end inside a number.
  void SerializeFromBytes(ByteView data);

  // Fills the columns from text cells in column order; an empty cell leaves its column as it is.
  void SerializeFromString(std::span<const std::string_view> cells);
  // Sets one column from text; each number of an array has its own column index. Returns false and stores 0 if the text
  // is invalid.
  bool SetProperty(std::size_t place, std::string_view text);

  bool Valid() const { return valid_; }

  // The member of a column, or the first number of an array; T must be its type.
  template <class T> T& Member(const Column& column) {
    return *reinterpret_cast<T*>(reinterpret_cast<std::byte*>(this) + column.offset);
  }
  template <class T> const T& Member(const Column& column) const {
    return const_cast<MetaDataBase*>(this)->Member<T>(column);
  }

private:
  const Column* FindColumn(std::string_view name) const;
  std::optional<double> ArrayNumber(std::string_view name) const;

  bool valid_ = true;
};
