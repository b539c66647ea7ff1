/*
 * Plays the screens for a vehicle's weapons, from upgrades, forging and skills to recommendations,
 * and the storage where weapons are broken up. The tests take the server's part: they hand lists
 * and updates to the client, click through a panel, read the request that was sent, and answer it
 * with an update or an error. The fixture's builders stack, so that Taught(Forged(Made(...)))
 * gives a weapon with attributes and skills, and its Open functions build on OpenGun except for
 * the storage. One test leaves the screens aside and searches the game's tables for missing
 * recommendations. The last one takes pictures.
 */
#include "engine/ui/scroll/scroll_view.h"
#include "garage/items/screens/StorageUILogic.h"
#include "protocol/PROTO_EQUIP_FORGE.h"
#include "protocol/PROTO_SHOP.h"
#include "rules/garage/EquipForging.h"
#include "rules/garage/EquipRules.h"
#include "rules/garage/EquipSkills.h"
#include "rules/garage/VehicleWays.h"
#include "rules/growth/VehicleSetup.h"
#include "state/garage/equipment/EquipPlaceParam.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_equip.h"
#include "tables/rows_guide.h"
#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"

#include <gtest/gtest.h>

class EquipForgeUILogic;
class VehicleUpgradeUILogic;

namespace equipment_test {

using namespace PROTO_VEHICLE;
using namespace PROTO_ITEMPACK;
using namespace PROTO_EQUIP_FORGE;

// As a slot's number is the vehicle's number times 100 plus a place, the main gun sits at
// 11002401. The second weapon is at kMainPlace + 1.
constexpr std::uint32_t kCarrier = 110024, kMainPlace = kCarrier * 100 + 1, kLastGun = 25001;

struct Equipment : testing::Test {
  PlayerRig ui;

  void SetUp() override {
    // The player's rank and the functions that it unlocks are set before a screen opens, since
    // they belong to the client's state and not to a page.
    GlobalDatas::Datas().SetMilitaryrank(12);
    FunctionUnlockManager::Init(12);
    ui.Receive(
        TSM_VEHICLE_LIST{.Vehicle = {{.VehicleStdID = kCarrier, .IsGet = true, .IsBattleList = true, .Rank = 5}}});
    ui.Pay(CurrencyType_Silver, 90000);
    for (const std::uint32_t item : {1000, 1001, 1002, 1003, 1004}) ui.Have(item, 99);
  }
  // A slot of 0, the default, makes a spare weapon that isn't mounted.
  static stEquip Made(std::string id, std::uint32_t kind, std::uint32_t rank, std::uint32_t level,
                      std::uint32_t slot = 0) {
    stEquip equip;
    equip.EquipID = std::move(id);
    equip.EquipStdID = kind;
    equip.Rank = rank;
    equip.Level = level;
    equip.EquipSlotStdID = slot;
    return equip;
  }
  // A weapon with forged attributes in these colours.
  static stEquip Forged(stEquip equip, const std::vector<int>& colours) {
    // The weapon's kind decides which attributes it can have, and colour i goes to the library's
    // entry i. There may be no more colours than entries. Slots count from 1, and the forge counts
    // differ from slot to slot: 3, 12, 21 and so on. Each value is the highest of its colour's
    // range.
    const auto library = EquipForging::Library(equip);
    for (std::size_t i = 0; i < colours.size(); ++i)
      equip.EquipForge.push_back(
          {.SlotIndex = std::uint32_t(i + 1),
           .ForgeCount = std::uint32_t(3 + 9 * i),
           .Prop = EquipForging::PropOf(library[i],
                                        {library[i].number, RangeOf(library[i], colours[i]).highest, colours[i]})});
    return equip;
  }
  // Skill slots count from 0, unlike the slots for forging. All the skills get the same level.
  static stEquip Taught(stEquip equip, const std::vector<std::uint32_t>& skills, std::uint32_t level = 2) {
    for (std::size_t i = 0; i < skills.size(); ++i)
      equip.Equipskill.push_back(
          {.EquipSkillSlot = std::uint32_t(i), .EquipSkillStdID = skills[i], .EquipSkillLevel = level});
    return equip;
  }
  // Changes one weapon, found by its id. Forged attributes don't take this way: they have
  // TSM_UPDATE_EQUIP_FORGE.
  void Update(const stEquip& equip) {
    TSM_EQUIP_UPDATE update;
    update.Equip.Make() = equip;
    ui.Receive(update);
  }
  // Goes through the vehicle's page as a player does, since the gun's panel opens from there.
  // OpenForge and OpenSkill need that panel for their own clicks.
  void OpenGun() {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, VehicleDatas::Ins().Of(kCarrier));
    ui.Step(1);
    ui.Click("WeaponSlotItem#1");
    ui.Step(0.5);
  }
  void OpenForge() {
    OpenGun();
    ui.Click("EquipUpgrade/Forgeprofile");
    ui.Step(0.5);
  }
  // The place counts from 1 as on the screen, so place 1 is skill slot 0 in the messages.
  void OpenSkill(int place) {
    OpenGun();
    ui.Click(Format("EquipUpgrade/skillprofile#{0}", place));
    ui.Step(0.5);
  }
  void OpenStorage() {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<StorageUILogic>();
    ui.Step(0.6);
  }
};

