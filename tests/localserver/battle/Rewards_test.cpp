/*
 * Checks what a battle pays and what it leaves behind: money, experience, items, ladder points,
 * rankings and profiles. Begin starts a battle of Ann and Bob in a server held in memory, Ended
 * finishes it and returns the report on one seat, and the tests compare that with what the
 * database or the lobby's clients then show. Between the two calls, tests set seat values directly
 * to create a case. Results that are paid later, on a retry or after all have left, need a stepped
 * clock and calls of Turn.
 */
#include "base/Files.h"
#include "base/Format.h"
#include "base/Guard.h"
#include "localserver/activities/Seasons.h"
#include "localserver/battle/Buffs.h"
#include "localserver/battle/Earnings.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/Opponents.h"
#include "localserver/battle/Score.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/economy/Cards.h"
#include "localserver/garage/Garage.h"
#include "localserver/garage/Loans.h"
#include "localserver/match/BestTimes.h"
#include "localserver/match/Ladder.h"
#include "protocol/PROTO_ARENA_LOADING.h"
#include "protocol/PROTO_CAREER.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_DOUBLE_REWARD.h"
#include "protocol/PROTO_FRAME_SyncAction.h"
#include "protocol/PROTO_RANK.h"
#include "protocol/PROTO_REPORT.h"
#include "protocol/PROTO_ROLEABSTRACT.h"
#include "protocol/PROTO_SHARE.h"
#include "protocol/access.h"
#include "rules/battle/BattleRewards.h"
#include "tests/localserver/battle/TestBattle.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"

#include <cctype>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <set>
#include <string_view>

using namespace localserver;
using namespace BATTLEPROP;
using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_CMD_TYPE;
using PROTO_ITEMPACK::CurrencyType_Exp, PROTO_ITEMPACK::CurrencyType_Silver;

namespace {

// The world is declared before the two clients that use it, so it is built first and destroyed
// last.
struct Rewards : testing::Test {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"}, bob{world, "Bob"};
  // Looks the role up by name at each call. The name must exist, as a missing row is dereferenced.
  Player Of(const char* name) {
    return world.lobby.Of(*world.db.First<RoleId>("SELECT id FROM role WHERE name = ?", name));
  }

  // Ann's score on the ladder
  std::int64_t Score() { return world.lobby.Part<Ladder>().ScoreOf(Of("Ann"), Ladder::kAlone); }
  void SetScore(int score) {
    world.lobby.Do("a season", [&] { world.lobby.Part<Ladder>().Change(Of("Ann"), Ladder::kAlone, score); });
  }

  // Ann and Bob fight each other, each with one opponent vehicle on their side. Both count as active.
  struct Fight {
    Battles& battles;
    const std::string id;
    // Initialised after id because it is declared after it; the other order would look up a battle
    // with an unfinished id.
    Battle& battle = *battles.Find(id);
    // The connections to the battle, not the lobby clients of the same names in the fixture.
    TestBattle::Player ann, bob;
    Seat &annsSeat, &bobsSeat;
    Fight(Fights& fights, BattlePlan plan, const std::string& annsRole, const std::string& bobsRole)
        : battles(fights.battles),
          id(fights.Start(std::move(plan))),
          annsSeat(*battle.SeatOf(annsRole)),
          bobsSeat(*battle.SeatOf(bobsRole)) {
      for (const auto& [seat, client] : {std::pair(&annsSeat, &ann), std::pair(&bobsSeat, &bob)}) {
        battle.Enter(*seat, *client);
        battle.Receive(*seat, MessageObject::New(CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::CM_SCENE_LOAD_OVER),
                       *client);
        // Set directly in place of real orders. Tests of idle players lower it to 2 or 0.
        seat->orders = 5;
      }
      // Both report ready only after both have loaded, and then the battle has to be running.
      battle.Receive(annsSeat, MessageObject::New(CMD_TYPE_ARENA_ACTION, PROTO_FRAME_SyncAction::CM_FRAME_PREPARE),
                     ann);
      battle.Receive(bobsSeat, MessageObject::New(CMD_TYPE_ARENA_ACTION, PROTO_FRAME_SyncAction::CM_FRAME_PREPARE),
                     bob);
      EXPECT_TRUE(battle.Running());
    }
    // The connections are destroyed with the Fight, so the seats have to let go of them first. If
    // the battle is gone already, its references are dead and mustn't be touched.
    ~Fight() {
      if (!battles.Find(id)) return;  // it was over, and has been deleted since
      battle.Leave(annsSeat, ann);
      battle.Leave(bobsSeat, bob);
    }
    const TRoleReport& Report(const TSM_BATTLE_REPORT& report, const Seat& seat) const {
      // Seat ids begin at 1, the reports at 0.
      return report.reports[seat.id - 1];
    }
  };
  Fight Begin(BattlePlan plan = {}, std::uint32_t vehicle = 110024) {
    for (const std::string& role : {Of("Ann").Uid(), Of("Bob").Uid(), std::string(), std::string()}) {
      // The camp comes from the number of seats before the new one is added: Ann 0, Bob 1, then an
      // opponent on each side.
      plan.seats.push_back({.role = role, .camp = std::uint32_t(plan.seats.size() % 2), .vehicle = VehicleOf(vehicle)});
      plan.seats.back().player.rankScore = plan.seats.back().camp == 0 ? 1200 : 200;
    }
    // The braces build the Fight in its final place. A copy would run the destructor an extra
    // time, and both players would leave the battle at once.
    return {world.lobby.Part<Fights>(), std::move(plan), Of("Ann").Uid(), Of("Bob").Uid()};
  }
  // Ends the battle, and returns its report about a seat.
  TRoleReport Ended(Fight& fight, const Seat& seat, std::uint32_t winner) {
    fight.battle.End(winner, EBattleWinReasonDefaultKillCount);
    // Read from Bob's connection, so it also works in the tests in which Ann leaves early.
    return fight.Report(fight.bob.Last<TSM_BATTLE_REPORT>(), seat);
  }
};

}  // namespace

// Or a modified game could lose a battle each second, for as many finds as others get in an evening.
TEST_F(Rewards, WhoFallsAtTheStartAndLosesFindsNothing) {
  for (const bool falls : {false, true}) {
    Fight fight = Begin();
    // Who falls is their own attacker.
    fight.battle.Kill(fight.bobsSeat, falls ? fight.bobsSeat : fight.annsSeat);
    // Destroyed by Ann, Bob still finds something although he loses; after a fall he gets nothing.
    EXPECT_EQ(Ended(fight, fight.bobsSeat, fight.annsSeat.camp).itemRewards.empty(), falls);
  }
}

// Or a modified game could begin the next battle as soon as it is destroyed, again and again.
TEST_F(Rewards, WhoLeavesAfterTheirDestructionIsntPaidForMoreBattlesThanOthersCanFight) {
  Clock::Stepped clock;
  // Tells in how many of the battles Ann got experience, when one begins each given number of
  // seconds.
  const auto paid = [&](int battles, double seconds, bool leaves) {
    int count = 0;
    for (int i = 0; i < battles; ++i) {
      Fight fight = Begin();
      // Without a return, her destruction ends the battle for Ann, and she may leave it.
      fight.battle.relives = false;
      fight.battle.Kill(fight.annsSeat, fight.bobsSeat);
      if (leaves) world.lobby.Part<Fights>().battles.Leave(Of("Ann").Uid());
      count += TotalOf(*Ended(fight, fight.annsSeat, 0).exp) > 0;
      clock.Advance(seconds);
    }
    return count;
  };
  // One battle in two and a half minutes is a usual pace, so all thirty pay.
  EXPECT_EQ(paid(30, 150, true), 30);
  // Faster still, but she stays to the end, so there is no limit.
  EXPECT_EQ(paid(60, 60, false), 60);
  // A hundred battles of 36 seconds make an hour, and no more than half of them may pay.
  EXPECT_LE(paid(100, 36, true), 50) << "in an hour";
}

