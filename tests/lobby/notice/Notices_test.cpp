/*
 * Follows notices, adverts and rolling bulletins from their source to what the player sees. Two
 * tests start a server on a copy of its data folder and go through the login; the others mostly
 * fill NoticeModuleManager or RollingDataManager directly and look at the result, often on a
 * screen in a UiRig. Those managers and GlobalDatas are shared objects. The tests about dates set
 * the server time first, because it decides which notices count. Bulletins wait in a queue until
 * RollingNotice shows them, and TextOf() turns their template and parameters into a sentence.
 */
#include "engine/ui/controls/button.h"
#include "engine/ui/scroll/scroll_view.h"
#include "engine/ui/touch.h"
#include "engine/ui/widget.h"
#include "lobby/notice/LoginAdUILogic.h"
#include "lobby/notice/NewNoticeUILogic.h"
#include "lobby/notice/RollingNotice.h"
#include "protocol/PROTO_CHAT.h"
#include "state/lobby/notice/NoticeModuleManager.h"
#include "tables/rows_general.h"
#include "tests/rig/EmptyScreens.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"
#include "tests/rig/UiRig.h"

#include <filesystem>

class AdvertisedUILogic;
class CareerLogic;

namespace {

TEST(Notices, ShowNewNotices) {
  const auto data = std::filesystem::temp_directory_path() / "notices_test";
  // A failed ASSERT leaves the function before the removal at its end, so a folder from an earlier
  // run may still be here. Copying over its files would throw.
  std::filesystem::remove_all(data);
  std::filesystem::copy("data/server", data, std::filesystem::copy_options::recursive);
  {
    // The rig lives in a block of its own, so that it is gone before the folder it works on is
    // removed.
    LobbyRig rig({.data = data});
    rig.Login("Ann");
    rig.Step(3);
    EXPECT_FALSE(rig.Shown("NewNoticeFrame")) << "new players see no notices at first";
    // The server is already running when this file is written, so the notice has to reach a player
    // who is logged in. The content holds a backslash and an n, which must have become a real line
    // break by the time it is on the screen.
    GameUtil::SaveStringToFile(data / "notices.tsv",
                               "record_id\tname\ttitle\tcontent\tsort\tnotice_type\n"
                               "7\tTonight\tTonight\tAll meet at the bridge\\nat nine.\t1\t1\n");
    // An hour ahead, the file's time differs clearly from that of the earlier copy, even where the
    // file system stores times coarsely.
    std::filesystem::last_write_time(data / "notices.tsv",
                                     std::filesystem::file_time_type::clock::now() + std::chrono::hours(1));
    rig.Step(6);
    rig.Click("ActiveNoticeButton");
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("RightTitle"); }));
    EXPECT_EQ(rig.Text("RightTitle"), "Tonight");
    EXPECT_EQ(rig.Text("RightTextObj/Content"), "All meet at the bridge\nat nine.");
  }
  std::filesystem::remove_all(data);
}

TEST(Notices, AnAdvertComesWithItsPicture) {
  const auto data = std::filesystem::temp_directory_path() / "adverts_test";
  std::filesystem::remove_all(data);
  std::filesystem::copy("data/server", data, std::filesystem::copy_options::recursive);
  std::filesystem::create_directories(data / "web");
  // The file gets the name that the notice below gives as its background, so the client has a real
  // picture to fetch.
  std::filesystem::copy("data/assets/GUI/Loading/loading1.jpg", data / "web/tonight.jpg");
  // Written before the rig starts, unlike in the test above, so the advert is there at the first
  // login.
  GameUtil::SaveStringToFile(data / "notices.tsv", "record_id\tbackground\tshow_type\n8\ttonight.jpg\t1\n");
  {
    LobbyRig rig({.data = data});
    rig.Login("Ann");
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("LoginAdFrame"); }));
    // The frame can appear before its picture has arrived, so the texture gets a wait of its own.
    EXPECT_TRUE(rig.Until([&] { return rig.Find("AdsTexture")->GetBelow<engine::Picture>()->texture != nullptr; }));
    rig.Step(1);
    rig.Picture("advert");
    rig.Click("LoginAdFrame/CloseButton");
    EXPECT_TRUE(rig.Until([&] { return !rig.Shown("LoginAdFrame"); }));
  }
  std::filesystem::remove_all(data);
}

