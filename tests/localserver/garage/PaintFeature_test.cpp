/*
 * Sends painting requests as a lobby client and compares the answers with what WornBy, SeatOf and
 * Player::Count report. Each test builds its own World with Ann in it and sets her level and money
 * through lobby.Do, since those are conditions and not what is tested. An answer is awaited after
 * each request, so the state is read once the lobby has dealt with it.
 */
#include "localserver/battle/Fights.h"
#include "localserver/garage/Paints.h"
#include "protocol/PROTO_PAINTING.h"
#include "tests/rig/LobbyClient.h"

namespace {

using namespace localserver;
using namespace PROTO_PAINTING;

constexpr std::uint32_t kAnnsTank = 110024, kForeignTank = 110029, kForestCoat = 1101, kTigerCoat = 1108,
                        kRiverFlag = 1201, kSteamTheme = 1502, kPolarGun = 2013;

TCM_EQUIP_PAINTINGS Request(std::uint32_t vehicle, std::vector<std::uint32_t> paints, EOP op = EOP_INSTALL) {
  TCM_EQUIP_PAINTINGS request{.op = op};
  request.painting.Make() = {.vehicle_id = vehicle, .painting_id = std::move(paints)};
  return request;
}

TEST(PaintFeature, VehiclesWearOnePaintOfEachKind) {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  const auto list = ann.Await<TSM_SEND_PAINTINGS>();
  EXPECT_GT(list.paint_list.size(), 30u);
  ASSERT_EQ(list.using_list.size(), 1u) << "also what wears nothing";
  const Player player = world.lobby.Online().front();
  ann.Send(Request(kAnnsTank, {kTigerCoat}));
  ann.Await<TSM_ERROR>();  // below the rank that unlocks the feature
  EXPECT_TRUE(WornBy(player, kAnnsTank).empty());
  world.lobby.Do("a rise", [&] { player.SetLevel(4); });
  ann.Send(Request(kAnnsTank, {kTigerCoat}));
  ann.Await<TSM_ERROR>();  // not bought yet
  world.lobby.Do("gifts", [&] {
    Player self = player;
    (*world.lobby.FindCheat("paint"))(self, {});
  });

  for (const std::uint32_t paint : {kForestCoat, kRiverFlag, kTigerCoat}) {
    ann.Send(Request(kAnnsTank, {paint}));
    ann.Await<TSM_UPDATE_PAINTING>();
  }
  // Three paints were put on and two are left: the tiger coat has replaced the forest coat, while
  // the flag stays. The coat is listed first, though it was put on last.
  EXPECT_EQ(WornBy(player, kAnnsTank), (std::vector{kTigerCoat, kRiverFlag}));
  for (const auto& refused :
       {Request(kForeignTank, {kForestCoat}), Request(99, {kForestCoat}), Request(kAnnsTank, {99}),
        Request(kAnnsTank, {}), Request(kAnnsTank, {kForestCoat, kSteamTheme}), Request(kAnnsTank, {kPolarGun})}) {
    ann.Send(refused);
    ann.Await<TSM_ERROR>();
  }
  // Read after all the refusals, so it also shows that none of them has changed what the tank
  // wears.
  const SeatPlan seat = SeatOf(player, Garage::Chosen(player, 0), 0);
  ASSERT_EQ(seat.vehicle.paints.size(), 2u);
  EXPECT_EQ(seat.vehicle.paints[1].stdID, kRiverFlag);

  // Taking the tiger coat off leaves the flag alone. The forest coat that it replaced doesn't come
  // back, unlike after a coat whose days are over.
  ann.Send(Request(kAnnsTank, {kTigerCoat}, EOP_UNINSTALL));
  EXPECT_EQ(ann.Await<TSM_UPDATE_PAINTING>().paint_list.at(0).painting_id, std::vector{kRiverFlag});
}

TEST(PaintFeature, PaintsAreBoughtForDaysOrForEver) {
  constexpr std::uint32_t kSilverMoney = 2002;
  constexpr std::int64_t kThreeDays = 3 * 86400;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  const Player player = world.lobby.Online().front();
  world.lobby.Do("a rise", [&] {
    player.SetLevel(4);
    player.Give({kSilverMoney, 100000});
  });
  const std::int64_t money = player.Count(kSilverMoney);
  // Returns when the paint ends. Mode 1 buys three days, and mode 0 buys it for ever, which is
  // told as an end of 0.
  const auto buy = [&](std::uint32_t mode) {
    ann.Send(TCM_BUY_PAINTINGS{.id = kTigerCoat, .mode = mode});
    return std::int64_t(ann.Await<TSM_ADD_PAINTING>().paint->exp_time);
  };
  const std::int64_t until = buy(1);
  // The clock runs on between the purchase and this check, hence the five seconds of tolerance.
  EXPECT_NEAR(double(until), double(Clock::UnixTime() + kThreeDays), 5);
  EXPECT_EQ(buy(1), until + kThreeDays) << "more days are added to those left";
  EXPECT_EQ(buy(0), 0);
  EXPECT_EQ(money - player.Count(kSilverMoney), 2000 + 2000 + 12000);
  // What she has for ever can't be bought once more, and mode 2 and the paints 99 and 1103 are
  // refused as well. The sum below is still 2000 + 2000 + 12000 = 16000, so refusals cost nothing.
  for (const auto& [paint, mode] :
       {std::pair(kTigerCoat, 0u), std::pair(kForestCoat, 2u), std::pair(99u, 0u), std::pair(1103u, 0u)}) {
    ann.Send(TCM_BUY_PAINTINGS{.id = paint, .mode = mode});
    ann.Await<TSM_ERROR>();
  }
  EXPECT_EQ(money - player.Count(kSilverMoney), 16000);
}

TEST(PaintFeature, AfterAPaintForSomeDaysVehiclesWearTheirOwnAgain) {
  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  const Player player = world.lobby.Online().front();
  world.lobby.Do("a rise", [&] {
    player.SetLevel(4);
    player.Give({2002, 100000});
  });
  // The order matters: the coat for three days must be put on over the one that is hers for ever,
  // so that there is something to return to.
  for (const auto& [paint, mode] : {std::pair(kForestCoat, 0u), {kTigerCoat, 1u}}) {
    ann.Send(TCM_BUY_PAINTINGS{.id = paint, .mode = mode});
    ann.Await<TSM_ADD_PAINTING>();
    ann.Send(Request(kAnnsTank, {paint}));
    ann.Await<TSM_UPDATE_PAINTING>();
  }
  EXPECT_EQ(WornBy(player, kAnnsTank), std::vector{kTigerCoat});
  ann.Leave();
  ann.Settle();
  // Four days are more than the three that were bought, and they pass while she is away. Forget
  // then drops the old messages, so that the lists awaited below are from the new login.
  clock.Advance(4 * 86400);
  ann.Forget();
  ann.Login();
  ann.Enter();
  EXPECT_EQ(WornBy(player, kAnnsTank), std::vector{kForestCoat});
  for (const EPaintStatus status : {EPS_AlreadyHave, EPS_NotHave}) {  // her game tells her by this
    const auto paints = ann.Await<TSM_SEND_PAINTINGS>().paint_list;
    ASSERT_EQ(paints.size(), 1u);
    EXPECT_EQ(paints[0].painting_id, kTigerCoat);
    EXPECT_EQ(paints[0].status, status);
  }
}

}  // namespace