TEST_F(Equipment, APlaceIsOpenedForgedAndChanged) {
  const stEquip gun = Made("7", kLastGun, 1, 1, kMainPlace);
  ui.Receive(TSM_EQUIP_LIST{.Equip = {gun}});
  OpenForge();
  ui.Click("ForgeAttributeItem#2");
  ui.Click("ForgeCost/UpgradeButton");
  const auto opens = ui.Sent<TCM_UNLOCK_SLOT>();
  ASSERT_TRUE(opens);
  EXPECT_EQ(opens->slot_index, 2u);
  // Slot 1 gets colour 0 and slot 2, which is the selected one, gets colour 3.
  const stEquip forged = Forged(gun, {0, 3});
  ui.Receive(TSM_UPDATE_EQUIP_FORGE{.equip_id = "7", .forge_list = forged.EquipForge});
  ui.Step(0.5);
  ui.Click("ForgeCost/UpgradeButton");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("DialogFrame")) << "asks first, since the attribute is purple";
  ui.Click("DialogFrame/OKButton");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Sent<TCM_FORGE_LEVEL>());
  // The same list again: it changes no attribute, but answers the request so that the next one can
  // be sent.
  ui.Receive(TSM_UPDATE_EQUIP_FORGE{.equip_id = "7", .forge_list = forged.EquipForge});
  ui.Click("ADPartRankUpBtn");
  // With protection the colour can't be lost. That is why there are no odds to show and no
  // question comes up, though the attribute is purple.
  ui.Click("ProtectButton");
  EXPECT_FALSE(ui.Shown("EquipForgeFrame/OddsTitle")) << "odds of colours, though the colour stays";
  ui.Step(2.1);
  ui.Click("ForgeCost/UpgradeButton");
  const auto changes = ui.Sent<TCM_CHANGE_PROP>();
  ASSERT_TRUE(changes) << "no question without a valuable attribute";
  EXPECT_TRUE(changes->is_protected);
  // Closing and reopening shows what is remembered: the slot is, the protection isn't.
  ui.Click("EquipForgeFrame/CloseButton");
  ui.Step(0.5);
  ui.Click("EquipUpgrade/Forgeprofile");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("ForgeAttributeItem#2/SelectSprite")) << "opens at the last slot";
  EXPECT_FALSE(ui.Shown("EquipForgeFrame/ProtectOn")) << "the dearer way was chosen for the last change alone";
  EXPECT_EQ(ui.Problems(), "");
}

// The player upgrades a weapon repeatedly, and follows one of its values.
TEST_F(Equipment, UpgradesKeepThePlaceInTheListOfValues) {
  // Replaces the 90000 from SetUp. With so little silver the button for several levels has to stay
  // hidden until the larger sum arrives.
  ui.Pay(CurrencyType_Silver, 10);
  ui.Receive(TSM_EQUIP_LIST{.Equip = {Made("7", kLastGun, 1, 1, kMainPlace)}});
  OpenGun();
  // Looks the list up again on each call, so no pointer is kept across an update that may rebuild
  // the panel.
  const auto view = [this] { return ui.Find("EquipUpgrade/PropertyScrollView")->Get<engine::ScrollView>(); };
  // Without at least 20 to scroll, the offset below couldn't be set and the test would prove
  // nothing.
  ASSERT_GE(view()->LargestOffset().y, 20);
  view()->SetOffset({0, 20});
  Update(Made("7", kLastGun, 1, 2, kMainPlace));
  EXPECT_EQ(view()->Offset().y, 20);
  EXPECT_FALSE(ui.Shown("EquipUpgrade/OneKeyUpgradeButton"));
  ui.Pay(CurrencyType_Silver, 90000);
  EXPECT_TRUE(ui.Shown("EquipUpgrade/OneKeyUpgradeButton")) << "the player can afford several levels now";
  ui.Click("WeaponSlotItem#2");
  ui.Step(0.5);
  EXPECT_EQ(view()->Offset().y, 0) << "another weapon's list begins at its start";
}

