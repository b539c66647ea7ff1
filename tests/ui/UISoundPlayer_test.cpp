/*
 * Checks which interface sounds are chosen and how many are heard. Sounds are requested by
 * description, object path, frame or item, or by clicking and opening things in the rig.
 * Received() runs one step before it counts what the mixer is playing.
 */
#include "ui/UISoundPlayer.h"

#include "engine/audio/mixer.h"
#include "engine/ui/layout.h"
#include "engine/workers.h"
#include "resources/GamePathHelper.h"
#include "tables/rows_general.h"
#include "tests/rig/UiRig.h"
#include "ui/controls/UIEventListener.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct SoundTest : testing::Test {
  UiRig rig;
  SoundTest() { Module<Workers>().waits = true; }
  int Received() {
    rig.Step();
    return Module<Mixer>().PlayingCount();
  }
};

TEST_F(SoundTest, GoByDescriptionPathOrItem) {
  using namespace UISoundPlayer;
  EXPECT_GT(SpecialSoundID("打开仓库"), 1);
  EXPECT_EQ(SpecialSoundID("") + SpecialSoundID("every button"), 0);
  // Buttons without a sound of their own fall back to sound 1, while frames without one get 0,
  // which is silent.
  EXPECT_EQ(SoundIDByObjPath("Camera/Test/Buy"), 1);
  EXPECT_EQ(SoundIDByUIFrame("Test"), 0);
  EXPECT_GT(SoundIDByUIFrame("DialogFrame"), 1);
  PlayUISound(0);
  PlayUISound(-1);
  PlayCurrencyUpSound(2004);
  EXPECT_EQ(Received(), 0);
  for (const int item : {2001, 2002, 2003}) PlayCurrencyUpSound(item);
  SoundReplace::PlayUISound("打开仓库");
  SoundReplace::PlayUISound("打开仓库");
  // Three items and one description make four, as the repeated request adds nothing.
  EXPECT_EQ(Received(), 4) << "what sounds twice at once is heard once";
  // Sounds are matched by their file, so stopping this one ends the other.
  Stop(SpecialSoundID("打开商城"));  // uses the same file
  EXPECT_EQ(Received(), 3);
  StopAll();
  EXPECT_EQ(Received(), 0);
}

TEST_F(SoundTest, ButtonsAndOpeningScreensPlaySounds) {
  Module<Layouts>().Put(
      "Test", "Test box fill\n  Buy button 100x60\n  Silent button 100x60 at=200,0\n  Mark toggle 60x60 at=400,0\n");
  rig.Make("Test");
  // The handler is what gives Buy a sound; the button without one stays silent. The toggle below
  // needs none.
  UIEventListener::Get(rig.Find("Buy"))->onClick += [](Ref<Node>) {};
  UIEventListener::SetCanTriggerEvent(true);
  rig.Click("Silent");
  EXPECT_EQ(Module<Mixer>().PlayingCount(), 0);
  rig.Click("Buy");
  EXPECT_EQ(Module<Mixer>().PlayingCount(), 1);
  UISoundPlayer::StopAll();
  rig.Click("Mark");
  EXPECT_EQ(Module<Mixer>().PlayingCount(), 1);
  UISoundPlayer::StopAll();

  struct Dialog : UIBase {
  } dialog;
  // The name of the root selects the opening sound, which plays only when the root goes from
  // hidden to visible.
  const Ref<Node> root = Node::New("DialogFrame");
  dialog.Init({}, root, {});
  dialog.ActiveRoot(true);
  EXPECT_EQ(Received(), 0);  // it was visible already
  dialog.ActiveRoot(false);
  dialog.ActiveRoot(true);
  EXPECT_EQ(Received(), 1);
}

TEST_F(SoundTest, AllOfTheTableExist) {
  for (const StdUISound& row : GetMetaDataMap<StdUISound>())
    EXPECT_TRUE(ResourceSubsystem::LoadResourceSync<SoundClip>(GamePathHelper::GetSoundPath(row.sound))) << row.sound;
}

}  // namespace
