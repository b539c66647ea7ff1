/*
 * Tests what players do to their weapons: forge attributes, draw skills, raise levels and
 * versions, and break weapons up. The fixture logs one client in and works on both ends of the
 * server: requests go out through ann, while her reads and prepares the stored state directly.
 * Error joins the two by settling the client, returning the last refusal and dropping the
 * collected messages, so a message that a test still needs must be awaited first. Other tests send
 * nothing and walk through the game's tables to hold forging and upgrades to their budgets.
 */
#include "localserver/battle/Fights.h"
#include "localserver/garage/AdvancePartStore.h"
#include "localserver/garage/Equips.h"
#include "localserver/garage/Garage.h"
#include "protocol/PROTO_EQUIP_FORGE.h"
#include "protocol/PROTO_ERROR.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "rules/battle/BattleProps.h"
#include "rules/economy/ItemSums.h"
#include "rules/garage/EquipForging.h"
#include "rules/garage/EquipRules.h"
#include "rules/garage/EquipSkills.h"
#include "rules/growth/VehicleSetup.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_equip.h"
#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tests/localserver/battle/TestBattle.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/TestTables.h"

#include <algorithm>
#include <map>
#include <random>
#include <set>
#include <tuple>

namespace forge_feature_test {

using namespace localserver;
using namespace PROTO_VEHICLE;
using namespace PROTO_EQUIP_FORGE;

// A slot's id is the vehicle's id times 100 plus the place: 110024 * 100 + 1 = 11002401.
constexpr std::uint32_t kTank = 110024, kMainPlace = kTank * 100 + 1, kGun = 20001, kLastGun = 25001;
constexpr std::uint32_t kComposite = 1004;

// The order of the members matters: ann needs world, and her is the first player online, so Ann
// must have logged in by then and no other client before her.
struct Weapons : testing::Test {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player her = world.lobby.Online().front();

