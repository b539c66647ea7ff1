// The command room's screens, alone and with the server.
#include "core/state/GlobalDatas.h"
#include "crew/command_room/screens/CommandRoomCells.h"
#include "engine/input.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_SHOP.h"
#include "resources/looks/Items.h"
#include "state/crew/command_room/CommandRoomManager.h"
#include "tables/rows_commander.h"
#include "tables/rows_science.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"

#include <random>
#include <set>

class CommandRoomEquipInfoUILogic;
class CommandRoomMainUILogic;
class CommandRoomPropViewUILogic;
class ShopMainUILogic;
class StorageUILogic;

namespace command_room_test {

using namespace PROTO_COMMAND_ROOM;
using CommandRoomRules::Piece;

// Makes a piece as the server would send it. Place 0 leaves it loose, another number puts it into
// that slot of the eRazi vehicle. The row must exist in the tables, because the attributes are
// rolled from it. The generator is shared by all calls and has a fixed seed, so the rolled
// attributes depend on how many pieces were made before in the same run.
Piece Made(std::uint32_t id, std::uint32_t row, std::uint32_t level = 1, std::uint32_t step = 1,
           std::uint32_t place = 0) {
  static std::mt19937 random(4);
  Piece piece{.inst_id = id, .std_id = row, .level = level, .quality = step};
  piece.equip_slot.Make() = {.vehicle_type = place ? BATTLEPROP::eRazi : BATTLEPROP::eNone, .slot_index = place};
  CommandRoomRules::PutAttributes(piece, CommandRoomRules::RollAttributes(*CommandRoomRules::RowOf(piece), random));
  return piece;
}

// The list of pieces stands for the server's records: a test changes it and calls Receive, which
// passes the whole list on to the client. The screens see nothing of a change before that.
struct CommandRoom : testing::Test {
  PlayerRig ui;
  std::vector<Piece> pieces;

  void Receive() {
    ui.Receive(TSM_COMMAND_ROOM_EQUIP_LIST{.equip_list = pieces});
    // The sets come in a message of their own, so they are counted here from the same pieces;
    // otherwise the screen would show sets that don't match the slots.
    TSM_COMMAND_ROOM_PROP_ACTIVE sets;
    sets.active_list = CommandRoomRules::ActiveSuits(pieces, BATTLEPROP::eRazi);
    ui.Receive(std::move(sets));
  }
  // Pieces 1 to 5 fill the slots 1 to 5 and the other five are loose. The hundreds of a row tell
  // its slot, so 6, 7 and 8 fit slot 1, and 9 and 10 fit the empty slot 6. A piece's index in the
  // list is its id less one.
  void Furnish() {
    pieces = {Made(1, 40110, 10, 4, 1), Made(2, 40207, 4, 2, 2), Made(3, 40304, 7, 3, 3), Made(4, 40403, 1, 1, 4),
              Made(5, 40510, 3, 1, 5),  Made(6, 40104),          Made(7, 40112, 5, 2),    Made(8, 40102),
              Made(9, 40607),           Made(10, 40605)};
    Receive();
  }
  void Open(std::initializer_list<const char*> way = {}) {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<CommandRoomMainUILogic>();
    for (const char* button : way) {
      ui.Step(0.5);
      ui.Click(button);
    }
    ui.Step(0.5);
  }
};

TEST_F(CommandRoom, ASlotOpensItsPieceAndTheOnesThatFit) {
  Open();
  EXPECT_TRUE(ui.Shown("EquipItem1/Invalid"));
  EXPECT_FALSE(ui.Shown("EquipItem1/RedPoint")) << "the player has no piece for this slot";
  ui.Click("EquipItem1");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("EquipCommandReplaceSubUILogic/EmptyLabel"));
  ui.Pay(PROTO_ITEMPACK::CurrencyType_CommandRoom, 60);
  Furnish();
  ui.Pictures("room", [&] { Open(); });
  ui.Pictures("room-raise", [&] { Open({"EquipItem3"}); });
  ui.Pictures("room-step", [&] { Open({"EquipItem3", "QualityTab"}); });
  ui.Pictures("room-full", [&] { Open({"EquipItem1"}); });
  ui.Pictures("room-fit", [&] { Open({"EquipItem6"}); });
  ui.Pictures("room-kinds", [&] {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<CommandRoomPropViewUILogic>(nullptr, pieces.front());
  });

