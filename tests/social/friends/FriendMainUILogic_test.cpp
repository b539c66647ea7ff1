/*
 * Checks the friends' screen with its tabs for friends, suggestions, requests and blocked players.
 * FriendScreen stands in for the server: Meet hands in the summaries of players, Befriend the
 * lists of friends and gifts, and Open pushes the screen. The tests then click, compare the
 * recorded messages with the expected ones, and deliver the server's answers themselves. Because
 * the lists are sorted, a row number isn't a player's id, and many expectations depend on who is
 * online and who left last. The data lives in managers outside the screen, so it can arrive before
 * the screen opens or after it has closed.
 */
#include "social/friends/FriendMainUILogic.h"

#include "base/Format.h"
#include "engine/ui/controls/input_field.h"
#include "engine/ui/scroll/scroll_view.h"
#include "protocol/PROTO_SOCIAL_MAIN.h"
#include "state/social/people/OtherRoles.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

using namespace PROTO_FRIEND;
using namespace PROTO_ROLEABSTRACT;

struct FriendScreen : testing::Test {
  // The data of these players; every third one is online.
  void Meet(int first, int last) {
    constexpr const char* kNames[] = {"Steel Fox", "Okafor", "Lindqvist", "HammerAmber99x", "铁狐狸", "Marta"};
    // The attributes follow from the number: the name repeats after six, every fourth player has a
    // rank of 1500, and every fifth is in an army. A higher number means a longer absence, 3700 s
    // for each step.
    for (int i = first; i <= last; ++i) {
      TSM_ROLEABSTRACT_REQUEST who{.RoleID = std::to_string(i), .Time = 0};
      who.Abstract.Make() = {.RoleName = kNames[i % 6],
                             .country = i % 2 ? 15u : 1u,
                             .online = i % 3 == 0,
                             .logouttime = std::uint32_t(GlobalDatas::Datas().CurServerTime() - 3700 * i),
                             .rank = i % 4 ? 0u : 1500u,
                             .Level = std::uint32_t(1 + i % 20),
                             .army_name = i % 5 ? "" : "Iron Wolves"};
      // Sets 2 and 8 exist and 999 doesn't, so such a player shows two icons, not three.
      if (i % 3 == 0) who.Abstract.Make().colloctions = {2, 8, 999};
      ui.Receive(std::move(who));
    }
  }
  // Makes friends of players 1 to count. Those with odd numbers have sent a gift, and the one from
  // 5 is taken already. Friend 2 has been given one today, friend 3 is in battle.
  void Befriend(int count) {
    Meet(1, count);
    TSM_FRIEND_LIST list{.MaxCount = 50};
    TSM_FRIEND_RECEGIVE_LIST gifts{.MaxReceCount = 10};
    for (int i = 1; i <= count; ++i) {
      list.FriendsList.push_back({.friendRoleID = std::to_string(i), .fightingStatus = i == 3 ? 2u : i == 6 ? 1u : 0u});
      if (i % 2) gifts.SendRoles.push_back({.sendRoleID = std::to_string(i), .ReceFlag = i == 5});
    }
    ui.Receive(std::move(list));
    ui.Receive(std::move(gifts));
    ui.Receive(TSM_FRIEND_SENDGIVE_LIST{.ReceRoles = {"2"}});
  }
  // Closes the screens but keeps the data in the managers, so a later picture can build on what an
  // earlier one has received.
  void Look(const std::string& name, const std::function<void()>& show) {
    ui.Pictures(name, show);
    UISubsystem::ClearAllUI();
  }
  void Open() {
    UISubsystem::PushUIPlugin<FriendMainUILogic>();
    ui.Step(0.6);
  }
  PlayerRig ui;
};

