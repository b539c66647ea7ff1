/*
 * Plays both sides of the guild screens: server messages are passed in through the rig, the
 * screens are clicked and typed into, and then the shown texts and the client's own messages are
 * compared with what is expected. Belong puts the player into a guild, first its record and then
 * the posts; tests of the list of guilds begin with Leave and then pass in a list made by Guilds.
 * Screens change over time, so tests step the clock between an input and its check. Messages from
 * the client gather in ui.sent, which is why a test empties it before looking for a new request.
 * The last test takes pictures instead.
 */
#include "engine/ui/controls/input_field.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_EMAIL.h"
#include "protocol/PROTO_ERROR.h"
#include "social/guild/screens/LegionCreateUILogic.h"
#include "social/guild/screens/LegionMainUILogic.h"
#include "social/mail/EmailUILogic.h"
#include "tables/enums.h"
#include "tests/rig/GuildRig.h"

#include <gtest/gtest.h>

namespace {

using namespace PROTO_ARMY_FRAME;
using namespace PROTO_CMD_TYPE;

struct GuildScreens : testing::Test {
  // The player's guild with this many members, and their post in it.
  void Belong(int count, EArmyJob job = eArmyJob_Master) {
    ui.Meet(count);
    TSM_ARMY_INFO guild = GuildRig::CopperFoxes(std::uint32_t(count), job);
    if (count == 1) guild.Level = 1;
    // Large guilds also get a wide name, a long notice and high numbers, which strain the layout
    // in the pictures. MemberMax rises to 65 so that the 60 members used there stay below the
    // limit.
    if (count > 10) {
      guild.Name = "MMMMMMMMMMMMMM";
      guild.Notice = "War at eight tonight: bring artillery, donate before you go.";
      guild.Manifesto = "We drive after work.";
      guild.Level = 10;
      guild.Exp = 61'220;
      guild.Rank = 1;
      guild.MemberMax = 65;
    }
    ui.Join(std::move(guild));
    TSM_ARMY_JOB_INFO posts;
    posts.info_list.push_back({.MemberID = "1", .Job = job});
    // Posts for the members with IDs 2 to 7, in this order. A guild of three fills the first two,
    // so its helicopter post stays vacant.
    constexpr EArmyJob kJobs[] = {eArmyJob_ViceMaster,          eArmyJob_CommanderRazi, eArmyJob_CommanderArmored,
                                  eArmyJob_CommanderHelicopter, eArmyJob_CommanderRPG,  eArmyJob_ViceMaster};
    // The cap of 7 keeps i - 2 within the six entries of kJobs; further members are left out of
    // the list of posts.
    for (int i = 2; i <= std::min(count, 7); ++i)
      posts.info_list.push_back({.MemberID = std::to_string(i), .Job = kJobs[i - 2]});
    ui.Receive(std::move(posts));
  }
  // Makes a varied list by cycling through the fields. The fourth guild has ID 1004, the wide
  // name, a manifesto, level 1 + 28 % 10 = 9 and join level 5. Members equal the position, so
  // guild 30 is exactly full, and a longer list would exceed MemberMax.
  static TSM_ARMY_LIST Guilds(int count) {
    TSM_ARMY_LIST list;
    for (int i = 1; i <= count; ++i)
      list.List.push_back({.Rank = std::uint32_t(i),
                           .ID = std::to_string(1000 + i),
                           .Name = i % 4 ? "Copper Foxes" : "MMMMMMMMMMMMMM",
                           .Manifesto = i % 3 ? "We drive after work." : "",
                           .Level = std::uint32_t(1 + (i * 7) % 10),
                           .MasterID = std::to_string(1 + i % 6),
                           .Member = std::uint32_t(i),
                           .MemberMax = 30,
                           .JoinLevel = i % 2 ? 1u : 5u});
    return list;
  }
  template <class T> void Open() {
    UISubsystem::PushUIPlugin<T>();
    ui.Step(0.6);
  }
  // Takes the whole of ui.sent while looking for one command. A second call sees just what was
  // sent after the first, so two commands sent together can't be checked with two calls.
  bool Sends(std::uint32_t command) {
    return std::ranges::any_of(std::exchange(ui.sent, {}),
                               [&](const MessageObject& one) { return one.Is(CMD_TYPE_SOCIAL_ARMY_FRAME, command); });
  }
  GuildRig ui;
};

TEST_F(GuildScreens, TheGuildIsRequestedAgainAfterALostConnection) {
  Belong(3);
  Open<LegionMainUILogic>();
  ui.sent.clear();
  ui.Receive(TSM_ARMY_ID{.ID = "1007"});
  EXPECT_TRUE(Sends(CM_ARMY_INFO_ASK));
  // The record comes without a second list of posts, so the officer's name must survive from the
  // list that Belong sent.
  ui.Receive(GuildRig::CopperFoxes(3));
  EXPECT_EQ(ui.Text("SecLeader1Name"), "Okafor") << "servers needn't send the officers again";
}

TEST_F(GuildScreens, OverviewFollowsTheGuild) {
  Belong(3);
  Open<LegionMainUILogic>();
  EXPECT_EQ(ui.Text("LegionName"), "Copper Foxes");
  EXPECT_EQ(ui.Text("LeaderName"), "GreyFinch");
  EXPECT_EQ(ui.Text("SecLeader1Name"), "Okafor");
  EXPECT_EQ(ui.Text("CopterName"), "Vacant");
  EXPECT_EQ(ui.Text("ExpLabel"), "380/900");
  ui.Receive(TSM_ARMY_NOTICE_CHG{.Notice = "Tonight at eight"});
  EXPECT_EQ(ui.Text("NoticeText"), "Tonight at eight");
  ui.sent.clear();
  // The new limit shows at once, as 3/35, while the level waits. The test passes in no new record
  // here, yet the label must have reached 4 after 2.1 seconds.
  ui.Receive(TSM_ARMY_EXP_CHG{.Level = 4, .Exp = 20, .MemberMax = 35, .InviteCountMax = 4});
  EXPECT_EQ(ui.Text("MemberNum"), "3/35");
  EXPECT_TRUE(Sends(CM_ARMY_INFO_ASK)) << "requests the record, which starts the celebration";
  EXPECT_EQ(ui.Text("LevelLabel"), "3") << "until then";
  ui.Step(2.1);
  EXPECT_EQ(ui.Text("LevelLabel"), "4");

  ui.Click("ExitButton");
  EXPECT_FALSE(ui.Shown("OKButton")) << "a leader with members can't leave";
  // With one member left, the same button leads to a confirmation, and confirming disbands the
  // guild instead of merely leaving it.
  ui.Receive(TSM_ARMY_MEMBER_COUNT_CHG{.Member = 1, .MemberMax = 35});
  ui.Click("ExitButton");
  ui.Step(0.4);
  ui.sent.clear();
  ui.Click("OKButton");
  ui.Step(0.4);
  EXPECT_TRUE(Sends(CM_ARMY_DESTROY));
  ui.Leave();
  ui.Step(0.6);
  EXPECT_FALSE(ui.Shown("LegionFrame"));
}

TEST_F(GuildScreens, NewOfficersSeeWhetherAnybodyHasApplied) {
  Belong(3, eArmyJob_Normal);
  // Clears what joining may have sent, so that the request can be put down to the promotion.
  ui.sent.clear();
  ui.Receive(TSM_ARMY_NEW_JOB{.Job = eArmyJob_CommanderRazi});
  EXPECT_TRUE(Sends(CM_APPROVE_LIST_ASK)) << "not every server sends the list by itself";
  ui.Receive(TSM_APPROVE_LIST{});
  EXPECT_FALSE(LegionDataMod::Ins().HaveNewApprove);
}

TEST_F(GuildScreens, OneTapJoinsOrApplies) {
  ui.Meet(6);
  ui.Leave();
  Open<LegionCreateUILogic>();
  // Before any search, an empty list means that there are no guilds. During a search it means
  // something else, as seen below.
  ui.Receive(TSM_ARMY_LIST{});
  EXPECT_TRUE(ui.Shown("NoGuild"));
  EXPECT_FALSE(ui.Shown("OneKeyApplyButton"));
  ui.Receive(Guilds(30));
  ui.Step(0.2);
  ui.Click("LegionItem#2/ApplyButton");
  EXPECT_EQ(ui.Sent<TCM_ARMY_APPLYFOR>()->ArmyID, "1002");
  // The answer is a bare number without a guild, so the screen has to remember which application
  // it belongs to. Row 2 changes and row 1 keeps its button.
  ui.Receive(TSM_ARMY_ERROR{.Error = 739});
  EXPECT_EQ(ui.Text("LegionItem#2/ApplyButton"), "Applied");
  EXPECT_EQ(ui.Text("LegionItem#1/ApplyButton"), "Join");

  ui.Type("NameInput", "1004");
  ui.Click("FindButton");
  EXPECT_EQ(ui.Sent<TCM_ARMY_ID_ASK>()->NameID, 1004u);
  // The last of four generated guilds is 1004, the one that was searched for.
  ui.Receive(TSM_ARMY_LIST{.List = {Guilds(4).List.back()}});
  EXPECT_EQ(ui.Text("NumLabel"), "Guilds: 1");
  ui.Click("FindButton");
  ui.Receive(TSM_ARMY_LIST{});
  EXPECT_EQ(ui.Text("NumLabel"), "Guilds: 1") << "a search without a result changes nothing";
  // No new list is passed in here, so the 30 guilds must have been kept aside while the result was
  // shown.
  ui.Click("CancelFindButton");
  EXPECT_EQ(ui.Text("NumLabel"), "Guilds: 30");

  // The silver is there before the two refusals. The last click succeeds with the same amount, so
  // it is the name that holds back the others.
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Silver, 60'000);
  ui.Click("CreateButton");
  ui.Step(0.4);
  ui.sent.clear();
  ui.Click("UpgradeButton");
  EXPECT_FALSE(ui.Sent<TCM_ARMY_CREATE>()) << "without a name";
  ui.Type("CNameInput", "Copper F*xes");
  ui.Click("UpgradeButton");
  EXPECT_FALSE(ui.Sent<TCM_ARMY_CREATE>());
  // Empties the field so that the accepted name can't mix with the refused one.
  ui.Find("CNameInput")->Get<engine::InputField>()->SetValue("");
  ui.Type("CNameInput", "Copper Foxes");
  ui.Click("UpgradeButton");
  EXPECT_EQ(ui.Sent<TCM_ARMY_CREATE>()->Name, "Copper Foxes");
  // Stands in for the server's success: the player is now the master of a guild of one, and the
  // creation screen has to give way by itself.
  Belong(1);
  ui.Step(1);
  EXPECT_TRUE(ui.Shown("LegionFrame")) << "the guild's screen opens";
  EXPECT_FALSE(ui.Shown("CreateLegionFrame"));
}

TEST_F(GuildScreens, TwoQuickApplicationsAreBothMarked) {
  ui.Meet(6);
  ui.Leave();
  Open<LegionCreateUILogic>();
  ui.Receive(Guilds(3));
  ui.Step(0.2);
  // Both taps come before any answer. If the screen remembered a single guild, the second tap
  // would overwrite the first and one row would stay unmarked.
  for (const char* guild : {"LegionItem#1/ApplyButton", "LegionItem#2/ApplyButton"}) ui.Click(guild);
  for (int i = 0; i < 2; ++i) ui.Receive(TSM_ARMY_ERROR{.Error = 739});
  EXPECT_EQ(ui.Text("LegionItem#1/ApplyButton"), "Applied");
  EXPECT_EQ(ui.Text("LegionItem#2/ApplyButton"), "Applied");
  EXPECT_EQ(ui.Text("LegionItem#3/ApplyButton"), "Join");
  // Any new mail puts the button back to "Join", although this one has nothing but an ID.
  ui.Receive(PROTO_EMAIL::TSM_APPEND{.Email = PROTO_EMAIL::TEmail{.emailId = 1}});
  EXPECT_EQ(ui.Text("LegionItem#1/ApplyButton"), "Join") << "it may have declined them";
}

// A second tap within a second sends nothing, so it has no answer.
TEST_F(GuildScreens, AnswersBelongToTheirApplications) {
  ui.Meet(6);
  ui.Leave();
  Open<LegionCreateUILogic>();
  ui.Receive(Guilds(3));
  ui.Step(0.2);
  ui.Click("LegionItem#1/ApplyButton");
  // A refusal must also use up the waiting application, or the next answer would be given to guild
  // 1.
  ui.Receive(TSM_ARMY_ERROR{.Error = 4403});  // full
  // No time has passed since the first tap, so this one is dropped. If it were still noted as
  // waiting, the 739 below would mark guild 1 instead of guild 2.
  ui.Click("LegionItem#1/ApplyButton");
  ui.Click("LegionItem#2/ApplyButton");
  ui.Receive(TSM_ARMY_ERROR{.Error = 739});
  EXPECT_EQ(ui.Text("LegionItem#1/ApplyButton"), "Join");
  EXPECT_EQ(ui.Text("LegionItem#2/ApplyButton"), "Applied");
}

TEST_F(GuildScreens, TwoSearchesLeaveTheListOfAllGuilds) {
  ui.Leave();
  Open<LegionCreateUILogic>();
  ui.Receive(Guilds(3));
  ui.Step(0.2);
  for (const char* number : {"1001", "1002"}) {
    ui.Type("NameInput", number);
    ui.Click("FindButton");
  }
  // Both searches are open when the first answer arrives. If the second answer were taken for the
  // full list, cancelling would show 1 guild instead of 3.
  for (int i = 0; i < 2; ++i) ui.Receive(TSM_ARMY_LIST{.List = {Guilds(2).List.back()}});
  EXPECT_EQ(ui.Text("NumLabel"), "Guilds: 1");
  ui.Click("CancelFindButton");
  EXPECT_EQ(ui.Text("NumLabel"), "Guilds: 3");
}

TEST_F(GuildScreens, WhoIsAcceptedWhileAnotherScreenIsOpenReturnsToTheirGuild) {
  ui.Leave();
  Open<LegionCreateUILogic>();
  Open<EmailUILogic>();
  // The guild arrives while the mail covers the creation screen. The change of screens has to be
  // made up for once the mail is closed.
  Belong(3);
  UISubsystem::PopUIPlugin();
  ui.Step(1.5);
  EXPECT_TRUE(ui.Shown("LegionFrame"));
  EXPECT_FALSE(ui.Shown("CreateLegionFrame"));
}

TEST_F(GuildScreens, ATypedNameIsStillThereAfterAnotherScreen) {
  // Covers the current screen and uncovers it again, without ending the visit to it.
  const auto visitAnother = [&] {
    Open<EmailUILogic>();
    UISubsystem::PopUIPlugin();
    ui.Step(0.6);
  };
  const auto typed = [&](const char* input) { return ui.Find(input)->Get<engine::InputField>()->Value(); };
  const auto scrolled = [&] { return ui.Find("LegionView")->Get<engine::ScrollView>()->Offset().y; };
  ui.Leave();
  Open<LegionCreateUILogic>();
  ui.Receive(Guilds(30));
  ui.Step(0.2);
  ui.Drag("LegionView", {0, 300});
  // Lets the list come to rest first, because the position is later compared exactly.
  ui.Step(2);
  const float place = scrolled();
  EXPECT_GT(place, 0);
  ui.Type("NameInput", "1002");
  ui.Click("CreateButton");
  ui.Step(0.4);
  ui.Type("CNameInput", "Tin Foxes");
  visitAnother();
  EXPECT_TRUE(ui.Shown("CNameInput"));
  EXPECT_EQ(typed("CNameInput"), "Tin Foxes");
  EXPECT_EQ(scrolled(), place);
  // Closing the screens ends the visit, so unlike after visitAnother, the text, the open dialog
  // and the scroll position are gone.
  UISubsystem::PopAllUI();
  ui.Step(0.6);
  Open<LegionCreateUILogic>();
  EXPECT_FALSE(ui.Shown("CNameInput"));
  EXPECT_EQ(typed("NameInput"), "") << "it begins again";
  EXPECT_EQ(scrolled(), 0);
  UISubsystem::ClearAllUI();

  Belong(3);
  Open<LegionMainUILogic>();
  for (const char* button : {"SettingButton", "ChangeNameButton"}) {
    ui.Click(button);
    ui.Step(0.4);
  }
  ui.Type("LegionChangeNameSubUI/NameInput", "Tin Foxes");
  visitAnother();
  EXPECT_TRUE(ui.Shown("LegionChangeNameSubUI/NameInput"));
  EXPECT_EQ(typed("LegionChangeNameSubUI/NameInput"), "Tin Foxes");
  Open<EmailUILogic>();
  // The same screen is asked for again, but with a tab. That request counts as a new start, and
  // the half-typed name isn't restored.
  UISubsystem::PushUIPlugin<LegionMainUILogic>({}, LegionTabType::TabMember);
  ui.Step(0.6);
  EXPECT_FALSE(ui.Shown("LegionChangeNameSubUI/NameInput")) << "another page begins without it";
}

TEST_F(GuildScreens, ANewLevelIsCelebratedOnceTheFirstPageIsOpen) {
  Belong(3);
  UISubsystem::PushUIPlugin<LegionMainUILogic>({}, LegionTabType::TabMember);
  ui.Step(0.6);
  TSM_ARMY_INFO guild = GuildRig::CopperFoxes(3);
  // The second record no longer carries the flag. It must not wipe out the first one, because the
  // celebration hasn't been shown yet while the members' page is open.
  for (const bool celebrates : {true, false}) {  // the server says it once
    guild.ShowSpecially = celebrates;
    ui.Receive(guild);
  }
  EXPECT_TRUE(LegionDataMod::Ins().Info->ShowSpecially);
  ui.Click("TabMain");
  EXPECT_FALSE(LegionDataMod::Ins().Info->ShowSpecially);
  // The record already says level 3, but the label starts one lower so that the change can be
  // seen.
  EXPECT_EQ(ui.Text("LevelLabel"), "2");
  ui.Step(0.7);
  EXPECT_EQ(ui.Text("LevelLabel"), "3") << "the new one comes with the effect";
  EXPECT_TRUE(ui.Shown("LevelEffect"));
}

// Links in the chat lead to guilds also before a player's rank unlocks them.
TEST_F(GuildScreens, ARefusalNamesTheRankThatIsMissing) {
  // The number is a base plus the closed function, so the toast can work out from it which feature
  // to name.
  ui.Receive(TSM_ARMY_ERROR{.Error = PROTO_ERROR::eRoom_FunctionClosed + std::uint32_t(FunctionType::ArmyGroup)});
  ui.Step(0.1);
  EXPECT_NE(ui.Text("ToastFrame").find("Guild"), std::string::npos) << ui.Text("ToastFrame");
}

TEST_F(GuildScreens, LookGoodForAnyNumber) {
  for (const int count : {1, 3, 60})
    ui.Pictures("guild-" + std::to_string(count), [&] {
      Belong(count);
      Open<LegionMainUILogic>();
    });
  // Closes the guild's screens and leaves the guild, so that the pictures of the list begin
  // without one.
  UISubsystem::ClearAllUI();
  ui.Leave();
  for (const int count : {0, 1, 30})
    ui.Pictures("guilds-" + std::to_string(count), [&] {
      Open<LegionCreateUILogic>();
      ui.Receive(Guilds(count));
    });
  ui.Pictures("guild-found", [&] {
    ui.Pay(PROTO_ITEMPACK::CurrencyType_Silver, 60'000);
    Open<LegionCreateUILogic>();
    ui.Receive(Guilds(3));
    ui.Click("CreateButton");
  });
}

}  // namespace