  Open();
  // There are loose pieces for both slots; the dot also depends on the slot being empty, as slot 6
  // is and slot 1 isn't.
  EXPECT_TRUE(ui.Shown("EquipItem6/RedPoint"));
  EXPECT_FALSE(ui.Shown("EquipItem1/RedPoint")) << "the slot is filled";
  EXPECT_TRUE(ui.Shown("Type1/RedSprite"));
  ui.Click("EquipItem6");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("SuitPropertyShow"));
  // Row 40607 has a higher grade than 40605, so piece 9 stands above piece 10.
  ui.Click("ReplaceItem#1/FitButton");
  const auto fits = ui.Sent<TCM_COMMAND_ROOM_EQUIP>();
  ASSERT_TRUE(fits);
  EXPECT_EQ(fits->inst_id, 9u) << "pieces with more stars come first";
  EXPECT_EQ(fits->slot->slot_index, 6u);
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("SuitPropertyShow"));

  ui.Click("EquipItem3");
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("StepNow"), "Step 3 of 4");
  // Level 7 of 10 leaves three levels, too few for the button that raises five.
  EXPECT_FALSE(ui.Shown("LevelUp5")) << "three levels are left";
  ui.Click("LevelUp1/UpgradeButton");
  EXPECT_FALSE(ui.Sent<TCM_COMMAND_ROOM_Level_Up>()) << "the last choice isn't answered yet: it may replace this piece";
  // The answer brings piece 9 as it stands in the list, still without a slot. Its arrival is what
  // lets the next request through.
  ui.Receive(TSM_COMMAND_ROOM_UPDATE_EQUIP{.equip_list = {pieces[8]}});
  ui.Click("LevelUp1/UpgradeButton");
  ASSERT_TRUE(ui.Sent<TCM_COMMAND_ROOM_Level_Up>());
  // A copy: the piece in the list keeps level 7, so the Receive at the end of this test sends the
  // old level again.
  Piece raised = pieces[2];
  raised.level = 8;
  ui.Receive(TSM_COMMAND_ROOM_UPDATE_EQUIP{.equip_list = {raised}});
  EXPECT_EQ(ui.Text("EquipCommandUpgradSubUILogic/LevelLabel"), "Lv.8");
  ui.Click("QualityTab");
  ui.Step(0.3);
  ui.Click("QualityUp/UpgradeButton");
  EXPECT_TRUE(ui.Sent<TCM_COMMAND_ROOM_Quality_Up>());
  ui.Click("RightSprite");
  ui.Step(0.3);
  EXPECT_EQ(ui.Text("EquipCommandUpgradSubUILogic/TitleLabel"), "Armour chart");
  ui.Click("EquipItem1");
  ui.Step(0.3);
  EXPECT_FALSE(ui.Shown("LeftSprite"));
  ui.Click("ReplaceButton");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("ReplaceItem#3"));
  ui.Click("EquipCommandReplaceSubUILogic/CloseButton");
  ui.Step(0.5);
  ui.Click("TakeOffButton");
  EXPECT_TRUE(ui.Sent<TCM_COMMAND_ROOM_TAKE_OFF>());

  // The server sends all records again while one of them is shown.
  pieces.erase(pieces.begin());
  // Piece 1 has gone from the list, so the open panel has to change from its details to the choice
  // of another piece for slot 1.
  Receive();
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("EquipCommandReplaceSubUILogic")) << "the slot is empty now";
  // The pieces in slots are equipped for eRazi, so the other vehicle must show slot 3 empty.
  ui.Click("Type2");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("SuitPropertyShow"));
  EXPECT_TRUE(ui.Shown("EquipItem3/Invalid"));
}

