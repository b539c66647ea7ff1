// The medal board, the lucky draw and the treasure hunt.
#include "localserver/activities/Activities.h"
#include "localserver/economy/Charges.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_ACTIVITY.h"
#include "protocol/PROTO_EMAIL.h"
#include "protocol/PROTO_SHOP.h"
#include "protocol/PROTO_SNATCH_TREASURE.h"
#include "tables/rows_lottery.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Purchase.h"
#include "tests/rig/TestTables.h"

#include <set>

namespace event_draws_test {

using namespace localserver;
using namespace PROTO_ACTIVITY;

constexpr double kWeek = 7 * 86400;

// Gives each test one player with silver to spend. The members are built in the order they are
// declared: the clock before the world that runs by it, and Ann before player, because front()
// needs somebody online.
struct EventDraws : testing::Test {
  Clock::Stepped clock;  // begins in the week of the medal board that costs play money
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player player = world.lobby.Online().front();
  EventDraws() {
    Do([&] {
      player.SetLevel(20);
      player.Give({kSilver, 1'000'000}, {.show = PROTO_ITEMPACK::emItemShowType_None});
    });
  }
  // Forgets what the work has sent, so a message that a test wants to read has to be caused
  // outside of it, as Again does.
  void Do(const std::function<void()>& work) {
    ASSERT_TRUE(world.lobby.Do("a test", work));
    ann.Settle();
    ann.Forget();
  }
  void Again() {  // sends the messages for entering the lobby again
    // Old messages go first and the new ones are left in place, so the next Await reads the state
    // as it is now.
    ann.Forget();
    Player entering = player;
    world.lobby.Do("entering", [&] { world.lobby.Enter(entering); });
  }
};

TEST_F(EventDraws, EachBoxOfTheMedalBoardCostsMoreAndNoPrizeComesTwice) {
  // One week on, the board costs silver, which this test can count, instead of play money.
  clock.Advance(kWeek);
  Again();
  const auto message = ann.Await<TSM_ACTIVITY_MEDAL>();
  ASSERT_EQ(message.medal_list.size(), 1u);
  ASSERT_EQ(message.log_list.size(), 1u);
  const TMEDALDATA board = message.medal_list.front();
  ASSERT_EQ(board.item_list.size(), 8u);
  EXPECT_EQ(std::ranges::count(board.item_list, 2u, &TMEDALITEM::identify), 1);
  ASSERT_EQ(board.expend_type, 1u) << "this board costs silver";
  std::set<std::uint32_t> prizes;
  std::uint32_t price = board.price;
  for (std::uint32_t place = 1; place <= 8; ++place) {
    const auto silver = player.Count(kSilver);
    ann.Send(TCM_ACTIVITY_MEDAL{.medal_id = board.medal_id, .client_pos = place});
    const auto now = ann.Await<TSM_ACTIVITY_MEDAL_UPDATE>();
    EXPECT_EQ(ann.Await<TSM_ACTIVITY_MEDAL_LOG>().medal_log->log_list.size(), 1u);
    ASSERT_EQ(now.box.size(), place);
    // The newest of the open boxes is the last one in the list; eight different ids at the end
    // mean that no prize came twice.
    prizes.insert(now.box.back().id);
    // A prize in silver would hide the price in the difference, so that box is left out.
    if (now.box.back().item_id != kSilver) {
      EXPECT_EQ(silver - player.Count(kSilver), price);
    }
    // The message tells the price of the next box, and after the eighth there is none.
    EXPECT_TRUE(place == 8 || now.price > price);
    price = now.price;
    ann.Send(TCM_ACTIVITY_MEDAL{.medal_id = board.medal_id, .client_pos = place});
    EXPECT_GT(ann.Await<PROTO_ACTIVITY::TSM_ERROR>().error, 0u) << "it is open";
  }
  EXPECT_EQ(prizes.size(), 8u);
}

// On Monday another board replaces the old one, also when the computer has slept over it.
TEST_F(EventDraws, ABoxThatWasPaidForOpensOnAnyLaterBoard) {
  Again();
  const TMEDALDATA old = ann.Await<TSM_ACTIVITY_MEDAL>().medal_list.at(0);
  ASSERT_EQ(BuyAs(ann, "medalbox", Format("3|{0}", old.medal_id)), 0);
  // Eight days lead into the next week whatever day the test began on. No request follows: the new
  // board and the notice about the old one come by themselves.
  clock.Advance(kWeek + 86400);
  const TMEDALDATA board = ann.Await<TSM_ACTIVITY_MEDAL>().medal_list.at(0);
  EXPECT_EQ(ann.Await<TSM_ACTIVITY_MEDAL_EXPIRED>().medal_id, std::vector{old.medal_id});
  EXPECT_NE(board.medal_id, old.medal_id);
  // The paid box has moved to the new board, where it opens for a price of 0 and is used up:
  // lottery_count goes from 1 to 0.
  EXPECT_EQ(board.lottery_count, 1u);
  EXPECT_EQ(board.price, 0u);
  const auto silver = player.Count(kSilver);
  ann.Send(TCM_ACTIVITY_MEDAL{.medal_id = board.medal_id, .client_pos = 3});
  const auto now = ann.Await<TSM_ACTIVITY_MEDAL_UPDATE>();
  EXPECT_EQ(now.box.size(), 1u);
  EXPECT_EQ(now.lottery_count, 0u);
  // The prize may itself be silver, so the amount can grow but must not shrink.
  EXPECT_GE(player.Count(kSilver), silver);
}

TEST_F(EventDraws, PacksFillTheLuckyDrawAndWhatWasNotDrawnComesByMail) {
  Do([&] { ASSERT_TRUE(world.lobby.Part<Activities>().Start("lucky", 600)); });
  Again();
  EXPECT_EQ(ann.Await<TSM_ACTIVITY_LUCKY_BUY_LIST>().lucky_buy_list.size(), 3u);
  ann.Send(TCM_ACTIVITY_LUCKY_REWARD{.buy_id = 1});
  EXPECT_GT(ann.Await<PROTO_ACTIVITY::TSM_ERROR>().error, 0u) << "not full yet";
  // Each pack adds 25: five give 125, and the draw below takes 100 and leaves 25.
  ann.Send(TCM_ACTIVITY_LUCKY_BUY{.buy_id = 1, .buy_count = 5});
  EXPECT_EQ(ann.Await<TSM_ACTIVITY_LUCKY_BUY>().lucky_buy_info->lucky_value, 125u);
  ann.Send(TCM_ACTIVITY_LUCKY_REWARD{.buy_id = 1});
  const auto drawn = ann.Await<TSM_ACTIVITY_LUCKY_REWARD>();
  EXPECT_EQ(drawn.item_list.size(), 1u);
  EXPECT_EQ(drawn.lucky_buy_info->lucky_value, 25u);
  EXPECT_EQ(drawn.lucky_buy_info->first_reward, 1u);
  // Five packs and eight would be 13, over the limit of 12. Six make 11 and bring the value to 25
  // + 150 = 175.
  ann.Send(TCM_ACTIVITY_LUCKY_BUY{.buy_id = 1, .buy_count = 8});
  EXPECT_GT(ann.Await<PROTO_ACTIVITY::TSM_ERROR>().error, 0u) << "twelve in all";
  ann.Send(TCM_ACTIVITY_LUCKY_BUY{.buy_id = 1, .buy_count = 6});
  EXPECT_EQ(ann.Await<TSM_ACTIVITY_LUCKY_BUY>().lucky_buy_info->lucky_value, 175u);
  EXPECT_EQ(BuyAs(ann, "luckypack"), 0);
  EXPECT_GT(ann.Await<TSM_ACTIVITY_LUCKY_BUY>().item_list.size(), 0u) << "this one is for play money";
  const auto mails = world.lobby.Part<Mails>().Of(player.role).size();
  const auto run = world.lobby.Part<Activities>().Now("lucky");
  ASSERT_TRUE(run);
  // Ends the event early by putting back a copy of its run with both ends in the past; the Turn
  // below then settles it. Of the 175 a full 100 is drawn and mailed, and 75 wait for the next
  // event.
  Do([&] {
    auto over = *run;
    over.end = over.showEnd = Clock::UnixTime() - 1;
    world.lobby.Part<Activities>().Put("lucky", over);
  });
  Do([&] { world.lobby.Part<Activities>().Turn(); });
  ASSERT_EQ(world.lobby.Part<Mails>().Of(player.role).size(), mails + 1);
  Do([&] { ASSERT_TRUE(world.lobby.Part<Activities>().Start("lucky", 600)); });
  Again();
  EXPECT_EQ(ann.Await<TSM_ACTIVITY_LUCKY_BUY_LIST>().lucky_buy_list.front().lucky_value, 75u) << "of the last event";
}

TEST_F(EventDraws, TheTreasureHuntBringsVouchersThatCanBeSpentAfterItsEnd) {
  using namespace PROTO_SNATCH_TREASURE;
  constexpr std::uint32_t kVoucher = 2300;
  Activities& events = world.lobby.Part<Activities>();
  Do([&] {
    ASSERT_TRUE(events.Start("treasure", 600));
    player.Give({kGold, 1000}, {.show = PROTO_ITEMPACK::emItemShowType_None});
  });
  Again();
  const TSnatchTreasure hunt = ann.Await<TSM_SNATCH_TREASUR>().data.at(0);
  const auto gold = player.Count(kGold);
  // count names a button, not the number of draws: 12 brings ten draws for 180 gold, with 100
  // vouchers. The id and the begin time say which hunt is meant.
  ann.Send(TCM_SNATCH_TREASURE_LOTTERY{
      .count = 12, .show = 0, .activityID = hunt.activityID, .begin_time = hunt.begin_time});
  EXPECT_EQ(ann.Await<TSM_SNATCH_TREASUR_UPDATE>().data->reward_score, 10u);
  EXPECT_EQ(ann.Await<TSM_SNATCH_TREASUR_RESULT>().item_list.size(), 10u);
  EXPECT_EQ(player.Count(kGold), gold - 180);
  EXPECT_EQ(player.Count(kVoucher), 100);
  ann.Send(TCM_SNATCH_TREASURE_REWARD{.reward_id = 12, .activityID = hunt.activityID, .begin_time = hunt.begin_time});
  EXPECT_GT(ann.Await<PROTO_SNATCH_TREASURE::TSM_ERROR>().error, 0u) << "it needs 30";

  auto run = *events.Now("treasure");
  run.end = Clock::UnixTime() - 1;
  // Between end and showEnd draws are refused while vouchers can still be spent, here for 1000
  // seconds.
  run.showEnd = run.end + 1000;
  Do([&] { events.Put("treasure", run); });
  ann.Send(TCM_SNATCH_TREASURE_LOTTERY{
      .count = 11, .show = 0, .activityID = hunt.activityID, .begin_time = hunt.begin_time});
  EXPECT_GT(ann.Await<PROTO_SNATCH_TREASURE::TSM_ERROR>().error, 0u) << "no more draws";
  // Two of this item leave 36 of the 100 vouchers, so each costs 32.
  ann.Send(
      TCM_SNATCH_TREASURE_BUY{.stdID = 101, .count = 2, .activityID = hunt.activityID, .begin_time = hunt.begin_time});
  EXPECT_EQ(ann.Await<TSM_SNATCH_TREASUR_BUY_UPDATE>().money, 36u);

  const auto mails = world.lobby.Part<Mails>().Of(player.role).size();
  // With the show time over too, the reward for ten draws that she didn't collect is mailed.
  run.showEnd = Clock::UnixTime() - 1;
  Do([&] { events.Put("treasure", run); });
  Do([&] { events.Turn(); });
  EXPECT_EQ(world.lobby.Part<Mails>().Of(player.role).size(), mails + 1) << "the box of ten draws";
}

TEST_F(EventDraws, ATreasureHuntBringsAsManyVouchersAsItsButtonSays) {
  using namespace PROTO_SNATCH_TREASURE;
  // Puts a single row in place of the currency table, in which button 11 gives 7 of item 2300, and
  // keeps the game's other tables. A number fixed in the code instead of read from the row would
  // fail the check for 7.
  const TestTables tables({{&StdSnatchTreasurecurrency::kClass,
                            "id type number Purchaseprops Purchasequantity ActivityID\n11 1 20 2300 7 1\n"}},
                          TestTables::Others::OfTheGame);
  Do([&] {
    ASSERT_TRUE(world.lobby.Part<Activities>().Start("treasure", 600));
    player.Give({kGold, 100}, {.show = PROTO_ITEMPACK::emItemShowType_None});
  });
  Again();
  const TSnatchTreasure hunt = ann.Await<TSM_SNATCH_TREASUR>().data.at(0);
  ann.Send(TCM_SNATCH_TREASURE_LOTTERY{
      .count = 11, .show = 0, .activityID = hunt.activityID, .begin_time = hunt.begin_time});
  ann.Await<TSM_SNATCH_TREASUR_RESULT>();
  EXPECT_EQ(player.Count(2300), 7);
}

TEST_F(EventDraws, ATreasureThatThePlayerOwnsComesAsSomethingElseAndSaysSo) {
  using namespace PROTO_SNATCH_TREASURE;
  constexpr std::uint32_t kAurora = 7061;  // a paint that is guaranteed within 70 draws
  Do([&] {
    ASSERT_TRUE(world.lobby.Part<Activities>().Start("treasure", 600));
    // Seven times ten draws cost 1260 gold, so 2000 is enough to reach the guarantee at 70.
    player.Give({{kGold, 2000}, {kAurora, 1}}, {.show = PROTO_ITEMPACK::emItemShowType_None});
  });
  Again();
  const TSnatchTreasure hunt = ann.Await<TSM_SNATCH_TREASUR>().data.at(0);
  int found = 0;
  for (int ten = 0; ten < 7; ++ten) {
    ann.Send(TCM_SNATCH_TREASURE_LOTTERY{
        .count = 12, .show = 0, .activityID = hunt.activityID, .begin_time = hunt.begin_time});
    for (const TItemInfo& one : ann.Await<TSM_SNATCH_TREASUR_RESULT>().item_list) {
      // got is filled for the paint she owns and for nothing else, and holds what came in its
      // place.
      EXPECT_EQ(one.got.empty(), one.stdID != kAurora);
      if (one.got.empty()) continue;
      ++found;
      EXPECT_NE(one.got.front().stdID, kAurora);
      EXPECT_EQ(one.got.front().SourceType, std::uint32_t(PROTO_ITEMPACK::SourceType_Paint));
    }
  }
  EXPECT_GT(found, 0);
}

}  // namespace event_draws_test
