// The screen of skills, and their effect in the next battle.
#include "core/state/GlobalDatas.h"
#include "crew/science/screens/ScienePageSelectUILogic.h"
#include "localserver/battle/Fights.h"
#include "rules/crew/SkillTree.h"
#include "state/crew/science/SkillDatas.h"
#include "state/crew/science/SkillPageManager.h"
#include "tables/rows_science.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"

#include <algorithm>

// The tests name these two screens just as template arguments of PushUIPlugin, so declarations are
// enough here.
class ShopMainUILogic;
class SkillMainUILogic;

namespace science_screen_test {

using namespace PROTO_SCIENCE;
// kPage follows the numbering in SomeScience, kind * 100 + 1, which gives 101 for kind 1. Its page
// and the skills 11001 and 11002 must agree with the rows that function builds.
constexpr std::uint32_t kTank = 1, kPage = 101, kNotes = 6111, kDriving = 11001, kTurning = 11002;

// A tank's skills up to the third tier.
TSM_SCIENCE SomeScience() {
  // The four pages in use are the same ones the loop below puts into page_list: kinds 1, 2, 3 and
  // 8 give 101, 201, 301 and 801.
  TSM_SCIENCE science{.reset_cost = 100,
                      .reset_time = 1,
                      .cost_type = 1,
                      .exp_store = 340,
                      .page_razi = kPage,
                      .page_helicopter = 201,
                      .page_vavova = 301,
                      .page_rocket = 801};
  for (const std::uint32_t kind : {1, 2, 3, 8})
    science.page_list.push_back(
        {.page_idx = kind * 100 + 1, .vehicle_type = kind, .expire = 0, .name = "ID_SciencePage", .page_num = 1});
  // Level 0 stands for a skill that is unlocked but not raised; a skill missing from this list,
  // such as 11004, isn't unlocked at all. The first tier adds up to 5 + 3 + 0 = 8 points, on which
  // the counts expected below depend.
  const std::pair<std::uint32_t, std::uint32_t> levels[] = {{11001, 5}, {11002, 3}, {11003, 0}, {12001, 5},
                                                            {12002, 4}, {13001, 1}, {13002, 0}};
  for (const auto& [skill, level] : levels)
    science.science.push_back({.vehicle_type = kTank, .science_id = skill, .science_level = level, .page_idx = kPage});
  return science;
}

// A reply that keeps the costs and the pages in use but lists no pages or skills. A test adds what
// has changed, and the rest of the player's state has to survive: after an answer with one skill,
// the tier still counts the points of the others.
TSM_SCIENCE Answer() {
  TSM_SCIENCE science = SomeScience();
  science.page_list.clear();
  science.science.clear();
  return science;
}

// Clears the screens first, so it can be called again after a Pictures callback has left one open.
// The step gives the screen time to open before anything is clicked.
void OpenSkills(PlayerRig& ui) {
  UISubsystem::ClearAllUI();
  UISubsystem::PushUIPlugin<SkillMainUILogic>();
  ui.Step(0.6);
}

// Nothing answers by itself here: the test takes each request with Sent and hands the reply to
// Receive. Sent must give out a request just once, or the checks for a second one would find the
// first again.
TEST(SkillScreen, LearnsRaisesAndResets) {
  PlayerRig ui;
  ui.Receive(SomeScience());
  ui.Have(kNotes, 3);
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Silver, 12000);
  ui.Pictures("skills", [&] {
    OpenSkills(ui);
    ui.Click("Skill13001");
  });
  OpenSkills(ui);
  // Some skills are still below their maximum. ResearchTakesNotes, where all of them have reached
  // it, clicks this button.
  EXPECT_FALSE(ui.Shown("ResearchButton"));
  EXPECT_TRUE(ui.Shown("Skill11004/Lock")) << "it can be unlocked";
  EXPECT_FALSE(ui.Shown("Skill11003/Lock")) << "unlocked, without a level";
  ui.Click("Skill11002");
  ui.Step(0.3);
  EXPECT_EQ(ui.Text("UnlockSkill/CurLevelValue"), "3");
  ui.Click("UnlockSkill/UpgradeButton");
  const auto raised = ui.Sent<TCM_SCIENCE_LEVELUP>();
  ASSERT_TRUE(raised);
  EXPECT_EQ(raised->science_id, kTurning);
  EXPECT_EQ(raised->page_idx, kPage);
  // Three seconds without a reply show that the button waits for the answer itself and not for
  // some short delay.
  ui.Step(3);
  ui.Click("UnlockSkill/UpgradeButton");
  EXPECT_FALSE(ui.Sent<TCM_SCIENCE_LEVELUP>()) << "before a slow answer it would pay for the next level, too";
  TSM_SCIENCE answer = Answer();
  answer.science.push_back({.vehicle_type = kTank, .science_id = kTurning, .science_level = 4, .page_idx = kPage});
  ui.Receive(answer);
  EXPECT_EQ(ui.Text("UnlockSkill/CurLevelValue"), "4");
  EXPECT_TRUE(ui.Shown("UnlockSkill/LevelFx"));
  // 5 for 11001, the new 4 for 11002 and 0 for 11003.
  EXPECT_EQ(ui.Text("Tier1/MaxPointCount"), "9/12");