TEST_F(CommandRoom, WhoeverBreaksPiecesDownForAStepComesBackToIt) {
  Furnish();
  Open({"EquipItem3", "QualityTab"});
  // The storage opens on top of the room, whose tab must survive beneath it. Closing the panel by
  // hand is different: opened again, it starts with the levels.
  UISubsystem::PushUIPlugin<StorageUILogic>(nullptr, 0);
  ui.Step(0.6);
  UISubsystem::PopUIPlugin();
  ui.Step(0.6);
  EXPECT_TRUE(ui.Shown("QualityUp"));
  ui.Click("EquipCommandUpgradSubUILogic/CloseButton");
  ui.Step(0.5);
  ui.Click("EquipItem3");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("LevelUp1")) << "opened again";
}

TEST_F(CommandRoom, ABonusThatIsASkillExplainsItselfWhileItIsHeld) {
  auto& input = engine::Module<engine::Input>();
  engine::Vec2 finger;
  const auto hold = [&] {
    Open();
    ui.Step(1);
    // The lambda runs for the pictures and then once more, so the finger of an earlier run may
    // still be down. It is lifted where it was put before the new touch begins.
    input.FeedTouch(0, engine::TouchPhase::Ended, finger);
    ui.Step(0.1);
    finger = engine::ToScreen(*ui.Find("PropertyItem#6/PropMode1"));
    input.FeedTouch(0, engine::TouchPhase::Began, finger);
    ui.Step(0.5);
  };
  Furnish();
  ui.Pictures("room-skill", hold);
  hold();
  EXPECT_TRUE(ui.Shown("OthertipsFrame/ItemName"));
  EXPECT_FALSE(ui.Text("OthertipsFrame/InfoLabel").empty());
  input.FeedTouch(0, engine::TouchPhase::Ended, finger);
  ui.Step(0.2);
  EXPECT_FALSE(ui.Shown("OthertipsFrame/ItemName"));
}

TEST_F(CommandRoom, ASkillOfAPieceSaysWhatItDoes) {
  Piece piece = Made(1, 40110, 10, 4, 1);
  piece.level = 0;  // without attributes of its own
  // A property with prop_id 0 is a skill here: skillId names it and prop_val is its level, which
  // must not be taken for its effect.
  piece.rand_props = {{.prop_id = 0, .prop_val = 2, .skillId = 11001, .unlock_quality = 1}};
  pieces = {piece};
  Receive();
  Open({"EquipItem1"});
  EXPECT_EQ(ui.Text("PropertyView/AttributeName"), "Engine tuning");
  EXPECT_EQ(ui.Text("PropertyView/AttributeValue"), "+2%") << "rather than its level";
}

TEST_F(CommandRoom, OtherTablesHideSomePropertiesAndHaveSetsWithPassiveSkills) {
  // The set's bonus is skill 8 at level 3, and that skill adds 10 to property 4109 for each level,
  // so the first row of bonuses has to show +30 and not 3.
  const TestTables tables(
      {{&StdPropShow::kClass, "Id MiniName ShowType Conversion\n4104 ID_Prop_501 2 1\n4109 ID_Prop_502 4 1\n"},
       {&StdScience::kClass, "id max_level skill_type propid1 propid1_par1 propid1_par2\n8 5 3 4109 10 10\n"},
       {&StdCommandRoomSuit::kClass,
        "ID StdVehicleTapy Star Model SuitProperty1 type1 parameter12 parameter13\n1 1 5 1 2 2 8 3\n"}},
      TestTables::Others::OfTheGame);
  pieces = {Made(1, 40110, 10, 4, 1)};
  // Without the rolled attributes just the piece's own ones are listed, and these don't depend on
  // chance.
  pieces.front().rand_props.clear();
  Receive();
  Open();
  EXPECT_EQ(ui.Text("PropertyItem#1/PropMode1/ValueLabel"), "+30") << "rather than the skill's level";
  ui.Click("EquipItem1");
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("PropertyView/AttributeName"), "Shell speed") << "damage isn't listed";
}

