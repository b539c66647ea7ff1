#include "tables/sheet.h"

#include "base/Number.h"
#include "tables/helpers.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <set>

namespace {

struct Line {
  std::size_t number;
  std::vector<std::string> cells;
};

// Takes one cell off the text. A quoted one may hold tabs and line breaks, and "" for a quotation mark.
std::string TakeCell(std::string_view& text) {
  std::string cell;
  if (text.starts_with('"')) {
    std::size_t i = 1;
    for (; i < text.size() && (text[i] != '"' || text.substr(i + 1).starts_with('"')); ++i) {
      cell += text[i];
      if (text[i] == '"') ++i;
    }
    text.remove_prefix(std::min(i + 1, text.size()));
  }
  std::string_view plain = text.substr(0, text.find_first_of("\t\n"));
  text.remove_prefix(plain.size());
  plain.remove_prefix(std::min(plain.find_first_not_of(' '), plain.size()));
  plain = plain.substr(0, plain.find_last_not_of(" \r") + 1);
  return cell.append(plain);
}

std::vector<Line> ReadLines(std::string_view text) {
  std::vector<Line> lines;
  for (std::size_t number = 1; !text.empty();) {
    Line line{number, {}};
    const std::string_view start = text;
    if (text.starts_with('#')) {
      text.remove_prefix(std::min(text.find('\n'), text.size()));
    } else {
      line.cells.push_back(TakeCell(text));
      while (text.starts_with('\t')) {
        text.remove_prefix(1);
        line.cells.push_back(TakeCell(text));
      }
    }
    if (!text.empty()) text.remove_prefix(1);
    number += std::size_t(std::count(start.begin(), start.end() - std::ptrdiff_t(text.size()), '\n'));
    if (!std::ranges::all_of(line.cells, &std::string::empty)) lines.push_back(std::move(line));
  }
  return lines;
}

std::string_view KindName(ColumnKind kind) {
  switch (kind) {
    case ColumnKind::Int: return "a whole number";
    case ColumnKind::Float: return "a number such as 1.5";
    case ColumnKind::Bool: return "1 or 0";
    default: return "a text";
  }
}

// Text columns named after a time hold a date: "StartTime", "starttime12".
bool HoldsDate(const Column& column) {
  if (column.kind != ColumnKind::Text) return false;
  std::string_view name = column.name;
  while (!name.empty() && std::isdigit(static_cast<unsigned char>(name.back()))) name.remove_suffix(1);
  return name.ends_with("ime");
}

// Values that a column of their kind can hold, but that no reader takes.
struct Limit {
  std::string_view table, column;
  int least, most;
  std::string_view reason;
};
constexpr Limit kLimits[] = {
    {"StdShopRecommendReward", "condition", 0, 31, "it is a bit of a mask: 0 to 31"},
};

class SheetReader {
public:
  SheetReader(const RowClass& table, std::vector<SheetFault>& faults) : table_(table), faults_(faults) {}

  std::vector<std::unique_ptr<MetaDataBase>> Read(std::string_view text) {
    std::vector<std::unique_ptr<MetaDataBase>> rows;
    std::vector<Line> lines = ReadLines(text);
    if (lines.empty()) return rows;
    if (!ReadHeading(lines.front())) return rows;
    std::set<std::int32_t> keys;
    for (const Line& line : std::span(lines).subspan(1)) {
      rows.push_back(ReadRow(line));
      const std::int32_t key = rows.back()->GetProtoID();
      if (!keys.insert(key).second)
        Fault(line, table_.columns[0].name, "the key " + std::to_string(key) + " is there twice");
    }
    return rows;
  }

private:
  void Fault(const Line& line, std::string_view column, std::string reason) {
    faults_.push_back({line.number, std::string(column), std::move(reason)});
  }

