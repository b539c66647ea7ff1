/*
 * Covers the screens that show received items, from collecting the server's messages to closing
 * the last batch. Some and Things make the item data, Cells and GroundHeight measure what is on
 * the screen, and CollectWindow plays the server by sending item pack messages. Batches wait for
 * one another, and their different sizes tell the tests which one is shown. The time steps matter,
 * since cells appear one by one and a click that comes too early doesn't close the screen.
 */
#include "base/Format.h"
#include "engine/render/screen.h"
#include "engine/ui/layout.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "resources/looks/Ink.h"
#include "state/garage/items/ItemPackMessages.h"
#include "tests/rig/Items.h"
#include "tests/rig/UiRig.h"
#include "ui/ScreenTable.h"
#include "ui/WidgetHelper.h"
#include "widgets/UIHelper.h"
#include "widgets/obtain/GetVehicleUILogic.h"
#include "widgets/obtain/ObtainItemUILogic.h"
#include "widgets/obtain/ObtainQueue.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

using namespace PROTO_ITEMPACK;

constexpr std::uint32_t kKestrelItem = 4001;

// Shorthand for test data: one piece, with times 0, unless told otherwise.
std::shared_ptr<ItemData> Some(std::uint32_t item, std::uint32_t count = 1, std::uint32_t times = 0) {
  return ItemData::CreatItemData(item, count, times);
}

// A screen without content, to lie above or below the items.
struct Preview : UIBase {
  void ShowUI(const Param&) override { ActiveRoot(true); }
  void HideUI() override { ActiveRoot(false); }
};

struct Obtained : testing::Test {
  UiRig ui;

  // This many different items, of which only the last is rare.
  static std::shared_ptr<ObtainItemData> Things(int count) {
    constexpr std::uint32_t kThings[] = {2001, 2002, 2003, 2004, 2006, 2008, 1000, 1001, 1002, 3101, 5001, 1005};
    const auto data = ObtainItemData::CreatObtainItemData();
    // Counts down so that index 11, item 1005, comes last whatever the count: 3 gives the indexes
    // 9, 10 and 11. Above 12 the kinds repeat. The count must not exceed 36, or the index would
    // become negative.
    for (int i = count; i > 0; --i) data->AddRepeat(Some(kThings[(36 - i) % 12], 5));
    return data;
  }
  int Cells() const {
    // Cells are numbered from 0, and the first one that isn't shown ends the count.
    int count = 0;
    while (ui.Shown("TempItem_" + std::to_string(count))) ++count;
    return count;
  }
  float GroundHeight() const { return ui.Find("MainBG")->Get<engine::Widget>()->size.y; }
};

TEST_F(Obtained, ItemsAppearOneAfterTheOtherAndTheBackgroundGrows) {
  static constexpr struct {
    // Five cells fit into a line, so 10 items fill two lines and 12 need a third. A further line
    // adds 180 to the height, which makes 360 for the 12 items.
    int count, lines;
  } kCases[] = {{3, 1}, {10, 2}, {12, 3}};
  float oneLine = 0;
  for (const auto& [count, lines] : kCases) {
    SCOPED_TRACE(count);
    const auto data = Things(count);
    int closed = 0;
    data->UICloseClickCallBack = [&] { ++closed; };
    UIHelper::ShowObtainItem(data);
    ui.Step(0.15);
    const int first = Cells();
    EXPECT_GT(first, 0);
    EXPECT_LT(first, 3);
    // The first case has a single line, so its height is the base for the others.
    if (!oneLine) oneLine = GroundHeight();
    ui.Click("Title");  // too early to close
    ui.Step(1.5);
    EXPECT_EQ(Cells(), count);
    EXPECT_EQ(GroundHeight(), oneLine + float(lines - 1) * 180);
    EXPECT_EQ(closed, 0);
    ui.Click(count == 3 ? "TempItem_1" : "CloseHintLabel");
    ui.Step(0.5);
    EXPECT_EQ(closed, 1);
    EXPECT_FALSE(ui.Shown("ObtainItemFrame"));
  }
  EXPECT_EQ(ui.Problems(), "");
}