// Of ten results the player keeps one, unless the slot is forged again before that.
TEST_F(Equipment, TenResultsEndWithTheirSlot) {
  stEquip gun = Forged(Made("7", kLastGun, 1, 1, kMainPlace), {0, 1});
  ui.Receive(TSM_EQUIP_LIST{.Equip = {gun, Forged(Made("8", kLastGun, 1, 1), {2})}});
  // Ten results are waiting for slot 1, of which one is enough here. It borrows the attribute of
  // slot 2, and the slot's present state is sent along as the starting point.
  ui.Receive(TSM_LEVEL_FORGE_RES_LIST{.equip_id = "7",
                                      .slot_index = 1,
                                      .prop_list = {{.index = 1, .prop = *gun.EquipForge[1].Prop}},
                                      .from = gun.EquipForge[0]});
  // Opens the forge directly at slot 1 of weapon 7 and then takes one of its ways. The check
  // before the click makes sure that the panel with the results doesn't come up by itself.
  const auto open = [this](const char* way) {
    UISubsystem::PushUIPlugin<EquipForgeUILogic>(nullptr, EquipPlaceParam{"7", 1});
    ui.Step(0.5);
    EXPECT_FALSE(ui.Shown("EquipForgeSelectUILogic")) << "left over from before";
    ui.Click(way);
    ui.Step(0.5);
  };
  // Taking over an attribute from weapon 8 would overwrite slot 1, to which the results belong, so
  // the question has to mention them.
  open("ADPartChangeButton");
  ui.Click("AddEquip");
  ui.Step(0.5);
  ui.Click("WeaponItem#1/ChangeButton");
  ui.Step(0.5);
  ui.Click("InheritCost/UpgradeButton");
  ui.Step(0.5);
  EXPECT_NE(ui.Text("DialogDescTmp").find("ten results"), std::string::npos) << "they would be lost";
  UISubsystem::PopAllUI();
  // The results outlive the screens: everything was closed, and they are still there.
  open("ChangeCountButton");
  EXPECT_TRUE(ui.Shown("Result#1"));
  ui.Click("Result#1");
  ui.Step(0.2);
  // Closing just this panel also keeps the selection, so the player can look at the forge and come
  // back.
  ui.Click("EquipForgeSelectUILogic/CloseButton");
  ui.Step(0.5);
  ui.Click("ChangeCountButton");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("ReplaceButton")) << "the result is still selected";
  UISubsystem::PopAllUI();         // as after a lost connection
  // The attribute stays the same and just the count goes from 3 to 4. The count alone has to tell
  // that the results are out of date.
  ++gun.EquipForge[0].ForgeCount;  // forged again, with the same result
  ui.Receive(TSM_UPDATE_EQUIP_FORGE{.equip_id = "7", .forge_list = gun.EquipForge});
  open("ChangeCountButton");
  EXPECT_FALSE(ui.Shown("Result#1"));
}

TEST_F(Equipment, SkillsCanBeTransferredOnlyIfTheTablesHaveThat) {
  ui.Receive(TSM_EQUIP_LIST{.Equip = {Taught(Made("7", kLastGun, 2, 1, kMainPlace), {67001, 67002})}});
  // Replaces one table by a single row and keeps the game's others. The next test uses the game's
  // own table, and there the button exists.
  const TestTables tables({{&StdFunctionOpen::kClass, "ID level\n1 1\n"}}, TestTables::Others::OfTheGame);
  OpenSkill(1);
  EXPECT_TRUE(ui.Shown("RefreshBtn"));
  EXPECT_FALSE(ui.Shown("InheritBtn"));
}