TEST_F(CommandRoom, PiecesHaveTheirValuesAlsoWithTheTablesOfOlderServers) {
  // Both properties have the same ShowType here, unlike in the test above, and both must still be
  // counted.
  const TestTables tables(
      {{&StdPropShow::kClass, "Id MiniName ShowType Conversion\n4104 ID_Prop_501 16 1\n4109 ID_Prop_502 16 1\n"}},
      TestTables::Others::OfTheGame);
  auto piece = Made(1, 40110, 10, 4, 1);
  piece.rand_props.clear();
  EXPECT_EQ(ValuesOf(piece, false).size(), 2u);
}

TEST_F(CommandRoom, PiecesAreDismantledOnlyAfterAQuestionThatNamesThem) {
  const auto rows = GetMetaDataMap<StdCommandRoom>();
  const auto open = [&](std::initializer_list<const char*> way) {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<StorageUILogic>(nullptr, 0);
    for (const char* button : way) {
      ui.Step(0.5);
      ui.Click(button);
    }
    ui.Step(0.5);
  };
  ui.Pictures("pieces-none", [&] { open({}); });
  // 7 and 72 have no common divisor, so the first 72 pieces are of 72 different rows, and 300
  // pieces have each of these at least four times. Levels run from 1 to 10 and steps from 1 to 4.
  for (std::uint32_t i = 0; i < 300; ++i)
    pieces.push_back(Made(i + 1, std::uint32_t(rows[std::ptrdiff_t(i * 7 % 72)].ID), 1 + i % 10, 1 + i % 4));
  Receive();
  ui.Pictures("pieces", [&] { open({}); });
  ui.Pictures("pieces-picked", [&] { open({"BatchDecomposeButton", "Star3", "PieceItem#2"}); });
  ui.Pictures("pieces-asked", [&] { open({"BatchDecomposeButton", "Star3", "DecomposeButton"}); });
  ui.Pictures("piece", [&] { open({"PieceItem#1"}); });

  open({"BatchDecomposeButton", "DecomposeButton"});
  EXPECT_FALSE(ui.Shown("DialogFrame")) << "no piece is selected";
  ui.Click("Star6");
  const auto red =
      std::ranges::count_if(pieces, [](const Piece& piece) { return CommandRoomRules::RowOf(piece)->StarColour == 1; });
  EXPECT_EQ(ui.Text("SelectedLabel"), Format("Chosen:\u00a0{0}", red));
  // The list starts with the best pieces, so the first one is red. Tapping it takes it out of the
  // choice again, and the mark for all red ones has to go with it.
  ui.Click("PieceItem#1");
  EXPECT_EQ(ui.Text("SelectedLabel"), Format("Chosen:\u00a0{0}", red - 1));
  EXPECT_FALSE(ui.Shown("Star6/Select"));
  ui.Click("CancelDecomposeButton");
  ui.Step(0.3);
  ui.Click("PieceItem#1");
  ui.Step(0.5);
  ASSERT_TRUE(ui.Shown("CommandRoomEquipInfoFrame"));
  ui.Click("CommandRoomEquipInfoFrame/DecomposeButton");
  ui.Step(0.5);
  // Has to be the piece tapped above as the first one, so the manager's list and the screen must
  // have the same order.
  const auto best = CommandRoomManager::Ins().GetCommandRoomAllNotEquipped().front();
  const StdCommandRoom& row = *CommandRoomManager::GetStdCommandRoom(*best);
  EXPECT_EQ(ui.Text("DialogDescTmp"),
            Format("Break down {0} (5 red stars)? You get: {1}.", StringMessageLoc::Loc(row.name),
                   UICommonUtil::GetItemNames(*CommandRoomRules::RemainsOf(*best))));
  EXPECT_FALSE(ui.Sent<TCM_COMMAND_ROOM_EQUIP_BREAK>());
  ui.Click("DialogFrame/OKButton");
  ui.Step(0.5);
  const auto broken = ui.Sent<TCM_COMMAND_ROOM_EQUIP_BREAK>();
  ASSERT_TRUE(broken);
  EXPECT_EQ(broken->inst_id_list, std::vector<std::uint32_t>{best->inst_id});
  EXPECT_FALSE(ui.Shown("CommandRoomEquipInfoFrame"));
  ui.Receive(TSM_COMMAND_ROOM_DEL_EQUIP{.inst_id_list = broken->inst_id_list});
  EXPECT_FALSE(CommandRoomManager::Ins().GetCommandRoomEquip(best->inst_id));
}

