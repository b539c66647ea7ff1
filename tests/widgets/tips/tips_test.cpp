#include "engine/input.h"
#include "engine/render/screen.h"
#include "engine/ui/layout.h"
#include "engine/ui/touch.h"
#include "resources/looks/Ink.h"
#include "tables/rows_equip.h"
#include "tables/rows_item.h"
#include "tables/rows_paint.h"
#include "tables/rows_ranking.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/TestTables.h"
#include "tests/rig/UiRig.h"
#include "widgets/UIHelper.h"
#include "widgets/tips/CommonTipShowLogic.h"
#include "widgets/tips/TipData.h"

#include <gtest/gtest.h>

using engine::Node;
using engine::Rect;
using engine::Vec2;

namespace {

using Sheet = TestTables::Sheet;

// Held objects in the corners and in the middle of the screen, each with the tip of an item.
class Tips : public testing::Test {
protected:
  Tips()
      : tables({Sheet{&StdItem::kClass,
                      "id item_name item_desc item_source item_source_desc item_type "
                      "item_to_param1 item_to_param2\n"
                      "1 Steel Strong 1 Shop 1 0 0\n"
                      "2 Gun Loud x Shop 3 3 20\n"
                      "3 Lost Gone 1 Shop 3 3 99\n"
                      "4 Forest Green 0 Shop 3 5 30\n"
                      "5 Quiet Calm 0 Shop 0 0 0\n"},
                Sheet{&StdEquip::kClass,
                      "equip_id Type rank_max max_level2 fightpropid fightconvertid "
                      "rank_unlockfightpropid1 rank_unlockfightconvertid1 extra_vehicleid_1\n"
                      "20 1 2 5 20 20 21 20 7\n"},
                Sheet{&StdPaint::kClass, "id fightpropid fightconvertid\n30 31 20\n"},
                Sheet{&StdVehicle::kClass, "id name\n7 Kestrel\n"},
                Sheet{&StdFightProp::kClass, "stdfightpropid props\n200205 501:450\n31 10:5\n"},
                Sheet{&StdFightConvert::kClass, "id props\n20 501:1\n"},
                Sheet{&StdUnlockFightprop::kClass,
                      "stdunlockfightprop propid1 param11 param12 param13\n"
                      "210100 501 2 0 0\n210200 501 3 0 0\n"},
                Sheet{&StdPropShow::kClass,
                      "Id MiniName ShowType Conversion Decimal AttrFormat\n"
                      "501 Damage 4 1 0 0\n10 Sight 1 1 0 1\n"}}) {
    engine::Module<engine::Layouts>().Put("Corners", R"(Corners box fill
  TL box 90x90 dock=tl touch
  TR box 90x90 dock=tr touch
  BL box 90x90 dock=bl touch
  BR box 90x90 dock=br touch
  C box 90x90 dock=c touch
)");
    ui.Make("Corners");
    ui.Step();
  }

  void Press(std::string_view name) {
    finger = engine::ToScreen(*ui.Find(name));
    engine::Module<engine::Input>().FeedTouch(0, engine::TouchPhase::Began, finger);
  }
  void Release() {
    engine::Module<engine::Input>().FeedTouch(0, engine::TouchPhase::Ended, finger);
    ui.Step();
  }
  // The tip's texts while the object is held.
  std::string Read(std::uint32_t item) {
    CommonTipShowLogic::Init(ui.Find("C"), nullptr, item);
    Press("C");
    ui.Step(0.4);
    std::string text;
    for (const char* label : {"ItemNameBig", "ItemDesc", "Source"})
      if (ui.Shown(label)) text += ui.Text(label) + "|";
    Release();
    ui.Step(0.4);
    return text;
  }
  static Rect OnScreen(const Ref<Node>& node) {
    const Rect area = node->Get<engine::Widget>()->Area();
    const Vec2 low = engine::ToScreen(*node, {area.x, area.y});
    const Vec2 high = engine::ToScreen(*node, {area.x + area.width, area.y + area.height});
    return {low.x, low.y, high.x - low.x, high.y - low.y};
  }

  UiRig ui;
  TestTables tables;
  Vec2 finger;
};

TEST_F(Tips, AppearBesideTheHeldObjectAndInsideTheScreen) {
  for (const int width : {1000, 1334, 1750}) {
    engine::Module<engine::Screen>() = {width, 750};
    ui.Step();
    for (const char* name : {"TL", "TR", "BL", "BR", "C"}) {
      CommonTipShowLogic::Init(ui.Find(name), nullptr, 2);
      Press(name);
      ui.Step(0.4);
      ASSERT_TRUE(ui.Shown("Tip")) << name;
      const Rect tip = OnScreen(ui.Find("Tip")), held = OnScreen(ui.Find(name));
      EXPECT_TRUE(tip.x >= 0 && tip.y >= 0 && tip.x + tip.width <= float(width) && tip.y + tip.height <= 750)
          << name << " " << width << ": " << tip.x << "," << tip.y << " " << tip.width << "x" << tip.height;
      EXPECT_TRUE(tip.y >= held.y + held.height || tip.y + tip.height <= held.y) << name << " is covered at " << width;
      Release();
      EXPECT_FALSE(ui.Shown("Tip")) << name;
      ui.Step(0.4);
    }
  }
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(Tips, ShowTheItemsEffectAndSource) {
  ui.Speak(SystemLanguage::English);
  EXPECT_EQ(Read(1), "Steel|Strong|Shop|");
  EXPECT_EQ(Read(2), "Gun|Loud|" +
                         UICommonUtil::Inked("At the highest level:\nDamage:\u00A0450\nDamage\u00A0+5", "accent") +
                         "\nOnly for Kestrel|");
  EXPECT_EQ(Read(3), "Lost|Gone|Shop|") << "texts of the previous tip must be gone";
  EXPECT_EQ(Read(4), "Forest|Green|") << "properties that do nothing for this item are left out";
  EXPECT_EQ(Read(5), "Quiet|Calm|");
  EXPECT_EQ(Read(6), "") << "no such item";
}

TEST_F(Tips, DontComeForAClick) {
  CommonTipShowLogic::Init(ui.Find("C"), nullptr, 1);
  Press("C");
  Release();  // while the tip's screen is still loading
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("Tip"));
}

TEST_F(Tips, GoWhenADialogOpens) {
  CommonTipShowLogic::Init(ui.Find("C"), nullptr, 1);
  Press("C");
  ui.Step(0.4);
  ASSERT_TRUE(ui.Shown("Tip"));
  UIHelper::ShowDialog({"Really?", "OK"});
  ui.Step(0.2);
  EXPECT_FALSE(ui.Shown("Tip"));
}

TEST_F(Tips, OfSlotsAndSkillsShowTheirRank) {
  OtherTipData tip(nullptr, "Cannon", "Shoots", "", 3);
  tip.Owner = ui.Find("BR");
  UISubsystem::ShowOtherTip(tip);
  ui.Step(0.4);
  EXPECT_EQ(ui.Text("ItemName"), "Cannon");
  EXPECT_EQ(ui.Text("RankLabel"), "3");
  EXPECT_FALSE(ui.Shown("UnlockLabel"));
  UISubsystem::HideotherTip();
  EXPECT_FALSE(ui.Shown("Tip"));
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