TEST_F(Equipment, ASkillIsTakenOverFromTheWeaponThatWasPicked) {
  // Weapon 7 knows 67001 already, which rules out the first skill of weapon 8. The kind of weapon
  // 9 doesn't match. What remains is 67003 in the second slot of weapon 8, the single entry of the
  // list.
  ui.Receive(TSM_EQUIP_LIST{.Equip = {Taught(Made("7", kLastGun, 2, 1, kMainPlace), {67001, 67002}),
                                      Taught(Made("8", 23001, 2, 1), {67001, 67003}),
                                      Taught(Made("9", 23003, 2, 1), {67004})}});
  OpenSkill(1);
  ui.Click("InheritBtn");
  ui.Click("AddEquip");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("WeaponItem#2")) << "neither machine guns are offered, nor the skill that the gun has already";
  ui.Click("WeaponItem#1/ChangeButton");
  ui.Step(0.6);
  EXPECT_TRUE(ui.Shown("SourceEquip")) << "the weapon that loses its skill";
  ui.Click("SkillCost/UpgradeButton");
  ui.Step(0.5);
  ui.Click("DialogFrame/OKButton");
  const auto takes = ui.Sent<TCM_EQUIP_SKILL_INHERIT>();
  ASSERT_TRUE(takes);
  EXPECT_EQ(takes->SourceID, "8");
  // Slots count from 0 here: the source is the second skill of weapon 8, the destination the first
  // one of weapon 7, opened as place 1.
  EXPECT_EQ(takes->SourcekillSlot, 1u);
  EXPECT_EQ(takes->DestSkillSlot, 0u);
  // A refusal ends the request but not the choice of the source weapon. The next click must not
  // fall back to raising the old skill.
  ui.Receive(TSM_VEHICLE_ERROR{.error = 1082});
  ui.Step(2.1);
  ui.Click("SkillCost/UpgradeButton");
  EXPECT_FALSE(ui.Sent<TCM_EQUIP_SKILL_LEVELUP>()) << "after a refusal the button still transfers the skill";
  Update(Taught(Made("7", kLastGun, 2, 1, kMainPlace), {67003, 67002}));
  EXPECT_FALSE(ui.Shown("EquipSkillUnlock/AddEquip")) << "the new skill can be raised";
  EXPECT_EQ(ui.Problems(), "");
}

// Some servers list slots without a skill, and leave out in updates what was forged.
TEST_F(Equipment, ASlotWithoutASkillIsFree) {
  // Skill number 0 stands for an empty slot, so the button offers to unlock it.
  stEquip gun = Taught(Made("7", kLastGun, 2, 1, kMainPlace), {0});
  ui.Receive(TSM_EQUIP_LIST{.Equip = {Forged(gun, {0, 3})}});
  OpenSkill(1);
  ui.Click("SkillCost/UpgradeButton");
  EXPECT_TRUE(ui.Sent<TCM_EQUIP_SKILL_SLOT_UNLOCK>());
  // The update carries one forged attribute while the client knows two. If it replaced them, the
  // weapon would lose a slot until the next forge message.
  Update(Forged(gun, {1}));
  EXPECT_EQ(EquipManager::Ins().GetEquip("7")->EquipForge.size(), 2u) << "forging has messages of its own";
}

// With other games' tables.
TEST_F(Equipment, SkillsAndForgingMayCostNothing) {
  // Changes the loaded table itself, which other tests in this process read too, so the row is put
  // back at the end. Until then there are just EXPECT checks: a failing ASSERT would leave the
  // test early and skip that.
  auto& row = const_cast<StdEquipSkill&>(*GetMetaData<StdEquipSkill>(kLastGun));
  const StdEquipSkill before = row;
  row.Skillunlock1 = row.StdEquipcastUnlockFormula = 0;
  ui.Receive(TSM_EQUIP_LIST{.Equip = {Made("7", kLastGun, 2, 1, kMainPlace)}});
  OpenSkill(1);
  ui.Click("SkillCost/UpgradeButton");
  EXPECT_TRUE(ui.Sent<TCM_EQUIP_SKILL_SLOT_UNLOCK>());
  // The error answers the pending request, so that the forge can send its own.
  ui.Receive(TSM_VEHICLE_ERROR{.error = 1082});
  OpenForge();
  ui.Click("ForgeCost/UpgradeButton");
  EXPECT_TRUE(ui.Sent<TCM_UNLOCK_SLOT>());
  row = before;
}

TEST_F(Equipment, ASecondTapDoesNotDrawAwayANewSkill) {
  ui.Receive(TSM_EQUIP_LIST{.Equip = {Taught(Made("7", kLastGun, 2, 1, kMainPlace), {67001}, 1)}});
  OpenSkill(1);
  ui.Click("RefreshBtn");
  ui.Step(1);
  ui.Click("SkillCost/UpgradeButton");
  ASSERT_TRUE(ui.Sent<TCM_EQUIP_SKILL_CHANGE>());
  // Three seconds later a second tap still has to do nothing, as it would replace a skill that the
  // player hasn't seen yet. The update with 67003 is the answer that allows the next change.
  ui.Step(3);
  ui.Click("SkillCost/UpgradeButton");
  EXPECT_FALSE(ui.Sent<TCM_EQUIP_SKILL_CHANGE>()) << "the first request isn't answered yet";
  Update(Taught(Made("7", kLastGun, 2, 1, kMainPlace), {67003}, 1));
  ui.Step(1);
  ui.Click("SkillCost/UpgradeButton");
  EXPECT_TRUE(ui.Sent<TCM_EQUIP_SKILL_CHANGE>());
}