  ui.Click("Skill11004");  // not learned
  ui.Step(0.3);
  // The same button sends an unlock request here and a level-up above: which one depends on
  // whether the player already has the picked skill.
  ui.Click("UnlockSkill/UpgradeButton");
  EXPECT_TRUE(ui.Sent<TCM_SCIENCE_UNLOCK>());
  ui.Receive(Answer());    // the button works again
  ui.Click("Skill14001");  // its tier is closed
  ui.Step(0.3);
  ui.Click("UnlockSkill/UpgradeButton");
  EXPECT_FALSE(ui.Sent<TCM_SCIENCE_UNLOCK>());
  EXPECT_NE(ui.Text("Tier4/SkillLimitLabel"), "");
  EXPECT_TRUE(ui.Shown("Tier5/SkillLimit"));
  EXPECT_EQ(ui.Text("Tier5/SkillLimitLabel"), "") << "one hint is enough";

  // The reset is confirmed in a question of its own, so the request is expected after OKButton.
  ui.Click("ResetButton");
  ui.Step(0.5);
  ui.Click("OKButton");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Sent<TCM_SCIENCE_RESET>());
  TSM_SCIENCE reset = Answer();
  // The loop binds to a member of the returned object, which keeps the whole temporary alive until
  // the loop ends.
  for (const TSCIENCE& one : SomeScience().science) {
    reset.science.push_back(one);
    reset.science.back().science_level = 0;
  }
  // The 9 points are what the tier held before the reset, 5 + 4 + 0. They come back as a count for
  // the tier, while its levels drop to 0 of 12.
  reset.sk_list.push_back({.vehicle_type = kTank, .tier = 1, .skill_count = 9, .page_idx = kPage});
  ui.Receive(reset);
  EXPECT_EQ(ui.Text("Tier1/SkillGoodsNum"), "9");
  EXPECT_EQ(ui.Text("Tier1/MaxPointCount"), "0/12");
  ui.Step(1);
  EXPECT_EQ(ui.Problems(), "");
}

// Comparing with the remembered name saves writing out a text of the tables. The click at the end
// is needed as a counterpart: without it, the test would also pass if Skill12001 didn't react to
// anything.
TEST(SkillScreen, HoldingASkillOnlyDescribesIt) {
  PlayerRig ui;
  ui.Receive(SomeScience());
  OpenSkills(ui);
  ui.Click("Skill11002");
  ui.Step(0.3);
  const std::string picked = ui.Text("UnlockSkill/SkillName");
  ui.Hold("Skill12001", 0.4);
  ui.Step(0.3);
  EXPECT_EQ(ui.Text("UnlockSkill/SkillName"), picked);
  ui.Click("Skill12001");
  ui.Step(0.3);
  EXPECT_NE(ui.Text("UnlockSkill/SkillName"), picked);
}

