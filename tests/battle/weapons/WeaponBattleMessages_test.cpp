/*
 * Feeds server records to the weapon message handlers and checks the rounds, reload times and
 * skills that result. Some records arrive during the battle. Others arrive before Begin, when the
 * weapons aren't loaded yet, and have to be kept until they are. Two tests cover watching: once
 * the player's own vehicle is destroyed, the rounds of other vehicles follow what the server says
 * about them.
 */
#include "battle/vehicle/ServerUpdates.h"
#include "battle/vehicle/VehicleWeapon.h"
#include "core/stage/IStageEventProcessor.h"
#include "net/codec/NetProtocolManager.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "tables/ids.h"
#include "tables/rows_equip.h"
#include "tests/battle/weapons/Shooting.h"

#include <gtest/gtest.h>

// Declared here by hand, so it has to agree with the definition.
std::span<const StageMessage> WeaponBattleMessages();

using namespace PROTO_ARENA_LOGIC;

namespace {

// Finds the handler by the two command numbers of the record type. It returns at the first match,
// so the record is moved from only once. A missing handler fails the test but doesn't end it.
template <class Record> void Receive(Record record) {
  for (const StageMessage& row : WeaponBattleMessages())
    if (row.CmdType == Record::kRecord.cmdType && row.Cmd == Record::kRecord.cmd)
      return row.Func(NetProtocolManager::MessageOf(std::move(record)));
  ADD_FAILURE() << "no handler for " << Record::kRecord.name;
}

}  // namespace

TEST_F(Shooting, MessagesUpdateRoundsReloadsAndSkills) {
  const auto tank = Vehicle(1, {0, kGround, 0});
  Begin();
  Run(1);
  BattleSkillBase& gun = Gun(tank);
  // The slot can only be read after Begin, as there is no active weapon before.
  const std::uint32_t slot = std::uint32_t(tank->ActivedWeapon->GetWeapons().front()->EquipSlotData().id);

  Receive(TSM_WEAPON_STATUS{.RemoteID = 1, .slotID = slot, .bulletCount = 0, .enable = true});
  EXPECT_EQ(gun.Count(), 0);
  Receive(TSW_WEAPON_INC_BULLET{.RemoteID = 1, .slotID = slot, .incCount = 1});
  EXPECT_EQ(gun.Count(), 1);

  TSM_SKILL_UPDATE slower{.remoteID = 1};
  // 8000 is 8 s, so 7 are left after one second. The next message takes off 3 s, which leaves 4,
  // and a further 0.1 s of running gives the 3.9 expected below.
  slower.skill.Make() = {.instID = std::uint32_t(gun.SkillID()), .escapeTime = 0, .coolDownTime = 8000};
  Receive(std::move(slower));
  Run(1);
  EXPECT_NEAR(gun.CoolDownCDT(), 7, 0.3);
  Receive(TSM_WEAPON_DEC_RELOADCD{.RemoteID = 1, .slotID = slot, .decTick = 3000});
  Run(0.1);
  EXPECT_NEAR(gun.CoolDownCDT(), 3.9, 0.3);

  // Only who watches others handles their reloads.
  const TSM_WEAPON_RELOAD_BEGIN begins{.remoteID = 1, .skillIndex = std::uint32_t(gun.SkillID())};
  Receive(begins);
  EXPECT_FALSE(gun.IsRemoteSkillCDing);
  tank->IsLookBattleMode = true;
  Receive(begins);
  EXPECT_TRUE(gun.IsRemoteSkillCDing);

  TSM_SYNC_SKILL_STATE off{.remoteID = 1, .eState = eSkillState_disable};
  off.instID.push_back(gun.SkillID());
  Receive(std::move(off));
  EXPECT_FALSE(gun.StateEnable());

  // Unknown vehicles and slots change nothing.
  Receive(TSM_WEAPON_STATUS{.RemoteID = 9, .slotID = slot});
  // Nothing is checked after these three; the handlers only have to cope with an ID they can't
  // find.
  Receive(TSW_WEAPON_INC_BULLET{.RemoteID = 1, .slotID = 99, .incCount = 1});
  Receive(TSM_REMOVE_SKILL{.remoteID = 9, .instID = 1});
}