TEST_F(Equipment, AFinishedWeaponWaitsBeforeItBecomesTheNextOne) {
  // Rank 3 and level 5 are the end of this kind. The button then opens a frame in which the weapon
  // becomes another kind.
  const stEquip gun = Made("7", 20001, 3, 5, kMainPlace);
  ui.Receive(TSM_EQUIP_LIST{.Equip = {gun}});
  OpenGun();
  ui.Click("EquipUpgrade/UpgradeButton");
  ui.Step(0.5);
  ui.Click("EquipRemouldFrame/UpgradeButton");
  EXPECT_FALSE(ui.Sent<TCM_EQUIP_REMOULD>()) << "the button is locked for ten seconds";
  // Together with the half second above, this is safely past the ten seconds.
  ui.Step(10.5);
  ui.Click("EquipRemouldFrame/UpgradeButton");
  EXPECT_TRUE(ui.Sent<TCM_EQUIP_REMOULD>());
  // The weapon keeps its id and its slot. Its kind changes, and rank and level start again at 1.
  Update(Made("7", 23001, 1, 1, kMainPlace));
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("EquipRemouldFrame/UpgradeButton")) << "there is nothing left to upgrade";
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(Equipment, ABonusLightsUpWhenItsRankIsReached) {
  // Goes from rank 1 to 2 and then from 2 to 3. Each round begins with a new list and a newly
  // opened panel, where nothing may be lit until the update arrives.
  for (const std::uint32_t rank : {1, 2}) {
    SCOPED_TRACE(rank);
    ui.Receive(TSM_EQUIP_LIST{.Equip = {Made("7", 20001, rank, 5, kMainPlace)}});
    OpenGun();
    EXPECT_FALSE(ui.Shown("EquipUpgrade/Effects/RisenLight"));
    Update(Made("7", 20001, rank + 1, 1, kMainPlace));
    EXPECT_TRUE(ui.Shown("EquipUpgrade/Effects/RisenLight"));
  }
  EXPECT_TRUE(ui.Shown("EquipUpgrade/Effects/Icon#2"));
  EXPECT_FALSE(ui.Shown("EquipUpgrade/Effects/Icon#3")) << "both ranks improve the same: one sign stands for that";
}

