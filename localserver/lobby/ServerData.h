#pragma once

#include "base/Guard.h"
#include "base/Number.h"
#include "protocol/access.h"
#include "tables/helpers.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace localserver {

class Lobby;
class Player;

// Files below data/server, which operators can edit while the server runs.
//
//   for (const DataRow& row : ServerRows(lobby, "start.tsv")) player.Give({row.Number("item"), row.Number("count")});
//
// ServerColumns.cpp declares what their cells can hold. When the server starts, and after each change, a line with
// another cell is logged, and left out until it is corrected.
struct DataRow : std::map<std::string, std::string, std::less<>> {
  std::string Text(std::string_view column) const;  // empty if there is no such cell
  // 0 if the cell is empty, or isn't such a number, which is logged.
  template <class T = std::int64_t> T Number(std::string_view column) const {
    const std::string text = Text(column);
    const auto number = ReadNumber<T>(text);
    if (!number && !text.empty()) Report(column, "is no number that fits here");
    return number.value_or(0);
  }
  std::vector<std::int32_t> Ids(std::string_view column) const;  // "1,2|3"; other parts are left out, and logged
  // "2002|5000,1003|1". Empty, and logged, unless it is a list of items that exist.
  std::vector<ItemCount> ItemList(std::string_view column) const;
  // The Unix time at which "2027-01-31" begins, or of another moment of that day. Nothing, and logged, for other texts.
  std::optional<std::int64_t> Day(std::string_view column, std::string_view moment = "00:00:00") const;
  // Logs a cell that can't be used, once until the file changes. For what a declaration can't say.
  void Report(std::string_view column, std::string_view fault) const;

  std::string place;            // file and line
  mutable bool faulty = false;  // a cell has been reported
  std::shared_ptr<std::set<std::string>> told{};
};
// Any file whose first line contains the columns' names. Spreadsheets may have put cells into quotes.
std::vector<DataRow> ReadRows(const std::filesystem::path& file);
std::vector<std::string> ColumnsOf(const std::filesystem::path& file);  // that line
// A file whose cells are declared. With `Kept`, lines with a wrong cell aren't left out: it is empty then, and the line
// `faulty`. For files where a missing line would take something from players, or give it to everybody.
enum class Faulty { LeftOut, Kept };
std::vector<DataRow> CheckedRows(const std::filesystem::path& file, Faulty faulty = Faulty::LeftOut);
std::vector<DataRow> ServerRows(const Lobby& lobby, std::string_view file, Faulty faulty = Faulty::LeftOut);
// False if there is no such file, or its heading is damaged, which is logged.
bool HasColumns(const Lobby& lobby, std::string_view file);
// Without surrounding blanks, empty lines and "# …".
std::vector<std::string> ServerLines(const Lobby& lobby, std::string_view file);

std::filesystem::file_time_type LastChange(const Lobby& lobby, std::string_view file);
// Calls `work` within seconds after each change to the file.
void OnServerFileChange(Lobby& lobby, const std::string& file, std::function<void()> work);
// Unix time of the last change to a file in data/server/web; 0: there is no such file.
std::int64_t ChangeOfPage(const Lobby& lobby, std::string_view page);
// Where the player's client finds a picture of that folder. Clients cache pictures by address, so that of a changed one
// is new.
std::string PictureAddress(const Player& player, std::string_view picture);

// Columns are members of the record, by name; others are ignored. Throws for an invalid cell.
void Fill(proto::AnyRecord record, const DataRow& row);

}  // namespace localserver