TEST(Notices, AreShownBetweenTheirDates) {
  UiRig ui;
  GlobalDatas::Datas().SetCurServerTime(1000);
  auto& all = NoticeModuleManager::Ins();
  using Notice = NoticeModuleManager::Notice;
  // At time 1000 a notice that begins at 1000 counts and one that ends at 1000 doesn't: the
  // beginning is included, the end is not. That leaves records 1 and 2 as notices, and record 2
  // comes first because 9 is the higher sort. Records 4 and 5 have show_type 1, which makes them
  // adverts and keeps them out of this list.
  all.AddNoticeList({Notice{.record_id = 1, .sort = 5, .begin_time = 0, .end_time = 2000},
                     Notice{.record_id = 2, .sort = 9, .begin_time = 1000, .end_time = 2000},
                     Notice{.record_id = 3, .begin_time = 0, .end_time = 1000},
                     Notice{.record_id = 4, .begin_time = 0, .end_time = 900, .show_type = 1},
                     Notice{.record_id = 5, .begin_time = 0, .end_time = 2000, .show_type = 1}});
  const auto notices = all.GetNoticeList();
  ASSERT_EQ(notices.size(), 2u);
  EXPECT_EQ(notices[0].record_id, 2u);
  // A negative index starts the search at the first advert. Record 4 is at 0 but ended at 900, so
  // the search goes on to record 5 at 1. The index counts adverts alone, ended ones included, and
  // the next search, from 2, finds nothing.
  int index = -3;
  ASSERT_TRUE(all.GetNextAds(index));
  EXPECT_EQ(index, 1);
  EXPECT_FALSE(all.GetNextAds(++index));
}

TEST(Notices, StayOpenWhateverChanges) {
  UiRig ui;
  GlobalDatas::Datas().SetCurServerTime(1000);
  using Notice = NoticeModuleManager::Notice;
  // The two notices have different types and so stand on different pages. "One" is shown at first,
  // so the later checks for "Two" can tell a kept choice from a fresh start.
  NoticeModuleManager::Ins().AddNoticeList(
      {Notice{.record_id = 1,
              .title = "One",
              .sort = 2,
              .link_type = PROTO_ACTIVITY::ELINK_FLASHGIFT,
              .link_value = "0",
              .end_time = 2000,
              .notice_type = 1},
       Notice{.record_id = 2, .title = "Two", .sort = 1, .end_time = 2000, .notice_type = 2}});
  UISubsystem::PushUIPlugin<NewNoticeUILogic>();
  ui.Step(1);
  EXPECT_EQ(ui.Text("RightTitle"), "One");
  EXPECT_TRUE(ui.Shown("LinkButton")) << "it leads to any gift bag";
  ui.Click("DailyActivity");
  ui.Step(1);
  EXPECT_EQ(ui.Text("RightTitle"), "Two");
  UISubsystem::Reflesh();  // as after each change of a balance
  ui.Step(1);
  EXPECT_EQ(ui.Text("RightTitle"), "Two");
  auto& all = NoticeModuleManager::Ins();
  // This is a copy, so the manager learns of the third notice only through AddNoticeList().
  auto notices = all.GetNoticeList();
  // It is on the same page as "Two" and has a higher sort, so a board that went back to its first
  // entry would now show "Three".
  notices.push_back(Notice{.record_id = 3, .title = "Three", .sort = 9, .end_time = 2000, .notice_type = 2});
  all.AddNoticeList(notices);
  ui.Step(1);
  EXPECT_EQ(ui.Text("RightTitle"), "Two") << "another notice has arrived";
  // The test needs only some screen to cover the board and to be closed again, so an empty one
  // will do.
  AddEmptyScreens({&kScreenType<AdvertisedUILogic>});
  UISubsystem::PushUIPlugin<AdvertisedUILogic>();
  ui.Step(1);
  UISubsystem::CloseUI(UISubsystem::GetTopUI());
  ui.Step(1);
  EXPECT_EQ(ui.Text("RightTitle"), "Two") << "the player returns from where it has led";
}

