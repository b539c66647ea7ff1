#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace localserver {

struct DataRow;

// What the cells of a column in data/server can hold. ServerColumns.cpp declares those of all files, so that each line
// is checked when the file is read, and features needn't: a cell that doesn't fit is logged, and then counts as empty.
struct ServerColumn {
  enum Kind {
    Text,
    Number,    // from `least` to `most`; an empty cell is 0, and must fit, too
    Fraction,  // the same, such as 2.5
    Numbers,   // "1,2|3", each from `least` to `most`
    Items,     // "2001|5,2003|10"
    Day,       // "2027-01-31"
    Word,      // one of `words`, or empty
  };
  std::string_view name;
  Kind kind = Text;
  double least = 0, most = 0;
  bool isNeeded = false;  // it can't be empty
  bool isUnique = false;  // no other line has the same, unless it is empty or 0
  std::vector<std::string_view> words = {};
  // Numbers, except 0, that name something such as a "row of StdItem".
  std::string named{};
  bool (*exists)(std::int64_t number) = nullptr;
};

struct ServerFile {
  std::vector<ServerColumn> columns;
  void (*check)(const DataRow& row) = nullptr;  // reports cells that don't fit to others of their line
};
// Such as "codes.tsv" or "names/English.tsv". Null if it isn't declared.
const ServerFile* DeclaredFile(std::string_view name);
std::vector<std::string> DeclaredFiles();

// Checks the rows of a file. Those with a wrong cell become `faulty`.
void CheckCells(std::vector<DataRow>& rows, const ServerFile& file);

}  // namespace localserver
