/*
 * Tests when a vehicle or one of its slots is marked as improvable. Messages as from the server
 * set up the vehicle, its mounted gun and the storage, and the rig provides money and items; then
 * CanImprove is asked about a slot and ImprovementOf about the vehicle. The tests change one
 * condition after another, so their later checks build on the state that the earlier ones left
 * behind.
 */
#include "state/garage/vehicles/Improvement.h"

#include "rules/garage/EquipRules.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

namespace improvement_test {

using namespace PROTO_VEHICLE;
using namespace PROTO_ITEMPACK;

// A slot's id is the vehicle's id times 100 plus the slot's number: 110024 gives 11002401 for the
// gun.
constexpr std::uint32_t kGunPlace = kKestrel * 100 + 1, kAdvancePlace = kKestrel * 100 + 16;
constexpr std::uint32_t kGun = 20001, kLastGun = 25001, kBulwarkGun = 25002;

// Without a slot, the weapon lies in the storage instead of being mounted.
stEquip Made(std::string id, std::uint32_t kind, std::uint32_t slot = 0) {
  stEquip equip;
  equip.EquipID = std::move(id);
  equip.EquipStdID = kind;
  equip.Rank = equip.Level = 1;
  equip.EquipSlotStdID = slot;
  return equip;
}

struct Improvements : testing::Test {
  PlayerRig ui;
  // Fetched once in SetUp; the tests rely on later messages showing up in this same object.
  VehicleDatas::Vehicle kestrel;

  void SetUp() override {
    Vehicle(true);
    ui.Receive(TSM_EQUIP_LIST{.Equip = {Made("1", kGun, kGunPlace)}});
    kestrel = VehicleDatas::Ins().Of(kKestrel);
  }
  void Vehicle(bool goesIntoBattle, std::uint32_t rank = 5) {
    ui.Receive(TSM_VEHICLE_LIST{
        .Vehicle = {{.VehicleStdID = kKestrel, .IsGet = true, .IsBattleList = goesIntoBattle, .Rank = rank}}});
  }
  void Update(const stEquip& equip) {
    TSM_EQUIP_UPDATE update;
    update.Equip.Make() = equip;
    ui.Receive(update);
  }
  void Rich() {
    ui.Pay(CurrencyType_Silver, 9000000);
    for (const std::uint32_t item : {1000, 1001, 1002, 1003, 1004}) ui.Have(item, 9999);
  }
  bool AtGun() const { return CanImprove(*kestrel, *GetMetaData<StdEquipSlot>(kGunPlace)); }
};

TEST_F(Improvements, ABetterGunInTheStorageMarksItsSlotAndVehicle) {
  EXPECT_EQ(ImprovementOf(*kestrel), Improvement::None);
  ui.Receive(TSM_EQUIP_LIST{.Equip = {Made("2", kBulwarkGun), Made("3", kGun)}});
  EXPECT_FALSE(AtGun()) << "the storage only has another vehicle's gun, and one that isn't better";
  ui.Receive(TSM_EQUIP_LIST{.Equip = {Made("4", kLastGun)}});
  EXPECT_TRUE(AtGun());
  EXPECT_EQ(ImprovementOf(*kestrel), Improvement::Gear);
  Vehicle(false);
  EXPECT_TRUE(AtGun());
  EXPECT_EQ(ImprovementOf(*kestrel), Improvement::None) << "the vehicle isn't in the battle list";
  Vehicle(true, 1);
  EXPECT_FALSE(AtGun()) << "the vehicle's rank is too low for so many stars";
}

TEST_F(Improvements, TheNextRankAndVersionCountOnceTheyAreDueAndAffordable) {
  Rich();
  EXPECT_FALSE(AtGun()) << "single levels don't count";
  // Has the id of the gun from SetUp, so that Update changes the mounted one instead of adding
  // another.
  stEquip gun = Made("1", kGun, kGunPlace);
  gun.Level = std::uint32_t(TopLevel(*GetMetaData<StdEquip>(kGun), 1));
  Update(gun);
  EXPECT_TRUE(AtGun());
  // Pay sets the balance, so 0 takes the silver away again, while the items remain.
  ui.Pay(CurrencyType_Silver, 0);
  EXPECT_FALSE(AtGun());
  Rich();
  // Climbs on the local copy alone; the game learns of the result through the single Update
  // afterwards.
  while (const auto next = NextStep(gun)) {
    gun.Rank = next->rank;
    gun.Level = next->level;
  }
  Update(gun);
  EXPECT_TRUE(AtGun()) << "the next version is affordable";
  Vehicle(true, 2);
  EXPECT_FALSE(AtGun()) << "the vehicle's rank is too low for the next version";
}

TEST_F(Improvements, AnEmptyPlaceForAnAdvancePartIsMarkedOnceOneFits) {
  const auto* place = GetMetaData<StdEquipSlot>(kAdvancePlace);
  ASSERT_TRUE(place);
  EXPECT_FALSE(CanImprove(*kestrel, *place));
  TSM_ADVENCEPART_ADD added;
  stAdvencePart& part = added.AdvencePart.Make() = {.AdvencePartID = "7", .Rank = 1};
  // Takes a part of the type that the place asks for; if several rows match, the last one stays.
  for (const StdEquip& row : GetMetaDataMap<StdEquip>())
    if (row.Type == place->equip_weapontype) part.AdvencePartStdID = std::uint32_t(row.equip_id);
  ui.Receive(added);
  EXPECT_TRUE(CanImprove(*kestrel, *place));
  EXPECT_EQ(ImprovementOf(*kestrel), Improvement::Gear);
}

TEST_F(Improvements, TheVehicleItselfComesFirstAndLentOnesNever) {
  ui.Receive(TSM_EQUIP_LIST{.Equip = {Made("4", 23001)}});
  Vehicle(true, 3);
  EXPECT_EQ(ImprovementOf(*kestrel), Improvement::Gear);
  // The better gun is still in the storage, so now both improvements are due and the vehicle's
  // rank wins.
  Rich();
  EXPECT_EQ(ImprovementOf(*kestrel), Improvement::Rank);
  constexpr std::uint32_t kLent = 110069;
  ui.Receive(TSM_VEHICLE_LIST{
      .Vehicle = {{.VehicleStdID = kLent, .IsGet = true, .IsBattleList = true, .Rank = 1, .DueTime = 2000000000}}});
  const auto lent = VehicleDatas::Ins().Of(kLent);
  EXPECT_EQ(ImprovementOf(*lent), Improvement::None);
  // The player is still rich here, so it isn't a lack of money that rules out the part.
  EXPECT_FALSE(lent->BasePartList[0].PartLevIsUpgrade(*lent));
}

}  // namespace improvement_test
