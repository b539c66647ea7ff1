#include "localserver/battle/Fights.h"
#include "localserver/battle/Score.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/lobby/BestTimes.h"
#include "protocol/PROTO_RANK.h"
#include "protocol/PROTO_ROLEABSTRACT.h"
#include "protocol/access.h"
#include "tests/localserver/battle/TestBattle.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"

using namespace localserver;
using namespace BATTLEPROP;
using namespace PROTO_ARENA_LOGIC;
using PROTO_ITEMPACK::CurrencyType_Exp, PROTO_ITEMPACK::CurrencyType_Silver;

namespace {

constexpr std::uint32_t kSilver = MoneyItem(CurrencyType_Silver);

struct Rewards : testing::Test {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"}, bob{world, "Bob"};
  Player Of(const char* name) { return world.lobby.Of(*world.db.First<RoleId>("SELECT id FROM role WHERE name = ?", name)); }

  // Ann and Bob against each other, each with a vehicle without player beside him. Both have driven about.
  struct Fight {
    Battle& battle;
    TestBattle::Player ann, bob;
    Seat &annsSeat, &bobsSeat;
    Fight(Battle& fought, const std::string& annsRole, const std::string& bobsRole)
        : battle(fought), annsSeat(*battle.SeatOf(annsRole)), bobsSeat(*battle.SeatOf(bobsRole)) {
      for (const auto& [seat, client] : {std::pair(&annsSeat, &ann), std::pair(&bobsSeat, &bob)}) {
        battle.Enter(*seat, *client);
        battle.Receive(*seat, MessageObject::New(151, 2), *client);
        seat->orders = 5;
      }
      battle.Receive(annsSeat, MessageObject::New(153, 2), ann);
      battle.Receive(bobsSeat, MessageObject::New(153, 2), bob);
      EXPECT_TRUE(battle.Running());
    }
    ~Fight() {
      battle.Leave(annsSeat, ann);
      battle.Leave(bobsSeat, bob);
    }
    const TRoleReport& Report(const TSM_BATTLE_REPORT& report, const Seat& seat) const { return report.reports[seat.id - 1]; }
  };
  Fight Begin(BattlePlan plan = {}) {
    for (const std::string& role : {Of("Ann").Uid(), Of("Bob").Uid(), std::string(), std::string()}) {
      plan.seats.push_back({.role = role, .camp = std::uint32_t(plan.seats.size() % 2), .vehicle = VehicleOf(110024)});
      plan.seats.back().player.rankScore = role == Of("Ann").Uid() ? 1200 : 200;
    }
    Fights& fights = world.lobby.Part<Fights>();
    return {*fights.battles.Find(fights.Start(std::move(plan))), Of("Ann").Uid(), Of("Bob").Uid()};
  }
  std::int64_t Sum(const TCurrencyReward& reward) {
    return std::int64_t(reward.base) * int(reward.beilv) + reward.mvp + reward.vip + reward.stat;
  }
};

}  // namespace

TEST_F(Rewards, BothReadTheSameAndHaveItOnce) {
  const std::int64_t before[] = {Of("Ann").Has(kSilver), Of("Bob").Has(kSilver)};
  Fight fight = Begin();
  fight.battle.Hurt(fight.bobsSeat, fight.annsSeat, 100000, eDamage_BaoJi, {.equipType = 1, .weaponId = 20001});
  fight.battle.End(fight.annsSeat.camp, EBattleWinReasonDefaultKillCount);
  fight.battle.End(fight.annsSeat.camp, EBattleWinReasonDefaultKillCount);

  auto report = fight.ann.Last<TSM_BATTLE_REPORT>(), bobsReport = fight.bob.Last<TSM_BATTLE_REPORT>();
  EXPECT_EQ(proto::Describe(report), proto::Describe(bobsReport));
  const TRoleReport &anns = fight.Report(report, fight.annsSeat), &bobs = fight.Report(report, fight.bobsSeat);
  EXPECT_EQ(anns.mvp, 1u);
  EXPECT_EQ(anns.exp->beilv, 2);  // the day's first victory
  EXPECT_EQ(anns.itemRewards.size(), 2u);
  EXPECT_EQ(bobs.itemRewards.size(), 1u);
  EXPECT_EQ(bobs.exp->base, 100u);
  EXPECT_EQ(bobs.exp->stat, 0u);
  constexpr std::int64_t kSecondRank = 10000;  // which her experience brings her
  EXPECT_EQ(Of("Ann").Has(kSilver) - before[0], Sum(*anns.gold) + kSecondRank);
  EXPECT_EQ(Of("Ann").Has(MoneyItem(CurrencyType_Exp)), Sum(*anns.exp) - 400);
  EXPECT_EQ(Of("Bob").Has(kSilver) - before[1], Sum(*bobs.gold));
  EXPECT_EQ(Of("Bob").Has(MoneyItem(CurrencyType_Exp)), Sum(*bobs.exp));
  for (const TItemReward& item : bobs.itemRewards) EXPECT_EQ(Of("Bob").Has(item.itemId), item.count);
  const TRoleReport& other = report.reports[2];
  EXPECT_TRUE(other.ai);
  EXPECT_EQ(other.roleID, "ai3");
  EXPECT_EQ(other.gold->base, 0u);
}