// The player has 30 notes, while 3 are enough for the first test to raise the same skill, so it
// isn't a lack of notes that prevents a second request. No answer is received while the button is
// held.
TEST(SkillScreen, AHeldButtonPaysOnceBeforeTheAnswer) {
  PlayerRig ui;
  ui.Receive(SomeScience());
  ui.Have(kNotes, 30);
  OpenSkills(ui);
  ui.Click("Skill11002");
  ui.Step(0.3);
  // Drops what opening the screen and picking the skill may have sent, so that the count below
  // covers the held button alone.
  ui.sent.clear();
  ui.Hold("UnlockSkill/UpgradeButton", 3);
  ui.Step(1);
  // Rec gives a null pointer for a message of another type, so other traffic isn't counted.
  EXPECT_EQ(std::ranges::count_if(ui.sent,
                                  [](const MessageObject& one) { return one.Rec<TCM_SCIENCE_LEVELUP>() != nullptr; }),
            1);
}

TEST(SkillScreen, OpensWithTanks) {
  PlayerRig ui;
  ui.Receive(SomeScience());
  OpenSkills(ui);
  ui.Click("HelicopterButton");
  ui.Step(0.3);
  EXPECT_TRUE(ui.Shown("Skill21001"));
  ui.Click("MainCloseButton");
  ui.Step(0.6);
  // Pushed directly and not through OpenSkills, which would clear all screens first; here the
  // screen must have been closed by its own button.
  UISubsystem::PushUIPlugin<SkillMainUILogic>();
  ui.Step(0.6);
  EXPECT_TRUE(ui.Shown("Skill11001"));
}

// Research needs the skills at their maximum, so the test starts from there. It then covers
// levelling up a research, handing in notes for experience, and the state in which nothing is left
// to research.
TEST(SkillScreen, ResearchTakesNotes) {
  PlayerRig ui;
  GlobalDatas::Datas().SetMilitaryrank(3);
  TSM_SCIENCE all = SomeScience();
  all.science.clear();
  // Taking the skills and their highest levels from the tables keeps this complete when the tables
  // change.
  for (const SkillTier& tier : ScienceTiers(int(kTank)))
    for (const StdScience* skill : tier.skills)
      all.science.push_back({.vehicle_type = kTank,
                             .science_id = std::uint32_t(skill->id),
                             .science_level = std::uint32_t(skill->max_level),
                             .page_idx = kPage});
  all.research.push_back({.vehicle_type = kTank, .research_level = 3, .cur_exp = 40, .id = 10001});
  all.research.push_back({.vehicle_type = kTank, .research_level = 10, .cur_exp = 0, .id = 10002});
  ui.Receive(all);
  // Five kinds of notes, 6111 to 6115, with seven of each.
  for (std::uint32_t notes = kNotes; notes < kNotes + 5; ++notes) ui.Have(notes, 7);
  ui.Pictures("research", [&] {
    OpenSkills(ui);
    ui.Click("ResearchButton");
  });
  ui.Pictures("research-notes", [&] {
    OpenSkills(ui);
    ui.Click("ResearchButton");
    ui.Step(0.3);
    ui.Click("ExpstoreButton");
    ui.Step(0.3);
    ui.Click("ExpItem#1/MaxButton");
  });
  OpenSkills(ui);
  EXPECT_TRUE(ui.Shown("SkillPageObj"));
  ui.Click("ResearchButton");
  ui.Step(0.3);
  EXPECT_FALSE(ui.Shown("SkillPageObj")) << "all pages share the research";
  // Another screen is opened above this one and closed again. The research must still be in view
  // afterwards, as the next click needs its button.
  UISubsystem::PushUIPlugin<ShopMainUILogic>();
  ui.Step(0.6);
  UISubsystem::PopUIPlugin();
  ui.Step(0.6);
  ui.Click("Research10001/UnlockButton");
  EXPECT_TRUE(ui.Sent<TCM_RESEARCH_LEVELUP>());
  // The second button belongs to a different research: a pending answer has to hold back all of
  // them, not just the one that was tapped.
  for (const char* attribute : {"Research10001/UnlockButton", "Research10003/UnlockButton"}) ui.Click(attribute);
  EXPECT_FALSE(ui.Sent<TCM_RESEARCH_LEVELUP>()) << "the first tap hasn't been answered yet";
  ui.Click("ExpstoreButton");
  ui.Step(0.3);
  ui.Click("ExpItem#1/MaxButton");
  ui.Step(0.1);
  // MaxButton picks all 7 notes of the first kind, so 140 means 20 for each note.
  EXPECT_EQ(ui.Text("GetExpValue"), "140");
  ui.Have(kNotes + 1, 8);
  EXPECT_EQ(ui.Text("GetExpValue"), "140") << "other notes don't change what is picked";
  ui.Click("ExpstoreSubButton");
  const auto handed = ui.Sent<TCM_RESEARCH_EXP>();
  ASSERT_TRUE(handed);
  // Asserted and not merely expected, because the next line reads the first element.
  ASSERT_EQ(handed->item_list.size(), 1u);
  EXPECT_EQ(handed->item_list[0].item_count, 7u);
  ui.Click("ExpstoreSubButton");
  EXPECT_FALSE(ui.Sent<TCM_RESEARCH_EXP>()) << "a double tap hands them in once";
  TSM_SCIENCE done = Answer();
  // The research of all four kinds is filled, not just that of the tank, so that no vehicle is
  // left which could use more notes.
  for (const std::uint32_t kind : {1, 2, 3, 8})
    for (const StdScience* row : ResearchOf(int(kind)))
      done.research.push_back(
          {.vehicle_type = kind, .research_level = std::uint32_t(row->max_level), .id = std::uint32_t(row->id)});
  ui.Receive(done);
  EXPECT_FALSE(ui.Shown("ExpstoreButton")) << "more notes would be lost";
  EXPECT_EQ(ui.Problems(), "");
}