// The screen closes if it has no items, or when it is uncovered again. The callbacks run nevertheless.
TEST_F(Obtained, ClosesItselfWhenThereIsNothingToShow) {
  // The layout and the table entry have to exist before the screen is pushed.
  engine::Module<engine::Layouts>().Put("Preview", "Preview box fill");
  ScreenTable::Ins().Add(Add<Preview>(), "GuiPrefab/Preview");
  UISubsystem::PushUIPlugin<Preview>();
  int shown = 0, hidden = 0;
  UISubsystem::GetUIPlugin<ObtainItemUILogic>([&](const Ref<ObtainItemUILogic>& screen) {
    screen->SetOnShowHandler([&] { ++shown; });
    screen->SetOnHideHandler([&] { ++hidden; });
  });
  ui.Step(0.2);
  // Without items the show handler isn't called, just the hide handler, and the screen below is on
  // top again.
  UIHelper::ShowObtainItem(ObtainItemData::CreatObtainItemData());
  ui.Step(0.3);
  EXPECT_TRUE(UISubsystem::IsTop<Preview>());
  EXPECT_EQ(shown, 0);
  EXPECT_EQ(hidden, 1);

  UIHelper::ShowObtainItem(Things(3));
  ui.Step(1);
  EXPECT_EQ(shown, 1);
  struct Over : Preview {};
  engine::Module<engine::Layouts>().Put("Over", "Over box fill");
  ScreenTable::Ins().Add(Add<Over>(), "GuiPrefab/Over");
  UISubsystem::PushUIPlugin<Over>();
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("ObtainItemFrame"));
  // Uncovered again, the items don't come back, and Preview is on top.
  UISubsystem::PopUIPlugin();
  ui.Step(0.5);
  EXPECT_TRUE(UISubsystem::IsTop<Preview>());
  EXPECT_TRUE(ui.Shown("Preview"));
  EXPECT_EQ(hidden, 1);
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(Obtained, WhatComesInAnotherScreenDoesntWaitForACoveredBatch) {
  engine::Module<engine::Layouts>().Put("Preview", "Preview box fill");
  ScreenTable::Ins().Add(Add<Preview>(), "GuiPrefab/Preview");
  UIHelper::ShowObtainItem(Things(3));
  ui.Step(1);
  UISubsystem::PushUIPlugin<Preview>();
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("ObtainItemFrame"));
  UIHelper::ShowObtainItem(Things(2));
  ui.Step(2);
  // Two cells show that this is the new batch and not the covered one with three.
  EXPECT_EQ(Cells(), 2);
  ui.Click("CloseHintLabel");
  ui.Step(0.5);
  EXPECT_TRUE(UISubsystem::IsTop<Preview>());
  EXPECT_FALSE(ui.Shown("ObtainItemFrame"));
  EXPECT_EQ(ui.Problems(), "");
}

// Items that arrive while one batch is shown appear after it.
TEST_F(Obtained, EachBatchWaitsForThePreviousOne) {
  int closed = 0;
  for (const int count : {3, 2, 1}) {
    const auto data = Things(count);
    data->UICloseClickCallBack = [&] { ++closed; };
    UIHelper::ShowObtainItem(data);
    // The second batch arrives before any time has passed, the third while the first is still
    // opening.
    ui.Step(count == 3 ? 0 : 0.3);
  }
  for (const int count : {3, 2, 1}) {
    ui.Step(2);
    EXPECT_EQ(Cells(), count);
    // Closing a batch lets the next one in, and the last click leaves the screen closed.
    ui.Click("CloseHintLabel");
  }
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("ObtainItemFrame"));
  EXPECT_EQ(closed, 3);
}

// Members of a team claim rewards in the hall while their captain looks for a battle.
TEST_F(Obtained, TheMainScreenShowsWhatABattleHasInterrupted) {
  for (const double shown : {0.15, 1.5}) {  // s: they pop in; nobody has read them yet
    SCOPED_TRACE(shown);
    for (const int count : {3, 2}) UIHelper::ShowObtainItem(Things(count));
    ui.Step(shown);
    EXPECT_TRUE(ui.Shown("ObtainItemFrame"));
    StageSubsystem::EnterArenaStage();
    // Nobody has closed the open batch or seen the waiting one, so both are kept for later, in
    // their order.
    UISubsystem::ClearAllUI();
    ui.Step(1);
    EXPECT_FALSE(ui.Shown("ObtainItemFrame"));
    StageSubsystem::EnterDepotStage();
    for (const int count : {3, 2}) {
      // A call brings up one batch and tells whether there was one. The false after the loop also
      // shows that the next round starts with nothing left over.
      EXPECT_TRUE(ObtainedEarlier::Ins().ShowNext());
      ui.Step(2);
      EXPECT_EQ(Cells(), count);
      ui.Click("CloseHintLabel");
      ui.Step(0.5);
    }
    EXPECT_FALSE(ObtainedEarlier::Ins().ShowNext());
  }
}