TEST_F(CommandRoom, TheShopUsesTicketsBeforeGold) {
  using namespace PROTO_SHOP;
  constexpr std::uint32_t kShop = 2005, kOne = 41, kTen = 42, kRequisition = 705178, kNextFree = 4'000'000'000;
  // The share is the part of the price to pay, in ten-thousandths: 10000 is the full price, and
  // the 9000 of the ten draws make 450 of 500. The number of free draws concerns the single draw.
  const auto receive = [&](std::uint32_t free, std::uint32_t share = 10000) {
    // other servers name neither prices nor tickets
    ui.Receive(
        TSM_SHOP_LOTTERY5{.shop_id = kShop,
                          .lottery_list = {{.shop_id = kShop,
                                            .id = kOne,
                                            .free_count = free,
                                            .recovry_time = kNextFree,
                                            .last_count = 98,
                                            .discount = share,
                                            .max_free_count = 1},
                                           {.shop_id = kShop, .id = kTen, .last_count = 100, .discount = 9000}}});
  };
  const auto open = [&] {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<ShopMainUILogic>(nullptr, std::string("1|2005"));
    ui.Step(0.6);
  };
  GlobalDatas::Datas().SetMilitaryrank(6);
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 600);
  receive(1);
  ui.Pictures("room-draw", open);
  open();
  EXPECT_EQ(ui.Text("LeftAnchor/Caption"), "Free");
  EXPECT_FALSE(ui.Shown("LeftAnchor/Price"));
  EXPECT_EQ(ui.Text("RightAnchor/OldPrice"), "[s]500[/s]");
  EXPECT_EQ(ui.Text("RightAnchor/Price"), "450");
  const auto preview = [&] {
    open();
    ui.Click("PreviewButton");
    ui.Step(0.5);
  };
  ui.Pictures("room-draw-preview", preview);
  preview();
  EXPECT_TRUE(ui.Shown("ProviewItem#1/Prize#18")) << "three modes of six pieces with five red stars";
  ui.Click("ShopPreviewUI/CloseButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("ShopPreviewUI"));
  ui.Click("LeftAnchor/Button");
  const auto draws = ui.Sent<TCM_LOTTERY_REQUEST>();
  ASSERT_TRUE(draws);
  EXPECT_EQ(draws->item_id, kOne);
  ui.Click("RightAnchor/Button");
  // Sent has handed out the first request already, so an empty result means that the second tap
  // sent nothing.
  EXPECT_FALSE(ui.Sent<TCM_LOTTERY_REQUEST>()) << "its result would replace that of the first draw";
  receive(0);
  ui.Receive(TSM_LOTTERY_RESULT{.shop_id = kShop, .lottery_id = kOne});
  EXPECT_EQ(ui.Text("LeftAnchor/Price"), "50");
  ui.Have(kRequisition, 2);
  ui.Pictures("room-draw-ticket", open);
  open();
  EXPECT_EQ(ui.Text("LeftAnchor/Price"), "1") << "the price is a ticket";
  // A share of 0 makes the draw free, and that comes before the tickets the player still has.
  receive(0, 0);
  open();
  EXPECT_EQ(ui.Text("LeftAnchor/Price"), "Free") << "it takes no ticket";
}

// ---- with the server

