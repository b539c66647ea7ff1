/*
 * Checks how titles are earned, worn, shown under another look and lost. Titles come from counted
 * battles or from a finished week of scores; what a player wears is then read through WornBy,
 * ThemeOf and the data that other players and battle seats get. Requests go through the client
 * where a refusal matters, while direct calls run inside Do. A week ends here by moving the score
 * rows one period back.
 */
#include "localserver/social/Titles.h"

#include "localserver/activities/TaskCounts.h"
#include "localserver/battle/Fights.h"
#include "localserver/lobby/NeedRow.h"
#include "localserver/match/Scores.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ROLEABSTRACT.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"

namespace {

using namespace localserver;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_TITLE;

constexpr std::uint32_t kTried = 101, kWinner = 102, kForest = 124, kFace = 201, kOtherFace = 202, kRing = 301,
                        kRedHall = 40001, kFirstHall = 40000, kConfetti = 701;

struct TitlesTest : testing::Test {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  const Player player = world.lobby.Online().at(0);
  Titles& titles = world.lobby.Part<Titles>();

  // Forgets earlier messages before sending, so that an error found afterwards belongs to this
  // request, and settles again so that it has been handled.
  template <class T> void Ask(T request) {
    ann.Settle();
    ann.Forget();
    ann.Send(std::move(request));
    ann.Settle();
  }
  bool Has(std::uint32_t id) const { return std::ranges::count(titles.Of(player), id, &TTitleData::title_id) > 0; }
  // Hands a made-up result with one seat to TaskCounts, so no battle has to be played. Camp 0 is
  // the winner if won is true.
  void Fight(bool won) {
    BattleResult result{.winner = won ? 0u : 1u};
    auto& of = result.seats.emplace_back(BattleResult::Of{.role = player.Uid(), .orders = 5, .present = true});
    of.stats[BATTLEPROP::EBattleStatTree] = 3;
    of.report.stdVehicleID = 110024;
    world.lobby.Do("a battle", [&] { world.lobby.Part<TaskCounts>().Count(result); });
  }
};

TEST_F(TitlesTest, ABattleBringsOneThatOthersSee) {
  EXPECT_FALSE(Has(kTried));
  EXPECT_TRUE(Has(kFace)) << "everybody has it";
  Fight(true);
  world.lobby.Do("its end", [&] { EXPECT_TRUE(titles.GiveEarned(player)); });
  EXPECT_TRUE(Has(kTried));
  EXPECT_FALSE(Has(kWinner)) << "one victory isn't ten";

  // The zeros are empty places and are dropped. No hall is named, so the first hall is added,
  // which makes four titles.
  Ask(TCM_TITLE_EQUIP{.equip_list = {kTried, kFace, kRing, 0, 0, 0, 0}});
  EXPECT_EQ(ann.Await<TSM_TITLE>().equip_list, (std::vector<std::uint32_t>{kTried, kFace, kRing, kFirstHall}));
  LobbyClient ben(world, "Ben");
  ben.Send(PROTO_ROLEABSTRACT::TCM_ROLEABSTRACT_REQUEST{.RoleID = player.Uid()});
  const auto about = ben.Await<PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_REQUEST>();
  EXPECT_EQ(about.Abstract->title, kTried);
  EXPECT_EQ(about.Abstract->head_frame, kRing);
  // The seat in a battle must carry the same titles as the profile, including the hall that was
  // added.
  const SeatPlan seat = SeatOf(player, Garage::Chosen(player, 0), 0);
  EXPECT_EQ(seat.vehicle.titles->title_id, kTried);
  EXPECT_EQ(seat.player.titles.size(), 4u);
}

TEST_F(TitlesTest, PlayersCantWearTitlesOfOthers) {
  const auto before = titles.WornBy(player);
  // A list is refused as a whole: the last one contains a face she owns, yet nothing she wears
  // changes.
  for (const std::vector<std::uint32_t>& request :
       {std::vector{kTried}, {kFace, kOtherFace}, {99u}, {kFace, kConfetti}}) {
    Ask(TCM_TITLE_EQUIP{.equip_list = request});
    EXPECT_TRUE(ann.Received(CMD_TYPE_TITLE, SM_SEND_ERROR));
    EXPECT_EQ(titles.WornBy(player), before);
  }
  // Asking to unlock a title doesn't replace earning it.
  Ask(TCM_TITLE_UNLOCK{.title_id = {kTried, kConfetti}});
  EXPECT_FALSE(Has(kTried)) << "they haven't fought";
  Ask(TCM_TITLE_EQUIP{.equip_list = {kRedHall}});
  // This list names no hall, so the red one stays on. The first hall is for those who haven't
  // chosen another.
  Ask(TCM_TITLE_EQUIP{.equip_list = {kFace, 0}});
  EXPECT_EQ(titles.ThemeOf(player), kRedHall) << "there is always a hall";
}

TEST_F(TitlesTest, AnotherLookCostsGoldAndTheOwnOneNothing) {
  Ask(TCM_TITLE_EQUIP{.equip_list = {kFace}});
  // True if the server sent no error, which Ask makes sure can't be left over from an earlier
  // request.
  const auto look = [&](std::uint32_t title, std::uint32_t as) {
    Ask(TCM_TITLE_CHANGE_SHOW{.title_list = {{.title_id = title, .show_id = as}}});
    return !ann.Received(CMD_TYPE_TITLE, SM_SEND_ERROR);
  };
  world.lobby.Do("debts", [&] { player.Pay({kGold, player.Count(kGold)}); });
  EXPECT_FALSE(look(kFace, kOtherFace)) << "the player can't pay";
  // Enough for one change at 50 but not for two. The refusals that follow therefore have other
  // reasons than a lack of gold, and a charge for going back to the own look would show.
  world.lobby.Do("gold", [&] { player.Give({kGold, 60}); });
  const std::int64_t gold = player.Count(kGold);
  EXPECT_FALSE(look(kFace, kRing)) << "another kind";
  EXPECT_FALSE(look(kFace, 207)) << "not hers";
  EXPECT_FALSE(look(kFirstHall, kRedHall));
  EXPECT_TRUE(look(kFace, kOtherFace));
  EXPECT_EQ(player.Count(kGold), gold - 50);
  // WornBy gives the look in place of the title itself.
  EXPECT_EQ(titles.WornBy(player).front(), kOtherFace) << "others see the look that was paid for";
  EXPECT_TRUE(look(kFace, kFace));
  EXPECT_EQ(player.Count(kGold), gold - 50);
  EXPECT_EQ(titles.WornBy(player).front(), kFace);
}

TEST_F(TitlesTest, TheBestOfAWeekWearsItForTheNextOne) {
  Scores& scores = world.lobby.Part<Scores>();
  scores.Add(kTreesOfWeek, player.role, 20);
  // A weaker rival, so that 20 points win against 10.
  scores.Add(kTreesOfWeek, 99, 10);
  EXPECT_FALSE(Has(kForest)) << "the week isn't over";
  // The week of these scores is now the last one, which is when its best player has the title.
  player.db.Run("UPDATE score SET period = period - 1");
  const auto all = titles.Of(player);
  const auto title = std::ranges::find(all, kForest, &TTitleData::title_id);
  ASSERT_NE(title, all.end());
  const std::int64_t left = std::int64_t(title->expire) - Clock::UnixTime();
  // It lasts for the rest of the present week, so up to seven days, and ends on a Monday: tm_wday
  // counts from Sunday as 0.
  EXPECT_TRUE(left > 0 && left <= 7 * 86400) << left;
  EXPECT_EQ(Clock::LocalDate(std::int64_t(title->expire)).tm_wday, 1);
  world.lobby.Do("a title of her own", [&] {
    titles.Give(player, NeedRow<StdTitle>(kTried));
    titles.Wear(player, {kTried});
  });
  // Worn alone and with a face, the title of the week comes first both times.
  for (const std::vector<std::uint32_t>& worn : {std::vector{kForest}, {kForest, kFace}}) {
    world.lobby.Do("wear it", [&] { titles.Wear(player, worn); });
    EXPECT_EQ(titles.WornBy(player).front(), kForest);
  }
  // The scores are now two weeks old and the title has run out. Her own title was remembered
  // beneath it, and the face from the last list stays.
  player.db.Run("UPDATE score SET period = period - 1");
  EXPECT_EQ(titles.WornBy(player), (std::vector{kTried, kFace, kFirstHall})) << "her own one again";
}

}  // namespace
