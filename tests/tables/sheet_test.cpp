/*
 * Checks how tab-separated sheets become rows. ReadSheet turns one text into rows of a given class
 * and lists faults by line and column; ReadSheets takes files, joins those of the same table and
 * compares keys, text codes and item ids across them. Tests of correct sheets go through Read,
 * which fails on any fault, while the tests of faults look at the lists themselves.
 */
#include "tables/sheet.h"

#include "base/Files.h"
#include "tables/rows_general.h"
#include "tables/rows_ranking.h"
#include "tables/rows_shop.h"
#include "tables/rows_task.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <unistd.h>

namespace {

// Copies the rows out as T, which the cast may assume because T's own class creates them.
template <class T> std::vector<T> Read(std::string_view text) {
  std::vector<SheetFault> faults;
  std::vector<T> rows;
  for (const auto& row : ReadSheet(T::kClass, text, faults)) rows.push_back(static_cast<const T&>(*row));
  for (const SheetFault& fault : faults) ADD_FAILURE() << fault.line << ": " << fault.column << ": " << fault.reason;
  return rows;
}

TEST(Sheet, NamesItsColumnsInAnyOrder) {
  // Covers a byte order mark, comments, a blank line, both kinds of line end and cells with spaces
  // around them. Within quotes a tab or line break belongs to the cell, and a doubled quote stands
  // for one. Empty cells beyond the last column are allowed.
  const auto rows = Read<StdGameParam>(
      "\xEF\xBB\xBF# comment\n"
      "value_float\tid\tdesc\r\n"
      "\n"
      "1.5\t7\t two words \r\n"
      "# comment\t8\n"
      "\t-9\t\"a \"\"tab\"\":\t|\n|\"\t\t");
  ASSERT_EQ(rows.size(), 2u);
  EXPECT_EQ(rows[0].id, 7);
  EXPECT_EQ(rows[0].value_float, 1.5f);
  EXPECT_EQ(rows[0].desc, "two words");
  EXPECT_EQ(rows[1].id, -9);
  EXPECT_EQ(rows[1].desc, "a \"tab\":\t|\n|");
  // A sheet with nothing but comments has no header and is still valid.
  EXPECT_TRUE(Read<StdGameParam>("# nothing yet").empty());
}

TEST(Sheet, WritesPropertiesAsGroups) {
  const auto factors = Read<StdFightConvert>("id\tprops\n3\t1001:1.5 1002:0.1\n");
  ASSERT_EQ(factors.size(), 1u);
  // Here a group is an id and one factor, so the second group starts at element 2.
  EXPECT_EQ(factors[0].propList[2], 1002);
  EXPECT_EQ(factors[0].propList[3], 0.1f);
  const auto props = Read<StdFightProp>("stdfightpropid\tname\tprops\n3\tTank\t1001:500  1002:70:0:-5\n");
  ASSERT_EQ(props.size(), 1u);
  EXPECT_EQ(props[0].propList[1], 500);
  // These groups take four elements each, and params that aren't written stay 0: "1001:500" fills
  // elements 0 to 3, so 1002 follows at element 4.
  EXPECT_EQ(props[0].propList[4], 1002);
  EXPECT_EQ(props[0].propList[7], -5);
}

TEST(Sheet, OneLineMakesARunOfRows) {
  // The first line gives 20 rows, the second one and the third five (100, 200, 300, 400, 500), 26
  // together.
  const auto props = Read<StdFightProp>(
      "stdfightpropid\tname\tprops\n"
      "41010001..41010020\tGunner+1\t10:800+400 182:5:0:-5-2.5\n"
      "5\t\t1:7\n"
      "100..500+100\t\t1:1000+3000+2000\n");
  ASSERT_EQ(props.size(), 26u);
  EXPECT_EQ(props[19].stdfightpropid, 41010020);
  // In a text column a plus sign is plain text and adds nothing.
  EXPECT_EQ(props[19].name, "Gunner+1");
  EXPECT_EQ(props[19].propList[0], 10);
  EXPECT_EQ(props[19].propList[1], 800 + 19 * 400);
  EXPECT_EQ(props[19].propList[4], 182);
  // The third row has taken two steps: -5 - 2 * 2.5 = -10.
  EXPECT_EQ(props[2].propList[7], -10);
  EXPECT_EQ(props[20].stdfightpropid, 5);
  EXPECT_EQ(props[24].stdfightpropid, 400);
  // With two steps the second is added to the first after each row, so the values grow by 3000,
  // 5000 and 7000: 1000, 4000, 9000, 16000. Index 24 is the fourth row of its run.
  EXPECT_EQ(props[24].propList[1], 16000);
  const auto params = Read<StdGameParam>("value_float\tid\n0.5+0.25\t7..9\n");
  ASSERT_EQ(params.size(), 3u);
  EXPECT_EQ(params[2].value_float, 1);
}

TEST(Sheet, SeveralSheetsFillOneTable) {
  const auto folder = std::filesystem::temp_directory_path() / ("sheets_" + std::to_string(getpid()));
  GameUtil::CreateFolder(folder);
  const auto write = [&](const char* name, std::string_view text) {
    GameUtil::SaveByteToFile(folder / name, AsBytes(text));
    return folder / name;
  };
  // The name up to the first dot chooses the table, so the sheets with "paint" and "crew" also
  // belong to StdGameParam.
  const auto first = write("StdGameParam.tsv", "id\tvalue_int\n1\t10\n2\t20\n"),
             paints = write("StdGameParam.paint.tsv", "value_int\tid\n30\t3..5\n"),
             twice = write("StdGameParam.crew.tsv", "id\n9\n1..2\n"), unknown = write("StdNothing.tsv", "id\n");

  std::vector<std::string> faults;
  const auto files = PackTables(ReadSheets({first, paints}, faults));
  EXPECT_TRUE(faults.empty());
  for (const ZipEntry& file : files) GameUtil::SaveByteToFile(folder / file.name, file.data);
  TableSet tables(folder);
  EXPECT_EQ(tables.GetMetaDataMap<StdGameParam>().size(), 5u);
  ASSERT_TRUE(tables.GetMetaData<StdGameParam>(2) && tables.GetMetaData<StdGameParam>(5));
  EXPECT_EQ(tables.GetMetaData<StdGameParam>(2)->value_int, 20);
  EXPECT_EQ(tables.GetMetaData<StdGameParam>(5)->value_int, 30);

  ReadSheets({first, twice, unknown}, faults);
  // The line "1..2" repeats two keys, but only the first of them is reported.
  EXPECT_THAT(faults, testing::ElementsAre(twice.string() + ":3: id: the key 1 stands in StdGameParam.tsv:2 too",
                                           testing::StartsWith(unknown.string() + ":1: ")));

  // The set of known codes. With it, a name that looks like a code has to be in the set; ID_Yes
  // passes.
  const TextIds texts{"ID_Yes"};
  const auto codes = write("StdCountryFlag.tsv", "id\tname\n1\tID_Yes\n2\tID_Nowhere\n");
  faults.clear();
  ReadSheets({codes}, faults, &texts);
  EXPECT_THAT(faults, testing::ElementsAre(codes.string() + ":3: name: \"ID_Nowhere\" has no text in data/texts"));

  const auto items = write("StdItem.tsv", "id\n2002\n"),
             days = write("StdSign.tsv", "id\titem_id\n101\t2002\n102..130\t20002\n"),
             finds = write("StdPveMode.tsv", "id\tfixedDrop\n1\t2002|5,202|1\n");
  faults.clear();
  // The items come last in the list, so ids can only be compared after all sheets are read.
  ReadSheets({days, finds, items}, faults);
  // The run 102..130 repeats the same missing item in 29 rows and yields one fault for its line.
  // In fixedDrop only the ids count: 2002 and 202, not the amounts 5 and 1.
  EXPECT_THAT(faults, testing::ElementsAre(days.string() + ":3: item_id: 20002 is no row of StdItem",
                                           finds.string() + ":2: fixedDrop: 202 is no row of StdItem"));
  GameUtil::DeleteDirectory(folder);
}

TEST(Sheet, NamesThePlaceOfEveryFault) {
  // Each text has exactly one fault. Some depend on arithmetic: "1..6+2" gives 1, 3, 5 and misses
  // 6; 2147483640+1 reaches 2147483648 in the ninth row, one more than 32 bits can hold; and
  // 16777217 is 2^24 + 1, which a float can't represent exactly.
  const struct {
    const RowClass& table;
    std::string_view text;
    // Counted from 1 with comment lines included; 0 stands for a fault of the whole text, such as
    // a byte that isn't UTF-8.
    std::size_t line;
    // Empty where no column can be named, as for a cell beyond the last one.
    std::string_view column;
  } cases[] = {
      {StdGameParam::kClass, "id\twings\n", 1, "wings"},
      {StdGameParam::kClass, "id\tdesc\tid\n", 1, "id"},
      {StdGameParam::kClass, "desc\nx\n", 1, "id"},
      {StdGameParam::kClass, "id\tdesc\n1\tx\n\tx\n", 3, "id"},
      {StdGameParam::kClass, "id\n1\n# more\n1\n", 4, "id"},
      {StdGameParam::kClass, "id\n4\n1..5\n", 3, "id"},
      {StdGameParam::kClass, "id\n5..1\n", 2, "id"},
      {StdGameParam::kClass, "id\n1..6+2\n", 2, "id"},
      {StdGameParam::kClass, "id\n1..2000000000\n", 2, "id"},
      {StdGameParam::kClass, "id\tvalue_int\n1..9\t5+x\n", 2, "value_int"},
      {StdGameParam::kClass, "id\tvalue_int\n1..9\t2147483640+1\n", 2, "value_int"},
      {StdGameParam::kClass, "id\tvalue_int\n1\t5+5\n", 2, "value_int"},
      {StdFightProp::kClass, "stdfightpropid\tprops\n1..5\t1:12.000+540\n", 2, "props"},
      {StdGameParam::kClass, "id\tvalue_int\n1\t1.5\n", 2, "value_int"},
      {StdGameParam::kClass, "id\tvalue_int\n1\t2147483648\n", 2, "value_int"},
      {StdGameParam::kClass, "id\tvalue_float\tdesc\n1\t1,5\tx\n", 2, "value_float"},
      {StdGameParam::kClass, "id\tvalue_float\n1\tinf\n", 2, "value_float"},
      {StdGameParam::kClass, "id\n1\tsurplus\n", 2, ""},
      {StdGameParam::kClass, "id\tdesc\n1\t\xFF\n", 0, ""},
      {StdTaskMain::kClass, "protoID\tiscount\n1\t2\n", 2, "iscount"},
      {StdRecord::kClass, "ID\tStartTime\n1\t2024-02-30 00:00:00\n", 2, "StartTime"},
      {StdShopRecommendReward::kClass, "RewardId\tcondition\n1\t32\n", 2, "condition"},
      {StdShopCommonItem::kClass, "id\tprice\n1\t0\n2\t-5\n", 3, "price"},
      {StdShopCommonItem::kClass, "id\tprice\tcurrencyType\n1\t\t\n2\t\t3\n", 3, "price"},
      {StdSelectGift::kClass, "ID\tcurrency\tNumber\n1\t1\n", 2, "Number"},
      {StdFightConvert::kClass, "id\tprops\n1\t16777217:1\n", 2, "props"},
      {StdFightConvert::kClass, "id\tprops\n1\t5:1:2\n", 2, "props"},
      {StdFightConvert::kClass, "id\tpropList\n1\t5:1\n", 1, "propList"},
  };
  for (const auto& c : cases) {
    std::vector<SheetFault> faults;
    ReadSheet(c.table, c.text, faults);
    // Stops here if the list is empty, since the next lines read its first entry.
    ASSERT_EQ(faults.size(), 1u) << c.text;
    EXPECT_EQ(faults[0].line, c.line) << c.text;
    EXPECT_EQ(faults[0].column, c.column) << c.text;
  }
}

}  // namespace
