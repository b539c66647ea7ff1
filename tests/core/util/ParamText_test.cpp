/*
 * Fills placeholders in texts from a list of parameters and classifies items by two of their
 * fields. Translation is replaced by an echo that puts "L:" before the id, so a result shows which
 * parts were looked up and which were copied.
 */
#include "core/util/ParamText.h"

#include "core/Services.h"
#include "core/util/ItemType.h"
#include "core/util/TimeText.h"
#include "tables/store.h"

#include <gtest/gtest.h>

#include <ctime>

namespace {

TEST(ParamText, FillsGaps) {
  engine::Engine engine;
  // The item_name cases need real tables: an item's name and colour depend on its row.
  TableSet::Publish(std::make_unique<TableSet>("build/data/tables"));
  Services::Ins().L = [](std::string_view id) { return id == "ID_Tip_And" ? "{0} and {1}" : "L:" + std::string(id); };
  std::tm morning{};
  morning.tm_year = 124;
  morning.tm_mday = 1;
  morning.tm_hour = 8;
  morning.tm_min = 5;
  // Converted from local time and formatted back to it, so 08:05 is expected in whatever time zone
  // the test runs.
  const std::string time = std::to_string(GameUtil::ConvertDateTimeInt(morning));

  // Ids count from 1, and types are case-sensitive: "Int" gives nothing. A complete tag that
  // cannot be filled vanishes, while a "<" that starts no tag stays as text. 4000000000 is more
  // than a signed 32-bit number holds and gives an empty text.
  const struct {
    std::string text, param, want;
  } cases[] = {
      {"a <id=1|type=int> b <id=1|type=uint>", "42", "a 42 b 42"},
      {"<id=1|type=char>", "ID_X", "L:ID_X"},
      {"<id=1|type=texts>", "ID_X&ID_Y", "L:ID_X and L:ID_Y"},
      {"<id=1|type=vip>", "0", ""},
      {"<id=1|type=vip>", "5", "5"},
      {"<id=1|type=time>", time, "08:05"},
      {"<id=1|type=time>", "noon", ""},
      {"<id=1|type=battleresult>", "0", "L:ID_BattleFailTime"},
      {"<id=1|type=battleresult>", "2", "L:ID_BattleWinTime"},
      {"<id=1|type=RankScore>", "15", "[00ff00]+15[-]"},
      {"<id=1|type=RankScore>", "0", "0"},
      {"<id=1|type=RankScore>", "-3", "[ff0000]-3[-]"},
      {"<id=1|type=Climbing>", "4000000000", ""},
      {"<id=1|type=item_name>", "2001,5&1001,12", "[ff9900]L:ID_Item_2001 × 5[-] and [00ff00]L:ID_Item_1001 × 12[-]"},
      {"<id=1|type=item_name>", "2001,5&999999,12", "[ff9900]L:ID_Item_2001 × 5[-]"},  // unknown items are left out
      {"<id=1|type=item_name>", "2001", ""},
      {"<id=1|type=Int>|<id=2|type=int>|<id=0|type=int>|<id=1>|<1|int>|<>|<id=x|type=int>", "7", "||||||"},
      {"1 < 2 <b <id=1|type=int>", "7", "1 < 2 <b 7"},
      {"<id=1|type=int>", "<id=1|type=char>", "<id=1|type=char>"},  // a player's text is no placeholder
  };
  // Each case passes a single parameter, so id 2 has no value.
  for (const auto& c : cases) EXPECT_EQ(GameUtil::StringParsing(c.text, {&c.param, 1}), c.want) << c.text;
  EXPECT_EQ(GameUtil::StringParsing("a<id=1|type=int>", {}), "a");
}

TEST(ItemType, RecognisesVehiclesAndMembers) {
  StdItem item;
  // Within item type 3 the first parameter decides: 2 is a vehicle, 9 a member. A null item is
  // neither.
  item.item_type = 3;
  item.item_to_param1 = 2;
  EXPECT_TRUE(GameUtil::IsVehicleType(&item));
  EXPECT_FALSE(GameUtil::IsMemberType(&item));
  item.item_to_param1 = 9;
  EXPECT_FALSE(GameUtil::IsVehicleType(&item));
  EXPECT_TRUE(GameUtil::IsMemberType(&item));
  EXPECT_FALSE(GameUtil::IsVehicleType(nullptr) || GameUtil::IsMemberType(nullptr));
}

}  // namespace
