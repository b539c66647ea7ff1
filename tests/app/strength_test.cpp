// Upgrades of vehicles: the values that the garage shows are those that count in battle, also on a server that keeps to
// the protocol and does no more.
#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "engine/render/screen.h"
#include "localserver/battle/Fights.h"
#include "localserver/garage/Equips.h"
#include "net/session/NetSubsystem.h"
#include "rules/battle/Firepower.h"
#include "state/garage/remould/RemouldedSetup.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/garage/vehicles/VehicleProperties.h"
#include "state/match/MatchRequests.h"
#include "tables/store.h"
#include "tests/rig/InBattle.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyRig.h"

#include <cstdlib>

namespace {

constexpr int kDamage = 501;  // the property of a main gun

// The cheats that improve a vehicle, each with a property that it must change.
constexpr struct {
  const char* name;
  // A lambda without captures converts to this pointer, so the table can be constexpr while the
  // words are built at each call.
  localserver::Lobby::Words (*words)();
  // The ID of a property whose shown value must differ from the one before this row. The rows add
  // up on one vehicle: 10 is expected to change after a part, after the crew and again after all
  // vehicles.
  int changes;
} kWays[] = {
    {"grade", [] { return localserver::Lobby::Words{"4"}; }, 1},
    {"part", [] { return localserver::Lobby::Words{"1", "3"}; }, 1},
    {"part", [] { return localserver::Lobby::Words{"2", "4"}; }, 6},
    {"part", [] { return localserver::Lobby::Words{"3", "2"}; }, 8},
    {"part", [] { return localserver::Lobby::Words{"4", "5"}; }, 10},
    {"crew", [] { return localserver::Lobby::Words{"10", "3"}; }, 10},
    {"commander", [] { return localserver::Lobby::Words{"1", "20", "10"}; }, 6},
    {"science", [] { return localserver::Lobby::Words{"full"}; }, 6},
    {"title", [] { return localserver::Lobby::Words{"101", "201", "301"}; }, 1},
    {"piece", [] { return localserver::Lobby::Words{"full"}; }, 1},
    {"blueprint", [] { return localserver::Lobby::Words{"full"}; }, 6},
    {"equip", [] { return localserver::Lobby::Words{"full"}; }, kDamage},
    {"advance", [] { return localserver::Lobby::Words{"full"}; }, 1},
    {"vehicle", [] { return localserver::Lobby::Words(); }, 10},  // all vehicles: completes every set of the handbook
};

// Ids of properties, with their values as the game shows them.
using Values = std::set<std::pair<int, std::string>>;

// The setup is compared with itself, since only the current values are wanted and not a
// difference. Being a set, the result ignores the order of the rows and keeps equal pairs once,
// which makes it comparable with OfRecord.
Values OfSetup(const VehicleSetup& setup) {
  Values values;
  for (const PropertyChange& one : PropertyChanges(setup, setup, PropertyShowInUI::SHOW_VEHICLEDETAIL))
    values.emplace(int(one.row->Id), one.Now().AttrValueUI());
  return values;
}
// Reads what the game knows about the vehicle, without asking the server. It also works for a
// vehicle that the player doesn't own yet.
Values OfPanel(std::uint32_t vehicle = kKestrel) { return OfSetup(VehicleDatas::Ins().Of(vehicle)->Setup()); }

// The counterpart of OfPanel: it starts from the server's record but formats with the game's own
// tables, so the two sets are equal only if each shown value agrees down to its text.
Values OfRecord(const localserver::VehicleInfo& vehicle) {
  Values values;
  // Properties without a row, or whose row isn't meant for the vehicle's details, are skipped, as
  // the panel doesn't list them either. The raw value is multiplied by the row's Conversion before
  // it is formatted.
  const auto add = [&values](const auto& props) {
    for (const auto& prop : props)
      if (const auto* row = GetMetaData<StdPropShow>(prop.prop_id);
          row && (row->ShowType & int(PropertyShowInUI::SHOW_VEHICLEDETAIL)))
        values.emplace(int(prop.prop_id),
                       PropShowProperty(*row, float(prop.prop_value) * row->Conversion).AttrValueUI());
  };
  add(vehicle.props);
  for (const auto& weapon : vehicle.weapons) add(weapon.props);
  // This value isn't taken from the props but calculated from the weapons. With two weapons there
  // can be three entries under this ID, one for both together and one for each; with a single
  // weapon both results are the same, and the set keeps one.
  constexpr int kDamageASecond = 3501;  // of each weapon, and of the vehicle
  const auto addFire = [&](std::span<const PROTO_ARENA_LOGIC::TWEAPON_INFO> weapons) {
    const float damage = DamageASecond(vehicle.StdVehicleID, weapons);
    if (damage > 0)
      values.emplace(kDamageASecond, PropShowProperty(*GetMetaData<StdPropShow>(kDamageASecond), damage).AttrValueUI());
  };
  addFire(vehicle.weapons);
  for (const auto& weapon : vehicle.weapons) addFire({&weapon, 1});
  return values;
}

// Gives the first text under this ID, or an empty one if there is none, so a property that newly
// appears counts as changed too.
std::string Of(const Values& values, int property) {
  const auto found = std::ranges::find(values, property, &Values::value_type::first);
  return found == values.end() ? "" : found->second;
}

// Hit points of the player's vehicle in the running battle: on the server, and in the game.
std::pair<std::uint32_t, int> HitPoints(LobbyRig& rig) {
  using namespace localserver;
  // Null until the battle runs and has the player's vehicle. If that doesn't happen in time,
  // HitPoints returns zeros, and the callers' checks for more hit points fail.
  const auto own = [] { return InBattle() ? GameArenaManager::Manager()->GetLocalVehicle() : Ref<VehicleBase>(); };
  if (!rig.Until([&] { return bool(own()); })) return {};
  const Seat* seat = rig.World().lobby.Part<Fights>().battles.Of(rig.Player().Uid())->SeatOf(rig.Player().Uid());
  // Both numbers are read without a step in between, so the battle can't change one of them
  // meanwhile.
  return {seat->vehicle.HP, own()->GetHP()};
}

// Whether the server has none of our extensions (SparseServer).
struct Strength : testing::TestWithParam<bool> {
  // The filter has to be there before the login, so that the messages of the login pass through it
  // as well.
  Strength() {
    if (GetParam()) rig.filter = SparseServer::New;
    rig.Login("Ann");
  }
  LobbyRig rig;
};
// Two instantiations instead of one with both values, so that the name of a failed test tells
// which kind of server it ran with.
INSTANTIATE_TEST_SUITE_P(Own, Strength, testing::Values(false));
INSTANTIATE_TEST_SUITE_P(Sparse, Strength, testing::Values(true));

}  // namespace

