/*
 * Reads tab-separated files into rows, and cells into numbers, lists and days. ReadSheet splits a
 * text into heading and rows, CheckSheet compares them with the declared columns, and CheckedSheet
 * keeps the result until the text changes. CheckedRows and ServerRows hand out copies of it, while
 * ReadRows and ColumnsOf do without declarations and read anew each time. Copies of a row share
 * its set of reports, so a fault that is only found when a feature reads the cell isn't logged
 * again and again.
 */
#include "localserver/lobby/ServerData.h"

#include "base/Files.h"
#include "base/Format.h"
#include "base/Split.h"
#include "localserver/World.h"
#include "localserver/lobby/ServerColumns.h"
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
  // Comes before the test below, so that a fault that was logged earlier still marks this row.
  faulty = true;
  // The key is the column and the fault, not the cell's text. A row without a set logs each time.
  if (told && !told->insert(Format("{0}: {1}", column, fault)).second) return;
  ReportException(place, Format("{0}: \"{1}\" {2}", column, Text(column), fault));
}

namespace {

// A spreadsheet puts cells with commas or quotes into quotes: "Players who say ""hello"", …".
std::string Unquoted(std::string_view cell) {
  cell = Trimmed(cell);
  // A lone quote would be both the beginning and the end, hence the test of the size.
  if (cell.size() < 2 || !cell.starts_with('"') || !cell.ends_with('"')) return std::string(cell);
  std::string text;
  // Runs between the outer quotes. Of a doubled quote one is taken and the other skipped: "a""b"
  // becomes a"b.
  for (std::size_t i = 1; i + 1 < cell.size(); ++i) {
    text += cell[i];
    if (cell[i] == '"' && cell[i + 1] == '"' && i + 2 < cell.size()) ++i;
  }
  return text;
}

// take(line, number)
template <class F> void ForEachLine(std::string_view text, F&& take) {
  // Lines that are passed over count as well, so that the number is the one an editor shows.
  int number = 0;
  ForEachPart(text, "\n", [&](std::string_view line) {
    ++number;
    const std::string_view begin = Trimmed(line);
    // A spreadsheet may have quoted a note, too, hence the second form. `take` gets the untrimmed
    // line, as tabs at its ends separate empty cells.
    if (!begin.empty() && !begin.starts_with("#") && !begin.starts_with("\"#")) take(line, number);
  });
}
// A missing file counts as empty. An unreadable one is an error: new players would begin with nothing.
std::string TextOfFile(const std::filesystem::path& path) {
  if (std::filesystem::exists(path) && !std::ifstream(path)) throw std::runtime_error("can't read " + path.string());
  return GameUtil::GetStringFromFile(path);
}

struct Sheet {
  std::string text;  // the whole file
  std::vector<std::string> columns;
  std::vector<DataRow> rows;
  bool isWhole = false;  // it has all columns that it needs
};

Sheet ReadSheet(const std::filesystem::path& file, std::string text) {
  Sheet sheet{.text = std::move(text)};
  ForEachLine(sheet.text, [&](std::string_view line, int number) {
    std::vector<std::string> cells;
    ForEachPart(line, "\t", [&](std::string_view cell) { cells.push_back(Unquoted(cell)); });
    if (sheet.columns.empty()) {
      // This only logs a hint. The heading is still taken, as a single column.
      if (cells.size() == 1 && cells[0].find(' ') != cells[0].npos)
        ReportException(Format("{0}:{1}", file.string(), number),
                        "the columns must be separated by tabs, not by spaces");
      return sheet.columns.swap(cells);
    }
    if (std::ranges::all_of(cells, &std::string::empty)) return;  // a spreadsheet's empty line
    DataRow& row = sheet.rows.emplace_back();
    row.place = Format("{0}:{1}", file.string(), number);
    // New at each reading, so after a change to the file a fault that is still there is logged
    // again.
    row.told = std::make_shared<std::set<std::string>>();
    if (cells.size() > sheet.columns.size()) ReportException(row.place, "has more cells than there are columns");
    // If a line has fewer cells than the heading, the last columns are absent from the row, and
    // Text returns an empty string for them.
    for (std::size_t i = 0; i < std::min(sheet.columns.size(), cells.size()); ++i) row[sheet.columns[i]] = cells[i];
  });
  return sheet;
}

// The name under which the file is declared: with its folder, if that is "names".
std::string DeclaredName(const std::filesystem::path& file) {
  const std::string folder = file.parent_path().filename().string(), name = file.filename().string();
  return folder == "names" ? folder + "/" + name : name;
}

void CheckSheet(Sheet& sheet, const std::filesystem::path& file) {
  const ServerFile* const declared = DeclaredFile(DeclaredName(file));
  // For a file without a declaration, a heading is enough, and its cells aren't checked.
  sheet.isWhole = !sheet.columns.empty();
  if (!declared) return;
  // An absent number counts as 0, so a `least` above 0 makes a column as necessary as `isNeeded`
  // does: aim.tsv must have "rank", which begins at 1.
  for (const ServerColumn& column : declared->columns)
    if ((column.isNeeded || column.least > 0) && !std::ranges::count(sheet.columns, column.name)) {
      if (!sheet.text.empty()) ReportException(file.string(), Format("has no column \"{0}\"", column.name));
      sheet.isWhole = false;
    }
  if (sheet.isWhole) return CheckCells(sheet.rows, *declared);
  // Each line would fail for the same missing column, so they are only marked, without a report
  // for each. By default CheckedRows then returns none of them.
  for (const DataRow& row : sheet.rows) row.faulty = true;
}

// A file is only checked again after it has changed, so that each fault is logged once.
const Sheet& CheckedSheet(const std::filesystem::path& file) {
  static std::map<std::filesystem::path, Sheet> known;
  // The file is read at each call; an unchanged text only saves splitting and checking it.
  std::string text = TextOfFile(file);
  const auto found = known.find(file);
  if (found != known.end() && found->second.text == text) return found->second;
  // Replaces the old sheet in place, so a reference from an earlier call shows the new rows from
  // then on.
  Sheet& sheet = known[file] = ReadSheet(file, std::move(text));
  CheckSheet(sheet, file);
  return sheet;
}

}  // namespace

