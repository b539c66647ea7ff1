/*
 * Plays the pages for a vehicle's advance parts, with the tests in the role of the server: they
 * hand messages to the client, click named controls, let time pass, and compare what is shown and
 * which requests went out. The fixture gives the player one vehicle at rank 4 and the means to
 * pay. A test usually receives a list of parts first, opens the page through Show or Open, and
 * then answers the client's requests through Update. A request without an answer stays pending,
 * and several tests rely on that. The last test takes pictures of the screens.
 */
#include "engine/input.h"
#include "engine/ui/touch.h"
#include "protocol/PROTO_SHARE.h"
#include "state/garage/advance/AdvencePartManager.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

// Declarations are enough here, since these screens are just named as template arguments of
// PushUIPlugin.
class AdPartEquipInfoUILogic;
class RechargeUILogic;
class VehicleUpgradeUILogic;

namespace {

using namespace PROTO_VEHICLE;
using namespace PROTO_ITEMPACK;

// A slot's number is the vehicle's number times 100 plus a place, so the first one here is
// 11002416. The second slot follows directly, as kFirstPlace + 1.
constexpr std::uint32_t kCarrier = 110024, kFirstPlace = kCarrier * 100 + 16;

struct AdvancePartPage : testing::Test {
  PlayerRig ui;

  void SetUp() override {
    // Rank 4 matters: it opens the first slot but leaves the third one locked until rank 5, and
    // tests below depend on both.
    ui.Receive(
        TSM_VEHICLE_LIST{.Vehicle = {{.VehicleStdID = kCarrier, .IsGet = true, .IsBattleList = true, .Rank = 4}}});
    ui.Pay(CurrencyType_Silver, 90000);
    ui.Pay(CurrencyType_Gold, 500);
    ui.Have(1000, 30);
    ui.Have(1002, 9);
    ui.Have(1003, 5);
  }
  // A part whose attributes have these colours.
  static stAdvencePart Made(std::string id, std::uint32_t kind, std::uint32_t rank, std::uint32_t slot,
                            std::vector<int> colours) {
    // The part starts without attributes. A slot of 0 means that it isn't mounted.
    stAdvencePart part{
        .AdvencePartID = std::move(id), .AdvencePartStdID = kind, .Rank = rank, .AdvencePartSlotStdID = slot};
    for (const int colour : colours) {
      // Attributes count from 1, so the number is taken before the push: colours {0, 3, 1} become
      // attributes 1, 2 and 3. KindAt then gets the part with the new attribute already in it, and
      // the value is the highest that the colour allows for this kind.
      const auto number = std::uint32_t(part.BaseAttribute.size() + 1);
      part.BaseAttribute.push_back({.indexID = number, .AttributeNum = number, .Color = std::uint32_t(colour)});
      part.BaseAttribute.back().AttributeValue = RangeOf(*AdvanceParts::KindAt(part, int(number)), colour).highest;
    }
    // Runs once the attributes are complete. A test that wants another next value has to set it
    // afterwards.
    AdvanceParts::FillNextValues(part);
    return part;
  }
  // Plays the server's message about one changed part. The tests use it both to mount a part and
  // to answer a pending request.
  void Update(const stAdvencePart& part) {
    TSM_ADVENCEPART_UPDATE update;
    update.AdvencePart.Make() = part;
    ui.Receive(update);
  }
  void Show() {
    // Clearing first gives a fresh page, so that a second Show or Open in the same test doesn't
    // stack on the first one.
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, VehicleDatas::Ins().Of(kCarrier));
    ui.Step(1);
  }
  // Places count from 1. A locked place may be clicked too: at rank 4, Open(3) just leaves the
  // part's panel closed.
  void Open(int place = 1) {
    Show();
    ui.Click(Format("AdPartItem#{0}", place));
    ui.Step(0.5);
  }
};

TEST_F(AdvancePartPage, AHeldSlotSaysWhatItIsFor) {
  Show();
  // The touch begins and doesn't end, so that after 0.4 seconds it is a hold and not a click.
  engine::Module<engine::Input>().FeedTouch(0, engine::TouchPhase::Began, engine::ToScreen(*ui.Find("AdPartItem#3")));
  ui.Step(0.4);
  EXPECT_EQ(ui.Text("ItemName"), "Rangefinder");
  EXPECT_EQ(ui.Text("InfoLabel"), "Unlocks at rank 5");
}