TEST_F(Obtained, AFewItemsStandInAWindowWithAButton) {
  UISubsystem::PushUIPlugin<LiteObtainItemUILogic>(
      nullptr,
      ObtainItemData::CreatObtainItemData(std::vector{Some(kSteel, 50), Some(kKestrelItem), Some(kOptics, 2)}));
  ui.Step(0.1);
  EXPECT_EQ(Cells(), 0);  // the window opens first
  ui.Step(0.9);
  EXPECT_EQ(Cells(), 3);
  EXPECT_EQ(GroundHeight(), 400);
  EXPECT_EQ(ui.Text("TempItem_0/ItemCount"), "50");
  EXPECT_FALSE(ui.Shown("TempItem_0/VehicleName"));
  // A cell with a vehicle has a name, a grade and a time limit instead of the item's icon.
  EXPECT_EQ(ui.Text("TempItem_1/VehicleName"), "Kestrel");
  EXPECT_EQ(ui.Text("TempItem_1/Grade"), "60");
  EXPECT_EQ(ui.Text("TempItem_1/LimitLabel"), UICommonUtil::Inked("Forever", "accent"));
  EXPECT_FALSE(ui.Shown("TempItem_1/ItemIcon"));
  ui.Click("CloseButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("LiteObtainItemFrame"));
  EXPECT_EQ(ui.Problems(), "");
}

// Items between the server's two messages appear in one screen, which the second message selects.
struct CollectWindow : Obtained {
  CollectWindow() { lobby.RegisteStageEvents(ItemPackMessages()); }
  void Say(SVR_CMD command, Param record = {}) {
    EventSubsystem::ProcessMessage(MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_ITEM, command, std::move(record)));
    ui.Step();
  }
  // The id tells stacks apart, and the row says which item is in them.
  static stItem Stack(std::uint32_t id, std::uint32_t row, std::uint32_t count) {
    return {.ItemID = id, .ItemStdID = row, .Num = count};
  }
  // The items that are shown, and their screen.
  std::string Come(std::uint32_t type) {
    std::string text;
    // Read before the end message, which takes the collected data away. The pointer is set by the
    // begin message, so Come must not be called without one.
    for (const auto& item : ObtainBatch::Ins().Obtain->ItemList)
      text += Format("{0}x{1} ", item->ItemStdID(), item->mItem.Num);
    Say(SM_ITEMPACK_COLLECT_END, TSM_ITEMPACK_COLLECT_END{.type = type});
    ui.Step(1.5);
    for (const char* screen : {"ObtainItemFrame", "LiteObtainItemFrame"})
      if (ui.Shown(screen)) text += screen;
    // Closes the screen, if one came, so that the next call starts without it.
    UISubsystem::BackUI(false);
    ui.Step(0.5);
    return text;
  }
  // Belongs to the derived class, so it is created after the rig and destroyed before it.
  IStageEventProcessor lobby;
};

TEST_F(CollectWindow, CollectsTheReceivedItems) {
  Say(SM_ITEMPACK_INIT, TSM_ITEMPACK_INIT{.Item = {Stack(1, kSteel, 3), Stack(2, kOptics, 9)}});
  Say(SM_ITEMPACK_AUTO_ADD, TSM_ITEMPACK_AUTO_ADD{.ItemStdID = kCore, .Num = 1});  // before the collection begins
  Say(SM_ITEMPACK_COLLECT_BEGIN);
  // These 4 raise the stack from 3 to 7, and the update to 8 brings one more, which makes the 5 in
  // the result.
  Say(SM_ITEMPACK_ADD, TSM_ITEMPACK_ADD{.Item = Stack(1, kSteel, 4)});
  Say(SM_ITEMPACK_UPDATE, TSM_ITEMPACK_UPDATE{.Item = Stack(1, kSteel, 8)});
  Say(SM_ITEMPACK_UPDATE, TSM_ITEMPACK_UPDATE{.Item = Stack(2, kOptics, 5)});  // the count decreases: not a gain
  Say(SM_ITEMPACK_AUTO_ADD,
      TSM_ITEMPACK_AUTO_ADD{.ItemStdID = 2002, .Num = 700, .SourceType = SourceType_Vehicle, .SourceID = 110024});
  EXPECT_EQ(ObtainBatch::Ins().Obtain->ItemList.back()->mSourceID, 110024u);
  EXPECT_EQ(Come(emItemShowType_Default), "1001x5 2002x700 ObtainItemFrame");
  EXPECT_EQ(ObtainBatch::Ins().Obtain, nullptr);
}