// Pieces of all grades, equipped at random: the screen names the sets that can be counted by hand, and the server's
// record of the vehicle has what their garage shows (tests/app/strength_test.cpp).
TEST(CommandRoomOnline, ScreenAndServerCountTheSameSets) {
  using namespace localserver;
  LobbyRig rig;
  rig.World().lobby.OnNewRole([](Player& player) { player.SetLevel(6); });
  rig.Login("Ann");
  rig.World().lobby.Do("pieces", [&] {
    Player player = rig.Player();
    (*rig.World().lobby.FindCheat("piece"))(player, {"150"});
  });
  rig.Step(3);
  rig.Picture("room-hall");
  rig.Click("CommanderRoomButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("SuitPropertyShow"); }));
  const CommandRoomManager& store = CommandRoomManager::Ins();
  std::mt19937 random(73);
  std::set<std::size_t> sizes;
  // Counts the lit sets over all rounds, so that the test can't pass with rounds in which neither
  // side has a set.
  int lit = 0;
  for (int i = 0; i < 120; ++i) {
    // One of the three modes is more frequent, so that there are large sets too.
    const std::uint32_t place = 1 + random() % 6;
    auto choice = store.GetCommandRoomEquipbySlot(place);
    // Changes every 30 rounds: 1, 2, 3 and then 1 again; round 45 gives 1 + 1 = 2. Every fifth
    // round ignores it and takes a piece of any mode.
    const int wished = 1 + i / 30 % 3;
    if (i % 5)
      std::erase_if(choice, [&](const auto& piece) { return store.GetStdCommandRoom(*piece)->Model != wished; });
    if (choice.empty()) continue;
    const auto piece = choice[random() % choice.size()];
    TCM_COMMAND_ROOM_EQUIP request{.inst_id = piece->inst_id};
    request.slot.Make() = {.vehicle_type = BATTLEPROP::eRazi, .slot_index = place};
    NetSubsystem::Send(std::move(request));
    // The client's store has to know the new piece before the comparison, or the screen would
    // still count the old ones.
    ASSERT_TRUE(rig.Until([&] {
      return store.GetCommandRoomCurSlotNewEquipped(BATTLEPROP::eRazi, place) &&
             store.GetCommandRoomCurSlotNewEquipped(BATTLEPROP::eRazi, place)->inst_id == piece->inst_id;
    }));
    // By hand, from the server's data: the stars of each mode, the best first; the n-th best one decides for n pieces.
    std::map<int, std::vector<int>> grades;
    // Within the last two digits of a row, three modes follow each other in each grade: 40207
    // gives mode 6 % 3 = 0 and grade (7 - 1) / 3 = 2.
    for (const std::uint32_t kind :
         rig.Player().db.Rows<std::uint32_t>("SELECT kind FROM command_piece WHERE place > 0 AND vehicles = 1"))
      grades[int(kind - 1) % 100 % 3].push_back(int(kind % 100 - 1) / 3);
    std::set<std::pair<int, int>> expected, shown;  // mode and row, counted from 0
    for (auto& [mode, all] : grades) {
      std::ranges::sort(all, std::greater());
      // 2, 4 and 6 pieces of a mode light up to three sets, and the grade of the 2nd, 4th and 6th
      // best decides the row. Grades 3, 3, 2, 1 give row 3 * 3 + 0 = 9 and row 1 * 3 + 1 = 4; the
      // third set needs two more pieces.
      for (int tier = 0; tier < 3; ++tier)
        if (int(all.size()) >= 2 * (tier + 1)) expected.emplace(mode, all[std::size_t(2 * tier + 1)] * 3 + tier);
    }
    // Gives the screen up to a second, in steps of 0.05. The first pass is made in any case,
    // because an empty result would equal an empty expectation without a look at the screen.
    for (int wait = 0; wait < 20 && (!wait || shown != expected); ++wait) {
      rig.Step(0.05);
      shown.clear();
      for (int row = 0; row < 12; ++row)
        for (int mode = 0; mode < 3; ++mode)
          if (rig.Shown(Format("PropertyItem#{0}/PropMode{1}/ActiveStateIcon", row + 1, mode + 1)))
            shown.emplace(mode, row);
    }
    ASSERT_EQ(shown, expected) << i;
    sizes.insert(shown.size());
    lit += int(shown.size());
  }
  EXPECT_GT(lit, 100);
  // A replaced piece must have left its slot, so six are in place however many were sent.
  EXPECT_EQ(rig.Player().db.First<int>("SELECT COUNT(*) FROM command_piece WHERE place > 0"), 6);
  std::printf("%d sets were lit\n", lit);
  rig.Picture("room-online");
}

}  // namespace command_room_test
