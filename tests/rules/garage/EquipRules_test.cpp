/*
 * Checks the rules for weapons and advance parts: what they return, what their next version costs,
 * how attributes, chances and qualities are read, and what fits into a slot. Each test that needs
 * rows builds a few of its own, and their values are chosen so that a wrong column or row would
 * give another result. Where a row is missing or a column is 0, the rules fall back to a default,
 * which several tests pin down.
 */
#include "rules/garage/EquipRules.h"

#include "rules/garage/EquipForging.h"
#include "rules/garage/EquipSkills.h"
#include "tables/rows_equip.h"
#include "tables/rows_general.h"
#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/TestTables.h"

#include <algorithm>
#include <tuple>
#include <vector>

// The first row gives 10. A weapon adds the second row for each level above the first, so level 4
// gives 10 + 3 * 1 = 13. An advance part adds it once even at level 1, which makes 11.
TEST(EquipRules, TheSecondRowOfReturnsCountsForEachLevelOfAWeaponAndOnceForAnAdvancePart) {
  const TestTables tables(
      {{&StdEquip::kClass, "equip_id Type break_equip_recipe breakreturn_material\n1 1 3 10000\n2 1001 3 10000\n"},
       {&StdItem::kClass, "id\n5\n"},
       {&StdBreak::kClass, "id itemid1_1 num1_1\n30200 5 10\n30201 5 1\n"}});
  const auto returns = [](std::int64_t kind, int level) {
    return BreakReturns(*GetMetaData<StdEquip>(kind), 2, level, 1);
  };
  EXPECT_EQ(returns(1, 1), (Items{{5, 10}}));
  EXPECT_EQ(returns(1, 4), (Items{{5, 13}}));
  EXPECT_EQ(returns(2, 1), (Items{{5, 11}}));
}

// Row 1 leads to weapon 2 at the price of row 9. The shares are those of weapon 1: 100 at 5000
// gives 50 and 3 at 20000 gives 6. Those of weapon 2 are 0 and would make it free. No row here
// names the item for silver, yet it is 2002.
TEST(EquipRules, AWeaponsSharesApplyToThePriceOfItsNextVersion) {
  const TestTables tables({{&StdEquip::kClass, "equip_id expend_money_ratio expend_stuff_ratio\n1 5000 20000\n2 0 0\n"},
                           {&StdEquipSkill::kClass, "ID Liftequip Remouldformula\n1 2 9\n"},
                           {&StdItem::kClass, "id\n5\n"},
                           {&StdExpend::kClass, "stdvehicleexpend moneytype moneynum item1 itemnum1\n9 2 100 5 3\n"}});
  const auto next = NextVersion({.EquipStdID = 1});
  ASSERT_TRUE(next);
  EXPECT_EQ(next->kind, 2u);
  EXPECT_EQ(next->price, (Items{{2002, 50}, {5, 6}}));
}

TEST(EquipRules, AForgedAttributeIsWhatTheServerSays) {
  const TestTables tables(
      {{&StdEquipcastPropertyGroup::kClass, "ID type parameter2 lowerlimit Upperlimit\n1 1 8 5 50\n"}});
  const auto kind = EquipForging::KindOf({.PropID = 9, .AddMode = BATTLEPROP::EAddByPercent, .StdID = 1});
  ASSERT_TRUE(kind);
  // The server's property 9 wins over the 8 of the row, while the upper limit of 50 comes from the
  // row.
  EXPECT_EQ(std::tuple(kind->what, kind->way, kind->highest), std::tuple(9u, 1, 50));
  // Without a row for StdID 2, the attribute is still recognised by its SkillID.
  const auto unlisted = EquipForging::KindOf({.SkillID = 7, .StdID = 2});
  ASSERT_TRUE(unlisted);
  EXPECT_EQ(std::tuple(unlisted->type, unlisted->what), std::tuple(AttributeType::Skill, 7u));
}

