/*
 * Tests commanders from four sides: how often promotions succeed, which requests are refused, what
 * survives a killed server, and how much finished commanders improve a vehicle. The first two
 * tests send requests to a world in the same process and compare replies with item counts. The
 * third runs the server in a child process and compares its last report with the database reopened
 * by the parent. The last needs no world and works on published tables alone.
 */
#include "protocol/PROTO_COMMANDER.h"
#include "protocol/PROTO_EXCHANGE.h"
#include "rules/crew/CommanderRules.h"
#include "rules/growth/VehicleSetup.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_commander.h"
#include "tables/store.h"
#include "tests/rig/BattleGain.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/TempFolder.h"

#include <sys/wait.h>
#include <unistd.h>

#include <cmath>
#include <csignal>
#include <map>

namespace commander_feature_test {  // named, since neighbouring tests use the same names for other records

using namespace localserver;
using namespace PROTO_COMMANDER;

constexpr std::uint32_t kMedal = 8101, kLetter = 8102, kBriefing = 16211, kMemoirs = 16215;

// The number of medals tells the server how many boosts are wanted; the price is worked out there.
// The count is narrowed to 32 bits, which still holds the 4,000,000,000 used below.
TCM_COMMANDER_RANK_UP Promotion(std::uint32_t commander, std::int64_t medals) {
  TCM_COMMANDER_RANK_UP request{.commanderID = commander};
  request.item.Make() = {.ItemID = kMedal, .ItemCount = std::uint32_t(medals)};
  return request;
}

TEST(CommanderFeature, PromotionsSucceedAsOftenAsTheScreenSays) {
  constexpr int kPromotions = 10000;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  Player player = world.lobby.Online().front();
  world.lobby.Do("a rise", [&] {
    player.SetLevel(8);
    player.Give({kMedal, 400000});
  });
  ann.Settle();
  ann.Forget();
  const auto& row = *GetMetaData<StdCommander>(1);
  // For each group, expected sums the chances p of its attempts, and spread sums p * (1 - p), the
  // variance of the number of successes.
  struct Tries {
    int all = 0, good = 0;
    double expected = 0, spread = 0;
  };
  std::map<std::string, Tries> tries;
  // Kept by hand along with the requests and compared once at the end, so a single wrong charge
  // anywhere shows up.
  std::int64_t medals = player.Count(kMedal);
  for (int i = 0; i < kPromotions; ++i) {
    // Walks through all 60 pairs of rank 0 to 9 and 0 to 5 failures before the boosts change. For
    // i = 137 this gives rank 7, 1 failure and, from 137 / 60, 2 boosts if the step allows that
    // many.
    const int rank = i % 10, failed = i / 10 % 6;
    const auto* step = CommanderRules::NextRank(row, rank);
    ASSERT_TRUE(step);
    const int boosts = i / 60 % (step->Upgradeid_upmax + 1);
    // Sets the starting point straight in the table, so each attempt is independent of how the
    // previous one ended.
    player.db.Run("UPDATE commander SET rank = ?, failed = ? WHERE role = ?", rank, failed, player.role);
    const ItemCount price = CommanderRules::MedalsFor(*step, boosts);
    ann.Send(Promotion(1, price.count));
    const auto message = ann.Await<TSM_COMMANDER_UPDATE>();
    const bool good = message.rank_up == ECOMMANDER_RANKUP_SUCCESS;
    // A success adds one rank and clears the failures; a failure keeps the rank and adds one to
    // them.
    ASSERT_EQ(message.commander->rank, std::uint32_t(rank + good));
    ASSERT_EQ(message.commander->failed, good ? 0u : std::uint32_t(failed + 1));
    // The price is due whether or not the promotion succeeds.
    medals -= price.count;
    const double chance =
        CommanderRules::ChanceOf(*step, boosts, std::uint32_t(failed)) / double(CommanderRules::kCertain);
    if (failed >= int(CommanderRules::kMaxFailed)) {
      ASSERT_TRUE(good) << "it was certain";
    }
    // Each attempt counts in four groups, so a chance that is wrong for one rank or one number of
    // boosts can't hide in a correct total.
    for (const std::string& group :
         {Format("rank {0}", rank), Format("{0} boosts", boosts), Format("{0} failures", failed), std::string("all")}) {
      Tries& of = tries[group];
      ++of.all;
      of.good += good;
      of.expected += chance;
      of.spread += chance * (1 - chance);
    }
    // Keeps the client's list of messages from growing over 10,000 attempts.
    if (i % 500 == 0) ann.Forget();
  }
  EXPECT_EQ(player.Count(kMedal), medals);
  // Allows four standard deviations. With 1,000 attempts at a chance of 0.5 the spread is 250, its
  // root 15.8, and the count may be off by 63.7. Where success is certain the spread is 0, and the
  // half only absorbs rounding.
  for (const auto& [group, of] : tries)
    EXPECT_NEAR(of.good, of.expected, 4 * std::sqrt(of.spread) + 0.5) << group << ", of " << of.all;
  std::printf("%d promotions: %d succeeded, %.1f were to be expected\n", tries["all"].all, tries["all"].good,
              tries["all"].expected);
}

TEST(CommanderFeature, RefusesInvalidRequests) {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  Player player = world.lobby.Online().front();
  const auto refused = [&](auto request) {
    ann.Send(std::move(request));
    return ann.Await<TSM_SEND_ERROR>().error;
  };
  refused(Promotion(1, 2));  // below the rank that unlocks the feature
  world.lobby.Do("a rise", [&] {
    player.SetLevel(8);
    player.Give({{kMedal, 5}, {kBriefing, 300}, {kMemoirs, 20}, {kLetter, 45}});
  });
  ann.Settle();
  ann.Forget();
  EXPECT_EQ(refused(Promotion(2, 2)), eRoom_NotForSale) << "not their";
  auto other = Promotion(1, 2);
  other.item.Make().ItemID = 1000;
  EXPECT_EQ(refused(other), eRoom_NotForSale);
  // Zero medals means no boosts. The price is 2, so 5 medals become 3.
  ann.Send(Promotion(1, 0));  // the server charges the right price, whatever the client sends
  EXPECT_EQ(ann.Await<TSM_COMMANDER_UPDATE>().commander->rank, 1u);
  EXPECT_EQ(player.Count(kMedal), 3);
  // The huge number is cut down to the price with all boosts. That price is above the 3 medals
  // left, so nothing is taken.
  EXPECT_EQ(refused(Promotion(1, 4000000000)), eRoom_ItemNotEnough)
      << "no more than there are boosts for, but they haven't got four";
  EXPECT_EQ(player.Count(kMedal), 3);

  EXPECT_EQ(refused(TCM_COMMANDER_LEVEL_UP{.commanderID = 1, .item_list = {{kMedal, 1}}}), eRoom_NotForSale);
  // Five briefings are worth 500 points: 180 lead to level 2, 300 more to level 3, and 20 remain.
  ann.Send(TCM_COMMANDER_LEVEL_UP{.commanderID = 1, .item_list = {{kBriefing, 5}}});
  const auto taught = *ann.Await<TSM_COMMANDER_UPDATE>().commander;
  EXPECT_EQ(taught.level, 3u);  // 180 + 300
  EXPECT_EQ(taught.cur_exp, 20u);
  // Far more is offered than level 20 needs. Twelve of the 20 memoirs are enough, so 8 remain and
  // none of the 290 briefings is used.
  ann.Send(TCM_COMMANDER_LEVEL_UP{.commanderID = 1, .item_list = {{kMemoirs, 20}, {kBriefing, 290}}});
  EXPECT_EQ(ann.Await<TSM_COMMANDER_UPDATE>().commander->level, 20u);
  EXPECT_EQ(player.Count(kMemoirs), 8) << "23,440 points";
  EXPECT_EQ(player.Count(kBriefing), 295);
  EXPECT_EQ(refused(TCM_COMMANDER_LEVEL_UP{.commanderID = 1, .item_list = {{kBriefing, 1}}}), eGarage_Highest);

  // Letters buy a second commander, who takes the free second post; buying the same commander again gives medals.
  ann.Send(PROTO_EXCHANGE::TCM_SYNTHESIS{.synthesis_id = 4002, .synthesis_num = 2});
  EXPECT_EQ(ann.Await<TSM_COMMANDER_UPDATE>().commander->stdID, 2u);
  EXPECT_EQ(ann.Await<TSM_COMMANDER_SET_UPDATE>().commandersecList, std::vector<std::uint32_t>{2});
  ann.Settle();
  EXPECT_EQ(player.Count(kLetter), 5);
  EXPECT_EQ(player.Count(kMedal), 23);
  // Writes the posts as chief and second, with 0 for an empty second post, so that each
  // expectation below fits in one string.
  const auto posts = [&](TCM_COMMANDER_SET request) {
    ann.Send(std::move(request));
    const auto message = ann.Await<TSM_COMMANDER_SET_UPDATE>();
    return Format("{0} {1}", message.cur_commanderID,
                  message.commandersecList.empty() ? 0u : message.commandersecList.front());
  };
  EXPECT_EQ(posts({.commanderID = 2}), "2 1") << "the chief and the second one change places";
  // An entry holds a commander and whether to post them. Commander 1 is already second, so 1
  // changes nothing here, and 0 on the next line clears the post.
  EXPECT_EQ(posts({.setList = {{1, 1}}}), "2 1");
  EXPECT_EQ(posts({.setList = {{1, 0}}}), "2 0");
  EXPECT_EQ(posts({.setList = {{2, 1}}}), "2 0") << "there is always a chief";
  EXPECT_EQ(refused(TCM_COMMANDER_SET{.setList = {{1, 1}, {2, 1}}}), eRoom_TooMuch);
  // The change of chief would be valid by itself, but the unknown commander in the list refuses
  // all of it. The new log-in below shows that the chief is still 2.
  EXPECT_EQ(refused(TCM_COMMANDER_SET{.commanderID = 1, .setList = {{3, 1}}}), eRoom_NotForSale);
  ann.Leave();
  ann.Login();
  ann.Enter();
  const auto list = ann.Await<TSM_COMMANDER_LIST>();
  EXPECT_EQ(list.commander_list.size(), 2u);
  EXPECT_EQ(list.cur_commanderID, 2u) << "a refused request changes nothing";
}

// After the server is killed, its database has the last promotion that the client was told of, and at most one more,
// whose price and result must both be stored.
TEST(CommanderFeature, KilledWhilePromotingLosesNeitherMedalsNorRank) {
  // Goes through the pipe as raw bytes, which works because both ends are the same program after
  // fork. It is small enough for a pipe to write it whole, so a kill leaves no half record.
  struct State {
    std::uint32_t rank = 0, failed = 0;
    std::int64_t medals = 0;
  };
  // Shared by all rounds, so each one continues from what the last kill left.
  const TempFolder folder("commander");
  // Hides the system call of the same name, hence ::read further down.
  const auto read = [](const Player& player) {
    const auto [rank, failed] = *player.db.First<std::uint32_t, std::uint32_t>(
        "SELECT rank, failed FROM commander WHERE role = ? AND id = 1", player.role);
    return State{rank, failed, player.Count(kMedal)};
  };
  int promotions = 0;
  for (int round = 0; round < 8; ++round) {
    int pipes[2];
    ASSERT_EQ(pipe(pipes), 0);
    const pid_t child = fork();
    if (child == 0) {
      World world(std::make_shared<IoLoop>(), {.state = folder});
      LobbyClient ann(world, "Ann");
      const Player player = world.lobby.Online().front();
      const auto begin = [&] {
        world.lobby.Do("from the beginning", [&] {
          player.SetLevel(8);
          player.Give({kMedal, 1000});
          player.db.Run("UPDATE commander SET rank = 0, failed = 0 WHERE role = ?", player.role);
        });
      };
      // Later rounds must not start over, or they would wipe out the state that the kill left
      // behind.
      if (round == 0) begin();
      ann.Settle();
      ann.Forget();  // ignores the message about the first commander
      // Reports the stored state before every new request, so the last report in the pipe is what
      // the client knew when it was killed. The loop has no way out, which keeps the child from
      // running into the parent's half of the test.
      for (State now = read(player);; now = read(player)) {
        if (write(pipes[1], &now, sizeof now) != sizeof now) _exit(1);
        // No rank is left to ask for, so the child waits for the kill.
        if (now.rank >= 10) pause();
        ann.Send(Promotion(1, 0));
        ann.Await<TSM_COMMANDER_UPDATE>();
      }
    }
    // While the parent held this end open, reading after the child's death would wait forever
    // instead of meeting the end of the pipe.
    close(pipes[1]);
    State message;
    // Waits for the first report, so that the kill can't fall into the start of the server.
    ASSERT_EQ(::read(pipes[0], &message, sizeof message), ssize_t(sizeof message));
    // From 300 microseconds in round 0 to 5,200 in round 7, so the kills hit different moments of
    // a promotion.
    usleep(useconds_t(300 + 700 * round));
    kill(child, SIGKILL);
    // The child must be gone before the parent opens the same folder. Its reports stay readable in
    // the pipe, and each read below overwrites message until the last one is left.
    waitpid(child, nullptr, 0);
    while (::read(pipes[0], &message, sizeof message) == ssize_t(sizeof message)) ++promotions;
    close(pipes[0]);
    World world(std::make_shared<IoLoop>(), {.state = folder});
    const State kept = read(world.lobby.Of(1));
    // Equal medals mean that no further promotion was stored, so rank and failures must be as
    // reported.
    if (kept.medals == message.medals) {
      EXPECT_EQ(kept.rank, message.rank);
      EXPECT_EQ(kept.failed, message.failed);
    } else {
      const auto* step = CommanderRules::NextRank(*GetMetaData<StdCommander>(1), int(message.rank));
      ASSERT_TRUE(step);
      EXPECT_EQ(kept.medals, message.medals - step->Upgrade_count);
      // With rank 3 and 2 failures reported, a success stores 4 and 0, sum 4, and a failure stores
      // 3 and 3, sum 6.
      EXPECT_EQ(kept.rank + kept.failed,
                kept.rank > message.rank ? message.rank + 1 : message.rank + message.failed + 1);
    }
    // Leaves the next round ranks to climb and medals to pay with.
    world.lobby.Do("down again", [&] {
      if (kept.rank >= 6) world.db.Run("UPDATE commander SET rank = 0, failed = 0");
      world.lobby.Of(1).Give({kMedal, 100});
    });
  }
  // More reports than rounds, beyond the first of each, prove that the kills came after some
  // promotions had gone through.
  EXPECT_GT(promotions, 8);
}

// Upgrade budget: a commander may improve each value by 1 % at most.
TEST(CommanderFeature, FinishedCommandersKeepToTheirBudget) {
  // The path is relative, so the test has to run from the folder that contains build.
  TableSet::Publish(std::make_unique<TableSet>("build/data/tables"));
  const VehicleSetup alone = FactorySetup(110024);
  const auto record = [](const StdCommander& row, std::uint32_t status) {
    return TCommander{.stdID = std::uint32_t(row.commanderid),
                      .level = std::uint32_t(row.max_level),
                      .rank = std::uint32_t(row.max_stage),
                      .status = status};
  };
  double most = 1;
  // Goes through ordered pairs, so each two commanders are tried both ways round, as chief and as
  // second.
  for (const StdCommander& chief : GetMetaDataMap<StdCommander>())
    for (const StdCommander& second : GetMetaDataMap<StdCommander>()) {
      if (&chief == &second) continue;
      VehicleSetup led = alone;
      led.All<TCommander>() = {record(chief, CommanderRules::kChief), record(second, CommanderRules::kSecond)};
      const auto ratio = [&](std::uint32_t property, int slot) { return BattleGain(led, alone, property, slot); };
      for (const std::uint32_t property : {1u, 3u, 6u, 8u, 10u, 182u}) {
        EXPECT_LE(ratio(property, 0), 1.011) << property << ", " << chief.commanderid << " and " << second.commanderid;
        most = std::max(most, ratio(property, 0));
      }
      // Damage gain divided by the gain in reload time: 1.005 / 0.995 is about 1.010 and passes,
      // although neither value shows it alone.
      EXPECT_LE(ratio(501, 1) / ratio(506, 1), 1.011)
          << "damage a second, " << chief.commanderid << " and " << second.commanderid;
    }
  // Without this, commanders with no effect at all would pass every limit above.
  EXPECT_GT(most, 1.009);
}

}  // namespace commander_feature_test
