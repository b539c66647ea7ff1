// The guild's page of skills.
#include "localserver/social/guild/Guilds.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "social/guild/screens/LegionMainUILogic.h"
#include "state/social/guild/LegionSkillDatas.h"
#include "tests/rig/GuildRig.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/TestTables.h"

namespace guild_skills_screen_test {

using namespace PROTO_ARMY_FRAME;
using namespace PROTO_CMD_TYPE;

TEST(GuildSkillScreen, TakesDonationsAndSpeedsUpLevels) {
  GuildRig ui;
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Silver, 12000);
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 7);
  ui.Join(GuildRig::CopperFoxes());
  const auto now = std::uint32_t(GlobalDatas::Datas().CurServerTime());
  // The fields of a skill are its ID, experience, level and time of completion. Skill 4402 is
  // under way with 2500 seconds to go. In con_list, kind 1 has been given once today, which leaves
  // 2.
  TSM_SKILL_LIST list{.skill_list = {{4401, 80, 1, 0},
                                     {4402, 0, 0, now + 2500},
                                     {4403, 600, 3, 0},
                                     {4404, 0, 0, 0},
                                     {4405, 0, 0, 0},
                                     {4406, 0, 0, 0}},
                      .con_list = {{1, 1}, {2, 0}},
                      .skillcd_list = {{1, 0}, {2, 0}}};
  ui.Receive(list);
  const auto open = [&] {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<LegionMainUILogic>(nullptr, int(LegionTabType::TabSkill));
    ui.Step(0.6);
  };
  ui.Pictures("guild-skills", open);
  ui.Pictures("guild-skills-wait", [&] {
    open();
    ui.Click("Skill4402");
  });
  open();
  EXPECT_EQ(ui.Text("Donate1/TodayDonateSurplusCount"), "Left today: 2");
  ui.Click("Donate1/UpgradeButton");
  const auto gift = ui.Sent<TCM_SKILL_DONATE>();
  ASSERT_TRUE(gift);
  EXPECT_EQ(gift->skill_id, 4401u);
  EXPECT_EQ(gift->buy_id, 1001u);
  // Time alone must not free the button: after three seconds the first gift still blocks a second.
  ui.Step(3);
  ui.Click("Donate1/UpgradeButton");
  EXPECT_FALSE(ui.Sent<TCM_SKILL_DONATE>()) << "the player's own gift isn't answered yet";
  // The experience grows but con_list stays the same, so this can't be the answer to the player's
  // gift. Below, the count rises to 2 as well, and that shows the effect.
  list.skill_list[0].exp += 20;
  ui.Receive(list);
  EXPECT_FALSE(ui.Shown("Skill4401/SilverEffect")) << "another member was faster";
  list.skill_list[0].exp += 20;
  list.con_list[0].count = 2;
  ui.Receive(list);
  EXPECT_TRUE(ui.Shown("Skill4401/SilverEffect"));
  ui.Click("Donate2/UpgradeButton");
  EXPECT_FALSE(ui.Sent<TCM_SKILL_DONATE>()) << "the player doesn't have enough gold";
  open();  // the shop had covered the guild
  ui.Click("Skill4403");
  EXPECT_FALSE(ui.Shown("Donate1")) << "the guild's level is too low";
  ui.Click("Skill4402");
  // Raises the amount from 1 to 2, which the message then carries as its count.
  ui.Click("Donate1/AddButton");
  ui.Click("Donate1/UpgradeButton");
  const auto sooner = ui.Sent<TCM_SKILL_COMPLETE_DEC>();
  ASSERT_TRUE(sooner);
  EXPECT_EQ(sooner->count, 2u);
  // The level ends in two seconds and the test steps four. The client has to raise the level from
  // 0 to 1 by itself, without another list.
  list.skill_list[1].complete = std::uint32_t(GlobalDatas::Datas().CurServerTime()) + 2;
  ui.Receive(list);
  ui.sent.clear();
  ui.Step(4);
  int asked = 0;
  // Counts the requests instead of looking for one, since asking again on each frame after the end
  // would flood the server.
  for (const MessageObject& one : ui.sent) asked += one.Is(CMD_TYPE_SOCIAL_ARMY_FRAME, CM_SKILL_REFRESH);
  EXPECT_EQ(asked, 1);
  EXPECT_EQ(LegionSkillDatas::Ins().GetLegionSkill(4402).level, 1u);
  EXPECT_EQ(ui.Problems(), "");
  EXPECT_TRUE(ui.Shown("Skill4402/Frame"));
  // Skill 4402 was selected until now, so seeing the frame on 4401 proves that the selection was
  // reset.
  ui.Click("TabMain");
  ui.Click("TabSkill");
  ui.Step(0.6);
  EXPECT_TRUE(ui.Shown("Skill4401/Frame")) << "each visit begins with the first skill";
}

