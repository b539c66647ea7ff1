/*
 * Shoots at the board of targets and checks that each shot pays out exactly what the board
 * promised. A board is fetched once and then kept up to date from the server's updates, as a
 * client would do it, until the fifth shot replaces it. A shot needs one from the player's tally
 * and some fuel, and a refused one must take neither.
 */
#include "localserver/economy/Draws.h"
#include "localserver/economy/Fuel.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_SHOOTING.h"
#include "rules/economy/TargetRules.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"

namespace target_feature_test {

using namespace localserver;
using namespace PROTO_SHOOTING;

struct Targets : testing::Test {
  static void SetUpTestSuite() { UseTables(); }
  // Twelve shots and 200 more fuel are enough for the five shots of a whole board, so the tests
  // meet a shortage only where they make one.
  Targets() {
    Do([&] {
      player.SetLevel(20);
      player.Tally("targets.shots", Period::Ever) = 12;
      player.Give({Fuel::Item(), 200});
    });
  }
  void Do(const std::function<void()>& work) {
    world.lobby.Do("a test", work);
    ann.Settle();
    ann.Forget();
  }
  TSM_SHOOTING_RESULT Board() {
    ann.Send(PROTO_CMD_TYPE::CMD_TYPE_SHOOTING, CM_SHOOTING_REQUEST);
    return ann.Await<TSM_SHOOTING_RESULT>();
  }
  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player player = world.lobby.Online().front();
};

TEST_F(Targets, EachShotBringsWhatTheBoardShowsAndTheFifthANewBoard) {
  TSM_SHOOTING_RESULT board = Board();
  ASSERT_EQ(board.target.size(), std::size_t(TargetRules::kTargets));
  EXPECT_EQ(board.shoot_count, 12u);
  for (int shot = 0; shot < 5; ++shot) {
    // Counts are kept by item and not by target, since several targets, or a target and the extra,
    // may bring the same item.
    std::map<std::uint32_t, std::int64_t> before;
    for (const TTarget& target : board.target) before[target.std_id] = player.Count(target.std_id);
    for (const TItemInfo& extra : board.extra_list) before[extra.item_id] = player.Count(extra.item_id);
    const std::int64_t fuel = player.Count(Fuel::Item());
    ann.Send(TCM_SHOOT{.count = 1});
    const auto update = ann.Await<TSM_TARGET_UPDATE>();
    EXPECT_EQ(player.Count(Fuel::Item()), fuel - 8);
    EXPECT_EQ(update.shoot_count, std::uint32_t(11 - shot));
    EXPECT_EQ(update.refresh != 0, shot == 4);
    ASSERT_FALSE(update.target_list.empty());
    std::map<std::uint32_t, std::int64_t> won;
    for (const TTarget& hit : update.target_list) {
      TTarget& shown = board.target.at(hit.idx);
      EXPECT_EQ(hit.std_id, shown.std_id);
      EXPECT_EQ(hit.item_count, shown.item_count);
      // The hit count is a running total, so only the new hits pay. A target with 3 items that
      // goes from 1 hit to 3 brings 3 * 2 = 6.
      won[hit.std_id] += std::int64_t(hit.item_count) * (hit.hit_count - shown.hit_count);
      // The board remembers this state, or the next shot would count the old hits again.
      shown = hit;
    }
    ASSERT_EQ(update.extra_list.size(), 1u);
    for (const TItemInfo& extra : update.extra_list) won[extra.item_id] += extra.item_count;
    for (const auto& [item, count] : won) EXPECT_EQ(player.Count(item), before[item] + count) << item;
  }
  // The new board arrives without a request after the fifth shot, with no hits on it.
  const auto next = ann.Await<TSM_SHOOTING_RESULT>();
  for (const TTarget& target : next.target) EXPECT_EQ(target.hit_count, 0u);
  EXPECT_EQ(next.log.size(), 8u);
  // Asking for entries later than the newest one known must bring an empty list, not the same
  // entries again.
  ann.Send(TCM_LOG_ADD{.log_time = next.log.back().time});
  EXPECT_TRUE(ann.Await<TSM_LOG_ADD>().log_list.empty());
}

TEST_F(Targets, ShootingNeedsShotsAndFuel) {
  const std::int64_t fuel = player.Count(Fuel::Item());
  // Twelve shots and the fuel for five are there, so it is the count itself that is refused in
  // both cases.
  for (const std::uint32_t count : {0u, 5u}) {
    ann.Send(TCM_SHOOT{.count = count});
    ann.Await<TSM_SEND_ERROR>();
  }
  Do([&] { player.Tally("targets.shots", Period::Ever) = 0; });
  ann.Send(TCM_SHOOT{.count = 1});
  ann.Await<TSM_SEND_ERROR>();
  EXPECT_EQ(player.Count(Fuel::Item()), fuel);
  Do([&] {
    player.Tally("targets.shots", Period::Ever) = 1;
    // This leaves 3 fuel where a shot costs 8. The one shot must still be there after the refusal.
    player.Pay({Fuel::Item(), fuel - 3});
  });
  ann.Send(TCM_SHOOT{.count = 1});
  ann.Await<TSM_SEND_ERROR>();
  EXPECT_EQ(player.Tally("targets.shots", Period::Ever), 1);
}

}  // namespace target_feature_test
