#pragma once

#include "tables/pack.h"
#include "tables/row_class.h"

#include <filesystem>
#include <memory>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// A sheet is a table as people write it: text with tabs between the cells, as every spreadsheet saves it.
//
//   # what starts with # is a comment
//   id      name    move_speed
//   110024  Lynx    14.5
//
// The first line names the columns, in any order; those left out, and empty cells, are 0 or empty. A cell with tabs,
// line breaks or a quotation mark at its start needs quotation marks. Dates are written 2024-01-31 18:00:00.
//
// The two tables with arrays have a column `props` in their place: "1001:1.5 1002:0.1" in StdFightConvert,
// "1001:500 1002:70:0:5" (property, basic, percent, added) in StdFightProp.
//
// A line can stand for a run of rows:
//
//   stdfightpropid          props
//   41010001..41010020      10:800+400     20 rows; property 10 begins at 800 and grows by 400 a row
//   41010100..41010500+100  1:-5-2.5       5 rows, 100 apart: -5, -8, -10 …, rounded where the column has whole numbers
//
// "1000+3000+2000" grows by 3000, then by 5000, then by 7000: 1000, 4000, 9000, 16000. Texts are the same in all rows.
//
// A table may have several sheets, so that each feature has its own: StdItem.tsv and StdItem.paint.tsv.

struct SheetFault {
  std::size_t line;
  std::string column, reason;
};

// The rows in the order of their lines. What is wrong goes to `faults`; then the rows are of no use.
std::vector<std::unique_ptr<MetaDataBase>> ReadSheet(const RowClass& table, std::string_view text,
                                                     std::vector<SheetFault>& faults);

// Columns whose cells name something else, as tables/tables.schema marks them.
enum class NamedThing : std::uint8_t { Text, Item, Currency, Items };
struct NamingColumn {
  std::string_view column;  // "StdItem.item_name"
  NamedThing names;
};
extern const std::span<const NamingColumn> kNamingColumns;  // sorted

// The rows of several files, for PackTables. Errors are reported as compilers do: "data/tables/StdItem.tsv:12: price:
// …". Items and currencies must exist, if the files contain their tables, and texts, if their ids are given.
using TextIds = std::set<std::string, std::less<>>;
std::vector<TableRows> ReadSheets(const std::vector<std::filesystem::path>& sheets, std::vector<std::string>& faults,
                                  const TextIds* texts = nullptr);