TEST_F(Equipment, SeveralAreBrokenAtOnce) {
  // Of the weapons 2 to 300, the 199 whose number isn't divisible by 3 are of kind 23003, which
  // has three stars. The other 100 are of two kinds with other stars, 50 each. Stars depend on the
  // kind here, not on the rank, which varies on its own.
  std::vector<stEquip> all{Made("1", kLastGun, 1, 1, kMainPlace)};
  for (int i = 2; i <= 300; ++i)
    all.push_back(Made(std::to_string(i),
                       i % 3   ? 23003
                       : i % 2 ? 25009
                               : 20201,
                       1 + std::uint32_t(i) % 3, 1 + std::uint32_t(i) % 5));
  ui.Receive(TSM_EQUIP_LIST{.Equip = all});
  ui.Receive(TSM_ADVENCEPART_LIST{.AdvencePart = {{.AdvencePartID = "900", .AdvencePartStdID = 30013, .Rank = 1}}});
  ui.Pictures("storage", [&] { OpenStorage(); });
  ui.Pictures("storage-types", [&] {
    OpenStorage();
    ui.Click("EquipTypeSelectBtn");
  });
  ui.Pictures("storage-weapon", [&] {
    OpenStorage();
    ui.Click("ItemItem#2");
  });
  ui.Pictures("storage-picking", [&] {
    OpenStorage();
    ui.Click("BatchDecomposeButton");
    ui.Click("SelectStar3");
  });
  ui.Pictures("storage-breaking", [&] {
    OpenStorage();
    ui.Click("BatchDecomposeButton");
    ui.Click("SelectStar3");
    ui.Click("DecomposeButton");
  });
  OpenStorage();
  // Cancelling has to empty the selection. If it didn't, the next click on the button would open
  // the frame with the old choice.
  ui.Click("BatchDecomposeButton");
  ui.Click("SelectStar3");
  ui.Click("CancelDecomposeButton");
  ui.Click("BatchDecomposeButton");
  ui.Click("DecomposeButton");
  EXPECT_FALSE(ui.Shown("BatchDecomposeFrame")) << "nothing is selected any more";
  ui.Click("SelectStar3");
  // Adds a single weapon that the button for three stars left out. Were it selected already, the
  // tap would remove it and the count below would be off.
  ui.Click("ItemItem#1");
  ui.Step(0.2);
  ui.Click("DecomposeButton");
  ui.Step(0.5);
  ui.Click("BatchDecomposeFrame/DecomposeButton");
  ui.Step(0.5);
  ui.Click("DialogFrame/OKButton");
  const auto broken = ui.Sent<TCM_EQUIP_BATCH_BREAK>();
  ASSERT_TRUE(broken);
  // 199 weapons of kind 23003, the advance part, and the tapped weapon make 201.
  EXPECT_EQ(broken->EquipID.size(), 199u + 1 + 1)
      << "all with three stars, including the advance part, and one that was tapped";
  ui.Step(0.5);
  ui.Click("ItemItem#1");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("EquipInfoFrame")) << "a weapon whose end the server hasn't confirmed yet";
  // Confirms each id on its own, the advance part's included, as it was sent in the same list. The
  // open frame has to close when its weapon goes.
  for (const std::string& id : broken->EquipID) ui.Receive(TSM_EQUIP_DEL{.EquipID = id});
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("EquipInfoFrame"));
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(Equipment, EverySlotHasABetterRecommendedWeapon) {
  // Tells whether a group holds a weapon with more than one star that fits the place. A row names
  // an item, and the item leads to the weapon through item_to_param2. Rows without either are
  // passed over.
  const auto leadsTo = [](int group, const StdEquipSlot& place) {
    for (const StdEquipGroup& row : GetMetaDataMap<StdEquipGroup>()) {
      const auto* item = row.GroupID == group ? GetMetaData<StdItem>(row.protoID) : nullptr;
      const auto* equip = item ? GetMetaData<StdEquip>(item->item_to_param2) : nullptr;
      if (equip && equip->equip_star > 1 && EquipFits(*equip, place, 5)) return true;
    }
    return false;
  };
  int places = 0;
  for (const StdEquipSlot& place : GetMetaDataMap<StdEquipSlot>()) {
    const auto* first = GetMetaData<StdEquip>(place.init_weapon_id);
    const auto* vehicle = GetMetaData<StdVehicle>(place.vehicle_id);
    // Skips places without a first weapon or vehicle in the tables, and vehicles that are lent or
    // that players have no way to get.
    if (!first || !vehicle || WayOf(*vehicle) == VehicleWay::None || WayOf(*vehicle) == VehicleWay::Lent) continue;
    ++places;
    const auto& all = GetMetaDataMap<StdEquipRecom>();
    // A recommendation applies if both the weapon's type and the vehicle's type match those of the
    // place's first weapon. One row that leads to a better weapon is enough.
    EXPECT_TRUE(std::ranges::any_of(all, [&](const StdEquipRecom& row) {
      return row.EquipType == first->Type && row.VehicleType == first->VehicleType1 && leadsTo(row.GruopType, place);
    })) << place.id;
  }
  // Guards against a loop that skips nearly everything and so passes without checking much.
  EXPECT_GT(places, 200);
}

