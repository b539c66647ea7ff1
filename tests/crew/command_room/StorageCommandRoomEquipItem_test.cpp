/*
 * Fills a storage cell with pieces and taps it, to check which callback a tap reaches, and checks
 * the text of the buttons that select by stars. The callbacks count in local variables of the
 * test, and the labels are read after the cell has got its data.
 */
#include "crew/command_room/screens/StorageCommandRoomEquipItem.h"
#include "tables/rows_commander.h"
#include "tests/rig/TestTables.h"
#include "tests/rig/UiRig.h"

namespace {

using PROTO_COMMAND_ROOM::TCommandRoomEquip;

StorageCommandRoomEquipItem::Equip Piece(std::uint32_t row, std::uint32_t level, std::uint32_t quality) {
  TCommandRoomEquip piece;
  piece.std_id = row;
  piece.level = level;
  piece.quality = quality;
  return std::make_shared<const TCommandRoomEquip>(std::move(piece));
}

TEST(StorageCommandRoomEquipItem, ShowsAPieceAndReportsTaps) {
  UiRig ui;
  const TestTables tables({{&StdCommandRoom::kClass, "ID name Star StarColour Model LvMax\n7 Radio 3 1 2 5\n"}});
  const auto tile = MakeCell<StorageCommandRoomEquipItem>(ui.Make("StorageCommandRoomEquip"));
  int taps = 0, picks = 0;
  bool picked = true;
  tile->SetItemClickCallBack([&](const StorageCommandRoomEquipItem::Equip&) { ++taps; });
  tile->OnActSelectItemCallback = [&](StorageCommandRoomEquipItem&) { ++picks; };
  tile->OnActCheckIsSelect = [&](const StorageCommandRoomEquipItem::Equip&) { return picked; };

  tile->SetData(nullptr);
  ui.Step();
  ui.Click("StorageCommandRoomEquip");
  EXPECT_EQ(taps, 0) << "an empty cell ignores taps";

  tile->SetData(Piece(7, 4, 0));
  ui.Step();
  EXPECT_EQ(ui.Text("LevelLabel"), "Lv.4");
  EXPECT_TRUE(ui.Shown("StageStar"));
  ui.Click("StorageCommandRoomEquip");
  EXPECT_EQ(taps, 1);
  EXPECT_FALSE(ui.Shown("SelectStarBtn"));
  // From here the cell shows whether it is picked; the callback above answers yes, so the mark
  // appears.
  tile->SetSelectActive(true);
  ui.Step();
  EXPECT_TRUE(ui.Shown("Select"));
  // A tap on this button must count as a pick and not as a tap on the piece as well.
  ui.Click("SelectStarBtn");
  EXPECT_EQ(picks, 1);
  EXPECT_EQ(taps, 1);

  // 5 is the LvMax of this row, so the label must differ from the plain text.
  tile->SetData(Piece(7, 5, 2));
  EXPECT_NE(ui.Text("LevelLabel"), "Lv.5") << "the highest level is marked";
  EXPECT_EQ(ui.Problems(), "");
}

TEST(SelectBtn, CountsPlainStarsThenRedOnes) {
  UiRig ui;
  struct Case {
    int index;
    bool red;
    const char* text;
  };
  // Index 0 leaves the placeholder in the text, 3 fills in its own number, and 6 with RedStar
  // counts as five red stars.
  for (const Case& one : {Case{0, false, "{0} stars"}, {3, false, "3 stars"}, {6, true, "5 stars"}}) {
    const auto object = ui.Make("SelectStar");
    const auto button = MakeCell<SelectBtn>(object, one.index);
    button->RedStar = one.red;
    button->SetText("{0} stars");
    EXPECT_EQ(UIBinding::GetUIComponet<engine::Label>(object, "Label")->Text(), one.text);
  }
}

}  // namespace
