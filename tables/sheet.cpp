/*
 * Reads sheets, texts with cells between tabs, into rows and collects faults with their line
 * numbers. ReadSheets takes the table from each file name and passes the text to a SheetReader,
 * which splits it into lines, matches the heading to the table's columns and fills a row for each
 * line, or several for a range of keys. Sheets of one table share their keys, so a repeated key is
 * found across files. Cells that name an item or a currency are noted as references and checked
 * once all sheets are read. ReadSheet handles one text, without the checks on names.
 */
#include "tables/sheet.h"

#include "base/Files.h"
#include "base/Number.h"
#include "tables/helpers.h"
#include "tables/rows_item.h"
#include "tables/rows_shop.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <cmath>
#include <cstdlib>
#include <map>

namespace {

struct Line {
  std::size_t number;
  std::vector<std::string> cells;
};

// Removes the first cell from the text and returns it. Quoted cells may contain tabs, line breaks, and "" for a
// quotation mark.
std::string TakeCell(std::string_view& text) {
  std::string cell;
  if (text.starts_with('"')) {
    std::size_t i = 1;
    // A quotation mark ends the cell unless another follows; of such a pair one is kept and the
    // other skipped, so "say ""hi""" gives say "hi".
    for (; i < text.size() && (text[i] != '"' || text.substr(i + 1).starts_with('"')); ++i) {
      cell += text[i];
      if (text[i] == '"') ++i;
    }
    // Without a closing mark the cell takes all the rest of the text, and i + 1 would be past its
    // end.
    text.remove_prefix(std::min(i + 1, text.size()));
  }
  // An unquoted cell, or what follows a closing mark, goes up to the tab or line break, which
  // stays in the text for the caller. Only this part is trimmed; blanks inside the quotation marks
  // are kept.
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
    // A # starts a comment only as the first character of a line. The line gets no cells and is
    // dropped below.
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

// Columns that accept fewer values than their type allows.
struct Limit {
  std::string_view table, column;
  int least, most;
  std::string_view reason;
};
constexpr Limit kLimits[] = {
    {"StdShopRecommendReward", "condition", 0, 31, "it is a bit of a mask: 0 to 31"},
};

// Columns for prices and amounts: "Price", "money_num_1", "item_count3", "Number2".
bool HoldsAmount(const Column& column) {
  if (column.kind != ColumnKind::Int) return false;
  std::string name(column.name);
  for (char& c : name) c = char(std::tolower(static_cast<unsigned char>(c)));
  // The words match anywhere in the name, so an Int column "Discount" is an amount too, and
  // ReadCell refuses numbers below 0 in it.
  return std::ranges::any_of(std::array{"price", "cost", "money", "count", "num", "quantity"},
                             [&](std::string_view word) { return name.find(word) != name.npos; });
}

// The keys of a line: one, or a range such as 101..120.
struct Run {
  std::int64_t first = 0, step = 1, count = 1;
};
constexpr std::int64_t kLongestRun = 10'000;

// The cell must contain "..". "100..900+100" is split into 100, 900 and the step 100, which makes
// 800 / 100 + 1 = 9 keys.
std::optional<Run> ReadRun(std::string_view cell) {
  const std::size_t dots = cell.find(".."), plus = std::min(cell.find('+', dots), cell.size());
  const auto first = ReadNumber<std::int32_t>(cell.substr(0, dots)),
             last = ReadNumber<std::int32_t>(cell.substr(dots + 2, plus - dots - 2)),
             step = plus < cell.size() ? ReadNumber<std::int32_t>(cell.substr(plus + 1)) : 1;
  if (!first || !last || !step || *step < 1 || *last < *first) return {};
  // Two int32 can lie further apart than an int32 holds.
  const std::int64_t way = std::int64_t{*last} - *first;
  // The last key must be met exactly, so 1..10+2 is refused. 1..10000 has 10000 keys and just
  // passes.
  if (way % *step || way / *step >= kLongestRun) return {};
  return Run{*first, *step, way / *step + 1};
}

// A number of a range of keys in row `n`, counted from 0: "800+400" gives 800, 1200, 1600; "1000+3000+2000" adds 3000,
// 5000, 7000. Other texts stay as they are, so that "12.000+400", meant as 12000, is a fault where numbers are whole.
std::string InRow(std::string_view cell, std::int64_t n, bool whole) {
  // This is the binomial coefficient of n over `place`, so each term is the growth of the one
  // before it. In row 2, "1000+3000+2000" is 1000 + 2 * 3000 + 1 * 2000 = 9000. Terms whose place
  // is above n count 0 times.
  double value = 0, times = 1;  // factor of the current term in row n
  std::string_view rest = cell;
  for (std::int64_t place = 0; !rest.empty(); ++place) {
    // The search starts behind the first character, as a sign there belongs to the term: "900-100"
    // is 900 and -100, and falls by 100 with each row.
    const std::string_view term = rest.substr(0, rest.find_first_of("+-", 1));
    const auto number = ReadNumber<double>(term.substr(term.starts_with('+')));
    const bool hasThousands = whole && place == 0 && term.size() - std::min(term.find('.'), term.size()) == 4;
    if (!number || term == cell || hasThousands) return std::string(cell);
    value += *number * times;
    times = times * double(n - place) / double(place + 1);
    rest.remove_prefix(term.size());
  }
  if (!whole) return WriteNumber(value);
  // Fractions are rounded where numbers are whole: "1+0.5" gives 1, 2, 2, 3. From 1e15 on the cell
  // stays as it was written.
  return std::abs(value) < 1e15 ? std::to_string(std::llround(value)) : std::string(cell);
}

// The keys that were found in a table's sheets so far, and where.
using KeyPlaces = std::map<std::int32_t, std::string>;

// A row that a cell names. Its table may be read later.
struct Reference {
  SheetFault fault;  // if there is no such row
  const RowClass* table;
  std::int64_t key;
};

// Reads one sheet, and only one: Read fills places_ and prices_ from the heading, and a second
// call would add to them. Keys, references and faults go into the caller's containers, which must
// outlive the reader, as must the table.
class SheetReader {
public:
  SheetReader(const RowClass& table, std::string_view sheet, KeyPlaces& keys, const TextIds* texts,
              std::vector<Reference>& references, std::vector<SheetFault>& faults)
      : table_(table), sheet_(sheet), keys_(keys), texts_(texts), references_(references), faults_(faults) {}

  std::vector<std::unique_ptr<MetaDataBase>> Read(std::string_view text) {
    std::vector<std::unique_ptr<MetaDataBase>> rows;
    std::vector<Line> lines = ReadLines(text);
    if (lines.empty()) return rows;
    if (!ReadHeading(lines.front())) return rows;
    // The key may stand in any column of the sheet; ReadHeading has made sure that there is one.
    const std::size_t keyColumn = std::size_t(std::ranges::find(places_, 0u) - places_.begin());
    for (const Line& line : std::span(lines).subspan(1)) {
      const std::size_t before = faults_.size();
      if (keyColumn >= line.cells.size() || line.cells[keyColumn].find("..") == std::string::npos) {
        AddRow(rows, line);
      } else if (const auto run = ReadRun(line.cells[keyColumn])) {
        // The run ends after its first row with a fault; otherwise one bad cell could be reported
        // for up to 10000 rows.
        for (std::int64_t n = 0; n < run->count && faults_.size() == before; ++n) {
          Line one = RowOfRun(line, n);
          one.cells[keyColumn] = std::to_string(run->first + n * run->step);
          AddRow(rows, one);
        }
      } else {
        Fault(line, table_.columns[0].name,
              "\"" + line.cells[keyColumn] + "\" is no run of keys like 101..120 or 100..900+100");
      }
    }
    return rows;
  }

private:
  void Fault(const Line& line, std::string_view column, std::string reason) {
    faults_.push_back({line.number, std::string(column), std::move(reason)});
  }

  void AddRow(std::vector<std::unique_ptr<MetaDataBase>>& rows, const Line& line) {
    const std::int32_t key = rows.emplace_back(ReadRow(line))->GetProtoID();
    const auto [place, isNew] = keys_.try_emplace(key, sheet_ + ":" + std::to_string(line.number));
    if (!isNew)
      Fault(line, table_.columns[0].name, "the key " + std::to_string(key) + " stands in " + place->second + " too");
  }

  // The line for row `n` of a range of keys.
  Line RowOfRun(const Line& line, std::int64_t n) const {
    Line one{line.number, {}};
    for (std::size_t i = 0; i < line.cells.size(); ++i) {
      const ColumnKind kind = i < places_.size() ? table_.columns[places_[i]].kind : ColumnKind::Text;
      std::string_view cell = line.cells[i];
      // Texts may contain plus and minus signs of their own, as dates do, so they are the same in
      // each row of the run.
      if (kind == ColumnKind::Text || kind == ColumnKind::Bool) {
        one.cells.emplace_back(cell);
        continue;
      }
      std::string& grown = one.cells.emplace_back();
      while (!cell.empty()) {  // an array has several numbers
        const std::string_view number = cell.substr(0, cell.find_first_of(" :"));
        // In row 2, "1001:500+50 1002:70" becomes "1001:600 1002:70"; blanks and colons are
        // copied.
        grown += InRow(number, n, kind == ColumnKind::Int || kind == ColumnKind::IntArray);
        cell.remove_prefix(number.size());
        if (cell.empty()) break;
        grown += cell.front();
        cell.remove_prefix(1);
      }
    }
    return one;
  }

  bool ReadHeading(const Line& line) {
    const std::size_t before = faults_.size();
    for (const std::string& name : line.cells) {
      // A sheet calls the array column "props", whatever its name in the table is.
      const bool isArray = table_.columns.back().count > 1 && name == "props";
      const auto column =
          isArray ? std::prev(table_.columns.end()) : std::ranges::find(table_.columns, name, &Column::name);
      if (column == table_.columns.end() || (column->count > 1 && !isArray)) {
        Fault(line, name, "there is no such column");
        // The loop goes on so that all wrong names are reported together. places_ then lacks an
        // entry and no longer matches the cells, but Read stops when this method returns false.
        continue;
      }
      const auto place = std::size_t(column - table_.columns.begin());
      if (std::ranges::count(places_, place)) Fault(line, name, "the column is there twice");
      places_.push_back(place);
    }
    if (!std::ranges::count(places_, 0u)) Fault(line, table_.columns[0].name, "the key column is missing");
    FindPrices();
    return faults_.size() == before;
  }

  // In the schema, a price follows its currency.
  void FindPrices() {
    for (std::size_t i = 0; i < places_.size(); ++i) {
      // The price is the next column of the table, wherever it stands in the sheet; a sheet
      // without that column isn't checked.
      const auto price = std::ranges::find(places_, places_[i] + 1);
      if (price == places_.end() || NamedIn(table_.columns[places_[i]]) != NamedThing::Currency) continue;
      const Column& column = table_.columns[*price];
      if (column.kind == ColumnKind::Int && !NamedIn(column)) prices_.emplace_back(i, price - places_.begin());
    }
  }

  std::unique_ptr<MetaDataBase> ReadRow(const Line& line) {
    std::unique_ptr<MetaDataBase> row(table_.create());
    // Goes to the longer of line and heading: missing cells at the end count as empty, and surplus
    // ones are reported unless they are empty.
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
    // Goods would be free for everybody if a cell were cleared by mistake.
    const auto isEmpty = [&line](std::size_t i) { return i >= line.cells.size() || line.cells[i].empty(); };
    for (const auto& [currency, price] : prices_)
      if (!isEmpty(currency) && line.cells[currency] != "0" && isEmpty(price))
        Fault(line, table_.columns[places_[price]].name, "the price is missing; 0 is free");
    return row;
  }

  std::optional<NamedThing> NamedIn(const Column& column) const {
    const std::string name = std::string(table_.name) + "." + std::string(column.name);
    // The binary search needs kNamingColumns sorted by "table.column".
    const auto found = std::ranges::lower_bound(kNamingColumns, std::string_view(name), {}, &NamingColumn::column);
    return found != kNamingColumns.end() && found->column == name ? std::optional(found->names) : std::nullopt;
  }

  void CheckNames(const Line& line, const Column& column, const std::string& cell) {
    const auto names = NamedIn(column);
    if (names == NamedThing::Text && texts_ && !texts_->contains(cell))
      Fault(line, column.name, "\"" + cell + "\" has no text in data/texts");
    if (!names || names == NamedThing::Text) return;
    const RowClass& table = names == NamedThing::Currency ? StdMoney::kClass : StdItem::kClass;
    // Key 0 names nothing and isn't noted. The fault is written now, while line and column are
    // known, and reported only if the row turns out to be missing.
    const auto add = [&](std::int64_t key) {
      if (key)
        references_.push_back(
            {{line.number, std::string(column.name), std::to_string(key) + " is no row of " + std::string(table.name)},
             &table,
             key});
    };
    if (names != NamedThing::Items) return add(ReadNumber<std::int64_t>(cell).value_or(0));
    for (const ItemCount& item : ReadItems(cell)) add(item.id);
  }

  void ReadCell(const Line& line, MetaDataBase& row, std::size_t place, const std::string& cell) {
    const Column& column = table_.columns[place];
    // SetProperty takes any whole number for a Bool; this narrows it to 0 and 1.
    const bool good = row.SetProperty(place, cell) && (column.kind != ColumnKind::Bool || cell == "0" || cell == "1");
    if (!good) return Fault(line, column.name, "\"" + cell + "\" is not " + std::string(KindName(column.kind)));
    if (HoldsDate(column) && !ReadDate(cell))
      Fault(line, column.name, "\"" + cell + "\" is no date like 2024-01-31 18:00:00");
    if (HoldsAmount(column) && row.GetIntProperty(column.name) < 0) Fault(line, column.name, cell + " is less than 0");
    CheckNames(line, column, cell);
    for (const Limit& limit : kLimits)
      if (limit.table == table_.name && limit.column == column.name)
        if (const int value = row.GetIntProperty(column.name); value < limit.least || value > limit.most)
          Fault(line, column.name, cell + ": " + std::string(limit.reason));
  }

  // Groups of numbers, a property id first: "1001:500:0:5 1002:70".
  void ReadArray(const Line& line, MetaDataBase& row, const Column& column, std::string_view cell) {
    // A PairArray keeps its ids as floats, which hold every whole number only up to 2^24 =
    // 16777216; 16777217 would become another id.
    constexpr int kExactInFloat = 1 << 24;
    const std::size_t size = column.kind == ColumnKind::PairArray ? 2 : 4;
    // SetProperty counts the places of an array from the last column on: with 5 columns and 8
    // numbers they are 4 to 11, and `end` is 12.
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
      // A short group still takes its full width: in an IntArray, "1001:500:0:5 1002:70" fills
      // numbers 0 to 3, then 4 and 5.
      first += size;
    }
  }

  const RowClass& table_;
  const std::string sheet_;
  KeyPlaces& keys_;
  const TextIds* texts_;
  std::vector<Reference>& references_;
  std::vector<SheetFault>& faults_;
  std::vector<std::size_t> places_;                          // for each column of the sheet, its index in the table
  std::vector<std::pair<std::size_t, std::size_t>> prices_;  // columns of the sheet: a currency, and the price in it
};

std::vector<std::unique_ptr<MetaDataBase>> Read(const RowClass& table, std::string_view sheet, std::string_view text,
                                                KeyPlaces& keys, const TextIds* texts,
                                                std::vector<Reference>& references, std::vector<SheetFault>& faults) {
  if (!IsUtf8(text)) {
    faults.push_back({0, "", "the text is not UTF-8"});
    return {};
  }
  // The byte order mark would become part of the first column's name, and ReadHeading would refuse
  // it.
  if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
  return SheetReader(table, sheet, keys, texts, references, faults).Read(text);
}

}  // namespace

