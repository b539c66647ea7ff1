/*
 * Tests gift bags that are offered for a limited time: those of a weekly event, and those that a
 * new rank brings. The helpers start the event, move the clock from week to week until a wanted
 * bag is on offer, and read the offers from the messages the client has received. Bags for gold
 * are bought by a direct request, those for money by an order, and some vehicles can be tried once
 * before. Expiry is tested by advancing the clock past the end and settling.
 */
#include "localserver/activities/Activities.h"
#include "localserver/economy/Charges.h"
#include "localserver/garage/Garage.h"
#include "protocol/PROTO_FLASHSALEGIFT.h"
#include "rules/economy/Cards.h"
#include "rules/lobby/Errors.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Purchase.h"
#include "tests/rig/Tables.h"

namespace gift_bags_test {

using namespace localserver;
using namespace PROTO_FLASHSALEGIFT;

struct GiftBags : testing::Test {
  // Runs once before the first test, and so before any fixture builds its world.
  static void SetUpTestSuite() { UseTables(); }
  void Do(const std::function<void()>& work) {
    world.lobby.Do("a test", work);
    ann.Settle();
  }
  void Begin(const char* event) {
    // The event lasts an hour, which is why the tests advance two hours to be sure that it is
    // over.
    Do([&] { world.lobby.Part<Activities>().Start(event, 3600); });
    ann.Settle();
  }
  std::vector<TGiftInfo> Offered() {  // in the last list
    std::vector<TGiftInfo> bags;
    // A later list replaces an earlier one, so bags that have gone since don't linger in the
    // result.
    for (const MessageObject& message : ann.received)
      if (const auto list = message.Rec<TSM_GIFT_LIST>()) bags = list->list;
    return bags;
  }
  // Advances the clock to the week in which this bag is on sale.
  void Until(std::uint32_t bag) {
    // Each round starts the event and looks at its list. If the bag is missing, the event runs out
    // before the clock moves on a week, so that the next start is a new one. On success the event
    // is still running and its list is still among the received messages.
    for (int week = 0; week < 4; ++week, clock.Advance(7 * 86400)) {
      ann.Settle();
      ann.Forget();
      Begin("weekendbag");
      for (const TGiftInfo& one : Offered())
        if (one.ID == bag) return;
      clock.Advance(7200);
      ann.Settle();
    }
    FAIL() << "it never comes";
  }
  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  // Must stay below the client: the lobby has no player online until she has been created.
  Player player = world.lobby.Online().front();
};

TEST_F(GiftBags, ABagForGoldIsSoldOnceAtTheServersPrice) {
  Do([&] {
    player.SetLevel(8);
    player.Give({kGold, 1000});
  });
  ann.Send(TCM_GET{.ID = 2});
  EXPECT_EQ(ann.Await<TSM_ERROR>().error, eRoom_NotForSale) << "there is none";
  Until(2);
  const std::int64_t gold = player.Count(kGold), optics = player.Count(1003);
  ann.Forget();
  // Sent back to back, so the second request arrives when the bag is already sold. One deletion
  // and one error must come, and the price of 192 gold must be taken once.
  for (int i = 0; i < 2; ++i) ann.Send(TCM_GET{.ID = 2});
  EXPECT_EQ(ann.Await<TSM_GIFT_DEL>().ID, 2u);
  EXPECT_EQ(ann.Await<TSM_ERROR>().error, eRoom_NotForSale);
  EXPECT_EQ(player.Count(kGold), gold - 192);
  EXPECT_EQ(player.Count(1003), optics + 2);
  clock.Advance(7200);
  ann.Settle();
  EXPECT_TRUE(Offered().empty()) << "it is over";

  Until(1);
  std::set<std::uint32_t> kept, gone;
  // Collects the bags on offer before the messages are forgotten; when the event ends, exactly
  // these must be named as deleted.
  for (const TGiftInfo& one : Offered()) kept.insert(one.ID);
  ann.Forget();
  clock.Advance(7200);
  ann.Settle();
  for (const MessageObject& message : ann.received)
    if (const auto one = message.Rec<TSM_GIFT_DEL>()) gone.insert(one->ID);
  EXPECT_EQ(gone, kept) << "other games keep them otherwise, and can't buy any other that is named here";
}

TEST_F(GiftBags, OneForMoneyNeedsAnOrderAndItsVehicleIsTriedOnce) {
  Do([&] { player.SetLevel(8); });
  Until(3);
  // A bag for money can't be had by the request that buys bags for gold.
  ann.Send(TCM_GET{.ID = 3});
  EXPECT_EQ(ann.Await<TSM_ERROR>().error, eRoom_NotForSale);
  const TCM_TASK_REWARD request{.ID = "3", .reward_type = emTaskRewardType_Gift1};
  ann.Send(request);
  EXPECT_EQ(ann.Await<TSM_TASK_REWARD>().reward_list.size(), 1u);
  const auto lent = Garage::Find(player, 110071);
  ASSERT_TRUE(lent);
  EXPECT_EQ(lent->due, Clock::UnixTime() + 3 * 86400);
  // Both texts mean bag 3. If trials were remembered by the text instead of the number, "03" would
  // lend the vehicle a second time.
  for (const std::string again : {"3", "03"}) {
    ann.Send(TCM_TASK_REWARD{.ID = again, .reward_type = emTaskRewardType_Gift1});
    EXPECT_EQ(ann.Await<TSM_ERROR>().error, eSign_NotNow) << again;
  }
  EXPECT_EQ(BuyAs(ann, "bag_siskin"), 0);
  EXPECT_EQ(ann.Await<TSM_GIFT_DEL>().ID, 3u);
  EXPECT_TRUE(Garage::Find(player, 110051));
  ann.Send(PROTO_CHARGE::TCM_CREATE_ORDER{.ItemID = "bag_siskin"});
  EXPECT_EQ(ann.Await<PROTO_CHARGE::TSM_CHARGE_ERROR>().error, eRoom_NotForSale);
}

TEST_F(GiftBags, ANewRankBringsOneThatOpensItsScreen) {
  ann.Forget();
  Do([&] { player.SetLevel(7); });
  clock.Advance(60);
  const auto added = ann.Await<TSM_GIFT_ADD>().list;
  ASSERT_EQ(added.size(), 1u);
  EXPECT_EQ(added[0].ID, 31u);
  EXPECT_GE(added[0].OpenGiftType, 5u);
  // The tolerance of 120 seconds covers the minute by which the clock was advanced above.
  EXPECT_NEAR(added[0].SurplusTime, 3 * 86400, 120);

  // A bag that expires while the player is disconnected is gone after the next login.
  ann.Leave();
  ann.Settle();
  // The full three days pass offline, on top of the minute before, so the bag runs out without the
  // client being there to hear of it.
  clock.Advance(3 * 86400);
  ann.Settle();
  ann.Login();
  ann.Enter();
  for (const TGiftInfo& bag : Offered()) EXPECT_NE(bag.ID, 31u);
}

TEST_F(GiftBags, EachRankBringsItsOwn) {
  std::vector<std::uint32_t> ids;
  for (const std::uint32_t rank : {7u, 9u, 12u}) {
    ann.Forget();
    Do([&] { player.SetLevel(rank); });
    // Half a day after each rank makes 36 hours in total, so the first bag, which lasts three
    // days, is still there at the end. The list has the newest first.
    clock.Advance(86400 / 2);
    ann.Settle();
  }
  ann.Login();
  ann.Enter();
  // Leaves out bags that don't open a screen of their own, so that other offers can't disturb the
  // comparison.
  for (const TGiftInfo& bag : Offered())
    if (bag.OpenGiftType >= 5) ids.push_back(bag.ID);
  EXPECT_EQ(ids, (std::vector<std::uint32_t>{33, 32, 31}));
}

TEST_F(GiftBags, TheVehicleOfACardIsTriedOnceToo) {
  const TCM_TASK_REWARD request{.ID = Cards::kVehicle, .reward_type = emTaskRewardType_Gift2};
  ann.Send(request);
  ann.Await<TSM_ERROR>();  // a higher rank unlocks it
  Do([&] { player.SetLevel(12); });
  ann.Forget();
  ann.Send(request);
  EXPECT_EQ(ann.Await<TSM_TASK_REWARD>().reward_list.at(0).ID, Cards::kVehicle);
  EXPECT_TRUE(Garage::Find(player, 110069));
  ann.Send(request);
  EXPECT_EQ(ann.Await<TSM_ERROR>().error, eSign_NotNow);
}

}  // namespace gift_bags_test