TEST(Notices, OpenWithWhatIsNew) {
  UiRig ui;
  GlobalDatas::Datas().SetCurServerTime(1000);
  using Notice = NoticeModuleManager::Notice;
  const Notice stays{.record_id = 1, .title = "Stays", .sort = 2, .end_time = 3000, .notice_type = 1};
  auto& all = NoticeModuleManager::Ins();
  all.AddNoticeList({stays, Notice{.record_id = 2, .title = "Ends", .end_time = 2000, .notice_type = 1}});
  // From here on, news is whatever differs from these two notices.
  all.Seen();
  // "Ends" has its end at 2000, which no longer counts. The list gets shorter, and that alone is
  // no news.
  GlobalDatas::Datas().SetCurServerTime(2000);
  EXPECT_FALSE(all.News()) << "one has ended";
  // Record 4 has no notice_type, so no page would show it. If it counted as news, the player would
  // be sent to a board with nothing new on it.
  all.AddNoticeList({stays, Notice{.record_id = 4, .title = "Without a page", .end_time = 3000}});
  EXPECT_FALSE(all.News()) << "the board doesn't list it";
  // The new one is of type 2 while "Stays" is of type 1, so the board has to open on the page with
  // the news instead of the first one.
  all.AddNoticeList({stays, Notice{.record_id = 3, .title = "Begins", .end_time = 3000, .notice_type = 2}});
  EXPECT_TRUE(all.News());
  UISubsystem::PushUIPlugin<NewNoticeUILogic>();
  ui.Step(1);
  EXPECT_EQ(ui.Text("RightTitle"), "Begins") << "on the other page";
  // Opening the board is enough to mark everything as seen.
  EXPECT_FALSE(all.News());
}

TEST(Notices, ScrollToWhatIsNew) {
  UiRig ui;
  GlobalDatas::Datas().SetCurServerTime(1000);
  std::vector<NoticeModuleManager::Notice> notices;
  for (std::uint32_t id = 1; id <= 30; ++id) notices.push_back({.record_id = id, .end_time = 2000, .notice_type = 1});
  auto& all = NoticeModuleManager::Ins();
  all.AddNoticeList(notices);
  all.Seen();
  // All 31 have the same sort, and the new one comes last, far below the rows that fit in the
  // view. The board must both choose it and scroll to it.
  notices.push_back({.record_id = 31, .title = "New", .end_time = 2000, .notice_type = 1});
  all.AddNoticeList(notices);
  UISubsystem::PushUIPlugin<NewNoticeUILogic>();
  ui.Step(1);
  EXPECT_EQ(ui.Text("RightTitle"), "New");
  EXPECT_TRUE(ui.Find("ActivityView")->Get<engine::ScrollView>()->ShowsEnd());
}

TEST(Notices, OnlyTheChosenOneIsMarkedInALongList) {
  UiRig ui;
  GlobalDatas::Datas().SetCurServerTime(1000);
  std::vector<NoticeModuleManager::Notice> notices;
  for (std::uint32_t id = 1; id <= 30; ++id) notices.push_back({.record_id = id, .end_time = 2000, .notice_type = 1});
  NoticeModuleManager::Ins().AddNoticeList(notices);
  UISubsystem::PushUIPlugin<NewNoticeUILogic>();
  ui.Step(1);
  // The chosen cell is the one whose button is disabled. Inactive cells are skipped, because they
  // aren't on the screen whatever state their button is in.
  const auto marked = [&ui] {
    return std::ranges::count_if(ui.Find("ActivityWrap")->Children(), [](const engine::Node* cell) {
      return cell->Active() && !cell->Get<engine::Button>()->IsEnabled();
    });
  };
  EXPECT_EQ(marked(), 1);
  const auto view = ui.Find("ActivityView")->Get<engine::ScrollView>();
  // The first offset is far beyond the end, so the chosen first row is out of view and no visible
  // cell may carry the mark. Back at 0 the mark has to return. A cell that kept its mark while
  // showing another row would be counted here.
  for (const auto& [offset, count] : {std::pair(1e6f, 0), {0.f, 1}}) {
    view->SetOffset({0, offset});
    ui.Step(0.2);
    EXPECT_EQ(marked(), count) << offset;
  }
}