TEST_F(Shooting, ACommandersSecondAbilityGetsAButtonToo) {
  constexpr std::uint32_t kRally = 7020, kCharge = 4031;
  const auto tank = Vehicle(1, {0, kGround, 0});
  Begin();
  // The two abilities have to land on different indexes, 7 and 3. If they shared one, the second
  // would push the first off its button.
  for (const std::uint32_t ability : {kRally, kCharge}) {
    TSM_APPEND_SKILL granted{.remoteID = 1};
    granted.skill.Make() = {.instID = ability, .stdID = ability};
    Receive(std::move(granted));
  }
  const auto& skills = tank->SkillManager();
  ASSERT_TRUE(skills.GetSkillByIndex(7));
  EXPECT_EQ(skills.GetSkillByIndex(7)->SkillID(), int(kRally));
  ASSERT_TRUE(skills.GetSkillByIndex(3));
  EXPECT_EQ(skills.GetSkillByIndex(3)->SkillID(), int(kCharge));
}

TEST_F(Shooting, DestroyedPlayersSeeTheRoundsOfWhomTheyWatch) {
  computesOthers = false;
  const auto own = Vehicle(1, {0, kGround, 0}), mate = Vehicle(2, {0, kGround, 40});
  Begin();
  Run(1);
  BattleSkillBase& gun = Gun(mate);
  EXPECT_FALSE(gun.IsWatched());
  gun.ResetSkill();  // it fires
  // The server reports 0 of 1 rounds, but nobody watches this vehicle yet, so its count stays full
  // and only the reload shows.
  gun.OnServerTriggerSkillFinished(0, 1);
  Run(0.1);
  EXPECT_EQ(gun.Count(), gun.MaxCount());
  EXPECT_TRUE(gun.IsReloading());
  own->SetHp(0);
  own->OnDie(0, false, 0);
  EXPECT_TRUE(gun.IsWatched());
  EXPECT_FALSE(Gun(own).IsWatched());
  // The same call now counts: both the rounds left and the size of the magazine are taken from the
  // server.
  gun.OnServerTriggerSkillFinished(7, 20);
  EXPECT_EQ(gun.Count(), 7);
  EXPECT_EQ(gun.MaxCount(), 20);
}

TEST_F(Shooting, WhoWatchesSeesRoundsReturnAndMagazinesChange) {
  using enum EVehicleEquipmentType;
  computesOthers = false;
  const auto own = Vehicle(1, {0, kGround, 0}), mate = Vehicle(2, {0, kGround, 40}, 0, 110024),
             other = Vehicle(3, {0, kGround, 80}, 0, 110025);
  Begin();
  own->SetHp(0);
  own->OnDie(0, false, 0);
  mate->ActiveWeapon(Equipment_CassetteGun);
  BattleSkillBase& machineGun = Gun(mate);
  // Starts at 7 of 30. The count holds for the first 0.4 s and then climbs bit by bit: after 2.4 s
  // it is above 10 but not yet full.
  machineGun.OnServerTriggerSkillFinished(7, 30);
  Run(0.4);
  EXPECT_EQ(machineGun.Count(), 7);  // it may still be firing
  Run(2);
  EXPECT_GT(machineGun.Count(), 10);
  EXPECT_LT(machineGun.Count(), 30);

  other->ActiveWeapon(Equipment_CassetteCannon);
  BattleSkillBase& gun = Gun(other);
  EXPECT_EQ(gun.Count(), gun.MaxCount());  // its last shots weren't watched
  Receive(TSM_WEAPON_RELOAD_BEGIN{.remoteID = 3, .skillIndex = std::uint32_t(gun.SkillID())});
  Run(0.5);
  EXPECT_TRUE(gun.IsManualReloading());
  // The end message fills the magazine at once, without a Run in between, however long the reload
  // would still have taken.
  Receive(TSM_WEAPON_RELOAD_END{.remoteID = 3, .skillIndex = std::uint32_t(gun.SkillID())});
  EXPECT_FALSE(gun.IsManualReloading());
  EXPECT_EQ(gun.Count(), gun.MaxCount());
}