TEST(GuildSkillScreen, ALevelCountsOnceIfTheServerKeepsItsTime) {
  GuildRig ui;
  ui.Join(GuildRig::CopperFoxes());
  const auto now = std::uint32_t(GlobalDatas::Datas().CurServerTime());
  // The time of completion is 100 seconds past, but the level is already 2. Adding the finished
  // level again would show 3.
  ui.Receive(TSM_SKILL_LIST{.skill_list = {{4401, 30, 2, now - 100}}});
  EXPECT_EQ(LegionSkillDatas::Ins().GetLegionSkill(4401).level, 2u);
  EXPECT_EQ(LegionSkillDatas::Ins().GetLegionSkill(4401).exp, 30u);
}

TEST(GuildSkillScreen, IsReachedInTheGame) {
  LobbyRig rig;
  // Set before the login, because that is when Ann's role is created and receives its level and
  // silver.
  rig.World().lobby.OnNewRole([](localserver::Player& player) {
    player.SetLevel(6);
    player.Give({2002, 100'000});
  });
  rig.Login("Ann");
  rig.World().lobby.Do("a guild", [&] {
    localserver::Player player = rig.Player();
    localserver::Guilds& guilds = rig.World().lobby.Part<localserver::Guilds>();
    guilds.Found(player, {.Name = "Foxes", .JoinLevel = 1, .JoinVip = 0, .JoinSet = eJoinSet_Immediate});
    // Gain needs the guild that Of looks up, so it has to come after Found in the same job.
    guilds.Gain(*guilds.Of(player.role), 150);
  });
  rig.Step(3);
  for (const char* button : {"ArmyGroupButton", "TabSkill"}) {
    ASSERT_TRUE(rig.Until([&] { return rig.Shown(button); })) << button;
    rig.Step(0.5);
    rig.Click(button);
  }
  // Waits for the server to count each gift before pressing again; a tap while one is unanswered
  // would send nothing, and the loop would wait in vain.
  for (std::uint32_t given = 1; given <= 3; ++given) {
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("Donate1/UpgradeButton"); }));
    rig.Step(0.5);
    rig.Click("Donate1/UpgradeButton");
    ASSERT_TRUE(rig.Until([&] { return LegionSkillDatas::Ins().DonateCount(1) == given; })) << given;
  }
  // A time of completion shows that the three gifts were enough to start a level.
  EXPECT_GT(LegionSkillDatas::Ins().GetLegionSkill(4401).complete, 0u);
  rig.Step(1);
  rig.Picture("guild-skills-played");
}

TEST(GuildSkillScreen, OffersSkillsThatNobodyHasBegun) {
  GuildRig ui;
  // One skill that unlocks at level 2, and one row for its first step with 60 experience. The
  // expected "0/60" comes from these rows, because the server's list below is empty.
  const TestTables tables({{&StdBianconeriskills::kClass, "ID Skillid Skillmax Skillunlock\n1 4401 5 2\n"},
                           {&StdBianconeriskillsUpgradeid::kClass, "ID Experience CompleteTime\n4401001 60 3600\n"}},
                          TestTables::Others::OfTheGame);
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Silver, 12000);
  ui.Join(GuildRig::CopperFoxes());
  UISubsystem::PushUIPlugin<LegionMainUILogic>(nullptr, int(LegionTabType::TabSkill));
  ui.Receive(TSM_SKILL_LIST{});
  ui.Step(0.6);
  EXPECT_EQ(ui.Text("Skill4401/ProgressExp"), "0/60");
  ui.Click("Donate1/UpgradeButton");
  EXPECT_EQ(ui.Sent<TCM_SKILL_DONATE>()->skill_id, 4401u);
}

TEST(GuildSkillScreen, StaysLockedIfTheTablesNameNoLevel) {
  // There are no rows for upgrades here. The 50 is far above the 2 of Skillunlock, so the lock
  // comes from the missing row and not from a guild that is too small.
  const TestTables tables({{&StdBianconeriskills::kClass, "ID Skillid Skillmax Skillunlock\n1 4401 5 2\n"}});
  EXPECT_EQ(GuildSkills::StateOf({.stdID = 4401}, 50), GuildSkills::SkillDonateState::LegionLevelUnEnough);
}

}  // namespace guild_skills_screen_test