TEST_P(Strength, ThePanelShowsTheValuesOfTheBattle) {
  using namespace localserver;
  Lobby& lobby = rig.World().lobby;
  Values before = OfPanel();
  for (const auto& way : kWays) {
    SCOPED_TRACE(way.name);
    lobby.Do("a cheat", [&] {
      Player player = rig.Player();
      (*lobby.FindCheat(way.name))(player, way.words());
    });
    // Waits for any difference at all; whether the expected property is among the changes is
    // checked after it.
    ASSERT_TRUE(rig.Until([&] { return OfPanel() != before; })) << "their garage shows no difference";
    const Values now = OfPanel();
    EXPECT_NE(Of(now, way.changes), Of(before, way.changes));
    // Builds the seat that the server would give this vehicle, without starting a battle. After
    // each cheat it must agree with the garage as a whole, not just in the changed property.
    EXPECT_EQ(now, OfRecord(SeatOf(rig.Player(), Garage::Chosen(rig.Player(), kKestrel), 0).vehicle));
    // The next cheat has to show a difference from this state, not from the initial one.
    before = now;
  }
  NetSubsystem::Send(PROTO_MATCH::TCM_ROOM_MATCH_ENTER{.ShipID = kKestrel, .Mode = 3});
  const auto own = [] {
    GameArenaManager* arena = GameArenaManager::Manager();
    return arena && arena->IsGameReady() ? arena->GetLocalVehicle() : Ref<VehicleBase>();
  };
  ASSERT_TRUE(rig.Until([&] { return bool(own()); }));
  const Seat& seat = *lobby.Part<Fights>().battles.Of(rig.Player().Uid())->SeatOf(rig.Player().Uid());
  // Here `before` holds the panel after the last cheat, so the garage is compared with the vehicle
  // that really entered the battle.
  EXPECT_EQ(before, OfRecord(seat.vehicle));
  // Property 1 is the hit points. The comparison is by text, so the panel has to show the plain
  // number.
  EXPECT_EQ(std::to_string(own()->GetHP()), Of(before, 1));
}