TEST_F(FriendScreen, ListsFollowWhatFriendsDo) {
  Befriend(5);
  Open();
  // Friend 3 is the only one of the five who is online and so comes first. The others follow by
  // their last visit: 1, 2, 4, 5.
  EXPECT_EQ(ui.Text("FriendItem#1/State"), "In battle");
  EXPECT_EQ(ui.Text("FriendItem#1/Name"), "HammerAmber99x");
  EXPECT_TRUE(ui.Shown("FriendItem#1/SetSigns/IconSprite#2"));
  EXPECT_FALSE(ui.Shown("FriendItem#1/SetSigns/IconSprite#3")) << "that set doesn't exist";
  EXPECT_FALSE(ui.Shown("FriendItem#2/SetSigns/IconSprite#1")) << "no complete set";
  ui.Receive(TSM_FRIEND_FIGHTINFO_UPDATE{.friendRoleID = "3", .fightingStatus = 0});
  EXPECT_EQ(ui.Text("FriendItem#1/State"), "Online");
  // Friend 5 comes online and moves up from the last row to the second, behind friend 3.
  ui.Receive(PROTO_SOCIAL_MAIN::TSM_SOCIAL_ONLINE{.roleid = "5"});
  EXPECT_EQ(ui.Text("FriendItem#2/State"), "Online");
  EXPECT_EQ(ui.Text("FriendItem#2/Name"), "Marta");
  ui.Receive(TSM_FRIEND_DEL{.FriendID = "5"});
  // The removed row needs a moment to disappear. After that four rows are left, and friend 1,
  // Okafor, is in the second again.
  ui.Step(0.4);
  EXPECT_FALSE(ui.Shown("FriendItem#5"));
  EXPECT_EQ(ui.Text("FriendItem#2/Name"), "Okafor") << "the player who was online last";
  EXPECT_EQ(ui.Text("FriendNumLabel"), "Friends: 4/50");
}

TEST_F(FriendScreen, NewerDataOfAnOnlineFriendDoesntMoveTheirRow) {
  Befriend(12);
  const FriendDataManager::Roles before = FriendDataManager::Ins().GetFriendList();
  // Friend 12 is online already and had the earliest time, 12 * 3700 = 44400 s ago. Sorting online
  // friends by this time would now move them to the top.
  TSM_ROLEABSTRACT_REQUEST who{.RoleID = "12", .Time = 0};
  who.Abstract.Make() = {
      .RoleName = "Steel Fox", .online = 1, .logouttime = std::uint32_t(GlobalDatas::Datas().CurServerTime())};
  ui.Receive(std::move(who));
  EXPECT_EQ(FriendDataManager::Ins().GetFriendList(), before);
}

// The chat covers only a part of the list.
TEST_F(FriendScreen, BesideTheChatAnotherFriendBecomesItsPartner) {
  Befriend(3);
  Open();
  // In the second round the chat is open already, so the click has to change its partner and not
  // just open it.
  for (const char* row : {"FriendItem#1", "FriendItem#2"}) {
    const std::string name = ui.Text(std::string(row) + "/Name");
    ui.Click(row);
    ui.Click("PrivateChatButton");
    ui.Step(0.5);
    EXPECT_EQ(ui.Text("PrivateNameButton"), name);
  }
}

