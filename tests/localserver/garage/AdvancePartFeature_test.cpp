/*
 * Creates vehicle parts on the server and lets a client refine, remould, lock, mount and break
 * them by messages. The database is what counts: parts are read from it anew after the requests,
 * and costs are taken from the player's item counts. Most tests follow one feature through its
 * steps, and a long one mixes thousands of random requests and checks the rules that must hold
 * after any of them.
 */
#include "localserver/garage/AdvancePartStore.h"
#include "localserver/garage/Equips.h"
#include "localserver/garage/Garage.h"
#include "localserver/lobby/NeedRow.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_equip.h"
#include "tables/rows_item.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"

#include <map>
#include <random>
#include <set>

namespace advance_part_feature_test {

using namespace localserver;
using namespace PROTO_VEHICLE;
using AdvanceParts::Work;

// A place's ID is the vehicle's ID followed by two digits, here 110024 * 100 + 16 = 11002416.
constexpr std::uint32_t kTank = 110024, kPlace = kTank * 100 + 16, kBracing = 30015;

struct AdvancePartFeature : testing::Test {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player her = world.lobby.Online().front();

  // Makes a part of the given kind, raises it to the rank and returns its ID. The kind must have a
  // row in StdEquip, for the result of the lookup is used unchecked.
  std::string Add(std::uint32_t kind, std::uint32_t rank = 1) {
    std::string id;
    EXPECT_TRUE(world.lobby.Do("a part", [&] {
      stAdvencePart part = AdvancePartStore::AddNew(her, *GetMetaData<StdEquip>(kind));
      // Each step raises the rank and then fills the places for attributes that it has opened. The
      // part is a local copy, so nothing of this lasts until Set stores it.
      for (; part.Rank < rank; AdvancePartStore::FillPlaces(her, part)) AdvanceParts::Grow(part);
      AdvancePartStore::Set(her, part);
      id = part.AdvencePartID;
    }));
    return id;
  }
  void Give(const Items& items) {
    world.lobby.Do("goods", [&] { her.Give(items); });
  }
  // Reads the part anew each time. A copy held from before a request keeps the old values, which
  // the tests use for comparison.
  stAdvencePart Of(const std::string& id) { return AdvancePartStore::Find(her, id); }
  // The attributes' numbers and values in their order, in a form that can be compared as a whole.
  // Colors are left out.
  static std::vector<std::pair<std::uint32_t, int>> Values(const stAdvencePart& part) {
    std::vector<std::pair<std::uint32_t, int>> all;
    for (const auto& one : part.BaseAttribute) all.emplace_back(one.AttributeNum, one.AttributeValue);
    return all;
  }
};

TEST_F(AdvancePartFeature, OfTenResultsOneIsKept) {
  const std::string id = Add(kBracing, 5);
  Give({{kScrap, 100}, {kSilver, 20000}});
  const std::int64_t silver = her.Count(kSilver), scrap = her.Count(kScrap);
  const stAdvencePart before = Of(id);
  ASSERT_EQ(before.BaseAttribute.size(), 4u);
  // The lock comes before the rolling, so it is part of the price: each of the ten results costs 8
  // scrap and 400 silver, paid when the list is made and not when one is chosen.
  ann.Send(TCM_ADVENCEPART_LOCK{.Id = 2, .PartID = id, .AttributeSlotId = 1});
  ann.Send(TCM_ADVENCEPART_REFINE_LIST{.PartID = id, .Count = 10});
  const auto list = ann.Await<TSM_ADVENCEPART_REFINE_LIST>();
  ASSERT_EQ(list.AdvencePartRefine.size(), 10u);
  EXPECT_EQ(scrap - her.Count(kScrap), 10 * 8) << "one is locked";
  EXPECT_EQ(silver - her.Count(kSilver), 10 * 400);
  EXPECT_EQ(Values(Of(id)), Values(before)) << "nothing changes yet";
  // Any of the results will do. It is chosen by the index it carries, not by its position in the
  // list.
  const auto& chosen = list.AdvencePartRefine[6];
  // Slots count from 1, so the locked slot 1 is element 0, and it keeps its value in the result.
  EXPECT_EQ(chosen.RefineAttribute[0].AttributeValue, before.BaseAttribute[0].AttributeValue);
  ann.Send(TCM_ADVENCEPART_REFINE_CHOOSE{.AdvencePartID = id, .Index = chosen.index});
  ann.Settle();
  for (std::size_t i = 0; i < 4; ++i) {
    EXPECT_EQ(Of(id).BaseAttribute[i].AttributeNum, before.BaseAttribute[i].AttributeNum);
    EXPECT_EQ(Of(id).BaseAttribute[i].AttributeValue, chosen.RefineAttribute[i].AttributeValue);
  }
  ann.Forget();
  // Another result of the same list is tried. The first choice has used up the whole list, so this
  // one is refused.
  ann.Send(TCM_ADVENCEPART_REFINE_CHOOSE{.AdvencePartID = id, .Index = list.AdvencePartRefine[1].index});
  EXPECT_NE(ann.Await<TSM_VEHICLE_ERROR>().error, 0u) << "only once";
}

// Otherwise players could roll ten cheap results first, and lock attributes afterwards without paying for that.
TEST_F(AdvancePartFeature, LockingAfterRollingMakesTheResultsInvalid) {
  const std::string id = Add(kBracing, 5);
  Give({{kScrap, 100}, {kSilver, 20000}});
  const auto before = Values(Of(id));
  ann.Send(TCM_ADVENCEPART_REFINE_LIST{.PartID = id, .Count = 10});
  const auto result = ann.Await<TSM_ADVENCEPART_REFINE_LIST>().AdvencePartRefine[3];
  // The same message is sent twice, once with the lock and once without it, so the lock alone
  // makes the difference.
  const TCM_ADVENCEPART_REFINE_CHOOSE keep{.AdvencePartID = id, .Index = result.index};
  ann.Send(TCM_ADVENCEPART_LOCK{.Id = 2, .PartID = id, .AttributeSlotId = 1});
  ann.Send(keep);
  EXPECT_EQ(ann.Await<TSM_VEHICLE_ERROR>().error, std::uint32_t(eGarage_LockedSince));
  EXPECT_EQ(Values(Of(id)), before);
  // Without the lock the part is again as it was when the results were rolled. The refusal hasn't
  // thrown them away, so the choice now succeeds.
  ann.Send(TCM_ADVENCEPART_UNLOCK{.Id = 2, .PartID = id, .AttributeSlotId = 1});
  ann.Send(keep);
  ann.Settle();
  for (std::size_t i = 0; i < before.size(); ++i)
    EXPECT_EQ(Of(id).BaseAttribute[i].AttributeValue, result.RefineAttribute[i].AttributeValue);
}

TEST_F(AdvancePartFeature, RemouldingChangesAttributesAndMissingPartsCostGold) {
  const std::string id = Add(kBracing, 5);
  Give({{kSilver, 20000}, {kGold, 1000}, {kVehicleParts, 3}});
  const std::int64_t parts = her.Count(kVehicleParts), gold = her.Count(kGold);
  const stAdvencePart before = Of(id);
  ann.Send(TCM_ADVENCEPART_REMOULD{.PartID = id, .IsReservedValue = true});
  ann.Settle();
  EXPECT_EQ(parts - her.Count(kVehicleParts), 1);
  std::set<std::uint32_t> numbers;
  for (std::size_t i = 0; i < 4; ++i) {
    // The reference sign belongs to the first name only. The second is a copy, which it must be,
    // since Of returns a temporary part.
    const auto &was = before.BaseAttribute[i], now = Of(id).BaseAttribute[i];
    EXPECT_NE(now.AttributeNum, was.AttributeNum);
    EXPECT_EQ(now.Color, was.Color) << "protected";
    numbers.insert(now.AttributeNum);
  }
  // Four different numbers show that no attribute was dealt twice.
  EXPECT_EQ(numbers.size(), 4u);
  const std::int64_t scrap = her.Count(kScrap);
  // All scrap has to go, or the refining would be paid with it and not with gold. The gold is
  // compared with the count from before the remoulding, so that mustn't have cost any either.
  if (scrap) world.lobby.Do("nothing left", [&] { her.Pay({kScrap, scrap}); });
  ann.Send(TCM_ADVENCEPART_REFINE{.PartID = id, .Count = 1, .Color = kPurple});
  ann.Settle();
  EXPECT_EQ(gold - her.Count(kGold), 4 * NeedRow<StdItem>(kScrap).quick_buy_price);
}

// Parts and weapons are dismantled by their IDs, so these must be unique.
TEST_F(AdvancePartFeature, NoRequestLosesOrDoublesAPart) {
  // The rules are checked after every 200 requests, thirty times in all, because reading all parts
  // after each one would be slow.
  constexpr int kRequests = 6000, kAtOnce = 200;
  ASSERT_TRUE(world.lobby.Do("a garage", [&] {
    her.SetLevel(12);
    Garage::SetRank(her, kTank, 4);
    her.Give({{kSilver, 900000}, {kGold, 3000}, {kScrap, 4000}, {kVehicleParts, 200}, {kOptics, 60}});
  }));
  // These come first so that requests also name parts that don't exist. Such a request must change
  // nothing.
  std::vector<std::string> ids{"", "0", "-1", "1 OR 1", "x"};
  for (const std::uint32_t kind : {30011u, 30015u, 30015u, 30023u, 30025u, 30035u, 30041u}) ids.push_back(Add(kind));
  // Weapons' IDs join the list after the check that no part has the same one. Requests for parts
  // then sometimes name a weapon.
  for (const stEquip& equip : Equips::All(her)) {
    EXPECT_FALSE(std::ranges::count(ids, equip.EquipID)) << "a weapon has it";
    ids.push_back(equip.EquipID);
  }
  const std::size_t first = AdvancePartStore::All(her).size();
  // A fixed seed gives the same requests in each run, so a failure can be repeated.
  std::mt19937 random(34);
  const auto any = [&random](const auto& all) { return all[random() % all.size()]; };
  // Besides the tank's places there are small numbers, a place of another vehicle and the largest
  // value the type can hold.
  const std::vector<std::uint32_t> slots{0, 1, kPlace, kPlace + 1, kPlace + 2, kPlace + 3, 11002516, 4294967295u};
  const auto number = [&random] { return std::uint32_t(random() % 12); };
  for (int i = 1; i <= kRequests; ++i) {
    const std::string id = any(ids);
    // Cases 7 and 8 both fall to the default, so mounting is twice as frequent as the others. The
    // divisions of number() keep values near the valid ones but let some miss: a third of it is 0
    // to 3, and half of it is 0 to 5.
    switch (random() % 9) {
      case 0: ann.Send(TCM_ADVENCEPART_RANKUP{.PartID = id}); break;
      case 1: ann.Send(TCM_ADVENCEPART_REMOULD{.PartID = id, .IsReservedValue = random() % 2 == 0}); break;
      case 2: ann.Send(TCM_ADVENCEPART_REFINE{.PartID = id, .Count = number() / 6, .Color = number()}); break;
      case 3: ann.Send(TCM_ADVENCEPART_LOCK{.Id = number() / 3, .PartID = id, .AttributeSlotId = number() / 2}); break;
      case 4:
        ann.Send(TCM_ADVENCEPART_UNLOCK{.Id = number() / 3, .PartID = id, .AttributeSlotId = number() / 2});
        break;
      case 5: ann.Send(TCM_ADVENCEPART_REFINE_LIST{.PartID = id, .Count = random() % 3 ? 10 : number()}); break;
      case 6: ann.Send(TCM_ADVENCEPART_REFINE_CHOOSE{.AdvencePartID = id, .Index = number()}); break;
      default: ann.Send(TCM_REPLACE_ADVENCEPART{.VehicleStdID = kTank, .PartSlotStdID = any(slots), .PartID = id});
    }
    // The requests pile up until the next multiple of 200, so the server gets many before their
    // answers are read.
    if (i % kAtOnce) continue;
    ann.Settle();
    std::set<std::uint32_t> taken;
    const auto all = AdvancePartStore::All(her);
    // Nothing in the mix breaks or adds parts, so their number must stay the same.
    ASSERT_EQ(all.size(), first);
    for (const stAdvencePart& part : all) {
      const auto* row = GetMetaData<StdEquip>(part.AdvencePartStdID);
      ASSERT_EQ(int(part.BaseAttribute.size()), AdvanceParts::PlacesAt(*row, int(part.Rank)));
      std::set<std::uint32_t> numbers;
      for (const auto& one : part.BaseAttribute) {
        const auto kind = AdvanceParts::KindAt(part, int(one.AttributeNum));
        ASSERT_TRUE(kind);
        // The permitted range depends on the attribute's kind and on its color, so a new color
        // with an old value would show here.
        const auto [lowest, highest] = RangeOf(*kind, int(one.Color));
        ASSERT_TRUE(one.AttributeValue >= lowest && one.AttributeValue <= highest);
        numbers.insert(one.AttributeNum);
      }
      ASSERT_EQ(numbers.size(), part.BaseAttribute.size());
      // At least one attribute must stay unlocked, or refining would have nothing left to change.
      ASSERT_LT(AdvanceParts::LocksOf(part, Work::Refine), int(part.BaseAttribute.size()));
      if (part.AdvencePartSlotStdID) {
        // The insertion fails if another part is already in this place, so no two parts can share
        // one.
        ASSERT_TRUE(taken.insert(part.AdvencePartSlotStdID).second);
        ASSERT_LT(part.AdvencePartSlotStdID, kPlace + 2) << "opens later";
      }
    }
  }
  // If the server refused everything, the rules above would hold too. A mounted part of a higher
  // rank proves that some requests worked.
  EXPECT_TRUE(std::ranges::any_of(AdvancePartStore::All(her),
                                  [](const auto& part) { return part.AdvencePartSlotStdID && part.Rank > 1; }));
  // The client's messages agree with the database.
  std::map<std::string, std::pair<std::uint32_t, std::uint32_t>> message, stored;
  // Nothing was forgotten during this test, so the messages are replayed from the start and the
  // last one for a part counts. An added part stands at {0, 0} until an update brings its rank and
  // place.
  for (const MessageObject& one : ann.received) {
    if (const auto added = one.Rec<TSM_ADVENCEPART_ADD>()) message[added->AdvencePart->AdvencePartID] = {};
    if (const auto changed = one.Rec<TSM_ADVENCEPART_UPDATE>())
      message[changed->AdvencePart->AdvencePartID] = {changed->AdvencePart->Rank,
                                                      changed->AdvencePart->AdvencePartSlotStdID};
  }
  for (const stAdvencePart& part : AdvancePartStore::All(her))
    stored[part.AdvencePartID] = {part.Rank, part.AdvencePartSlotStdID};
  EXPECT_EQ(message, stored);
}

TEST_F(AdvancePartFeature, AreBrokenOnceTheyAreTakenOff) {
  Garage::SetRank(her, kTank, 3);
  const std::string id = Add(kBracing, 3);
  ann.Send(TCM_REPLACE_ADVENCEPART{.VehicleStdID = kTank, .PartSlotStdID = kPlace, .PartID = id});
  ann.Send(TCM_ADVENCEPART_BREAK{.AdvencePartID = id, .Select = 1});
  ann.Await<TSM_VEHICLE_ERROR>();  // it is mounted
  ASSERT_EQ(AdvancePartStore::Of(her, kTank).size(), 1u);
  // The reset takes the part off its vehicle but doesn't destroy it, so the request that was
  // refused before can now succeed.
  world.lobby.Do("its vehicle restarts", [&] { Garage::Reset(her, kTank); });
  EXPECT_TRUE(AdvancePartStore::Of(her, kTank).empty());
  // These are counted after the reset, so that anything it gives back isn't taken for the yield of
  // the broken part.
  const std::int64_t optics = her.Count(kOptics), silver = her.Count(kSilver);
  ann.Send(TCM_ADVENCEPART_BREAK{.AdvencePartID = id, .Select = 1});
  EXPECT_EQ(ann.Await<TSM_ADVENCEPART_DEL>().AdvencePartID, id);
  EXPECT_EQ(her.Count(kOptics) - optics, 1);
  EXPECT_EQ(her.Count(kSilver) - silver, 3000) << "half of what its ranks have cost";
}

}  // namespace advance_part_feature_test