TEST_F(Equipment, RecommendationsAreComparedWithTheMountedWeapon) {
  std::vector<stEquip> all = FactorySetup(kCarrier, 5).All<stEquip>();
  // The weapons need different ids, since the client finds them by id. Counting from 1 gives "1",
  // "2" and so on.
  for (std::size_t i = 0; i < all.size(); ++i) all[i].EquipID = std::to_string(i + 1);
  ui.Receive(TSM_EQUIP_LIST{.Equip = all});
  for (int place = 1; place <= 4; ++place) {
    SCOPED_TRACE(place);
    OpenGun();
    // OpenGun has the first place open already, so a click is needed just for the others.
    if (place > 1) ui.Click(Format("WeaponSlotItem#{0}", place));
    ui.Step(0.5);
    ui.Click("EquipUpgrade/EquipRecommendBtn");
    ui.Step(0.5);
    ASSERT_TRUE(ui.Shown("EquipRecommend/EquipReItem"));
    ui.Click("EquipRecommend/ChangeButton");
    ui.Step(0.5);
    EXPECT_TRUE(ui.Shown("EquipRecommendWeapon/WeaponItem"));
    EXPECT_FALSE(ui.Shown("EquipRecommend/EquipReItem")) << "only one list is open at a time";
    EXPECT_NE(ui.Text("EquipRecommendWeapon/AddValue"), "") << "the recommended weapon changes some values";
  }
  ui.Click("EquipRecommendWeapon/CloseButton");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("EquipRecommend/EquipReItem")) << "back to the recommendations";
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(Equipment, RecommendationsEndOnceTheMountedWeaponIsAsGood) {
  std::vector<stEquip> all = FactorySetup(kCarrier, 5).All<stEquip>();
  for (std::size_t i = 0; i < all.size(); ++i) all[i].EquipID = std::to_string(i + 1);
  ui.Receive(TSM_EQUIP_LIST{.Equip = all});
  OpenGun();
  ui.Click("EquipUpgrade/EquipRecommendBtn");
  ui.Step(0.5);
  ui.Click("EquipRecommend/ChangeButton");
  ui.Step(0.5);
  ASSERT_TRUE(ui.Shown("EquipRecommendWeapon/WeaponItem"));
  // Takes the main gun and follows its versions to the last one. Its id and slot stay, so the
  // update improves the mounted weapon instead of adding one.
  stEquip gun = *std::ranges::find(all, kMainPlace, &stEquip::EquipSlotStdID);
  while (const auto next = NextVersion(gun)) gun.EquipStdID = next->kind;
  Update(gun);
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("EquipRecommendWeapon/WeaponItem"));
  EXPECT_TRUE(ui.Shown("EquipRecommend/NoEquip"));
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(Equipment, RecommendedWeaponsCanBeBought) {
  // The second number is the item's number in the shop, not the weapon's kind. The 900 paid below
  // cover its price of 700.
  constexpr std::uint32_t kGuildMoney = 10, kMachineGun = 100413;
  std::vector<stEquip> all = FactorySetup(kCarrier, 5).All<stEquip>();
  for (std::size_t i = 0; i < all.size(); ++i) all[i].EquipID = std::to_string(i + 1);
  ui.Receive(TSM_EQUIP_LIST{.Equip = all});
  ui.Pay(PROTO_ITEMPACK::CurrencyType(kGuildMoney), 900);
  ui.Receive(PROTO_SHOP::TSM_SHOP_COMMON8{
      .shop_id = 1004,
      .items_list = {{.id = kMachineGun, .sum_count = 2, .price = 700, .currency_type = kGuildMoney}}});
  OpenGun();
  ui.Click("WeaponSlotItem#2");
  ui.Step(0.5);
  ui.Click("EquipUpgrade/EquipRecommendBtn");
  ui.Step(0.5);
  ui.Click("EquipRecommend/ChangeButton");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("WeaponItem#1/NoBuywayLabel")) << "weapons with five stars aren't sold";
  ui.Click("WeaponItem#2/BuyButton");
  ui.Step(0.5);
  // Either frame will do: what counts is that a purchase is offered.
  EXPECT_TRUE(ui.Shown("BuyConfirmMaterialsFrame") || ui.Shown("BuyConfirmFrame"));
  // Now 2 of 2 are bought. The open list has to notice that without being opened again.
  ui.Receive(PROTO_SHOP::TSM_SHOP_ITEM_UPDATE{
      .shop_id = 1004, .update_list = {{.id = kMachineGun, .buy_count = 2, .sum_count = 2, .price = 700}}});
  EXPECT_TRUE(ui.Shown("WeaponItem#2/NoBuywayLabel")) << "sold out";
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(Equipment, WeaponsOfOtherVehiclesHaveNoPrice) {
  // SetUp doesn't give the player this vehicle, so its weapons can be looked at but not upgraded.
  UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, VehicleDatas::Ins().Of(110025));
  ui.Step(1);
  ui.Click("WeaponSlotItem#1");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("EquipUpgrade/PropertyList"));
  EXPECT_FALSE(ui.Shown("EquipUpgrade/UpgradeButton"));
  ui.Click("EquipUpgrade/skillprofile#1");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("EquipSkillViewFrame")) << "the skills that it could get";
  EXPECT_EQ(ui.Problems(), "");
}