TEST(Notices, AreNewWithAnotherPicture) {
  UiRig ui;
  GlobalDatas::Datas().SetCurServerTime(1000);
  auto& all = NoticeModuleManager::Ins();
  // Apart from the picture's address, each call gives the same record, so a difference in News()
  // can come only from that.
  const auto show = [&all](const char* picture) {
    all.AddNoticeList(
        {NoticeModuleManager::Notice{.record_id = 1, .end_time = 2000, .background = picture, .notice_type = 1}});
  };
  show("http://127.0.0.1:80/first.jpg");
  all.Seen();
  show("http://example.org:80/first.jpg");
  EXPECT_FALSE(all.News()) << "the same one, from another network";
  show("http://example.org:80/second.jpg");
  EXPECT_TRUE(all.News());
}

TEST(Notices, AnAdvertIsStillThereAfterThePageThatItLedTo) {
  UiRig ui;
  GlobalDatas::Datas().SetCurServerTime(1000);
  using Notice = NoticeModuleManager::Notice;
  // Only the second advert has a link, so the GotoButton tells which of the two is on the screen.
  NoticeModuleManager::Ins().AddNoticeList(
      {Notice{.record_id = 1, .end_time = 2000, .show_type = 1},
       Notice{.record_id = 2, .link_value = "7", .end_time = 2000, .show_type = 1}});
  UISubsystem::PushUIPlugin<LoginAdUILogic>();
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("GotoButton"));
  // Closing the first advert leads to the second one instead of ending the screen.
  ui.Click("CloseButton");
  ui.Step(1);
  EXPECT_TRUE(ui.Shown("GotoButton"));
  AddEmptyScreens({&kScreenType<AdvertisedUILogic>});
  UISubsystem::PushUIPlugin<AdvertisedUILogic>();
  ui.Step(1);
  UISubsystem::CloseUI(UISubsystem::GetTopUI());
  ui.Step(1);
  EXPECT_TRUE(ui.Shown("GotoButton"));
}

TEST(Bulletins, ContainTheNamesOfItems) {
  UiRig ui;
  EXPECT_EQ(TextOf({.TemplateID = 0, .ParamList = {"Hello"}}), "Hello");
  EXPECT_EQ(TextOf({.TemplateID = 1, .ParamList = {"Ann", "Rank_3"}}), "Ann has risen to " + L("ID_Rank_3"));
  // A parameter that can't be resolved empties the whole text, so players never see half a
  // sentence.
  EXPECT_EQ(TextOf({.TemplateID = 1, .ParamList = {"Ann", "NoSuchRank"}}), "");
  EXPECT_EQ(TextOf({.TemplateID = 999}), "") << "a newer server may know more of them";
  EXPECT_EQ(TextOf({.TemplateID = 2, .ParamList = {"Ann", "2001"}}), "Ann has got Gold");
  // "Ann has got " is 12 characters long, so substr(12) leaves just the name of item 4029. The
  // vehicle 110029 must be announced under that same name.
  EXPECT_EQ(TextOf({.TemplateID = 4, .ParamList = {"Ann", "110029"}}),
            "Ann has got a new vehicle: " + TextOf({.TemplateID = 2, .ParamList = {"Ann", "4029"}}).substr(12))
      << "the item that turns into it";
  // Replaces the notice templates by two small ones. The other tables stay those of the game,
  // which is why 2001 is still Gold below.
  const TestTables tables({{&StdNotice::kClass, "id describe ConditionCount Condition1\n7 {0} 1 6\n8 {0}{1} 1 1\n"}},
                          TestTables::Others::OfTheGame);
  // The parameter is a list inside other text. With a single id in it, the item's name can be
  // given.
  EXPECT_EQ(TextOf({.TemplateID = 7, .ParamList = {"a list: [\"2001\"]"}}), "Gold");
  EXPECT_EQ(TextOf({.TemplateID = 7, .ParamList = {"[\"2001\",\"2002\"]"}}), "") << "two items have no common name";
  // Template 8 needs two parameters and gets one, so the result is empty instead of containing an
  // unfilled {1}.
  EXPECT_EQ(TextOf({.TemplateID = 8, .ParamList = {"Ann"}}), "") << "a gap stays open";
}

