/*
 * Opens the windows that explain a draw, its odds and its prizes, and reads their labels. For the
 * odds, a test pushes the screen with the name of a draw and hands in the server's answer itself,
 * early, late or for the wrong draw. The preview waits for no message, since its lists come with
 * its parameter.
 */
#include "economy/draws/DrawOddsUILogic.h"
#include "economy/draws/JackpotPreviewUIlogic.h"
#include "tests/rig/PlayerRig.h"
#include "widgets/UIHelper.h"

#include <gtest/gtest.h>

namespace draw_screens_test {

using namespace PROTO_SHOP;

TEST(DrawOdds, AreListedAsTheServerSendsThem) {
  PlayerRig ui;
  ui.Pictures("DrawOdds", [&ui] {
    UISubsystem::PushUIPlugin<DrawOddsUILogic>(nullptr,
                                               DrawOddsParam{"treasure", "What you have already comes as tins."});
    ui.Step(0.5);
    const auto asked = ui.Sent<TCM_DRAW_ODDS>();
    ASSERT_TRUE(asked);
    EXPECT_EQ(asked->draw, "treasure");
    // An answer about another draw must change nothing, so no share appears yet.
    ui.Receive(TSM_DRAW_ODDS{.draw = "another", .list = {{1001, 1, 1'000'000, 0, 1'000'000, false}}});
    EXPECT_FALSE(ui.Shown("Share"));
    TSM_DRAW_ODDS odds{.draw = "treasure"};
    // Shares are parts of a million: 5'000 is the 0.5% below, and 25'000 within 42 draws is the
    // 2.5%. The four rows with false add up to a million.
    odds.list = {{1001, 3, 700'000, 0, 690'000, false},
                 {1001, 3, 95'000, 0, 94'000, false},
                 {1002, 1, 200'000, 0, 190'000, false},
                 {3101, 1, 5'000, 42, 25'000, false},
                 {2002, 500, 1'000'000, 0, 1'000'000, true}};
    ui.Receive(std::move(odds));
    EXPECT_EQ(ui.Text("Share"), "0.5%") << "the rarest result comes first";
    EXPECT_EQ(ui.Text("Sure"), Format(L("ID_DrawOdds_Within"), "2.5%", 42));
    // Two prizes now share the limit of 42 draws, hence the other text with the 2 at its end.
    ui.Receive(TSM_DRAW_ODDS{.draw = "treasure",
                             .list = {{3101, 1, 5'000, 42, 25'000, false}, {3102, 1, 5'000, 42, 25'000, false}}});
    EXPECT_EQ(ui.Text("Sure"), Format(L("ID_DrawOdds_OneWithin"), "2.5%", 42, 2)) << "the other one may come instead";
  });
}

TEST(DrawOdds, AreMissedOnlyWhenTheServerDoesNotAnswer) {
  PlayerRig ui;
  UISubsystem::PushUIPlugin<DrawOddsUILogic>(nullptr, DrawOddsParam{"treasure", ""});
  // The screen's patience must end between 2 and 4 seconds after it opens.
  ui.Step(2);
  EXPECT_FALSE(ui.Shown("NoNumbers")) << "the answer may still come";
  ui.Step(2);
  EXPECT_TRUE(ui.Shown("NoNumbers"));
  ui.Receive(TSM_DRAW_ODDS{.draw = "treasure", .list = {{1001, 3, 1'000'000, 0, 1'000'000, false}}});
  EXPECT_FALSE(ui.Shown("NoNumbers")) << "it was only late";
}

TEST(JackpotPreview, ShowsOneListOrSeveralWithTheirTitles) {
  using namespace JackpotPreviewUI;
  PlayerRig ui;
  const std::vector<PublicItemData> items = {{1001, 5}, {1002, 1}, {1003, 1}, {3101, 1},
                                             {3102, 1}, {3103, 1}, {2001, 9}, {2002, 9}};
  ui.Pictures("JackpotPreview", [&] {
    UIHelper::ShowJackpotPreview(
        JackpotPreviewParam{PreviewType::E_Group, {{"ID_Preview", items}, {"", {}}, {"Later", items}}});
    ui.Step(1);
    EXPECT_EQ(ui.Text("HeadLabel"), L("ID_Preview"));
  });
  // Removes the first preview, whose HeadLabel would otherwise still be found.
  UISubsystem::ClearAllUI();
  UIHelper::ShowJackpotPreview(JackpotPreviewParam{PreviewType::E_Normal, {{"", items}, {"", items}}});
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("HeadLabel"));
}

}  // namespace draw_screens_test