TEST_F(AdvancePartPage, SlotsOfAnotherPlayersVehicleOpenWithItsRank) {
  PROTO_SHARE::TSM_VEHICLE_INFO message{.RoleID = "7"};
  // The fixture's own vehicle has the same number but rank 4. The second slot has to be judged by
  // the rank 3 of this message.
  message.Vehicle.Make() = {.VehicleStdID = kCarrier, .Rank = 3};
  ui.Receive(std::move(message));
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("AdPartItem#1/LockMask"));
  EXPECT_TRUE(ui.Shown("AdPartItem#2/LockMask"));
}

// The device remembers what has lit up.
TEST_F(AdvancePartPage, AttributesLightUpTheFirstTimeThatThePlayerSeesThem) {
  const auto lit = [&](int row) { return ui.Shown(Format("AdvancePart/AttributeItem#{0}/ChangeSprite", row)); };
  ui.Receive(TSM_ADVENCEPART_LIST{.AdvencePart = {Made("7", 30015, 3, kFirstPlace, {3, 3})}});
  Open();
  EXPECT_TRUE(lit(1));
  EXPECT_TRUE(lit(2));
  Open();
  EXPECT_FALSE(lit(1)) << "seen before";
  // With the page closed, the arrival of the message can't use up the light of the third row.
  UISubsystem::ClearAllUI();
  Update(Made("7", 30015, 3, kFirstPlace, {3, 3, 1}));  // on another device
  Open();
  EXPECT_FALSE(lit(1));
  EXPECT_TRUE(lit(3));
}

TEST_F(AdvancePartPage, APartIsMountedRaisedAndRolled) {
  Open(3);
  EXPECT_FALSE(ui.Shown("AdvancePart")) << "needs a higher rank";
  Open();
  EXPECT_FALSE(ui.Shown("EmptyChangeButton")) << "there are no other parts";
  // None of the three is mounted, and one of them belongs to another slot. A third entry in the
  // list of choices would therefore be wrong.
  ui.Receive(TSM_ADVENCEPART_LIST{
      .AdvencePart = {Made("7", 30015, 3, 0, {0, 3, 1}), Made("8", 30013, 1, 0, {2}), Made("9", 30025, 1, 0, {1})}});
  Open();
  ui.Click("EmptyChangeButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("AdPartEquip#3")) << "the gearbox doesn't fit this slot";
  EXPECT_TRUE(ui.Shown("AdPartEquip#1/Activationattitem#2")) << "what all colours together bring";
  ui.Click("AdPartEquip#1/ChangeButton");
  const auto mounts = ui.Sent<TCM_REPLACE_ADVENCEPART>();
  ASSERT_TRUE(mounts);
  EXPECT_EQ(mounts->PartID, "7") << "parts with more stars come first";
  EXPECT_EQ(mounts->PartSlotStdID, kFirstPlace);
  // Counted beforehand because the setup may hold parts already. Mounting has to add exactly one.
  const std::size_t before = VehicleDatas::Ins().Of(kCarrier)->Setup().All<stAdvencePart>().size();
  Update(Made("7", 30015, 3, kFirstPlace, {0, 3, 1}));
  EXPECT_EQ(VehicleDatas::Ins().Of(kCarrier)->Setup().All<stAdvencePart>().size(), before + 1);
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("AdvancePart/RankLabel"), "Rank 3 of 5");
  ui.Click("AdvancePart/UpgradeButton");
  // Sent doesn't report the same request twice, so the check after the next click would notice a
  // new one.
  EXPECT_TRUE(ui.Sent<TCM_ADVENCEPART_RANKUP>());
  // Three seconds show that the missing answer blocks the button, and not just a short delay after
  // a click.
  ui.Step(3);
  ui.Click("AdvancePart/UpgradeButton");
  EXPECT_FALSE(ui.Sent<TCM_ADVENCEPART_RANKUP>()) << "the first request isn't answered yet";
  Update(Made("7", 30015, 4, kFirstPlace, {0, 3, 1}));

  ui.Click("ADPartRefineBtn");
  EXPECT_TRUE(ui.Shown("RefineGuard")) << "the colour before whose loss it asks";
  ui.Step(2.5);
  // Row 2 has colour 3, the purple one of {0, 3, 1}. The lock request gets no answer in this test,
  // so for the client the attribute is still unlocked at the next roll.
  ui.Click("AdvancePart/AttributeItem#2/LockObj");
  const auto locks = ui.Sent<TCM_ADVENCEPART_LOCK>();
  ASSERT_TRUE(locks);
  EXPECT_EQ(locks->AttributeSlotId, 2u);
  ui.Click("AdvancePart/UpgradeButton");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("DialogFrame")) << "asks first, since the purple attribute isn't locked";
  ui.Click("DialogFrame/OKButton");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Sent<TCM_ADVENCEPART_REFINE>());
  EXPECT_TRUE(ui.Shown("AttributeItem"));
  ui.Click("NextSlotButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("AttributeItem")) << "no gearbox is mounted yet";
  EXPECT_TRUE(ui.Shown("EmptyChangeButton"));
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(AdvancePartPage, ShowsNextValuesOnlyWhereThePartCanBeUpgraded) {
  const stAdvencePart part = Made("7", 30015, 3, kFirstPlace, {0, 3, 1});
  ui.Receive(TSM_ADVENCEPART_LIST{.AdvencePart = {part}});
  Open();
  EXPECT_TRUE(ui.Shown("AdvancePart/NextAttObj"));
  // The same part at rank 3 of 5, in a frame that just describes it: the attributes appear, the
  // next values don't.
  UISubsystem::PushUIPlugin<AdPartEquipInfoUILogic>(nullptr, part);
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("AdPartEquipInfoFrame/AttributeItem"));
  EXPECT_FALSE(ui.Shown("AdPartEquipInfoFrame/NextAttObj"));
  // Rank 5 is the last one. The next value is set by hand after Made, 10 above the current value,
  // so a page that simply believed the message would show it.
  stAdvencePart highest = Made("7", 30015, 5, kFirstPlace, {0, 3, 1, 2});
  highest.BaseAttribute[0].AttributeNextValue = highest.BaseAttribute[0].AttributeValue + 10;
  Update(highest);
  Open();
  EXPECT_TRUE(ui.Shown("AdvancePart/AttributeItem"));
  EXPECT_FALSE(ui.Shown("AdvancePart/NextAttObj")) << "there is no next rank, whatever the server sends";
}