TEST(Bulletins, ThatArriveDuringABattleWaitForTheLobby) {
  PlayerRig ui;  // handles the lobby's messages as during a battle
  GlobalDatas::Datas().SetMilitaryrank(1);
  ui.Receive(PROTO_CHAT::TSM_CHAT_ROLLINGBULLETIN{.TemplateID = 1, .ParamList = {"Ann", "Rank_3"}, .RoleID = ""});
  EXPECT_EQ(RollingDataManager::Ins().players.waiting.size(), 1u);
}

TEST(Bulletins, AboutThePlayerWaitForTheMainScreen) {
  UiRig ui;
  // Equal to the RoleID of the first bulletin, which makes that one about the player.
  GlobalDatas::Datas().Uid = "7";
  GlobalDatas::Datas().SetMilitaryrank(1);
  auto& players = RollingDataManager::Ins().players;
  players.Receive({.TemplateID = 2, .ParamList = {"Ann", "2001"}, .RoleID = "7"});
  players.Receive({.TemplateID = 2, .ParamList = {"Bob", "2001"}, .RoleID = "8"});
  RollingNotice::ShowAll();
  ui.Step(1);
  // Ann's came first and yet Bob's is taken from the queue: a bulletin about the player is held
  // back without blocking those behind it.
  ASSERT_EQ(players.waiting.size(), 1u) << "Bob's runs";
  EXPECT_EQ(players.waiting.front().RoleID, "7") << "Ann may still have to open the chest";
}

TEST(Bulletins, BeginOutsideTheirBarAlsoAfterShortOnes) {
  UiRig ui;
  GlobalDatas::Datas().SetMilitaryrank(1);
  auto& players = RollingDataManager::Ins().players;
  RollingNotice::ShowAll();
  for (const char* text : {"Hello", "The server restarts in five minutes, and comes back after a quarter of an hour"}) {
    players.Receive({.TemplateID = 0, .ParamList = {text}});
    ui.Step();
    const auto label = ui.Find("RollingNotice/Label")->Get<engine::Label>();
    const engine::Rect bar = ScreenChecks::OnScreen(*ui.Find("RollingNotice/Sprite")->Get<engine::Widget>());
    // The text has to start at the bar's right edge, with a tolerance of 20. The long text comes
    // second, so a start that still depended on the width of "Hello" would show up in that round.
    EXPECT_NEAR(ScreenChecks::OnScreen(*label).x, bar.x + bar.width, 20) << text;
    // Long enough for the text to run out, so that the next one begins in an empty bar.
    ui.Step(60);
  }
}

// Below the head of a page are buttons.
TEST(Bulletins, RunBetweenThePagesTitleAndTheBalances) {
  UiRig ui;
  GlobalDatas::Datas().SetMilitaryrank(1);
  UISubsystem::PushUIPlugin<CareerLogic>();
  RollingDataManager::Ins().players.Receive({.TemplateID = 1, .ParamList = {"Ann", "Rank_3"}, .RoleID = ""});
  RollingNotice::ShowAll();
  ui.Step(1);
  const auto place = [&ui](const char* name) { return engine::ToScreen(*ui.Find(name)); };
  const engine::Vec2 bar = place("RollingNotice/Sprite"), balance = place("CurrencyItem");
  EXPECT_NEAR(bar.y, balance.y, 2);
  EXPECT_LT(bar.x + 150, balance.x - 66);
}

}  // namespace
