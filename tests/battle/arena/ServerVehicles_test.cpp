/*
 * Checks how a battle takes in what the server says about vehicles: joining, returning after a
 * lost connection, a change of driver, death, respawn, hit points, properties and weapons.
 * Typically a test fills a TVehicleInfo, sends it inside a message through Receive and lets the
 * game run, because models and weapons load over several steps. A RemoteID that is sent again
 * updates or replaces the vehicle known by it, so tests look the vehicle up again where the object
 * may have changed. The battle mode and the target are shared state and are set before the
 * messages that depend on them.
 */
#include "battle/arena/ServerVehicles.h"
#include "battle/arena/ArenaRoster.h"
#include "battle/arena/SpecialBattle.h"
#include "battle/vehicle/BattleEvents.h"
#include "battle/vehicle/VehicleArmor.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/vehicle/race/VehicleRace.h"
#include "core/Services.h"
#include "core/setting/GameSetting.h"
#include "core/state/ArenaMatch.h"
#include "core/state/GlobalDatas.h"
#include "engine/particles/system.h"
#include "rules/battle/BattleProps.h"
#include "rules/growth/VehicleSlots.h"
#include "tables/rows_equip.h"
#include "tests/battle/weapons/WithServer.h"

using namespace PROTO_ARENA_LOGIC;

// A player who joins late takes over a vehicle of the computer.
static TSM_REMOTE_PLAYER_CHANGED TakenOver(std::uint32_t id) {
  TSM_REMOTE_PLAYER_CHANGED changed;
  // This assignment overwrites the whole record, so the titles have to be made after it.
  changed.vehicle.Make() = {.RemoteID = id, .StdVehicleID = 110024, .HP = 5000};
  changed.vehicle.Make().titles.Make();
  return changed;
}

// Other servers may say only in its data that the truck drives, and name a boss that attacks it.
TEST_F(WithServer, AConvoysTruckDrivesFromTheStartAndStaysTheTarget) {
  ArenaMatch::Ins().BattleMode = EBattleMode::EBattleModePVEEscort;
  SpecialBattle::Ins().target = 2;
  TSM_NEW_REMOTE_PLAYER truck;
  // The moving flag in this record is what has to set the truck in motion; no other message here
  // says that it drives.
  truck.vehicle.Make() = {.RemoteID = 2, .StdVehicleID = 110024, .HP = 5000, .moving = true};
  truck.vehicle.Make().titles.Make();
  Receive(std::move(truck));
  // This names vehicle 7, yet the target has to stay 2, the truck.
  Receive(TSM_SPECIAL_HP_TYPE{.remoteID = 7});
  EXPECT_TRUE(SpecialBattle::Ins().moving);
  EXPECT_EQ(SpecialBattle::Ins().target, 2);
}

// Whoever returns to a battle loads the vehicles while the others fight on.
TEST_F(WithServer, WhatHappensToAVehicleWhileItLoadsIsNotLost) {
  Vehicle(1, {0, kGround, 0});
  TVehicleInfo wreck{.RemoteID = 2, .StdVehicleID = 110024, .HP = 0, .isDead = true};
  wreck.props = {{.prop_id = 1, .prop_value = 9000}, {.prop_id = 6, .prop_value = 15000}};
  wreck.titles.Make();
  TSM_NEW_REMOTE_PLAYER joins;
  joins.vehicle = wreck;
  Receive(std::move(joins));
  const Ref<VehicleBase> vehicle = arena->GetVehicle(2);
  // The messages below have to arrive before loading has finished, or the test would prove nothing
  // about the time in between.
  ASSERT_TRUE(vehicle && !vehicle->VehicleResLoadFinished);

  Receive(TSM_RELIVE{.RemoteID = 2, .x = 30, .y = kGround, .z = 40});
  // The slot is unsigned, so -3 is sent as 4294967293. With it the message sets the hit points of
  // the vehicle itself, not those of a weapon.
  Receive(TSM_SYN_HP{.hps = {{.RemoteID = 2, .NewHP = 7000, .slotID = std::uint32_t(-3)}}});
  // Property 6 came as 15000 in the join message; the later 5000 has to win and is read back below
  // as MaxMoveSpeed.
  Receive(TSM_UPDATE_PROP{.RemoteID = 2, .slotID = -1, .props = {{.prop_id = 6, .prop_value = 5000}}});
  Run(2);
  ASSERT_TRUE(vehicle->VehicleResLoadFinished);
  EXPECT_FALSE(vehicle->IsDie());
  EXPECT_EQ(vehicle->GetHP(), 7000);
  EXPECT_EQ(vehicle->Data()[ActPropDef::MaxMoveSpeed], 5000);
  EXPECT_NEAR(Place(vehicle).x, 30, 0.1);
}