TEST_F(Rewards, WhoseGameWasKilledHasThemToo) {
  Fight fight = Begin();
  const std::int64_t before = Of("Bob").Has(kSilver);
  fight.battle.Leave(fight.bobsSeat, fight.bob);
  bob.Leave();
  bob.Settle();
  fight.battle.End(fight.bobsSeat.camp, EBattleWinReasonDefaultKillCount);
  const auto report = fight.ann.Last<TSM_BATTLE_REPORT>();
  const std::int64_t earned = Sum(*fight.Report(report, fight.bobsSeat).gold);
  EXPECT_GT(earned, 0);
  EXPECT_EQ(Of("Bob").Has(kSilver), before + earned);
  bob.Login();
  bob.Enter();
  EXPECT_EQ(bob.Await<PROTO_ROLE::TSM_ROLE_INFO>().RoleInfo->Silver, before + earned);
}

TEST_F(Rewards, ABattleThatAllHaveLeftPaysForWhatWasFought) {
  Clock::Stepped clock;
  const std::int64_t before = Of("Ann").Has(kSilver);
  {
    Fight fight = Begin();
    fight.battle.Hurt(fight.bobsSeat, fight.annsSeat, 2000, eDamage_Normal);
    ann.Turn();
  }
  for (int i = 0; i < 30; ++i) {
    clock.Advance(5);
    ann.Turn();
  }
  EXPECT_EQ(world.lobby.Part<Fights>().battles.Of(Of("Ann").Uid()), nullptr);
  EXPECT_EQ(Of("Ann").Has(kSilver), before + (100 + 2000 / 200) * 20 * 13 / 10);  // and she was the best
}

TEST_F(Rewards, WhoDidNothingOrHasNoFuelGetsNothing) {
  const std::int64_t before = Of("Ann").Has(kSilver);
  Fight fight = Begin();
  fight.annsSeat.orders = 0;
  fight.bobsSeat.player.noFule = true;
  fight.battle.End(0, EBattleWinReasonDefaultKillCount);
  const auto report = fight.ann.Last<TSM_BATTLE_REPORT>();
  EXPECT_TRUE(fight.Report(report, fight.annsSeat).robot);
  EXPECT_TRUE(fight.Report(report, fight.bobsSeat).noFule);
  EXPECT_EQ(Of("Ann").Has(kSilver), before);
  EXPECT_EQ(Of("Bob").Has(kSilver), before);
}

// Nobody reads of rewards that the database didn't take.
TEST_F(Rewards, WhatFailsIsNotReported) {
  world.lobby.Part<Fights>().OnEnded([](BattleResult&) { throw std::runtime_error("the disk is full"); });
  const std::int64_t before = Of("Ann").Has(kSilver);
  Fight fight = Begin();
  fight.battle.End(0, EBattleWinReasonDefaultKillCount);
  EXPECT_EQ(fight.Report(fight.ann.Last<TSM_BATTLE_REPORT>(), fight.annsSeat).gold->base, 0u);
  EXPECT_EQ(Of("Ann").Has(kSilver), before);
}

TEST_F(Rewards, TheLadderTakesLessFromWhoeverLosesToABetterOne) {
  BattlePlan plan;
  plan.matchMode = EMatchMode::EMatchModeLadder;
  Fight fight = Begin(std::move(plan));
  fight.battle.End(fight.annsSeat.camp, EBattleWinReasonLadderScore);
  const auto report = fight.ann.Last<TSM_BATTLE_REPORT>();
  EXPECT_EQ(fight.Report(report, fight.annsSeat).incRankScore, 5);
  EXPECT_EQ(fight.Report(report, fight.bobsSeat).incRankScore, -5);
  EXPECT_EQ(Of("Ann").Tally("ladder", Period::Ever), 1205);
}