std::vector<std::unique_ptr<MetaDataBase>> ReadSheet(const RowClass& table, std::string_view text,
                                                     std::vector<SheetFault>& faults) {
  // The references are collected but dropped, since there are no other tables to look in; without
  // texts, text ids aren't checked either.
  KeyPlaces keys;
  std::vector<Reference> references;
  return Read(table, table.name, text, keys, nullptr, references, faults);
}

std::vector<TableRows> ReadSheets(const std::vector<std::filesystem::path>& sheets, std::vector<std::string>& faults,
                                  const TextIds* texts) {
  std::vector<TableRows> tables;
  std::map<const RowClass*, KeyPlaces> keys;
  std::vector<std::vector<Reference>> references;  // of each sheet
  const auto report = [&](const std::filesystem::path& path, const SheetFault& fault) {
    const std::string text = path.string() + ":" + std::to_string(fault.line) + ": " + fault.column +
                             (fault.column.empty() ? "" : ": ") + fault.reason;
    if (!std::ranges::count(faults, text)) faults.push_back(text);  // a line can stand for many rows
  };
  for (const std::filesystem::path& path : sheets) {
    const std::string name = path.filename().string();
    // The table is what stands before the first dot: "StdOther.chat.tsv" belongs to StdOther.
    const RowClass* table = FindRowClass(name.substr(0, name.find('.')));
    std::vector<SheetFault> found;
    // Added also for an unknown table, so that references[i] belongs to sheets[i].
    references.emplace_back();
    if (table)
      tables.push_back({table, Read(*table, name, AsText(GameUtil::GetByteFromFile(path).value_or(Bytes())),
                                    keys[table], texts, references.back(), found)});
    else
      found.push_back({1, "", "there is no table of this name in tables/tables.schema"});
    for (const SheetFault& fault : found) report(path, fault);
  }
  // Only now are the keys of all sheets known. References into a table without a sheet in this
  // call aren't checked, so a few sheets can be read alone.
  for (std::size_t i = 0; i < sheets.size(); ++i)
    for (const auto& [fault, table, key] : references[i])
      if (const auto rows = keys.find(table); rows != keys.end() && !rows->second.contains(std::int32_t(key)))
        report(sheets[i], fault);
  return tables;
}