// The screens show the values of a vehicle before the player pays for it.
TEST_P(Strength, OfNewVehiclesIsAsShownBeforeBuying) {
  using namespace localserver;
  Lobby& lobby = rig.World().lobby;
  lobby.Do("cheats", [&] {
    Player player = rig.Player();
    const std::pair<const char*, Lobby::Words> ways[] = {
        {"rank", {"20"}},      {"grade", {"5"}},      {"equip", {"full"}},          {"crew", {"10", "3"}},
        {"science", {"full"}}, {"advance", {"full"}}, {"give", {"2002", "100000"}}, {"give", {"1003", "20"}}};
    for (const auto& [name, words] : ways) (*lobby.FindCheat(name))(player, words);
  });
  // The cheats ran on the server; the game needs time to receive their results before it predicts
  // anything.
  rig.Step(2);
  const auto kestrel = VehicleDatas::Ins().Of(kKestrel), peregrine = VehicleDatas::Ins().Of(kPeregrine);
  ASSERT_EQ(kestrel->CurRank, 5);
  // Both predictions must be taken now. After the conversion and the gift, the same calls would
  // return the results that they are to be compared with.
  const Values converted = OfSetup(RemouldedSetup(*kestrel, *peregrine)), researched = OfPanel(kPlover);
  NetSubsystem::Send(PROTO_VEHICLE::TCM_VEHICLE_REMOULD{.VehicleStdID = kKestrel});
  ASSERT_TRUE(rig.Until([&] { return peregrine->IsOwn(); }));
  // Ownership is just the first sign; the extra second lets other changes of the vehicle arrive
  // before all values are compared.
  rig.Step(1);
  EXPECT_EQ(OfPanel(kPeregrine), converted);
  // Makes sure that the values in `researched` were those of a vehicle not yet owned.
  ASSERT_FALSE(VehicleDatas::Ins().IsOwnVehicleById(kPlover));
  lobby.Do("a gift", [&] { Garage::Add(rig.Player(), kPlover); });
  ASSERT_TRUE(rig.Until([&] { return VehicleDatas::Ins().IsOwnVehicleById(kPlover); }));
  rig.Step(1);
  EXPECT_EQ(OfPanel(kPlover), researched) << "its crew counts before it is there";
}

