/*
 * Checks how a TableSet opens a folder, finds and decodes rows, and behaves when files are
 * replaced or damaged. The fixture packs four StdOther rows; tests then overwrite single files
 * with numbers of their own. An index file holds a row count and, for each row, its id, offset and
 * length within TarskWar, where the row bytes stand. The reload test also uses the published set,
 * which is global, so the fixture clears it.
 */
#include "tables/store.h"

#include "base/Files.h"
#include "tables/files.h"
#include "tables/pack.h"
#include "tables/rows_general.h"
#include "tables/rows_vehicle.h"

#include <gtest/gtest.h>

#include <unistd.h>

namespace {

struct Store : testing::Test {
  Store() {
    std::vector<TableRows> tables(1);
    tables[0].table = &StdOther::kClass;
    // The ids aren't sorted, so a range that sorted them would be noticed.
    for (const int id : {10, 20, 30, -5}) {
      auto row = std::make_unique<StdOther>();
      row->ID = id;
      row->type_string = std::to_string(id);
      tables[0].rows.push_back(std::move(row));
    }
    GameUtil::CreateFolder(folder);
    for (const ZipEntry& file : PackTables(tables)) GameUtil::SaveByteToFile(folder / file.name, file.data);
  }
  ~Store() override {
    TableSet::Publish(nullptr);
    GameUtil::DeleteDirectory(folder);
  }

  std::filesystem::path File(std::string_view name) const { return MetaDataSerializer::FilePath(folder, name); }
  // Replaces a whole file with 32-bit numbers, which is enough to write an index, a manifest or
  // row data by hand.
  void Write(std::string_view name, std::initializer_list<std::int32_t> words) const {
    Bytes bytes;
    for (const auto word : words)
      for (const auto byte : ByteUtil::Write(word)) bytes.push_back(byte);
    ASSERT_TRUE(GameUtil::SaveByteToFile(File(name), bytes));
  }
  static std::vector<int> Ids(RowRange<StdOther> rows) {
    std::vector<int> ids;
    for (const StdOther& row : rows) ids.push_back(row.ID);
    return ids;
  }

