/*
 * Checks how the rows of a drop table become one list of items.
 */
#include "base/Format.h"
#include "state/garage/items/ItemData.h"
#include "tests/rig/TestTables.h"
#include "widgets/UIHelper.h"
#include "widgets/items/BuyConfirmParam.h"

#include <gtest/gtest.h>

namespace {

TEST(Drops, ListTheItemsOfAllTheirRows) {
  const TestTables tables({{&StdItem::kClass, "id item_type\n101 1\n102 1\n103 1\n"},
                           {&StdDrop::kClass,
                            "id drop_id item1 count1 item2 count2 item3 count3\n"
                            "7 50 101 1 102 2 0 0\n"
                            "3 50 103 9 999 1 101 4\n"  // item 999 doesn't exist
                            "5 50 0 0 101 1 0 0\n"
                            "6 51 101 1 0 0 0 0\n"}});
  // Starts with a null entry, which the call has to remove: the loop below would dereference it.
  std::vector<std::shared_ptr<ItemData>> items(1);
  const auto list = [&](int drop, bool counts) {
    UIHelper::SetItemDataListByStdDrop(drop, items, counts);
    std::string text;
    for (const auto& item : items) text += Format("{0}x{1} ", item->ItemStdID(), item->mItem.Num);
    return text;
  };
  // Rows 3, 5 and 7 follow one another by id, whatever their order in the table. Empty slots and
  // item 999 are skipped, and item 101 stays twice, not added up to 5.
  EXPECT_EQ(list(50, true), "103x9 101x4 101x1 102x2 ");
  EXPECT_EQ(list(50, false), "103x0 101x0 101x0 102x0 ");
  // A drop without rows must also clear the items of the call before.
  EXPECT_EQ(list(52, true), "");
}

}  // namespace