// A new player upgrades the four parts of their tank, then its rank, and fights with more hit points.
TEST_P(Strength, IsRaisedInTheGarageAndCountsInTheNextBattle) {
  const char* pictures = std::getenv("PICTURES");
  const auto shot = [&](LobbyRig& rig, const char* name) { rig.Picture(Format("evening-{0}", name)); };
  rig.Step(2);
  // Taken before the first click, since the costs checked at the end are the sum of four part
  // upgrades and the rank.
  const std::int64_t silver = rig.Player().Count(kSilver), stuff = rig.Player().Count(kVehicleParts);
  EXPECT_EQ(rig.Text("DetailsButton"), "Can be upgraded");
  shot(rig, "hall");
  rig.Click("DetailsButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LevelUpButton"); }));
  const auto kestrel = VehicleDatas::Ins().Of(kKestrel);
  for (int part = 1; part <= 4; ++part) {
    SCOPED_TRACE(part);
    rig.Step(0.5);
    rig.Click(Format("PartsItem#{0}", part));
    rig.Step(0.5);
    if (part == 2) shot(rig, "part");
    rig.Click("PartRD/UpgradeButton");
    // Parts count from 1 on the screen but from 0 in the list: part 3 is BasePartList[2]. Waiting
    // for its rank keeps the next click from coming before the answer.
    ASSERT_TRUE(rig.Until([&] { return kestrel->BasePartList[std::size_t(part - 1)].CurPartRank == 2; }));
    rig.Step(1);
    // The panel of the fourth part is left alone, because it has to close by itself then, which is
    // checked next.
    if (part < 4) rig.Click("PartRD/CloseButton");
  }
  EXPECT_FALSE(rig.Shown("PartRD")) << "the vehicle itself is next";
  shot(rig, "garage");
  for (const int width : {1000, 1750, 1334}) {
    // These widths serve the pictures alone, so the loop is skipped when none are wanted.
    // Otherwise it ends at 1334 for the clicks that follow.
    if (!pictures) break;
    engine::Module<engine::Screen>() = {width, 750};
    rig.Step(1);
    shot(rig, Format("garage-{0}", width).c_str());
  }
  rig.Click("LevelUpButton");
  rig.Step(1.5);
  EXPECT_NE(rig.Text("ItemDetail/AddValue"), "");
  EXPECT_EQ(rig.Text("UnlockEquipItem/EquipName"), "Fire control") << "which comes with rank 2";
  shot(rig, "preview");
  rig.Click("StartLevelUpButton/UpgradeButton");
  ASSERT_TRUE(rig.Until([&] { return kestrel->CurRank == 2; }));
  rig.Step(6);  // the celebration
  EXPECT_FALSE(rig.Shown("StartLevelUpButton"));
  shot(rig, "risen");
  EXPECT_EQ(silver - rig.Player().Count(kSilver), 8000);
  EXPECT_EQ(stuff - rig.Player().Count(kVehicleParts), 4);

  rig.Click("BackButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("PlayButton"); }));
  rig.Step(1);
  rig.Click("PlayButton");
  // HitPoints itself waits for the battle that the click has started.
  const auto [served, driven] = HitPoints(rig);
  EXPECT_EQ(served, std::uint32_t(driven));
  EXPECT_GT(driven, 9000) << "which is what a new one has";
}