TEST_F(FriendScreen, OneTapSendsGiftsTakesThemAddsAndUnblocks) {
  Befriend(4);
  Meet(20, 24);
  Open();
  // Row 1 is friend 3, the one who is online, and their gift hasn't been taken yet.
  ui.Click("FriendItem#1/ReceiveButton");
  EXPECT_EQ(ui.Sent<TCM_FRIEND_RECE_GIVE>()->SendRoles.at(0), "3");
  ui.Click("OneKeySendButton");
  // Four friends without friend 2, who has been given one already, makes three.
  EXPECT_EQ(ui.Sent<TCM_FRIEND_SEND_GIVE>()->ReceRoles.size(), 3u) << "one friend has received a gift already";

  ui.Click("AddFriendTab");
  ui.Receive(TSM_FRIEND_RECOMMEND{.RecommendID = {"20", "21", "3"}});
  ui.Step(0.3);
  EXPECT_FALSE(ui.Shown("AddFriendItem#3")) << "a friend isn't proposed";
  ui.sent.clear();
  ui.Click("AddFriendItem#1/AddButton");
  // Player 20 has left the list by now, so row 1 shows 21, whose name is HammerAmber99x because 21
  // % 6 is 3.
  ui.Step(0.4);
  const auto sent = ui.sent;
  EXPECT_EQ(ui.Sent<TCM_FRIEND_ADD>()->FriendID, "20");
  // The recorded messages are put back, so that the second lookup starts from the same list as the
  // first.
  ui.sent = sent;
  EXPECT_EQ(ui.Sent<TCM_FRIEND_RECOMMEND>()->RecommendNum, 4u);
  EXPECT_EQ(ui.Text("AddFriendItem#1/Name"), "HammerAmber99x");
  ui.Type("NameInput", "mar");
  ui.Click("FindButton");
  EXPECT_EQ(ui.Sent<TCM_ROLEABSTRACT_NAME>()->flag, 1u);
  ui.Receive(TSM_ROLEABSTRACT_NAME{.src = 0, .list = {{.RoleName = "Marta", .RoleID = "90"}}});
  EXPECT_EQ(ui.Text("AddFriendItem#1/Name"), "Marta") << "only the name is known";
  // The summary of player 90 arrives without a name. It must not overwrite the one that the search
  // has found.
  TSM_ROLEABSTRACT_REQUEST nameless{.RoleID = "90", .Time = 0};
  nameless.Abstract.Make() = {.Level = 3};
  ui.Receive(std::move(nameless));
  EXPECT_EQ(ui.Text("AddFriendItem#1/Name"), "Marta") << "it stays if the summary has none";
  EXPECT_FALSE(ui.Shown("AddFriendItem#1/RecommendLabel"));
  EXPECT_TRUE(ui.Shown("AddFriendItem#1/AddButton"));
  ui.Receive(TSM_FRIEND_ADD{.FriendID = "90"});
  EXPECT_FALSE(ui.Shown("AddFriendItem#1/AddButton")) << "they are friends already";

  ui.Receive(TSM_FRIEND_BLACK_ADD{.BlackID = "22"});
  ui.Click("BlackListTab");
  ui.Click("RemoveButton");
  EXPECT_EQ(ui.Sent<TCM_FRIEND_BLACK_DEL>()->BlackID, "22");
}

TEST_F(FriendScreen, WhoIsAddedFromTheMenuLeavesTheSuggestions) {
  Meet(20, 21);
  Open();  // without friends, at the tab that finds some
  ui.Receive(TSM_FRIEND_RECOMMEND{.RecommendID = {"20", "21"}});
  ui.Step(0.3);
  // The name opens the player's menu. Adding from there has to replace the suggestion just as the
  // button in the row does.
  ui.Click("AddFriendItem#1/Name");
  ui.Click("AddFriendButton");
  const auto sent = ui.sent;
  EXPECT_EQ(ui.Sent<TCM_FRIEND_ADD>()->FriendID, "20");
  ui.sent = sent;
  EXPECT_EQ(ui.Sent<TCM_FRIEND_RECOMMEND>()->RecommendNum, 4u) << "another one takes their place";
  ui.Step(0.4);
  EXPECT_FALSE(ui.Shown("AddFriendItem#2"));
}

TEST_F(FriendScreen, SuggestedPlayersWhoseRequestIsAcceptedAreReplaced) {
  Meet(20, 21);
  Open();  // without friends, at the tab that finds some
  EXPECT_FALSE(ui.Shown("NoPeople")) << "the server hasn't answered yet";
  // An empty answer is different from no answer: just now the screen may say that there is nobody.
  ui.Receive(TSM_FRIEND_RECOMMEND{});
  EXPECT_TRUE(ui.Shown("NoPeople"));
  ui.Receive(TSM_FRIEND_RECOMMEND{.RecommendID = {"20", "21"}});
  ui.Click("FriendApplyTab");
  // The friendship begins while another tab is open. The missing suggestion is noticed on the way
  // back, so what was sent before is cleared first.
  ui.Receive(TSM_FRIEND_ADD{.FriendID = "20"});
  ui.sent.clear();
  ui.Click("AddFriendTab");
  const auto more = ui.Sent<TCM_FRIEND_RECOMMEND>();
  ASSERT_TRUE(more);
  EXPECT_EQ(more->RecommendNum, 4u);
}

