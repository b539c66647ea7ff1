#include "localserver/activities/DoubleCards.h"

#include "tests/rig/LobbyClient.h"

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
  for (int battle = 0; battle < 3; ++battle) EXPECT_TRUE(DoubleCards::Use(player, emDoubleTyppe_Exp));
  EXPECT_FALSE(DoubleCards::Use(player, emDoubleTyppe_Exp));
}

}  // namespace double_test
