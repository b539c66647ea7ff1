/*
 * Feeds ready-made server answers for two phone makers' reward screens to a test rig, clicks
 * through the OPPO one, and checks the requests it sends and the marks it shows. Receive runs
 * before a screen is pushed, so the screen opens with known statuses on a known weekday. The last
 * test only takes pictures, also of the VIVO screen.
 */
#include "activities/phone/PhoneMakerScreens.h"
#include "core/state/GlobalDatas.h"
#include "tables/rows_shop.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"

#include <gtest/gtest.h>

namespace phone_makers_test {

using namespace PROTO_ACTIVITY;

struct PhoneMakersTest : testing::Test {
  void Receive() {
    GlobalDatas::Datas().SetCurServerTime(1700042400);  // a Wednesday
    ui.Receive(TSM_ACTIVITY_OPPO{
        .vip_info = {{.vipLevel = 1, .status = 2}, {.vipLevel = 2, .status = 1}, {.vipLevel = 3, .status = 0}},
        .daily_status = 1});
    ui.Receive(TSM_ACTIVITY_VIVO{.daily_status = 2});
  }
  PlayerRig ui;
};

TEST_F(PhoneMakersTest, GivePacksAndSomethingEachDay) {
  Receive();
  UISubsystem::PushUIPlugin<OppoRewardUILogic>();
  ui.Step(0.5);
  ui.Click("TabItem#2");
  ui.Step(0.3);
  // Only level 2 has status 1, so its pack moves ahead of level 1, and the click below asks for
  // vip_level 2.
  EXPECT_EQ(ui.Text("TaskItem/Condition"), "For members: Green amber II") << "claimable packs come first";
  ui.Click("TaskItem/GetButton");
  EXPECT_EQ(ui.Sent<TCM_ACTIVITY_OPPO_VIP_REWARD>()->vip_level, 2u);
  ui.Click("TabItem#3");
  ui.Step(0.3);
  ui.Click("Day#3");
  EXPECT_EQ(ui.Sent<TCM_ACTIVITY_OPPO_DAY_REWARD>()->week_day, 3u);
  EXPECT_TRUE(ui.Shown("Day#2/Over"));
  EXPECT_FALSE(ui.Shown("Day#3/Over"));
  // The same hour on Thursday. No answer to the claim has arrived, so the clock alone marks day 3
  // as over.
  GlobalDatas::Datas().SetCurServerTime(1700042400 + 86400);
  ui.Step(0.3);
  EXPECT_TRUE(ui.Shown("Day#3/Over")) << "midnight has passed";
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(PhoneMakersTest, KeepTheirDaysWhenTheTableLacksOne) {
  // Without a row for day 2, the second cell holds day 3. The click must send the row's day, not
  // the cell's position.
  const TestTables week({{&StdOppoVipSign::kClass, "ProtoID day Item Number\n1 1 1001 2\n3 3 1001 4\n"}},
                        TestTables::Others::OfTheGame);
  Receive();
  UISubsystem::PushUIPlugin<OppoRewardUILogic>();
  ui.Step(0.5);
  ui.Click("TabItem#3");
  ui.Step(0.3);
  ui.Click("Day#2");
  EXPECT_EQ(ui.Sent<TCM_ACTIVITY_OPPO_DAY_REWARD>()->week_day, 3u);
}

TEST_F(PhoneMakersTest, LookGood) {
  for (const char* tab : {"TabItem#2", "TabItem#3"})
    ui.Pictures(std::string("oppo ") + tab, [this, tab] {
      Receive();
      UISubsystem::PushUIPlugin<OppoRewardUILogic>();
      ui.Step(0.5);
      ui.Click(tab);
    });
  ui.Pictures("vivo", [this] {
    Receive();
    UISubsystem::PushUIPlugin<VivoRewardUILogic>();
  });
}

}  // namespace phone_makers_test