TEST_F(FriendScreen, EachSearchBeginsAnew) {
  TSM_ROLEABSTRACT_NAME found{.src = 0};
  // Twenty results are more than the view can show, so that it can be scrolled.
  for (int i = 30; i < 50; ++i) found.list.push_back({.RoleName = "Marta", .RoleID = std::to_string(i)});
  Open();  // without friends, at the tab that finds some
  ui.Type("NameInput", "mar");
  ui.Click("FindButton");
  ui.Receive(found);
  ui.Step(0.5);
  const auto view = ui.Find("AddFriendView")->Get<engine::ScrollView>();
  view->SetOffset({0, 800});
  EXPECT_GT(view->Offset().y, 0);
  // The list returns to its top on the click itself, before a new answer has come.
  ui.Click("FindButton");
  EXPECT_EQ(view->Offset().y, 0) << "the best results come first";
  UISubsystem::ClearAllUI();
  // Results that arrive after the screen has closed must not turn up when it is opened again.
  ui.Receive(found);  // too late
  Open();
  EXPECT_FALSE(ui.Shown("AddFriendItem#1"));
}

TEST_F(FriendScreen, AChangedBalanceDoesntInterruptTyping) {
  Open();  // without friends, at the tab that finds some
  ui.Click("NameInput");
  // A new balance updates the screen while the player types, and the input field has to stay
  // selected.
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Medals, 12);
  ui.Step(0.1);
  EXPECT_TRUE(ui.Find("NameInput")->Get<engine::InputField>()->IsSelected());
}

TEST_F(FriendScreen, GiftsShineWhereTheyAreGivenAndTaken) {
  constexpr const char* kTaken = "razi_ui_FriendFrame_lingqu";
  constexpr const char* kGiven = "razi_fx_ui_pengyou_zengsong";
  Befriend(5);
  // Replaces the gifts from Befriend: two can be taken, but one a day is the limit. Friend 3 is in
  // row 1 and friend 1 in row 2.
  ui.Receive(TSM_FRIEND_RECEGIVE_LIST{
      .SendRoles = {{.sendRoleID = "3", .ReceFlag = 0}, {.sendRoleID = "1", .ReceFlag = 0}}, .MaxReceCount = 1});
  Open();
  const auto shines = [this](int row, const char* effect) {
    return bool(ui.Find(Format("FriendItem#{0}/{1}", row, effect)));
  };
  ui.Receive(TSM_FRIEND_SEND_GIVE{.ReceRoleID = "1"});
  EXPECT_TRUE(shines(2, kGiven));
  EXPECT_FALSE(shines(1, kGiven));
  ui.Click("FriendItem#1/ReceiveButton");
  // This answer uses up the limit of 1. Row 1 still shows the effect, although nothing more can be
  // taken after it, and the gift in row 2 no longer does.
  TSM_FRIEND_RECE_GIVE taken;
  taken.SendRole.Make() = {.sendRoleID = "3", .ReceFlag = 1};
  ui.Receive(std::move(taken));
  EXPECT_TRUE(shines(1, kTaken)) << "also the last one of the day";
  EXPECT_FALSE(shines(2, kTaken)) << "it can't be taken any more";
}