TEST(EquipRules, ChancesBelongToTheirColours) {
  const TestTables tables(
      {{&StdEquipcastWeight::kClass, "ID WeightGroup Weight1 Color1 Weight2 Color2\n1 3 10 5 90 0\n"}});
  // The row is found by its WeightGroup, not its ID. Its Color columns are indexes: the weight of
  // 90 goes to colour 0 and that of 10 to colour 5.
  EXPECT_EQ(OddsOf(3), (ColourOdds{90, 0, 0, 0, 0, 10}));
}

TEST(EquipRules, ATableGivesRanksTheirQualities) {
  {
    const TestTables tables({{&StdOther::kClass, "ID type_string\n2 1|3|3|x\n"}});
    EXPECT_EQ(EquipQuality(1), 1);
    EXPECT_EQ(EquipQuality(2), 3);
    // A rank beyond the readable entries gets the last of them. Without a table, the quality
    // equals the rank.
    EXPECT_EQ(EquipQuality(9), 3);
  }
  const TestTables none({});
  EXPECT_EQ(EquipQuality(4), 4);
}

TEST(EquipRules, ItemsBringWeaponsAtTheirRankAndLevel) {
  const TestTables tables({{&StdItem::kClass,
                            "id item_type item_to_param1 item_to_param2 item_to_param3 item_to_param4\n"
                            "1 3 3 20001 4 2\n2 3 3 20001 0 0\n"}});
  const auto weapon = EquipIn(*GetMetaData<StdItem>(1)), plain = EquipIn(*GetMetaData<StdItem>(2));
  EXPECT_EQ(std::tuple(weapon.EquipStdID, weapon.Level, weapon.Rank), std::tuple(20001u, 4u, 2u));
  // Zeros in the item's row mean level 1 and rank 1.
  EXPECT_EQ(std::tuple(plain.Level, plain.Rank), std::tuple(1u, 1u));
}

TEST(EquipRules, PartsForAllClassesReplaceEachOtherWithinTheirFamily) {
  const TestTables tables(
      {{&StdVehicle::kClass, "id type\n7 1\n"},
       {&StdEquipSlot::kClass, "id vehicle_id equip_weapontype unlock_rank init_weapon_id\n701 7 11 1 20\n"},
       {&StdEquip::kClass,
        "equip_id Type equip_star vehicle_rank family extra_vehicleid_2\n"
        "20 11 1 0 5 0\n21 11 1 0 5 0\n22 11 1 0 6 0\n23 11 5 0 0 0\n24 11 1 0 0 8\n25 11 1 0 0 7\n"
        "26 11 1 2 5 0\n"}});
  std::vector<std::int64_t> fit;
  for (const StdEquip& equip : GetMetaDataMap<StdEquip>())
    if (EquipFits(equip, *GetMetaData<StdEquipSlot>(701), 1)) fit.push_back(equip.equip_id);
  std::ranges::sort(fit);
  // 22 is of another family than the slot's first weapon 20, 24 belongs to vehicle 8, and 26 needs
  // vehicle rank 2. 23 has no family and 25 names vehicle 7, so both fit.
  EXPECT_EQ(fit, (std::vector<std::int64_t>{20, 21, 23, 25}));
}

TEST(EquipRules, APlaceForASkillNeedsItsRankAndItsLevel) {
  const EquipSkills::Place place{.number = 1, .pool = 1, .rank = 2, .level = 3};
  EXPECT_TRUE(place.IsOpen({.Rank = 2, .Level = 3}));
  EXPECT_TRUE(place.IsOpen({.Rank = 3, .Level = 4}));
  EXPECT_FALSE(place.IsOpen({.Rank = 3, .Level = 1}));
  // A place that already holds a skill stays open, even at a level that wouldn't open it.
  EXPECT_TRUE(place.IsOpen({.Rank = 3, .Level = 1, .Equipskill = {{.EquipSkillSlot = 1, .EquipSkillStdID = 64001}}}));
}
