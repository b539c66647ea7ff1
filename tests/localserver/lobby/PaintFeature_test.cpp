/*
 * Sends one client's paint requests to a server and checks its answers as well as what the server
 * has stored. Each request is answered before the next one goes out, so the order in which paints
 * are put on decides what the vehicle wears in the end.
 */
#include "localserver/battle/Fights.h"
#include "localserver/lobby/Paints.h"
#include "protocol/PROTO_PAINTING.h"
#include "tests/rig/LobbyClient.h"

namespace {

using namespace localserver;
using namespace PROTO_PAINTING;

constexpr std::uint32_t kAnnsTank = 110024, kNobodysTank = 110029, kForestCoat = 1101, kTigerCoat = 1108, kRiverFlag = 1201, kSteamTheme = 1502,
                        kPolarGun = 2013;

TCM_EQUIP_PAINTINGS Wish(std::uint32_t vehicle, std::vector<std::uint32_t> paints, EOP op = EOP_INSTALL) {
  TCM_EQUIP_PAINTINGS wish{.op = op};
  wish.painting.Make() = {.vehicle_id = vehicle, .painting_id = std::move(paints)};
  return wish;
}

TEST(PaintFeature, VehiclesWearOnePaintOfEachKind) {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  const auto list = ann.Await<TSM_SEND_PAINTINGS>();
  EXPECT_GT(list.paint_list.size(), 30u);
  ASSERT_EQ(list.using_list.size(), 1u) << "also what wears nothing";
  // Ann is the only one online, so the front is her.
  const Player player = world.lobby.Online().front();
  ann.Send(Wish(kAnnsTank, {kTigerCoat}));
  ann.Await<TSM_ERROR>();  // below the rank that opens it
  EXPECT_TRUE(WornBy(player, kAnnsTank).empty());
  world.lobby.Do("a rise", [&] { player.SetLevel(4); });

  // The forest coat gives way to the tiger coat, and the flag put on between them stays: three
  // installs leave two paints.
  for (const std::uint32_t paint : {kForestCoat, kRiverFlag, kTigerCoat}) {
    ann.Send(Wish(kAnnsTank, {paint}));
    ann.Await<TSM_UPDATE_PAINTING>();
  }
  EXPECT_EQ(WornBy(player, kAnnsTank), (std::vector{kTigerCoat, kRiverFlag}));
  for (const auto& refused : {Wish(kNobodysTank, {kForestCoat}), Wish(99, {kForestCoat}), Wish(kAnnsTank, {99}), Wish(kAnnsTank, {}),
                              Wish(kAnnsTank, {kForestCoat, kSteamTheme}), Wish(kAnnsTank, {kPolarGun})}) {
    ann.Send(refused);
    ann.Await<TSM_ERROR>();
  }
  // A seat in battle has to show the same two paints, which also proves that the refused wishes
  // changed nothing.
  const SeatPlan seat = SeatOf(player, Garage::Chosen(player, 0), 0);
  ASSERT_EQ(seat.vehicle.paints.size(), 2u);
  EXPECT_EQ(seat.vehicle.paints[1].stdID, kRiverFlag);

  // The update lists what the vehicle still wears, not what was taken off.
  ann.Send(Wish(kAnnsTank, {kTigerCoat}, EOP_UNINSTALL));
  EXPECT_EQ(ann.Await<TSM_UPDATE_PAINTING>().paint_list.at(0).painting_id, std::vector{kRiverFlag});
}

}  // namespace
