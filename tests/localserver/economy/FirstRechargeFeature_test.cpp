/*
 * Checks the bonuses that follow a first payment, against a whole lobby with one client and a
 * clock stepped by hand. The tests buy items by name and claim awards by number. A refusal shows
 * as an error code, and a grant as the difference between two counts of gold or silver. Two events
 * are involved as well, so their tests first move the clock or start the event to reach a known
 * state.
 */
#include "base/Clock.h"
#include "localserver/activities/Activities.h"
#include "localserver/economy/Vip.h"
#include "localserver/garage/Garage.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_CARD.h"
#include "protocol/PROTO_CHARGE.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/lobby/Errors.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Purchase.h"

namespace first_recharge_test {

using namespace localserver;
using namespace PROTO_CARD;
using namespace PROTO_CHARGE;
using namespace PROTO_CMD_TYPE;

using Clock::kDay;

class FirstRechargeTest : public testing::Test {
protected:
  FirstRechargeTest() {
    world.lobby.Do("test", [&] { Her().SetLevel(11); });
    ann.Settle();
  }
  Player Her() { return world.lobby.Online().at(0); }
  std::int64_t Buy(const std::string& item) { return BuyAs(ann, item); }
  std::uint32_t Claim(std::uint32_t award) {
    // Without this, an error left from an earlier claim would be taken for the answer to this one.
    // No card error after settling counts as success, hence the 0.
    ann.Forget();
    ann.Send(TCM_FIRST_RECHARGE_REWARD{.awardstdid = award});
    ann.Settle();
    return ann.Received(CMD_TYPE_CARD, SM_CARD_ERROR) ? ann.Await<TSM_CARD_ERROR>().error : 0;
  }
  void Pass(double seconds) {
    clock.Advance(seconds);
    ann.Settle();
  }

  // The order matters: members are built from the top and destroyed from the bottom, so the clock
  // outlives the world, and the world outlives the client that uses it.
  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
};

TEST_F(FirstRechargeTest, TheFirstPaymentPaysOnThreeDays) {
  EXPECT_EQ(Claim(101), eSign_NotNow) << "before it";
  EXPECT_EQ(Buy("first"), 0);
  EXPECT_EQ(VipLevel(Her()), 1u);
  EXPECT_EQ(Buy("first"), eRoom_NotForSale) << "it is the first only once";
  const std::int64_t gold = Her().Count(kGold);
  EXPECT_EQ(Claim(101), 0u);
  EXPECT_EQ(Her().Count(kGold), gold + 60);
  EXPECT_EQ(Claim(101), eSign_NotNow);
  EXPECT_EQ(Claim(102), eSign_NotNow) << "tomorrow";
  // Jumps to the third day at once, so award 102 is claimed a day after it fell due.
  Pass(2 * kDay);
  EXPECT_EQ(Claim(103), 0u);
  EXPECT_EQ(Claim(102), 0u) << "a day may be taken later";
  ann.Forget();
  ann.Send(TCM_FIRST_RECHARGE_REWARD{.awardstdid = 102});
  EXPECT_EQ(Claim(999), eSign_NotNow);
}

TEST_F(FirstRechargeTest, WhoOwnsTheVehicleGetsSilverInsteadOfDrivingItForADay) {
  world.lobby.Do("test", [&] { Garage::Add(Her(), 110050); });
  EXPECT_EQ(Buy("first"), 0);
  const std::int64_t silver = Her().Count(kSilver);
  EXPECT_EQ(Claim(101), 0u);
  EXPECT_FALSE(Garage::Find(Her(), 110069));
  EXPECT_EQ(Her().Count(kSilver), silver + 2000);
}

TEST_F(FirstRechargeTest, TheEventIsSoldByTheCalendarAndItsRestIsMailed) {
  Activities& events = world.lobby.Part<Activities>();
  const auto run = events.Now("recharge");
  if (run) {
    // Goes a minute past the end of a running event, so that the refusal below doesn't depend on
    // the date at which the clock starts.
    clock.Advance(double(run->showEnd - Clock::UnixTime() + 60));
    ann.Settle();
  }
  EXPECT_EQ(Buy("recharge7"), eRoom_NotForSale) << "it isn't held now";
  for (int day = 0; day < 40 && !events.Now("recharge"); ++day) {
    // Keeps just the messages of the latest day, so that the list found below was sent when the
    // event began. The limit of 40 days ends the search if it never does.
    ann.Forget();
    Pass(kDay);
  }
  ASSERT_TRUE(events.Now("recharge"));
  EXPECT_TRUE(std::ranges::any_of(ann.received, [](const MessageObject& message) {
    const auto received = message.Rec<TSM_FIRST_RECHARGE_LIST>();
    return received && std::ranges::count(received->recharge_list, 2u, &TFirstRecharge::stdid);
  })) << "sent without a request";
  const std::int64_t end = events.Now("recharge")->showEnd;
  EXPECT_EQ(Buy("recharge7"), 0);
  EXPECT_EQ(Claim(201), 0u);
  EXPECT_EQ(Claim(101), eSign_NotNow) << "of the other one";
  Pass(double(end - Clock::UnixTime()) + 120);
  EXPECT_EQ(Claim(202), eSign_NotNow) << "it is over";
  const auto mails = world.lobby.Part<Mails>().Of(Her().role);
  const auto rest = std::ranges::find(mails, std::uint32_t(kUnclaimedMail), &Mails::Record::template_);
  ASSERT_NE(rest, mails.end());
  EXPECT_GT(rest->items.size(), 5u) << "all unclaimed items";
}

TEST_F(FirstRechargeTest, AnEventBringsTheFirstBonusBack) {
  // Returns what one purchase adds: 30 is the plain amount, 60 includes the first bonus.
  const auto buyGold = [this] {
    const std::int64_t gold = Her().Count(kGold);
    EXPECT_EQ(Buy("gold30"), 0);
    return Her().Count(kGold) - gold;
  };
  if (const auto run = world.lobby.Part<Activities>().Now("firstpay")) Pass(double(run->end - Clock::UnixTime()) + 60);
  EXPECT_EQ(buyGold(), 60);
  EXPECT_EQ(buyGold(), 30);
  // The event lasts 600 seconds, so the 700 below end it, and its end must not bring the bonus
  // back once more.
  world.lobby.Do("test", [&] { world.lobby.Part<Activities>().Start("firstpay", 600); });
  ann.Settle();
  EXPECT_EQ(buyGold(), 60);
  EXPECT_EQ(buyGold(), 30);
  Pass(700);
  EXPECT_EQ(buyGold(), 30);
}

}  // namespace first_recharge_test