TEST(SkillScreen, AResearchNamesAllOfItsAttributes) {
  // The single row replaces the table of skills and has two attributes, 4101 and 4102. The second
  // has no values of its own, and 100 is displayed as +1%.
  const TestTables tables({{&StdScience::kClass,
                            "id apply_warshiptype max_level skill_type propid1 propid1_par1 propid1_par2 propid2\n"
                            "1 1 10 3 4101 100 100 4102\n"}},
                          TestTables::Others::OfTheGame);
  PlayerRig ui;
  ui.Receive(SomeScience());
  OpenSkills(ui);
  ui.Click("ResearchButton");
  ui.Step(0.3);
  ui.Picture("research-two");
  EXPECT_EQ(ui.Text("Research1/SkillName"), "Sight, Hit points");
  EXPECT_EQ(ui.Text("Research1/AddValue"), "+1%") << "it is the same for both";
}

TEST(SkillPages, HaveDefaultNamesOrThePlayersOwn) {
  PlayerRig ui;
  ui.Receive(SomeScience());
  const SkillPageManager& pages = SkillPageManager::Ins();
  EXPECT_EQ(pages.PageName(kPage), "Page 1");
  EXPECT_FALSE(pages.IsUnlockSciencePage(102));
  // Pages which the player hasn't bought are listed as well: the message above contains just one
  // for the tank.
  EXPECT_EQ(ScienePageSelectUILogic::PagesOf(int(kTank)).size(), 3u);
  TSM_SCIENCE_PAGE_UPDATE bought;
  bought.page.Make() = {.page_idx = 102, .vehicle_type = kTank, .expire = 0, .name = "Snipers", .page_num = 2};
  ui.Receive(bought);
  EXPECT_EQ(pages.PageName(102), "Snipers");
  bought.page.Make() = {.page_idx = 102, .vehicle_type = kTank, .expire = 0, .name = "1185", .page_num = 2};
  ui.Receive(bought);
  EXPECT_EQ(pages.PageName(102), "1185") << "this is also the id of a text";
  // A name that is the key of a text is replaced by this text, followed by the page's number. The
  // odd page_num 7 shows that the number comes from this field and not from the index 102 or the
  // place in the list.
  bought.page.Make() = {.page_idx = 102, .vehicle_type = kTank, .expire = 0, .name = "ID_CHAT_Team", .page_num = 7};
  ui.Receive(bought);
  EXPECT_EQ(pages.PageName(102), L("ID_CHAT_Team") + "7") << "as another server calls it";
  ui.Receive(
      TSM_SCIENCE_PAGE_SET_UPDATE{.page_razi = 102, .page_helicopter = 201, .page_vavova = 301, .page_rocket = 801});
  EXPECT_EQ(pages.GetCurSelectScienePageIndexByVehicleType(int(kTank)), 102u);
}

