// Gifts of members to their guild, the guild's wheel of fortune and its shop.
#include "localserver/social/guild/Guilds.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_SHOP.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"

namespace guild_goods_test {

using namespace localserver;
using namespace PROTO_ARMY_FRAME;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_SHOP;

// Members earn kGuildMoney with their gifts and pay with it in kShop.
constexpr std::uint32_t kGuildMoney = 2010, kShop = 1004;

struct GuildGoods : testing::Test {
  static void SetUpTestSuite() { UseTables(); }
  GuildGoods() {
    for (LobbyClient* one : {&ann, &bob}) one->Settle();
    Do([&] {
      for (const Player& one : {annsRole, bobsRole}) {
        one.SetLevel(6);
        one.Give({{kSilver, 100'000}, {kSteel, 20}});
      }
    });
    ann.Send(TCM_ARMY_CREATE{.Name = "Copper Foxes", .JoinLevel = 1, .JoinVip = 0, .JoinSet = eJoinSet_Immediate});
    const std::string guild = ann.Await<TSM_ARMY_ID>().ID;
    bob.Send(TCM_ARMY_APPLYFOR{.ArmyID = guild});
    bob.Await<TSM_SHOP_COMMON8>();
    // Without work of its own, Do still lets both clients read what is left and forget it, so each
    // test starts without old messages.
    Do([] {});
  }
  void Do(const std::function<void()>& work) {
    world.lobby.Do("a test", work);
    for (LobbyClient* one : {&ann, &bob}) {
      one->Settle();
      one->Forget();
    }
  }
  Guild Own() { return *guilds.Of(annsRole.role); }
  // Finds the role by its name, so no test depends on the order of the logins. The role must exist
  // already, which is why annsRole and bobsRole are declared below the clients.
  Player Named(const char* name) {
    return world.lobby.Of(*world.db.First<RoleId>("SELECT id FROM role WHERE name = ?", std::string(name)));
  }

  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  Guilds& guilds = world.lobby.Part<Guilds>();
  LobbyClient ann{world, "Ann"}, bob{world, "Bob"};
  Player annsRole = Named("Ann"), bobsRole = Named("Bob");
};

TEST_F(GuildGoods, GiftsBringExperienceAndMoneyUpToTheDaysLimit) {
  const std::int64_t steel = annsRole.Count(kSteel);
  // Each gift brings 10 experience, 10 guild money and 10 contribution, so four of them give 40 of
  // each.
  ann.Send(TCM_ARMY_DONATE{.ItemID = kSteel, .Multiple = 4});
  EXPECT_EQ(ann.Await<TSM_DONATE_COUNT>().List->Count, 4u);
  EXPECT_EQ(bob.Await<TSM_ARMY_EXP_CHG>().Exp, 40u);
  EXPECT_EQ(annsRole.Count(kSteel), steel - 4);
  EXPECT_EQ(annsRole.Count(kGuildMoney), 40);
  EXPECT_EQ(guilds.MemberOf(annsRole.role)->contribution, 40u);
  // Four gifts are already made, and 4 + 4294967295 would wrap to 3 in 32 bits and seem to keep to
  // the limit. It has to be refused just as 2 more are.
  for (const std::uint32_t times : {0u, 2u, 4294967295u}) {
    ann.Send(TCM_ARMY_DONATE{.ItemID = kSteel, .Multiple = times});
    EXPECT_EQ(ann.Await<TSM_ARMY_ERROR>().Error, std::uint32_t(eGuild_Given)) << times;
  }
  EXPECT_EQ(annsRole.Count(kSteel), steel - 4);
  // Ann parts with all the steel she has left, so one more gift fails for want of steel, with
  // another error than the day's limit gives.
  Do([&] { annsRole.Pay({kSteel, steel - 4}); });
  ann.Send(TCM_ARMY_DONATE{.ItemID = kSteel, .Multiple = 1});
  EXPECT_EQ(ann.Await<TSM_ARMY_ERROR>().Error, 1082u);
  // The list of the new day comes without a request.
  clock.Advance(24 * 3600);
  for (const TDonate& one : ann.Await<TSM_DONATE_SET>().List) EXPECT_EQ(one.DonateCount, 0u) << "a new day";
}

TEST_F(GuildGoods, PrizesOfTheWheelLieInTheBag) {
  // Level 6 has three draws per day, which members get at once.
  world.lobby.Do("a test", [&] { guilds.Gain(Own(), 8000); });
  // The experience is given through world.lobby.Do, since the fixture's Do would drop this
  // message.
  const auto wheel = ann.Await<TSM_WELFARE_INFO>();
  ASSERT_EQ(wheel.List.size(), 12u);
  EXPECT_EQ(wheel.MaxCount, 3u);
  // Several places may hold the same item, so the expected counts are kept per item: what Ann has
  // now, plus the prize of each draw.
  std::map<std::uint32_t, std::int64_t> bag;
  for (const TWelfare& place : wheel.List) bag[place.ItemID] = annsRole.Count(place.ItemID);
  // With Repeat, one request uses up all three draws of the day, so the single draw at the end is
  // refused.
  ann.Send(TCM_WELFARE_RANDOM{.Repeat = true});
  const auto drawn = ann.Await<TSM_WELFARE_RESULT>();
  ASSERT_EQ(drawn.List.size(), 3u);
  EXPECT_EQ(drawn.Count, 3u);
  for (const TWelfareList& one : drawn.List) {
    // A result names a place on the wheel, not an item. Item and count have to be taken from that
    // place.
    const auto place = std::ranges::find(wheel.List, one.ID, &TWelfare::ID);
    ASSERT_NE(place, wheel.List.end());
    bag[place->ItemID] += place->Count;
    EXPECT_EQ(one.NextList.size(), 12u);
  }
  for (const auto& [item, count] : bag) EXPECT_EQ(annsRole.Count(item), count) << item;
  ann.Send(TCM_WELFARE_RANDOM{.Repeat = false});
  EXPECT_EQ(ann.Await<TSM_ARMY_ERROR>().Error, std::uint32_t(eGuild_Drawn));
}

TEST_F(GuildGoods, OnlyOneOfTwoBuyersGetsTheLastItem) {
  constexpr std::uint32_t kPart = 100412, kItem = 5635, kPrice = 2000;  // one per week, from guild level 5 on
  const auto buy = [](LobbyClient& who, std::uint32_t goods, std::uint32_t count = 1, std::uint32_t shop = kShop) {
    who.Send(TCM_SHOP_COMMON_BUY{.shop_id = shop, .item_id = goods, .count = count});
  };
  Do([&] {
    for (const Player& one : {annsRole, bobsRole}) one.Give({kGuildMoney, 5000});
  });
  buy(ann, kPart);
  EXPECT_EQ(ann.Await<TSM_SEND_ERROR>().error, 4423u) << "the guild is too young";
  Do([&] { guilds.Gain(Own(), 4000); });
  buy(ann, kPart);
  // Both requests are sent before an answer is read. Ann's comes first, so Bob learns of her
  // purchase and then gets his refusal, which costs him nothing.
  buy(bob, kPart);
  ann.Await<TSM_BUY_RESULT>();
  EXPECT_EQ(bob.Await<TSM_SHOP_ITEM_UPDATE>().update_list[0].buy_count, 1u) << "they see that it is gone";
  EXPECT_EQ(bob.Await<TSM_SEND_ERROR>().error, 4422u);
  EXPECT_EQ(annsRole.Count(kGuildMoney), 5000 - kPrice);
  EXPECT_EQ(bobsRole.Count(kGuildMoney), 5000);
  EXPECT_EQ(annsRole.Count(kItem), 1);
  clock.Advance(7 * 24 * 3600);
  // Drops what came during the week, so that Bob's wait ends with the result of his own purchase.
  Do([] {});
  buy(bob, kPart);
  bob.Await<TSM_BUY_RESULT>();
  EXPECT_EQ(bobsRole.Count(kItem), 1) << "next week there is another one";

  constexpr std::uint32_t kPaint = 100410;
  buy(ann, kPaint);
  ann.Await<TSM_BUY_RESULT>();
  const std::int64_t money = annsRole.Count(kGuildMoney);
  // One refusal each for a second kPaint, a count of 0, 900 pieces at once and goods number 77.
  // None may cost money, which the last line of the test checks.
  for (const auto& [goods, count, error] :
       {std::tuple(kPaint, 1u, 1092u), {100401u, 0u, 1006u}, {100401u, 900u, 1082u}, {77u, 1u, 1083u}}) {
    buy(ann, goods, count);
    EXPECT_EQ(ann.Await<TSM_SEND_ERROR>().error, error) << goods;
  }
  bob.Send(CMD_TYPE_SOCIAL_ARMY_FRAME, CM_ARMY_EXIT);
  bob.Settle();
  buy(bob, 100401);
  EXPECT_EQ(bob.Await<TSM_SEND_ERROR>().error, std::uint32_t(eGuild_None));
  EXPECT_EQ(annsRole.Count(kGuildMoney), money);
}

}  // namespace guild_goods_test