  // Puts a weapon straight into her store, at the given rank and level and without payment. The id
  // is the one that Equips::Add returns; it stays empty if the lobby doesn't run the work.
  std::string Add(std::uint32_t kind, std::uint32_t rank = 1, std::uint32_t level = 1) {
    std::string id;
    EXPECT_TRUE(world.lobby.Do("a weapon", [&] {
      stEquip equip;
      equip.EquipStdID = kind;
      equip.Rank = rank;
      equip.Level = level;
      id = Equips::Add(her, equip).EquipID;
    }));
    return id;
  }
  void Give(const Items& items) {
    world.lobby.Do("goods", [&] { her.Give(items); });
  }
  // Gives a copy of the stored weapon, so one that was read before a request doesn't show what the
  // request has changed.
  stEquip Of(const std::string& id) { return Equips::Find(her, id); }
  // 0 means that no refusal has arrived since the messages were last dropped. Of several refusals
  // the last one wins, so an expected 0 vouches for all requests since then, but an expected code
  // just for the last refusal.
  std::uint32_t Error() {
    ann.Settle();
    std::uint32_t error = 0;
    for (const MessageObject& one : ann.received) {
      if (const auto refused = one.Rec<TSM_SEND_ERROR>()) error = refused->error;
      if (const auto refused = one.Rec<TSM_VEHICLE_ERROR>()) error = refused->error;
    }
    ann.Forget();
    return error;
  }
};

// The results agree with the odds that the screen shows.
TEST_F(Weapons, TenThousandForgingsKeepTheOddsThatTheScreenShows) {
  constexpr int kForgings = 10000, kAtOnce = 500;
  // Scrap is given to the piece, 4 * 10000 + 6 = 40006, and the test ends by checking that none is
  // left.
  Give({{kSilver, 200 * (kForgings + 1)}, {kScrap, 4 * kForgings + 6}});
  const std::string id = Add(kLastGun);
  ann.Send(TCM_UNLOCK_SLOT{.equip_id = id, .slot_index = 1});
  ann.Settle();
  // The odds depend on how often the slot has been forged; each of the three lines covers a range
  // of such counts.
  const auto lines = EquipForging::OddsLines(Of(id));
  ASSERT_EQ(lines.size(), 3u);
  ann.Forget();
  // Parentheses make one zero for each colour; braces would make a list with a single number.
  std::vector<double> expected(kAttributeColours), drawn(kAttributeColours);
  // The opened slot counts as forged once, so the first answer has to report 2 and the last one
  // 10001.
  std::uint32_t times = 1;
  for (int sent = 0; sent < kForgings; sent += kAtOnce) {
    for (int i = 0; i < kAtOnce; ++i) ann.Send(TCM_FORGE_LEVEL{.equip_id = id, .slot_index = 1});
    ann.Settle();
    for (const MessageObject& one : ann.received) {
      const auto message = one.Rec<TSM_UPDATE_EQUIP_FORGE>();
      if (!message) continue;
      // The line is chosen by the count before this forging, so times may rise only after it: the
      // first answer is judged by the line that holds 1.
      const auto line = std::ranges::find_if(lines, [times](const auto& range) { return range.Holds(int(times)); });
      ASSERT_NE(line, lines.end());
      // Adds probabilities instead of draws: a colour shown with 25 % adds 0.25 for each forging.
      // So the expectation follows the odds as they change from line to line.
      for (std::size_t colour = 0; colour < drawn.size(); ++colour) expected[colour] += line->odds[colour] / 100.0;
      ++drawn[message->forge_list.front().Prop->Color];
      EXPECT_EQ(message->forge_list.front().ForgeCount, ++times);
    }
    ann.Forget();
  }
  EXPECT_EQ(times, std::uint32_t(kForgings + 1));
  for (std::size_t colour = 0; colour < drawn.size(); ++colour) {
    std::printf("%s%.2f %% (shown: %.2f)", colour ? ", " : "", drawn[colour] * 100 / kForgings,
                expected[colour] * 100 / kForgings);
    // 0.015 leaves room for chance: with 10000 draws the standard deviation is at most 0.005,
    // reached by a colour with odds of 50 %, so the limit is at least three times that.
    EXPECT_NEAR(drawn[colour] / kForgings, expected[colour] / kForgings, 0.015) << colour;
  }
  std::printf("\n");
  EXPECT_EQ(her.Count(kScrap), 0);
}

TEST_F(Weapons, OfTenForgingsOneIsKeptAndAnotherWeaponTakesItOver) {
  Give({{kSilver, 9000}, {kScrap, 60}});
  const std::string id = Add(kLastGun), other = Add(23001), found = Add(23003);
  ann.Send(TCM_FORGE_LEVEL{.equip_id = id, .slot_index = 1, .is_multi = true});
  EXPECT_EQ(Error(), PROTO_ERROR::eRoom_EquipForge_SlotLocked);
  ann.Send(TCM_UNLOCK_SLOT{.equip_id = id, .slot_index = 1});
  // The first slot opens and the second request fails, so the error below is that of slot 5.
  ann.Send(TCM_UNLOCK_SLOT{.equip_id = id, .slot_index = 5});
  EXPECT_EQ(Error(), PROTO_ERROR::eRoom_EquipForge_IndexInvalid);
  const stEquip before = Of(id);
  ann.Send(TCM_FORGE_LEVEL{.equip_id = id, .slot_index = 1, .is_multi = true});
  const auto rolled = ann.Await<TSM_LEVEL_FORGE_RES_LIST>();
  ASSERT_EQ(rolled.prop_list.size(), 10u);
  EXPECT_EQ(Of(id).EquipForge.front().Prop->Value, before.EquipForge.front().Prop->Value) << "nothing changes yet";
  // The seventh result is chosen by the index it carries, not by its position, so the test doesn't
  // depend on where the numbering starts.
  const TForgeResult& chosen = rolled.prop_list[6];
  // Forging rolls a new value and colour for the attribute that is already there; it doesn't
  // change which attribute it is.
  EXPECT_EQ(chosen.prop->StdID, before.EquipForge.front().Prop->StdID);
  ann.Send(TCM_CHOOSE_FORGE_RES{.equip_id = id, .slot_index = 1, .chosen_index = chosen.index});
  EXPECT_EQ(Error(), 0u);
  EXPECT_EQ(Of(id).EquipForge.front().Prop->Value, chosen.prop->Value);
  ann.Send(TCM_CHOOSE_FORGE_RES{.equip_id = id, .slot_index = 1, .chosen_index = 2});
  EXPECT_EQ(Error(), PROTO_ERROR::eRoom_EquipForge_InvalidRes) << "only once";

  ann.Send(TCM_FORGE_INHERIT{.source_equip_id = id, .target_equip_id = found});
  EXPECT_EQ(Error(), PROTO_ERROR::eRoom_EquipForge_TargetInvalid) << "a machine gun";
  ann.Send(TCM_FORGE_INHERIT{.source_equip_id = id, .target_equip_id = other});
  // The source keeps its id but reaches the client as a removal followed by an addition. Both are
  // awaited before Error, which would drop them.
  EXPECT_EQ(ann.Await<TSM_EQUIP_DEL>().EquipID, id) << "else games would keep its attributes";
  EXPECT_TRUE(ann.Await<TSM_EQUIP_ADD>().Equip->EquipForge.empty());
  EXPECT_EQ(Error(), 0u);
  EXPECT_TRUE(Of(id).EquipForge.empty());
  EXPECT_EQ(Of(other).EquipForge.front().Prop->Value, chosen.prop->Value);
}

TEST_F(Weapons, AreLeftAsTheyAreIfTheTablesHaveNothingToForge) {
  Give({{kSilver, 9000}, {kScrap, 60}});
  const std::string id = Add(kLastGun);
  // Replaces one table while the others stay those of the game. The weapon is made before that, so
  // only the unlocking meets the changed table.
  const TestTables tables({{&StdEquipcastPropertyGroup::kClass, "ID AttributeLibrary\n1 99\n"}},
                          TestTables::Others::OfTheGame);
  ann.Send(TCM_UNLOCK_SLOT{.equip_id = id, .slot_index = 1});
  EXPECT_EQ(Error(), eRoom_NotForSale);
}

// The other weapon's attribute comes into a closed slot, while this weapon has the same one in another slot.
TEST_F(Weapons, ATransferClosesNoSlot) {
  Give({{kSilver, 9000}, {kScrap, 60}});
  const std::string from = Add(kLastGun), to = Add(kLastGun);
  // Both weapons are of the same kind, so an attribute from the source's library fits the target,
  // too.
  const AttributeKind kind = EquipForging::Library(Of(from)).front();
  ASSERT_TRUE(world.lobby.Do("forged weapons", [&] {
    // The source has the attribute in slot 1 with colour 0, the target the same one in red in slot
    // 2, and the target's slot 1 is still closed.
    for (const auto& [id, place, colour] : {std::tuple(from, 1u, 0), std::tuple(to, 2u, kRed)}) {
      stEquip equip = Of(id);
      equip.EquipForge.push_back({.SlotIndex = place,
                                  .ForgeCount = 1,
                                  .Prop = EquipForging::PropOf(kind, {kind.number, kind.highest, colour})});
      Equips::SetForging(her, equip);
    }
  }));
  ann.Send(TCM_FORGE_INHERIT{.source_equip_id = from, .target_equip_id = to});
  EXPECT_EQ(Error(), 0u);
  const auto forged = Of(to).EquipForge;
  ASSERT_EQ(forged.size(), 2u);
  EXPECT_EQ(forged[0].Prop->StdID, std::uint32_t(kind.id));
  // A weapon may not have the same attribute twice. So the target's own one gives way to another,
  // but its slot stays open and stays red, since the player has paid for both.
  EXPECT_NE(forged[1].Prop->StdID, std::uint32_t(kind.id));
  EXPECT_EQ(forged[1].Prop->Color, std::uint32_t(kRed));
}

// Random requests for forging, skills, new versions and dismantling, also with other players' weapons.
TEST_F(Weapons, NoRequestLosesOrDoublesWhatWasPaidFor) {
  // Checks follow after each 200 requests, 30 times in all. A failure therefore points to a batch,
  // not to a single request.
  constexpr int kRequests = 6000, kAtOnce = 200;
  LobbyClient bob(world, "Bob");
  const Player bobs = world.lobby.Online().back();
  ASSERT_TRUE(world.lobby.Do("a garage", [&] {
    her.SetLevel(12);
    Garage::SetRank(her, kTank, 5);
    her.Give(
        {{kSilver, 900000}, {kScrap, 9000}, {kSteel, 3000}, {kVehicleParts, 900}, {kOptics, 60}, {kComposite, 60}});
  }));
  // Four malformed ids and a weapon of Bob's. Her own ids stay in the list after their weapons are
  // broken, so later requests also name weapons that are gone.
  std::vector<std::string> ids{"", "0", "-1", "1 OR 1", Equips::All(bobs).front().EquipID};
  // Rank 2 opens the first place for a skill, so the spares can learn from the start.
  for (const std::uint32_t kind : {kGun, 23001u, kLastGun, kLastGun, 25003u, 25003u, 23010u})
    ids.push_back(Add(kind, kind == kLastGun ? 3 : 2));
  for (const stEquip& equip : Equips::Of(her, kTank)) ids.push_back(equip.EquipID);
  const std::size_t others = Equips::All(bobs).size(), mounted = Equips::Of(her, kTank).size();
  std::mt19937 random(35);
  const auto any = [&] { return ids[random() % ids.size()]; };
  // 0 to 5 includes places that don't exist: forging slots count from 1, while the first skill
  // slot is 0.
  const auto place = [&] { return std::uint32_t(random() % 6); };
  for (int i = 1; i <= kRequests; ++i) {
    switch (random() % 13) {
      case 0: ann.Send(TCM_UNLOCK_SLOT{.equip_id = any(), .slot_index = place()}); break;
      case 1:
        ann.Send(TCM_CHANGE_PROP{.equip_id = any(), .slot_index = place(), .is_protected = random() % 2 == 0});
        break;
      case 2: ann.Send(TCM_FORGE_LEVEL{.equip_id = any(), .slot_index = place(), .is_multi = random() % 4 == 0}); break;
      case 3: ann.Send(TCM_CHOOSE_FORGE_RES{.equip_id = any(), .slot_index = place(), .chosen_index = place()}); break;
      case 4: ann.Send(TCM_FORGE_INHERIT{.source_equip_id = any(), .target_equip_id = any()}); break;
      case 5: ann.Send(TCM_EQUIP_SKILL_SLOT_UNLOCK{.EquipID = any(), .EquipSkillSlot = place()}); break;
      case 6:
        ann.Send(
            TCM_EQUIP_SKILL_CHANGE{.EquipID = any(), .EquipSkillSlot = place(), .IsReservedValue = random() % 2 == 0});
        break;
      case 7: ann.Send(TCM_EQUIP_SKILL_LEVELUP{.EquipID = any(), .EquipSkillSlot = place()}); break;
      case 8:
        ann.Send(TCM_EQUIP_SKILL_INHERIT{
            .SourceID = any(), .SourcekillSlot = place(), .DestID = any(), .DestSkillSlot = place()});
        break;
      case 9: ann.Send(TCM_EQUIP_REMOULD{.VehicleStdID = kTank, .EquipSlotStdID = kMainPlace, .EquipID = any()}); break;
      case 10: ann.Send(TCM_EQUIP_LEVELUP{.EquipID = any()}); break;
      case 11: ann.Send(TCM_EQUIP_RANKUP{.EquipID = any()}); break;
      default:
        // Breaking is rare, about 5 of the 6000 requests, so that most spares last long enough to
        // be forged and taught.
        if (random() % 100 == 0) ann.Send(TCM_EQUIP_BATCH_BREAK{.EquipID = {any(), any()}, .Select = place()});
    }
    if (i % kAtOnce) continue;
    ann.Settle();
    ASSERT_EQ(Equips::Of(her, kTank).size(), mounted) << "mounted ones can't be broken";
    ASSERT_EQ(Equips::All(bobs).size(), others);
    for (const stEquip& equip : Equips::All(her)) {
      // An insertion that finds its value already there reports false, so a weapon with the same
      // attribute or skill twice fails here.
      std::set<std::uint32_t> attributes, skills;
      for (const stEquipForge& forged : equip.EquipForge) {
        ASSERT_TRUE(forged.SlotIndex >= 1 && int(forged.SlotIndex) <= EquipForging::Places(equip));
        ASSERT_TRUE(attributes.insert(forged.Prop->StdID).second);
        // The value must lie in the range of its kind, whichever request has put it there: a
        // single roll, a chosen one or a transfer.
        const auto kind = EquipForging::KindOf(*forged.Prop);
        ASSERT_TRUE(kind && forged.Prop->Value >= kind->lowest && forged.Prop->Value <= kind->highest);
      }
      const auto places = EquipSkills::PlacesOf(equip);
      for (const stEquipSkill& skill : equip.Equipskill) {
        ASSERT_TRUE(skills.insert(skill.EquipSkillStdID).second);
        ASSERT_TRUE(std::ranges::count(places, skill.EquipSkillSlot, &EquipSkills::Place::number));
        ASSERT_TRUE(skill.EquipSkillLevel >= 1 && int(skill.EquipSkillLevel) <= EquipSkills::HighestLevel(skill));
      }
    }
  }
  // The weapons as the client knows them from the server's messages.
  std::map<std::string, stEquip> message;
  // Replays everything since the login, so nothing in this test may drop messages; even one call
  // of Error would lose the first list. The order counts, too: a transfer's removal erases the
  // source, and the addition after it brings it back without forging.
  for (const MessageObject& one : ann.received) {
    if (const auto list = one.Rec<TSM_EQUIP_LIST>())
      for (const stEquip& equip : list->Equip) message[equip.EquipID] = equip;
    if (const auto added = one.Rec<TSM_EQUIP_ADD>()) message[added->Equip->EquipID] = *added->Equip;
    if (const auto changed = one.Rec<TSM_EQUIP_UPDATE>()) message[changed->Equip->EquipID] = *changed->Equip;
    // This message carries the attributes alone, so the rest of the weapon must stay as it was.
    if (const auto forged = one.Rec<TSM_UPDATE_EQUIP_FORGE>())
      message[forged->equip_id].EquipForge = forged->forge_list;
    if (const auto gone = one.Rec<TSM_EQUIP_DEL>()) message.erase(gone->EquipID);
  }
  const auto now = Equips::All(her);
  ASSERT_EQ(message.size(), now.size());
  int forged = 0, learnt = 0;
  for (const stEquip& equip : now) {
    // An id that the client never heard of creates an empty weapon here, which the comparison of
    // EquipStdID then reveals.
    const stEquip& shown = message[equip.EquipID];
    ASSERT_EQ(shown.EquipForge.size(), equip.EquipForge.size());
    ASSERT_EQ(shown.Equipskill.size(), equip.Equipskill.size());
    EXPECT_EQ(shown.EquipStdID, equip.EquipStdID);
    for (std::size_t i = 0; i < equip.EquipForge.size(); ++i)
      EXPECT_EQ(shown.EquipForge[i].Prop->Value, equip.EquipForge[i].Prop->Value);
    forged += int(equip.EquipForge.size());
    learnt += int(equip.Equipskill.size());
  }
  // Shows that enough requests succeeded for the checks above to mean something.
  EXPECT_GT(forged, 4);
  EXPECT_GT(learnt, 4);
}

// Forging budget: 1 % for damage and reload together, 6 % for other values.
TEST_F(Weapons, ForgingKeepsToItsBudget) {
  constexpr std::uint32_t kDamage = 4104, kLoading = 4108;
  int forgeable = 0;
  for (const StdEquip& row : GetMetaDataMap<StdEquip>()) {
    stEquip equip;
    equip.EquipStdID = std::uint32_t(row.equip_id);
    equip.Rank = equip.Level = 1;
    // Weapons without a forging row can't be forged and have no budget to keep.
    if (!EquipForging::RowOf(equip)) continue;
    ++forgeable;
    EXPECT_GE(row.equip_star, 3);
    const auto library = EquipForging::Library(equip);
    EXPECT_GT(int(library.size()), EquipForging::Places(equip)) << "another one can always be rolled";
    // Adds up the whole library at its highest values and every set's bonus, as if a weapon could
    // hold them all at once. It has fewer places than that, so a library that passes can't exceed
    // the budget in play.
    std::map<std::uint32_t, double> most;
    for (const AttributeKind& kind : library)
      if (kind.type == AttributeType::Property) most[kind.what] += kind.highest;
    for (const AttributeSuit& suit : EquipForging::Suits(equip))
      if (suit.bonus.type == AttributeType::Property) most[suit.bonus.what] += suit.bonus.value;
    // The unit is a hundredth of a percent: 100 is 1 % and 600 is 6 %.
    EXPECT_LE(most[kDamage] + most[kLoading], 100) << row.equip_id;
    for (const auto& [what, sum] : most) EXPECT_LE(sum, 600) << row.equip_id << " " << what;
  }
  EXPECT_GT(forgeable, 20);
}

// What is forged onto plates, ammunition and instruments improves the whole vehicle: together with a gun's forging it
// must keep to the budget, too.
TEST_F(Weapons, AFinishedVehicleKeepsToTheBudgetOfForging) {
  using Words = std::map<std::uint32_t, double>;
  // The most that one weapon can gain for each property: the highest value of its attribute plus
  // the best bonus of a set.
  const auto mostOf = [](const stEquip& equip) {
    Words most;
    for (const AttributeKind& kind : EquipForging::Library(equip))
      if (kind.type == AttributeType::Property) most[kind.what] = kind.highest;
    Words suits;  // only one set can be active
    for (const AttributeSuit& suit : EquipForging::Suits(equip))
      if (suit.bonus.type == AttributeType::Property)
        suits[suit.bonus.what] = std::max(suits[suit.bonus.what], suit.bonus.value);
    for (const auto& [word, value] : suits) most[word] += value;
    return most;
  };
  int vehicles = 0;
  for (const StdVehicle& vehicle : GetMetaDataMap<StdVehicle>()) {
    if (vehicle.have_type == 0) continue;
    ++vehicles;
    Words whole, guns;
    // The loop works on a copy, since each weapon is raised from its factory state to the last
    // version and its highest rank.
    for (stEquip equip : FactorySetup(std::uint32_t(vehicle.id), int(vehicle.rank_max)).All<stEquip>()) {
      constexpr std::uint32_t kLastVersion = 5000;
      // The last version's id lies 5000 above the first one's, as 20001 and 25001 show for the
      // gun. The assertion stops the test if a vehicle has a weapon without such a row.
      const auto* row = GetMetaData<StdEquip>(equip.EquipStdID += kLastVersion);
      ASSERT_TRUE(row) << equip.EquipStdID;
      equip.Rank = std::uint32_t(row->rank_max);
      const bool plate = row->Type >= 7 && row->Type <= 10;
      // Gains of plates and of parts that serve all weapons add up, because each of them works for
      // the whole vehicle. A gun's forging helps that gun alone, so only the best gun counts: guns
      // with 200 and 300 give 300, and with two plates of 100 each the total is 500 of the 600
      // allowed.
      for (const auto& [word, value] : mostOf(equip))
        if (plate || ServesAllWeapons(*row))
          whole[word] += value;
        else
          guns[word] = std::max(guns[word], value);
    }
    for (const auto& [word, value] : guns) whole[word] += value;
    for (const auto& [word, value] : whole) EXPECT_LE(value, 600) << vehicle.res_id << " " << word;
  }
  EXPECT_GT(vehicles, 30);
}

// Their upgrades add 10 %, beside that budget, since players should feel what they pay for. Money doesn't decide
// battles by that: shots do no more damage, vehicles last no longer, and all steps of a part together cost what four
// battles bring.
TEST_F(Weapons, AmmunitionAndInstrumentsAddNeitherDamageNorProtection) {
  constexpr std::int64_t kSilver = 2002, kFourBattles = 25'000;
  constexpr std::uint32_t kDecide[] = {PropWord::Damage, PropWord::ReloadTime, PropWord::HitPoints, PropWord::Armour};
  int finished = 0;
  for (const StdEquip& row : GetMetaDataMap<StdEquip>()) {
    // Starts only from first versions; the later ones are reached by the loop below and would
    // otherwise be counted with part of their cost.
    if (!ServesAllWeapons(row) || row.equip_star > 1) continue;
    ++finished;
    stEquip equip;
    equip.EquipStdID = std::uint32_t(row.equip_id);
    equip.Rank = equip.Level = 1;
    Items cost;
    // Buys one step after the other. When a version has none left, the next version starts again
    // at rank 1, level 1, and the loop ends when there is neither a step nor a version. Then equip
    // is the finished part and cost holds all that was paid for it.
    while (true) {
      if (const auto step = NextStep(equip)) {
        AddTo(cost, step->price);
        equip.Rank = step->rank;
        equip.Level = step->level;
      } else if (const auto version = NextVersion(equip)) {
        AddTo(cost, version->price);
        equip.EquipStdID = version->kind;
        equip.Rank = equip.Level = 1;
      } else {
        break;
      }
    }
    for (const ItemCount& one : cost) {
      if (one.id == kSilver) EXPECT_LE(one.count, kFourBattles) << row.equip_id;
      EXPECT_NE(CurrencyOf(GetMetaData<StdItem>(int(one.id))), PROTO_ITEMPACK::CurrencyType_Gold) << row.equip_id;
    }
    const auto gains = ImprovementsOf(equip);
    EXPECT_FALSE(gains.empty());
    for (const auto& gain : gains) {
      EXPECT_EQ(std::ranges::count(kDecide, gain.id), 0) << row.equip_id;
      // 1000 is 10 %, in the same unit as the forging budget.
      EXPECT_LE(gain.value, 1000) << row.equip_id;
    }
  }
  EXPECT_GE(finished, 5);
}

// 45 steps from the first level of the first version to the last of the third, with a third more damage in the end.
TEST_F(Weapons, KestrelsGunGoesThroughThreeVersions) {
  ASSERT_TRUE(world.lobby.Do("goods", [&] {
    Garage::SetRank(her, kTank, 2);
    her.Give({{kSilver, 200000}, {kSteel, 400}, {kOptics, 2}, {kComposite, 2}});
  }));
  // Reads the value that a battle would use, from the seat built for her chosen tank: property 501
  // of weapon 1, or 0 if it isn't there.
  const auto damage = [&] {
    const auto vehicle = SeatOf(her, Garage::Chosen(her, kTank), 0).vehicle;
    for (const auto& weapon : vehicle.weapons)
      for (const auto& prop : weapon.props)
        if (weapon.index == 1 && prop.prop_id == 501) return prop.prop_value;
    return 0;
  };
  const std::string id = Equips::Of(her, kTank).front().EquipID;
  std::vector<int> hits{damage()};
  std::set<std::string> models;
  // Each pass sends the one request that the weapon is ready for: a level, a rank or, after the
  // last step, a new version. The last pass finds nothing more to buy and leaves the loop.
  for (int step = 1; step <= 45; ++step) {
    const stEquip equip = Of(id);
    models.insert(GetMetaData<StdEquip>(equip.EquipStdID)->resource);
    const auto next = NextStep(equip);
    if (!next) {
      if (!NextVersion(equip)) break;
      ann.Send(TCM_EQUIP_REMOULD{.VehicleStdID = kTank, .EquipSlotStdID = kMainPlace, .EquipID = id});
      // The first remoulding comes at vehicle rank 2 and must fail. This call of Error takes that
      // refusal, so the check after the branches sees just the answer to the repeated request.
      if (Garage::Find(her, kTank)->rank < 5) {
        EXPECT_NE(Error(), 0u) << "its vehicle ranks too low";
        world.lobby.Do("its rank", [&] { Garage::SetRank(her, kTank, 5); });
        ann.Send(TCM_EQUIP_REMOULD{.VehicleStdID = kTank, .EquipSlotStdID = kMainPlace, .EquipID = id});
      }
    } else if (next->rank != equip.Rank) {
      ann.Send(TCM_EQUIP_RANKUP{.EquipID = id});
    } else {
      ann.Send(TCM_EQUIP_LEVELUP{.EquipID = id});
    }
    ASSERT_EQ(Error(), 0u) << step;
    hits.push_back(damage());
  }
  // The first value and 44 changes. Each version has 15 states, so 14, 29 and 44 are the last
  // indexes of the three.
  EXPECT_EQ(hits.size(), 45u);
  EXPECT_EQ(Of(id).EquipStdID, kLastGun);
  EXPECT_EQ(models.size(), 3u) << "each looks different";
  // Equal neighbours pass, so a step may leave the damage unchanged but never lower it.
  EXPECT_TRUE(std::ranges::is_sorted(hits));
  std::printf("Kestrel's gun: %d points, then %d after its first version, %d after its second, %d in the end\n",
              hits[0], hits[14], hits[29], hits[44]);
  EXPECT_NEAR(hits.back() / double(hits.front()), 1.36, 0.02);
}

// A skill that is drawn in the garage takes effect in battle.
TEST_F(Weapons, ADrawnSkillWorksInBattle) {
  Give({{kSteel, 9000}});
  const std::string id = Equips::Of(her, kTank).front().EquipID;
  ann.Send(TCM_EQUIP_SKILL_SLOT_UNLOCK{.EquipID = id, .EquipSkillSlot = 0});
  EXPECT_NE(Error(), 0u) << "rank 2 opens it";
  // Sets the rank directly, so the test doesn't depend on what the way to rank 2 costs.
  world.lobby.Do("a rank", [&] {
    stEquip gun = Of(id);
    gun.Rank = 2;
    Equips::Set(her, gun);
  });
  constexpr std::uint32_t kLoosePlate = 67001;  // reduces the damage of every tenth hit
  ann.Send(TCM_EQUIP_SKILL_SLOT_UNLOCK{.EquipID = id, .EquipSkillSlot = 0});
  // The loop reads the first skill at once, so the unlocking must have been answered by then.
  ann.Settle();
  // Draws until the wanted skill comes up. The bound keeps a skill that can't be drawn from
  // hanging the test, and the assertion below reports it.
  for (int tries = 0; tries < 200 && Of(id).Equipskill.front().EquipSkillStdID != kLoosePlate; ++tries) {
    ann.Send(TCM_EQUIP_SKILL_CHANGE{.EquipID = id, .EquipSkillSlot = 0});
    ann.Settle();
  }
  ASSERT_EQ(Of(id).Equipskill.front().EquipSkillStdID, kLoosePlate);
  TestBattle fight;
  // The vehicle must be in its seat before the battle begins. It is built from the garage, so the
  // skill gets there by the same way as in a game.
  fight.Seat(1).vehicle = SeatOf(her, Garage::Chosen(her, kTank), 0).vehicle;
  fight.Begin();
  std::vector<int> taken;
  for (int i = 0; i < 10; ++i)
    taken.push_back(
        fight.battle->Hurt(fight.Seat(1), fight.Seat(2), 200, PROTO_ARENA_LOGIC::eDamage_Normal, {.equipType = 1}));
  // The ninth hit still does the full 200, the tenth does 5 % less: 200 - 10 = 190.
  EXPECT_EQ(taken[8], 200);
  EXPECT_EQ(taken[9], 190);
  EXPECT_EQ(fight[1].Last<PROTO_ARENA_LOGIC::TSM_SKILL>().SkillId, kLoosePlate) << "the player sees it";
}

TEST_F(Weapons, FiftyAreBrokenAtOnceOrNone) {
  std::vector<std::string> ids;
  // Even numbers give 20201 at rank 1, level 1, odd ones 23003 at rank 2, level 5, so both fresh
  // and improved weapons are returned.
  for (int i = 0; i < 40; ++i)
    ids.push_back(Add(i % 2 ? 23003 : 20201, 1 + std::uint32_t(i % 2), 1 + std::uint32_t(i % 2) * 4));
  world.lobby.Do("advance parts", [&] {
    for (int i = 0; i < 10; ++i)
      ids.push_back(AdvancePartStore::AddNew(her, *GetMetaData<StdEquip>(30013)).AdvencePartID);
  });
  // Worked out before anything is broken, since rank and level can't be read from a weapon that is
  // gone.
  Items expected;
  for (const std::string& id : ids) {
    // Comparing addresses tells the index of id, as the elements of a vector lie side by side: the
    // first 40 are weapons, the last 10 advance parts. A loop over copies would break this.
    const bool part = &id >= &ids[40];
    const auto one =
        part ? BreakReturns(*GetMetaData<StdEquip>(30013), 1, 1, 1)
             : BreakReturns(*GetMetaData<StdEquip>(Of(id).EquipStdID), int(Of(id).Rank), int(Of(id).Level), 1);
    ASSERT_TRUE(one) << id;
    expected.insert(expected.end(), one->begin(), one->end());
  }
  // Merges the entries of the same item. The check at the end compares the whole gain of an item
  // with a single entry, so separate ones would fail.
  expected = Summed(expected);
  const std::size_t all = Equips::All(her).size();
  std::vector<std::string> request = ids;
  request.push_back(Equips::Of(her, kTank).front().EquipID);
  ann.Send(TCM_EQUIP_BATCH_BREAK{.EquipID = request, .Select = 1});
  EXPECT_NE(Error(), 0u) << "one is mounted";
  // One mounted weapon among 51 ids stops the whole request, so neither a weapon nor a part may be
  // missing.
  EXPECT_EQ(Equips::All(her).size(), all);
  EXPECT_EQ(AdvancePartStore::All(her).size(), 10u);
  request.back() = ids.front();  // duplicates count once
  std::map<std::int64_t, std::int64_t> had;
  // The counts before breaking, since she may own some of these items already.
  for (const ItemCount& one : expected) had[one.id] = her.Count(std::uint32_t(one.id));
  ann.Send(TCM_EQUIP_BATCH_BREAK{.EquipID = request, .Select = 1});
  EXPECT_EQ(Error(), 0u);
  // The request has 51 entries for 50 things, of which 40 are weapons and 10 are kept in the store
  // for advance parts.
  EXPECT_EQ(Equips::All(her).size(), all - 40);
  EXPECT_TRUE(AdvancePartStore::All(her).empty());
  // Exact equality also shows that the doubled id was paid for once.
  for (const ItemCount& one : expected) EXPECT_EQ(her.Count(std::uint32_t(one.id)) - had[one.id], one.count) << one.id;
}

}  // namespace forge_feature_test