// The list of other weapons opens at the left of the gun's panel, and is the topmost one.
TEST_F(Equipment, TheGunsCrossClosesTheGunsPanel) {
  ui.Receive(TSM_EQUIP_LIST{.Equip = {Made("7", 20001, 1, 5, kMainPlace), Made("8", 23001, 1, 1)}});
  OpenGun();
  ui.Click("EquipUpgrade/ChangeButton");
  ui.Step(0.5);
  ASSERT_TRUE(ui.Shown("EquipReScrollView"));
  // Names the panel in the path, because the list opened above it is the topmost one. Closing the
  // gun's panel has to take the list along.
  ui.Click("EquipUpgrade/CloseButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("EquipUpgrade/PropertyList"));
  EXPECT_FALSE(ui.Shown("EquipReScrollView"));
}

// PICTURES=/tmp/h6 build/quick/tests/test_garage --gtest_filter=Equipment.LooksGood
TEST_F(Equipment, LooksGood) {
  // Three slots are forged, so the fourth one serves for the picture of a closed slot. Weapons 8
  // and 10 are spare, as sources for forging and skills.
  const stEquip gun = Taught(Forged(Made("7", kLastGun, 1, 3, kMainPlace), {4, 0, 5}), {67003, 67101});
  ui.Receive(TSM_EQUIP_LIST{.Equip = {gun, Taught(Forged(Made("8", 23001, 2, 1), {3, 2}), {67001, 67002}, 4),
                                      Made("9", 20003, 1, 1, kMainPlace + 1),
                                      Taught(Forged(Made("10", 23003, 2, 1), {5}), {67001}, 4)}});
  ui.Pictures("gun", [&] { OpenGun(); });
  ui.Pictures("gun-others", [&] {
    OpenGun();
    ui.Click("WeaponSlotItem#2");
    ui.Step(0.5);
    ui.Click("EquipUpgrade/ChangeButton");
  });
  ui.Pictures("gun-recommended", [&] {
    OpenGun();
    ui.Click("WeaponSlotItem#2");
    ui.Step(0.5);
    ui.Click("EquipUpgrade/EquipRecommendBtn");
  });
  ui.Pictures("gun-versions", [&] {
    OpenGun();
    ui.Click("WeaponSlotItem#2");
    ui.Step(0.5);
    ui.Click("EquipUpgrade/EquipRecommendBtn");
    ui.Step(0.5);
    ui.Click("EquipRecommend/ChangeButton");
  });
  ui.Pictures("forge", [&] { OpenForge(); });
  ui.Pictures("forge-change", [&] {
    OpenForge();
    ui.Click("ForgeAttributeItem#3");
    ui.Click("ADPartRankUpBtn");
  });
  ui.Pictures("forge-closed", [&] {
    OpenForge();
    ui.Click("ForgeAttributeItem#4");
  });
  ui.Pictures("forge-ten", [&] {
    OpenForge();
    ui.Click("ChangeCountButton");
    ui.Step(0.5);
    // The starting point is read from the client's own weapon, so the results match its present
    // state and aren't void from the start.
    TSM_LEVEL_FORGE_RES_LIST rolled{
        .equip_id = "7", .slot_index = 1, .from = EquipManager::Ins().GetEquip("7")->EquipForge.front()};
    // Result i has colour i % 6: the ten run from 1 to 5, then 0, then 1 to 4. Each comes from a
    // weapon made just for its one attribute, which lives until the end of the statement.
    for (std::uint32_t i = 1; i <= 10; ++i)
      rolled.prop_list.push_back(
          {.index = i, .prop = *Forged(Made("7", kLastGun, 1, 3), {int(i) % 6}).EquipForge.front().Prop});
    ui.Receive(rolled);
    ui.Step(0.3);
    ui.Click("Result#4");
  });
  ui.Pictures("forge-view", [&] {
    OpenForge();
    ui.Click("EquipForgeFrame/ViewBtnSprite");
  });
  ui.Pictures("forge-inherit", [&] {
    OpenForge();
    ui.Click("ADPartChangeButton");
    ui.Step(0.5);
    ui.Click("AddEquip");
    ui.Step(0.5);
    ui.Click("WeaponItem#1/ChangeButton");
  });
  ui.Pictures("skill", [&] { OpenSkill(1); });
  ui.Pictures("skill-change", [&] {
    OpenSkill(2);
    ui.Click("RefreshBtn");
  });
  ui.Pictures("skill-pick", [&] {
    OpenSkill(2);
    ui.Click("InheritBtn");
    ui.Click("AddEquip");
  });
  ui.Pictures("skill-transfer", [&] {
    OpenSkill(2);
    ui.Click("InheritBtn");
    ui.Click("AddEquip");
    ui.Step(0.5);
    ui.Click("WeaponItem#1/ChangeButton");
  });
  ui.Pictures("skill-view", [&] {
    OpenSkill(1);
    ui.Click("ViewSprite");
  });
  // From here on weapon 7 is another kind, finished and without skills. The pictures above need
  // the forged gun, so this has to come after them.
  Update(Made("7", 20001, 3, 5, kMainPlace));
  ui.Pictures("skill-new", [&] { OpenSkill(1); });
  ui.Pictures("gun-finished", [&] { OpenGun(); });
  ui.Pictures("gun-next", [&] {
    OpenGun();
    ui.Click("EquipUpgrade/ViewChangedButton");
  });
  // The frame for the new kind opens from the same button that otherwise upgrades, because the
  // weapon has reached rank 3 and level 5.
  ui.Pictures("gun-becomes", [&] {
    OpenGun();
    ui.Click("EquipUpgrade/UpgradeButton");
  });
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace equipment_test