std::vector<ItemCount> DataRow::ItemList(std::string_view column) const {
  const std::string text = Text(column);
  if (text.empty()) return {};
  const auto items = ReadItems(text);
  const bool exist = std::ranges::all_of(
      items, [](const ItemCount& item) { return item.count > 0 && GetMetaData<StdItem>(int(item.id)); });
  // "2002|5000,1003|1" has one comma, so two items are expected. A single bad part discards the
  // whole list, while Ids returns what it could read.
  if (exist && std::ssize(items) == 1 + std::ranges::count(text, ',')) return items;
  Report(column, "is no list of existing items like 2002|5000,1003|1");
  return {};
}

std::vector<std::int32_t> DataRow::Ids(std::string_view column) const {
  const std::string text = Text(column);
  const auto ids = ReadIds(text);
  // Both separators count: "1,2|3" has two, so three numbers are expected.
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
  // The epoch of the file clock needn't be that of Unix, hence the conversion to the system clock
  // first.
  return std::chrono::duration_cast<std::chrono::seconds>(std::chrono::file_clock::to_sys(change).time_since_epoch())
      .count();
}
std::string PictureAddress(const Player& player, std::string_view picture) {
  return Format("{0}/{1}?{2}", player.lobby.WebAddress(player.role), picture, ChangeOfPage(player.lobby, picture));
}

std::vector<std::string> ServerLines(const Lobby& lobby, std::string_view file) {
  std::vector<std::string> lines;
  // The line is unquoted as if it were one cell, so tabs within it remain.
  ForEachLine(TextOfFile(lobby.world.options.data / file),
              [&](std::string_view line, int) { lines.push_back(Unquoted(line)); });
  return lines;
}

std::vector<DataRow> ReadRows(const std::filesystem::path& file) { return ReadSheet(file, TextOfFile(file)).rows; }
std::vector<std::string> ColumnsOf(const std::filesystem::path& file) {
  return ReadSheet(file, TextOfFile(file)).columns;
}

std::vector<DataRow> CheckedRows(const std::filesystem::path& file, Faulty faulty) {
  // A copy, so that leaving lines out doesn't remove them from the kept sheet.
  std::vector<DataRow> rows = CheckedSheet(file).rows;
  if (faulty == Faulty::LeftOut) std::erase_if(rows, [](const DataRow& row) { return row.faulty; });
  return rows;
}
std::vector<DataRow> ServerRows(const Lobby& lobby, std::string_view file, Faulty faulty) {
  return CheckedRows(lobby.world.options.data / file, faulty);
}
bool HasColumns(const Lobby& lobby, std::string_view file) {
  return CheckedSheet(lobby.world.options.data / file).isWhole;
}

std::filesystem::file_time_type LastChange(const Lobby& lobby, std::string_view file) {
  std::error_code missing;
  // For a missing file this returns the smallest file time, so creating or deleting the file
  // counts as a change, too.
  return std::filesystem::last_write_time(lobby.world.options.data / file, missing);
}

void OnServerFileChange(Lobby& lobby, const std::string& file, std::function<void()> work) {
  constexpr double kInterval = 5;  // s
  lobby.schedule.Every(kInterval, [&lobby, file, work = std::move(work), known = LastChange(lobby, file)]() mutable {
    // `known` is updated before `work` runs, so if that throws, it isn't called again for the same
    // change. Several changes between two looks lead to one call.
    if (const auto now = LastChange(lobby, file); std::exchange(known, now) != now) work();
  });
}

void Fill(proto::AnyRecord record, const DataRow& row) {
  for (const proto::Field& field : record.type->fields) {
    const std::string text = row.Text(field.name);
    // The field keeps the value it has in the record.
    if (text.empty()) continue;
    // The argument only tells the type as which the text is read.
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
      // Only "1" is true. Any other text is false and doesn't throw.
      case proto::Kind::Bool: proto::SetValue(record, text == "1", field.number); break;
      case proto::Kind::Text: proto::SetValue(record, text, field.number); break;
      // Reached only if the cell isn't empty, so a column for such a field does no harm while it
      // has no text.
      default:
        throw std::runtime_error(std::string(record.type->name) + "." + field.name + " can't be read from a file");
    }
  }
}

}  // namespace localserver