// Here page 1 isn't in the tables and is known from messages alone. The clock is set by hand,
// because the second page runs out during the test.
TEST(SkillPages, OtherServersHavePagesWithoutARow) {
  PlayerRig ui;
  GlobalDatas::Datas().SetCurServerTime(1000);
  TSM_SCIENCE science{.page_razi = 1, .page_helicopter = 2, .page_vavova = 3, .page_rocket = 8};
  ui.Receive(science);
  // Asks anew at each call, so that a change of the clock takes effect without another message.
  const auto inUse = [] { return SkillPageManager::Ins().GetCurSelectScienePageIndexByVehicleType(int(kTank)); };
  EXPECT_EQ(inUse(), 1u);
  science.page_list = {{.page_idx = 1, .vehicle_type = kTank, .name = "ID_CHAT_Team", .page_num = 1},
                       {.page_idx = 102, .vehicle_type = kTank, .expire = 1010, .name = "Snipers", .page_num = 2}};
  science.page_razi = 102;
  ui.Receive(science);
  EXPECT_EQ(inUse(), 102u);
  const auto pages = ScienePageSelectUILogic::PagesOf(int(kTank));
  // The three pages of the tables, 102 among them, and page 1, which has no row and is appended at
  // the end.
  ASSERT_EQ(pages.size(), 4u);
  EXPECT_EQ(pages.back().DDText, L("ID_CHAT_Team") + "1");
  EXPECT_TRUE(pages.back().IsUnlock);
  // A page is over at the very second of its expire time, 1010. Page 1 has expire 0, which means
  // without an end, and takes its place although the last message still named 102 as the one in
  // use.
  GlobalDatas::Datas().SetCurServerTime(1010);
  EXPECT_EQ(inUse(), 1u) << "the other one has run out";
}