// After five upgrades, the gun does more damage.
TEST_P(Strength, AGunIsRaisedInTheGarageAndHitsHarderInTheNextBattle) {
  using namespace localserver;
  rig.World().lobby.Do("goods", [&] {
    rig.Player().Give({{kSteel, 9}, {kSilver, 3200}}, {.show = PROTO_ITEMPACK::emItemShowType_None});
  });
  // The raw damage of the weapon with index 1, or 0 if it has none. It is used on the server's
  // records before and after, so rounding for the screen plays no part.
  const auto damage = [](const VehicleInfo& vehicle) {
    for (const auto& weapon : vehicle.weapons)
      for (const auto& prop : weapon.props)
        if (weapon.index == 1 && prop.prop_id == kDamage) return prop.prop_value;
    return 0;
  };
  // Must be read before the upgrades. If it were 0, the ratio at the end couldn't come near 1.03
  // and the test would fail.
  const int fresh = damage(SeatOf(rig.Player(), Garage::Chosen(rig.Player(), kKestrel), 0).vehicle);
  const std::int64_t silver = rig.Player().Count(kSilver), steel = rig.Player().Count(kSteel);
  rig.Step(2);
  rig.Click("DetailsButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LevelUpButton"); }));
  rig.Step(0.5);
  rig.Click("WeaponSlotItem#1");
  rig.Step(0.5);
  // A rank has five levels, so the fifth click leads from level 5 of rank 1 to level 1 of rank 2.
  const char* const steps[] = {"1-star, rank 1 of 3, level 2 of 5", "1-star, rank 1 of 3, level 3 of 5",
                               "1-star, rank 1 of 3, level 4 of 5", "1-star, rank 1 of 3, level 5 of 5",
                               "1-star, rank 2 of 3, level 1 of 5"};
  for (const char* step : steps) {
    EXPECT_NE(rig.Text("EquipUpgrade/AddValue"), "");
    rig.Click("EquipUpgrade/UpgradeButton");
    // Waits for the exact step, so a click that has no effect, or raises the gun twice, is noticed
    // where it happens.
    ASSERT_TRUE(rig.Until([&] { return rig.Text("EquipUpgrade/EquipLevel") == step; })) << step;
    rig.Step(0.3);
  }
  rig.Picture("gun");
  EXPECT_EQ(silver - rig.Player().Count(kSilver), 3200);
  EXPECT_EQ(steel - rig.Player().Count(kSteel), 9);

  rig.Click("EquipUpgrade/CloseButton");
  rig.Step(0.5);
  rig.Click("BackButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("PlayButton"); }));
  rig.Step(1);
  rig.Click("PlayButton");
  // Also does the waiting: the battle and its seat, which the next statement dereferences, exist
  // only once this has returned a vehicle.
  EXPECT_GT(HitPoints(rig).second, 0);
  const int raised =
      damage(rig.World().lobby.Part<Fights>().battles.Of(rig.Player().Uid())->SeatOf(rig.Player().Uid())->vehicle);
  // The five upgrades add 3 percent: with 1000 at first, 1030 passes while 1000 or 1035 fails.
  EXPECT_NEAR(float(raised) / float(fresh), 1.03f, 0.002f);
}

// The player mounts an advance part from the storage, refines it ten times, and picks a result.
TEST_P(Strength, AnAdvancePartIsMountedInTheGarageAndCounts) {
  using namespace localserver;
  rig.World().lobby.Do("a find", [&] {
    Player player = rig.Player();
    player.Give({{5615, 1}, {1000, 90}, {kSilver, 9000}}, {.show = PROTO_ITEMPACK::emItemShowType_None});
    Garage::SetRank(player, kKestrel, 3);
  });
  // Evaluated anew at each call, so the comparison at the end includes the part mounted in
  // between.
  const auto record = [this] {
    return OfRecord(SeatOf(rig.Player(), Garage::Chosen(rig.Player(), kKestrel), 0).vehicle);
  };
  const auto mounted = [] { return VehicleDatas::Ins().Of(kKestrel)->Setup().All<PROTO_VEHICLE::stAdvencePart>(); };
  rig.Step(2);
  rig.Click("DetailsButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("AdPartItem"); }));
  rig.Step(0.5);
  rig.Click("AdPartItem#1");
  rig.Step(0.5);
  rig.Click("EmptyChangeButton");
  rig.Step(0.5);
  rig.Click("AdvancePartList/ChangeButton");
  ASSERT_TRUE(rig.Until([&] { return !mounted().empty(); }));
  rig.Step(0.5);
  EXPECT_FALSE(rig.Shown("AdvancePartList")) << "they have no other";
  rig.Click("AdvancePart/ADPartRefineBtn");
  rig.Click("AdvancePart/ChangeCountButton");
  rig.Step(0.5);
  rig.Click("RefineCost/UpgradeButton");
  // The tenth result shows that the whole series has arrived, not a single refinement.
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("Result#10"); }));
  rig.Picture("ten");
  // The value before any replacement; the loop below runs until the mounted part differs from it.
  const int value = mounted().front().BaseAttribute.front().AttributeValue;
  for (int i = 1; i <= 10 && mounted().front().BaseAttribute.front().AttributeValue == value; ++i) {
    if (!rig.Shown("Result#10")) break;
    rig.Click(Format("Result#{0}", i));
    rig.Step(0.2);
    // A result may equal what is mounted, and picking it would prove nothing. If results 1 and 2
    // do and 3 doesn't, the third is taken.
    if (rig.Text(Format("Result#{0}/AttributeValue", i)) == rig.Text("Now/AttributeValue")) continue;
    rig.Click("ReplaceButton");
    // Leaves time for the answer, since the loop's condition looks at the mounted part again.
    rig.Step(1);
  }
  EXPECT_NE(mounted().front().BaseAttribute.front().AttributeValue, value);
  EXPECT_EQ(OfPanel(), record());
  rig.Picture("part");
}