TEST_F(CollectWindow, OpensTheScreenThatTheServerWants) {
  const auto get = [this] {
    Say(SM_ITEMPACK_COLLECT_BEGIN);
    Say(SM_ITEMPACK_ADD, TSM_ITEMPACK_ADD{.Item = Stack(1, kSteel, 4)});
  };
  get();
  // Style1 selects the small window, None shows nothing although items were collected, and an
  // empty collection opens no screen.
  EXPECT_EQ(Come(emItemShowType_Style1), "1001x4 LiteObtainItemFrame");
  get();
  EXPECT_EQ(Come(emItemShowType_None), "1001x4 ");
  Say(SM_ITEMPACK_COLLECT_BEGIN);
  EXPECT_EQ(Come(emItemShowType_Default), "");

  // The flag lives in a singleton, so it has to be switched on again before the next step.
  ObtainBatch::Ins().IsShowObtainItem = false;
  get();
  EXPECT_EQ(Come(emItemShowType_Default), "1001x4 ");
  ObtainBatch::Ins().IsShowObtainItem = true;

  // The callback can hold the screen back. The items stay ready until ShowObtainItemUILogic opens
  // them, still in the style that the server asked for.
  ItemPackEvents::Ins().CheckIsCanShowObtainItemDialog = [](const auto&) { return false; };
  get();
  EXPECT_EQ(Come(emItemShowType_Style1), "1001x4 ");
  ShowObtainItemUILogic();
  ui.Step(1);
  EXPECT_TRUE(ui.Shown("LiteObtainItemFrame"));
  EXPECT_EQ(ui.Problems(), "");
}

TEST(ObtainItemData, JoinsWhatFitsIntoAStack) {
  const UiRig tables;
  const auto bag = Some(kCore, 90);  // a stack holds 99
  ObtainItemData data;
  // The 5 join the 90 and make 95. Another 99 would exceed the stack and get an entry of their
  // own, and item 9999 adds none. The list counts on a copy, as the caller's bag still has 90.
  for (const auto& item : {bag, Some(kCore, 5), Some(kCore, 99), Some(9999)}) data.Add(item);
  ASSERT_EQ(data.ItemList.size(), 2u);
  EXPECT_EQ(data.ItemList[0]->mItem.Num, 95u);
  EXPECT_EQ(data.ItemList[1]->mItem.Num, 99u);
  EXPECT_EQ(bag->mItem.Num, 90u);
}

TEST_F(Obtained, TheShowroomNamesANewVehicle) {
  GetVehicleUILogic overlay(ui.Make("GetVehicle"));
  // A text isn't taken as a vehicle id, even with the right digits; the unsigned number below is.
  overlay.ShowUI("110024");
  ui.Step();
  EXPECT_FALSE(ui.Shown("Canvas"));
  overlay.ShowUI(110024u);
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("Name"), "Kestrel");
  EXPECT_TRUE(ui.Shown("VehicleType"));
  ui.Picture("getvehicle");
  overlay.HideUI();
  ui.Step();
  EXPECT_FALSE(ui.Shown("Canvas"));
}

// Screenshots at three aspect ratios and in two languages, if PICTURES is set.
TEST_F(Obtained, LookLikeGifts) {
  const bool pictures = std::getenv("PICTURES");
  engine::Module<engine::Layouts>().Put("Lobby", "Lobby picture fill");
  const auto best = ObtainItemData::CreatObtainItemData(
      std::vector{Some(4001), Some(1004, 20, 2), Some(2002, 70000), Some(8001), Some(3102, 3, 10), Some(1002, 12)});
  for (const auto& [type, id] :
       {std::pair(SourceType_Vehicle, 110025u), {SourceType_Paint, 1106u}, {SourceType_Item, 6003u}})
    best->Add(ItemData::Received(TSM_ITEMPACK_AUTO_ADD{.SourceType = std::uint32_t(type), .SourceID = id}, 2021u, 15u));
  const auto few = ObtainItemData::CreatObtainItemData(std::vector{Some(1004, 20), Some(4002), Some(2001, 150)});
  const struct {
    std::string_view name;
    std::shared_ptr<ObtainItemData> data;
    const ScreenType& screen;
  } kCases[] = {{"many", Things(30), kScreenType<ObtainItemUILogic>},
                {"best", best, kScreenType<ObtainItemUILogic>},
                {"few", few, kScreenType<LiteObtainItemUILogic>}};
  for (const auto language : {SystemLanguage::English, SystemLanguage::ChineseSimplified})
    for (const int width : {1000, 1334, 1750})
      for (const auto& [name, data, screen] : kCases) {
        // Without PICTURES just the middle width runs, which still checks both languages for
        // problems.
        if (!pictures && width != 1334) continue;
        engine::Module<engine::Screen>() = {width, 750};
        ui.Speak(language);
        const auto lobby = ui.Make("Lobby");
        UIHelper::UpdateTexture(lobby->Get<engine::Picture>(), "GUI/Loading/loading3");
        UISubsystem::PushUIPlugin(screen, {}, data);
        // The steps add up, so the moments are 0.3, 0.9 and 1.8 s after the opening.
        for (const int moment : {1, 2, 3}) {
          ui.Step(0.3 * moment);
          ui.Picture(Format("{0}-{1}-{2}-{3}", name, StringMessageLoc::LanguageName(language), width, moment));
        }
        // Screens and lobby have to go before the next case, which makes a lobby with the same
        // name.
        UISubsystem::ClearAllUI();
        engine::DestroyNow(lobby);
      }
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
