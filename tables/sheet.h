#pragma once

#include "tables/row_class.h"

#include <memory>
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
// line breaks or a quotation mark at its start stands in quotation marks. Dates are written 2024-01-31 18:00:00.
//
// The two tables with arrays have a column `props` in their place: "1001:1.5 1002:0.1" in StdFightConvert,
// "1001:500 1002:70:0:5" (property, basic, percent, added) in StdFightProp.

struct SheetFault {
  std::size_t line;
  std::string column, reason;
};

// The rows in the order of their lines. What is wrong goes to `faults`; then the rows are of no use.
std::vector<std::unique_ptr<MetaDataBase>> ReadSheet(const RowClass& table, std::string_view text,
                                                     std::vector<SheetFault>& faults);
