/*
 * Packs random rows of all row classes, reads them back through a TableSet and compares cell by
 * cell; a second test covers the version text. RandomRow fills a row by place, and Values lists
 * its cells for the comparison.
 */
#include "tables/pack.h"

#include "base/Files.h"
#include "tables/store.h"

#include <gtest/gtest.h>

#include <unistd.h>

#include <random>

namespace {

std::unique_ptr<MetaDataBase> RandomRow(const RowClass& table, int id, std::mt19937& random) {
  std::unique_ptr<MetaDataBase> row(table.create());
  // The last column may be an array that takes one place per element: an id and an array of 912
  // make 2 - 1 + 912 = 913 places.
  const std::size_t places = table.columns.size() - 1 + table.columns.back().count;
  // About a third of the cells keep their default. The others get a number from -50,000 to 49,999
  // or, one time in three, 1, the value that a flag reads as true.
  for (std::size_t place = 1; place < places; ++place)
    if (random() % 3) row->SetProperty(place, std::to_string(random() % 3 ? int(random() % 100'000) - 50'000 : 1));
  row->SetProperty(0, std::to_string(id));
  return row;
}

std::vector<ColumnValue> Values(const MetaDataBase& row) {
  std::vector<ColumnValue> values;
  for (const Column& column : row.Class().columns) {
    values.push_back(row.GetProperty(column.name));
    // GetProperty finds an array's elements only by their numbered names and gives an empty value
    // for the array's own name.
    for (std::size_t i = 0; column.count > 1 && i < column.count; ++i)
      values.push_back((&row.Member<std::int32_t>(column))[i]);  // compares the bits, so it works for both types
  }
  return values;
}

TEST(Pack, RowsOfEveryTableComeBack) {
  const auto folder = std::filesystem::temp_directory_path() / ("pack_" + std::to_string(getpid()));
  GameUtil::CreateFolder(folder);
  // The fixed seed gives the same rows in each run.
  std::mt19937 random(1);
  std::vector<TableRows> tables;
  for (const RowClass* table : kRowClasses) {
    tables.push_back({table, {}});
    for (int id = 1; id <= 3; ++id) tables.back().rows.push_back(RandomRow(*table, id, random));
  }
  const auto files = PackTables(tables);
  for (const ZipEntry& file : files) GameUtil::SaveByteToFile(folder / file.name, file.data);
  TableSet set(folder);
  for (const TableRows& table : tables) {
    for (const auto& row : table.rows) {
      const MetaDataBase* read = set.GetMetaData(*table.table, row->GetProtoID());
      ASSERT_TRUE(read);
      EXPECT_EQ(Values(*read), Values(*row)) << table.table->name;
    }
  }
  GameUtil::DeleteDirectory(folder);
}

TEST(Pack, VersionContainsHashAndSize) {
  std::vector<ZipEntry> files{{"a", {1, 2}}, {"b", {3}}};
  const std::string version = PackageVersion(files);
  EXPECT_TRUE(version.ends_with("_3"));
  EXPECT_EQ(PackageVersion(files), version);
  // The size stays at 3 bytes, so only the hash can change the version.
  files[1].data[0] = 4;
  EXPECT_NE(PackageVersion(files), version);
}

}  // namespace
