// The event of a vehicle, whose pack is sold for gold or play money; and rewards in the builds of phone makers.
#include "localserver/activities/Activities.h"
#include "localserver/economy/Charges.h"
#include "localserver/lobby/Builds.h"
#include "protocol/PROTO_ACTIVITY.h"
#include "protocol/PROTO_GM.h"
#include "protocol/PROTO_TASKVEHICLE.h"
#include "rules/activities/PhoneMakers.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"

namespace vehicle_gift_test {

using namespace localserver;
using namespace PROTO_TASKVEHICLE;
using namespace PROTO_ACTIVITY;

// The members are built from top to bottom: the client needs the world, and the player is taken
// from the client, so their order has to stay. GoogleTest makes a new fixture for each test, so no
// purchase or build is carried over.
struct VehicleGift : testing::Test {
  static void SetUpTestSuite() { UseTables(); }
  // Noon in UTC is still Monday at offsets of less than twelve hours. The test of the daily
  // rewards depends on the weekday: day 1 pays there and day 2 doesn't.
  Clock::Stepped clock{1767571200 + 12 * 3600};  // a Monday
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player player = ann.OnServer();

  // Settles after the request, so that a test can compare counts and read the answer on its next
  // line.
  template <class Request> void Ask(Request request) {
    ann.Send(std::move(request));
    ann.Settle();
  }
  // Keeps the newest record of this type. If none has arrived, the result is a default one, so a
  // check of a missing message sees its default values.
  template <class Record> Record Last() {
    Record last;
    for (const MessageObject& message : ann.received)
      if (const auto record = message.Rec<Record>()) last = *record;
    return last;
  }
  void Begin(int vehicle) {
    world.lobby.Do("a week", [&] {
      player.SetLevel(9);
      const std::int64_t now = Clock::UnixTime();
      world.lobby.Part<Activities>().Put(
          "vehicle", {.shown = now, .begin = now, .end = now + 3600, .showEnd = now + 3600, .param = vehicle});
      // Enough for two packs at 1440: after the first one 1560 are left, so the second purchase
      // can't fail for lack of gold.
      player.Give({2001, 3000});
    });
    ann.Settle();
  }
};

TEST_F(VehicleGift, SellsAPackForGoldOnce) {
  Begin(1);
  const auto message = Last<TSM_TASKVEHICLE_ACTIVITY>();
  ASSERT_EQ(message.group_list.size(), 1u);
  EXPECT_EQ(message.group_list[0].vehicle_id, 110050u);
  const std::int64_t gold = player.Count(2001);
  // The pack of another event must cost nothing. The exact difference of 1440 below covers this
  // request as well as the repeated one.
  Ask(TCM_TASKVEHICLE_GIFT_BUY{.gift_id = 2});  // the pack of the next event
  for (int time = 0; time < 2; ++time) Ask(TCM_TASKVEHICLE_GIFT_BUY{.gift_id = 1});
  EXPECT_EQ(player.Count(2001), gold - 1440);
  EXPECT_EQ(player.Count(4050), 1) << "the vehicle";
  EXPECT_EQ(Last<TSM_TASKVEHICLE_ERROR>().error, 1337u);
}

TEST_F(VehicleGift, SellsAPackForPlayMoneyOnce) {
  Begin(3);
  Ask(TCM_TASKVEHICLE_GIFT_BUY{.gift_id = 3});
  EXPECT_EQ(Last<TSM_TASKVEHICLE_ERROR>().error, 1333u) << "not for nothing";
  Charges& charges = world.lobby.Part<Charges>();
  const std::int64_t optics = player.Count(1003);
  // The order is checked and completed in one step of the lobby. Once the pack is delivered, the
  // check itself throws, so a second order is turned down before anything is given.
  EXPECT_TRUE(world.lobby.Do(
      "a payment", [&] { charges.Complete(player, charges.CheckOrder(player, "vehicle3", "5|3"), "order 1"); }));
  EXPECT_EQ(player.Count(1003), optics + 4);
  EXPECT_THROW(charges.CheckOrder(player, "vehicle3", "5|3"), Refused);
  EXPECT_THROW(charges.CheckOrder(player, "gold30", "5|3"), Refused) << "dearer than what was ordered";
}

TEST_F(VehicleGift, MakersOfPhonesRewardTheirOwnCustomers) {
  const std::int64_t silver = player.Count(2002);
  Ask(TCM_ACTIVITY_VIVO_DAY_REWARD{.day = 1});
  EXPECT_EQ(player.Count(2002), silver) << "another build";
  world.lobby.Do("a build",
                 [&] { world.lobby.Part<Builds>().Note(player.role, std::string(PhoneMakers::kVivoBuild)); });
  Ask(TCM_ACTIVITY_VIVO_DAY_REWARD{.day = 2});
  // Three requests, for day 2 and twice for day 1, together bring 1000 silver.
  for (int time = 0; time < 2; ++time) Ask(TCM_ACTIVITY_VIVO_DAY_REWARD{.day = 1});
  EXPECT_EQ(player.Count(2002), silver + 1000) << "Monday's, once";
  EXPECT_EQ(Last<TSM_ACTIVITY_VIVO>().daily_status, PhoneMakers::kTaken);
  world.lobby.Do("another build",
                 [&] { world.lobby.Part<Builds>().Note(player.role, std::string(PhoneMakers::kOppoBuild)); });
  Ask(TCM_ACTIVITY_OPPO_VIP_REWARD{.vip_level = 1});
  EXPECT_EQ(Last<PROTO_ACTIVITY::TSM_ERROR>().error, 1184u) << "customers of one maker only";
}

TEST_F(VehicleGift, APaymentBringsMembersTheirNextTierAtOnce) {
  Charges& charges = world.lobby.Part<Charges>();
  EXPECT_TRUE(world.lobby.Do("a payment", [&] {
    world.lobby.Part<Builds>().Note(player.role, std::string(PhoneMakers::kOppoBuild));
    charges.Complete(player, charges.CheckOrder(player, "gold150", ""), "order 1");
  }));
  ann.Settle();
  const auto packs = Last<TSM_ACTIVITY_OPPO>().vip_info;
  // Stops the test here if there are fewer than two packs, since both are read by index below.
  ASSERT_GT(packs.size(), 1u);
  EXPECT_EQ(packs[0].status, PhoneMakers::kClaimable);
  EXPECT_EQ(packs[1].status, PhoneMakers::kNothing);
}

}  // namespace vehicle_gift_test
