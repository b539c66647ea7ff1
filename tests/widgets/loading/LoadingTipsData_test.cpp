/*
 * Draws tips for several ranks and compares which ones can turn up, given the sets of tip numbers
 * in the rank's row.
 */
#include "widgets/loading/LoadingTipsData.h"

#include "core/state/GlobalDatas.h"
#include "tables/rows_general.h"
#include "tables/rows_ranking.h"
#include "tests/rig/TestTables.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

#include <set>

namespace {

// Ranks 0 to 5, which the cases use, have no row here.
constexpr const char* kNoRanks = "rank exp rankname\n9 1 Rank\n";

std::string Drawn(std::uint32_t rank) {
  GlobalDatas::Datas().SetMilitaryrank(rank);
  std::set<std::string> tips;
  for (int i = 0; i < 300; ++i) tips.insert(LoadingTipsData::GetRandomTip());
  std::string all;
  for (const std::string& tip : tips) all += tip;
  return all;
}

TEST(LoadingTips, SuitThePlayersRank) {
  UiRig ui;
  // A set 1:3 runs from 1 up to but without 3, so row 99999, used for rank 0, gives tips 1, 2 and
  // 5, hence abe. 4:4 still gives tip 4. Without a usable set every tip can come, but a number
  // without a tip, such as 77, gives an empty text.
  const TestTables tables({{&StdRoleInfo::kClass, kNoRanks},
                           {&StdReminder::kClass,
                            "ID StdRemindercontentID1 StdRemindercontentID2\n"
                            "99999 1:3 5\n2 4:4 0\n3 0\n4 1:2:3\n5 77\n"},
                           {&StdRemindercontent::kClass, "ID Remindercontent\n1 a\n2 b\n3 c\n4 d\n5 e\n"}});
  const struct {
    std::uint32_t rank;
    const char *tips, *why;
  } cases[] = {{0, "abe", "before the login"}, {2, "d", "a range without a length"},
               {3, "abcde", "no set is left"}, {4, "abcde", "no range"},
               {1, "abcde", "no row"},         {5, "", "no such tip"}};
  for (const auto& one : cases) EXPECT_EQ(Drawn(one.rank), one.tips) << one.why;
}

}  // namespace