TEST(SkillPages, ANameIsForThePageInTheQuestion) {
  PlayerRig ui;
  GlobalDatas::Datas().SetMilitaryrank(3);
  ui.Receive(SomeScience());
  TSM_SCIENCE_PAGE_UPDATE bought;
  // The second page must belong to the player before the server can report it as the one in use.
  bought.page.Make() = {.page_idx = 102, .vehicle_type = kTank, .expire = 0, .name = "", .page_num = 2};
  ui.Receive(bought);
  OpenSkills(ui);
  ui.Click("SkillPageObj/RenameSprite");
  ui.Step(0.6);
  ui.Receive(  // a slow answer: the player has changed the page just before
      TSM_SCIENCE_PAGE_SET_UPDATE{.page_razi = 102, .page_helicopter = 201, .page_vavova = 301, .page_rocket = 801});
  ui.Type("InputLab", "Snipers");
  ui.Click("OKButton");
  ui.Step(0.5);
  const auto named = ui.Sent<TCM_SCIENCE_PAGE_RENAME>();
  ASSERT_TRUE(named);
  EXPECT_EQ(named->page_idx, kPage);
  // The same dialog opens for another page after a name has been typed, so this also shows that
  // "Snipers" isn't left in the input.
  ui.Click("HelicopterButton");
  ui.Step(0.5);
  ui.Click("SkillPageObj/RenameSprite");
  ui.Step(0.6);
  ui.Click("OKButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Sent<TCM_SCIENCE_PAGE_RENAME>())
      << "the input is empty, although this page is called \"Page 1\", too";
}

// ---- with the server

struct Played : testing::Test {
  LobbyRig rig;
  void SetUp() override {
    // Registered before the login, since the login is what creates the role.
    rig.World().lobby.OnNewRole([](localserver::Player& player) { player.SetLevel(3); });
    rig.Login("Ann");
    rig.World().lobby.Do("notes", [&] {
      localserver::Player player = rig.Player();
      player.Give({{2002, 50000}, {kNotes, 10}}, {.show = PROTO_ITEMPACK::emItemShowType_None});
    });
    rig.Step(3);
  }
  // The vehicle must have a property with prop_id 6, because the result of the search is read
  // directly.
  static std::int32_t SpeedOf(const localserver::VehicleInfo& vehicle) {
    return std::int32_t(
        std::ranges::find(vehicle.props, 6u, [](const auto& prop) { return prop.prop_id; })->prop_value);
  }
};

// At rank 3 the player learns to drive faster, buys a second page and selects it in the team's room; the next battle
// uses it.
TEST_F(Played, APageChosenInTheTeamsRoomAppliesToTheBattle) {
  rig.Click("SkillButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("Skill11001"); }));
  rig.Step(0.5);
  // No skill has been clicked, so the screen must open with 11001 picked. The first click unlocks
  // it at level 0, and the five in the loop raise it.
  rig.Click("UnlockSkill/UpgradeButton");
  ASSERT_TRUE(rig.Until([&] { return SkillDatas::Ins().GetSkillLevel(kDriving, kPage) == 0; }));
  for (int level = 1; level <= 5; ++level) {
    rig.Step(0.3);
    rig.Click("UnlockSkill/UpgradeButton");
    // Each level waits for its answer, because the button ignores taps until then. The level is
    // printed to tell which one failed.
    ASSERT_TRUE(rig.Until([&] { return SkillDatas::Ins().GetSkillLevel(kDriving, kPage) == level; })) << level;
  }
  rig.Step(0.5);
  rig.Picture("skills-played");
  rig.Click("SkillPageObj/CurSelectLabel");
  rig.Step(0.3);
  rig.Picture("skills-pages");
  // The second page isn't bought yet, so picking it leads to the question that OKButton confirms.
  rig.Click("FreedomRoom_1");
  rig.Step(0.5);
  rig.Picture("skills-buy-page");
  rig.Click("OKButton");
  ASSERT_TRUE(rig.Until([&] { return SkillPageManager::Ins().IsUnlockSciencePage(102); }));
  rig.Step(0.5);
  rig.Click("MainCloseButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("PlayButton"); }));
  rig.Step(1);

  const auto speed = [&](std::uint32_t vehicle) {
    return SpeedOf(localserver::SeatOf(rig.Player(), localserver::Garage::Chosen(rig.Player(), vehicle), 0).vehicle);
  };
  // Measured while the first page is still in use. Both vehicles are needed, because which one the
  // player drives is known only once the battle has begun.
  std::map<std::uint32_t, std::int32_t> learned{{kKestrel, speed(kKestrel)}, {kBulwark, speed(kBulwark)}};
  rig.Click("PlayButton");
  rig.Click("MoreGameButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("MatchTeamFrame") && rig.Shown("SkillPageObj/CurSelectLabel"); }));
  rig.Step(0.5);
  EXPECT_EQ(rig.Text("SkillPageObj/PageName"), "Page 1");
  rig.Click("SkillPageObj/CurSelectLabel");
  rig.Step(0.5);
  rig.Picture("team-pages");
  rig.Click("FreedomRoom_1");
  ASSERT_TRUE(rig.Until([&] { return rig.Text("SkillPageObj/PageName") == "Page 2"; }));
  rig.Click("StarFightButton");
  const auto battle = [&] { return rig.World().lobby.Part<localserver::Fights>().battles.Of(rig.Player().Uid()); };
  ASSERT_TRUE(rig.Until([&] { return bool(battle()); }));
  const localserver::VehicleInfo& driven = battle()->SeatOf(rig.Player().Uid())->vehicle;
  // Five levels make 5%: for example, 1050 with the first page against 1000 with the empty second
  // one gives 1.05. The quotient needs floats, since whole numbers would give 1.
  EXPECT_NEAR(float(learned[driven.StdVehicleID]) / float(SpeedOf(driven)), 1.05, 0.001)
      << "the second page has no skills";
}

}  // namespace science_screen_test
