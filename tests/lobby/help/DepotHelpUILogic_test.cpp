/*
 * Opens the help screen with the game's tables and with made-up ones, and checks which topics,
 * entries and explanations it shows. A topic lists its entries, an entry names its explanations,
 * and each explanation fills one IntroduceItem on the page. Tests select either through the
 * screen's methods or by clicking the two rows of buttons, and step the game before they look at
 * the result.
 */
#include "lobby/help/DepotHelpUILogic.h"

#include "core/stage/StageSubsystem.h"
#include "engine/input.h"
#include "lobby/helper/HelperSDKManager.h"
#include "tables/rows_guide.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"
#include "ui/language/StringMessageLoc.h"

#include <gtest/gtest.h>

namespace {

// Goes through every entry of the tables, as a player does.
TEST(Help, ShowsEachEntry) {
  PlayerRig ui;
  int picture = 0;
  for (const HelpBtnInfo& topic : HelpDataManager::GetFirstBtnInfo())
    for (const HelpBtnInfo& entry : HelpDataManager::GetSecondBtnInfo(topic.BtnID))
      ui.Pictures("help" + std::to_string(++picture), [&] {
        UISubsystem::PushUIPlugin<DepotHelpUILogic>([&](const Ref<DepotHelpUILogic>& help) {
          // The topic comes first, because the entry is one of those that belong to it.
          help->RefreshFirstBtnState(topic.BtnID);
          help->RefreshSceondBtnState(entry.BtnID);
        });
        ui.Step(0.5);
        EXPECT_TRUE(ui.Shown("TopTitleLabel") || ui.Shown("MapnameLabel")) << entry.BtnLabel;
      });
  // Tables that fail to load would leave the loops empty, and the test would pass without a look
  // at anything.
  EXPECT_GE(picture, 10);
  EXPECT_EQ(ui.Problems(), "");
}

TEST(Help, ShowsTheDisplayThatThePlayerUses) {
  PlayerRig ui;
  // The mouse comes twice, so the change back from a finger is checked as well.
  for (const int finger : {0, 1, 0}) {  // the mouse, then a finger
    for (const auto phase : {engine::TouchPhase::Began, engine::TouchPhase::Ended})
      engine::Module<engine::Input>().FeedTouch(finger, phase, {1, 1});
    // The touch has to be processed before the screen opens and picks its display.
    ui.Step(0.1);
    UISubsystem::PushUIPlugin<DepotHelpUILogic>();
    ui.Step(0.5);
    EXPECT_EQ(ui.Shown("FirstIntroduce"), finger != 0);
    EXPECT_EQ(ui.Shown("FirstIntroduceKeys"), finger == 0);
    UISubsystem::PopAllUI();
    ui.Step(0.1);
  }
}

// Nothing depends on the ids that our own topics have.
TEST(Help, ShowsWhatOtherTablesHave) {
  PlayerRig ui;
  // Topic 5 has the entries 12 and 14, and entry 12 has the explanations 7, 8 and 9. The kind of 7
  // is unknown, so 8 becomes the first item on the page and 9 the second.
  const TestTables tables(
      {{&StdHelpFirstBtn::kClass, "protoID BtnName SecondBtn\n5 ID_HelpTopic_1 12,14\n"},
       {&StdHelpSecondBtn::kClass,
        "protoID BtnName Template HelpExplainID\n12 ID_HelpEntry_12 5 7,8,9\n14 ID_HelpEntry_14 5 8\n"},
       {&StdContentInfo::kClass,
        "protoID contentType titleName ExplainInfo frameBg\n7 5 ID_HelpTitle_1101\n8 2 ID_HelpTitle_1102\n"
        "9 4 ID_Task 1401 help.mark\n"}},
      TestTables::Others::OfTheGame);
  UISubsystem::PushUIPlugin<DepotHelpUILogic>();
  ui.Step(0.5);
  for (const char* button : {"TopFirstBtnParent/BtnGridItem#1", "ButtomSecondParent/BtnGridItem#2"})
    EXPECT_TRUE(ui.Shown(button)) << button;
  EXPECT_EQ(ui.Text("IntroduceItem#1/TopTitleLabel"), L("ID_HelpTitle_1102")) << "unknown kinds are hidden";
  EXPECT_EQ(ui.Text("IntroduceItem#2/TopTitleLabel"), "");
  EXPECT_EQ(ui.Text("IntroduceItem#2/IntroduceInfo"), HelpDataManager::GetHelpExplainInfo("1401"));
  const auto background = [&ui](const char* item) { return ui.Find(item)->Get<engine::Sprite>()->sprite; };
  // Explanation 8 names no background and gets the default, while 9 brings its own.
  EXPECT_EQ(background("IntroduceItem#1"), "row");
  EXPECT_EQ(background("IntroduceItem#2"), "help.mark");
}

TEST(Help, OffersTheGalleryOnlyOnServersThatHaveOne) {
  PlayerRig ui;
  UISubsystem::PushUIPlugin<DepotHelpUILogic>();
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("FaceBookServiceBtn"));
  HelperSDKManager::Ins().OnReceiveHelperSDKCallback(R"({"EventType": "Entrance", "club": true})");
  // The screen is open already, so it has to read its data again to notice the message.
  UISubsystem::GetUI<DepotHelpUILogic>()->ReloadDatas();
  EXPECT_TRUE(ui.Shown("FaceBookServiceBtn"));
}

TEST(Help, TopicsAndEntriesAreClicked) {
  PlayerRig ui;
  UISubsystem::PushUIPlugin<DepotHelpUILogic>();
  ui.Step(0.5);
  ui.Click("TopFirstBtnParent/BtnGridItem#2");
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("IntroduceItem#1/TopTitleLabel"), "Hit points");
  ui.Click("ButtomSecondParent/BtnGridItem#2");
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("IntroduceItem#1/TopTitleLabel"), "Main gun");
  ui.Click("TopFirstBtnParent/BtnGridItem#4");
  ui.Step(0.5);
  ui.Click("mapItem#2");  // the first entry is the tutorial
  ui.Step(0.5);
  EXPECT_EQ(StageSubsystem::CurStateType(), StageType_RunMap);
}

}  // namespace