  bool ReadHeading(const Line& line) {
    const std::size_t before = faults_.size();
    for (const std::string& name : line.cells) {
      const bool isArray = table_.columns.back().count > 1 && name == "props";
      const auto column =
          isArray ? std::prev(table_.columns.end()) : std::ranges::find(table_.columns, name, &Column::name);
      if (column == table_.columns.end() || (column->count > 1 && !isArray)) {
        Fault(line, name, "there is no such column");
        continue;
      }
      const auto place = std::size_t(column - table_.columns.begin());
      if (std::ranges::count(places_, place)) Fault(line, name, "the column is there twice");
      places_.push_back(place);
    }
    if (!std::ranges::count(places_, 0u)) Fault(line, table_.columns[0].name, "the key column is missing");
    return faults_.size() == before;
  }

  std::unique_ptr<MetaDataBase> ReadRow(const Line& line) {
    std::unique_ptr<MetaDataBase> row(table_.create());
    for (std::size_t i = 0; i < std::max(line.cells.size(), places_.size()); ++i) {
      const std::string cell = i < line.cells.size() ? line.cells[i] : std::string();
      if (i >= places_.size()) {
        if (!cell.empty()) Fault(line, "", "\"" + cell + "\" stands behind the last column");
        continue;
      }
      const Column& column = table_.columns[places_[i]];
      if (cell.empty()) {
        if (places_[i] == 0) Fault(line, column.name, "the key is missing");
      } else if (column.count > 1) {
        ReadArray(line, *row, column, cell);
      } else {
        ReadCell(line, *row, places_[i], cell);
      }
    }
    return row;
  }

  void ReadCell(const Line& line, MetaDataBase& row, std::size_t place, const std::string& cell) {
    const Column& column = table_.columns[place];
    const bool good = row.SetProperty(place, cell) && (column.kind != ColumnKind::Bool || cell == "0" || cell == "1");
    if (!good) return Fault(line, column.name, "\"" + cell + "\" is not " + std::string(KindName(column.kind)));
    if (HoldsDate(column) && !ReadDate(cell))
      Fault(line, column.name, "\"" + cell + "\" is no date like 2024-01-31 18:00:00");
    for (const Limit& limit : kLimits)
      if (limit.table == table_.name && limit.column == column.name)
        if (const int value = row.GetIntProperty(column.name); value < limit.least || value > limit.most)
          Fault(line, column.name, cell + ": " + std::string(limit.reason));
  }

  // Groups of numbers, a property id first: "1001:500:0:5 1002:70".
  void ReadArray(const Line& line, MetaDataBase& row, const Column& column, std::string_view cell) {
    constexpr int kExactInFloat = 1 << 24;
    const std::size_t size = column.kind == ColumnKind::PairArray ? 2 : 4;
    std::size_t first = table_.columns.size() - 1, end = first + column.count;
    while (!cell.empty()) {
      std::string_view group = cell.substr(0, cell.find(' '));
      cell.remove_prefix(std::min(group.size() + 1, cell.size()));
      if (group.empty()) continue;
      const std::string whole(group);
      bool good = first < end;
      for (std::size_t i = 0; i < size && good && !group.empty(); ++i) {
        const std::string_view number = group.substr(0, group.find(':'));
        good = row.SetProperty(first + i, number);
        if (i == 0 && size == 2) good = good && std::abs(ReadNumber<int>(number).value_or(0)) <= kExactInFloat;
        group.remove_prefix(std::min(number.size() + 1, group.size()));
      }
      if (!good || !group.empty()) return Fault(line, "props", "\"" + whole + "\" is no property, or one too many");
      first += size;
    }
  }

  const RowClass& table_;
  std::vector<SheetFault>& faults_;
  std::vector<std::size_t> places_;  // for each column of the sheet, its place in the table
};

}  // namespace

std::vector<std::unique_ptr<MetaDataBase>> ReadSheet(const RowClass& table, std::string_view text,
                                                     std::vector<SheetFault>& faults) {
  if (!IsUtf8(text)) {
    faults.push_back({0, "", "the text is not UTF-8"});
    return {};
  }
  if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
  return SheetReader(table, faults).Read(text);
}
