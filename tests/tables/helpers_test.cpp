/*
 * Checks the readers that turn text cells and numbered column pairs into ids, items, vectors and
 * dates, and the share taken from an amount. The tests call free functions with literal input and
 * share no state. Malformed input is expected to give an empty, zero or missing result instead of
 * an exception.
 */
#include "tables/helpers.h"

#include "tables/rows_ranking.h"

#include <gtest/gtest.h>

#include <ctime>

namespace {

TEST(ReadPairs, EndsWhereTheTableSaysSo) {
  // The four rules differ at three places: pair 2 has an id but no count, pair 3 a count but no
  // id, and pairs 4 to 9 and 11 aren't set, which leaves gaps before 10 and 12.
  StdRoleInfo row;
  row.itemid1 = 2001;
  row.count1 = 5;
  row.itemid2 = 2002;
  row.count2 = 0;
  row.itemid3 = 0;
  row.count3 = 7;
  row.itemid10 = 2003;
  row.count10 = 1;
  row.itemid12 = 2004;
  row.count12 = 1;
  const auto read = [&](PairRule rule) { return ReadPairs(row, "itemid{}", "count{}", rule); };
  EXPECT_EQ(read(PairRule::StopAtEmptyId), (std::vector<ItemCount>{{2001, 5}, {2002, 0}}));
  EXPECT_EQ(read(PairRule::StopAtEmptyPair), (std::vector<ItemCount>{{2001, 5}}));
  EXPECT_EQ(read(PairRule::SkipEmptyIds), (std::vector<ItemCount>{{2001, 5}, {2002, 0}, {2003, 1}, {2004, 1}}));
  EXPECT_EQ(read(PairRule::SkipEmptyPairs), (std::vector<ItemCount>{{2001, 5}, {2003, 1}, {2004, 1}}));
  EXPECT_TRUE(ReadPairs(row, "wings{}", "count{}", PairRule::SkipEmptyIds).empty());
}

TEST(ReadVector, TakesThreePartsOrNothing) {
  using Vector = std::array<float, 3>;
  EXPECT_EQ(ReadVector("1.5|-2|3"), (Vector{1.5f, -2, 3}));
  // A part that is no number becomes 0 and leaves its neighbours alone, while a wrong number of
  // parts empties the whole vector.
  EXPECT_EQ(ReadVector("1|x|3"), (Vector{1, 0, 3}));
  for (const char* text : {"", "1|2", "1|2|3|4", "1,2,3"}) EXPECT_EQ(ReadVector(text), Vector{}) << text;
}

TEST(ReadLists, SkipTextsThatAreNoNumbers) {
  EXPECT_EQ(ReadIds("101,102|201"), (std::vector{101, 102, 201}));
  EXPECT_EQ(ReadIds("101,x,,3", ","), (std::vector{101, 3}));
  EXPECT_EQ(ReadIds("101, 102 | 201"), (std::vector{101, 102, 201}));
  EXPECT_TRUE(ReadIds("").empty());
  EXPECT_EQ(ReadItems("2001|5,2003|10"), (std::vector<ItemCount>{{2001, 5}, {2003, 10}}));
  // An entry needs exactly two parts, and the end of "1|2|" counts as an empty third one.
  EXPECT_EQ(ReadItems("2001,2003|10,1|2|3,1|2|"), (std::vector<ItemCount>{{2003, 10}}));
  EXPECT_EQ(ReadItems("2001|x"), (std::vector<ItemCount>{{2001, 0}}));
}

TEST(ReadDate, TakesWhatPublishersWrite) {
  const auto time = ReadDate("2024-01-31 18:05:09");
  ASSERT_TRUE(time);
  // The text is read as local time, so formatting with localtime gives it back in any time zone.
  const std::time_t seconds = *time;
  char text[32];
  std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", std::localtime(&seconds));
  EXPECT_STREQ(text, "2024-01-31 18:05:09");
  EXPECT_TRUE(ReadDate("2024-02-29 00:00:00"));
  EXPECT_EQ(ReadDate("2024/1/31 18:05:09"), time);
  EXPECT_EQ(ReadDate("2024/1/31 8:05"), ReadDate("2024-01-31 08:05:00"));
  EXPECT_EQ(ReadDate("2024-01-31"), ReadDate("2024-01-31 00:00:00"));
  for (const char* wrong : {"", "0", "2024-01", "2024-01-31 ", "2024-01-31 18", "2023-02-29 00:00:00",
                            "2024-13-01 00:00:00", "2024-01-31 24:00:00", "2024-01-31 18:60:00", "2024-01-31 18:00:0x",
                            "2024-01-31 18:00:00:00", "31.1.2024", "1/31/2024"})
    EXPECT_FALSE(ReadDate(wrong)) << wrong;
}

TEST(Share, KeepsLargeAmounts) {
  EXPECT_EQ(Share(3, 5000), 1);
  // The product 2,000,000,000 * 9999 doesn't fit into 32 bits; it has to be formed in a wider type
  // before the division by 10,000.
  EXPECT_EQ(Share(2'000'000'000, 9999), 1'999'800'000);
}

}  // namespace