TEST_F(FriendScreen, AnswersRequestsAndAsksBeforeItBlocks) {
  Befriend(1);
  Meet(20, 22);
  ui.Receive(TSM_FRIEND_APPLY_LIST{.Applys = {"20", "21", "22"}});
  Open();
  EXPECT_TRUE(ui.Shown("FriendApplyTab/Red"));
  ui.Click("FriendApplyTab");
  ui.Click("FriendApplyItem#1/AgreeButton");
  // The id is read from the request, so the test doesn't depend on the order in which the rows are
  // shown.
  const std::string first = ui.Sent<TCM_FRIEND_AGREE>()->ApplyID;
  EXPECT_TRUE(ui.Shown("FriendApplyItem#3")) << "stays until the server has answered";
  ui.Receive(TSM_FRIEND_APPLY_DEL{.ApplyID = first});
  ui.Step(0.4);
  EXPECT_FALSE(ui.Shown("FriendApplyItem#3"));
  // One refusal is sent for each of the two requests that are left. The server doesn't answer
  // here, so both remain for the next step.
  ui.Click("OneKeyRefuseButton");
  EXPECT_EQ(
      std::ranges::count_if(ui.sent, [](const MessageObject& one) { return one.Rec<TCM_FRIEND_REFUSE>() != nullptr; }),
      2);

  // With one friend and a limit of 1 the list is full. A single request is still sent, so that the
  // server's refusal can tell the player why.
  ui.Receive(TSM_FRIEND_MAX_COUNT{.Value = 1});
  ui.sent.clear();
  ui.Click("OneKeyAgreeButton");
  EXPECT_EQ(
      std::ranges::count_if(ui.sent, [](const MessageObject& one) { return one.Rec<TCM_FRIEND_AGREE>() != nullptr; }),
      1)
      << "one refusal tells that the list is full";

  ui.Click("FriendTab");
  ui.Click("FriendItem#1/Name");
  ui.Click("BlockButton");
  // Cleared after the click on BlockButton, so that the message found below can only come from the
  // confirmation.
  ui.sent.clear();
  ui.Click("OKButton");
  ui.Step(0.4);
  EXPECT_EQ(ui.Sent<TCM_FRIEND_BLACK_ADD>()->BlackID, "1");
}

TEST_F(FriendScreen, AllRequestsAreAcceptedIfTheServerNamesNoLimit) {
  // No friend list and so no maximum has arrived. A missing limit must not be taken for a full
  // list, which would stop after one request.
  ui.Receive(TSM_FRIEND_APPLY_LIST{.Applys = {"20", "21", "22"}});
  Open();
  ui.Click("FriendApplyTab");
  ui.Click("OneKeyAgreeButton");
  EXPECT_EQ(
      std::ranges::count_if(ui.sent, [](const MessageObject& one) { return one.Rec<TCM_FRIEND_AGREE>() != nullptr; }),
      3);
}

TEST_F(FriendScreen, ManyNewFriendsAreAnnouncedOnce) {
  Open();
  // Eight announcements one after another would last longer than the 4 s below, after which the
  // toast has to be folded up.
  for (int i = 1; i <= 8; ++i) ui.Receive(TSM_FRIEND_ADD{.FriendID = std::to_string(i)});
  const auto toast = ui.Find("Toast1");
  ASSERT_TRUE(toast);
  EXPECT_GT(toast->LocalScale().y, 0);
  ui.Step(4);
  EXPECT_EQ(toast->LocalScale().y, 0) << "it would cover the list for a long time";
}

TEST_F(FriendScreen, LooksGoodWithAnyNumberOfFriends) {
  for (const int count : {0, 5, 50})
    Look("friends-" + std::to_string(count), [&] {
      Befriend(count);
      Open();
    });
  // Players 60 to 66 are met here, and the picture of the requests below shows three of them
  // without bringing their data again.
  Look("friends-found", [&] {
    Meet(60, 66);
    Open();
    ui.Click("AddFriendTab");
    ui.Receive(TSM_FRIEND_RECOMMEND{.RecommendID = {"60", "61", "62"}});
    ui.Receive(TSM_ROLEABSTRACT_NAME{.src = 0, .list = {{.RoleName = "Marta", .RoleID = "65"}}});
  });
  Look("friends-requests", [&] {
    ui.Receive(TSM_FRIEND_APPLY_LIST{.Applys = {"60", "61", "62"}});
    Open();
    ui.Click("FriendApplyTab");
  });
  // This one brings no friends either: row 1 comes from the fifty of the picture before. The
  // battle's id and token are given so that the menu knows a battle for friend 3.
  Look("friends-menu", [&] {
    TSM_FRIEND_FIGHTINFO_UPDATE fights{.friendRoleID = "3", .fightingStatus = 2};
    fights.fightInfo.Make() = {.fighting = 2, .fightBattleID = "b", .fightToken = "t"};
    ui.Receive(std::move(fights));
    Open();
    ui.Click("FriendItem#1/Name");
  });
}

}  // namespace
