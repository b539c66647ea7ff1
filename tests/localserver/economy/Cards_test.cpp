/*
 * Checks what bought cards bring their owner: gold by the day, a bonus for holding both month
 * cards, more from battles, a choice of weapons and the presents of a sale. Requests go through a
 * simulated client, direct changes to the server's state go through the lobby's Do, and days pass
 * by stepping a clock. Many results are the difference in gold around some work, so mail counts
 * there once it is taken.
 */
#include "localserver/economy/Cards.h"

#include "localserver/activities/Activities.h"
#include "localserver/battle/Earnings.h"
#include "localserver/economy/Charges.h"
#include "localserver/economy/Vip.h"
#include "localserver/garage/Garage.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_CARD.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/lobby/Errors.h"
#include "tests/rig/Items.h"
#include "tests/rig/KeptWorld.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Purchase.h"
#include "tests/rig/Tables.h"

namespace cards_test {

using namespace localserver;
using namespace PROTO_CARD;
using namespace PROTO_CHARGE;
using namespace PROTO_CMD_TYPE;

struct CardServer : testing::Test {
  static void SetUpTestSuite() { UseTables(); }
  CardServer() {
    Do([&] {
      player.SetLevel(12);
      world.lobby.Part<Charges>().AddMoney(player, 100'000);
    });
  }
  // Waits for the messages that the work causes and then drops them, so that a later Await or
  // Received finds only what came after the setup.
  void Do(const std::function<void()>& work) {
    world.lobby.Do("a test", work);
    ann.Settle();
    ann.Forget();
  }
  std::int64_t Buy(const std::string& item) { return BuyAs(ann, item); }
  // Settles before it counts, because a request that was only sent has not changed the gold yet.
  std::int64_t Gains(const std::function<void()>& work) {
    const std::int64_t before = player.Count(kGold);
    work();
    ann.Settle();
    return player.Count(kGold) - before;
  }
  // What the cards add to 500 experience and 1000 silver from a battle of this duration that has just ended.
  std::pair<std::uint32_t, std::uint32_t> ByCards(std::int64_t seconds) {
    const BattleResult result{.seconds = seconds};
    const BattleResult::Of of;
    Earned earned{.player = player, .result = result, .of = of, .exp = {.base = 500}, .silver = {.base = 1000}};
    // No battle is played: the registered changes run in turn on one Earned, and just the vip
    // shares are returned. With both month cards 500 experience gives 50 and 1000 silver gives
    // 100, a tenth of each.
    for (const auto& change : world.lobby.Part<Earnings>().changes) change(earned);
    return {earned.exp.vip, earned.silver.vip};
  }
  void Take(const char* card) { ann.Send(TCM_GET_CARD_REWARD{.cardname = card}); }
  void Wait(double days) {
    clock.Advance(days * 86400);
    ann.Settle();
  }
  // She must be gone before the clock moves, otherwise the days would count as days in the lobby.
  // The mail is opened last, since payments for the time away can be in it.
  void ReturnAfter(double days) {  // and takes what is in the mail
    ann.Leave();
    ann.Settle();
    clock.Advance(days * 86400);
    ann.Login();
    ann.Enter();
    ann.Settle();
    Do([this] { world.lobby.Part<Mails>().TakeAll(player); });
  }

  std::int64_t SilverOfTenDays() {
    const auto silverOf = [this](double days) {
      const std::int64_t before = player.Count(kSilver);
      ReturnAfter(days);
      return player.Count(kSilver) - before;
    };
    // The first return is not measured. Taking 2 days from 12 leaves ten days of silver and
    // cancels what a return brings whatever its length. C++ leaves open which call runs first, so
    // neither may rely on the other.
    silverOf(1);
    return silverOf(12) - silverOf(2);
  }

  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player player = world.lobby.Online().front();
};

TEST_F(CardServer, AMonthPaysEachDayAndIsRenewedFromItsEnd) {
  EXPECT_EQ(Gains([&] { Take(Cards::kMonth); }), 0) << "without the card";
  EXPECT_EQ(Gains([&] { EXPECT_EQ(Buy("month"), 0); }), 100);
  EXPECT_EQ(Buy("month"), eCharge_HasIt);
  int days = 0;
  for (; HasCard(player, Cards::kMonth); ++days) {
    EXPECT_EQ(Gains([&] {
                Take(Cards::kMonth);
                Take(Cards::kMonth);
              }),
              5)
        << "once a day";
    // Renewed with three of its 30 days left, the card must run 30 days from its old end: 60 days
    // in all, while counting from the purchase would give 57.
    if (days == 27) {
      EXPECT_EQ(Buy("month"), 0);
    }
    Wait(1);
  }
  EXPECT_EQ(days, 60);
  EXPECT_EQ(Gains([&] { Take(Cards::kMonth); }), 0);
}

TEST_F(CardServer, BothMonthCardsPayTogetherAndMakeBattlesWorthMore) {
  EXPECT_EQ(Buy("month2"), 0);
  ann.Send(CMD_TYPE_CARD, CM_GET_DOUBLE_CARD_REWARD);
  EXPECT_EQ(ann.Await<TSM_CARD_ERROR>().error, eSign_NotNow);
  EXPECT_EQ(Buy("month"), 0);
  EXPECT_EQ(Gains([&] {
              ann.Send(CMD_TYPE_CARD, CM_GET_DOUBLE_CARD_REWARD);
              ann.Send(CMD_TYPE_CARD, CM_GET_DOUBLE_CARD_REWARD);
            }),
            200);
  const std::pair<std::uint32_t, std::uint32_t> both{50, 100}, none{};
  EXPECT_EQ(ByCards(0), both);
  // The cards last 30 days. On day 31 a battle of 600 seconds lies wholly after them, while one of
  // two days began on day 29 and still earns the extra.
  Wait(31);
  EXPECT_EQ(ByCards(600), none);
  EXPECT_EQ(ByCards(2 * 86400), both) << "the battle began before their end";
}

TEST_F(CardServer, TheBonusOfBothMonthCardsIsMailedWhenTheyEnd) {
  const auto openMails = [this] { Do([this] { world.lobby.Part<Mails>().TakeAll(player); }); };
  EXPECT_EQ(Buy("month"), 0);
  EXPECT_EQ(Buy("month2"), 0);
  Wait(29);
  // Empties the mail first, so that the gain below holds just the last day: 5 and 10 from the
  // cards and the 200 that she never asked for.
  openMails();
  EXPECT_EQ(Gains([&] {
              Wait(1);
              openMails();
            }),
            5 + 10 + 200)
      << "with the last day's gold";
}

// It used to come once per calendar month.
TEST_F(KeptWorld, TheBonusOfBothMonthCardsDoesntComeAgainAfterAnUpdate) {
  ASSERT_TRUE(world->lobby.Do("an older server", [this] {
    BeginCard(Her(), Cards::kMonth);
    BeginCard(Her(), Cards::kSecondMonth);
    // Puts the data into an older form: the bonus is noted per calendar month, the newer tally is
    // missing and the step count is set back. If the restart lost the note, the request below
    // would pay again.
    Her().Tally("card.both", Period::Month) = 1;
    world->db.Run("DELETE FROM tally WHERE name = 'card.both.next'");
    world->db.Run("UPDATE tables SET steps = 1 WHERE subject = 'cards'");
  }));
  Restart();
  ann->Send(CMD_TYPE_CARD, CM_GET_DOUBLE_CARD_REWARD);
  EXPECT_EQ(ann->Await<TSM_CARD_ERROR>().error, eSign_NotNow);
}

// Players who stay away get what they have paid for at their next login, until the cards end.
TEST_F(CardServer, EachDayIsPaidAlsoToThoseWhoAreAway) {
  EXPECT_EQ(Buy("month"), 0);
  EXPECT_EQ(Buy("life2"), 0);
  EXPECT_EQ(Gains([&] {
              // The day taken by hand is not paid again: days 0 to 9 make 50 from one card and 30
              // from the other, and the day of the return is still open.
              Take(Cards::kMonth);
              ReturnAfter(10);
            }),
            10 * 5 + 10 * 3);
  EXPECT_EQ(Gains([&] { ReturnAfter(40); }), 20 * 5 + 40 * 3) << "the rest of its 30 days";
  EXPECT_EQ(Gains([&] { ReturnAfter(3); }), 3 * 3);

  EXPECT_EQ(Buy("month"), 0);
  EXPECT_EQ(Buy("month2"), 0);
  ann.Send(CMD_TYPE_CARD, CM_GET_DOUBLE_CARD_REWARD);
  ann.Settle();
  EXPECT_EQ(Gains([&] { ReturnAfter(70); }), 30 * (5 + 10) + 70 * 3) << "also if a calendar month has begun since";
}

// So is the silver of VIP levels: "4000 silver a day" at level 3, and 1000 without a level.
TEST_F(CardServer, TheSilverOfAVipLevelIsPaidToThoseWhoAreAway) {
  Do([this] { GainVip(player, 3000); });
  ASSERT_EQ(VipLevel(player), 3u);
  EXPECT_EQ(SilverOfTenDays(), 10 * 4000);
}
TEST_F(CardServer, TheSilverOfPlayersWithoutAVipLevelToo) { EXPECT_EQ(SilverOfTenDays(), 10 * 1000); }

TEST_F(CardServer, TheOwnerTakesOneSetOfWeapons) {
  const auto choose = [&](std::uint32_t set) {
    // An update from the purchase must not pass for the answer to this choice.
    ann.Forget();
    ann.Send(TCM_GET_CHOOSE_REWARD{.cardname = Cards::kWeapons, .rewardid = set});
    ann.Settle();
    return ann.Received(CMD_TYPE_CARD, SM_CARD_UPDATE);
  };
  EXPECT_FALSE(choose(1));
  EXPECT_EQ(Buy("life2"), 0);
  EXPECT_EQ(Buy("life2"), eCharge_HasIt);
  EXPECT_FALSE(choose(4)) << "the dearer card's";
  const std::int64_t steel = player.Count(1001);
  EXPECT_TRUE(choose(1));
  EXPECT_EQ(player.Count(1001), steel + 20);
  EXPECT_FALSE(choose(2));
  Wait(400);
  EXPECT_EQ(Gains([&] { Take(Cards::kWeapons); }), 3) << "for ever";
}

TEST_F(CardServer, OwnersOfItsVehicleGetGoldInstead) {
  constexpr std::uint32_t kOriole = 110050;
  const auto received = [this] {
    TCARD card;
    for (const MessageObject& message : ann.received)
      if (const auto list = message.Rec<TSM_CARD_LIST>())
        for (const TCARD& one : list->List)
          if (one.cardname == Cards::kVehicle) card = one;
    return card;
  };
  // Goes past the fixture's own Do, which would forget the card list that is looked for next.
  world.lobby.Do("a test", [&] { Garage::Add(player, kOriole); });
  ann.Settle();
  const TCARD card = received();
  ASSERT_EQ(card.itemimmediately.size(), 1u) << "the card must say so before the purchase";
  EXPECT_EQ(card.itemimmediately[0].ItemID, kGold);
  EXPECT_EQ(card.itemimmediately[0].ItemCount, 680u);
  EXPECT_EQ(card.had.size(), 1u);
  const std::int64_t silver = player.Count(2002);
  EXPECT_EQ(Gains([&] { EXPECT_EQ(Buy("life1"), 0); }), 680);
  EXPECT_EQ(player.Count(2002), silver);
}

TEST_F(CardServer, CardsAreOnSaleForSomeDays) {
  EXPECT_EQ(Buy("month_sale"), eRoom_NotForSale);
  Do([&] { world.lobby.Part<Activities>().Start("carddiscount", 3600); });
  ann.Settle();
  const std::int64_t before = world.lobby.Part<Charges>().MoneyOf(player)->Left;
  EXPECT_EQ(Buy("month_sale"), 0);
  EXPECT_EQ(world.lobby.Part<Charges>().MoneyOf(player)->Left, before - 799);
  EXPECT_EQ(Gains([&] { EXPECT_EQ(Buy("life3"), 0); }), 300 + 150) << "with a present";
  Wait(1);
  EXPECT_EQ(Gains([&] { EXPECT_EQ(Buy("life2"), 0); }), 300);
}

TEST_F(CardServer, AReconnectionKeepsTheOffer) {
  ann.Login();
  ann.Enter();
  const std::uint32_t offered = ann.Await<TSM_CHARGE_ITEM>().Offer->Function;
  EXPECT_NE(offered, 0u);
  for (int i = 0; i < 5; ++i) {
    ann.Leave();
    Wait(0.01);
    // Only connects again, without a new Login, so this counts as the same login and keeps its
    // offer. The five rounds of 0.01 days take 72 minutes together.
    ann.Connect();
    ann.Enter();
    EXPECT_EQ(ann.Await<TSM_CHARGE_ITEM>().Offer->Function, offered);
  }
}

// Players see at most one offer per login, each offer at most once a week, and only what they can afford.
TEST_F(CardServer, OffersAreLimited) {
  std::map<std::uint32_t, std::vector<int>> offered;
  // One login a day, so the difference of two indices is a number of days. The wait stands in the
  // loop head because continue must not skip it.
  for (int login = 0; login < 30; ++login, Wait(1)) {
    ann.Leave();
    ann.Settle();
    ann.Login();
    ann.Enter();
    const auto message = ann.Await<TSM_CHARGE_ITEM>();
    ASSERT_TRUE(message.Offer);
    if (!message.Offer->Function) continue;
    auto& days = offered[message.Offer->Function];
    if (!days.empty()) {
      EXPECT_GE(login - days.back(), 7);
    }
    days.push_back(login);
  }
  EXPECT_GE(offered.size(), 3u);
  Do([&] {
    auto& charges = world.lobby.Part<Charges>();
    // Cast before the minus sign, because negating an unsigned amount would wrap to a huge
    // positive one.
    charges.AddMoney(player, -std::int64_t(charges.MoneyOf(player)->Left));
  });
  ann.Leave();
  ann.Settle();
  ann.Login();
  ann.Enter();
  EXPECT_EQ(ann.Await<TSM_CHARGE_ITEM>().Offer->Function, 0u) << "without money";
}

}  // namespace cards_test