TEST_F(AdvancePartPage, KeepsOneOfTenRefinings) {
  const stAdvencePart mounted = Made("7", 30015, 5, kFirstPlace, {0, 3, 1, 2});
  ui.Receive(TSM_ADVENCEPART_LIST{.AdvencePart = {mounted}});
  ui.Have(1000, 300);
  Open();
  ui.Click("ADPartRefineBtn");
  ui.Click("ChangeCountButton");
  ui.Step(0.5);
  ui.Click("RefineCost/UpgradeButton");
  const auto asked = ui.Sent<TCM_ADVENCEPART_REFINE_LIST>();
  ASSERT_TRUE(asked);
  EXPECT_EQ(asked->Count, 10u);
  ui.Step(3);
  ui.Click("RefineCost/UpgradeButton");
  EXPECT_FALSE(ui.Sent<TCM_ADVENCEPART_REFINE_LIST>()) << "the first request isn't answered yet";
  // Result i has the colours i % 6, (i + 1) % 6, 1 and 0, so the fourth has {4, 5, 1, 0}. The list
  // names part 8 at first, to show that the id counts even though the attributes it starts from
  // are those of part 7.
  TSM_ADVENCEPART_REFINE_LIST rolled{.AdvencePartID = "8", .from = mounted};
  for (std::uint32_t i = 1; i <= 10; ++i)
    rolled.AdvencePartRefine.push_back(
        {.index = i, .RefineAttribute = Made("7", 30015, 5, 0, {int(i) % 6, int(i + 1) % 6, 1, 0}).BaseAttribute});
  ui.Receive(rolled);
  EXPECT_FALSE(ui.Shown("ResultGrid/Result")) << "results of another part are ignored";
  rolled.AdvencePartID = "7";
  ui.Receive(rolled);
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("ReplaceButton")) << "no result is selected";
  UISubsystem::PushUIPlugin<RechargeUILogic>();
  ui.Step(1);
  UISubsystem::PopUIPlugin();
  ui.Step(1);
  EXPECT_TRUE(ui.Shown("Result#4")) << "players return to the results";
  // Results become void when the part's attributes change, so the comparison has to ignore their
  // order. Reversing changes nothing else.
  stAdvencePart backwards = mounted;
  std::ranges::reverse(backwards.BaseAttribute);
  Update(backwards);
  EXPECT_TRUE(ui.Shown("Result#4")) << "the same attributes, in another order";
  ui.Click("Result#4");
  ui.Step(0.2);
  ui.Click("ReplaceButton");
  const auto kept = ui.Sent<TCM_ADVENCEPART_REFINE_CHOOSE>();
  ASSERT_TRUE(kept);
  EXPECT_EQ(kept->Index, 4u);
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("ResultGrid"));
  // The choice isn't answered yet, and time alone must not bring back the question about a new
  // roll.
  ui.Step(2);
  ui.Click("AdvancePart/UpgradeButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("DialogFrame")) << "one more roll would lose the kept result, which is still on its way";
  // Answers the choice with the colours of result 4.
  Update(Made("7", 30015, 5, kFirstPlace, {4, 5, 1, 0}));
  ui.Click("ChangeCountButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("Result#1")) << "the results are void after the choice";
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(AdvancePartPage, LockedAttributesAreNotInDangerWhenTenAreRolledAgain) {
  stAdvencePart mounted = Made("7", 30015, 5, kFirstPlace, {4, 1});
  // The first attribute, with colour 4, is locked. The second one can still be rolled.
  mounted.BaseAttribute[0].isRefineLock = true;
  ui.Receive(TSM_ADVENCEPART_LIST{.AdvencePart = {mounted}});
  ui.Have(1000, 300);
  Open();
  ui.Click("ADPartRefineBtn");
  ui.Click("ChangeCountButton");
  ui.Step(0.5);
  // Delivers one result whose second attribute has the given colour, clicks to roll again, and
  // tells whether the request went out at once. The delivery also answers the request of the call
  // before. Otherwise the second call could return false merely because a request was pending.
  const auto rollsAfter = [&](int colour) {
    ui.Receive(TSM_ADVENCEPART_REFINE_LIST{
        .AdvencePartID = "7",
        .AdvencePartRefine = {{.index = 1, .RefineAttribute = Made("7", 30015, 5, 0, {4, colour}).BaseAttribute}},
        .from = mounted});
    ui.Step(0.5);
    ui.Click("RefineCost/UpgradeButton");
    return ui.Sent<TCM_ADVENCEPART_REFINE_LIST>() != nullptr;
  };
  // In {4, 2} the colour 4 belongs to the locked attribute, which a new roll can't take away. In
  // {4, 4} the second one would be lost, so the page asks and sends nothing yet.
  EXPECT_TRUE(rollsAfter(2));
  EXPECT_FALSE(rollsAfter(4)) << "asks first";
}

// PICTURES=/tmp/h6 build/quick/tests/test_garage --gtest_filter=AdvancePartPage.LooksGood
TEST_F(AdvancePartPage, LooksGood) {
  // This is the player's rank. The vehicle stays at rank 4 from SetUp.
  GlobalDatas::Datas().SetMilitaryrank(10);
  FunctionUnlockManager::Init(10);
  ui.Pictures("advance-empty", [&] { Open(2); });
  // These two fill the first and second slot. The other four parts in the list are spare.
  const stAdvencePart mounted = Made("7", 30015, 5, kFirstPlace, {4, 3, 3, 5}),
                      young = Made("6", 30025, 2, kFirstPlace + 1, {1, 3});
  ui.Receive(
      TSM_ADVENCEPART_LIST{.AdvencePart = {mounted, young, Made("8", 30013, 1, 0, {2}), Made("9", 30023, 3, 0, {2, 1}),
                                           Made("10", 30021, 1, 0, {0}), Made("11", 30025, 5, 0, {3, 4, 3, 5})}});
  // Here and below, each picture opens the page by itself, so it doesn't depend on the tab or
  // dialog that the one before left open.
  ui.Pictures("advance-places", [&] { Show(); });
  ui.Pictures("advance-rank", [&] {
    Open(2);
    ui.Click("ADPartChangeButton");
  });
  // The init capture turns the structured binding into an ordinary variable, since some compilers
  // can't capture a binding in a lambda.
  for (const auto& [name, tab] :
       {std::pair("advance-change", "ADPartRemouldBtn"), {"advance-refine", "ADPartRefineBtn"}})
    ui.Pictures(name, [&, tab = tab] {
      Open();
      ui.Click(tab);
    });
  ui.Pictures("advance-ten", [&] {
    Open();
    ui.Click("ADPartRefineBtn");
    ui.Click("ChangeCountButton");
    ui.Step(0.3);
    TSM_ADVENCEPART_REFINE_LIST rolled{.AdvencePartID = "7", .from = mounted};
    for (std::uint32_t i = 1; i <= 10; ++i)
      rolled.AdvencePartRefine.push_back(
          {.index = i, .RefineAttribute = Made("7", 30015, 5, 0, {int(i) % 6, int(i + 1) % 6, 1, 0}).BaseAttribute});
    ui.Receive(rolled);
    ui.Step(0.3);
    ui.Click("Result#4");
  });
  ui.Pictures("advance-view", [&] {
    Open(2);
    ui.Click("ViewBtnSprite");
  });
  ui.Pictures("advance-info", [&] {
    Open(2);
    ui.Click("ADPartChangeButton");
    ui.Step(0.5);
    ui.Click("AdPartEquip#1/Head");
  });
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
