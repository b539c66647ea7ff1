#include "localserver/lobby/ServerData.h"

#include "base/Files.h"
#include "base/Format.h"
#include "base/Split.h"
#include "localserver/World.h"
#include "protocol/tables.h"
#include "tables/rows_item.h"
#include "tables/store.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <stdexcept>
#include <utility>

namespace localserver {

std::string DataRow::Text(std::string_view column) const {
  const auto cell = find(column);
  return cell == end() ? std::string() : cell->second;
}
void DataRow::Report(std::string_view column, std::string_view fault) const {
  faulty = true;
  ReportException(place, Format("{0}: \"{1}\" {2}", column, Text(column), fault));
}

namespace {

// take(line, number)
template <class F> void ForEachLine(const std::filesystem::path& path, F&& take) {
  // A missing file counts as empty. An unreadable one is an error: new players would begin with nothing.
  if (std::filesystem::exists(path) && !std::ifstream(path)) throw std::runtime_error("can't read " + path.string());
  int number = 0;
  ForEachPart(GameUtil::GetStringFromFile(path), "\n", [&](std::string_view line) {
    ++number;
    if (!Trimmed(line).empty() && !line.starts_with("#")) take(line, number);
  });
}

}  // namespace

std::vector<ItemCount> DataRow::ItemList(std::string_view column) const {
  const std::string text = Text(column);
  if (text.empty()) return {};
  const auto items = ReadItems(text);
  const bool exist = std::ranges::all_of(
      items, [](const ItemCount& item) { return item.count > 0 && GetMetaData<StdItem>(int(item.id)); });
  if (exist && std::ssize(items) == 1 + std::ranges::count(text, ',')) return items;
  Report(column, "is no list of existing items like 2002|5000,1003|1");
  return {};
}

std::vector<std::int32_t> DataRow::Ids(std::string_view column) const {
  const std::string text = Text(column);
  const auto ids = ReadIds(text);
  const auto parts = 1 + std::ranges::count_if(text, [](char one) { return one == '|' || one == ','; });
  if (std::ssize(ids) != parts && !text.empty()) Report(column, "is no list of numbers like 1,2");
  return ids;
}

std::optional<std::int64_t> DataRow::Day(std::string_view column, std::string_view moment) const {
  const std::string text = Text(column);
  const auto day = ReadDate(Format("{0} {1}", text, moment));
  if (!day && !text.empty()) Report(column, "is no day like 2027-01-31");
  return day;
}

std::int64_t ChangeOfPage(const Lobby& lobby, std::string_view page) {
  std::error_code error;
  const auto change = std::filesystem::last_write_time(lobby.world.options.data / "web" / page, error);
  if (error) return 0;
  return std::chrono::duration_cast<std::chrono::seconds>(std::chrono::file_clock::to_sys(change).time_since_epoch())
      .count();
}
std::string PictureAddress(const Player& player, std::string_view picture) {
  return Format("{0}/{1}?{2}", player.lobby.WebAddress(player.role), picture, ChangeOfPage(player.lobby, picture));
}

std::vector<std::string> ServerLines(const Lobby& lobby, std::string_view file) {
  std::vector<std::string> lines;
  ForEachLine(lobby.world.options.data / file, [&](std::string_view line, int) { lines.emplace_back(Trimmed(line)); });
  return lines;
}

std::vector<DataRow> ReadRows(const std::filesystem::path& file) {
  std::vector<DataRow> rows;
  std::vector<std::string> columns;
  ForEachLine(file, [&](std::string_view line, int number) {
    std::vector<std::string> cells;
    ForEachPart(line, "\t", [&](std::string_view cell) { cells.emplace_back(Trimmed(cell)); });
    if (columns.empty()) {
      if (cells.size() == 1 && cells[0].find(' ') != cells[0].npos)
        ReportException(Format("{0}:{1}", file.string(), number),
                        "the columns must be separated by tabs, not by spaces");
      return columns.swap(cells);
    }
    DataRow& row = rows.emplace_back();
    row.place = Format("{0}:{1}", file.string(), number);
    if (cells.size() > columns.size()) ReportException(row.place, "has more cells than there are columns");
    for (std::size_t i = 0; i < std::min(columns.size(), cells.size()); ++i) row[columns[i]] = cells[i];
  });
  return rows;
}

std::vector<DataRow> ServerRows(const Lobby& lobby, std::string_view file) {
  return ReadRows(lobby.world.options.data / file);
}

std::filesystem::file_time_type LastChange(const Lobby& lobby, std::string_view file) {
  std::error_code missing;
  return std::filesystem::last_write_time(lobby.world.options.data / file, missing);
}

void OnServerFileChange(Lobby& lobby, const std::string& file, std::function<void()> work) {
  constexpr double kInterval = 5;  // s
  lobby.Every(kInterval, [&lobby, file, work = std::move(work), known = LastChange(lobby, file)]() mutable {
    if (const auto now = LastChange(lobby, file); std::exchange(known, now) != now) work();
  });
}

void Fill(proto::AnyRecord record, const DataRow& row) {
  for (const proto::Field& field : record.type->fields) {
    const std::string text = row.Text(field.name);
    if (text.empty()) continue;
    const auto number = [&]<class T>(T) {
      const auto value = ReadNumber<T>(text);
      if (!value) throw std::runtime_error(std::string(record.type->name) + "." + field.name + " can't be " + text);
      proto::SetValue(record, *value, field.number);
    };
    switch (field.kind) {
      case proto::Kind::Uint32: number(std::uint32_t()); break;
      case proto::Kind::Int32: number(std::int32_t()); break;
      case proto::Kind::Uint64: number(std::uint64_t()); break;
      case proto::Kind::Int64: number(std::int64_t()); break;
      case proto::Kind::Float: number(float()); break;
      case proto::Kind::Bool: proto::SetValue(record, text == "1", field.number); break;
      case proto::Kind::Text: proto::SetValue(record, text, field.number); break;
      default:
        throw std::runtime_error(std::string(record.type->name) + "." + field.name + " can't be read from a file");
    }
  }
}

}  // namespace localserver
