/*
 * Checks which swaps SwapsOf proposes when the weapons of a vehicle are to be exchanged all at
 * once. The test feeds the client a vehicle, its mounted guns and then some spares as server
 * messages, and compares the proposals as one short string. The swaps are only proposed and not
 * carried out, so later calls still find the same equipment.
 */
#include "garage/equipment/SwapAll.h"

#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

namespace {

using namespace PROTO_VEHICLE;

constexpr std::uint32_t kGun = 20001, kMachineGun = 20003;

stEquip Made(std::string id, std::uint32_t kind, std::uint32_t slot = 0, std::uint32_t rank = 1) {
  stEquip equip;
  equip.EquipID = std::move(id);
  equip.EquipStdID = kind;
  equip.Rank = rank;
  equip.Level = 1;
  equip.EquipSlotStdID = slot;
  return equip;
}

std::string Ids(const std::vector<TCM_REPLACE_EQUIP>& swaps) {
  std::string ids;
  // Slot ids are the vehicle id times 100 plus the place, so the remainder is enough: "best" for
  // place 2 gives "2:best ".
  for (const TCM_REPLACE_EQUIP& swap : swaps) ids += Format("{0}:{1} ", swap.EquipSlotStdID % 100, swap.EquipID);
  return ids;
}

}  // namespace

TEST(SwapAll, GivesEachSlotTheBestOrTheWeakestThatIsLeft) {
  PlayerRig ui;
  ui.Receive(TSM_VEHICLE_LIST{.Vehicle = {{.VehicleStdID = kKestrel, .IsGet = true, .IsBattleList = true, .Rank = 5}}});
  const auto kestrel = VehicleDatas::Ins().Of(kKestrel);
  std::vector<std::uint32_t> places;  // slots of its two machine guns
  for (const StdEquipSlot* slot : kestrel->EquipList())
    if (slot->init_weapon_id == int(kMachineGun)) places.push_back(std::uint32_t(slot->id));
  ASSERT_EQ(places.size(), 2u);
  ui.Receive(TSM_EQUIP_LIST{.Equip = {Made("gun", kGun, kKestrel * 100 + 1, 2), Made("left", kMachineGun, places[0], 2),
                                      Made("right", kMachineGun, places[1], 2)}});
  EXPECT_EQ(Ids(SwapsOf(*kestrel, SwapAll::ForTheBest)), "") << "there is nothing better in the storage";
  // Slot 0 leaves these in the storage, while the guns of the first list stay mounted. "same" has
  // rank 1 against the main gun's 2, so it is no candidate for the best.
  ui.Receive(TSM_EQUIP_LIST{.Equip = {Made("new", kMachineGun), Made("good", kMachineGun + 3000),
                                      Made("best", kMachineGun + 5000), Made("same", kGun)}});
  const auto left = places[0] % 100, right = places[1] % 100;
  EXPECT_EQ(Ids(SwapsOf(*kestrel, SwapAll::ForTheBest)), Format("{0}:best {1}:good ", left, right));
  EXPECT_EQ(Ids(SwapsOf(*kestrel, SwapAll::ForTheWeakest)), Format("{0}:new ", left))
      << "the other machine gun is weaker than the next spare one, and the main gun only fits this vehicle";
  // The table outlives this test, so the changed row has to be cleared again below. With the left
  // slot passed over, the right one gets "best" instead of "good".
  auto& row = const_cast<StdEquipSlot&>(*GetMetaData<StdEquipSlot>(places[0]));
  row.replacement_hiding = "1";
  EXPECT_EQ(Ids(SwapsOf(*kestrel, SwapAll::ForTheBest)), Format("{0}:best ", right)) << "the left one stays";
  row.replacement_hiding.clear();
}