TEST_F(Rewards, BothGetTheSameReportAndTheirRewardsOnce) {
  const std::int64_t before[] = {Of("Ann").Count(kSilver), Of("Bob").Count(kSilver)};
  Fight fight = Begin();
  // Far more than Bob has, so it also destroys him.
  fight.battle.Hurt(fight.bobsSeat, fight.annsSeat, 100000, eDamage_BaoJi, {.equipType = 1, .weaponId = 20001});
  fight.battle.End(fight.annsSeat.camp, EBattleWinReasonDefaultKillCount);
  // The second call must neither pay again nor change the report.
  fight.battle.End(fight.annsSeat.camp, EBattleWinReasonDefaultKillCount);

  auto report = fight.ann.Last<TSM_BATTLE_REPORT>(), bobsReport = fight.bob.Last<TSM_BATTLE_REPORT>();
  // Compares all fields of both reports as text.
  EXPECT_EQ(proto::Describe(report), proto::Describe(bobsReport));
  const TRoleReport &anns = fight.Report(report, fight.annsSeat), &bobs = fight.Report(report, fight.bobsSeat);
  EXPECT_EQ(anns.mvp, 1u);
  // One part for the victory itself and one for the first victory of the day.
  ASSERT_EQ(anns.exp->bonus.size(), 2u);
  EXPECT_EQ(anns.exp->bonus[0].name, kVictoryPart);
  EXPECT_EQ(anns.exp->bonus[1].name, "ID_BattleFirstVictory");
  EXPECT_EQ(anns.itemRewards.size(), 2u);
  EXPECT_EQ(bobs.itemRewards.size(), 1u);
  EXPECT_GT(bobs.exp->base, 0u);
  EXPECT_LT(bobs.exp->base * 4, anns.exp->base) << "effort counts";
  EXPECT_EQ(bobs.exp->stat, 0u);
  constexpr std::int64_t kSecondRank = 10000;  // reward of the rank that Ann reaches with this experience
  EXPECT_EQ(Of("Ann").Count(kSilver) - before[0], TotalOf(*anns.gold) + kSecondRank);
  // The first 400 points were used up by the rise to the second rank, so the balance lacks them.
  EXPECT_EQ(Of("Ann").Count(MoneyItem(CurrencyType_Exp)), TotalOf(*anns.exp) - 400);
  EXPECT_EQ(Of("Bob").Count(kSilver) - before[1], TotalOf(*bobs.gold));
  // Bob earns too little to rise, so all of his experience is still there.
  EXPECT_EQ(Of("Bob").Count(MoneyItem(CurrencyType_Exp)), TotalOf(*bobs.exp));
  // Ann and Bob begin with six pieces of item 1002, which aren't a reward of this battle.
  const auto hadAtFirst = [](std::uint32_t item) { return item == 1002 ? 6 : 0; };  // data/server/start.tsv
  for (const TItemReward& item : bobs.itemRewards)
    EXPECT_EQ(Of("Bob").Count(item.itemId) - hadAtFirst(item.itemId), item.count);
  // The third seat is Ann's fellow opponent: reported under a made-up id, and without pay.
  const TRoleReport& other = report.reports[2];
  EXPECT_TRUE(other.ai);
  EXPECT_EQ(other.roleID, "ai3");
  EXPECT_EQ(other.gold->base, 0u);
}

TEST_F(Rewards, CrewsFindSomethingToLearnFromAndABadge) {
  constexpr std::uint32_t kRankOfCrews = 5, kBadge = 6101;
  Of("Ann").SetLevel(kRankOfCrews);
  Fight fight = Begin();
  fight.battle.End(fight.annsSeat.camp, EBattleWinReasonDefaultKillCount);
  const auto report = fight.ann.Last<TSM_BATTLE_REPORT>();
  // Counts the seat's rewards with an id from first to last, both included.
  const auto found = [&](const Seat& seat, std::uint32_t first, std::uint32_t last) {
    return std::ranges::count_if(fight.Report(report, seat).itemRewards,
                                 [=](const TItemReward& one) { return one.itemId >= first && one.itemId <= last; });
  };
  EXPECT_EQ(found(fight.annsSeat, 16001, 16005), 1);
  EXPECT_EQ(found(fight.annsSeat, kBadge, kBadge), 1);
  // Bob kept his first rank, so neither kind may appear in his report.
  EXPECT_EQ(found(fight.bobsSeat, 16001, 16005) + found(fight.bobsSeat, kBadge, kBadge), 0)
      << "their rank has no crew yet";
}

// The first battles in it pay more. Other players' battles in the same vehicle don't count.
TEST_F(Rewards, AGoldenVehicleBringsMoreAtFirst) {
  using namespace PROTO_DOUBLE_REWARD;
  constexpr std::uint32_t kOriole = 110050;
  const auto left = [&] {
    ann.Send(TCM_DOUBLE_VEHICLE{.vehicle_id = kOriole});
    return ann.Await<TSM_DOUBLE_VEHICLE>().double_list;
  };
  // Gives 0 if the report has no such entry, so that battles with and without the bonus can be
  // compared alike.
  const auto bonus = [](const TCurrencyReward& money) {
    const auto found = std::ranges::find(money.bonus, "ID_VehicleAddReward", &TBonus::name);
    return found == money.bonus.end() ? 0u : found->amount;
  };
  ASSERT_EQ(left().size(), 2u);
  // The list names silver first and experience second, each with the battles that are left.
  const std::uint32_t silver = left()[0].max_count, experience = left()[1].max_count;
  // One battle more than silver has, to see the bonus end.
  for (std::uint32_t battle = 1; battle <= silver + 1; ++battle) {
    Fight fight = Begin({}, kOriole);
    const TRoleReport report = Ended(fight, fight.annsSeat, 0);
    // The bonus equals the pay without bonuses, so it doubles it.
    EXPECT_EQ(bonus(*report.gold), battle <= silver ? WithoutBonuses(*report.gold) : 0) << battle;
    EXPECT_EQ(bonus(*report.exp), battle <= experience ? WithoutBonuses(*report.exp) : 0) << battle;
  }
  // The bonus for experience must have run out by now too.
  EXPECT_TRUE(left().empty());
}

