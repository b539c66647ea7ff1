/*
 * Lets two players buy and open boxes from pools that they share, and checks what each of them is
 * told. The number of opened boxes and the round belong to the pool, while unopened boxes and the
 * luck that buying brings belong to a player. Boxes can be had only while the "boxes" event runs,
 * so the fixture starts it for an hour, and a stepped clock ends it. Requests go through the
 * clients, and counts, mails and tallies are read from the server directly.
 */
#include "localserver/activities/Activities.h"
#include "localserver/economy/Draws.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_LOTTERY.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"

#include <map>

namespace supply_box_feature_test {

using namespace localserver;
using namespace PROTO_LOTTERY;
using PROTO_CMD_TYPE::CMD_TYPE_LOTTERY;

constexpr std::uint32_t kTank = 1, kOriole = 4050;

struct SupplyBoxes : testing::Test {
  static void SetUpTestSuite() { UseTables(); }
  // Both players get the same level and gold, so their mailboxes and purchases can be compared
  // with each other. The members below are already built when this body runs.
  SupplyBoxes() {
    Do([&] {
      for (const Player& player : {ann, bob}) {
        player.SetLevel(20);
        player.Give({kGold, 900'000});
      }
      world.lobby.Part<Activities>().Start("boxes", 3600);
    });
  }
  void Do(const std::function<void()>& work) {
    world.lobby.Do("a test", work);
    // Both clients are emptied, because what one player does is also reported to the other.
    for (LobbyClient* client : {&annsGame, &bobsGame}) {
      client->Settle();
      client->Forget();
    }
  }
  // Waits for the update that a successful purchase brings. A purchase that should be refused has
  // to be sent by hand, since it is answered with an error instead.
  TLotteryItem Buy(LobbyClient& client, std::uint32_t mode) {
    client.Send(TCM_BUY_REQUEST{.lottery_id = kTank, .lottery_mode = mode});
    return *client.Await<TSM_LOTTERY_ITEM_UPDATE>().item;
  }
  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient annsGame{world, "Ann"}, bobsGame{world, "Bob"};
  // This relies on Online() listing the players in the order in which they connected.
  Player ann = world.lobby.Online().front(), bob = world.lobby.Online().back();
};

TEST_F(SupplyBoxes, TwoPlayersShareOnePoolWithOneGreatPrizeAndThenAFullOneFollows) {
  for (LobbyClient* client : {&annsGame, &bobsGame}) {
    client->Send(CMD_TYPE_LOTTERY, CM_LOTTERY_REQUEST);
    const auto all = client->Await<TSM_LOTTERY_RESULT>();
    EXPECT_EQ(all.item_list.size(), 3u);
    EXPECT_EQ(all.item_list.front().max_count, 200u);
    EXPECT_EQ(all.progress_list.size(), 15u);
  }
  int opened = 0;
  std::uint32_t last = 0;
  std::map<const LobbyClient*, std::uint32_t> boxes;
  for (bool found = false; !found;) {
    // The pool holds 200 boxes and one of them has the great prize, so it must turn up within 200
    // openings.
    ASSERT_LT(opened, 200);
    LobbyClient& who = opened % 2 ? bobsGame : annsGame;
    LobbyClient& other = opened % 2 ? annsGame : bobsGame;
    // The players take turns, so ten boxes each last for twenty openings. Both buy again at 0 and
    // 1, at 20 and 21 and so on, and a count of exactly 10 shows that the former ones were used
    // up.
    if (opened % 20 < 2) {
      EXPECT_EQ(Buy(who, 3).box_count, std::vector<std::uint32_t>{10});
    }
    who.Send(TCM_OPEN_REQUEST{.lottery_id = kTank});
    const auto own = who.Await<TSM_LOTTERY_ITEM_UPDATE>();
    const auto seen = other.Await<TSM_LOTTERY_ITEM_UPDATE>();
    other.Await<TSM_LOTTERY_LOG_ADD>();
    EXPECT_EQ(seen.item->count, own.item->count);
    // The other player's update has the pool's new count but that player's own number of boxes,
    // which is the one remembered from their last turn, or 0 before the first.
    EXPECT_EQ(seen.item->box_count, std::vector{boxes[&other]}) << "their own";
    boxes[&who] = own.item->box_count.front();
    found = own.vehicle_id == kOriole;
    EXPECT_EQ(seen.vehicle_id, own.vehicle_id);
    if (!found) {
      EXPECT_EQ(own.item->count, ++last);
    }
    // The great prize ends the round even if boxes are left: the count starts at 0 again and the
    // round goes up by one.
    if (found) {
      EXPECT_EQ(own.item->count, 0u);
      EXPECT_EQ(own.item->round, 1u);
    }
    ++opened;
  }
  EXPECT_EQ(ann.Count(kOriole) + bob.Count(kOriole), 1);
}

TEST_F(SupplyBoxes, PlayersCantOpenOrClaimWhatTheyDontHave) {
  const std::int64_t gold = ann.Count(kGold);
  annsGame.Send(TCM_OPEN_REQUEST{.lottery_id = kTank});
  annsGame.Await<TSM_ERROR>();
  // Two modes that don't exist for this pool, then two other pools with a mode that works here.
  // None of them may take gold.
  for (const auto& [pool, mode] : {std::pair(kTank, 4u), {kTank, 0u}, {2u, 1u}, {99u, 1u}}) {
    annsGame.Send(TCM_BUY_REQUEST{.lottery_id = pool, .lottery_mode = mode});
    annsGame.Await<TSM_ERROR>();
  }
  EXPECT_EQ(ann.Count(kGold), gold);
  // Each purchase of ten boxes also brings ten luck, so five of them reach 50, which is the limit
  // for unopened boxes as well.
  for (int i = 1; i <= 5; ++i) EXPECT_EQ(Buy(annsGame, 3).progress.front(), std::uint32_t(10 * i));
  annsGame.Send(TCM_BUY_REQUEST{.lottery_id = kTank, .lottery_mode = 1});
  annsGame.Await<TSM_ERROR>();  // a player can keep 50 boxes at most
  annsGame.Send(TCM_PROGRESS_REWARD{.lottery_id = kTank, .activie = 50});
  EXPECT_EQ(annsGame.Await<TSM_LOTTERY_ITEM_UPDATE>().item->reward_list, std::vector<std::uint32_t>{50});
  // The reward for 50 has just been claimed, 75 is more than the luck she has, and 26 is within
  // reach but has no reward.
  for (const std::uint32_t luck : {50u, 75u, 26u}) {
    annsGame.Send(TCM_PROGRESS_REWARD{.lottery_id = kTank, .activie = luck});
    annsGame.Await<TSM_ERROR>();
  }
}

TEST_F(SupplyBoxes, NoBoxesAreSoldAfterTheLastMainPrizeButTheOthersCanBeOpened) {
  const TLotteryItem pool = Buy(annsGame, 1);
  EXPECT_EQ(pool.max_round, 5u);
  // Sets the tally of finished rounds to its maximum, as if the last main prize had been drawn.
  // Its key contains the time at which the event began, so another event would count from the
  // start.
  Do([&] { world.lobby.Tally(Format("boxes.round.{0}", kTank), std::int64_t(pool.begin_time)) = pool.max_round; });
  annsGame.Send(TCM_BUY_REQUEST{.lottery_id = kTank, .lottery_mode = 1});
  annsGame.Await<TSM_ERROR>();
  annsGame.Send(TCM_OPEN_REQUEST{.lottery_id = kTank});
  EXPECT_EQ(annsGame.Await<TSM_LOTTERY_ITEM_UPDATE>().item->box_count, std::vector<std::uint32_t>{0});
}

TEST_F(SupplyBoxes, ARedDotShowsThatARewardForLuckCanBeClaimed) {
  const auto waits = [&] { return annsGame.Await<TSM_LOTTERY_STATUS>().status; };
  // Thirty boxes bring 30 luck, enough for the reward at 25. The dot thus has two reasons to show:
  // first the unopened boxes, then the reward.
  for (int i = 0; i < 3; ++i) Buy(annsGame, 3);
  for (int i = 0; i < 30; ++i) {
    EXPECT_EQ(waits(), 1u);
    // Forgetting comes before the opening, so the next status is the one that this opening causes.
    annsGame.Forget();
    annsGame.Send(TCM_OPEN_REQUEST{.lottery_id = kTank});
  }
  EXPECT_EQ(waits(), 1u) << "all boxes are open, and 25 luck brings a reward";
  annsGame.Send(TCM_PROGRESS_REWARD{.lottery_id = kTank, .activie = 25});
  EXPECT_EQ(waits(), 0u);
}

TEST_F(SupplyBoxes, UnopenedBoxesComeByMailWhenTheEventEnds) {
  Buy(annsGame, 2);
  const std::size_t mails = world.lobby.Part<Mails>().Of(ann.role).size();
  // The event lasts 3600 seconds, so this is past its end.
  clock.Advance(3700);
  ASSERT_TRUE(annsGame.Until([&] { return world.lobby.Part<Mails>().Of(ann.role).size() > mails; }));
  // Bob began with as many mails as Ann and bought nothing, so his number is still the one she had
  // before.
  EXPECT_EQ(world.lobby.Part<Mails>().Of(bob.role).size(), mails);
  annsGame.Send(TCM_OPEN_REQUEST{.lottery_id = kTank});
  annsGame.Await<TSM_ERROR>();
}

// The screen's preview shows exactly the pool's items.
TEST_F(SupplyBoxes, ThePreviewShowsWhatThePoolContains) {
  for (const StdGlobalShop& row : GetMetaDataMap<StdGlobalShop>()) {
    const auto odds = world.lobby.Part<Draws>().OddsOf(ann, Format("boxes{0}", row.GetProtoID()));
    // The main prize comes first in the odds and is compared with the row's vehicle. The sets take
    // the rest, from index 1, so neither order nor repetition matters.
    EXPECT_EQ(odds.front().item.id, row.vehicle_id);
    std::set<std::int64_t> shown, drawn;
    for (const StdPreviewItem& item : GetMetaDataMap<StdPreviewItem>())
      if (item.previewID == row.GroupId) shown.insert(item.itemID);
    for (std::size_t i = 1; i < odds.size(); ++i) drawn.insert(odds[i].item.id);
    EXPECT_EQ(shown, drawn) << row.GetProtoID();
  }
}

}  // namespace supply_box_feature_test
