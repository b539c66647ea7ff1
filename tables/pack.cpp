/*
 * Turns rows in memory into the files of a table folder. PackTables goes through kRowClasses,
 * collects the rows of each table from the given sheets, and lets AppendRow add them to the end of
 * one row file that all tables share; the table's index notes where each row landed.
 * MetaDataBase::SerializeFromBytes reads the same row layout back, so both must change together.
 */
#include "tables/pack.h"

#include "tables/files.h"

#include <algorithm>
#include <functional>

namespace {

template <class T> void Append(Bytes& bytes, T value) {
  const auto added = ByteUtil::Write(value);
  bytes.insert(bytes.end(), added.begin(), added.end());
}

void Append(Bytes& bytes, std::string_view text) {
  Append(bytes, std::int32_t(text.size()));
  bytes.insert(bytes.end(), text.begin(), text.end());
}

void AppendValue(Bytes& bytes, const MetaDataBase& row, const Column& column, std::size_t i) {
  switch (column.kind) {
    case ColumnKind::Int: return Append(bytes, row.Member<std::int32_t>(column));
    case ColumnKind::Float: return Append(bytes, row.Member<float>(column));
    case ColumnKind::Bool: return Append(bytes, std::int32_t(row.Member<bool>(column)));
    case ColumnKind::Text: return Append(bytes, std::string_view(row.Member<std::string>(column)));
    case ColumnKind::IntArray: return Append(bytes, (&row.Member<std::int32_t>(column))[i]);
    // The ids at even places are floats in memory but whole numbers in the file;
    // SerializeFromBytes converts them back.
    case ColumnKind::PairArray:
      const float number = (&row.Member<float>(column))[i];
      if (i % 2 == 0)
        Append(bytes, std::int32_t(number));
      else
        Append(bytes, number);
  }
}

// Arrays are at the end of a row, and zeros at the end aren't written: that saves most of the 10 KB of a row in
// StdFightProp.
void AppendRow(Bytes& bytes, const MetaDataBase& row) {
  // `bytes` already holds earlier rows. The key column, whose count is 1, moves this behind them,
  // so the resize cuts only zeros of this row.
  std::size_t used = 0;
  for (const Column& column : row.Class().columns) {
    for (std::size_t i = 0; i < column.count; ++i) {
      const std::size_t start = bytes.size();
      AppendValue(bytes, row, column, i);
      // A single value counts even when it is 0. Of an IntArray 5, 7, 0, 0 the first 8 bytes stay.
      if (column.count == 1 || std::any_of(bytes.begin() + std::ptrdiff_t(start), bytes.end(), std::identity()))
        used = bytes.size();
    }
  }
  bytes.resize(used);
}

}  // namespace

std::vector<ZipEntry> PackTables(std::span<const TableRows> tables) {
  const auto file = [](std::string_view name) { return ZipEntry{std::string(name) + ".bytes", {}}; };
  std::vector<ZipEntry> files;
  ZipEntry manifest = file(MetaDataSerializer::kManifest), rows = file(MetaDataSerializer::kRowFile);
  Append(manifest.data, std::int32_t(kRowClasses.size()));
  for (const RowClass* table : kRowClasses) {
    Append(manifest.data, table->name);
    std::vector<const MetaDataBase*> all;
    for (const TableRows& sheet : tables)
      if (sheet.table == table)
        for (const auto& row : sheet.rows) all.push_back(row.get());
    // The reference holds for this round only: the next emplace_back may move the entries.
    ZipEntry& index = files.emplace_back(file(table->name));
    Append(index.data, std::int32_t(all.size()));
    for (const MetaDataBase* row : all) {
      const std::size_t start = rows.data.size();
      AppendRow(rows.data, *row);
      Append(index.data,
             MetaDataIndexInfo{row->GetProtoID(), std::int32_t(start), std::int32_t(rows.data.size() - start)});
    }
  }
  files.push_back(std::move(manifest));
  files.push_back(std::move(rows));
  return files;
}

std::string PackageVersion(std::span<const ZipEntry> files) {
  Bytes all;
  std::size_t size = 0;
  for (const ZipEntry& file : files) {
    all.insert(all.end(), file.name.begin(), file.name.end());
    all.insert(all.end(), file.data.begin(), file.data.end());
    // The names change the digest but not the size: files with 100 and 28 bytes of data end in
    // "_128".
    size += file.data.size();
  }
  return GameUtil::GetMd5Hash(all) + "_" + std::to_string(size);
}
