/*
 * Feeds lists of titles to the client and checks what the titles screen and TitleNameManager make
 * of them. Each list is compared with the one before: what has been added is new and gets a red
 * dot until the player looks at it. On the screen titles are tried on locally, tab by tab, and the
 * button sends the complete outfit of seven places in one request. A list that arrives while the
 * screen is open must not disturb what the player is choosing.
 */
#include "social/titles/TitleNameUILogic.h"

#include "core/state/GlobalDatas.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "social/mail/EmailUILogic.h"
#include "state/social/titles/TitleNameManager.h"
#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/store.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <utility>

namespace {

using namespace PROTO_TITLE;

// In a request kWinner takes the first place, kFace the second and kFirstHall the fifth.
constexpr std::uint32_t kTried = 101, kWinner = 102, kForest = 124, kFace = 201, kOtherFace = 202, kRing = 307,
                        kFirstHall = 40000;

struct TitlesScreen : testing::Test {
  TitlesScreen() { GlobalDatas::Datas().Uid = "7"; }
  // Sends a complete list, as the server does after each change. A look other than 0 applies to
  // kFace alone; the other titles look like themselves.
  void Receive(std::vector<std::uint32_t> worn, std::vector<std::uint32_t> owned, std::uint32_t look = 0) {
    TSM_TITLE all{.equip_list = std::move(worn)};
    for (const std::uint32_t id : owned)
      all.title_list.push_back({.title_id = id, .expire = 0, .show_id = id == kFace && look ? look : id});
    // Each list also has this title with an end, 200'000 seconds or about 2.3 days ahead, so it
    // takes a position in the first tab of the tests.
    all.title_list.push_back({.title_id = kForest,
                              .expire = std::uint64_t(GlobalDatas::Datas().CurServerTime() + 200'000),
                              .show_id = kForest});
    ui.Receive(std::move(all));
    ui.Step(0.3);
  }
  void Open() {
    UISubsystem::PushUIPlugin<TitleNameUILogic>();
    ui.Step(0.5);
  }
  PlayerRig ui;
};

TEST_F(TitlesScreen, TitlesArePreviewedAndApplied) {
  Receive({kTried, kFirstHall}, {kTried, kFace, kFirstHall});
  // The first list only shows what the player has; against it kWinner is the one addition.
  Receive({kTried, kFirstHall}, {kTried, kWinner, kFace, kFirstHall});
  EXPECT_TRUE(TitleNameManager::IsNew(kWinner));
  EXPECT_FALSE(TitleNameManager::IsNew(kTried)) << "the player had it before";
  Open();
  EXPECT_TRUE(ui.Shown("TableItem#1/RedTableSprite"));
  EXPECT_EQ(ui.Text("ClassifyItemLabel"), "Rookie");
  ui.Click("SelectItem1#3");  // sorted behind the title for a week
  EXPECT_EQ(ui.Text("ClassifyItemLabel"), "Winner");
  // Looking at the new title was enough to remove the dot; it needn't be put on.
  EXPECT_FALSE(ui.Shown("TableItem#1/RedTableSprite"));
  ui.Click("TableItem#2");
  ui.Click("SelectItem1#1");
  EXPECT_EQ(ui.Text("PropertyLabel"), "Hit points: +0.02%");
  ui.Click("OpButton");
  // The request has what was tried on in both tabs, and also the hall, which was worn before and
  // never touched. A place without a title is sent as 0.
  EXPECT_EQ(ui.Sent<TCM_TITLE_EQUIP>()->equip_list,
            (std::vector<std::uint32_t>{kWinner, kFace, 0, 0, kFirstHall, 0, 0}));

  ui.Click("SelectItem1#1");  // a second tap takes it off
  ui.Click("OpButton");
  EXPECT_EQ(ui.Sent<TCM_TITLE_EQUIP>()->equip_list[1], 0u);
  // No list has come back for the last request. After this pause the button must work again all
  // the same.
  ui.Step(10);  // the answer is lost
  ui.sent.clear();
  ui.Click("SelectItem1#9");  // they only look at one that they don't have, and can still put on the title
  ui.Click("OpButton");
  // The second place stays 0, since a title that isn't owned may be looked at but not worn.
  EXPECT_EQ(ui.Sent<TCM_TITLE_EQUIP>()->equip_list, (std::vector<std::uint32_t>{kWinner, 0, 0, 0, kFirstHall, 0, 0}));

  const std::string tried = ui.Text("ClassifyItemLabel");
  UISubsystem::PushUIPlugin<EmailUILogic>();
  ui.Step(0.5);
  UISubsystem::PopUIPlugin();
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("ClassifyItemLabel"), tried) << "the player returns to what they were trying on";
}

TEST_F(TitlesScreen, KindsThatAreNotOfferedHaveNoRedDot) {
  // The row belongs to a table that the whole process shares, so the old text must be put back
  // before the test ends.
  auto& kinds = const_cast<StdOther&>(*GetMetaData<StdOther>(OtherRow::TitleKinds));
  const std::string before = std::exchange(kinds.type_string, "1;0");
  Receive({kFirstHall}, {kFirstHall});
  Receive({kFirstHall}, {kFirstHall, kFace});
  EXPECT_FALSE(TitleNameManager::Ins().HasNew()) << "no tab would remove it";
  kinds.type_string = before;
  // No further list has arrived, so the kinds on offer are looked up at each question and not when
  // a title comes in.
  EXPECT_TRUE(TitleNameManager::Ins().HasNew());
}

TEST_F(TitlesScreen, ATitleCanLookLikeAnotherOne) {
  Receive({kFace, kFirstHall}, {kFace, kFirstHall});
  Open();
  ui.Click("TableItem#2");
  EXPECT_FALSE(ui.Shown("CloneButton")) << "there is no other look";
  // The second title of this kind arrives while the screen is open, and the button must appear
  // without reopening it.
  Receive({kFace, kFirstHall}, {kFace, kOtherFace, kFirstHall});
  ui.Click("CloneButton");
  Receive({kFace, kFirstHall}, {kFace, kOtherFace, kFirstHall});  // as after each return from another screen
  ui.Click("ReplaceButton");
  ui.Click("OKButton");
  ui.Step(0.3);
  const auto request = ui.Sent<TCM_TITLE_CHANGE_SHOW>();
  ASSERT_TRUE(request);
  // The title stays the same one in the request; only its show_id changes.
  EXPECT_EQ(request->title_list.at(0).title_id, kFace);
  EXPECT_EQ(request->title_list.at(0).show_id, kOtherFace);
  Receive({kFace, kFirstHall}, {kFace, kOtherFace, kFirstHall}, kOtherFace);
  EXPECT_TRUE(ui.Text("ClassifyItemLabel").find("looks like") != std::string::npos);
  // Looks gives what others see, so the worn kFace is replaced by its borrowed look.
  EXPECT_EQ(TitleNameManager::Ins().Looks().front(), kOtherFace);
}

// The server would refuse everything that is put on together with it.
TEST_F(TitlesScreen, ATitleThatEndsMeanwhileIsRequestedAnew) {
  TSM_TITLE all{.equip_list = {kForest, kFirstHall}};
  all.title_list.push_back({.title_id = kFirstHall, .expire = 0, .show_id = kFirstHall});
  all.title_list.push_back(
      {.title_id = kForest, .expire = std::uint64_t(GlobalDatas::Datas().CurServerTime() + 4), .show_id = kForest});
  ui.Receive(all);
  Open();
  // Counts the requests for the list and empties the record of sent messages, so each call covers
  // just the time since the one before.
  const auto asks = [&] {
    return std::ranges::count_if(std::exchange(ui.sent, {}), [](const MessageObject& one) {
      return one.Is(PROTO_CMD_TYPE::CMD_TYPE_TITLE, CM_TITLE);
    });
  };
  EXPECT_EQ(asks(), 1);
  ui.Receive(TSM_TITLE(all));
  // The title ends after 4 seconds, so 5 are enough to pass its end.
  ui.Step(5);
  EXPECT_GT(asks(), 0);
  ui.Step(5);
  asks();
  // The same list again, with a title that is over by now. If its end alone led to a request,
  // client and server would go on exchanging this list forever.
  ui.Receive(std::move(all));
  ui.Step(3);
  EXPECT_EQ(asks(), 0) << "some servers go on listing it";
}

TEST_F(TitlesScreen, Looks) {
  // One worn title for each of the seven kinds, so each tab has one to show.
  const std::vector<std::uint32_t> worn = {103, 210, kRing, 406, kFirstHall, 601, 701};
  Receive(worn, {kTried, kWinner, 103, 104, 110, kFace, kOtherFace, 203,        204,   205,   206,  210,
                 301,    kRing,   401, 402, 406, 601,   701,        kFirstHall, 40001, 40005, 40006});
  for (int kind = 1; kind <= 7; ++kind) {
    UISubsystem::ClearAllUI();
    ui.Pictures("titles-" + std::to_string(kind), [&] {
      Open();
      // The screen opens on the first tab, which therefore needs no tap.
      if (kind > 1) ui.Click("TableItem#" + std::to_string(kind));
    });
  }
  UISubsystem::ClearAllUI();
  ui.Pictures("titles-look", [&] {
    Open();
    ui.Click("TableItem#2");
    ui.Click("CloneButton");
  });
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
