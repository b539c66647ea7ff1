/*
 * Checks which vehicles a player owns, which ones they can enter a match with, and whether paint
 * settings reach the battle's seat. Each test builds its own world and sends requests as Ann,
 * while gifts and lookups go to the lobby directly. Requests are settled before the test looks at
 * state or expects silence, as it would otherwise look too early.
 */
#include "localserver/lobby/Garage.h"

#include "localserver/battle/Fights.h"
#include "localserver/lobby/Errors.h"
#include "protocol/PROTO_MATCH.h"
#include "protocol/PROTO_TEAM.h"
#include "protocol/PROTO_VEHICLE.h"
#include "tests/rig/LobbyClient.h"

namespace {

using namespace localserver;
using namespace PROTO_VEHICLE;

constexpr std::uint32_t kKestrel = 110024, kBulwark = 110025, kBulwarkItem = 4004, kTower = 110040;

TEST(Garage, PlayersGetVehiclesAndDriveTheirOwn) {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  const auto list = ann.Await<TSM_VEHICLE_LIST>().Vehicle;
  ASSERT_EQ(list.size(), 1u);
  EXPECT_EQ(list[0].VehicleStdID, kKestrel);

  ann.Send(PROTO_MATCH::TCM_ROOM_MATCH_ENTER{.ShipID = kBulwark, .Mode = 1});
  ann.Settle();
  EXPECT_FALSE(ann.Heard(102, PROTO_TEAM::SM_TEAM_MATCH_ENTER)) << "with a vehicle that isn't hers";

  const Player player = world.lobby.Online().front();
  // The first item turns into the vehicle. The second finds it owned already and stays in the bag
  // as an item, hence Has is 1.
  EXPECT_TRUE(world.lobby.Do("a gift", [&] { player.Give({{kBulwarkItem, 1}, {kBulwarkItem, 1}}); }));
  EXPECT_EQ(ann.Await<TSM_VEHICLE_ADD>().Vehicle->VehicleStdID, kBulwark);
  EXPECT_EQ(player.Has(kBulwarkItem), 1);
  EXPECT_EQ(Garage::Chosen(player, kBulwark).vehicle, kBulwark);
  // Vehicle 0 means no particular choice and falls back to one that she owns.
  EXPECT_EQ(Garage::Chosen(player, 0).vehicle, kKestrel);
  EXPECT_FALSE(world.lobby.Do("what nobody can drive", [&] { Garage::Add(player, kTower); }));
  ann.Send(PROTO_MATCH::TCM_ROOM_MATCH_ENTER{.ShipID = kBulwark, .Mode = 1});
  EXPECT_EQ(ann.Await<PROTO_TEAM::TSM_TEAM_MATCH_ENTER>().Error, 0u);
}

TEST(Garage, WhatAVehicleShowsIsKeptAndGoesIntoBattle) {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  const auto first = ann.Await<TSM_VEHICLE_LIST>().Vehicle;
  EXPECT_TRUE(first[0].UseEquipPaintStyle && first[0].UsePaintTheme);
  ann.Send(TCM_PAINTING_THEME{.VehicleStdID = kKestrel, .UseTheme = false});
  // The seat below still has the equipment style on, so this request has changed nothing for the
  // vehicle that she does own.
  ann.Send(TCM_PAINTING_STYLE{.VehicleStdID = kBulwark, .UseEquipPaintStyle = false});  // not hers
  ann.Settle();
  const Player player = world.lobby.Online().front();
  const SeatPlan seat = SeatOf(player, Garage::Chosen(player, 0), 0);
  EXPECT_TRUE(seat.vehicle.UseEquipPaintStyle);
  EXPECT_FALSE(seat.vehicle.UsePaintTheme);
}

}  // namespace
