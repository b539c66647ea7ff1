/*
 * Turns sheets written in a test into the published set of tables, by the same path of packed
 * files that a `TableSet` loads from a folder. The constructor parses the sheets, packs them into
 * a temporary folder, publishes the set and removes the folder. The destructor publishes the
 * game's own tables, not the set from before, so these objects shouldn't be nested.
 */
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
//
// All others are empty, or with `TestTables::Others::OfTheGame` as players have them.
class TestTables {
public:
  using Sheet = std::pair<const RowClass*, std::string>;
  enum class Others { Empty, OfTheGame };
  explicit TestTables(const std::vector<Sheet>& sheets, Others others = Others::Empty) {
    std::vector<TableRows> tables;
    if (others == Others::OfTheGame) tables = OfTheGame(sheets);
    for (auto [table, text] : sheets) {
      // Each space becomes a tab, so a cell can't contain a space itself.
      std::ranges::replace(text, ' ', '\t');
      std::vector<SheetFault> faults;
      tables.push_back({table, ReadSheet(*table, text, faults)});
      for (const SheetFault& fault : faults) ADD_FAILURE() << table->name << ":" << fault.line << ": " << fault.reason;
    }
    // The process id keeps tests that run in parallel out of each other's folder.
    const auto folder = std::filesystem::temp_directory_path() / ("tables_" + std::to_string(getpid()));
    GameUtil::CreateFolder(folder);
    for (const ZipEntry& file : PackTables(tables)) GameUtil::SaveByteToFile(folder / file.name, file.data);
    TableSet::Publish(std::make_unique<TableSet>(folder));
    GameUtil::DeleteDirectory(folder);
  }
  ~TestTables() { TableSet::Publish(std::make_unique<TableSet>("build/data/tables")); }
  TestTables(const TestTables&) = delete;
  TestTables& operator=(const TestTables&) = delete;

private:
  static std::vector<TableRows> OfTheGame(const std::vector<Sheet>& without) {
    std::vector<std::filesystem::path> files;
    for (const char* folder :
         {"data/tables", "build/data/weapons", "build/data/vehicles", "build/assets/Maps/Level02_fresh"})
      for (const auto& file : std::filesystem::directory_iterator(folder)) {
        // The table's name is what stands before the first dot. Tables that the test brings itself
        // are left out here, so that none is packed twice.
        const std::string name = file.path().filename().string(), table = name.substr(0, name.find('.'));
        const auto replaces = [&table](const Sheet& one) { return one.first->name == table; };
        if (name.starts_with("Std") && std::ranges::none_of(without, replaces)) files.push_back(file.path());
      }
    std::vector<std::string> faults;
    std::vector<TableRows> tables = ReadSheets(files, faults);
    // Faults fail the test but don't stop it, so all of them are listed.
    for (const std::string& fault : faults) ADD_FAILURE() << fault;
    return tables;
  }
};