// A fully upgraded gun is converted to its next version and forged; a gun in the storage is broken down.
TEST_P(Strength, AGunBecomesItsNextVersionAndIsForged) {
  using namespace localserver;
  rig.World().lobby.Do("a finished gun", [&] {
    Player player = rig.Player();
    player.Give({{kSilver, 90000}, {1000, 50}, {1003, 5}, {5303, 1}}, {.show = PROTO_ITEMPACK::emItemShowType_None});
    Garage::SetRank(player, kKestrel, 5);
    // A copy of the gun, changed here and written back with Set. Rank 3 and level 5 are the last
    // ones, so the upgrade button then leads to the conversion instead of another level.
    PROTO_VEHICLE::stEquip gun = Equips::Of(player, kKestrel).front();
    gun.Rank = 3;
    gun.Level = 5;
    Equips::Set(player, gun);
  });
  // Reads the server's gun, so the waits below end when the server has accepted a step, not when
  // the screen shows it.
  const auto gun = [this] { return Equips::Of(rig.Player(), kKestrel).front(); };
  rig.Step(2);
  rig.Click("DetailsButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("WeaponSlotItem"); }));
  rig.Step(0.5);
  rig.Click("WeaponSlotItem#1");
  rig.Step(2);
  rig.Picture("version-before");
  rig.Click("EquipUpgrade/UpgradeButton");
  rig.Step(11);
  rig.Click("EquipRemouldFrame/UpgradeButton");
  ASSERT_TRUE(rig.Until([&] { return gun().EquipStdID == 23001; }));
  rig.Step(1);
  rig.Click("EquipRemouldFrame/CloseButton");
  rig.Step(2);
  rig.Picture("version-after");
  rig.Click("EquipUpgrade/Forgeprofile");
  rig.Step(0.5);
  rig.Click("ForgeCost/UpgradeButton");
  // The gun has no forged values before, so any entry shows that the forging went through.
  ASSERT_TRUE(rig.Until([&] { return !gun().EquipForge.empty(); }));
  rig.Step(0.5);
  EXPECT_EQ(OfPanel(), OfRecord(SeatOf(rig.Player(), Garage::Chosen(rig.Player(), kKestrel), 0).vehicle));
  rig.Picture("version-forged");
  rig.Click("EquipForgeFrame/CloseButton");
  rig.Step(0.5);
  rig.Click("EquipUpgrade/CloseButton");
  rig.Step(0.5);
  rig.Click("BackButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("StorageButton"); }));
  rig.Step(1);
  // Counted only now, so that whatever the conversion and the forging did to the steel doesn't
  // matter, and the breakdown alone must bring exactly 10.
  const std::int64_t steel = rig.Player().Count(kSteel);
  rig.Click("StorageButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("ItemItem"); }));
  rig.Step(0.5);
  rig.Click("ItemItem#1");
  rig.Step(0.5);
  rig.Picture("storage-found");
  rig.Click("EquipInfoFrame/DecomposeButton");
  rig.Step(0.5);
  rig.Click("DialogFrame/OKButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Player().Count(kSteel) == steel + 10; }));
}
