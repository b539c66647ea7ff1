/*
 * Checks the bubble that shows who says which quick phrase. Say pushes a phrase into the arena;
 * Speaker delivers the waiting events, lets time pass in steps of 0.1 s and reads the labels, or
 * returns an empty text if the layout is inactive. The waits of several Speaker calls in a test
 * add up.
 */
#include "battle/hud/BattleQuickVoice.h"

#include "core/event/EventSubsystem.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "tests/battle/TestBattle.h"
#include "ui/binding.h"

#include <gtest/gtest.h>

namespace {

struct QuickVoice : testing::Test, TestBattle {
  QuickVoice() {
    for (const auto& [id, name] : {std::pair{2, "Ann"}, {3, "Bob"}})
      arena->CreateRemoteVehicle(
          {.VType = EVehicleType::Vehicle_Razi, .VehicleID = id, .Name = name, .StdVehicleID = 12001});
    const auto canvas = engine::Node::New("Canvas");
    canvas->Add<engine::Canvas>();
    root = engine::Module<engine::Layouts>().Make("CanvasArenaVoice", canvas);
    bubble = std::make_unique<BattleQuickVoice>(root);
  }
  void Say(std::uint32_t vehicle, std::uint32_t voice) { arena->PushVoice({.RemoteID = vehicle, .voiceId = voice}); }
  std::string Speaker(double after) {
    events.Update();
    for (double passed = 0; passed < after; passed += 0.1) Step(0.1);
    if (!root->Active()) return "";
    const auto text = [&](const char* name) { return UIBinding::GetUIComponet<engine::Label>(root, name)->Text(); };
    return text("Desc") + ": " + text("Phrase");
  }
  EventSubsystem events;
  Ref<engine::Node> root;
  std::unique_ptr<BattleQuickVoice> bubble;
};

TEST_F(QuickVoice, ShowsSpeakersOneAfterTheOther) {
  Say(2, 100);
  Say(9, 100);  // there is no such vehicle
  Say(3, 103);  // there is no such line
  Say(3, 200);
  EXPECT_EQ(Speaker(0.1), "Ann: ID_QuickTalk_1");
  // About 1.6 s after the start, Ann's phrase is still there. One second later Bob's has replaced
  // it, so the two invalid entries between them took no time.
  EXPECT_EQ(Speaker(1.5), "Ann: ID_QuickTalk_1");
  EXPECT_EQ(Speaker(1), "Bob: ID_QuickTalk_2");
  EXPECT_EQ(Speaker(2), "");
}

TEST_F(QuickVoice, DropsOldPhrasesWhenManySpeak) {
  for (int i = 0; i < 20; ++i) Say(2, 100);
  Say(3, 200);
  EXPECT_EQ(Speaker(0.1), "Ann: ID_QuickTalk_1");
  // At the pace of the test above, twenty phrases would keep Bob waiting for more than 30 s. He is
  // shown after about 7 s, so most of Ann's were left out.
  EXPECT_EQ(Speaker(6.7), "Bob: ID_QuickTalk_2");
}

}  // namespace