TEST_F(Rewards, ALoanEndsAfterItsLastBattle) {
  constexpr std::uint32_t kMayfly = 110070;
  const Player player = Of("Ann");
  // Lent for two battles, with no time limit.
  world.lobby.Do("a find", [&] { Garage::Lend(player, kMayfly, 0, 2); });
  for (const std::uint32_t left : {1u, 0u}) {
    // The second battle is begun in another vehicle, but having driven the borrowed one in it is
    // enough to use it up.
    Fight fight = Begin({}, left ? kMayfly : 110024);
    fight.annsSeat.driven.insert(kMayfly);  // Ann may have changed vehicles during the battle
    Ended(fight, fight.annsSeat, 0);
    const auto owned = Garage::Find(player, kMayfly);
    ASSERT_TRUE(owned) << "it stays until its player has seen that it is over";
    EXPECT_EQ(owned->uses, left);
    // An end date is set only when the last battle is used up.
    EXPECT_EQ(owned->due != 0, left == 0);
  }
  world.lobby.Do("a find for days and for battles", [&] { Garage::Lend(player, kMayfly, 3600, 1); });
  Fight fight = Begin({}, kMayfly);
  Ended(fight, fight.annsSeat, 0);
  EXPECT_EQ(Garage::Chosen(player, kMayfly).uses, 1u) << "battles only count once the time is over";
  Clock::Stepped clock;
  // The loan has two seconds left, the battle begins within them, and it ends two seconds after
  // them.
  world.lobby.Do("the last minute", [&] { Garage::SetLoan(player, kMayfly, std::uint32_t(Clock::UnixTime()) + 2, 1); });
  Fight last = Begin({}, kMayfly);
  clock.Advance(4);
  ann.Settle();
  Ended(last, last.annsSeat, 0);
  ann.Settle();
  EXPECT_EQ(Garage::Chosen(player, kMayfly).uses, 1u) << "the battle began within the time";
}

TEST_F(Rewards, AreAlsoGivenToDisconnectedPlayers) {
  Fight fight = Begin();
  const std::int64_t before = Of("Bob").Count(kSilver);
  // Bob leaves the battle and then the lobby, so no connection of his is left to receive anything.
  fight.battle.Leave(fight.bobsSeat, fight.bob);
  bob.Leave();
  bob.Settle();
  fight.battle.End(fight.bobsSeat.camp, EBattleWinReasonDefaultKillCount);
  const auto report = fight.ann.Last<TSM_BATTLE_REPORT>();
  // Bob can't receive the report, so it is read from Ann's.
  const std::int64_t earned = TotalOf(*fight.Report(report, fight.bobsSeat).gold);
  EXPECT_GT(earned, 0);
  EXPECT_EQ(Of("Bob").Count(kSilver), before + earned);
  bob.Login();
  bob.Enter();
  // At the next login, the balance already contains what was earned meanwhile.
  EXPECT_EQ(bob.Await<PROTO_ROLE::TSM_ROLE_INFO>().RoleInfo->Silver, before + earned);
}

TEST_F(Rewards, ABattleThatAllHaveLeftPaysForWhatWasFought) {
  Clock::Stepped clock;
  const std::int64_t before = Of("Ann").Count(kSilver);
  {
    Fight fight = Begin();
    fight.battle.Hurt(fight.bobsSeat, fight.annsSeat, 2000, eDamage_Normal);
    // A minute in the battle, given in frames.
    fight.annsSeat.there = 60 * Battle::kFramesPerSecond;
    ann.Turn();
  }
  // Both left when the Fight was destroyed. Within these 150 seconds the server must give up
  // waiting for them, end the battle by itself and pay.
  for (int i = 0; i < 30; ++i) {
    clock.Advance(5);
    ann.Turn();
  }
  EXPECT_EQ(world.lobby.Part<Fights>().battles.Of(Of("Ann").Uid()), nullptr);
  EXPECT_GT(Of("Ann").Count(kSilver), before);
}