  const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("store_" + std::to_string(getpid()));
};

TEST_F(Store, DecodesARowOnceAndKeepsTheOrderOfFirstUse) {
  TableSet tables(folder);
  const StdOther* thirty = tables.GetMetaData<StdOther>(30);
  ASSERT_TRUE(thirty);
  EXPECT_EQ(thirty->type_string, "30");
  EXPECT_EQ(tables.GetMetaData<StdOther>(30), thirty);
  EXPECT_EQ(tables.GetMetaData<StdOther>(31), nullptr);
  EXPECT_TRUE(tables.GetMetaData<StdOther>(10));
  // Rows 30 and 10 were looked up first and lead; walking the range then adds 20 and -5 in file
  // order.
  EXPECT_EQ(Ids(tables.GetMetaDataMap<StdOther>()), (std::vector{30, 10, 20, -5}));
  EXPECT_EQ(&tables.GetMetaDataMap<StdOther>().front(), thirty);
  EXPECT_TRUE(tables.GetMetaDataMap<StdVehicle>().empty());
}

TEST_F(Store, TakesComposedIds) {
  TableSet tables(folder);
  // Ids are passed in 64 bits. 0xFFFFFFFB has the same 32 bits as -5 and finds that row, but
  // numbers outside both 32-bit ranges must not be cut down to 10.
  EXPECT_EQ(tables.GetMetaData<StdOther>(0xFFFFFFFB), tables.GetMetaData<StdOther>(-5));
  EXPECT_EQ(tables.GetMetaData<StdOther>((1LL << 32) + 10), nullptr);
  EXPECT_EQ(tables.GetMetaData<StdOther>(-(1LL << 32) + 10), nullptr);
}

TEST_F(Store, KeepsOldRowsAfterAReload) {
  EXPECT_EQ(GetMetaData<StdOther>(10), nullptr);  // before the first load
  EXPECT_TRUE(GetMetaDataMap<StdOther>().empty());
  TableSet::Publish(std::make_unique<TableSet>(folder));
  TableSet* old = TableSet::Game();
  const StdOther* ten = GetMetaData<StdOther>(10);
  // Deletes the file before writing a new one: the old set can go on reading a deleted file that
  // it holds, whereas writing into it would change the bytes under its rows.
  GameUtil::DeleteFile(File("TarskWar"));
  Write("TarskWar", {10, 5, 0, 0});
  // One row with id 10 at offset 0 and 16 bytes long, the four numbers just written.
  Write("StdOther", {1, 10, 0, 16});
  TableSet::Publish(std::make_unique<TableSet>(folder));
  EXPECT_EQ(ten->type_string, "10");
  EXPECT_EQ(GetMetaData<StdOther>(10)->type_int, 5);
  EXPECT_EQ(old->GetMetaData<StdOther>(20)->type_string, "20");  // from the file that was deleted in the meantime
}

TEST_F(Store, UnreadableRowsAreMissingAndTheOthersLoad) {
  // Row 10 gets 6 bytes, a key and half a number. Row 20 gets none, so its ID stays 0. Row 30 gets
  // the first 4 bytes of the data, which are the key 10 of the packed row.
  Write("StdOther", {3, 10, 0, 6, 20, 0, 0, 30, 0, 4});
  TableSet tables(folder);
  EXPECT_EQ(tables.GetMetaData<StdOther>(10), nullptr);  // the data end within a number
  // an empty row, and one that only has its key
  EXPECT_EQ(Ids(tables.GetMetaDataMap<StdOther>()), (std::vector{0, 10}));
}

TEST_F(Store, ADuplicateIdKeepsItsPlaceAndTheLastRow) {
  // The first entry for id 1 is an empty row whose ID would be 0, the last one reads the key 10
  // from the data.
  Write("StdOther", {3, 1, 0, 0, 2, 0, 0, 1, 0, 4});
  TableSet tables(folder);
  EXPECT_EQ(tables.GetMetaData<StdOther>(1)->ID, 10);
  EXPECT_EQ(tables.GetMetaDataMap<StdOther>().size(), 2u);
}

TEST_F(Store, RefusesDamagedFiles) {
  // Opening the set has to throw; the damage may not wait for the first lookup.
  const auto refuses = [&](std::string_view name, std::initializer_list<std::int32_t> words) {
    Write(name, words);
    EXPECT_THROW(TableSet{folder}, std::runtime_error);
  };
  // Kept so that the index is whole again before the test turns to the other files.
  const Bytes index = *GameUtil::GetByteFromFile(File("StdOther"));
  // A count of two billion with only 12 bytes behind it; the count has to be compared with the
  // file's size.
  refuses("StdOther", {2'000'000'000, 1, 0, 0});
  refuses("StdOther", {-1});
  refuses("StdOther", {1, 1, 1 << 20, 4});
  refuses("StdOther", {1, 1, -4, 4});
  refuses("StdOther", {1, 1, 4, -4});
  refuses("StdOther", {});
  GameUtil::SaveByteToFile(File("StdOther"), index);
  EXPECT_NO_THROW(TableSet{folder});
  GameUtil::DeleteFile(File("TarskWar"));
  EXPECT_THROW(TableSet{folder}, std::runtime_error);
  refuses("manifest", {2'000'000'000});
  refuses("manifest", {});
  // A manifest that lists no tables opens even though TarskWar is still missing.
  Write("manifest", {0});
  EXPECT_NO_THROW(TableSet{folder});
}

TEST_F(Store, TakesManifestsOfOtherGames) {
  // One table without a row class, one named twice, and one whose index file is deleted below.
  // None of them may keep StdOther from loading.
  const std::string_view names[] = {"StdOther", "StdOfALaterGame", "StdOther", "StdVehicle"};
  // The number of names, lowest byte first; each name follows behind its length.
  Bytes manifest{4, 0, 0, 0};
  for (const std::string_view name : names) {
    for (const auto byte : ByteUtil::Write(std::int32_t(name.size()))) manifest.push_back(byte);
    manifest.insert(manifest.end(), name.begin(), name.end());
  }
  GameUtil::SaveByteToFile(File("manifest"), manifest);
  GameUtil::DeleteFile(File("StdVehicle"));
  TableSet tables(folder);
  EXPECT_TRUE(tables.GetMetaData<StdOther>(10));
  EXPECT_EQ(tables.GetMetaData<StdVehicle>(10), nullptr);
}

}  // namespace
