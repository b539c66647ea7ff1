#pragma once

#include "base/Guard.h"
#include "protocol/access.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace localserver {

class Lobby;

// Files below data/server, which operators can edit while the server runs: they are read each time.
//
//   for (const DataRow& row : ServerRows(lobby, "start.tsv")) player.Give({row.Number("item"), row.Number("count")});
//   player.Send(TSM_CHARGE_ITEM{.Items = ServerRecords<TChargeItem>(lobby, "charge.tsv")});
struct DataRow : std::map<std::string, std::string, std::less<>> {
  std::string Text(std::string_view column) const;     // empty if there is no such cell
  std::int64_t Number(std::string_view column) const;  // 0 if the cell isn't a number
  float Decimal(std::string_view column) const;        // likewise
};
// The first line contains the columns' names.
std::vector<DataRow> ReadRows(const std::filesystem::path& file);
std::vector<DataRow> ServerRows(const Lobby& lobby, std::string_view file);
// Without surrounding blanks, empty lines and "# …".
std::vector<std::string> ServerLines(const Lobby& lobby, std::string_view file);

// Calls `work` within seconds after each change to the file.
void OnServerFileChange(Lobby& lobby, const std::string& file, std::function<void()> work);
// Unix time of the last change to a file in data/server/web; 0: there is no such file.
std::int64_t ChangeOfPage(const Lobby& lobby, std::string_view page);

// Columns are members of the record, by name; others are ignored. Throws for an invalid cell.
void Fill(proto::AnyRecord record, const DataRow& row);
// Skips rows with an invalid cell, which are logged.
template <class T> std::vector<T> ServerRecords(const Lobby& lobby, std::string_view file) {
  std::vector<T> records;
  for (const DataRow& row : ServerRows(lobby, file))
    if (T record; Guard(file, [&] { Fill(record, row); })) records.push_back(std::move(record));
  return records;
}

}  // namespace localserver
