// Checks the packed sheets of data/tables against each other.
#include "base/Format.h"
#include "tables/helpers.h"
#include "tables/ids.h"
#include "tables/rows_battle.h"
#include "tables/rows_commander.h"
#include "tables/rows_crew.h"
#include "tables/rows_equip.h"
#include "tables/rows_general.h"
#include "tables/rows_guide.h"
#include "tables/rows_item.h"
#include "tables/rows_lottery.h"
#include "tables/rows_match.h"
#include "tables/rows_paint.h"
#include "tables/rows_ranking.h"
#include "tables/rows_science.h"
#include "tables/rows_shop.h"
#include "tables/rows_social.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <gtest/gtest.h>
#include <algorithm>

#include <map>
#include <set>

namespace {

struct Data : testing::Test {
  // Loads the sheets once for the whole suite. The path is relative, so the tests have to run in
  // the directory that contains `build`.
  static void SetUpTestSuite() { TableSet::Publish(std::make_unique<TableSet>("build/data/tables")); }
};

// The row that a cell refers to. If it is missing, the test fails and names the referring row.
template <class T> const T* Follow(const MetaDataBase& from, std::string_view column, std::int64_t id) {
  // A missing row is recorded as a failure but doesn't end the test, so one run lists the broken
  // references. The result is then null, and callers that read the row must check it.
  const T* row = GetMetaData<T>(id);
  EXPECT_TRUE(row) << Format("{0} {1}: {2} names {3} {4}, which doesn't exist", from.Class().name, from.GetProtoID(),
                             column, T::kClass.name, id);
  return row;
}

// The row of `To` must exist for each column that isn't 0.
template <class To, class From> void FollowAll(std::initializer_list<std::string_view> columns) {
  for (const From& row : GetMetaDataMap<From>())
    for (const std::string_view column : columns)
      if (const int id = row.GetIntProperty(column)) Follow<To>(row, column, id);
}

// The build checks items and currencies.
TEST_F(Data, ColumnsNameRowsThatExist) {
  // The first type is the sheet referred to, the second the one that has the column: here State of
  // each vehicle must be the ID of a StdCountryFlag row.
  FollowAll<StdCountryFlag, StdVehicle>({"State"});
  FollowAll<StdPaint, StdVehicle>({"initialpaint", "initialpaint_pbr"});
  FollowAll<StdFightConvert, StdVehicle>({"fight_convert_id"});
  FollowAll<StdFightConvert, StdFightparts>({"std_fight_convert_id"});
  FollowAll<StdFightConvert, StdEquip>({"fightconvertid"});
  FollowAll<StdFightConvert, StdPaint>({"fightconvertid"});
  FollowAll<StdFightProp, StdPaint>({"fightpropid"});
  FollowAll<StdPaintingSuit, StdPaint>({"suit_id1"});
  FollowAll<StdPaint, StdPaintingSuit>({"skin1", "skin2", "skin3", "skin4", "skin5"});
  FollowAll<StdVehicle, StdPaintExtra>({"ExtraVehicle"});
  FollowAll<StdVehicle, StdEquipSlot>({"vehicle_id"});
  FollowAll<StdVehicle, StdFightparts>({"vehicle_id"});
  FollowAll<StdBullet, StdSkill>({"bullet_id"});
  FollowAll<StdBattleEffect, StdSkill>({"battleeffect_id"});
  // The steps form chains within their own sheet; a chain ends at a step whose column is 0.
  FollowAll<StdFunctionGuideStep, StdFunctionGuideStep>({"nextGuideId"});
  FollowAll<StdPropShow, StdPropRadar>({"id"});
  constexpr int kOwnRooms = 8;  // custom rooms, which have no matchmaking
  for (const StdTeamMode& mode : GetMetaDataMap<StdTeamMode>())
    if (mode.battle_mode != kOwnRooms) Follow<StdRoomMatchMode>(mode, "battle_mode", mode.battle_mode);
  // A cell of this column holds several IDs, which ReadIds splits; FollowAll can only read one
  // number per cell.
  for (const StdQuickTalk& talk : GetMetaDataMap<StdQuickTalk>())
    for (const int voice : ReadIds(talk.voices_id)) Follow<StdVoices>(talk, "voices_id", voice);
}

// Shops that the tip of a missing item names as its source must sell it, or what it is made of.
TEST_F(Data, ShopsSellWhatPlayersAreSentThereFor) {
  for (const StdItemSource& item : GetMetaDataMap<StdItemSource>()) {
    std::set<std::int64_t> wanted{item.GetProtoID()};
    // Adds the TargetItem of each recipe whose Item is this one. It goes just one step: recipes of
    // the added items are not looked up.
    for (const StdSynthesis& recipe : GetMetaDataMap<StdSynthesis>())
      if (recipe.Item == item.GetProtoID()) wanted.insert(recipe.TargetItem);
    // Reads Source1, Source2 and so on up to the first that is 0, so sources after a gap are not
    // checked.
    for (int i = 1; const int jump = item.GetIntProperty(Format("Source{0}", i)); ++i) {
      int goods = 0, found = 0;
      for (const StdShopRank& shop : GetMetaDataMap<StdShopRank>())
        for (const StdShopCommonItem& row : GetMetaDataMap<StdShopCommonItem>()) {
          // A jump leads to the shop with the same FunctionOpen, and the shop's id to its goods.
          // Several shops can share a jump; it is enough if one of them has the item.
          if (shop.FunctionOpen != jump || row.shopID != shop.id) continue;
          ++goods;
          found += wanted.contains(row.itemID) ? 1 : 0;
        }
      // Passes if there are no goods at all, because a source can also lead to something that
      // isn't a shop of these sheets.
      EXPECT_TRUE(found || !goods) << Format("the shop of jump {0} has no item {1}", jump, item.GetProtoID());
    }
  }
}

// Higher VIP levels can buy "two of each", and then three, of the five goods that are cheaper for them.
TEST_F(Data, VipsBuyAsManyOfEachGood) {
  // The first of the five columns is the measure for the other four, so the number itself may
  // differ from level to level.
  for (const StdVip& level : GetMetaDataMap<StdVip>())
    for (const char* column : {"vipBuyTime2", "vipBuyTime3", "vipBuyTime4", "vipBuyTime5"})
      EXPECT_EQ(level.GetIntProperty(column), level.GetIntProperty("vipBuyTime1")) << level.GetProtoID();
}

// A paint has the same name and colour in the paint shop as among the items.
TEST_F(Data, PaintsLookLikeTheirItems) {
  constexpr int kTurnsInto = 3, kPaint = 5;  // EStdItemType, PROTO_ITEMPACK::ItemType
  for (const StdItem& item : GetMetaDataMap<StdItem>()) {
    // item_to_param1 tells what kind of thing the item turns into, and item_to_param2 is the ID of
    // its row in the sheet of that kind.
    if (item.item_type != kTurnsInto || item.item_to_param1 != kPaint) continue;
    const auto* paint = Follow<StdPaint>(item, "item_to_param2", item.item_to_param2);
    if (!paint) continue;
    EXPECT_EQ(item.item_name, paint->paint_name) << item.id;
    EXPECT_EQ(item.item_quality, paint->painting_quality) << item.id;
  }
}

// Ours reads it from the weapon's or vehicle's row, other games from the item's.
TEST_F(Data, ItemsTellWhichWeaponOrVehicleTheyBring) {
  constexpr int kTurnsInto = 3, kVehicle = 2, kWeapon = 3;  // EStdItemType, PROTO_ITEMPACK::ItemType
  for (const StdItem& item : GetMetaDataMap<StdItem>()) {
    if (item.item_type != kTurnsInto) continue;
    // The vehicle type of an item comes from the vehicle's own type here, but from VehicleType1 of
    // the equipment further down.
    if (item.item_to_param1 == kVehicle)
      if (const auto* vehicle = Follow<StdVehicle>(item, "item_to_param2", item.item_to_param2))
        EXPECT_EQ(item.warship_type, int(vehicle->type)) << item.id;
    if (item.item_to_param1 != kWeapon) continue;
    const auto* weapon = Follow<StdEquip>(item, "item_to_param2", item.item_to_param2);
    if (!weapon) continue;
    EXPECT_EQ(item.weapon_type, weapon->Type) << item.id;
    EXPECT_EQ(item.warship_type, weapon->VehicleType1) << item.id;
    EXPECT_TRUE(item.item_to_param3 && item.item_to_param4) << item.id << " has no level or rank";
  }
}

// Vehicle, slot, equipment, skill, bullet: everything that a tank needs to fire.
TEST_F(Data, EveryVehicleCanDriveAndFire) {
  for (const StdVehicle& vehicle : GetMetaDataMap<StdVehicle>()) {
    SCOPED_TRACE(vehicle.id);
    const bool stands =
        // towers, machine gun nests …
        vehicle.type == 4 || vehicle.type == 5 || vehicle.type == 6 || vehicle.type == 9;
    // Checks both directions: what drives needs a positive value in each of these columns, and
    // what stands must not have one in any of them.
    for (const char* column : {"move_speed", "move_back_speed", "start_speed_acc", "stop_speed_acc", "rotate_speed",
                               "rotate_start_speed_acc", "rotate_stop_speed_acc"})
      EXPECT_EQ(vehicle.GetFloatProperty(column) > 0, !stands) << column;
    // These must be positive for standing types as well, since they also turn a weapon, see and
    // take damage.
    for (const char* column : {"fire_rotate_speed", "weapon_up_speed", "view_distance", "cam_distance", "camera_fov",
                               "camera_fov_scale", "depot_cam_distance", "max_hp"})
      EXPECT_GT(vehicle.GetFloatProperty(column), 0) << column;
    EXPECT_FALSE(vehicle.res_id.empty());
    int weapons = 0;
    // Tries the slot numbers 1 to 19 and allows gaps. VehicleSlot computes the row's ID from the
    // vehicle and the number, so the row must also name the same vehicle in its own column.
    for (int number = 1; number < 20; ++number) {
      const auto* slot = GetMetaData<StdEquipSlot>(VehicleSlot(vehicle.id, number));
      if (!slot) continue;
      EXPECT_EQ(slot->vehicle_id, vehicle.id);
      if (slot->equip_weapontype >= 1001) continue;  // slots for advance parts are empty at first
      const auto* equip = Follow<StdEquip>(*slot, "init_weapon_id", slot->init_weapon_id);
      if (!equip) continue;
      EXPECT_EQ(equip->Type, slot->equip_weapontype);
      // not mounted: ammunition is shown in the hall, instruments are inside the vehicle
      const bool beside = equip->Type == 11 || equip->Type >= 900;
      // An equal comparison, so it fails in both cases: a mounted part without a place on the
      // model, and an unmounted one that has a place.
      EXPECT_EQ(slot->equip_slot.empty(), beside);
      if (beside) continue;
      if (equip->Type >= 7 && equip->Type <= 10) continue;  // armour plates
      // Follows the slot to its skill and the skill to its bullet. If the skill is missing, the
      // bullet is null and the check below fails too.
      const auto* skill = Follow<StdSkill>(*slot, "fire_skill1", slot->fire_skill1);
      const auto* bullet = skill ? Follow<StdBullet>(*skill, "bullet_id", skill->bullet_id) : nullptr;
      EXPECT_TRUE(bullet && !bullet->bullet_res.empty());
      ++weapons;
    }
    // Type 6 stands and has no weapon, type 7 drives but has none either. Any other type needs at
    // least one weapon, and these two must not have any.
    const bool unarmed = vehicle.type == 6 || vehicle.type == 7;  // roadblocks, escorted trucks
    EXPECT_EQ(weapons > 0, !unarmed);
  }
}

// Properties by ID, in the units of the battle server: speeds, times and distances in thousandths.
std::map<int, int> Properties(const StdFightProp* row) {
  // The list holds groups of four: ID, a, b and c, with the value a * (b + 1) + c. For example 6,
  // 100, 2, 5 gives property 6 the value 100 * 3 + 5 = 305. Groups with ID 0 are skipped, and of
  // two groups with the same ID the later one counts. A missing row gives an empty map. The length
  // must be a multiple of four.
  std::map<int, int> values;
  for (std::size_t i = 0; row && i < row->propList.size(); i += 4)
    if (row->propList[i])
      values[row->propList[i]] = row->propList[i + 1] * (row->propList[i + 2] + 1) + row->propList[i + 3];
  return values;
}

TEST_F(Data, TheGarageShowsTheBattlesValues) {
  for (const StdVehicle& vehicle : GetMetaDataMap<StdVehicle>()) {
    if (!vehicle.fight_prop_id) continue;
    SCOPED_TRACE(vehicle.id);
    // The garage's columns describe the vehicle at the rank it begins with. The map isn't const
    // because the lookup below adds missing properties as 0, which then fails unless the column is
    // 0 too.
    auto values = Properties(Follow<StdFightProp>(vehicle, "fight_prop_id", VehicleProps(vehicle, vehicle.rank_begin)));
    // The comparison multiplies each value by 1000, as a speed of 12.5 is 12500 in the battle. Hit
    // points are whole there, so they are divided first: 500 becomes 0.5 and then 500 again.
    const std::pair<int, float> same[] = {{1, vehicle.max_hp / 1000},       {6, vehicle.move_speed},
                                          {8, vehicle.rotate_speed},        {10, vehicle.view_distance},
                                          {182, vehicle.fire_rotate_speed}, {206, vehicle.move_back_speed}};
    for (const auto& [id, value] : same) EXPECT_FLOAT_EQ(float(values[id]), value * 1000) << "property " << id;
  }
}

TEST_F(Data, EveryRankHasItsPropertiesAndItsPrice) {
  // Each property of a rank needs a row that tells how to show it, and its ID in the list of the
  // owner's conversion row. That list holds floats, hence the cast.
  const auto shown = [](const MetaDataBase& owner, int convertId, std::int64_t propsId) {
    const auto* convert = Follow<StdFightConvert>(owner, "conversion", convertId);
    for (const auto& [id, value] : Properties(Follow<StdFightProp>(owner, "properties", propsId))) {
      Follow<StdPropShow>(owner, "property", id);
      EXPECT_TRUE(convert && std::ranges::count(convert->propList, float(id))) << "no factor for property " << id;
    }
  };
  for (const StdVehicle& vehicle : GetMetaDataMap<StdVehicle>()) {
    if (!vehicle.fight_prop_id) continue;
    Follow<StdVehiclePropScore>(vehicle, "score", vehicle.id);
    // Each rank has properties, but the last one has no price, because nothing follows it. With
    // rank_max 3, rows are needed for the ranks 1, 2 and 3 and prices for 1 and 2.
    for (int rank = 1; rank <= vehicle.rank_max; ++rank) {
      shown(vehicle, vehicle.fight_convert_id, VehicleProps(vehicle, rank));
      if (rank < vehicle.rank_max) Follow<StdExpend>(vehicle, "price", VehicleRankUpCost(vehicle, rank));
    }
    // Unlike the slots of equipment, the parts 1 to 4 must exist for each vehicle that has battle
    // properties.
    for (int number = 1; number <= 4; ++number) {
      const auto* part = Follow<StdFightparts>(vehicle, "part", VehiclePart(vehicle.id, number));
      if (!part) continue;
      Follow<StdPartsPropScore>(*part, "score", part->id);
      for (int rank = 1; rank <= part->rank_max; ++rank) {
        shown(*part, part->std_fight_convert_id, PartProps(*part, rank));
        if (rank < part->rank_max) Follow<StdExpend>(*part, "price", PartRankUpCost(*part, rank));
      }
    }
  }
  for (const StdEquip& equip : GetMetaDataMap<StdEquip>()) {
    if (equip.Type >= 1001) continue;  // advance parts have no levels
    // Equipment with rank_max 0 needs no conversion, and the loop over its ranks doesn't run.
    if (equip.rank_max) Follow<StdFightConvert>(equip, "conversion", equip.fightconvertid);
    for (int rank = 1; rank <= equip.rank_max; ++rank) {
      // The highest level is a column of its own for each rank: max_level1, max_level2 and so on.
      // A rank with a single level has nothing to buy, so it needs no price for levels.
      const int most = equip.GetIntProperty("max_level" + std::to_string(rank));
      if (most > 1) Follow<StdExpend>(equip, "price of a level", EquipLevelUpCost(equip, rank));
      if (rank < equip.rank_max) Follow<StdExpend>(equip, "price of a rank", EquipRankUpCost(equip, rank));
      EXPECT_GE(most, 1);
      for (int level = 1; level <= most; ++level)
        EXPECT_TRUE(Follow<StdFightProp>(equip, "properties", EquipProps(equip, rank, level))) << rank << ", " << level;
    }
  }
}

// Columns that only other games read.
TEST_F(Data, OtherGamesCanTrainCrewsAndResearch) {
  // The sum of exp in the rows read so far. Each expTotal must be the sum before its own row: exp
  // of 10, 20, 30 needs totals of 0, 10, 30. This relies on the rows of a formula coming in the
  // order of their levels.
  std::map<std::int64_t, std::int64_t> before;  // by formula
  for (const StdMemberLevel& level : GetMetaDataMap<StdMemberLevel>()) {
    EXPECT_EQ(level.expTotal, before[level.LevelFormulaID]) << level.GetProtoID();
    before[level.LevelFormulaID] += level.exp;
  }
  // Applies to skills that are tied to a vehicle type and have tier 0: their currency has the same
  // number as that type.
  for (const StdScience& skill : GetMetaDataMap<StdScience>())
    if (skill.apply_warshiptype && !skill.skill_tier)
      EXPECT_EQ(skill.currencyType, skill.apply_warshiptype) << skill.id;
}

// Rows that the code of our game, or of other games that play with our tables, refers to by number.
TEST_F(Data, HoldsTheRowsThatTheGameNames) {
  // Holds the class of each sheet as a value, so the rows are looked up at run time through the
  // table set instead of by a template argument.
  const std::pair<const RowClass&, std::vector<int>> named[] = {
      {StdVehicle::kClass, {110024, 12001}},
      {StdPaint::kClass, {1101}},
      {StdSkill::kClass, {9999}},
      {StdTeamMode::kClass, {101}},
      {StdRoomMatchMode::kClass, {1}},
      {StdCountryFlag::kClass, {1, 15}},
      // All but those that a game can do without: 8, 56, 64, 70, 79, 86.
      {StdOther::kClass, {2,  9,  10, 11, 12, 13, 15, 16, 17, 18, 23, 24, 26, 27,  28,  29,  30,  31,  32,  34, 35,
                          37, 38, 39, 40, 41, 44, 45, 46, 47, 48, 50, 51, 52, 57,  59,  60,  61,  66,  67,  72, 75,
                          76, 77, 78, 80, 81, 85, 87, 88, 93, 94, 97, 98, 99, 100, 101, 102, 103, 125, 140, 666}},
      {StdFunctionGuideStep::kClass, {201000, 201502}},
      {StdUISound::kClass, {1}},
  };
  for (const auto& [table, ids] : named)
    for (const int id : ids) EXPECT_TRUE(TableSet::Game()->GetMetaData(table, id)) << table.name << " " << id;
}

TEST_F(Data, CountsWithoutGaps) {
  // With n rows, finding each ID from 1 to n proves that there are no gaps and no IDs beyond them.
  const auto ranks = GetMetaDataMap<StdRoleInfo>();
  for (int rank = 1; rank <= int(ranks.size()); ++rank) EXPECT_TRUE(GetMetaData<StdRoleInfo>(rank)) << rank;
  const auto grades = GetMetaDataMap<StdSports>();
  // Starts at 2, as the first grade has none below it. A grade begins one point after the one
  // below: if that ends at 99, this one starts at 100. The ASSERT ends the test before a missing
  // row is read.
  for (int grade = 2; grade <= int(grades.size()); ++grade) {
    const auto *below = GetMetaData<StdSports>(grade - 1), *here = GetMetaData<StdSports>(grade);
    ASSERT_TRUE(below && here);
    EXPECT_EQ(here->min, below->max + 1);
  }
  constexpr std::int64_t kAnyScore = 1'000'000;
  // The number of the last grade comes from StdSports for both sheets, so the grades of teams must
  // go by the same numbers.
  for (const std::int64_t end : {std::int64_t(GetMetaData<StdSports>(int(grades.size()))->max),
                                 std::int64_t(GetMetaData<StdTeamSports>(int(grades.size()))->max)})
    EXPECT_GT(end, kAnyScore) << "the best players would lose the highest grade";
  std::map<int, std::set<int>> prices;  // numbers of stars, by capsule machine
  // The set ignores repeated rows. What counts is that each machine has a price for 0 to 7 stars
  // and for no other number.
  for (const auto& row : GetMetaDataMap<StdCapsuletoysPrice>()) prices[row.StdCapsuletoysid].insert(row.Starlevel);
  for (const auto& [machine, stars] : prices) EXPECT_EQ(stars, std::set({0, 1, 2, 3, 4, 5, 6, 7})) << machine;
}

}  // namespace