TEST_F(Shooting, AWeaponThatIsSwitchedOffBeforeItIsLoadedStaysOff) {
  const auto tank = Vehicle(1, {0, kGround, 0});
  ASSERT_FALSE(tank->ActivedWeapon);
  const auto type = std::uint32_t(Num(EVehicleEquipmentType::Equipment_MainCannon));
  // There is no weapon to switch off yet. The order has to be remembered and applied when Begin
  // loads the main cannon, which the check of WeaponType confirms is the active one.
  ServerUpdates::Apply(TSM_WEAPON_ENABLE{.RemoteID = 1, .equipType = type, .enable = false});
  Begin();
  ASSERT_EQ(tank->ActivedWeapon->WeaponType, EVehicleEquipmentType::Equipment_MainCannon);
  EXPECT_FALSE(tank->ActivedWeapon->GetWeapons().front()->CanFire());
}

TEST_F(Shooting, AWeaponThatIsReloadingWhenItsPlayerReturnsFinishesThat) {
  const auto tank = Vehicle(1, {0, kGround, 0}, 0, 110024);
  const auto slot = std::uint32_t(VehicleSlot(110024, 1));
  // 1 s of the 4 s reload has already passed. After another second 2 are left, and after 3.5 s in
  // the battle the total is 4.5, so the round is there.
  Receive(TSM_WEAPON_STATUS{.RemoteID = 1, .slotID = slot, .reloading = true, .enable = true, .elapsingCDTime = 1000});
  Begin();
  Run(1);
  EXPECT_NEAR(Gun(tank).CoolDownCDT(), 2, 0.3);  // of 4 s
  EXPECT_EQ(Gun(tank).Count(), 0);
  Run(2.5);
  EXPECT_EQ(Gun(tank).Count(), 1);
}

TEST_F(Shooting, AMagazineThatIsBeingChangedWhenItsPlayerReturnsIsNotChangedAnew) {
  const auto tank = Vehicle(1, {0, kGround, 0}, 0, 110025);
  const auto slot = std::uint32_t(VehicleSlot(110025, 2));
  // 4 of 6 s have passed. One second later the magazine is still empty, and at 7.5 s it holds its
  // 8 rounds. A change begun anew would be only 3.5 s old by then and still show 0.
  Receive(TSM_WEAPON_STATUS{.RemoteID = 1, .slotID = slot, .reloading = true, .enable = true, .elapsingCDTime = 4000});
  Begin();
  const auto gun = std::dynamic_pointer_cast<VehicleWeapon>(tank->GetVehicleEquipmentBySlotID(int(slot)));
  ASSERT_TRUE(gun && gun->MainWeaponSkill);
  Run(1);
  EXPECT_EQ(gun->MainWeaponSkill->Count(), 0);
  Run(2.5);  // of 6 s
  EXPECT_EQ(gun->MainWeaponSkill->Count(), 8);
}

TEST_F(Shooting, MinesReturnOneByOneAlsoAfterTheirPlayerHasReturned) {
  const auto tank = Vehicle(1, {0, kGround, 0}, 0, 110024);
  const auto slot = std::uint32_t(VehicleSlot(110024, 4));
  // 9 of the 12 s for one mine have passed. At 10 s there is none, at 13 s exactly one: the
  // elapsed time counts towards the first mine and doesn't fill the whole rack.
  Receive(TSM_WEAPON_STATUS{.RemoteID = 1, .slotID = slot, .reloading = true, .enable = true, .elapsingCDTime = 9000});
  Begin();
  const auto rack = std::dynamic_pointer_cast<VehicleWeapon>(tank->GetVehicleEquipmentBySlotID(int(slot)));
  ASSERT_TRUE(rack && rack->MainWeaponSkill);
  Run(1);
  EXPECT_EQ(rack->MainWeaponSkill->Count(), 0);
  Run(3);  // one takes 12 s
  EXPECT_EQ(rack->MainWeaponSkill->Count(), 1);
}