// They are loaded after their vehicle.
TEST_F(WithServer, WeaponsThatLoadLateTurnAsFastAsABuffLetsThem) {
  Vehicle(1, {0, kGround, 0});
  TVehicleInfo tank{.RemoteID = 2, .StdVehicleID = 110024, .HP = 5000};
  tank.props = {{.prop_id = VehicleProp::HitPoints, .prop_value = 9000},
                {.prop_id = VehicleProp::TurretSpeed, .prop_value = 30'000}};
  for (const StdEquipSlot* slot : SlotsOf(110024))
    tank.weapons.push_back({.index = std::uint32_t(slot->id % 100),
                            .slot = std::uint32_t(slot->id),
                            .stdid = std::uint32_t(slot->init_weapon_id),
                            .HP = 1});
  tank.titles.Make();
  TSM_NEW_REMOTE_PLAYER joins;
  joins.vehicle = tank;
  Receive(std::move(joins));
  // The buff arrives before the game has run a step, so the weapons have to pick up the new speed
  // when they are loaded later. The message counts in thousandths: 45000 becomes 45.
  Receive(TSM_UPDATE_PROP{
      .RemoteID = 2, .slotID = -1, .props = {{.prop_id = VehicleProp::TurretSpeed, .prop_value = 45'000}}});
  Run(2);
  const Ref<VehicleBase> vehicle = arena->GetVehicle(2);
  ASSERT_TRUE(vehicle->ActivedWeapon);
  EXPECT_EQ(vehicle->ActivedWeapon->WeaponFireRotateSpeed, 45);
  EXPECT_EQ(vehicle->Data()[ActPropDef::FireRotSpeed], 45);
}

TEST_F(WithServer, WhoeverJoinsGetsTurretsAsFastAsARunningBuffLetsThem) {
  constexpr std::uint32_t kDamsel = 110038;  // a helicopter
  Vehicle(1, {0, kGround, 0});
  TVehicleInfo damsel{.RemoteID = 2, .StdVehicleID = kDamsel, .HP = 5000};
  // The vehicle's own record says 90000 and each weapon's record below says 60000. The vehicle's
  // value has to win, which gives 90 after division by 1000.
  damsel.props = {{.prop_id = VehicleProp::HitPoints, .prop_value = 9000},
                  {.prop_id = WeaponProp::GunTurretSpeed, .prop_value = 90'000}};
  for (const StdEquipSlot* slot : SlotsOf(kDamsel)) {
    auto& weapon = damsel.weapons.emplace_back();
    weapon.index = std::uint32_t(slot->id % 100);
    weapon.slot = std::uint32_t(slot->id);
    weapon.stdid = std::uint32_t(slot->init_weapon_id);
    weapon.HP = 1;
    weapon.props = {{.prop_id = WeaponProp::GunTurretSpeed, .prop_value = 60'000}};
  }
  damsel.titles.Make();
  TSM_NEW_REMOTE_PLAYER joins;
  joins.vehicle = damsel;
  Receive(std::move(joins));
  Run(2);
  ASSERT_TRUE(arena->GetVehicle(2)->ActivedWeapon);
  EXPECT_EQ(arena->GetVehicle(2)->ActivedWeapon->GunWeaponFireRotateSpeed, 90);
}

TEST_F(WithServer, WhoReturnsSeesTheVehiclesThatWereReplacedMeanwhile) {
  Vehicle(1, {0, kGround, 0});
  // Joins as vehicle 2 each time and returns what is found under that id afterwards, which may be
  // another object than before.
  const auto join = [this](std::uint32_t row, const char* player) {
    TSM_NEW_REMOTE_PLAYER joins;
    joins.vehicle.Make() = {.RemoteID = 2, .StdVehicleID = row, .PlayerName = player, .HP = 5000};
    joins.vehicle.Make().titles.Make();
    Receive(std::move(joins));
    Run(2);
    return arena->GetVehicle(2);
  };
  const Ref<VehicleBase> first = join(110024, "Ann");
  // With the same row and the same player the existing vehicle is kept; a different player or a
  // different row has to show in the result.
  EXPECT_EQ(join(110024, "Ann"), first);
  EXPECT_EQ(join(110024, "Bob")->Name, "Bob");
  EXPECT_TRUE(join(110037, "Bob")->IsHelicopter());
}

TEST_F(WithServer, TheListOfPlayersFollowsWhoJoinsWhileThisGameLoads) {
  // The entry at role index 2 belongs to the computer at first. The message for the same index has
  // to overwrite its name and level.
  ArenaRoster::Ins().Fill({PROTO_ARENA_LOADING::TArenaPlayer{.roleIndex = 2, .rolename = "Computer"}}, 1);
  PROTO_ARENA_LOADING::TSM_PLAYER joins;
  joins.player.Make() = {.roleIndex = 2, .rolename = "Late", .Level = 7};
  Receive(std::move(joins));
  EXPECT_EQ(ArenaRoster::Ins().Player(2)->Player.rolename, "Late");
  EXPECT_EQ(ArenaRoster::Ins().Player(2)->Player.Level, 7u);
}

TEST_F(WithServer, AWreckDoesntExplodeAgainWhenItsPlayerReconnects) {
  Vehicle(1, {0, kGround, 0});
  const Ref<VehicleBase> own = arena->GetVehicle(1);
  int deaths = 0;
  // Counts the event that a death raises, not the messages that report it.
  BattleEvents::Ins().died += {*own, [&](const BattleEvents::Death&) { ++deaths; }};
  Receive(TSM_DIE{.RemoteID = 1, .reliveCountDown = 8, .remainPVEReliveCount = 3, .KillerID = 1});
  // The second message raises no new death, but its countdown and its number of remaining respawns
  // have to be taken over.
  Receive(TSM_DIE{.RemoteID = 1, .reliveCountDown = 5, .remainPVEReliveCount = 2, .KillerID = 1});
  EXPECT_EQ(deaths, 1);
  EXPECT_EQ(own->RelivePveRemainCount, 2);
  EXPECT_EQ(own->ReliveTime, 5);
}

TEST_F(WithServer, HitPointsMayComeBeforeTheirMaximum) {
  Vehicle(1, {0, kGround, 0});
  const Ref<VehicleBase> own = arena->GetVehicle(1);
  // This is 500 above the present maximum. If the hit points were cut to the old maximum when they
  // arrive, they would be 500 short once the maximum is raised.
  const std::int32_t more = own->GetMaxHp() + 500;
  Receive(TSM_SYN_HP{.hps = {{.RemoteID = 1, .NewHP = std::uint32_t(more), .slotID = std::uint32_t(-3)}}});
  Receive(
      TSM_UPDATE_PROP{.RemoteID = 1, .slotID = -1, .props = {{.prop_id = VehicleProp::HitPoints, .prop_value = more}}});
  EXPECT_EQ(own->GetHP(), own->GetMaxHp());
}

TEST_F(WithServer, PlatesHaveWhatIsLeftOfThemAfterAReturn) {
  constexpr std::uint32_t kFront = 7, kPlate = 21007;
  Vehicle(1, {0, kGround, 0});
  TVehicleInfo tank{.RemoteID = 2, .StdVehicleID = 110024, .HP = 5000};
  tank.props = {{.prop_id = VehicleProp::HitPoints, .prop_value = 9000}};
  tank.weapons = {{.index = kFront, .slot = kFront, .stdid = kPlate, .HP = 300}};
  tank.weapons.front().props = {{.prop_id = WeaponProp::PlateStrength, .prop_value = 100}};
  tank.titles.Make();
  // The tank is captured by reference, so a later call sends it with the changes made to it in the
  // meantime.
  const auto join = [&] {
    TSM_NEW_REMOTE_PLAYER joins;
    joins.vehicle = tank;
    Receive(std::move(joins));
  };
  join();
  Run(2);
  const auto plate = arena->GetVehicle(2)->GetVehicleEquipments().at(0);
  ASSERT_TRUE(std::dynamic_pointer_cast<VehicleArmor>(plate));
  EXPECT_EQ(plate->GetHP(), 300);
  // A strength of 100 counts in thousandths of the vehicle's hit points: 9000 * 100 / 1000 = 900.
  // The 300 left of the plate must not be taken for its maximum.
  EXPECT_EQ(plate->GetMaxHP(), 900);

  tank.weapons.front().HP = 0;  // it was shot off while the connection was lost
  join();
  // The game has not run since the second join, so the handler itself has to update the existing
  // plate and hide its model.
  EXPECT_EQ(plate->GetHP(), 0);
  EXPECT_FALSE(plate->EquipmentVisual()->GetGameObjects().front()->Active());
}

TEST_F(WithServer, AHelicoptersWreckLiesWhereItCrashed) {
  constexpr int kMidge = 110037;
  Vehicle(1, {0, kGround, 0});
  TSM_NEW_REMOTE_PLAYER joins;
  joins.vehicle.Make() = {.RemoteID = 2, .StdVehicleID = kMidge, .x = 30, .y = kGround, .z = 40, .isDead = true};
  joins.vehicle.Make().titles.Make();
  Receive(std::move(joins));
  // A wreck that were still falling or sliding would have left the place in the record by now.
  Run(4);
  const Ref<VehicleBase> wreck = arena->GetVehicle(2);
  EXPECT_TRUE(wreck->IsDie());
  EXPECT_LT(Distance(Place(wreck), {30, kGround, 40}), 0.1f);
  EXPECT_LT(Distance(wreck->GetPosition(), {30, kGround, 40}), 0.1f);
}

// Also if its driver has left, and the computer takes it over.
TEST_F(WithServer, AnOldWreckNeitherLosesItsTurretNorBurnsAgain) {
  Vehicle(1, {0, kGround, 0});
  TSM_NEW_REMOTE_PLAYER joins;
  TVehicleInfo& tank = joins.vehicle.Make();
  // The reference points into the message, so it must not be used after the message has been moved
  // away below.
  tank = {.RemoteID = 2, .StdVehicleID = 110024, .x = 30, .y = kGround, .z = 40, .isDead = true};
  tank.status = 1;
  tank.titles.Make();
  Receive(std::move(joins));
  const Ref<VehicleBase> wreck = arena->GetVehicle(2);
  // Small steps, at most 200 * 0.02 = 4 seconds in all, stop as soon as the vehicle is a wreck. A
  // longer run could hide a turret that flies off only now.
  for (int i = 0; i < 200 && !wreck->IsDie(); ++i) Step(0.02);
  ASSERT_TRUE(wreck->IsDie());
  const Ref<engine::Node> turret = wreck->GetVehicleVisual()->Parts().head;
  const engine::Vec3 lies = turret->Position();
  // The turret already lies apart from the hull at the first moment, and it must not move during
  // the next second.
  EXPECT_GT(Distance(lies, Place(wreck)), 2.5f);
  Run(1);
  EXPECT_LT(Distance(turret->Position(), lies), 0.1f);
  std::vector<Ref<engine::ParticleSystem>> effects;
  wreck->GetVehicleVisual()->GetGameObject()->Collect(effects, engine::Include::All);
  EXPECT_FALSE(std::ranges::any_of(effects, [](const auto& one) { return one->Node().name == "Fire"; }));
}

// The player lost the connection while their helicopter was destroyed.
TEST_F(WithServer, AHelicopterThatHasRespawnedMeanwhileFlies) {
  constexpr int kMidge = 110037;
  Vehicle(1, {0, kGround, 0});
  TVehicleInfo midge{.RemoteID = 2, .StdVehicleID = kMidge, .x = 30, .y = kGround, .z = 40, .isDead = true};
  midge.titles.Make();
  const auto join = [&] {
    TSM_NEW_REMOTE_PLAYER joins;
    joins.vehicle = midge;
    Receive(std::move(joins));
  };
  join();
  Run(4);
  const Ref<VehicleBase> helicopter = arena->GetVehicle(2);
  ASSERT_TRUE(helicopter->IsDie());
  // The second join sends the same record alive and with hit points, still with the height of the
  // ground.
  midge.isDead = false;
  midge.HP = 5000;
  join();
  // The same object has to come back to life; a new vehicle in its place would make the checks
  // below meaningless.
  ASSERT_EQ(arena->GetVehicle(2), helicopter);
  EXPECT_FALSE(helicopter->IsDie());
  EXPECT_GT(helicopter->GetHP(), 0);
  // The record says ground height, so the vehicle itself has to be lifted into the air, and at
  // once, as no step is run after the join.
  EXPECT_GT(helicopter->GetPosition().y, kGround + 5);
}

TEST_F(WithServer, AWeaponThatIsChosenWhileItsModelLoadsStaysChosen) {
  constexpr int kDamsel = 110038;  // with a gun and rockets
  Vehicle(1, {0, kGround, 0});
  const Ref<VehicleBase> damsel = Vehicle(2, {0, kGround, 40}, 0, kDamsel);
  // While the model loads no weapon is active yet, so the choice below has to be remembered until
  // there is one.
  ASSERT_FALSE(damsel->ActivedWeapon);
  const EVehicleEquipmentType last = damsel->GetVehicleWeapons().back()->WeaponType;
  // The last weapon has to differ from the first, or falling back to the first one would go
  // unnoticed.
  ASSERT_NE(last, damsel->GetVehicleWeapons().front()->WeaponType);
  damsel->ActiveWeapon(last);
  Begin();
  EXPECT_EQ(damsel->ActivedWeapon->WeaponType, last);
  EXPECT_TRUE(damsel->ActivedWeapon->WeaponActived);
}

// In the tower, players bring several vehicles.
TEST_F(WithServer, TheJoystickAlsoDrivesThePlayersNextVehicle) {
  Vehicle(1, {0, kGround, 0});
  Begin();
  // The setting is changed before the next vehicle arrives, so that vehicle has to read it when it
  // is created.
  GameSetting::AutoManualControl.Set(false);
  TSM_SELECT_NET_VEHICLE next;
  // RemoteID 1 is the player's own id, so this vehicle takes the place of the one created above.
  next.vehicle.Make() = {.RemoteID = 1, .StdVehicleID = 110024, .HP = 5000};
  next.vehicle.Make().titles.Make();
  Receive(std::move(next));
  Run(2);
  ASSERT_TRUE(arena->GetVehicle(1)->VehicleResLoadFinished);
  EXPECT_EQ(arena->GetVehicle(1)->Data()[ActPropDef::ControlType], 0);
}

TEST_F(WithServer, WhoReturnsTellsTheOthersWhatTheyAimAtNow) {
  const Ref<VehicleBase> own = Vehicle(1, {0, kGround, 0}), enemy = Vehicle(2, {0, kGround, 40});
  Begin();
  own->SetAimedTarget(enemy);
  // Aiming may have sent a message already; after this, what is counted was sent because of the
  // return.
  sent.clear();
  Receive(TSM_LOCKSTEP_RESTORE_BEGIN{.gameTurn = 100, .lockStepTurn = 25, .frameLength = 50});
  const auto aims = Sent<PROTO_FRAME_SyncAction::CSSyncAimTargetAction>();
  ASSERT_EQ(aims.size(), 1u);
  EXPECT_EQ(aims.front()->particulData->targetid, 2);
}

TEST_F(WithServer, AShotThatALostConnectionSwallowedCostsNoReload) {
  const auto own = Vehicle(1, {0, kGround, 0}, 0, 110024);
  Begin();
  Run(2);
  LockStepManager& run = LockStepManager::Instance();
  BattleSkillBase& gun = Gun(own);
  // Press, trigger and release follow each other without a step, so the order to fire is still
  // waiting when this returns.
  const auto pull = [&] {
    gun.OnClientStartSkill();
    gun.OnClientTriggerSkill();
    gun.OnClientStopSkill();
  };
  // Applies the server's record to the player's own vehicle, as after a return. It says nothing
  // about weapons, so the reload has to be judged by what happened here.
  const auto returns = [&] {
    TVehicleInfo record{.RemoteID = 1, .StdVehicleID = 110024, .y = kGround, .HP = 5000};
    record.titles.Make();
    ServerVehicles::SetPlayerInfo(*own, record);
    Run(0.1);
  };
  pull();
  Run(0.2);
  returns();
  EXPECT_TRUE(gun.IsReloading());  // this one was fired
  Run(5);
  ASSERT_FALSE(gun.IsReloading());
  pull();
  // Drops the waiting order before a step can carry it out, as a lost connection would.
  run.RemoveOwnerAction(1);
  Run(0.2);
  // The gun reloads from the moment the trigger is pulled, without waiting for the order. The
  // return has to undo that, as the shot never took place.
  EXPECT_TRUE(gun.IsReloading());
  returns();
  EXPECT_FALSE(gun.IsReloading());

  // While the predicted turn lies 1000 turns ahead, pulling the trigger must not start a reload.
  // Setting it to -1 ends this state, and the gun works again.
  run.SetPredictLockStepTurnID(run.LockStepTurnID() + 1000, false);  // as for a moment after each return
  pull();
  EXPECT_FALSE(gun.IsReloading());
  run.SetPredictLockStepTurnID(-1, false);
  pull();
  EXPECT_TRUE(gun.IsReloading());
}

TEST_F(WithServer, SpectatorsKeepWatchingAVehicleWithAnotherDriver) {
  // The player has no vehicle of their own. Vehicle 1 counts as the local one through
  // LookBattleRemote, while the camera follows vehicle 2.
  mine = 0;
  GlobalDatas& player = GlobalDatas::Datas();
  player.IsLookBattle = true;
  player.LookBattleRemote = 1;
  for (const int id : {1, 2}) Vehicle(id, {0, kGround, 40.f * float(id)});
  VehicleLocalPlayer::LocalPlayer()->SwitchCameraTarget(arena->GetVehicle(2));
  // First the local vehicle changes its driver, then the watched one. After each change the camera
  // has to be on 2 and the local vehicle has to be 1.
  for (const std::uint32_t id : {1, 2}) {
    Receive(TakenOver(id));
    Run(2);
    EXPECT_EQ(VehicleLocalPlayer::GetVehicle(), arena->GetVehicle(2));
    EXPECT_TRUE(arena->GetVehicle(2)->IsCameraFocused());
    EXPECT_EQ(arena->GetLocalVehicle(), arena->GetVehicle(1));
  }
}

TEST_F(WithServer, WhoTakesOverARacerContinuesItsLaps) {
  ArenaMatch::Ins().BattleMode = EBattleMode::EBattleModeRacingRazi;
  for (const int id : {1, 2}) Vehicle(id, {0, kGround, 40.f * float(id)});
  // The lap is set on the old driver's vehicle, so it has to be carried over when the new driver's
  // record arrives.
  arena->GetVehicle(2)->Race()->laps.RaceCircle = 1;
  Receive(TakenOver(2));
  EXPECT_EQ(arena->GetVehicle(2)->Race()->RaceCircle(), 1);
}

// The text stands on the player's side, so that each player reads it in their language.
TEST_F(WithServer, TheComputersVehiclesMayBeNamedByATextsId) {
  // Unknown ids come back with "text " in front, so the names expected below tell whether a name
  // was looked up or left as it was.
  Services::Ins().L = [](std::string_view id) { return id == "ID_Guard" ? "Guard" : "text " + std::string(id); };
  const auto named = [&](std::uint32_t id, const char* name, bool ai) {
    TSM_NEW_REMOTE_PLAYER joins;
    joins.vehicle.Make() = {.RemoteID = id, .StdVehicleID = 110024, .PlayerName = name, .HP = 5000, .isAI = ai};
    joins.vehicle.Make().titles.Make();
    Receive(std::move(joins));
    return arena->GetVehicle(int(id))->Name;
  };
  EXPECT_EQ(named(2, "ID_Guard", true), "Guard");
  // The computer drives, but a name like 300 is not taken for a text's id.
  EXPECT_EQ(named(3, "300", true), "300") << "a player's vehicle, which the computer continues";
  EXPECT_EQ(named(4, "ID_Guard", false), "ID_Guard");
  EXPECT_EQ(named(5, "robot_Guard", true), "text robot_Guard") << "not all texts of other games begin with ID";
  // In this mode the name is looked up although isAI is false, unlike the same call for vehicle 4
  // above.
  ArenaMatch::Ins().BattleMode = EBattleMode::EBattleModePVPDefendAthena;
  EXPECT_EQ(named(6, "ID_Guard", false), "Guard") << "a base, which nobody drives";
}
