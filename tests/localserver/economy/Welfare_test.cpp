// The monthly membership, gifts of choice, and the game hall's membership.
#include "localserver/activities/Activities.h"
#include "localserver/economy/Charges.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_SELECT_PACKET.h"
#include "protocol/PROTO_SUBSCRIBE.h"
#include "protocol/PROTO_TENCENTBLUEVIP.h"
#include "rules/lobby/Errors.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Purchase.h"
#include "tests/rig/Tables.h"

namespace welfare_test {

using namespace localserver;
using namespace PROTO_CHARGE;
using namespace PROTO_CMD_TYPE;

// Has one player with two kinds of money: gold, which is an item, and the balance that Charges
// keeps, from which Buy pays. Tests compare item counts around an action and move the stepped
// clock to reach later days.
struct WelfareServer : testing::Test {
  static void SetUpTestSuite() { UseTables(); }
  WelfareServer() {
    Do([&] {
      player.SetLevel(12);
      player.Give({kGold, 1000});
      world.lobby.Part<Charges>().AddMoney(player, 100'000);
    });
  }
  void Do(const std::function<void()>& work) {
    world.lobby.Do("a test", work);
    ann.Settle();
    ann.Forget();
  }
  // Returns 0 if the purchase succeeds and otherwise the error's number.
  std::int64_t Buy(const std::string& item, const std::string& activity = {}) { return BuyAs(ann, item, activity); }
  // Settles before counting again, so the work may just send its requests. The result is negative
  // if the work costs some of the item.
  std::int64_t Gains(std::uint32_t item, const std::function<void()>& work) {
    const std::int64_t before = player.Count(item);
    work();
    ann.Settle();
    return player.Count(item) - before;
  }

  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player player = world.lobby.Online().front();
};

TEST_F(WelfareServer, AMembershipLastsThirtyDays) {
  using namespace PROTO_SUBSCRIBE;
  const auto take = [&] { ann.Send(TCM_SUBSCRIBE_GETREWARD{.subuscribeId = 1}); };
  EXPECT_EQ(Gains(kSteel, take), 0);
  // The purchase itself brings 20 steel at once, and the daily piece has to be fetched separately.
  EXPECT_EQ(Gains(kSteel, [&] { EXPECT_EQ(Buy("subscription"), 0); }), 20);
  EXPECT_EQ(ann.Await<TSM_SUBSCRIBE_LIST>().list.at(0).subuscribeCount, 1u);
  EXPECT_EQ(Buy("subscription"), eCharge_HasIt);
  int days = 0;
  // Each day the reward is asked for twice and must come once. The loop ends on the first day
  // without exactly one piece, and the limit of 100 stops it if the membership never ran out. The
  // day of purchase counts, so days 0 to 29 make thirty.
  while (Gains(kSteel,
               [&] {
                 take();
                 take();
               }) == 1 &&
         days < 100) {
    ++days;
    clock.Advance(86400);
    ann.Settle();
  }
  EXPECT_EQ(days, 30);
  EXPECT_EQ(Gains(kSteel, [&] { EXPECT_EQ(Buy("subscription"), 0); }), 0) << "only the first month has presents";
}

TEST_F(WelfareServer, AGiftOfChoiceHasOneThingOfEachGroup) {
  using namespace PROTO_SELECT_PACKET;
  // Tells whether the gift was granted, judging by the update that follows. Older messages are
  // dropped first, or an earlier success would count for this try.
  const auto buy = [&](std::uint32_t gift, std::vector<std::uint32_t> things) {
    ann.Forget();
    ann.Send(TCM_PACKET_BUY{.packet_id = gift, .item_idx = std::move(things)});
    ann.Settle();
    return ann.Received(CMD_TYPE_SELECT_PACKET, SM_PACKET_UPDATE);
  };
  EXPECT_FALSE(buy(1, {111, 121, 131})) << "the event isn't held";
  Do([&] { world.lobby.Part<Activities>().Start("choice", 3600); });
  ann.Settle();
  // In turn: nothing, a group left out, two of one group with another left out, one too many, the
  // things of another gift, the same thing twice, and an unknown one.
  for (const auto& wrong : {std::vector<std::uint32_t>{},
                            {111, 121},
                            {111, 112, 121},
                            {111, 121, 131, 132},
                            {211, 221, 231},
                            {111, 121, 131, 131},
                            {111, 121, 999}})
    EXPECT_FALSE(buy(1, wrong));
  EXPECT_FALSE(buy(2, {211, 221, 231})) << "it costs play money";
  EXPECT_EQ(Gains(kGold, [&] { EXPECT_TRUE(buy(1, {111, 121, 131})); }), -150);
  // The second number names the gift and the things follow it. This try names gift 1 under the
  // item for gift 2, and the next one leaves out a group.
  EXPECT_EQ(Buy("choice2", "1|1|111|121|131"), eRoom_NotForSale);
  EXPECT_EQ(Buy("choice2", "1|2|211|221"), eRoom_NotForSale);
  EXPECT_EQ(Gains(kSteel, [&] { EXPECT_EQ(Buy("choice2", "1|2|211|221|231"), 0); }), 35);
  EXPECT_EQ(Buy("choice2", "1|2|211|221|231"), eRoom_TooMuch);
}

TEST_F(WelfareServer, MembersOfTheHallTakeEachPackageOnce) {
  using namespace PROTO_TENCENTBLUEVIP;
  // A list is granted or refused as a whole, and a grant shows in the refreshed information.
  const auto take = [&](std::vector<std::uint32_t> ids) {
    ann.Forget();
    ann.Send(TCM_TENCENTBLUEVIP_GETAWARD{.id = std::move(ids)});
    ann.Settle();
    return ann.Received(CMD_TYPE_TENCENTBLUEVIP, SM_TENCENTBLUEVIP_REFRESHINFO);
  };
  EXPECT_FALSE(take({1}));
  EXPECT_EQ(Buy("bluevip_month"), 0);
  EXPECT_EQ(ann.Await<TSM_TENCENTBLUEVIP_REFRESHINFO>().blue_vip_level, 1u);
  EXPECT_FALSE(take({2})) << "another level's";
  EXPECT_FALSE(take({11})) << "for members of a year";
  EXPECT_FALSE(take({33})) << "a higher rank's";
  EXPECT_FALSE(take({1, 1}));
  // Package 1 can still be had here, so the refused list that named it twice hasn't granted it
  // even once.
  EXPECT_TRUE(take({1, 21, 31, 32}));
  EXPECT_FALSE(take({1}));
  // A day later the daily package is open again, while the one that is given once stays closed.
  clock.Advance(86400);
  ann.Settle();
  EXPECT_TRUE(take({1})) << "each day";
  EXPECT_FALSE(take({21})) << "once";
}

}  // namespace welfare_test