TEST(RewardsOfRaces, DependOnThePlace) {
  constexpr std::int64_t kBattle = 310;  // on average
  // A race counts as shorter than a battle: 165 / 240 is 0.69, so six racers should get about 213
  // on average.
  constexpr float kShorter = 165 / 240.f;
  BattleResult race{.winner = 0};
  // Each racer has a camp of their own, so only the first, in camp 0, is a winner.
  for (std::uint32_t rank = 1; rank <= 6; ++rank)
    race.seats.push_back({.camp = rank - 1, .share = 1, .raceTime = 160'000 + rank, .raceRank = rank});
  // Begins above any expected pay, so that the first comparison holds.
  std::int64_t before = 1'000, sum = 0;
  for (const BattleResult::Of& racer : race.seats) {
    const std::int64_t pay = TotalOf(ExperienceOf(race, racer));
    EXPECT_LT(pay, before) << racer.raceRank;
    // Keeps this pay for comparison with the next place, and adds it to the sum in one go.
    sum += before = pay;
  }
  EXPECT_NEAR(double(sum) / 6, kBattle * kShorter, 30);
}

TEST(RewardsOfRaces, AreForAllWhoDrove) {
  // The last place and a single order are enough, because the distance shows that they took part.
  BattleResult::Of racer{.stats = {{EBattleStatDriveDistance, 400}}, .orders = 1, .raceRank = 6};
  EXPECT_TRUE(HasFought(racer));
  // With so short a distance, the same racer no longer counts.
  racer.stats[EBattleStatDriveDistance] = 2;  // somebody has pushed them
  EXPECT_FALSE(HasFought(racer));
}

TEST_F(Rewards, RacesAlsoCountForTheBestTimesAndBringAShotOnTargets) {
  world.lobby.Do("a rank", [&] { Of("Ann").SetLevel(20); });
  const std::int64_t shots = Of("Ann").Tally("targets.shots", Period::Ever);
  Fight fight = Begin({.mode = EBattleMode::EBattleModeRacingRazi, .matchMode = EMatchMode::EMatchModeRace});
  // Only Ann has reached the finish, so Bob must have no best time.
  fight.annsSeat.raceTime = 90'000;
  fight.battle.Count(fight.annsSeat, EBattleStatDriveDistance, 400);
  fight.battle.End(fight.annsSeat.camp, EBattleWinReasonDefaultKillCount);
  EXPECT_EQ(BestRace(Of("Ann"), fight.battle.plan.map.id), 90'000u);
  EXPECT_EQ(BestRace(Of("Bob"), fight.battle.plan.map.id), 0u);
  EXPECT_EQ(Of("Ann").Tally("targets.shots", Period::Ever), shots + 1);
}

TEST_F(Rewards, IdlePlayersAndThoseWithoutFuelGetNothing) {
  const std::int64_t before = Of("Ann").Count(kSilver);
  Fight fight = Begin();
  // Below what counts as taking part, so the report marks Ann as a robot.
  fight.annsSeat.orders = 2;  // a single key press
  // Bob has played and won nothing here: without fuel, his activity doesn't help him.
  fight.bobsSeat.player.noFule = true;
  fight.battle.End(0, EBattleWinReasonDefaultKillCount);
  const auto report = fight.ann.Last<TSM_BATTLE_REPORT>();
  EXPECT_TRUE(fight.Report(report, fight.annsSeat).robot);
  EXPECT_TRUE(fight.Report(report, fight.bobsSeat).noFule);
  EXPECT_EQ(Of("Ann").Count(kSilver), before);
  EXPECT_EQ(Of("Bob").Count(kSilver), before);
}

// Rewards that couldn't be stored aren't reported. The players get them later.
TEST_F(Rewards, RewardsThatWerentStoredArentReported) {
  Clock::Stepped clock;
  bool full = true;
  // Fails while rewards are being stored, as a full disk would.
  world.lobby.Part<Fights>().OnEnded([&full](BattleResult&) {
    if (full) throw std::runtime_error("the disk is full");
  });
  const std::int64_t before = Of("Ann").Count(kSilver);
  Fight fight = Begin();
  fight.battle.End(0, EBattleWinReasonDefaultKillCount);
  EXPECT_EQ(fight.Report(fight.ann.Last<TSM_BATTLE_REPORT>(), fight.annsSeat).gold->base, 0u);
  // Nothing may be left of the half-finished payment.
  EXPECT_EQ(Of("Ann").Count(kSilver), before);
  full = false;
  // Gives the server 650 seconds, in which it must try again and succeed.
  for (int i = 0; i < 130; ++i) {
    clock.Advance(5);
    ann.Turn();
  }
  EXPECT_GT(Of("Ann").Count(kSilver), before);
}

// A mission gives exactly the rewards that its screen shows (data/tables/StdPveMode.missions.tsv): three times a day,
// and more for the first victory.
TEST_F(Rewards, AMissionKeepsItsPromise) {
  using Found = std::map<std::uint32_t, std::uint32_t>;
  // Ann sits in camp 0, so the winner 0 is a victory and 1 a defeat. The items are put into a map,
  // as their order doesn't matter.
  const auto fight = [this](int difficulty, std::uint32_t winner) {
    BattlePlan plan;
    plan.matchMode = EMatchMode::EMatchModePVEEscort;
    plan.difficulty = difficulty;
    Fight fight = Begin(std::move(plan));
    Found found;
    for (const TItemReward& item : Ended(fight, fight.annsSeat, winner).itemRewards) found[item.itemId] = item.count;
    return found;
  };
  const Found each{{1001, 3}, {1000, 10}, {2005, 10}};
  EXPECT_EQ(fight(1, 1), Found()) << "lost";
  // The usual items plus those for the first victory, 2001 and 1003.
  EXPECT_EQ(fight(1, 0), (Found{{1001, 3}, {1000, 10}, {2005, 10}, {2001, 20}, {1003, 1}}));
  ann.Send(PROTO_DOUBLE_REWARD::TCM_DOUBLE_BUY_CARD_PVE{.card_id = 3});
  ann.Send(PROTO_DOUBLE_REWARD::TCM_DOUBLE_BUY_CARD_PVE{.card_id = 1});  // refused: a card is still active
  ann.Settle();
  Begin().battle.End(0, EBattleWinReasonDefaultKillCount);  // battles outside of missions don't use up the card
  // The card doubles the usual items; those for the first victory are no longer due.
  EXPECT_EQ(fight(1, 0), (Found{{1001, 6}, {1000, 20}, {2005, 20}}));
  EXPECT_EQ(fight(1, 0), each) << "the lost one took nothing of the day's";
  // The fourth victory of the day brings nothing.
  EXPECT_EQ(fight(1, 0), Found());
  // The other difficulty has a first victory of its own, but shares the day's three, which are
  // used up. So just its extra items are left.
  EXPECT_EQ(fight(3, 0), (Found{{2001, 80}, {1003, 4}}));
}

TEST_F(Rewards, TheLadderTakesLessForLossesToBetterPlayers) {
  BattlePlan plan;
  plan.matchMode = EMatchMode::EMatchModeLadder;
  SetScore(1200);
  Fight fight = Begin(std::move(plan));
  fight.battle.End(fight.annsSeat.camp, EBattleWinReasonLadderScore);
  const auto report = fight.ann.Last<TSM_BATTLE_REPORT>();
  // Begin gives Ann's side 1200 points and Bob's 200, so the expected result moves only a few
  // points. A surprise would move more.
  EXPECT_EQ(fight.Report(report, fight.annsSeat).incRankScore, 5);
  EXPECT_EQ(fight.Report(report, fight.bobsSeat).incRankScore, -5);
  EXPECT_EQ(Score(), 1205);
}

TEST_F(Rewards, ABattleCountsForTheSeasonInWhichItEnds) {
  BattlePlan plan;
  plan.matchMode = EMatchMode::EMatchModeLadder;
  SetScore(1200);
  Fight fight = Begin(plan);
  // Puts the lobby into the next season while the battle still runs.
  const auto skip = [&] { world.lobby.Do("a month", [&] { world.lobby.Part<Seasons>().Skip(); }); };
  skip();
  EXPECT_EQ(world.lobby.Part<Ladder>().SeasonScoreOf(Of("Ann"), Ladder::kAlone), 0);
  const TRoleReport report = Ended(fight, fight.annsSeat, fight.annsSeat.camp);
  // The new season begins with half of the 1200 points, and the five for the victory are added to
  // that, not to the old score.
  EXPECT_EQ(report.rankScore, 600);
  EXPECT_EQ(report.incRankScore, 5);
  EXPECT_EQ(world.lobby.Part<Ladder>().SeasonScoreOf(Of("Ann"), Ladder::kAlone), 605);
  skip();
  Fight idle = Begin(plan);
  idle.annsSeat.orders = 0;
  EXPECT_EQ(Ended(idle, idle.annsSeat, idle.annsSeat.camp).incRankScore, 0);
  // A result of zero points mustn't enter her into the new season either.
  EXPECT_EQ(world.lobby.Part<Ladder>().SeasonScoreOf(Of("Ann"), Ladder::kAlone), 0) << "idle players don't gain points";
}

// More damage earns more experience.
TEST_F(Rewards, MoreDamageEarnsMoreExperience) {
  std::int64_t before = 0;
  for (const std::uint32_t damage : {2'000u, 24'000u, 50'000u}) {
    Fight fight = Begin();
    fight.annsSeat.stats[EBattleStatAtkOut] = damage;
    // Whole kills only: 0, 2 and 5 for the three amounts of damage.
    fight.annsSeat.stats[EBattleStatAtkKill] = damage / 10'000;
    // The first battle also has the bonus of the day's first victory, which would hide the
    // difference, so bonuses are left out.
    const std::int64_t exp = WithoutBonuses(*Ended(fight, fight.annsSeat, fight.annsSeat.camp).exp);
    EXPECT_GT(exp, before) << damage;
    before = exp;
  }
}

// However well somebody fights, a victory and a place among the best still bring more.
TEST(RewardsOfBattles, WinnersAndTheBestGetMoreThanOthers) {
  const BattleResult result{.winner = 1};
  for (const std::uint32_t damage : {4'000u, 30'000u, 200'000u}) {
    // Place 1 to 3 are the best of a side, and 0 stands for no place among them.
    const auto pay = [&](std::uint32_t camp, std::uint32_t place) {
      BattleResult::Of of{.camp = camp, .stats = {{EBattleStatAtkOut, damage}}, .share = 1};
      of.report.mvp = place;
      return TotalOf(ExperienceOf(result, of));
    };
    for (const std::uint32_t camp : {0u, 1u}) {
      EXPECT_GT(pay(camp, 1), pay(camp, 2)) << damage;
      EXPECT_GT(pay(camp, 2), pay(camp, 3)) << damage;
      EXPECT_GT(pay(camp, 3), pay(camp, 0)) << damage;
    }
    // The winner without a place gets more than the best of the losers at the same damage.
    EXPECT_GT(pay(1, 0), pay(0, 1)) << damage;
  }
}

// Players who can't return to the battle may leave it without losing their rewards.
TEST_F(Rewards, DestroyedPlayersCanLeaveWithTheirRewards) {
  const std::int64_t before = Of("Ann").Count(kSilver);
  Fight fight = Begin();
  fight.battle.relives = false;
  fight.battle.Hurt(fight.bobsSeat, fight.annsSeat, 4000, eDamage_Normal);
  fight.battle.Kill(fight.annsSeat, fight.bobsSeat);
  // Leaves for the lobby through the list of battles, while her seat stays in the battle.
  world.lobby.Part<Fights>().battles.Leave(Of("Ann").Uid());
  const TRoleReport report = Ended(fight, fight.annsSeat, fight.annsSeat.camp);
  // The seat still belongs to her, so the report and the pay find her.
  EXPECT_EQ(report.roleID, Of("Ann").Uid());
  EXPECT_GT(report.gold->stat, 0u) << "the player's side has won";
  EXPECT_EQ(Of("Ann").Count(kSilver), before + TotalOf(*report.gold));
}

TEST_F(Rewards, TheBattleEndsWhenNoPlayerIsLeft) {
  Clock::Stepped clock;
  const std::int64_t before = Of("Ann").Count(kSilver);
  {
    Fight fight = Begin();
    fight.battle.relives = false;
    fight.battle.Hurt(fight.bobsSeat, fight.annsSeat, 4000, eDamage_Normal);
    // Each is their own attacker, and neither can return.
    for (Seat* seat : {&fight.annsSeat, &fight.bobsSeat}) fight.battle.Kill(*seat, *seat);
    for (const char* name : {"Ann", "Bob"}) world.lobby.Part<Fights>().battles.Leave(Of(name).Uid());
  }
  ann.Settle();
  ann.Forget();
  // Nobody calls End here. Five seconds are enough, since no player could come back; players who
  // merely lost their connection are waited for longer.
  for (int i = 0; i < 5; ++i) {
    clock.Advance(1);
    ann.Turn();
  }
  EXPECT_GT(Of("Ann").Count(kSilver), before);
  ann.Await<PROTO_MATCH::TSM_ROOM_FIGHT_RESULT>();  // players who have left get the result in the lobby
}

// Or the first thing that players see after a month would be a defeat.
TEST_F(Rewards, NobodyIsGreetedWithAnOldResult) {
  Clock::Stepped clock;
  // With no days between, the result is still news. After thirty it must be dropped.
  for (const int days : {0, 30}) {
    {
      Fight fight = Begin();
      // She loses the lobby while the battle runs, so the result can't be delivered and has to
      // wait for her.
      ann.Leave();
      ann.Settle();
      Ended(fight, fight.annsSeat, fight.bobsSeat.camp);
    }
    // Bob's client moves the server on, as Ann's is gone.
    for (int i = 0; i < 5; ++i) {
      clock.Advance(1);
      bob.Turn();
    }
    // Changes the date alone, after the battle has been settled.
    clock.SetUnixTime(Clock::UnixTime() + days * Clock::kDay);
    ann.Login();
    ann.Enter();
    ann.Settle();
    EXPECT_EQ(ann.Received(CMD_TYPE_MATCH, PROTO_MATCH::SM_ROOM_FIGHT_RESULT), days == 0);
  }
}

// Whoever has left a battle may watch a friend, and isn't disturbed by the end of their own.
TEST_F(Rewards, SpectatorsGetTheResultOfTheirOwnBattleAfterwards) {
  const LobbyClient eve{world, "Eve"};
  Clock::Stepped clock;
  Battles& battles = world.lobby.Part<Fights>().battles;
  const std::string anns = Of("Ann").Uid(), eves = Of("Eve").Uid();
  // Passes one second in small steps, with several turns each, so that messages can go both ways
  // over the network.
  const auto wait = [&] {
    for (int i = 0; i < 10; ++i) {
      clock.Advance(0.1);
      for (int turn = 0; turn < 4; ++turn) ann.Turn();
    }
  };
  BattlePlan plan;
  // Eve's battle, with her as its single seat, is the one that Ann watches.
  plan.seats.push_back({.role = eves, .vehicle = VehicleOf(110024)});
  const std::string watched = battles.Start(std::move(plan));
  Fight fight = Begin();
  // Goes the way of a real game: it gets a ticket, connects to the battle port and shows the
  // ticket's code. The line must be kept, or Ann would stop watching.
  const auto watch = [&] {
    const auto ticket = battles.WatchTicketOf(anns, eves);
    EXPECT_TRUE(ticket);
    auto line = NetLink::Connect(world.loop, "127.0.0.1", world.BattlePort());
    wait();
    line->Send(NetProtocolManager::SerializeMessageObject(NetProtocolManager::MessageOf(PROTO_ARENA_MAIN::TCM_WATCH_WAR{
        .battleid = watched, .roleid = anns, .friend_roleid = eves, .token = ticket->code})));
    wait();
    EXPECT_TRUE(battles.WatchedBy(anns));
    return line;
  };
  const auto line = watch();

  fight.battle.relives = false;
  fight.battle.Kill(fight.annsSeat, fight.bobsSeat);
  // Ann leaves her own battle for good, while it goes on and she keeps watching the other.
  battles.Leave(anns);
  ann.Settle();
  ann.Forget();
  fight.battle.End(fight.bobsSeat.camp, EBattleWinReasonDefaultKillCount);
  wait();
  EXPECT_FALSE(ann.Received(CMD_TYPE_MATCH, PROTO_MATCH::SM_ROOM_FIGHT_END)) << "the other battle would end for her";
  line->Send(NetProtocolManager::SerializeMessageObject(MessageObject::New(CMD_TYPE_ARENA_LOGIC, CM_QUIT)));
  wait();
  // The result was held back while she watched, and arrives as soon as she quits.
  EXPECT_EQ(ann.Await<PROTO_MATCH::TSM_ROOM_FIGHT_RESULT>().battle_id, fight.id);

  const auto again = watch();
  ann.Settle();
  ann.Forget();
  // Now the watched battle ends instead. She must still be told of her own, not of Eve's.
  battles.Find(watched)->End(0, EBattleWinReasonDefaultKillCount);
  wait();
  EXPECT_EQ(ann.Await<PROTO_MATCH::TSM_ROOM_FIGHT_RESULT>().battle_id, fight.id);
}

// The opponents' scores are close to the players', so players who win most battles rise.
TEST_F(Rewards, TheLadderCanBeClimbed) {
  BattlePlan plan{.matchMode = EMatchMode::EMatchModeLadder};
  plan.seats.push_back({.role = "Ann", .camp = 0});
  plan.seats.back().player.rankScore = 1200;
  for (std::uint32_t i = 1; i < 20; ++i) plan.seats.push_back({.camp = i % 2, .vehicle = VehicleOf(110024)});
  MakeOpponents(plan, 5, world.lobby.Random);
  std::uint32_t sums[2] = {};
  // Adds up the scores of each side, ten seats each, so a tenth of the sum is the average.
  for (const SeatPlan& seat : plan.seats) sums[seat.camp] += seat.player.rankScore;
  EXPECT_NEAR(sums[0] / 10, 1200, 120);
  EXPECT_NEAR(sums[1] / 10, 1200, 120);
}

TEST_F(Rewards, LeavingALadderBattleCountsAsALoss) {
  const auto begin = [&] {
    BattlePlan plan;
    plan.matchMode = EMatchMode::EMatchModeLadder;
    return Begin(std::move(plan));
  };
  const std::uint32_t credit = MoneyItem(PROTO_ITEMPACK::CurrencyType_Credit);
  SetScore(1200);
  {
    Fight fight = begin();
    world.lobby.Part<Fights>().battles.Leave(Of("Ann").Uid());
    // The penalty of ten is due the moment she leaves, before the battle has a result.
    EXPECT_EQ(Of("Ann").Count(credit), 90);
    const TRoleReport report = Ended(fight, fight.annsSeat, fight.annsSeat.camp);
    // The points are lost as for a defeat, and the report names her as a deserter and pays
    // nothing.
    EXPECT_LT(report.incRankScore, 0) << "although the player's side has won";
    EXPECT_TRUE(report.deserterLevel);
    EXPECT_EQ(report.gold->base, 0u);
    EXPECT_EQ(Of("Ann").Tally("career.losses", Period::Ever), 1);
  }
  const std::int64_t score = Score();
  EXPECT_LT(score, 1200);
  Clock::Stepped clock;
  {
    // Destroying the Fight disconnects both players without their having left by choice.
    Fight fight = begin();
  }  // both players close their games
  // After 150 seconds without a return, the absence counts like leaving: fewer points, and another
  // ten off her credit.
  for (int i = 0; i < 30; ++i) {
    clock.Advance(5);
    ann.Turn();
  }
  EXPECT_LT(Score(), score);
  EXPECT_EQ(Of("Ann").Count(credit), 80);
}

TEST_F(Rewards, IdlePlayersDontGainLadderPoints) {
  BattlePlan plan;
  plan.matchMode = EMatchMode::EMatchModeLadder;
  Fight fight = Begin(std::move(plan));
  fight.annsSeat.orders = 0;
  EXPECT_EQ(Ended(fight, fight.annsSeat, fight.annsSeat.camp).incRankScore, 0);
}

// Guilds and activities add bonuses like this. Games that don't know the names count them as "other".
TEST_F(Rewards, BonusesHaveTheirNames) {
  // Whatever is in this list may change the earnings before they are paid; here it adds 50 %
  // silver.
  world.lobby.Part<Earnings>().changes.push_back([](Earned& earned) { earned.Add(earned.silver, "ID_Mine", 50); });
  Fight fight = Begin();
  // Bob's side loses, so no part for a victory joins the bonus, and the list has exactly one
  // entry.
  const TRoleReport report = Ended(fight, fight.bobsSeat, fight.annsSeat.camp);
  ASSERT_EQ(report.gold->bonus.size(), 1u);
  EXPECT_EQ(report.gold->bonus[0].name, "ID_Mine");
  EXPECT_EQ(report.gold->bonus[0].amount, report.gold->base / 2);
  // Holds the sum of the bonuses, here the one alone.
  EXPECT_EQ(report.gold->stat, report.gold->base / 2);
}

// What players read about a bonus: "10% more", or that it doubles.
int PromisedPercent(std::string_view text) {
  for (const auto& file : std::filesystem::directory_iterator("data/texts")) {
    const std::string sheet = file.path().extension() == ".tsv" ? GameUtil::GetStringFromFile(file.path()) : "";
    // The line break and the tab make sure that the whole id matches, not a part of a longer one.
    const std::size_t line = sheet.find(Format("\n{0}\t", text));
    if (line == sheet.npos) continue;
    // The first tab after the line's start ends the id, and the column after it holds the words.
    const std::size_t english = sheet.find('\t', line) + 1;
    const std::string words = sheet.substr(english, sheet.find('\t', english) - english);
    // Without its first letter, the word is found both in lower case and at the beginning of a
    // sentence.
    if (words.find("ouble") != words.npos || words.find("twice") != words.npos) return 100;
    // Goes back from the sign over the digits: in "10% more" from 2 to 0. Then atoi reads 10 and
    // stops at the sign.
    std::size_t sign = words.find("% more"), begin = sign;
    while (begin != words.npos && begin > 0 && std::isdigit(static_cast<unsigned char>(words[begin - 1]))) --begin;
    return begin == words.npos ? 0 : std::atoi(words.c_str() + begin);
  }
  return 0;
}

// Each adds its share of the whole pay, after a victory and a defeat, whatever else the player has.
TEST_F(Rewards, EachBonusAddsWhatItsTextSays) {
  constexpr std::uint32_t kOriole = 110050;  // its first battles earn more
  constexpr struct {
    const char *line, *exp, *silver;  // in the result; what is promised for experience and for silver
  } kPromised[] = {{"ID_BattleFirstVictory", "ID_SupplyFirstVictory", "ID_SupplyFirstVictory"},
                   {"ID_BattleDoubleCard", "ID_Double_1", "ID_Double_2"},
                   {"ID_BattleMonthAward", "ID_CardText_varavadezanli", "ID_CardText_yueka"},
                   {"ID_BattleSubscription", "ID_Subscription_Des_2", nullptr}};
  // Prepares one bonus by its index in the table above, or all of them for an index past its end.
  // The rest is switched off, as the world keeps what earlier rounds gave.
  const auto give = [&](std::size_t which) {
    world.lobby.Do("a bonus", [&] {
      const Player ann = Of("Ann");
      // The first victory is still to come only where it is being tested; otherwise the day has
      // one already.
      ann.Tally("victories", Period::Day) = which == 0 || which > 3 ? 0 : 1;
      for (const char* card : {"double.1", "double.2"}) ann.Tally(card, Period::Ever) = which == 1 || which > 3;
      ann.db.Run("DELETE FROM card WHERE role = ?", ann.role);
      ann.db.Run("DELETE FROM subscription WHERE role = ?", ann.role);
      if (which == 2 || which > 3)
        for (const auto card : {Cards::kMonth, Cards::kSecondMonth}) BeginCard(ann, card);
      if (which >= 3) ann.db.Run("INSERT INTO subscription VALUES (?, 4000000000, 1)", ann.role);
    });
  };
  std::set<std::string> seen;
  for (const bool wins : {true, false})
    for (std::size_t which = 0; which <= std::size(kPromised); ++which) {  // the last time all together
      SCOPED_TRACE(Format("{0}, bonus {1}", wins ? "victory" : "defeat", which));
      give(which);
      // Only the last round uses the vehicle with a bonus of its own, to see that it doesn't raise
      // the others.
      Fight fight = Begin({}, which > 3 ? kOriole : kKestrel);
      fight.battle.Hurt(fight.bobsSeat, fight.annsSeat, 20'000, eDamage_Normal, {.equipType = 1, .weaponId = 20001});
      const TRoleReport report = Ended(fight, fight.annsSeat, wins ? fight.annsSeat.camp : fight.bobsSeat.camp);
      std::size_t lines = 0;
      for (const auto* money : {&*report.exp, &*report.gold}) {
        std::int64_t sum = WithoutBonuses(*money);
        std::vector<TBonus> bonuses(money->bonus.begin(), money->bonus.end());
        // The part for the victory is contained in WithoutBonuses already, and would be counted
        // twice in the sum.
        EXPECT_EQ(std::erase_if(bonuses, [](const TBonus& part) { return part.name == kVictoryPart; }) > 0, wins);
        // The month cards' share has a field of its own, so it is made into an entry like the
        // others.
        if (money->vip) bonuses.push_back({.name = "ID_BattleMonthAward", .amount = money->vip});
        lines += bonuses.size();
        for (const TBonus& bonus : bonuses) {
          const std::string name = bonus.name;
          const auto known = std::ranges::find(kPromised, name, [](const auto& one) { return std::string(one.line); });
          // A bonus on money for which the table promises nothing has no text, gets 0 per cent and
          // fails the next check.
          const char* text = known == std::end(kPromised) ? nullptr
                             : money == &*report.exp      ? known->exp
                                                          : known->silver;
          const int percent = name == "ID_VehicleAddReward" ? 100 : text ? PromisedPercent(text) : 0;  // "2× silver"
          EXPECT_GT(percent, 0) << name << ": what do its texts promise?";
          // All shares are taken from the pay without bonuses: with a doubling and 10 % together,
          // 300 become 300 + 300 + 30, not 660.
          EXPECT_NEAR(double(bonus.amount), double(WithoutBonuses(*money)) * percent / 100, 0.5) << name;
          sum += bonus.amount;
          seen.insert(name);
        }
        EXPECT_EQ(TotalOf(*money), sum);
      }
      // In each round some bonus must appear, except after a defeat when just the first victory is
      // on offer.
      EXPECT_GE(lines, which == 0 && !wins ? 0u : 1u);
    }
  // The table's four and the vehicle's bonus must all have occurred, or some checks above never
  // ran.
  EXPECT_EQ(seen.size(), std::size(kPromised) + 1);
}

// Base battles pay no silver, so a card for it waits for another battle, as the day's first victory does.
TEST_F(Rewards, SilverCardsWaitForBattlesThatPaySilver) {
  world.lobby.Do("a card", [&] { Of("Ann").Tally("double.2", Period::Ever) = 1; });
  BattlePlan plan;
  plan.matchMode = EMatchMode::EMatchModePVPDefend;
  Fight fight = Begin(std::move(plan));
  EXPECT_GT(Ended(fight, fight.annsSeat, fight.annsSeat.camp).meterial->base, 0u);
  // The card hasn't been used up.
  EXPECT_EQ(Of("Ann").Tally("double.2", Period::Ever), 1);
  // The victory isn't noted as the day's first, so that bonus waits too.
  EXPECT_EQ(Of("Ann").Tally("victories", Period::Day), 0);
}

TEST_F(Rewards, TheWeeksBestAndTheSummaryCountTheBattle) {
  using namespace PROTO_RANK;
  bob.Send(CMD_TYPE_RANK, CM_WEEK_REQUEST);
  EXPECT_EQ(bob.Await<TSM_WEEK_RESULT>().kill_top->value, 0u);
  {
    Fight fight = Begin();
    fight.battle.Hurt(fight.bobsSeat, fight.annsSeat, 3000, eDamage_Normal);
    fight.battle.Kill(fight.bobsSeat, fight.annsSeat);
    fight.battle.End(fight.annsSeat.camp, EBattleWinReasonDefaultKillCount);
  }
  bob.Send(CMD_TYPE_RANK, CM_WEEK_REQUEST);
  const auto best = bob.Await<TSM_WEEK_RESULT>();
  EXPECT_EQ(best.hurt_top->role_id, Of("Ann").Uid());
  // The kill that follows adds nothing to the damage.
  EXPECT_EQ(best.hurt_top->value, 3000u);
  EXPECT_EQ(best.kill_top->vehicle_id, 110024u);
  bob.Send(PROTO_ROLEABSTRACT::TCM_ROLEABSTRACT_REQUEST{.RoleID = Of("Ann").Uid()});
  const auto summary = bob.Await<PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_REQUEST>();
  EXPECT_EQ(summary.Abstract->battle_count, 1u);
  EXPECT_EQ(summary.Abstract->common_count, 1u);
  // One victory in one battle: rates are given in hundredths of a per cent.
  EXPECT_EQ(summary.Abstract->rate_total, 10000u);
  EXPECT_EQ(summary.Abstract->rate_common, 10000u);
  EXPECT_EQ(summary.Abstract->vehicle_mvp_id, 110024u);

  ann.DeleteAccount();
  bob.Send(CMD_TYPE_RANK, CM_WEEK_REQUEST);
  EXPECT_EQ(bob.Await<TSM_WEEK_RESULT>().kill_top->value, 0u) << "others can't beat a deleted account's record";
}

TEST_F(Rewards, WhoDeletesTheirAccountDuringTheBattleIsInNoRanking) {
  Fight fight = Begin();
  fight.battle.relives = false;
  fight.battle.Hurt(fight.bobsSeat, fight.annsSeat, 3000, eDamage_Normal);
  fight.battle.Kill(fight.annsSeat, fight.bobsSeat);  // otherwise she would lose her rewards by leaving it
  ann.DeleteAccount();
  // The seat no longer names a role, so the end of the battle has nobody to store results for.
  EXPECT_TRUE(fight.annsSeat.role.empty());
  fight.battle.End(fight.annsSeat.camp, EBattleWinReasonDefaultKillCount);
  // Looks for entries of roles that no longer exist, whoever they belong to.
  EXPECT_FALSE(world.db.First<int>("SELECT 1 FROM week_best WHERE role NOT IN (SELECT id FROM role)"));
  EXPECT_FALSE(world.db.First<int>("SELECT 1 FROM score WHERE who NOT IN (SELECT id FROM role)"));
}

TEST_F(Rewards, ProfilesShowTheResultsOfEachVehicleClass) {
  using namespace PROTO_ROLEABSTRACT;
  constexpr std::uint32_t kTank = 110024, kArtillery = 110034;
  // Ann wins one battle in a tank, and one of two in artillery.
  for (const auto& [vehicle, annWins] : {std::pair(kTank, true), {kArtillery, true}, {kArtillery, false}}) {
    Fight fight = Begin({}, vehicle);
    fight.battle.End((annWins ? fight.annsSeat : fight.bobsSeat).camp, EBattleWinReasonDefaultKillCount);
  }
  // Her own view and a friend's must agree.
  for (LobbyClient* reader : {&ann, &bob}) {
    reader->Settle();
    reader->Forget();  // ignores what friends were sent before
    reader->Send(TCM_ROLEABSTRACT_REQUEST{.RoleID = Of("Ann").Uid()});
    const stRoleAbstract about = *reader->Await<TSM_ROLEABSTRACT_REQUEST>().Abstract;
    EXPECT_EQ(about.vehicle_use, kArtillery) << "the one with the most battles";
    EXPECT_EQ(about.razi_use, 1u);
    EXPECT_EQ(about.artillery_use, 2u);
    EXPECT_EQ(about.artillery_win, 1u);
    // The vehicles of all classes together are those in her garage, so none is missing or counted
    // twice.
    EXPECT_EQ(about.razi_count + about.vavova_count + about.helicopter_count + about.artillery_count,
              Garage::All(Of("Ann")).size());
  }
  // Without a vehicle in the request, the answer is about the one used most.
  ann.Send(PROTO_SHARE::TCM_VEHICLE_MOMENT{.VehicleStdID = 0});
  EXPECT_EQ(ann.Await<PROTO_SHARE::TSM_VEHICLE_MOMENT>().UseVehicleID, kArtillery);
}

TEST_F(Rewards, BestTimesAreSorted) {
  using namespace PROTO_RANK;
  BestTimes& times = world.lobby.Part<BestTimes>();
  const RoleId anns = Of("Ann").role, bobs = Of("Bob").role;
  // Ann has 90, 60 and 80 seconds, Bob 70. One entry per player is kept, the shortest time,
  // whatever the order in which they come.
  for (const auto& [role, seconds] : {std::pair(anns, 90), {bobs, 70}, {anns, 60}, {anns, 80}})
    for (const std::string& board : {BestTimes::Pve(4, 2), BestTimes::Tower(17, world.lobby.Part<Seasons>().Now())})
      times.Note(board, role, seconds, 110024);
  bob.Send(TCM_PVE_REQUEST{.difficult = 2, .match_mode = 4});
  const auto pve = bob.Await<TSM_PVE_RESULT>();
  ASSERT_EQ(pve.pve_top.size(), 2u);
  EXPECT_EQ(pve.pve_top[0].value, 60u);
  bob.Send(TCM_CLIMB_TOWER{.level_id = 17, .from_idx = 1, .to_idx = 3});
  const auto tower = bob.Await<TSM_RANK_CLIMB_TOWER>();
  // Places begin at 1, and Bob's 70 seconds come after Ann's 60.
  EXPECT_EQ(tower.rank_idx, 2u);
  EXPECT_EQ(tower.rank_value, 70u);
  ASSERT_EQ(tower.player_list.size(), 2u);
  EXPECT_EQ(tower.player_list[0].role_id, Of("Ann").Uid());
}

TEST_F(Rewards, ExperienceBecomesRanks) {
  const Player player = Of("Ann");
  const std::int64_t fuel = player.Count(2003);
  // The second rank costs 400 and the third 900, so one gift brings two ranks and leaves 5.
  world.lobby.Do("test", [&] { player.Give({MoneyItem(CurrencyType_Exp), 400 + 900 + 5}); });
  EXPECT_EQ(ann.Await<PROTO_ROLE::TSM_LEVEL_UPDATE>().level, 3u);
  EXPECT_EQ(player.Level(), 3u);
  EXPECT_EQ(player.Count(MoneyItem(CurrencyType_Exp)), 5);
  EXPECT_EQ(player.Count(2003), fuel + 20);  // rewards of both ranks
}

// The kill counts for the player who lands the last hit; doing a fifth of the damage counts as an assist.
TEST(BattleStatistics, TellWhatWasHitWithWhat) {
  UseTables();
  TestBattle test(4);
  test.Begin();
  Battle& battle = *test.battle;
  Seat &ann = test.Seat(1), &victim = test.Seat(2), &friendly = test.Seat(3);
  victim.vehicle.StdVehicleID = 110037;  // a helicopter
  // Exactly the fifth that is needed for an assist.
  battle.Hurt(victim, friendly, victim.maxHp / 5, eDamage_Normal, {.equipType = 3});
  battle.Hurt(friendly, ann, 500, eDamage_Crash);  // counts for no statistic
  // More than is left, and only the remaining four fifths are counted as damage.
  battle.Hurt(victim, ann, 100000, eDamage_Normal, {.equipType = 12});
  EXPECT_EQ(friendly.stats[EBattleStatAssistAtk], 1u);
  EXPECT_EQ(friendly.stats[EBattleStatJQAtkOut], std::uint32_t(victim.maxHp / 5));
  EXPECT_EQ(ann.stats[EBattleStatHJPKill], 1u);
  EXPECT_EQ(ann.stats[EBattleStatKillHelicopter], 1u);
  EXPECT_EQ(ann.stats[EBattleStatAtkOut], std::uint32_t(victim.maxHp * 4 / 5));
  EXPECT_EQ(victim.stats[EBattleStatHJPHurt], std::uint32_t(victim.maxHp * 4 / 5));
}

TEST(BattleStatistics, TellOfSightFireAndThinArmour) {
  UseTables();
  TestBattle test(2);
  test.Begin();
  Battle& battle = *test.battle;
  Seat &ann = test.Seat(1), &victim = test.Seat(2);
  ann.vehicle.StdVehicleID = 110024;
  // The vehicles are 2000 apart, too far to be seen; at 20 apart, the sighting counts once.
  ann.place = {.x = 1000};
  victim.place = {.x = -1000};
  test.Run(1);
  EXPECT_EQ(ann.stats[EBattleStatLighter], 0u);
  victim.place = {.x = 980};
  test.Run(2);
  EXPECT_EQ(ann.stats[EBattleStatLighter], 1u);
  constexpr std::uint32_t kBurns = 1002;
  GiveBuff(victim, ann, kBurns);
  GiveBuff(victim, ann, kBurns);  // the same fire burns longer
  test.Run(2);
  // Two fires on the same victim count as one, because the second found it burning.
  EXPECT_EQ(ann.stats[EBattleStatBuffFire], 1u);
  EXPECT_GT(ann.stats[EBattleStatFireOut], 0u);
  EXPECT_EQ(ann.stats[EBattleStatFireOut], victim.stats[EBattleStatFireHurt]);
  const auto gun = std::uint32_t(EVehicleEquipmentType::Equipment_MainCannon);
  for (const EHitArmor side : {eHitArmor_front, eHitArmor_left, eHitArmor_back})
    battle.Hurt(victim, ann, 100, eDamage_Normal, {.equipType = gun, .side = side});
  // The left side and the back count, the front doesn't.
  EXPECT_EQ(ann.stats[EBattleStatChuanjia], 2u);
}

TEST_F(Rewards, ComplaintsHaveTheirEvidence) {
  Begin().battle.End(0, EBattleWinReasonDefaultKillCount);  // an earlier one, which brought rewards
  // A second battle, this one in a custom room: the complaint must name it, not the earlier one.
  BattlePlan room;
  room.matchMode = EMatchMode::EMatchModeCustom;
  Fight fight = Begin(std::move(room));
  fight.battle.End(0, EBattleWinReasonDefaultKillCount);
  // Static, because the handler below captures nothing and could not reach a local variable.
  static std::string complaint;  // a server in memory writes it into its log
  SetExceptionReport([](std::string_view, std::string_view text) { complaint = text; });
  ann.Send(PROTO_REPORT::TCM_REPORT{
      .reason = {1}, .roleID = Of("Bob").Uid(), .contont = "They fly", .propList = {{.battleProp = 3, .value = 40}}});
  ann.Settle();
  // Takes the handler away again, so that later tests don't write into this text.
  SetExceptionReport(nullptr);
  EXPECT_EQ(complaint, Format("inactive. \nThey fly\nBattle {0}. destroyed: 40. ", fight.id));
}

TEST_F(Rewards, RankedBattlesMakeACareer) {
  using namespace PROTO_CAREER;
  const auto fight = [&](EMatchMode mode, bool wins) {
    BattlePlan plan;
    plan.matchMode = mode;
    Fight fight = Begin(plan);
    fight.battle.Hurt(fight.bobsSeat, fight.annsSeat, 100000, eDamage_BaoJi, {.equipType = 1, .weaponId = 20001});
    Ended(fight, fight.annsSeat, wins ? fight.annsSeat.camp : fight.bobsSeat.camp);
  };
  fight(EMatchMode::EMatchModeLadder, true);
  fight(EMatchMode::EMatchModeLadder, false);
  // This battle isn't on the ladder, so the career still counts two.
  fight(BattlePlan().matchMode, true);
  ann.Forget();
  ann.Send(PROTO_CMD_TYPE::CMD_TYPE_CAREER, CM_CAREER_REQUEST);
  const auto message = ann.Await<TSM_CAREER>();
  ASSERT_EQ(message.CareerList.size(), 1u);
  EXPECT_EQ(message.CareerList[0].VehicleID, 110024u);
  std::map<std::uint32_t, std::uint32_t> props;
  for (const TPropData& one : message.CareerList[0].PropList) props[one.prop_id] = one.prop_value;
  EXPECT_EQ(props[emCareerProp_RankCount], 2u);
  EXPECT_EQ(props[emCareerProp_WinCount], 1u);
  // Both ladder battles bring a kill and the best place, also the one that her side lost.
  EXPECT_EQ(props[emCareerProp_AtkKill], 2u);
  EXPECT_EQ(props[emCareerProp_MVP], 2u);
}
