#pragma once

#include "base/Guard.h"
#include "protocol/access.h"

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace localserver {

class Lobby;

// Files below data/server, which people edit while the server runs: they are read when they are needed.
//
//   for (const DataRow& row : ServerRows(lobby, "start.tsv")) player.Give({row.Number("item"), row.Number("count")});
//   player.Send(TSM_CHARGE_ITEM{.Items = ServerRecords<TChargeItem>(lobby, "charge.tsv")});
struct DataRow : std::map<std::string, std::string, std::less<>> {
  std::string Text(std::string_view column) const;     // empty if there is no such cell
  std::int64_t Number(std::string_view column) const;  // 0 for what is no number
};
std::vector<DataRow> ServerRows(const Lobby& lobby, std::string_view file);  // the first line names the columns
std::vector<std::string> ServerLines(const Lobby& lobby,
                                     std::string_view file);  // without blanks, empty lines and "# …"

// Unix time of the last change of a file in data/server/web; 0: there is no such file.
std::int64_t ChangeOfPage(const Lobby& lobby, std::string_view page);

// Columns are members of the record, by name; others are left to the caller. Throws for a cell that doesn't fit.
void Fill(proto::AnyRecord record, const DataRow& row);
// Skips rows with an invalid cell, which are logged.
template <class T> std::vector<T> ServerRecords(const Lobby& lobby, std::string_view file) {
  std::vector<T> records;
  for (const DataRow& row : ServerRows(lobby, file))
    if (T record; Guard(file, [&] { Fill(record, row); })) records.push_back(std::move(record));
  return records;
}

}  // namespace localserver
