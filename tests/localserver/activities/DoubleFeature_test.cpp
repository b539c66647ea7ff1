/*
 * Buys cards through the client's requests and checks what the player then holds or can use. A
 * purchase must charge once and be refused while the player still has the cards, and each battle
 * takes one use from a card. Cards for missions are counted in tallies named after their ID, which
 * the second test reads and sets directly.
 */
#include "localserver/activities/DoubleCards.h"

#include "base/Format.h"
#include "tables/rows_battle.h"
#include "tables/rows_match.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/TestTables.h"

namespace double_test {

using namespace localserver;
using namespace PROTO_DOUBLE_REWARD;

TEST(DoubleCards, AreBoughtOnceAndUsedUpByBattles) {
  World world(std::make_shared<IoLoop>(), {});
  LobbyClient ann(world, "Ann");
  const Player player = ann.OnServer();
  const std::int64_t gold = player.Count(MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold));
  for (int i = 0; i < 2; ++i) {  // the second time the player still has the cards
    ann.Send(TCM_DOUBLE_BUY_CARD{.card_list = {1, 3}});
    ann.Settle();
    EXPECT_EQ(player.Count(MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold)), gold - 50);
  }
  ann.Send(TCM_DOUBLE_BUY_CARD{.card_list = {2, 2}});
  ann.Settle();
  EXPECT_FALSE(DoubleCards::Use(player, emDoubleTyppe_Money)) << "one request bought the same card twice";
  // A card lasts three battles. A fourth use would mean that the second purchase had added to the
  // first.
  for (int battle = 0; battle < 3; ++battle) EXPECT_TRUE(DoubleCards::Use(player, emDoubleTyppe_Exp));
  EXPECT_FALSE(DoubleCards::Use(player, emDoubleTyppe_Exp));
}

// Cards that rewards have brought for a mission come on top of the one that players can buy.
TEST(DoubleCards, FromRewardsDontPreventAPurchase) {
  World world(std::make_shared<IoLoop>(), {});
  LobbyClient ann(world, "Ann");
  const Player player = ann.OnServer();
  const TestTables tables({{&StdDouble::kClass, "ID type Pattern1\n10001 1 4\n100001 1 4\n100002 2 4\n"},
                           {&StdmobilizationPve::kClass, "ID StdDoubleID\n1 100001\n2 100002\n"}});
  // These three stand for cards from rewards and have the same type as the first offer. They
  // mustn't block it, but once card 100001 is bought, the second offer is refused although its
  // type differs.
  player.Tally("double.10001", Period::Ever) = 3;
  const auto held = [&](int card) { return std::int64_t(player.Tally(Format("double.{0}", card), Period::Ever)); };
  for (const std::uint32_t offer : {1u, 2u}) {
    ann.Send(TCM_DOUBLE_BUY_CARD_PVE{.card_id = offer});
    ann.Settle();
  }
  EXPECT_EQ(held(100001), 1);
  EXPECT_EQ(held(100002), 0) << "one at a time";
}

}  // namespace double_test
