// Packs and gifts for play money that can be bought again each day, week or month.
#include "localserver/economy/Charges.h"
#include "localserver/economy/Vip.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_GIFT_PACK.h"
#include "protocol/PROTO_RECHARGEEVERYDAY.h"
#include "rules/lobby/Errors.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Purchase.h"

namespace gift_packs_test {

using namespace localserver;
using namespace PROTO_CHARGE;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_GIFT_PACK;

// Tests packs that are paid first and claimed afterwards, the extra gifts for their buyers, a free
// gift a day, and daily gifts chosen by VIP level. Purchases go through orders, with a text that
// says which pack is meant, and claims go through the client. The status of the packs is compared
// as a string of digits, one for each pack in the order of the list.
class GiftPacksTest : public testing::Test {
protected:
  GiftPacksTest() {
    world.lobby.Do("test", [&] { Her().SetLevel(7); });
    ann.Settle();
  }
  Player Her() { return world.lobby.Online().at(0); }
  std::int64_t Buy(const std::string& item, const std::string& activity) { return BuyAs(ann, item, activity); }
  // The error of a claim; 0 if it was granted.
  template <class T> std::uint32_t Claim(T request) {
    // An error from an earlier claim would otherwise be read as the answer to this one.
    ann.Forget();
    ann.Send(request);
    ann.Settle();
    return ann.Received(CMD_TYPE_GIFT_PACK, SM_SEND_ERROR) ? ann.Await<TSM_SEND_ERROR>().error : 0;
  }
  // The states of the daily packs in the last message to the player.
  std::string Statuses() {
    std::string all;
    for (const MessageObject& message : ann.received)
      if (const auto received = message.Rec<TSM_GIFT_PACK_INFO>()) {
        // Starts over with each newer message, so just the last list remains. For instance,
        // "10000000" means eight packs, of which the first has status 1.
        all.clear();
        for (const stGiftPack& pack : received->gift_pack_list) all += std::to_string(int(pack.status));
      }
    return all;
  }

  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
};

TEST_F(GiftPacksTest, APackIsBoughtClaimedAndComesAnew) {
  const std::int64_t steel = Her().Count(kSteel);
  EXPECT_EQ(Claim(TCM_GET_GIFT_PACK{.std_id = 1}), eSign_NotNow);
  EXPECT_EQ(Claim(TCM_GET_GIFT_EXTEND{.gift_type = emGiftPack_Day}), eSign_NotNow) << "for buyers";
  // The order names a product and a pack separately, so the lobby has to compare them; otherwise a
  // cheap product would pay for a dear pack.
  EXPECT_EQ(Buy("pack1", "GiftPack:21"), eRoom_NotForSale) << "that one is dearer";
  EXPECT_EQ(Buy("pack1", "GiftPack:1"), 0);
  EXPECT_EQ(Statuses(), "10000000");
  EXPECT_EQ(Buy("pack1", "GiftPack:1"), eRoom_NotForSale) << "once a day";
  EXPECT_EQ(Buy("packs_day", "GiftPackOneKey:0"), eRoom_NotForSale) << "one of them is bought";

  clock.Advance(86400);  // paid packs can still be claimed after midnight
  // Forgetting comes after the clock has moved but before settling, so the status below can only
  // be read from a list that was sent after midnight.
  ann.Forget();
  ann.Settle();
  EXPECT_EQ(Statuses(), "10000000");
  EXPECT_EQ(Claim(TCM_GET_GIFT_PACK{.std_id = 1}), 0u);
  // The pack was paid yesterday, so claiming it leaves it free to be bought today, which the
  // purchase below confirms.
  EXPECT_EQ(Statuses(), "00000000");
  EXPECT_GE(Her().Count(kSteel), steel + 6);
  EXPECT_EQ(Claim(TCM_GET_GIFT_PACK{.std_id = 1}), eSign_NotNow);
  EXPECT_EQ(Buy("pack1", "GiftPack:1"), 0);
  // Packs were bought on two days, and each of these days entitles the buyer to one extra gift.
  // The third claim has no purchase left to rest on.
  for (const char* day : {"yesterday’s bonus", "today’s"})
    EXPECT_EQ(Claim(TCM_GET_GIFT_EXTEND{.gift_type = emGiftPack_Day}), 0u) << day;
  EXPECT_EQ(Claim(TCM_GET_GIFT_EXTEND{.gift_type = emGiftPack_Day}), eSign_NotNow);
}

TEST_F(GiftPacksTest, AllOfADayComeForLess) {
  EXPECT_EQ(Buy("packs_day", "GiftPackOneKey:0"), eRoom_NotForSale) << "one of them asks for VIP 2";
  world.lobby.Do("test", [&] {
    Player she = Her();
    GainVip(she, 1000);
  });
  EXPECT_EQ(Buy("packs_day", "GiftPackOneKey:1"), eRoom_NotForSale) << "those of the week are dearer";
  // There is no kind 9, so an unknown number must be refused like a wrong one.
  EXPECT_EQ(Buy("packs_day", "GiftPackOneKey:9"), eRoom_NotForSale);
  EXPECT_EQ(Buy("packs_day", "GiftPackOneKey:0"), 0);
  EXPECT_EQ(Statuses(), "11100000");
  const std::int64_t optics = Her().Count(kOptics);
  for (const std::uint32_t id : {1u, 2u, 3u}) EXPECT_EQ(Claim(TCM_GET_GIFT_PACK{.std_id = id}), 0u);
  EXPECT_GT(Her().Count(kOptics), optics);
  // Claimed on the day of purchase, the packs go from 1 to 2 and not back to 0, as they can't be
  // bought again before tomorrow.
  EXPECT_EQ(Statuses(), "22200000");
}

TEST_F(GiftPacksTest, EverybodyHasAFreeGiftADay) {
  // The step at the end of a round moves the clock a day on and settles, so the second round must
  // find the gift renewed.
  for (int day = 0; day < 2; ++day, clock.Advance(86400), ann.Settle()) {
    const std::int64_t steel = Her().Count(kSteel);
    EXPECT_EQ(Claim(TCM_GET_GIFT_EXTEND{.gift_type = emGiftPack_Daily_Free}), 0u);
    EXPECT_EQ(Her().Count(kSteel), steel + 1);
    EXPECT_EQ(Claim(TCM_GET_GIFT_EXTEND{.gift_type = emGiftPack_Daily_Free}), eSign_NotNow);
  }
}

TEST_F(GiftPacksTest, GiftsOfTheDayGoByTheVipLevel) {
  using namespace PROTO_RECHARGEEVERYDAY;
  // Asks for the daily gifts and writes them as one line, such as "11 bought 21 31 ", so that a
  // comparison covers the ids, their order and what is bought.
  const auto message = [this] {
    std::string all;
    ann.Forget();
    ann.Send(CMD_TYPE_RECHARGEEVERYDAY, CM_GET_CHARGEINFO);
    for (const stRechargeInfo& one : ann.Await<TSM_CHARGEINFO>().recharge_list)
      all += Format("{0}{1} ", one.giftid, one.isBuy ? " bought" : "");
    return all;
  };
  EXPECT_EQ(message(), "11 21 31 ");
  EXPECT_EQ(Buy("gift12", ""), eRoom_NotForSale) << "for VIP 3";
  EXPECT_EQ(Buy("gift11", ""), 0);
  EXPECT_EQ(Buy("gift11", ""), eRoom_NotForSale);
  EXPECT_EQ(message(), "11 bought 21 31 ");
  // The message awaited after the VIP change must be one that the lobby sent by itself.
  ann.Forget();
  world.lobby.Do("test", [&] {
    Player she = Her();
    GainVip(she, 5000);
  });
  EXPECT_EQ(ann.Await<TSM_CHARGEINFO>().recharge_list.at(1).giftid, 22u) << "the better ones come at once";
  EXPECT_EQ(message(), "11 bought 22 32 ") << "she hasn't got 12";
  EXPECT_EQ(Buy("gift12", ""), eRoom_NotForSale) << "one of a kind a day";
  // Gift 22 has taken the place of 21 in the list, but an order for 21 that was started before the
  // change must still go through.
  EXPECT_EQ(Buy("gift21", ""), 0) << "which was still on the screen";
  clock.Advance(86400);
  ann.Settle();
  // A new day clears the purchases, so the first gift now follows the VIP level too.
  EXPECT_EQ(message(), "12 22 32 ");
}

}  // namespace gift_packs_test
