#pragma once

#include "base/Files.h"
#include "tables/pack.h"
#include "tables/sheet.h"
#include "tables/store.h"

#include <gtest/gtest.h>

#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <string>
#include <utility>
#include <vector>

// Replaces the game's tables by a test's own while this object exists. Their cells are separated by spaces:
//
//   const TestTables tables({{&StdDrop::kClass, "id drop_id item1 count1\n7 1 2001 5\n"}});
class TestTables {
public:
  using Sheet = std::pair<const RowClass*, std::string>;
  explicit TestTables(const std::vector<Sheet>& sheets) {
    std::vector<TableRows> tables;
    for (auto [table, text] : sheets) {
      std::ranges::replace(text, ' ', '\t');
      std::vector<SheetFault> faults;
      tables.push_back({table, ReadSheet(*table, text, faults)});
      for (const SheetFault& fault : faults) ADD_FAILURE() << table->name << ":" << fault.line << ": " << fault.reason;
    }
    const auto folder = std::filesystem::temp_directory_path() / ("tables_" + std::to_string(getpid()));
    GameUtil::CreateFolder(folder);
    for (const ZipEntry& file : PackTables(tables)) GameUtil::SaveByteToFile(folder / file.name, file.data);
    TableSet::Publish(std::make_unique<TableSet>(folder));
    GameUtil::DeleteDirectory(folder);
  }
  ~TestTables() { TableSet::Publish(std::make_unique<TableSet>("build/data/tables")); }
  TestTables(const TestTables&) = delete;
  TestTables& operator=(const TestTables&) = delete;
};
