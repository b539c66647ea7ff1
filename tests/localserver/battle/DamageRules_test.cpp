/*
 * Checks who loses hit points when a client reports a ram or a fall. The tests place the vehicles,
 * let the server see them there for a while, send the report, and compare the hit points with
 * their maximum after some more time.
 */
#include "rules/battle/BattleProps.h"
#include "tests/localserver/battle/TestBattle.h"

using namespace PROTO_ARENA_LOGIC;
using localserver::Seat;

TEST(DamageRules, WrecksRamNobody) {
  // With 0 nobody is a wreck and both must be hurt, which shows that the ram counts at all. With 1
  // or 2 that seat is killed first, and the other must stay whole.
  for (const int wreck : {0, 1, 2}) {
    TestBattle test;
    for (Seat& seat : test.battle->Seats())
      seat.vehicle.props = {{.prop_id = VehicleProp::Speed, .prop_value = 15'000},
                            {.prop_id = VehicleProp::Mass, .prop_value = 50}};
    test.Begin();
    test.Seat(1).place = {.x = 15, .heading = 270};
    test.Seat(2).place = {.heading = 90};
    test.Live(3);
    test.Seat(1).place.x = 5;
    if (wreck) test.battle->Kill(test.Seat(wreck), test.Seat(wreck));
    test.Say(1, TSM_CRASH_DMG{.power = 1000, .selfID = 1, .otherID = 2});
    test.Run(0.6);
    for (const int id : {1, 2})
      if (id != wreck) EXPECT_EQ(test.Seat(id).hp == test.Seat(id).maxHp, wreck > 0) << id << " " << wreck;
  }
}

// A game that computes enemies could drive them off a cliff.
TEST(DamageRules, OnlyTheOwnSideFalls) {
  TestBattle test(1, 2);
  test.Begin();
  const auto fall = [&test](float height) {
    for (const int id : {2, 3}) test.Seat(id).place.y = height;
    test.Live(1);
    for (const int id : {2, 3}) test.Seat(id).place.y = 0;
    for (const int id : {2, 3}) test.Say(1, TCM_FALL{.remoteID = std::uint32_t(id), .height_difference = height});
    test.Live(1);
  };
  fall(4);  // does no harm, and doesn't protect from the next one
  fall(10);
  EXPECT_EQ(test.Seat(2).hp, test.Seat(2).maxHp);
  EXPECT_LT(test.Seat(3).hp, test.Seat(3).maxHp);
}
