// The chat's screen by itself, and between two whole games.
#include "social/chat/ChatMainUILogic.h"

#include "base/BBCodeHelper.h"
#include "engine/image.h"
#include "engine/render/build_list.h"
#include "engine/ui/controls/input_field.h"
#include "engine_gl/display.h"
#include "localserver/match/Teams.h"
#include "protocol/PROTO_FRIEND.h"
#include "protocol/PROTO_REPORT.h"
#include "protocol/PROTO_ROLEABSTRACT.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/match/MatchDatas.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/Players.h"

namespace {

using namespace PROTO_CHAT;

// The player is role "1", and four roles with names are known in advance, so that lines from "2"
// to "4" have an author to show. The rig is a member and therefore exists before the constructor's
// body fills in this data.
struct ChatScreen : testing::Test {
  ChatScreen() {
    GlobalDatas::Datas().Uid = "1";
    GlobalDatas::Datas().SetMilitaryrank(1);
    constexpr const char* kNames[] = {"Steel Fox", "Okafor", "Lindqvist", "HammerAmber"};
    for (int i = 0; i < 4; ++i) {
      // The ids are i + 1 and the levels 1, 4, 7 and 10: for i = 1 this gives role "2", Okafor, at
      // level 4.
      const PROTO_ROLEABSTRACT::stRoleAbstract about{.RoleName = kNames[i], .Level = std::uint32_t(3 * i + 1)};
      OtherRoles::Ins().AddRoleAbstract(std::to_string(i + 1), &about);
    }
  }
  void Say(const char* role, const std::string& text, std::uint32_t time = 0) {
    ui.Receive(TSM_CHAT_WORLD{.RoleID = role, .TextContent = text, .Type = 0, .ChatTime = time});
  }
  void Whisper(const char* role, const char* text) {
    ui.Receive(TSM_CHAT_PRIVATE{.SendRoleID = role, .ReceRoleID = "1", .TextContent = text});
  }
  void Open() {
    UISubsystem::PushUIPlugin<ChatMainUILogic>();
    ui.Step(0.5);
  }
  PlayerRig ui;
};

TEST_F(ChatScreen, WritesToTheWorldAndToATappedPlayer) {
  Say("2", "Who comes along?");
  Open();
  ui.Type("NormalInput", "I do");
  ui.Click("SendButton");
  const auto said = ui.Sent<TCM_CHAT_WORLD>();
  ASSERT_TRUE(said);
  EXPECT_EQ(said->TextContent, "I do");
  ui.Type("NormalInput", "now");
  ui.Click("SendButton");
  // Sent hands out each message once, so the line from the first click doesn't count here.
  EXPECT_FALSE(ui.Sent<TCM_CHAT_WORLD>()) << "the rate limit applies";
  ui.Step(6);
  // Nothing is typed again: what goes out now is the "now" that the limit held back.
  ui.Click("SendButton");
  EXPECT_TRUE(ui.Sent<TCM_CHAT_WORLD>()) << "the refused text must stay in the field";
  // The tapped line is from role "2", so the private chat that opens must address "2" and show the
  // name Okafor.
  ui.Click("ChatItem");
  ui.Click("PrivateChatButton");
  ui.Type("NormalInput", "hello");
  ui.Click("SendButton");
  const auto sent = ui.Sent<TCM_CHAT_PRIVATE>();
  ASSERT_TRUE(sent);
  EXPECT_EQ(sent->ReceRoleID, "2");
  EXPECT_EQ(ui.Text("PrivateNameButton"), "Okafor");
  ui.Type("NormalInput", "only for you");
  // Closes the chat with a private text still in the field. After reopening, the button is pressed
  // without choosing a channel, so both the text and its partner must have outlasted the closing.
  UISubsystem::PopAllUI();
  ui.Step(0.5);
  Open();
  ui.Click("SendButton");
  EXPECT_TRUE(ui.Sent<TCM_CHAT_PRIVATE>()) << "an unfinished private line mustn't go to all";
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(ChatScreen, ARefusedLineIsBackInTheFieldAndCanBeSentAtOnce) {
  Open();
  const auto input = ui.Find("NormalInput")->Get<engine::InputField>();
  ui.Type("NormalInput", "I do");
  ui.Click("SendButton");
  const auto said = ui.Sent<TCM_CHAT_WORLD>();
  ASSERT_TRUE(said);
  // The error carries the number of the line it refuses. The text returns to the field, and since
  // no time passes before the next click, a refused line mustn't count for the rate limit.
  ui.Receive(TSM_CHAT_ERROR{.Error = 4301, .Number = said->Number});
  EXPECT_EQ(input->Value(), "I do");
  ui.Click("SendButton");
  EXPECT_TRUE(ui.Sent<TCM_CHAT_WORLD>());
  ui.Click("Channel_2");
  ui.Type("NormalInput", "Hello");
  ui.Click("SendButton");
  EXPECT_TRUE(ui.Sent<TCM_CHAT_REGION>());
  // This error names no number, yet the line for the region must come back just the same.
  ui.Receive(TSM_CHAT_ERROR{.Error = 4303});
  EXPECT_EQ(input->Value(), "Hello");
}

TEST_F(ChatScreen, WithoutAPartnerTheTextStaysAndCheatsAreSentAsTyped) {
  Open();
  // The third tab is the private chat. Nobody has been chosen or has written, so there is no one
  // to send to, and the click must leave the text alone instead of clearing it.
  ui.Click("Channel_3");
  ui.Type("NormalInput", "hello");
  ui.Click("SendButton");
  EXPECT_FALSE(ui.Sent<TCM_CHAT_PRIVATE>());
  EXPECT_EQ(ui.Find("NormalInput")->Get<engine::InputField>()->Value(), "hello");
  UISubsystem::PopAllUI();  // as after a lost connection
  ui.Step(0.5);
  Open();
  EXPECT_EQ(ui.Find("NormalInput")->Get<engine::InputField>()->Value(), "hello");
  ui.Click("Channel_3");
  // A text that begins with @ goes out as a TCM_GM, even in the private chat without a partner,
  // and its square brackets must not be taken for markup.
  ui.Find("NormalInput")->Get<engine::InputField>()->SetValue("@give [1001] 5");
  ui.Click("SendButton");
  const auto cheat = ui.Sent<PROTO_GM::TCM_GM>();
  ASSERT_TRUE(cheat);
  EXPECT_EQ(cheat->TextContent, "@give [1001] 5");
}

TEST_F(ChatScreen, AComplaintKeepsItsRemarkWhenABalanceChanges) {
  Say("2", "Go home");
  Open();
  ui.Click("ChatItem");
  ui.Click("FurtherButton");
  ui.Step(0.3);
  ui.Type("RemardInput", "insults");
  // The payment arrives between typing and sending. If the screen rebuilt its panels on a changed
  // balance, the remark would be lost.
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Medals, 7);  // as the fuel does every few minutes
  ui.Click("ReportPanel/ReportSendButton");
  const auto complaint = ui.Sent<TCM_CHAT_REPORT>();
  ASSERT_TRUE(complaint);
  EXPECT_EQ(complaint->remark, "insults");
}

TEST_F(ChatScreen, ARefusedComplaintCanBeRepeated) {
  Say("2", "Go home");
  Open();
  const auto complain = [this] {
    ui.Click("ChatItem");
    ui.Click("FurtherButton");
    ui.Step(0.3);
    ui.Click("ReportPanel/ReportSendButton");
    return ui.Sent<TCM_CHAT_REPORT>() != nullptr;
  };
  // Refers to the entry in the list itself, so the changes of IsReport that follow can be seen
  // through it.
  const auto& line = ChatMsgDataManager::Ins().GetChatDataList(ChatChannel::World).at(0);
  ASSERT_TRUE(complain());
  EXPECT_TRUE(line->IsReport);
  // The flag is set as soon as the complaint is sent. This error must take it back, or the player
  // couldn't complain about the line again.
  ui.Receive(TSM_CHAT_ERROR{.Error = 1006});
  EXPECT_FALSE(line->IsReport);
  ui.Step(0.5);
  ASSERT_TRUE(complain());
  // After the second complaint neither of these two errors may clear the flag, unlike the 1006
  // above.
  ui.Receive(PROTO_REPORT::TSM_SEND_ERROR{.error = 789});
  ui.Receive(TSM_CHAT_ERROR{.Error = 4303});  // about something else
  EXPECT_TRUE(line->IsReport);
}

TEST_F(ChatScreen, TheBackKeyClosesItsMenusFirst) {
  Open();
  ui.Click("Channel_3");
  // The private tab is opened first because the button with the partner's name belongs to it. For
  // each menu the back key must close only the menu and leave the chat itself open.
  for (const auto& [button, menu] :
       {std::pair("ChannelButton", "SelectChannelGrid"), std::pair("PrivateNameButton", "SelectPersonPart")}) {
    ui.Click(button);
    ui.Step(0.2);
    EXPECT_TRUE(ui.Shown(menu)) << menu;
    UISubsystem::BackUI();
    ui.Step(0.4);
    EXPECT_FALSE(ui.Shown(menu)) << menu;
    EXPECT_TRUE(ui.Shown("NormalInput")) << "the chat stays open";
  }
}

TEST_F(ChatScreen, ATapBesideThePartnersClosesThemAfterAnUnknownName) {
  using namespace PROTO_ROLEABSTRACT;
  Open();
  ui.Click("Channel_3");
  ui.Click("PrivateNameButton");
  ui.Step(0.2);
  ui.Find("NameInput")->Get<engine::InputField>()->SetValue("Nobody");
  // With a name in the field, a tap on the mask starts a search instead of closing the part.
  ui.Click("PersonMask");
  const auto search = ui.Sent<TCM_ROLEABSTRACT_NAME>();
  ASSERT_TRUE(search);
  // The answer repeats the src of the request and contains no player, which means that the name is
  // unknown.
  ui.Receive(TSM_ROLEABSTRACT_NAME{.src = search->src});
  ui.Step(0.2);
  EXPECT_TRUE(ui.Shown("SelectPersonPart")) << "the player can correct the name";
  // The name is unchanged and already known to lead nowhere, so this tap closes the part rather
  // than searching again.
  ui.Click("PersonMask");
  ui.Step(0.4);
  EXPECT_FALSE(ui.Shown("SelectPersonPart"));
}

TEST_F(ChatScreen, ListsWhoHasWritten) {
  // The order matters: the received line stays in the chat's data, so the round without one has to
  // come first.
  for (const bool written : {false, true}) {
    if (written) Whisper("2", "At nine?");
    Open();
    ui.Click("Channel_3");
    ui.Click("PrivateNameButton");
    ui.Step(0.2);
    EXPECT_EQ(ui.Shown("SelectPersonPart/NobodyLabel"), !written);
    UISubsystem::ClearAllUI();
  }
}

TEST_F(ChatScreen, WhoIsBlockedGetsNoPrivateLines) {
  // The id given to the screen opens the private chat with role "3" directly, without a tap on a
  // line.
  UISubsystem::PushUIPlugin<ChatMainUILogic>({}, std::string("3"));
  ui.Step(0.5);
  ui.Type("NormalInput", "hello");
  // The block arrives when the text is already typed, so it has to be checked at the moment of
  // sending. The text must not be lost by the refusal.
  ui.Receive(PROTO_FRIEND::TSM_FRIEND_BLACK_ADD{.BlackID = "3"});
  ui.Click("SendButton");
  EXPECT_FALSE(ui.Sent<TCM_CHAT_PRIVATE>());
  EXPECT_EQ(ui.Find("NormalInput")->Get<engine::InputField>()->Value(), "hello");
}

TEST_F(ChatScreen, ANewTeamDoesntGetWhatWasForTheLastOne) {
  TeamRecord& team = MatchDatas::Ins().mTeamInfodata;
  team.Apply(PROTO_TEAM::TSM_TEAM_INFO{.TeamID = "7"});
  Open();
  ui.Click("Channel_4");
  const auto input = ui.Find("NormalInput")->Get<engine::InputField>();
  // Each round leaves a text, closes the chat, sets the team and opens the chat again. Team "7" is
  // the one the text was written for, so it stays; with "8" the field must be empty. The field is
  // looked up once before the loop, so the test relies on the screen keeping the same field when
  // it is reopened.
  for (const auto& [next, left] : {std::pair("7", "Left ford?"), std::pair("8", "")}) {
    input->SetValue("Left ford?");
    UISubsystem::PopAllUI();
    ui.Step(0.5);
    team.Apply(PROTO_TEAM::TSM_TEAM_INFO{.TeamID = next});
    Open();
    EXPECT_EQ(input->Value(), left);
  }
}

TEST_F(ChatScreen, AnotherChannelDoesntGetTheUnfinishedPrivateLine) {
  Open();
  const auto input = ui.Find("NormalInput")->Get<engine::InputField>();
  ui.Click("Channel_3");
  input->SetValue("only for you");
  // The field is emptied for the other channel, but the private text is kept aside and must be
  // back when the player returns to its tab.
  ui.Click("Channel_1");
  EXPECT_EQ(input->Value(), "");
  ui.Click("Channel_3");
  EXPECT_EQ(input->Value(), "only for you");
}

TEST_F(ChatScreen, NewLinesDontScrollWhileThePlayerReadsOldOnes) {
  for (int i = 0; i < 50; ++i) Say("2", "line " + std::to_string(i));
  Open();
  EXPECT_TRUE(ui.Shown("ChatItem"));
  ui.Drag("ChatView", {0, -400});
  // Lets the list come to rest, since the text of the row is the measure for everything that
  // follows: if the list scrolled, the same row would show another line.
  ui.Step(3);
  const std::string top = ui.Text("ChatItem#2/ContentLabel");
  Say("3", "new");
  ui.Step(0.2);
  EXPECT_EQ(ui.Text("ChatItem#2/ContentLabel"), top);
  ui.Click("ChatItem#2");
  // The profile covers the chat while two more lines arrive. On return the list must stand where
  // it stood, although it has grown from 50 lines to 53.
  ui.Click("DetailButton");
  ui.Step(0.6);
  EXPECT_FALSE(ui.Shown("ChatItem#2"));
  for (const char* text : {"newer", "newest"}) Say("3", text);
  UISubsystem::PopUIPlugin();
  ui.Step(0.6);
  EXPECT_EQ(ui.Text("ChatItem#2/ContentLabel"), top) << "nor a look at somebody's profile";
}

// The row with the partner takes room from the lines, and so do the emojis.
TEST_F(ChatScreen, ThePrivateChatAlwaysShowsItsNewestLine) {
  for (int i = 0; i < 20; ++i) Whisper("2", "line");
  // Goes to another channel after the private lines, so the newest line overall isn't the newest
  // one of the private chat.
  Say("2", "only the world reads it");
  Open();
  ui.Click("Channel_3");
  ui.Step(0.2);
  const auto newest = [&] { return ui.Find("ChatView")->Get<engine::ScrollView>()->ShowsEnd(); };
  EXPECT_TRUE(ui.Shown("PrivateNameButton") && newest());
  Whisper("2", "new");
  ui.Step(0.2);
  EXPECT_TRUE(newest());
  // Opening the emojis makes the view lower, so the list must scroll again to keep its end
  // visible.
  ui.Click("EmojiButton");
  ui.Step(0.2);
  EXPECT_TRUE(ui.Shown("EmojiPart") && newest());
}

TEST_F(ChatScreen, AddsOnlyEmojisForWhichThereIsRoom) {
  Open();
  const auto input = ui.Find("NormalInput")->Get<engine::InputField>();
  ui.Click("EmojiButton");
  for (const std::string sent : {"E01", ""}) {
    // An emoji is three characters, such as E01. With a limit of 100, a text of 97 has just enough
    // room for it, while one of 98 would need 101: then nothing at all is added, not a part of the
    // code.
    const std::string text(std::size_t(input->characterLimit) - (sent.empty() ? 2 : 3), 'a');
    input->SetValue(text);
    ui.Click("EmojiItem");
    EXPECT_EQ(input->Value(), text + sent);
  }
}

TEST_F(ChatScreen, WhoLosesTheirGuildLosesItsChannelAndItsUnreadLines) {
  using namespace PROTO_ARMY_FRAME;
  // An empty id means that the player belongs to no guild.
  const auto belong = [&](const char* guild) {
    ui.Receive(TSM_ARMY_ID{.ID = guild, .WelfareCountSurplus = 0, .ApproveCount = 0});
  };
  const auto say = [&] { ui.Receive(TSM_ARMY_CHAT{.RoleID = "2", .TextContent = "War at eight"}); };
  belong("1007");
  say();
  EXPECT_EQ(ChatMsgDataManager::Ins().GetMainChatMsgPrompt(), ChatChannel::Legion);
  belong("");
  EXPECT_FALSE(ChatMsgDataManager::Ins().GetMainChatMsgPrompt()) << "no tab would lead there";

  Open();
  belong("1007");
  // The fourth tab is the guild's for a member and the team's for everybody else, as the last
  // check of this test shows. A test that clicks it must therefore first settle whether the player
  // has a guild.
  ui.Click("Channel_4");
  EXPECT_EQ(ui.Text("ChannelButton"), "Guild");
  ui.Type("NormalInput", "I am coming");
  belong("");
  // Losing the guild while its channel is open must lead back to the world's channel with an empty
  // field, or the next click would send the guild's text to all.
  ui.Step(0.2);
  EXPECT_EQ(ui.Text("ChannelButton"), "World");
  EXPECT_EQ(ui.Find("NormalInput")->Get<engine::InputField>()->Value(), "")
      << "what the guild should read isn't for all";
  EXPECT_EQ(ui.Text("Channel_4"), "Team");
}

TEST_F(ChatScreen, WordsOfOtherGamesAreReadable) {
  const std::string link = "[ffc850][url=ZDYQ|812|2]ID_AddTeam[/url][-]";
  ui.Receive(TSM_CHAT_WORLD{.RoleID = "2", .TextContent = "ID_RankMode 2/5 " + link + " ID_73A100", .Type = 1});
  ui.Receive(TSM_CHAT_WORLD{.RoleID = "2",
                            .TextContent = "[F57800][url=ShareVehicle|2|110024][u]ID_VehicleName_110024[/u][/url][-]",
                            .Type = 2});
  const auto last = [](ChatChannel channel) {
    // Format takes away the colours and the link's target, so what remains are the words that a
    // player reads.
    return BBCodeHelper::Format(ChatMsgDataManager::Ins().GetChatDataList(channel).back()->Content);
  };
  EXPECT_EQ(last(ChatChannel::Team), "Ranked battle 2/5 Join the team 73–100");
  // Here one id follows another directly and a number follows the second, so an id can't be taken
  // to reach up to the next space: the parts are "Ranked battle", "Team" and "2/5".
  ui.Receive(TSM_CHAT_WORLD{.RoleID = "2", .TextContent = "ID_RankModeID_CHAT_Team2/5，" + link, .Type = 1});
  EXPECT_EQ(last(ChatChannel::Team), "Ranked battleTeam2/5，Join the team") << "some languages have no spaces";
  EXPECT_EQ(last(ChatChannel::Complex), "Look at my Kestrel");
  ui.Pictures("chat-links", [&] { Open(); });
  // The name inside the link is replaced by the fixed words for joining a guild, so the sender
  // can't choose what the link says.
  const std::string guild = "[ffc850][url=LegionInvite|7]Copper Foxes[/url][-]";
  ui.Receive(TSM_CHAT_WORLD{.RoleID = "2", .TextContent = "Come! " + guild, .Type = 3});
  EXPECT_EQ(last(ChatChannel::Complex), "Come! Join the guild");
}

TEST_F(ChatScreen, OtherGamesKnowTheTextIdsThatTheyGet) {
  // ID_TeamMode_101 leaves as another id, whereas ID_TeamMode_601 below leaves as the finished
  // word Race. The link's colour is ffc850 unless a fourth argument gives another one.
  EXPECT_EQ(ChatLink::Write("ID_TeamMode_101 1/5 ", "ID_AddTeam", {"ZDYQ", "812", "2"}),
            "ID_NormalMode 1/5 [ffc850][url=ZDYQ|812|2]ID_AddTeam[/url][-]");
  EXPECT_EQ(ChatLink::Write("ID_TeamMode_601 1/5 ", "ID_VehicleName_110024", {"ShareVehicle", "2", "110024"}, "F57800"),
            "Race 1/5 [F57800][url=ShareVehicle|2|110024]ID_VehicleName_110024[/url][-]");
}

TEST_F(ChatScreen, AnInvitationThatHasEndedTurnsGrey) {
  // The fixture's rank of 1 is raised to 5, which the games further down use as high enough for
  // teams.
  GlobalDatas::Datas().SetMilitaryrank(5);
  ui.Receive(TSM_CHAT_WORLD{.RoleID = "2", .TextContent = "[ffc850][url=ZDYQ|812|2]ID_AddTeam[/url][-]", .Type = 1});
  Open();
  ui.Click("Channel_4");
  ui.Click("HeadParent");
  ui.Step(0.2);
  EXPECT_TRUE(ui.Shown("DetailButton"));
  EXPECT_FALSE(ui.Shown("FurtherButton")) << "nobody can complain about what the game has written";
  // Closes the menu of the person, so that the next tap reaches the line and follows its link.
  UISubsystem::BackUI();
  ui.Step(0.2);
  // The link's target ZDYQ|812|2 turns into the request: 812 becomes the token and "2" the role
  // that invites.
  ui.Click("ChatItem");
  const auto join = ui.Sent<PROTO_TEAM::TCM_TEAM_JOIN>();
  ASSERT_TRUE(join);
  EXPECT_EQ(join->InvitationRoleID, "2");
  EXPECT_EQ(join->Token, 812u);
  // After this answer the line must be drawn in grey, and another tap on it must not send a second
  // request.
  ui.Receive(PROTO_TEAM::TSM_TEAM_ERROR{.Error = 303});
  ui.Step(0.5);
  EXPECT_NE(ui.Text("ContentLabel").find("[A0A0A0]"), std::string::npos) << ui.Text("ContentLabel");
  ui.Click("ChatItem");
  EXPECT_FALSE(ui.Sent<PROTO_TEAM::TCM_TEAM_JOIN>());
}

TEST_F(ChatScreen, AnEndedInvitationToTheGuildWarTurnsGreyToo) {
  using namespace PROTO_ARMY_FRAME;
  GlobalDatas::Datas().SetMilitaryrank(6);
  // Comes before the chat is opened, since without a guild the fourth tab would show the team's
  // lines and not this invitation.
  ui.Receive(TSM_ARMY_ID{.ID = "1007", .WelfareCountSurplus = 0, .ApproveCount = 0});
  ui.Receive(TSM_ARMY_CHAT{.RoleID = "2", .TextContent = "[ffc850][url=JTYQ|813|2]ID_AddTeam[/url][-]"});
  Open();
  ui.Click("Channel_4");
  ui.Click("ChatItem");
  EXPECT_TRUE(ui.Sent<PROTO_TEAM::TCM_TEAM_JOIN>());
  ui.Receive(PROTO_TEAM::TSM_TEAM_ERROR{.Error = 303});
  ui.Step(0.5);
  EXPECT_NE(ui.Text("ContentLabel").find("[A0A0A0]"), std::string::npos) << ui.Text("ContentLabel");
}

TEST_F(ChatScreen, TheLinesOfALostTeamDisappearAtOnce) {
  ui.Receive(PROTO_TEAM::TSM_CHAT_TEAM{.RoleID = "2", .TextContent = "Left ford?", .MatchMode = 1, .unShowGroup = 0});
  Open();
  ui.Click("Channel_4");
  EXPECT_TRUE(ui.Shown("ChatItem"));
  // The lines are deleted in the data while the screen is open, without any tap. The screen has to
  // notice this by itself and show its label for an empty channel.
  ChatMsgDataManager::Ins().DeleteChatMsg(ChatChannel::Team);
  ui.Step(0.2);
  EXPECT_FALSE(ui.Shown("ChatItem"));
  EXPECT_TRUE(ui.Shown("EmptyLabel"));
}

TEST_F(ChatScreen, ASharedVehicleHasTheColourOfItsRank) {
  ui.Receive(TSM_CHAT_WORLD{.RoleID = "2",
                            .TextContent = ChatLink::Write("My ", "Kestrel", {"ShareVehicle", "2", "1001"}, "F57800"),
                            .Type = 2,
                            .ChatTime = 0});
  Open();
  // The link's target is gone from the label, but the colour tags stay, because the label draws
  // the colour from them.
  EXPECT_EQ(ui.Text("ContentLabel"), "My [F57800]Kestrel[-]");
}

TEST_F(ChatScreen, PlayersWhoMayNotWriteYetSeeFromWhenOn) {
  // Locks only the writing: the chat still opens, with a label in the place of the send button.
  FunctionUnlocks::Ins().FunctionUnlockStateList[int(FunctionType::ChatSentMsg)] = false;
  ui.Pictures("chat-locked", [&] { Open(); });
  Open();
  EXPECT_FALSE(ui.Shown("SendButton"));
  EXPECT_TRUE(ui.Shown("LockTipsLabel1"));
}

TEST_F(ChatScreen, Pictures) {
  const std::uint32_t now = std::uint32_t(Clock::UnixTime());
  GlobalDatas::Datas().SetCurServerTime(now);
  // 90000 seconds are 25 hours, so this line is from the day before, while the next one is less
  // than an hour and a half old.
  Say("2", "Who comes along? E01", now - 90000);
  Say("3",
      "I take the left ford. Last time they had two helicopters behind the mill, so look up before you cross the "
      "bridge E04",
      now - 5000);
  // Has no spaces, so the label must be able to break it between any two characters.
  Say("4",
      "我们从左边的浅滩过去，上次他们在磨坊后面有两架直升机，过桥之前先看看天上，别忘了等一等后面的队友，到了桥头先停下"
      "来，大家一起冲过去。");
  Whisper("2", "Tonight at nine?");
  // E75 is written like an emoji's code but is a word of the sentence here, so the picture shows
  // how the two are told apart.
  Say("1", "My E75 is ready E13");
  ui.Pictures("chat", [&] { Open(); });
  ui.Pictures("chat-private", [&] {
    Open();
    // The callback runs without the variable too; the taps are needed only for the look of the
    // picture.
    if (!std::getenv("PICTURES")) return;
    ui.Click("Channel_3");
    ui.Click("EmojiButton");
  });
  ui.Pictures("chat-channels", [&] {
    Open();
    if (std::getenv("PICTURES")) ui.Click("ChannelButton");
  });
  ui.Pictures("chat-person", [&] {
    Open();
    if (std::getenv("PICTURES")) ui.Click("ChatItem#2");
  });
  ui.Pictures("chat-partner", [&] {
    UISubsystem::PushUIPlugin<ChatMainUILogic>({}, std::string("3"));
    ui.Step(0.5);
    if (std::getenv("PICTURES")) ui.Click("PrivateNameButton");
  });
}

struct TwoGames : Players<2> {
  TwoGames() {
    // Must be set before a game creates its player, since it applies to new roles.
    server.world.lobby.OnNewRole([](localserver::Player& player) {
      player.SetLevel(5);                                               // high enough for teams
      player.db.Run("INSERT INTO sign VALUES (?, 0, 1)", player.role);  // no calendar pops up
    });
    // The second game is started later by the test itself, so that its player finds lines that
    // were written before.
    games[1].Kill();
  }
  void Enter(std::size_t game) {  // creates a new player
    for (const char* button : {"LoginButton", "Mask", "Mask", "CreatNameButton"}) PressIn(game, button);
    Run(3);
    ASSERT_TRUE(Until([&] { return Shows(games[game], "MainFrame"); }));
  }
  void Say(std::size_t game, const std::string& text) {
    // A failed ASSERT_TRUE leaves only this function and not the test that called it.
    ASSERT_TRUE(Until([&] { return Shows(games[game], "ChatMainFrame"); }));
    games[game].In([&] { engine::Find("NormalInput")->Get<engine::InputField>()->SetValue(text); });
    PressIn(game, "SendButton");
  }
  void Shot(std::size_t game, const char* name) {  // screenshots
    if (const char* folder = std::getenv("PICTURES"))
      games[game].In([&] {
        const auto display = engine::Display::Headless(1334, 750);
        display->Draw(engine::CurrentFrame());
        GameUtil::SaveByteToFile(Format("{0}/{1}.png", folder, name), engine::EncodePng(*display->ReadBack()));
      });
  }
  std::string Received(std::size_t game, ChatChannel channel) {
    return games[game].In([&] {
      std::string all;
      // Each line ends with a line break, the last one too, so the expected texts must end with
      // one.
      for (const auto& line : ChatMsgDataManager::Ins().GetChatDataList(channel)) all += line->Content + "\n";
      return all;
    });
  }
};

TEST_F(TwoGames, APlayerWhoLogsInLaterReadsAnswersAndFollowsTheInvitation) {
  Enter(0);
  PressIn(0, "OpenButton");
  Say(0, "Who comes along?");
  ASSERT_TRUE(Until([&] { return Received(0, ChatChannel::World) == "Who comes along?\n"; }));
  games[0].Kill();
  clock.Advance(3600);
  Start(games[0]);
  // The player exists by now, so the login needs none of the steps with which Enter creates one.
  PressIn(0, "LoginButton");
  for (const char* button : {"PlayButton", "MoreGameButton", "InviteTeamButton"}) PressIn(0, button);
  Run(2);

  Start(games[1]);
  Enter(1);
  PressIn(1, "OpenButton");
  // The line is an hour old and was written before this player existed, so it can only come from
  // what the server has kept.
  EXPECT_EQ(Received(1, ChatChannel::World), "Who comes along?\n");
  Say(1, "I do");
  EXPECT_TRUE(Until([&] { return Received(0, ChatChannel::World) == "Who comes along?\nI do\n"; }));
  PressIn(1, "Channel_4");
  EXPECT_NE(Received(1, ChatChannel::Team).find("Join the team"), std::string::npos) << Received(1, ChatChannel::Team);
  Run(1);
  Shot(0, "team-invites");
  Shot(1, "chat-invitation");
  PressIn(1, "TempItem_0");  // the only line
  ASSERT_TRUE(Until([&] { return Shows(games[1], "MatchTeamFrame"); }));
  // Asks the server instead of the screen: the id is read inside the second game and turned into
  // the server's role. Two members mean that the newcomer is in the inviter's team and not in a
  // new one.
  const auto* team = server.world.lobby.Part<localserver::Teams>().Of(
      localserver::RoleOf(games[1].In([] { return GlobalDatas::Datas().Uid; })));
  ASSERT_TRUE(team);
  EXPECT_EQ(team->members.size(), 2u);
}

}  // namespace
