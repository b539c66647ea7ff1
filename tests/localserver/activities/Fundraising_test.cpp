/*
 * Exchanges gold for silver and checks the limits of a day: one free exchange, the remaining two
 * for 20 gold, and then a box that can be claimed once. Each request goes through Ask, which turns
 * the server's answer into an error number, so refusals and successes are checked alike.
 */
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_EXCHANGE.h"
#include "tests/rig/KeptWorld.h"

namespace fundraising_test {

using namespace localserver;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_EXCHANGE;

struct Fundraising : KeptWorld {
  Fundraising() {
    world->lobby.Do("rank", [&] {
      Her().SetLevel(9);
      Her().Give({2001, 1000});
    });
  }
  std::uint32_t Ask(auto request) {  // 0: granted
    // Earlier messages are settled and dropped first. Otherwise an error from a previous request
    // could be taken for the answer to this one.
    ann->Settle();
    ann->Forget();
    ann->Send(std::move(request));
    ann->Settle();
    return ann->Received(CMD_TYPE_EXCHANGE, SM_SEND_ERROR) ? ann->Await<TSM_SEND_ERROR>().error : 0;
  }
};

TEST_F(Fundraising, TheFirstIsFreeThreeADayAndThenTheBox) {
  const std::int64_t gold = Her().Count(2001), silver = Her().Count(2002);
  EXPECT_NE(Ask(TCM_GOLD_EXCHANGE_REWARD{.reward_id = 3}), 0u);
  EXPECT_EQ(Ask(TCM_GOLD_EXCHANGE{.exchange_id = 1}), 0u);
  EXPECT_EQ(Her().Count(2001), gold) << "free";
  EXPECT_GE(Her().Count(2002), silver + 1750);
  EXPECT_NE(Ask(TCM_GOLD_EXCHANGE{.exchange_id = 7}), 0u);
  EXPECT_EQ(Ask(TCM_GOLD_EXCHANGE{.exchange_id = 2}), 0u);
  EXPECT_EQ(Her().Count(2001), gold - 20) << "the two that are left";
  const auto result = ann->Await<TSM_GOLD_EXCHANGE_RESULT>();
  ASSERT_EQ(result.data_list.size(), 2u);
  std::int64_t sum = 0;
  for (const auto& one : result.data_list) sum += std::int64_t(one.money) * one.double_;
  EXPECT_NE(Ask(TCM_GOLD_EXCHANGE{.exchange_id = 1}), 0u) << "that was all for today";
  EXPECT_EQ(Ask(TCM_GOLD_EXCHANGE_REWARD{.reward_id = 3}), 0u);
  EXPECT_NE(Ask(TCM_GOLD_EXCHANGE_REWARD{.reward_id = 3}), 0u);
  // Two exchanges bring at least 2 * 1750, the minimum seen in the free one, before any
  // multiplier.
  EXPECT_GE(sum, 3500);
}

}  // namespace fundraising_test
