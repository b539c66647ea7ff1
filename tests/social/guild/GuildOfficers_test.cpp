// What the officers of a guild can see and do, depending on their posts.
#include "core/state/GlobalConfig.h"
#include "engine/input.h"
#include "engine/ui/controls/input_field.h"
#include "protocol/PROTO_CHAT.h"
#include "social/guild/screens/JoinConditions.h"
#include "social/guild/screens/LegionCreateUILogic.h"
#include "social/guild/screens/LegionMainUILogic.h"
#include "tables/rows_general.h"
#include "tables/rows_shop.h"
#include "tests/rig/GuildRig.h"
#include "tests/rig/TestTables.h"

#include <gtest/gtest.h>

namespace guild_officers_test {

using namespace PROTO_ARMY_FRAME;

// Checks which buttons an officer's post brings, and which requests those buttons send. Belong
// makes the player role 1 of a guild with the wanted post; Apply and Log fill the windows for
// applications and events. The tests then press their way through the windows and read the last
// request of a kind, or hand in the server's answer and look at what changes. Player data and
// switches such as GlobalConfig are shared by the whole program, so tests that change them also
// put them back or clear them.
struct GuildOfficers : testing::Test {
  void Belong(EArmyJob job, int others = 3) {
    // The guild has one member more than there are others, because the player is role 1. Their
    // summaries come before the list that refers to them.
    ui.Meet(others + 1);
    TSM_ARMY_INFO guild = GuildRig::CopperFoxes(std::uint32_t(others + 1), job);
    guild.JoinSet = eJoinSet_Ask;
    // The tests of the conditions count from this value: one press on the plus button makes it 3.
    guild.JoinLevel = 2;
    guild.InviteCount = 1;
    guild.InviteCountMax = 3;
    ui.Join(std::move(guild));
    TSM_MEMBER_LIST list;
    // Role 2 leads the guild unless the player does, so there is exactly one leader. The
    // contributions wrap at 4000 and so aren't in the order of the roles: 1250, 2500, 3750, then
    // 5000 % 4000 = 1000.
    for (int i = 1; i <= others + 1; ++i)
      list.List.push_back({.RoleID = std::to_string(i),
                           .Job = i == 1                             ? job
                                  : i == 2 && job != eArmyJob_Master ? eArmyJob_Master
                                                                     : eArmyJob_Normal,
                           .Contribution = std::uint32_t(1250 * i % 4000),
                           .online = std::uint32_t(i % 3),
                           .totalSocre = std::uint32_t(i * 170)});
    ui.Receive(std::move(list));
    TSM_ARMY_JOB_INFO posts;
    posts.info_list.push_back({.MemberID = "1", .Job = job});
    ui.Receive(std::move(posts));
  }
  // The IDs start at 71 and the roles at 2, so an answer that mixes up the two is noticed. From
  // the sixth application on the roles begin again at 1.
  void Apply(std::uint32_t count) {
    TSM_APPROVE_LIST asks;
    for (std::uint32_t i = 1; i <= count; ++i)
      asks.List.push_back({.ID = 70 + i, .RoleID = std::to_string(i % 6 + 1), .Select = false, .Level = 5 + i});
    ui.Receive(std::move(asks));
  }
  void Log() {
    TSM_LOG_ARMY_LIST log;
    const std::pair<std::uint32_t, std::vector<std::string>> kEvents[] = {
        {1001, {"2"}}, {1001, {"3"}}, {1003, {"2", "10"}}, {1002, {"3"}}, {1001, {"4"}}, {1003, {"4", "6"}}};
    std::uint64_t time = 1'935'000'000;
    for (const auto& [event, roles] : kEvents) {
      // The time grows with each line, by 20,000 seconds. The six lines span 100,000 seconds, more
      // than the 86,400 of a day, so they can't all fall on the same date.
      TlogArmy& line = log.List.emplace_back(TlogArmy{.Time = time += 20'000, .EventID = event});
      line.Param.assign(roles.begin(), roles.end());
    }
    ui.Receive(std::move(log));
  }
  void Open(LegionTabType tab = LegionTabType::TabMain) {
    UISubsystem::PushUIPlugin<LegionMainUILogic>({}, tab);
    ui.Step(0.8);
  }
  // The half second lets a window open or close before the next button is looked for.
  void Press(const std::string& button) {
    ui.Click(button);
    ui.Step(0.5);
  }
  GuildRig ui;
};

// For each post: the buttons of the first page, of the windows that it opens, and of the menu for a member.
TEST_F(GuildOfficers, EachPostOnlySeesWhatItAllows) {
  // The words stand in the order in which the loop below visits the buttons, each followed by a
  // space, since the collected text is compared as a whole.
  constexpr std::pair<EArmyJob, const char*> kSeen[] = {
      {eArmyJob_Normal, "Dynamic "},
      {eArmyJob_CommanderRazi, "Apply Invite Dynamic "},
      {eArmyJob_CommanderArmored, "Apply Invite Dynamic "},
      {eArmyJob_CommanderHelicopter, "Apply Invite Dynamic "},
      {eArmyJob_CommanderRPG, "Apply Invite Dynamic "},
      {eArmyJob_ViceMaster, "Apply Invite Dynamic Setting Condition Approval Notice Manifesto "},
      {eArmyJob_Master, "Apply Invite Dynamic Setting ChangeName Condition Approval Notice Manifesto Further "}};
  for (const auto& [job, expected] : kSeen) {
    Belong(job);
    Open();
    std::string seen;
    // Notes the name of a visible button and also returns whether it is visible, so a window is
    // only entered by those who have the button for it.
    const auto see = [&](const std::string& name, const std::string& object) {
      const bool shown = ui.Shown(object);
      if (shown) seen += name + " ";
      return shown;
    };
    if (see("Apply", "ApplyButton")) {
      Press("ApplyButton");
      see("Invite", "InviteButton");
      // The name of the window is needed, as CloseButton alone could be that of another one.
      Press("LegionApplyPostilSubUI/CloseButton");
    }
    see("Dynamic", "DynamicButton");
    if (see("Setting", "SettingButton")) {
      Press("SettingButton");
      see("ChangeName", "ChangeNameButton");
      see("Condition", "Condition");
      see("Approval", "AutoCheckButton");
      Press("LegionSettingUI/CloseButton");
    }
    see("Notice", "NoticeButton");
    see("Manifesto", "ManifestoButton");
    Press("TabMember");
    Press("MemberItem#3");
    EXPECT_TRUE(ui.Shown("DetailButton"));
    see("Further", "FurtherButton");
    ui.Step(0.5);
    ui.Tap({20, 300});  // beside the window
    ui.Step(0.3);
    EXPECT_FALSE(ui.Shown("DetailButton"));
    EXPECT_EQ(seen, expected) << "post " << job;
    // The next post starts without windows, or it would be judged by buttons made for the previous
    // one.
    UISubsystem::ClearAllUI();
  }
}

TEST_F(GuildOfficers, TheLogSaysWhatOtherTablesSay) {
  const TestTables tables({{&StdNotice::kClass, "id describe\n1002 {1}>{0}\n1010 Level:{0}\n"}},
                          TestTables::Others::OfTheGame);
  Belong(eArmyJob_Master);
  // The placeholders decide the order and not the parameters: {0} is role 3, Lindqvist, and {1} is
  // role 2, Okafor, so the line begins with Okafor. The 4 of the second event stays a number,
  // although a member with that role exists.
  ui.Receive(TSM_LOG_ARMY_LIST{.List = {{.Time = 1'935'000'000, .EventID = 1002, .Param = {"3", "2"}},
                                        {.Time = 1'935'000'001, .EventID = 1010, .Param = {"4"}}}});
  Open();
  Press("DynamicButton");
  EXPECT_EQ(ui.Text("Dynamicitem#2/DynamicLabel"), "Okafor>Lindqvist");
  EXPECT_EQ(ui.Text("Dynamicitem#3/DynamicLabel"), "Level:4");
}

TEST_F(GuildOfficers, ButtonsDisappearWhenTheServerClosesRenaming) {
  Belong(eArmyJob_Master);
  Open();
  Press("SettingButton");
  // The window stays open all the while, so its buttons must vanish and return without being built
  // anew. Ending with true leaves the shared switch on for other tests.
  for (const bool open : {true, false, true}) {
    GlobalConfig::Ins().EnableChangeName = open;
    UISubsystem::SyncServerFunctionSwitchState();
    for (const char* button : {"NoticeButton", "ManifestoButton", "ChangeNameButton"})
      EXPECT_EQ(ui.Shown(button), open) << button;
  }
}

TEST_F(GuildOfficers, InviteNobodyWhileTheChatIsClosed) {
  Belong(eArmyJob_Master);
  Open();
  Press("ApplyButton");
  for (const bool open : {true, false, true}) {
    GlobalConfig::Ins().EnableChat = open;
    // The new value alone changes nothing on the screen; this call tells the open windows about
    // it.
    UISubsystem::SyncServerFunctionSwitchState();
    EXPECT_EQ(ui.Shown("InviteButton"), open);
  }
}

TEST_F(GuildOfficers, OnTheFirstVisitNobodyIsMarkedAsNew) {
  for (const char* player : {"1", "2"}) {  // of one device
    // Clears before the new Uid is set, since the Uid is part of the same data. What the first
    // player has seen must not count for the second, or the members would be compared with the
    // wrong list.
    GlobalDatas::ClearDatas();
    GlobalDatas::Datas().Uid = player;
    Belong(eArmyJob_Normal);
    Open(LegionTabType::TabMember);
    EXPECT_TRUE(ui.Shown("MemberItem"));
    EXPECT_FALSE(ui.Shown("NewSprite")) << player;
    UISubsystem::ClearAllUI();
  }
}

TEST_F(GuildOfficers, WhoWasExpelledWhileAwayKnowsNobodyWhenTheyReturn) {
  // One whole visit: join with so many others, look for a mark at the members, then log out and in
  // again as the same player. What is remembered between two visits must therefore outlast
  // ClearDatas.
  const auto marks = [this](int others) {  // after a new login
    Belong(eArmyJob_Normal, others);
    Open(LegionTabType::TabMember);
    const bool marked = ui.Shown("NewSprite");
    UISubsystem::ClearAllUI();
    GlobalDatas::ClearDatas();
    GlobalDatas::Datas().Uid = "1";
    return marked;
  };
  EXPECT_FALSE(marks(2));
  // The previous visit knew three members; now there are four, and the new one is marked.
  EXPECT_TRUE(marks(3));
  // Leaving the guild discards the known members. Otherwise the fifth member in the next line
  // would be marked, though for this player it is a first visit again.
  ui.Leave();
  EXPECT_FALSE(marks(4));
}

TEST_F(GuildOfficers, WhoComesOrGoesIsShownAtOnce) {
  using PROTO_ROLEABSTRACT::TCM_ROLEABSTRACT_REQUEST;
  Belong(eArmyJob_Normal, 1);
  // Joining has sent requests of its own; only those caused by opening the page count here.
  ui.sent.clear();
  Open(LegionTabType::TabMember);
  EXPECT_TRUE(ui.Sent<TCM_ROLEABSTRACT_REQUEST>()) << "the list has them online, their summaries don't";
}

TEST_F(GuildOfficers, PlayersWhoNoLongerExistArentListed) {
  Belong(eArmyJob_Normal);
  Open(LegionTabType::TabMember);
  EXPECT_EQ(ui.Text("NumLabel"), "Members 4/30");
  // A summary without a time stands for a player who no longer exists. It comes before the list,
  // which then names three roles of which two are counted.
  ui.Receive(PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_REQUEST{.RoleID = "99"});
  TSM_MEMBER_LIST list;
  for (const char* role : {"1", "2", "99"}) list.List.push_back({.RoleID = role, .Job = eArmyJob_Normal});
  ui.Receive(std::move(list));
  EXPECT_EQ(ui.Text("NumLabel"), "Members 2/30");
}

TEST_F(GuildOfficers, TheLeaderGivesPostsAndExpels) {
  const TestTables tables({{&StdLegionMemLimit::kClass, "IndexID\n15\n"}}, TestTables::Others::OfTheGame);
  Belong(eArmyJob_Master);
  Open(LegionTabType::TabMember);
  EXPECT_EQ(ui.Text("NumLabel"), "Members 4/30");
  Press("MemberItem#2");
  Press("One#1/FurtherButton");
  Press("Post#1/JobButton");
  // Only the confirmation may send the request, so whatever the choice of a post has sent is
  // forgotten here.
  ui.sent.clear();
  Press("OKButton");
  const auto given = ui.Sent<TCM_MEMBER_CHGJOB>();
  ASSERT_TRUE(given);
  EXPECT_EQ(given->Job, eArmyJob_ViceMaster);
  // No answer to the promotion has been handed in, so the list is unchanged and the second cell is
  // still the same member. The comparison of the two MemberIDs relies on that.
  Press("MemberItem#2");
  Press("One#3/FurtherButton");
  ui.sent.clear();
  Press("OKButton");
  EXPECT_EQ(ui.Sent<TCM_MEMBER_KICK>()->MemberID, given->MemberID);
}

TEST_F(GuildOfficers, ApplicationsAreAnsweredTogether) {
  Belong(eArmyJob_Master);
  Open();
  Press("ApplyButton");
  EXPECT_TRUE(ui.Shown("NoApply"));
  Apply(3);
  ui.sent.clear();
  // Ticks the first and the last of three, so the answer must leave out 72 in the middle.
  Press("Applyitem#1");
  Press("Applyitem#3");
  Press("OkButton");
  auto answer = ui.Sent<TCM_APPROVE_HANDLE>();
  ASSERT_TRUE(answer);
  EXPECT_TRUE(answer->Pass);
  EXPECT_EQ(answer->ID, (decltype(answer->ID){71, 73}));
  // One application is settled elsewhere while the window is open. Accepting all must then name
  // the two that are left and not the 71 that is gone.
  ui.Receive(TSM_APPROVE_DEL{.ID = 71});
  Press("OnePassButton");
  EXPECT_EQ(ui.Sent<TCM_APPROVE_HANDLE>()->ID.size(), 2u);
  Press("InviteButton");
  const auto line = ui.Sent<PROTO_CHAT::TCM_CHAT_WORLD>();
  ASSERT_TRUE(line);
  EXPECT_NE(std::string(line->TextContent).find("LegionInvite|1007]Join the guild["), std::string::npos);
}

TEST_F(GuildOfficers, ApplicationsAreSortedByThePlayersRanks) {
  Belong(eArmyJob_Master);  // role 4 has a higher rank than role 2
  Open();
  Press("ApplyButton");
  // Application 71 comes first and states the higher level, yet 72 has to be on top: the order
  // follows the ranks in the players' summaries and not the Level in the message.
  ui.Receive(TSM_APPROVE_LIST{.List = {{.ID = 71, .RoleID = "2", .Level = 40}, {.ID = 72, .RoleID = "4"}}});
  Press("Applyitem#1");
  Press("OkButton");
  EXPECT_EQ(ui.Sent<TCM_APPROVE_HANDLE>()->ID, (std::vector<std::uint32_t>{72}));
}

TEST_F(GuildOfficers, ANoticeThatTheServerRefusesStaysForCorrection) {
  Belong(eArmyJob_Master);
  Open();
  Press("NoticeButton");
  ui.Find("NoticeInput")->Get<engine::InputField>()->SetValue("Tonight at eight");
  Press("OkButton");
  EXPECT_EQ(ui.Sent<TCM_SET_NOTICE>()->Notice, "Tonight at eight");
  // The window waits for the server. An error keeps it open with its text and lets the button send
  // again; only the changed notice closes it.
  ui.Receive(TSM_ARMY_ERROR{.Error = 4412});
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("NoticeInput"), "Tonight at eight");
  Press("OkButton");
  EXPECT_TRUE(ui.Sent<TCM_SET_NOTICE>());
  ui.Receive(TSM_ARMY_NOTICE_CHG{.Notice = "Tonight at eight"});
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("NoticeInput"));
}

TEST_F(GuildOfficers, OnlyValidTextsAndSettingsAreSent) {
  Belong(eArmyJob_Master);
  Open();
  Press("NoticeButton");
  ui.Type("NoticeInput", "no * here");
  Press("OkButton");
  EXPECT_FALSE(ui.Sent<TCM_SET_NOTICE>());
  EXPECT_EQ(ui.Text("NoticeInput"), "no * here") << "a refused text stays for correction";
  // Leaves a text in the field and closes everything without sending it.
  ui.Type("NoticeInput", "!");
  UISubsystem::ClearAllUI();
  Open();
  Press("SettingButton");
  ui.sent.clear();
  // This switch is sent at once, whereas the conditions below wait for OkButton. The second press
  // has to start from what the window shows and not from the server's last word, which is still
  // eJoinSet_Ask; otherwise it would send eJoinSet_Immediate again.
  Press("AutoCheckButton");
  EXPECT_EQ(ui.Sent<TCM_SET_APPROVESET>()->JoinSet, eJoinSet_Immediate);
  Press("AutoCheckButton");
  const auto back = ui.Sent<TCM_SET_APPROVESET>();
  ASSERT_TRUE(back) << "the player changes their mind before the answer";
  EXPECT_EQ(back->JoinSet, eJoinSet_Ask);
  Press("Condition/AddButton");
  Press("OkButton");
  EXPECT_EQ(ui.Sent<TCM_SET_JOINSET>()->JoinLevel, 3u);
  // OkButton has closed the settings, so they are opened once more.
  Press("SettingButton");
  Press("ChangeNameButton");
  // Gold in hand, so that a lack of it can't be what stops the new name.
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 100);
  ui.Type("NameInput", "Tin Foxes");
  Press("UpgradeButton");
  EXPECT_EQ(ui.Sent<TCM_SET_NAME>()->Name, "Tin Foxes");
  ui.Receive(TSM_ARMY_NAME_CHG{.Name = "Tin Foxes", .FreeChgName = 0});
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("NameInput"));
}

TEST_F(GuildOfficers, ConditionsFollowOtherOfficersAndOutlastTheWindowForTheName) {
  Belong(eArmyJob_Master);
  Open();
  Press("SettingButton");
  // The window was opened with level 2 and must take over the 7. Confirming then changes nothing,
  // so nothing is sent.
  ui.Receive(TSM_ARMY_JOINSET_CHG{.JoinLevel = 7, .JoinVip = 0});
  ui.sent.clear();
  Press("OkButton");
  EXPECT_FALSE(ui.Sent<TCM_SET_JOINSET>()) << "that would undo the other officer's change";
  Press("SettingButton");
  // Raises the 7 to 8 without confirming. The window for the name opens on top and closes again,
  // and the 8 has to be there still.
  Press("Condition/AddButton");
  Press("ChangeNameButton");
  Press("LegionChangeNameSubUI/CloseButton");
  Press("OkButton");
  EXPECT_EQ(ui.Sent<TCM_SET_JOINSET>()->JoinLevel, 8u);
}

TEST_F(GuildOfficers, TheBackKeyClosesAWindowBeforeTheGuild) {
  Belong(eArmyJob_Master);
  Open();
  Press("SettingButton");
  Press("ChangeNameButton");
  // From the top window to the bottom one. Each must still be shown when its turn comes, which
  // proves that one press of the key closes only one window.
  for (const char* window : {"LegionChangeNameSubUI", "LegionSettingUI", "LegionFrame"}) {
    EXPECT_TRUE(ui.Shown(window));
    UISubsystem::BackUI(true);
    ui.Step(0.6);
    EXPECT_FALSE(ui.Shown(window)) << window;
  }
}

TEST_F(GuildOfficers, AVipLevelCanBeRequired) {
  Belong(eArmyJob_Master);
  Open();
  Press("SettingButton");
  EXPECT_TRUE(ui.Shown("JoinLevel"));
  EXPECT_TRUE(ui.Shown("JoinVip"));
  UISubsystem::ClearAllUI();
  // The highest level in this table is 2, which two presses from 0 just reach. The rank beside it
  // has to keep its 4.
  const TestTables tables({{&StdVip::kClass, "vipIndex vipLv\n1 0\n2 1\n3 2\n"}});
  const auto conditions = MakeCell<JoinConditions>(ui.Make("LegionJoinConditions"));
  conditions->Show(4, 0);
  for (int i = 0; i < 2; ++i) ui.Click("Vip/AddButton");
  EXPECT_EQ(conditions->Vip(), 2u);
  EXPECT_EQ(conditions->Rank(), 4u);
}

TEST_F(GuildOfficers, AFilterRequestsMatchingGuilds) {
  ui.Leave();
  UISubsystem::PushUIPlugin<LegionCreateUILogic>();
  ui.Step(0.5);
  const TArmyInfo guild{
      .Rank = 1, .ID = "1001", .Name = "Copper Foxes", .Level = 3, .MasterID = "2", .Member = 3, .MemberMax = 30};
  // The same guild twice, so that the answer with a single one at the end visibly replaces this
  // list.
  ui.Receive(TSM_ARMY_LIST{.List = {guild, guild}});
  ui.Step(0.3);
  Press("FilterButton");
  EXPECT_TRUE(ui.Shown("LimitMin"));
  Press("LevelMin/AddButton");
  // The lower end can rise only while it is below the upper one: with 1 as the upper end it is
  // stuck, with 9 it has room.
  const auto canRaise = [this] { return ui.Find("SortMin/AddButton")->Get<engine::Button>()->IsEnabled(); };
  ui.Type("SortMax/Input", "1");
  EXPECT_FALSE(canRaise()) << "it has reached the other end";
  ui.Type("SortMax/Input", "9");
  EXPECT_TRUE(canRaise());
  Press("FullToggle");
  // The upper end is typed digit by digit. After the 4 it is below the lower end of 20, but must
  // not be corrected yet, as the 0 that follows makes it 40.
  ui.Type("NumMin/Input", "20");
  ui.Type("NumMax/Input", "4");
  engine::Module<engine::Input>().FeedText("0");
  ui.Step(0.1);
  ui.sent.clear();
  Press("FilterFindBtn");
  const auto request = ui.Sent<TCM_ARMY_SEARCH>();
  ASSERT_TRUE(request);
  // One press has raised the lower end from 1 to 2, while the upper end was never touched and
  // keeps its 10.
  EXPECT_EQ(request->ArmyLevel->min_id, 2u);
  EXPECT_EQ(request->ArmyLevel->max_id, 10u);
  EXPECT_EQ(request->VIPLevel->max_id, std::uint32_t(JoinConditions::HighestVip())) << "else such guilds aren't found";
  EXPECT_EQ(request->MemberCount->min_id, 20u);
  EXPECT_EQ(request->MemberCount->max_id, 40u) << "its first digit alone would be too few";
  EXPECT_TRUE(request->MemberNotFull);
  EXPECT_FALSE(request->AutoAgree);
  ui.Receive(TSM_ARMY_LIST{.List = {guild}});
  EXPECT_EQ(ui.Text("NumLabel"), "Guilds: 1");
}

TEST_F(GuildOfficers, LookGood) {
  using enum LegionTabType;
  // For each picture its name, the tab to open and the buttons to press, in order, to reach the
  // window.
  const std::tuple<const char*, LegionTabType, std::vector<std::string>> kWindows[] = {
      {"main", TabMain, {}},
      {"apply", TabMain, {"ApplyButton", "Applyitem#1"}},
      {"log", TabMain, {"DynamicButton"}},
      {"settings", TabMain, {"SettingButton"}},
      {"notice", TabMain, {"NoticeButton"}},
      {"rename", TabMain, {"SettingButton", "ChangeNameButton"}},
      {"members", TabMember, {}},
      {"member", TabMember, {"MemberItem#3"}},
      {"post", TabMember, {"MemberItem#3", "One#1/FurtherButton"}}};
  for (const auto& [name, tab, buttons] : kWindows)
    ui.Pictures(std::string("officer-") + name, [&] {
      UISubsystem::ClearAllUI();
      // Thirteen members instead of the usual four, to show how the list looks when it is long.
      Belong(eArmyJob_Master, 12);
      Apply(5);
      Log();
      Open(tab);
      for (const std::string& button : buttons) Press(button);
    });
  ui.Pictures("officer-filter", [&] {
    UISubsystem::ClearAllUI();
    // The list of guilds to join is for players without one, so the membership from the pictures
    // before must end first.
    ui.Leave();
    UISubsystem::PushUIPlugin<LegionCreateUILogic>();
    ui.Step(0.5);
    ui.Receive(TSM_ARMY_LIST{.List = {{.Rank = 1,
                                       .ID = "1001",
                                       .Name = "Copper Foxes",
                                       .Level = 3,
                                       .MasterID = "2",
                                       .Member = 3,
                                       .MemberMax = 30}}});
    Press("FilterButton");
  });
}

}  // namespace guild_officers_test
