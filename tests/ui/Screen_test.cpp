/*
 * Checks how screens find their objects by name and how they close. Layouts are put in as text,
 * the rig makes objects from them, and a screen is bound to these by Init() before ShowUI() fills
 * it. Leave() merely counts, so the tests can tell how often a close was requested.
 */
#include "ui/Screen.h"

#include "engine/ui/layout.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

namespace {

struct ChatPanel : Screen {
  void LoadResource() override { need("Title", mTitle); }
  void ReloadDatas() override { UpdateLabel("Title", "chat"); }
  Ref<engine::Label> mTitle;
};
struct Room : Screen {
  void LoadResource() override {
    need("Title", mTitle);
    // Leave() answers both the button and OnCloseUI().
    ClosesWith("CloseButton", &Room::Leave);
    mChat = AddSubUI<ChatPanel>("Chat");
  }
  void Leave() { ++left; }
  Ref<engine::Label> mTitle;
  Ref<ChatPanel> mChat;
  int left = 0;
};

TEST(NamedScreens, HavePanelsThatFindObjectsInTheSameWay) {
  UiRig rig;
  auto& layouts = engine::Module<engine::Layouts>();
  layouts.Put("ChatPanel", "ChatPanel box 300x100\n  Title label fill\n  CloseButton close dock=r\n");
  layouts.Put(
      "Frame",
      "Frame col 400x300\n  Head row x60\n    Heading label fill\n    CloseButton close\n  Body col fill slot\n");
  // Chat goes into the frame's slot, Body. Heading instead adapts the frame's own label, which is
  // renamed to Title and gets the text "room".
  layouts.Put("Room", "Room box 400x300\n  Window Frame\n    Chat ChatPanel\n    Heading label name=Title \"=room\"\n");
  Room room;
  room.Init({}, rig.Make("Room"), {});
  room.ShowUI({});
  rig.Step();
  EXPECT_EQ(rig.Problems(), "");
  EXPECT_EQ(room.mTitle->Text(), "room");
  EXPECT_EQ(room.mChat->GetGameObject()->Parent()->name, "Body");
  EXPECT_FALSE(rig.Shown("Chat"));
  room.mChat->ShowUI({});
  rig.Step();
  // Both the room and its panel have a Title, and each must find its own.
  EXPECT_EQ(rig.Text("Chat/Title"), "chat");
  EXPECT_EQ(rig.Text("Head/Title"), "room");
  rig.Click("Head/CloseButton");
  room.OnCloseUI({});  // the Back key
  EXPECT_EQ(room.left, 2);
}

struct Window : Screen {
  void LoadResource() override { ClosesWith("CloseButton", &Window::Leave); }
  void Leave() { ++left; }
  int left = 0;
};

TEST(Windows, CloseWithATapBesideUnlessItMayLoseAText) {
  UiRig rig;
  auto& layouts = engine::Module<engine::Layouts>();
  // The number is how often Leave() is expected after the tap beside the window. Only the input
  // for free text prevents closing; one for digits doesn't.
  for (const auto& [more, closes] :
       {std::pair("Count input digits 100x50", 1), {"Name input 100x50", 0}, {"Hint label \"=text\"", 1}}) {
    layouts.Put("Asked", Format("Asked box fill modal\n  Frame Popup 400x300\n    {0}\n", more));
    Window window;
    window.Init({}, rig.Make("Asked"), {});
    window.ShowUI({});
    rig.Step(1);
    rig.Tap({667, 375});  // on the window
    rig.Step(1);
    EXPECT_EQ(window.left, 0) << more;
    rig.Tap({20, 20});
    rig.Step(1);
    EXPECT_EQ(window.left, closes) << more;
    // Ends this round's screen before the next one is made from a layout of the same name.
    window.Destory();
  }
}

}  // namespace
