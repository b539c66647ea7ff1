/*
 * Tests guild skills from a member's first gift to their effect on a vehicle in battle. Two
 * clients of one guild send requests to a local lobby: gifts fill a skill, a full skill rises by a
 * level after a wait, and members can pay to shorten that wait. The fixture empties both clients
 * before each request, so that a test can read its error as well as the messages it caused. A
 * stepped clock stands in for real waiting. The last test needs no server and compares a vehicle
 * with all skills at their highest level with a plain one.
 */
#include "localserver/battle/Fights.h"
#include "localserver/garage/Garage.h"
#include "localserver/social/guild/Guilds.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/growth/VehicleSetup.h"
#include "rules/lobby/Errors.h"
#include "rules/social/GuildSkills.h"
#include "tables/store.h"
#include "tests/rig/BattleGain.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"

#include <algorithm>

namespace guild_skill_test {  // named, since neighbouring tests use the same names for other records

using namespace localserver;
using namespace PROTO_ARMY_FRAME;
using namespace PROTO_CMD_TYPE;

constexpr std::uint32_t kRoads = 4401, kGunners = 4406;

struct GuildSkillServer : testing::Test {
  Clock::Stepped clock;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"}, ben{world, "Ben"};
  Player Of(const char* name) {
    return world.lobby.Of(world.db.First<RoleId>("SELECT id FROM role WHERE name = ?", std::string(name)).value_or(0));
  }
  void SetUp() override {
    world.lobby.Do("a guild of two", [&] {
      for (const char* name : {"Ann", "Ben"}) {
        Of(name).SetLevel(6);
        Of(name).Give({{kSilver, 200'000}, {kGold, 200}});
      }
    });
    ann.Send(TCM_ARMY_CREATE{.Name = "Foxes", .JoinLevel = 1, .JoinVip = 0, .JoinSet = eJoinSet_Immediate});
    ann.Settle();
    // The guild admits players immediately, so Ben is a member after Settle without an answer from
    // Ann.
    ben.Send(TCM_ARMY_APPLYFOR{.ArmyID = std::to_string(world.lobby.Part<Guilds>().Of(Of("Ann").role)->id)});
    ben.Settle();
  }
  void Gain(std::uint32_t exp) {
    world.lobby.Do("work",
                   [&] { world.lobby.Part<Guilds>().Gain(*world.lobby.Part<Guilds>().Of(Of("Ann").role), exp); });
  }
  // The error number; 0 if the request was granted.
  template <class T> std::uint32_t Ask(LobbyClient& who, T request) {
    // Both clients start empty, or an error left from an earlier request would be taken for the
    // answer to this one. Messages that come afterwards stay, so a test can still await the skill
    // list that Ben gets after Ann's gift.
    for (LobbyClient* one : {&ann, &ben}) {
      one->Settle();
      one->Forget();
    }
    who.Send(std::move(request));
    who.Settle();
    // No error counts as granted, even if the server says nothing at all, so the tests check the
    // effect of a request as well.
    return who.Received(CMD_TYPE_SOCIAL_ARMY_FRAME, SM_ARMY_ERROR) ? who.Await<TSM_ARMY_ERROR>().Error : 0;
  }
  std::uint32_t Give(LobbyClient& who, std::uint32_t skill = kRoads, std::uint32_t kind = 1) {
    return Ask(who, TCM_SKILL_DONATE{.skill_id = skill, .buy_id = kind * 1000 + 1, .buy_count = 1});
  }
  static TArmySkill In(const TSM_SKILL_LIST& list, std::uint32_t skill) {
    return *std::ranges::find(list.skill_list, skill, &TArmySkill::stdID);
  }
  // Builds the seat as for a battle and reads property 6 there, so a skill shows up just as it
  // reaches the vehicle. The value is cut to a whole number, so comparisons with it need some
  // tolerance.
  int SpeedOf(const char* name) {
    for (const auto& prop : SeatOf(Of(name), Garage::Chosen(Of(name), kKestrel), 0).vehicle.props)
      if (prop.prop_id == 6) return int(prop.prop_value);
    return 0;
  }
};

TEST_F(GuildSkillServer, MembersGiveALevelWhichComesInTimeAndHelpsAll) {
  const int speed = SpeedOf("Ben");
  EXPECT_EQ(Give(ann), eGarage_Highest) << "the guild's second level opens it";
  Gain(150);
  EXPECT_EQ(Give(ann, kGunners), eGarage_Highest);
  const std::int64_t silver = Of("Ann").Count(kSilver);
  EXPECT_EQ(Give(ann), 0u);
  EXPECT_EQ(In(ben.Await<TSM_SKILL_LIST>(), kRoads).exp, 20u) << "all members hear of it";
  EXPECT_EQ(Give(ann), 0u);
  EXPECT_EQ(silver - Of("Ann").Count(kSilver), 4000);
  ann.Forget();
  ann.Send(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_ARMY_FRAME, CM_ASK_MEMBER_LIST);
  EXPECT_EQ(ann.Await<TSM_MEMBER_LIST>().List.front().skill_contribution, 40u);
  EXPECT_EQ(Ask(ann, TCM_SKILL_DONATE{.skill_id = kRoads, .buy_id = 1001, .buy_count = 50}), eRoom_NotForSale);
  EXPECT_EQ(Ask(ann, TCM_SKILL_COMPLETE_DEC{.std_id = 1, .count = 1, .skill_id = kRoads}), eRoom_NotForSale)
      << "it isn't full";
  // The third gift of 20 experience fills the level. From here on gifts are refused until the
  // level has come.
  EXPECT_EQ(Give(ben), 0u);
  const TSM_SKILL_LIST full = ben.Await<TSM_SKILL_LIST>();
  EXPECT_GT(In(full, kRoads).complete, Clock::UnixTime() + 3500);
  EXPECT_EQ(full.con_list.front().count, 1u) << "their own";
  EXPECT_NE(Give(ben), 0u) << "its level is on its way";
  EXPECT_EQ(SpeedOf("Ben"), speed);

  // Four units shorten the wait from more than 3500 seconds to about 1200. The step of 1210
  // seconds below passes its end even with the tolerance of 5.
  EXPECT_EQ(Ask(ben, TCM_SKILL_COMPLETE_DEC{.std_id = 1, .count = 4, .skill_id = kRoads}), 0u);
  const std::uint32_t complete = In(ben.Await<TSM_SKILL_LIST>(), kRoads).complete;
  EXPECT_NEAR(complete - Clock::UnixTime(), 1200, 5);
  clock.Advance(1210);
  EXPECT_EQ(Ask(ann, TCM_SKILL_REFRESH{.skill_id = kRoads}), 0u);
  EXPECT_EQ(In(ann.Await<TSM_SKILL_LIST>(), kRoads).level, 1u);
  // Each level adds half a percent: a factor of 1.005 here, and 1.01 after the second.
  EXPECT_NEAR(SpeedOf("Ben"), speed * 1.005, 2);

  // Gold finishes the next level at once, and only as much as needed is spent.
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(Give(ann, kRoads, 2), 0u);
    EXPECT_EQ(Give(ben, kRoads, 2), 0u);
  }
  EXPECT_EQ(Give(ann, kRoads, 2), 0u + Give(ben, kRoads, 2)) << "late requests get the same error";
  const std::int64_t gold = Of("Ann").Count(kGold);
  // 900 units are offered, but 4 at 5 gold each finish the level, so 20 gold is spent.
  EXPECT_EQ(Ask(ann, TCM_SKILL_COMPLETE_DEC{.std_id = 2, .count = 900, .skill_id = kRoads}), 0u);
  EXPECT_EQ(In(ann.Await<TSM_SKILL_LIST>(), kRoads).level, 2u);
  EXPECT_EQ(gold - Of("Ann").Count(kGold), 4 * 5);
  EXPECT_NEAR(SpeedOf("Ann"), speed * 1.01, 2);

  // The next level can be filled already, and starts once the guild's level allows it.
  EXPECT_EQ(Give(ann, kRoads, 1), 0u);
  // Ann gave twice with kind 1 for the first level and once just now. Her two gifts of kind 2 in
  // between don't count towards these three.
  EXPECT_NE(Give(ann, kRoads, 1), 0u) << "three a day";
  // Fills the level directly in the table. Ben's gift is then refused, and the wait begins once
  // Gain has raised the guild's level.
  world.lobby.Do("all of it", [&] { world.db.Run("UPDATE guild_skill SET exp = 300"); });
  EXPECT_EQ(Give(ben, kRoads, 1), eGarage_Highest);
  Gain(400);
  ann.Settle();
  ann.Forget();
  ann.Send(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_ARMY_FRAME, CM_ARMY_SKILL);
  EXPECT_GT(In(ann.Await<TSM_SKILL_LIST>(), kRoads).complete, Clock::UnixTime());

  ben.Send(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_ARMY_FRAME, CM_ARMY_EXIT);
  ben.Settle();
  EXPECT_EQ(SpeedOf("Ben"), speed) << "it stays with the guild";

  ben.Send(TCM_ARMY_APPLYFOR{.ArmyID = std::to_string(world.lobby.Part<Guilds>().Of(Of("Ann").role)->id)});
  ben.Settle();
  // Both sides are true for Ben and false for Ann: his contribution is 0 after his return, hers is
  // not.
  for (const TMember& one : world.lobby.Part<Guilds>().ListOf(*world.lobby.Part<Guilds>().Of(Of("Ben").role)).List)
    EXPECT_EQ(one.skill_contribution == 0, one.RoleID == Of("Ben").Uid()) << "like donations, it begins anew";
}

TEST_F(GuildSkillServer, ANewDayIsSentToThoseWhoHaveThePageOpen) {
  Gain(150);
  EXPECT_EQ(Give(ann), 0u);
  EXPECT_EQ(ann.Await<TSM_SKILL_LIST>().con_list.front().count, 1u);
  // Nothing is requested after this step, so the list with the count back at 0 must come by
  // itself.
  clock.Advance(86400);
  EXPECT_EQ(ann.Await<TSM_SKILL_LIST>().con_list.front().count, 0u);
}

// Upgrade budget: 2.5 % for speed, turning and sight, nothing for hit points, armour and damage.
TEST(GuildSkillBudget, AllLevelsKeepToIt) {
  // No server loads the tables here, so the test does it before the first lookup. The path is
  // relative, so the working directory must be the one that holds build.
  TableSet::Publish(std::make_unique<TableSet>("build/data/tables"));
  const VehicleSetup alone = FactorySetup(kKestrel);
  VehicleSetup all = alone;
  for (const StdBianconeriskills* row : GuildSkills::All())
    all.All<TArmySkill>().push_back(
        {.stdID = std::uint32_t(row->ID), .exp = 0, .level = std::uint32_t(row->Skillmax), .complete = 0});
  const auto ratio = [&](std::uint32_t property, int slot) { return BattleGain(all, alone, property, slot); };
  for (const std::uint32_t felt : {6, 8, 10, 182, 206}) EXPECT_NEAR(ratio(felt, 0), 1.025, 0.001) << felt;
  // Compared without tolerance, since even the smallest gain in these would break the budget.
  for (const std::uint32_t decides : {1, 3, 4, 5}) EXPECT_EQ(ratio(decides, 0), 1) << decides;
  EXPECT_EQ(ratio(501, 1), 1);
  EXPECT_EQ(ratio(506, 1), 1);
}

}  // namespace guild_skill_test
