#include "localserver/lobby/ServerData.h"

#include "base/Files.h"
#include "base/Number.h"
#include "base/Split.h"
#include "localserver/World.h"
#include "protocol/tables.h"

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
std::int64_t DataRow::Number(std::string_view column) const {
  return ReadNumber<std::int64_t>(Text(column)).value_or(0);
}
float DataRow::Decimal(std::string_view column) const { return ReadNumber<float>(Text(column)).value_or(0); }

namespace {
template <class F> void ForEachLine(const std::filesystem::path& path, F&& take) {
  // A missing file counts as empty. An unreadable one is an error: new players would begin with nothing.
  if (std::filesystem::exists(path) && !std::ifstream(path)) throw std::runtime_error("can't read " + path.string());
  ForEachPart(GameUtil::GetStringFromFile(path), "\r\n", [&](std::string_view line) {
    if (!Trimmed(line).empty() && !line.starts_with("#")) take(line);
  });
}
}  // namespace

std::int64_t ChangeOfPage(const Lobby& lobby, std::string_view page) {
  std::error_code error;
  const auto change = std::filesystem::last_write_time(lobby.world.options.data / "web" / page, error);
  if (error) return 0;
  return std::chrono::duration_cast<std::chrono::seconds>(std::chrono::file_clock::to_sys(change).time_since_epoch())
      .count();
}

std::vector<std::string> ServerLines(const Lobby& lobby, std::string_view file) {
  std::vector<std::string> lines;
  ForEachLine(lobby.world.options.data / file, [&](std::string_view line) { lines.emplace_back(Trimmed(line)); });
  return lines;
}

std::vector<DataRow> ReadRows(const std::filesystem::path& file) {
  std::vector<DataRow> rows;
  std::vector<std::string> columns;
  ForEachLine(file, [&](std::string_view line) {
    std::vector<std::string> cells;
    ForEachPart(line, "\t", [&](std::string_view cell) { cells.emplace_back(Trimmed(cell)); });
    if (columns.empty()) return columns.swap(cells);
    DataRow& row = rows.emplace_back();
    for (std::size_t i = 0; i < std::min(columns.size(), cells.size()); ++i) row[columns[i]] = cells[i];
  });
  return rows;
}

std::vector<DataRow> ServerRows(const Lobby& lobby, std::string_view file) {
  return ReadRows(lobby.world.options.data / file);
}

void OnServerFileChange(Lobby& lobby, const std::string& file, std::function<void()> work) {
  constexpr double kInterval = 5;  // s
  const auto changeTime = [path = lobby.world.options.data / file] {
    std::error_code missing;
    return std::filesystem::last_write_time(path, missing);
  };
  lobby.Every(kInterval, [changeTime, work = std::move(work), known = changeTime()]() mutable {
    if (const auto now = changeTime(); std::exchange(known, now) != now) work();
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
