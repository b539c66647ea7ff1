// Battles end when the server does. Their players get back what they cost, and return to the hall.
#include "localserver/battle/Fights.h"

#include "localserver/battle/VehicleOf.h"
#include "localserver/economy/Fuel.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_MATCH.h"
#include "protocol/PROTO_TEAM.h"
#include "tests/rig/Items.h"
#include "tests/rig/KeptWorld.h"

namespace {

using namespace localserver;

// A base of its own, named before KeptWorld, so that the stepped clock is there before the world
// is built and goes after it.
struct Time {
  Clock::Stepped clock;
};
struct EndedFights : Time, KeptWorld {
  // Looked up at each call instead of being kept, because the battles end with the server that
  // Restart replaces.
  Battles& TheBattles() { return world->lobby.Part<Fights>().battles; }
  bool SentHome() {
    // Lets messages under way arrive before it looks for the one that ends the fight.
    ann->Settle();
    return ann->Received(PROTO_CMD_TYPE::CMD_TYPE_MATCH, PROTO_MATCH::SM_ROOM_FIGHT_END);
  }
};

const std::uint32_t kMerit = MoneyItem(PROTO_ITEMPACK::CurrencyType_Exploit);

TEST_F(EndedFights, GiveFuelBackUnlessTheMissionWasOver) {
  clock.SetUnixTime(1700042400);  // a Wednesday
  world->lobby.Do("a rank for missions", [&] { Her().SetLevel(7); });
  for (const bool over : {false, true}) {
    SCOPED_TRACE(over);
    const std::int64_t before = Her().Count(Fuel::Item());
    const std::int64_t merit = Her().Count(kMerit);
    ann->Send(PROTO_TEAM::TCM_TEAM_CREATE_ALONE{.StdModeID = 402, .VehicleID = 110024});
    // Five seconds in steps of 0.25 s, with a turn of the client in each, so that the battle can
    // begin.
    for (int i = 0; i < 20; ++i) {
      clock.Advance(0.25);
      ann->Turn();
    }
    ann->Settle();
    Battle* battle = TheBattles().Of(Her().Uid());
    ASSERT_TRUE(battle);
    const std::int64_t paid = before - Her().Count(Fuel::Item());
    EXPECT_EQ(paid, 10);
    if (over) battle->End(0, BATTLEPROP::EBattleWinReasonDefaultAtkOut);
    // The second restart must not pay again. Whoever had 100 fuel and paid 10 has 100 after both
    // restarts, or 90 and 10 more merit if the mission was over.
    for (int again = 0; again < 2; ++again) {
      Restart();
      EXPECT_TRUE(SentHome());
      EXPECT_EQ(Her().Count(Fuel::Item()), over ? before - paid : before);
      EXPECT_EQ(Her().Count(kMerit), over ? merit + paid : merit) << "only for fuel that stays spent";
      EXPECT_EQ(ann->Received(PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::SM_ERROR), !over && !again)
          << "they are told once why there is no result";
    }
  }
}

TEST_F(EndedFights, GiveBackTheGoldForAReturnInTheTower) {
  world->lobby.Do("a climber", [&] {
    Her().SetLevel(12);
    Her().Give({kGold, 1000});
  });
  PROTO_TEAM::TCM_TEAM_CREATE_PVE_ALONE floor{.StdModeID = 701, .LevelId = 1};
  floor.SelectedVehicle.Make().VehicleID = kKestrel;
  for (const bool over : {false, true}) {
    SCOPED_TRACE(over);
    const std::int64_t before = Her().Count(kGold);
    ann->Send(floor);
    ann->Settle();
    Battle* battle = TheBattles().Of(Her().Uid());
    ASSERT_TRUE(battle);
    EXPECT_TRUE(battle->plan.buyReturn(Her().Uid()));
    EXPECT_LT(Her().Count(kGold), before);
    if (over) battle->End(BattleResult::kNobody, BATTLEPROP::EBattleWinReasonDefaultAtkOut);
    // Read after the end of the battle, so that gold from the result itself isn't taken for a
    // refund.
    const std::int64_t left = Her().Count(kGold);
    Restart();
    EXPECT_TRUE(SentHome());
    EXPECT_EQ(Her().Count(kGold), over ? left : before);
  }
}

TEST_F(EndedFights, ReleaseTheirPlayersAsSoonAsTheDiskHasSpace) {
  BattlePlan plan;
  plan.seats.push_back({.role = Her().Uid(), .vehicle = VehicleOf(kKestrel)});
  world->lobby.Part<Fights>().Start(std::move(plan));
  // Makes each update of this table fail, so the server can't record that she has left and must
  // not release her yet.
  world->db.Execute(
      "CREATE TRIGGER full_disk BEFORE UPDATE ON fighting BEGIN SELECT RAISE(ABORT, 'the disk is full'); END");
  TheBattles().Leave(Her().Uid());
  EXPECT_FALSE(SentHome());
  world->db.Execute("DROP TRIGGER full_disk");
  // Nothing asks again for her release: the server has to try by itself within this minute.
  clock.Advance(60);
  EXPECT_TRUE(SentHome());
}

TEST_F(EndedFights, SendSpectatorsHomeToo) {
  EXPECT_FALSE(SentHome());
  // She has no seat in a battle here. The server only hears that she watches one, and must still
  // remember it after the restart.
  TheBattles().watched(Her().Uid());
  Restart();
  EXPECT_TRUE(SentHome());
}

}  // namespace
