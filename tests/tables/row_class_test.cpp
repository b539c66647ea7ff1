/*
 * Checks how rows take their columns from bytes or text cells, and how values are reached by name
 * or by place. The byte tests build their input from kParam or Words, the name tests set members
 * or decode a few numbers first. Two tests walk through kRowClasses and so cover the classes
 * registered there.
 */
#include "tables/row_class.h"

#include "base/Guard.h"
#include "tables/rows_general.h"
#include "tables/rows_task.h"
#include "tables/rows_vehicle.h"

#include <gtest/gtest.h>

#include <random>

namespace {

// The columns of StdGameParam without any padding: id 7, a text of length 2 with "ab", -1, the
// float 1.5 and a text of length 0. Numbers have their lowest byte first.
constexpr std::uint8_t kParam[] = {7,    0,    0,    0, 2, 0,    0,    0, 'a', 'b', 0xFF,
                                   0xFF, 0xFF, 0xFF, 0, 0, 0xC0, 0x3F, 0, 0,   0,   0};

// The bytes of 32-bit numbers.
Bytes Words(std::initializer_list<std::int32_t> words) {
  Bytes bytes;
  for (const auto word : words)
    for (const auto byte : ByteUtil::IntToBytes(word)) bytes.push_back(byte);
  return bytes;
}

TEST(RowBytes, FillTheColumnsInOrder) {
  StdGameParam row;
  row.SerializeFromBytes(kParam);
  EXPECT_EQ(row.GetProtoID(), 7);
  EXPECT_EQ(row.desc, "ab");
  EXPECT_EQ(row.value_int, -1);
  EXPECT_EQ(row.value_float, 1.5f);
  EXPECT_EQ(row.value_string, "");
}

TEST(RowBytes, MayEndEarlyOrGoOn) {
  Bytes longer(std::begin(kParam), std::end(kParam));
  // The bytes behind the last column are ignored.
  longer.resize(3000, 0x55);
  StdGameParam row;
  row.SerializeFromBytes(longer);
  EXPECT_EQ(row.value_float, 1.5f);

  // The first decode left 1.5 in value_float; in a new row the 0 below shows that the column
  // wasn't reached.
  row = {};
  row.SerializeFromBytes(ByteView(kParam).first(14));  // ends behind value_int
  EXPECT_EQ(row.value_int, -1);
  EXPECT_EQ(row.value_float, 0);
  // The number value_float takes bytes 14 to 17. Data may end between two columns, but ending
  // after 16 bytes cuts this one in half.
  EXPECT_THROW(row.SerializeFromBytes(ByteView(kParam).first(16)), std::out_of_range);

  row = {};
  row.SerializeFromBytes(Words({7, 1000, 5}));  // a text of 1000 bytes in a row of 12
  EXPECT_EQ(row.id, 7);
  EXPECT_EQ(row.desc, "");
  // Reading ends at the text that doesn't fit, so the 5 behind it isn't taken for value_int.
  EXPECT_EQ(row.value_int, 0);
  row.SerializeFromBytes(Words({7, -3, 5}));  // a negative length is an empty text
  EXPECT_EQ(row.value_int, 5);
}

TEST(RowBytes, OnlyOneIsTrue) {
  StdTaskMain row;
  for (const int value : {0, 1, 2}) {
    // Four words stand before iscount, the key among them.
    row.SerializeFromBytes(Words({1, 0, 0, 0, value}));
    EXPECT_EQ(row.iscount, value == 1);
    EXPECT_EQ(row.GetProperty("iscount"), ColumnValue(value == 1));
    // A flag isn't a whole number to GetIntProperty, which answers 0 even where it is true.
    EXPECT_EQ(row.GetIntProperty("iscount"), 0);
  }
}

TEST(RowBytes, NeverReadPastTheirEnd) {
  // Silences the reports that unreadable rows may cause; the handler is global and has to be reset
  // at the end.
  SetExceptionReport([](std::string_view, std::string_view) {});
  std::mt19937 random(1);
  for (const RowClass* rowClass : kRowClasses) {
    for (int i = 0; i < 20; ++i) {
      Bytes bytes(random() % 200);
      // Two of three bytes are 0, which keeps many text lengths short and lets decoding get past
      // the first text.
      for (auto& byte : bytes) byte = random() % 3 ? 0 : std::uint8_t(random());
      const std::unique_ptr<MetaDataBase> row(rowClass->create());
      try {
        row->SerializeFromBytes(bytes);
      } catch (const std::out_of_range&) {
        // An empty row is valid for all classes. An exception of another type isn't caught and
        // fails the test.
        EXPECT_NE(bytes.size(), 0u);
      }
    }
  }
  SetExceptionReport(nullptr);
}

TEST(RowText, KeepsEmptyCellsAndReadsAPoint) {
  StdGameParam row;
  // Cells go to the five columns by position. A blank cell still takes its column, "x" gives 0 as
  // a number, and the sixth cell has no column.
  row.SerializeFromString(std::vector<std::string_view>{"7", " ab ", "x", "1.5", "  ", "surplus"});
  EXPECT_EQ(row.id, 7);
  EXPECT_EQ(row.desc, "ab");
  EXPECT_EQ(row.value_int, 0);
  EXPECT_EQ(row.value_float, 1.5f);
  EXPECT_EQ(row.value_string, "");
}

TEST(RowNames, AreExactAndKeepTheirKind) {
  StdVehicle row;
  row.id = 3;
  row.warVehicle_logo_id = 4;  // two columns that differ in one letter's case
  row.warvehicle_logo_id = 5;
  row.move_speed = 2.5f;
  row.name = "Tank";
  EXPECT_EQ(row.GetIntProperty("warVehicle_logo_id"), 4);
  EXPECT_EQ(row.GetIntProperty("warvehicle_logo_id"), 5);
  EXPECT_EQ(row.GetIntProperty("ID"), 0);
  // A plain column answers only to the getter of its own type, the others return 0 without
  // converting.
  EXPECT_EQ(row.GetIntProperty("move_speed"), 0);
  EXPECT_EQ(row.GetFloatProperty("move_speed"), 2.5f);
  EXPECT_EQ(row.GetFloatProperty("id"), 0);
  EXPECT_EQ(row.GetProperty("move_speed"), ColumnValue(2.5f));
  EXPECT_EQ(row.GetProperty("name"), ColumnValue(std::string_view("Tank")));
  EXPECT_EQ(row.GetStringProperty("name"), "Tank");
  EXPECT_EQ(row.GetProperty("wings"), ColumnValue());
}

TEST(RowNames, ReachIntoArrays) {
  StdFightConvert factors;
  // The file holds the property id as a whole number and the factor as a float, but both land in
  // one float array, so 1001 becomes 1001.0.
  factors.SerializeFromBytes(Words({9, 1001, std::bit_cast<std::int32_t>(2.75f)}));
  EXPECT_EQ(factors.propList[0], 1001);
  EXPECT_EQ(factors.propList[1], 2.75f);
  EXPECT_EQ(factors.GetProperty("fight_prop_id1"), ColumnValue(1001.0f));
  // Elements of the array do convert, unlike plain columns: 2.75 is cut to 2.
  EXPECT_EQ(factors.GetIntProperty("param1"), 2);
  EXPECT_EQ(factors.GetIntProperty("id"), 9);
  EXPECT_EQ(factors.GetFloatProperty("id"), 0);
  // Place 2n - 1 is the n-th property id and place 2n its param, so 912 is param456 and the last
  // place.
  EXPECT_TRUE(factors.SetProperty(912, "0.5"));
  EXPECT_EQ(factors.GetFloatProperty("param456"), 0.5f);
  EXPECT_FALSE(factors.SetProperty(913, "1"));
  EXPECT_FALSE(factors.SetProperty(1, "1.5"));  // a property id is a whole number

  StdFightProp props;
  // After the key 5 and an empty name come groups of four: an id and its three params. The second
  // id, 102, is thus element 4, and "param12" means the second param of group 1.
  props.SerializeFromBytes(Words({5, 0, 101, 11, 12, 13, 102}));
  EXPECT_EQ(props.GetIntProperty("propid1"), 101);
  EXPECT_EQ(props.GetIntProperty("param13"), 13);
  EXPECT_EQ(props.GetProperty("propid2"), ColumnValue(102));
  EXPECT_EQ(props.GetFloatProperty("param12"), 12);
  EXPECT_EQ(props.GetIntProperty("stdfightpropid"), 5);
  for (const char* name : {"propid0", "propid674", "propid", "param1", "param", "propList"})
    EXPECT_EQ(props.GetProperty(name), ColumnValue()) << name;
  // A number with a leading zero is no second name for the same element.
  for (const char* name : {"fight_prop_id0", "fight_prop_id01", "param457", "param", "propList"})
    EXPECT_EQ(factors.GetProperty(name), ColumnValue()) << name;
}

TEST(RowClasses, AreFoundByName) {
  for (const RowClass* rowClass : kRowClasses) {
    EXPECT_EQ(FindRowClass(rowClass->name), rowClass);
    // A class's number has to be its index in the list.
    EXPECT_EQ(kRowClasses[rowClass->number], rowClass);
  }
  EXPECT_EQ(FindRowClass("StdNothing"), nullptr);
}

}  // namespace
