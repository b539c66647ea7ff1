#include "tests/battle/weapons/WithServer.h"

using namespace PROTO_ARENA_LOGIC;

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
  ASSERT_TRUE(vehicle && !vehicle->VehicleResLoadFinished);

  Receive(TSM_RELIVE{.RemoteID = 2, .x = 30, .y = kGround, .z = 40});
  Receive(TSM_SYN_HP{.hps = {{.RemoteID = 2, .NewHP = 7000, .slotID = std::uint32_t(-3)}}});
  Receive(TSM_UPDATE_PROP{.RemoteID = 2, .slotID = -1, .props = {{.prop_id = 6, .prop_value = 5000}}});
  Run(2);
  ASSERT_TRUE(vehicle->VehicleResLoadFinished);
  EXPECT_FALSE(vehicle->IsDie());
  EXPECT_EQ(vehicle->GetHP(), 7000);
  EXPECT_EQ(vehicle->Data()[ActPropDef::MaxMoveSpeed], 5000);
  EXPECT_NEAR(Place(vehicle).x, 30, 0.1);
}