TEST_F(Rewards, TheWeeksBestAndTheSummaryCountTheBattle) {
  using namespace PROTO_RANK;
  bob.Send(28, CM_WEEK_REQUEST);
  EXPECT_EQ(bob.Await<TSM_WEEK_RESULT>().kill_top->value, 0u);
  {
    Fight fight = Begin();
    fight.battle.Hurt(fight.bobsSeat, fight.annsSeat, 3000, eDamage_Normal);
    fight.battle.Kill(fight.bobsSeat, fight.annsSeat);
    fight.battle.End(fight.annsSeat.camp, EBattleWinReasonDefaultKillCount);
  }
  bob.Send(28, CM_WEEK_REQUEST);
  const auto best = bob.Await<TSM_WEEK_RESULT>();
  EXPECT_EQ(best.hurt_top->role_id, Of("Ann").Uid());
  EXPECT_EQ(best.hurt_top->value, 3000u);
  EXPECT_EQ(best.kill_top->vehicle_id, 110024u);
  bob.Send(PROTO_ROLEABSTRACT::TCM_ROLEABSTRACT_REQUEST{.RoleID = Of("Ann").Uid()});
  const auto summary = bob.Await<PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_REQUEST>();
  EXPECT_EQ(summary.Abstract->battle_count, 1u);
  EXPECT_EQ(summary.Abstract->rate_total, 10000u);
}

TEST_F(Rewards, TimesStandInTheirOrder) {
  using namespace PROTO_RANK;
  BestTimes& times = world.lobby.Part<BestTimes>();
  const RoleId anns = Of("Ann").role, bobs = Of("Bob").role;
  for (const auto& [role, seconds] : {std::pair(anns, 90), {bobs, 70}, {anns, 60}, {anns, 80}})
    for (const std::string& board : {BestTimes::Pve(4, 2), BestTimes::Tower(17)}) times.Note(board, role, seconds, 110024);
  bob.Send(TCM_PVE_REQUEST{.difficult = 2, .match_mode = 4});
  const auto pve = bob.Await<TSM_PVE_RESULT>();
  ASSERT_EQ(pve.pve_top.size(), 2u);
  EXPECT_EQ(pve.pve_top[0].value, 60u);
  bob.Send(TCM_CLIMB_TOWER{.level_id = 17, .from_idx = 1, .to_idx = 3});
  const auto tower = bob.Await<TSM_RANK_CLIMB_TOWER>();
  EXPECT_EQ(tower.rank_idx, 2u);
  EXPECT_EQ(tower.rank_value, 70u);
  ASSERT_EQ(tower.player_list.size(), 2u);
  EXPECT_EQ(tower.player_list[0].role_id, Of("Ann").Uid());
}

TEST_F(Rewards, ExperienceBecomesRanks) {
  const Player player = Of("Ann");
  const std::int64_t fuel = player.Has(2003);
  world.lobby.Do("test", [&] { player.Give({MoneyItem(CurrencyType_Exp), 400 + 900 + 5}); });
  EXPECT_EQ(ann.Await<PROTO_ROLE::TSM_LEVEL_UPDATE>().level, 3u);
  EXPECT_EQ(player.Level(), 3u);
  EXPECT_EQ(player.Has(MoneyItem(CurrencyType_Exp)), 5);
  EXPECT_EQ(player.Has(2003), fuel + 20);  // both ranks' rewards
}

// A kill belongs to who made it; who took a fifth has helped.
TEST(BattleStatistics, TellWhatWasHitWithWhat) {
  UseTables();
  TestBattle test(4);
  test.Begin();
  Battle& battle = *test.battle;
  Seat &ann = test.Seat(1), &victim = test.Seat(2), &friendly = test.Seat(3);
  victim.vehicle.StdVehicleID = 110037;  // a helicopter
  battle.Hurt(victim, friendly, victim.maxHp / 5, eDamage_Normal, {.equipType = 3});
  battle.Hurt(friendly, ann, 500, eDamage_Crash);  // nobody's merit
  battle.Hurt(victim, ann, 100000, eDamage_Normal, {.equipType = 12});
  EXPECT_EQ(friendly.stats[EBattleStatAssistAtk], 1u);
  EXPECT_EQ(friendly.stats[EBattleStatJQAtkOut], std::uint32_t(victim.maxHp / 5));
  EXPECT_EQ(ann.stats[EBattleStatHJPKill], 1u);
  EXPECT_EQ(ann.stats[EBattleStatKillHelicopter], 1u);
  EXPECT_EQ(ann.stats[EBattleStatAtkOut], std::uint32_t(victim.maxHp * 4 / 5));
  EXPECT_EQ(victim.stats[EBattleStatHJPHurt], std::uint32_t(victim.maxHp * 4 / 5));
}
