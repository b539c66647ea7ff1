#pragma once

#include "base/Archive.h"
#include "tables/row_class.h"

#include <memory>
#include <span>
#include <string>
#include <vector>

// Rows of one table, to be packed in this order. A table may come several times.
struct TableRows {
  const RowClass* table;
  std::vector<std::unique_ptr<MetaDataBase>> rows;
};

// The files of an installed table folder. Every table has an index, also an empty one.
std::vector<ZipEntry> PackTables(std::span<const TableRows> tables);

// Tells the content apart from any other, and its size: "<digest>_<bytes>".
std::string PackageVersion(std::span<const ZipEntry> files);
