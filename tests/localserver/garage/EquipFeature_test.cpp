/*
 * Checks the weapon store by its sums rather than by single answers: whatever requests arrive,
 * weapons, materials and occupied slots must still add up. Stored and Received reduce the server's
 * and the client's view to the same kind of text map, so that one comparison covers both. Worth
 * treats spent materials as still owned, and Places reports slots that are filled twice or not at
 * all. The random test settles the client before it compares, so that the state it reads is that
 * after the whole batch.
 */
#include "localserver/garage/Equips.h"
#include "localserver/garage/Garage.h"
#include "localserver/social/Mails.h"
#include "rules/garage/EquipRules.h"
#include "rules/growth/VehicleSetup.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"

#include <map>
#include <random>
#include <set>

namespace {

using namespace localserver;
using namespace PROTO_VEHICLE;

constexpr std::uint32_t kLightTank = 110024, kHeavyTank = 110025, kSilverMoney = 2002, kSteelBars = 1001;

Player Role(World& world, const std::string& name) {
  return world.lobby.Of(world.db.First<RoleId>("SELECT id FROM role WHERE name = ?", name).value_or(0));
}

using ById = std::map<std::string, std::string>;
// A later entry for the same id replaces the earlier one, so replaying messages in order ends at
// the latest state.
void Put(ById& all, const stEquip& equip) {
  all[equip.EquipID] = Format("{0} {1}/{2} in {3}", equip.EquipStdID, equip.Rank, equip.Level, equip.EquipSlotStdID);
}
ById Stored(const Player& player) {
  ById all;
  for (const stEquip& equip : Equips::All(player)) Put(all, equip);
  return all;
}
// The weapons as the client knows them from the server's messages.
ById Received(const LobbyClient& client) {
  // Replays lists, additions and updates in the order of arrival. Removals aren't replayed, so the
  // result can equal Stored only where no weapon is destroyed.
  ById all;
  for (const MessageObject& one : client.received) {
    if (const auto list = one.Rec<TSM_EQUIP_LIST>())
      for (const stEquip& equip : list->Equip) Put(all, equip);
    if (const auto added = one.Rec<TSM_EQUIP_ADD>()) Put(all, *added->Equip);
    if (const auto changed = one.Rec<TSM_EQUIP_UPDATE>()) Put(all, *changed->Equip);
  }
  return all;
}

// The player's amount of an item, including what their weapons have cost.
std::int64_t Worth(const Player& player, std::uint32_t item) {
  // Climbs from rank 1, level 1 to the weapon's present state and adds the price of each step. If
  // 500 of 60000 silver go into a level, the count falls to 59500 and the step adds 500 again, so
  // the sum stays the same. A weapon whose state no chain of steps reaches gives -1.
  std::int64_t sum = player.Count(item);
  for (const stEquip& equip : Equips::All(player)) {
    stEquip at = equip;
    at.Rank = at.Level = 1;
    while (at.Rank != equip.Rank || at.Level != equip.Level) {
      const auto next = NextStep(at);
      if (!next) return -1;
      for (const ItemCount& one : *next->price)
        if (one.id == item) sum += one.count;
      at.Rank = next->rank;
      at.Level = next->level;
    }
  }
  return sum;
}

// Returns an empty string if all is well, otherwise the faulty slots, which the failed assertion
// then prints. Slot 0 means storage, where many weapons may lie. Each slot that the factory setup
// fills at the vehicle's rank must be taken by some weapon.
std::string Places(const Player& player) {
  std::string faults;
  std::set<std::uint32_t> taken;
  for (const stEquip& equip : Equips::All(player))
    if (equip.EquipSlotStdID && !taken.insert(equip.EquipSlotStdID).second)
      faults += Format("two in {0} ", equip.EquipSlotStdID);
  for (const Garage::Owned& owned : Garage::All(player))
    for (const stEquip& first : FactorySetup(owned.vehicle, int(owned.rank)).All<stEquip>())
      if (!taken.contains(first.EquipSlotStdID)) faults += Format("none in {0} ", first.EquipSlotStdID);
  return faults;
}

// Weapons that don't fit into the storage wait in the mail, and the list of the others can still be sent.
TEST(Equips, TheStorageIsLimited) {
  constexpr std::uint32_t kWeapon = 5303, kAdvancePart = 5611;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  const Player her = Role(world, "Ann");
  ASSERT_TRUE(world.lobby.Do("a lot", [&] { her.Give({{kWeapon, 990}, {kAdvancePart, 990}}); }));
  // 990 are there already, so 10 of the 5000 still fit into the 1000 places and 4990 go into the
  // mail, for each of the two kinds.
  ASSERT_TRUE(world.lobby.Do("more than fits", [&] { her.Give({{kWeapon, 5000}, {kAdvancePart, 5000}}); }));
  const auto stored = [&](const char* what) {
    return world.db.First<int>(Format("SELECT COUNT(*) FROM {0} WHERE slot = 0", what));
  };
  EXPECT_EQ(stored("equip"), 1000);
  EXPECT_EQ(stored("advance_part"), 1000);
  const auto mails = world.lobby.Part<Mails>().Of(her.role);
  for (const std::size_t newest : {0, 1}) EXPECT_EQ(mails.at(newest).items.at(0).count, 4990u);
  ann.Connect();
  ann.Enter();
  EXPECT_EQ(Received(ann), Stored(her));
}

TEST(Equips, NoRequestLosesOrDoublesAWeaponOrPaysInPart) {
  constexpr int kRequests = 10000, kAtOnce = 200;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann"), bob(world, "Bob");
  const Player her = Role(world, "Ann"), bobs = Role(world, "Bob");
  ASSERT_TRUE(world.lobby.Do("a garage", [&] {
    her.SetLevel(12);
    Garage::Add(her, kHeavyTank);
    Garage::SetRank(her, kLightTank, 3);
    Garage::SetRank(her, kHeavyTank, 5);
    her.Give({{kSilverMoney, 60000}, {kSteelBars, 90}});
    // Spares at rank 1, level 1 add nothing to Worth, since no step has been paid for them yet.
    for (const std::uint32_t kind : {20001u, 23001u, 25001u, 20002u, 23002u, 20003u, 23003u, 20201u}) {
      stEquip spare;
      spare.EquipStdID = kind;
      spare.Rank = spare.Level = 1;
      Equips::Add(her, spare);
    }
  }));
  ann.Settle();
  const ById before = Stored(her), others = Stored(bobs);
  const std::int64_t silver = Worth(her, kSilverMoney), steel = Worth(her, kSteelBars);
  // Malformed ids and a weapon of Bob's stand beside her own ones, which are added below.
  std::vector<std::string> ids{"", "0", "-1", "1 OR 1", others.begin()->first};
  // 11002599 belongs to the heavy tank, as 11002599 / 100 = 110025, but names place 99.
  std::vector<std::uint32_t> slots{0, 1, 11002599, 4294967295u};
  for (const auto& [id, equip] : before) ids.push_back(id);
  for (const stEquip& equip : Equips::All(her)) slots.push_back(equip.EquipSlotStdID);
  // The fixed seed repeats the same requests in each run. Braced initialisers are evaluated from
  // left to right, so the order of the random numbers is fixed, too.
  std::mt19937 random(35);
  const auto any = [&random](const auto& all) { return all[random() % all.size()]; };
  for (int i = 1; i <= kRequests; ++i) {
    const std::string id = any(ids);
    // Five of eight requests mount a weapon, and about 60 of the 10000 raise one by the single-key
    // request.
    switch (random() % 8) {
      case 0: ann.Send(TCM_EQUIP_RANKUP{.EquipID = id}); break;
      case 1: ann.Send(TCM_EQUIP_LEVELUP{.EquipID = id}); break;
      case 2:
        if (random() % 20 == 0) ann.Send(TCM_EQUIP_LEVELUP_ONEKEY{.EquipID = id, .RankUP = std::uint32_t(random())});
        break;
      default: {
        const std::uint32_t slot = any(slots);
        // One time in nine the vehicle is the light tank whatever the slot, so that the two may
        // contradict each other.
        ann.Send(TCM_REPLACE_EQUIP{
            .VehicleStdID = random() % 9 ? slot / 100 : kLightTank, .EquipSlotStdID = slot, .EquipID = id});
      }
    }
    if (i % kAtOnce) continue;
    ann.Settle();
    ASSERT_EQ(Places(her), "") << i;
    ASSERT_EQ(Worth(her, kSilverMoney), silver) << i;
    ASSERT_EQ(Worth(her, kSteelBars), steel) << i;
  }
  const ById after = Stored(her);
  EXPECT_EQ(after.size(), before.size());
  // Without this a server that refuses everything would pass.
  EXPECT_NE(after, before);
  EXPECT_EQ(Received(ann), after);
  EXPECT_EQ(Stored(bobs), others);
}

TEST(Equips, OldVehiclesGetWeaponsWhichStayWhenTheyAreDismantled) {
  World world{std::make_shared<IoLoop>(), {}};
  {
    // This client is gone before the weapons are deleted, so the login below finds a player who
    // owns a vehicle but no weapon.
    LobbyClient ann(world, "Ann");
    ann.Leave();
    ann.Settle();
  }
  const Player her = Role(world, "Ann");
  world.db.Run("DELETE FROM equip");
  LobbyClient ann(world, "Ann");
  const std::size_t first = ann.Await<TSM_EQUIP_LIST>().Equip.size();
  EXPECT_GT(first, 0u);
  EXPECT_EQ(ann.Await<TSM_VEHICLE_LIST>().Vehicle.size(), 1u) << "after its weapons";
  EXPECT_EQ(Places(her), "");

  ASSERT_TRUE(world.lobby.Do("one that comes", [&] { Garage::Add(her, kHeavyTank); }));
  const ById both = Stored(her);
  ASSERT_TRUE(world.lobby.Do("and goes, and comes again", [&] {
    // Removal frees the weapons from the vehicle but keeps them, and the vehicle takes the same
    // ones when it returns. A second set would change the ids and the number in Stored.
    Garage::Remove(her, kHeavyTank);
    EXPECT_EQ(Equips::All(her).size(), both.size());
    EXPECT_TRUE(Equips::Of(her, kHeavyTank).empty());
    Garage::Add(her, kHeavyTank);
  }));
  EXPECT_EQ(Stored(her), both);
}

}  // namespace
