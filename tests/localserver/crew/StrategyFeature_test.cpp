/*
 * Plays a commander's skill tree as a client would, and checks both the server's answers and the
 * skills that reach a battle. The steps of the test build on each other: finished commanders bring
 * points, points buy skills on a page, and the chosen page decides what counts in a fight.
 * Requests go through Ask, which turns the outcome into an error number and leaves the answer to
 * be read afterwards. At the end, a new login must tell the same state.
 */
#include "localserver/battle/Fights.h"
#include "localserver/garage/Garage.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_COMMANDER.h"
#include "rules/crew/StrategyTree.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_commander.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"

#include <set>

namespace strategy_feature_test {  // named, since neighbouring tests use the same names for other records

using namespace localserver;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_COMMANDER;

constexpr std::uint32_t kPointsOfOne = 18;

struct Strategy : testing::Test {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player Her() { return world.lobby.Online().front(); }
  void SetUp() override {
    world.lobby.Do("a rise", [&] {
      Her().SetLevel(12);
      Her().Give({kGold, 1000});
    });
  }
  void Finish(int commander) {
    world.lobby.Do("a commander", [&] {
      Player player = Her();
      (*world.lobby.FindCheat("commander"))(player, {std::to_string(commander), "20", "10"});
    });
  }
  // The error number; 0 if the request was granted.
  template <class T> std::uint32_t Ask(T request) {
    // Settling first lets late messages arrive before they are forgotten, so an error found below
    // belongs to this request.
    ann.Settle();
    ann.Forget();
    ann.Send(std::move(request));
    ann.Settle();
    return ann.Received(CMD_TYPE_COMMANDER, SM_SEND_ERROR) ? ann.Await<TSM_SEND_ERROR>().error : 0;
  }
  std::uint32_t Learn(std::uint32_t id, std::uint32_t page = 1) {
    TCM_COMMANDER_SCIENCE_UNLOCK request;
    request.science.Make() = {.id = id, .page_idx = page, .level = 1};
    return Ask(request);
  }
  // The skills of the tree that count in the next battle.
  std::set<std::uint32_t> Fights() {
    std::set<std::uint32_t> skills;
    // Skills that aren't in the tree are left out. The result has the stdID of each skill, not its
    // row: row 2 appears as 4052.
    for (const auto& skill : SeatOf(Her(), Garage::Chosen(Her(), kKestrel), 0).vehicle.skills)
      if (StrategyTree::RowOf(skill.stdID)) skills.insert(skill.stdID);
    return skills;
  }
};

TEST_F(Strategy, PagesCanBeResetAndSwitched) {
  const auto points = [&] { return ann.Await<TSM_COMMANDER_UPDATE_SKILL>().point.front().left_point; };
  EXPECT_EQ(Learn(1), eRoom_ItemNotEnough) << "the first commander has no levels";
  Finish(1);
  EXPECT_EQ(points(), kPointsOfOne);
  EXPECT_EQ(Learn(4), eScience_Closed) << "two skills above open it";
  EXPECT_EQ(Learn(99), eRoom_NotForSale);
  EXPECT_EQ(Learn(1, 2), eRoom_NotForSale) << "not her page";
  EXPECT_EQ(Learn(1), 0u);
  EXPECT_EQ(ann.Await<TSM_COMMANDER_SCIENCE_UNLOCK>().point->left_point, kPointsOfOne - 2);
  EXPECT_EQ(Learn(1), eRoom_NotForSale);
  // Unlocking page 2 and resetting page 1 must together take 300 from this, so finishing, learning
  // and refused requests cost no gold.
  const std::int64_t gold = Her().Count(kGold);
  for (int commander = 2; commander <= 6; ++commander) Finish(commander);
  std::size_t all = 0;
  // The rows must come in an order where the skills above are learned first, or Learn answers
  // eScience_Closed, as it did for 4. Row 1 is counted, but she has it already.
  for (const StdCommanderSkill& row : GetMetaDataMap<StdCommanderSkill>())
    if (++all; row.ID != 1) {
      EXPECT_EQ(Learn(std::uint32_t(row.ID)), 0u) << row.ID;
    }
  // Six times 18 points are 108, and the 18 skills use up all of them.
  EXPECT_EQ(ann.Await<TSM_COMMANDER_SCIENCE_UNLOCK>().point->left_point, 0u)
      << "six commanders bring just what all of it costs";
  EXPECT_EQ(all, 18u);
  EXPECT_EQ(Fights().size(), all);

  EXPECT_EQ(Ask(TCM_COMMANDER_UNLOCK_PAGE{.page_idx = 3}), eRoom_NotForSale) << "one after the other";
  EXPECT_EQ(Ask(TCM_COMMANDER_CHOOSE_PAGE{.page_idx = 2}), eRoom_NotForSale);
  EXPECT_EQ(Ask(TCM_COMMANDER_UNLOCK_PAGE{.page_idx = 2}), 0u);
  EXPECT_EQ(ann.Await<TSM_COMMANDER_UNLOCK_PAGE>().point->left_point, 6 * kPointsOfOne) << "each page has all points";
  EXPECT_EQ(Ask(TCM_COMMANDER_CHOOSE_PAGE{.page_idx = 2}), 0u);
  // Page 1 keeps its skills, but they don't count while the empty page 2 is chosen.
  EXPECT_TRUE(Fights().empty());
  EXPECT_EQ(Learn(2, 2), 0u);
  EXPECT_EQ(Fights(), std::set<std::uint32_t>{4052});

  EXPECT_EQ(Ask(TCM_COMMANDER_RESET_PAGE{.page_idx = 1}), 0u);
  EXPECT_EQ(ann.Await<TSM_COMMANDER_RESET_PAGE>().point->left_point, 6 * kPointsOfOne);
  EXPECT_EQ(Ask(TCM_COMMANDER_RESET_PAGE{.page_idx = 1}), eRoom_NotForSale) << "nothing is learned there";
  EXPECT_EQ(gold - Her().Count(kGold), 200 + 100);
  EXPECT_EQ(Ask(TCM_COMMANDER_CHOOSE_PAGE{.page_idx = 1}), 0u);
  EXPECT_TRUE(Fights().empty());
  ann.Leave();
  ann.Login();
  ann.Enter();
  const auto list = ann.Await<TSM_COMMANDER_SCIENCE_LIST>();
  EXPECT_EQ(list.max_page, 2u);
  EXPECT_EQ(list.chosen_page, 1u);
  // Page 1 was reset, so just the skill on page 2 is left.
  ASSERT_EQ(list.unlock_list.size(), 1u);
  EXPECT_EQ(list.unlock_list[0].page_idx, 2u);
}

}  // namespace strategy_feature_test
