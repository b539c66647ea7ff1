#include "tables/pack.h"

#include "tables/files.h"

#include <algorithm>

namespace {

template <class T> void Append(Bytes& bytes, T value) {
  const auto added = ByteUtil::Write(value);
  bytes.insert(bytes.end(), added.begin(), added.end());
}

void Append(Bytes& bytes, std::string_view text) {
  Append(bytes, std::int32_t(text.size()));
  bytes.insert(bytes.end(), text.begin(), text.end());
}

void AppendRow(Bytes& bytes, const MetaDataBase& row) {
  for (const Column& column : row.Class().columns) {
    for (std::size_t i = 0; i < column.count; ++i) {
      switch (column.kind) {
        case ColumnKind::Int: Append(bytes, row.Member<std::int32_t>(column)); break;
        case ColumnKind::Float: Append(bytes, row.Member<float>(column)); break;
        case ColumnKind::Bool: Append(bytes, std::int32_t(row.Member<bool>(column))); break;
        case ColumnKind::Text: Append(bytes, std::string_view(row.Member<std::string>(column))); break;
        case ColumnKind::IntArray: Append(bytes, (&row.Member<std::int32_t>(column))[i]); break;
        case ColumnKind::PairArray: {
          const float number = (&row.Member<float>(column))[i];
          if (i % 2 == 0) Append(bytes, std::int32_t(number));
          else Append(bytes, number);
        }
      }
    }
  }
}

}  // namespace

std::vector<ZipEntry> PackTables(std::span<const TableRows> tables) {
  const auto file = [](std::string_view name) { return ZipEntry{std::string(name) + ".bytes", {}}; };
  std::vector<ZipEntry> files;
  ZipEntry manifest = file(MetaDataSerializer::kManifest), rows = file(MetaDataSerializer::kRowFile);
  Append(manifest.data, std::int32_t(kRowClasses.size()));
  for (const RowClass* table : kRowClasses) {
    Append(manifest.data, table->name);
    const auto sheet = std::ranges::find(tables, table, &TableRows::table);
    ZipEntry& index = files.emplace_back(file(table->name));
    Append(index.data, std::int32_t(sheet == tables.end() ? 0 : sheet->rows.size()));
    if (sheet == tables.end()) continue;
    for (const auto& row : sheet->rows) {
      const std::size_t start = rows.data.size();
      AppendRow(rows.data, *row);
      Append(index.data, MetaDataIndexInfo{row->GetProtoID(), std::int32_t(start), std::int32_t(rows.data.size() - start)});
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
    size += file.data.size();
  }
  return GameUtil::GetMd5Hash(all) + "_" + std::to_string(size);
}
