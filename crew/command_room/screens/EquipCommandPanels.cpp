/*
 * Holds the two panels that the room opens over a place: one raises or takes off the fitted piece,
 * the other lists pieces to fit. The room sets kind and place through SetData, and the panels look
 * the piece up again when they draw or act. Clicks only send requests to the server and change no
 * piece here. The new state comes back with the room's update event, whose reload calls SetData
 * again.
 */
#include "crew/command_room/screens/EquipCommandPanels.h"

#include "base/Format.h"
#include "net/session/NetSubsystem.h"
#include "tables/enums.h"
#include "tables/row_names.h"
#include "tables/rows_commander.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/growth/Risen.h"

class CommandRoomPropViewUILogic;
class ShopMainUILogic;

using namespace PROTO_COMMAND_ROOM;

void CommandRoomPanel::SetData(CommandRoomRules::Kind kind, std::uint32_t place) {
  mKind = kind;
  mPlace = place;
  // A hidden panel only remembers the values.
  if (IsVisible()) ReloadDatas();
}

// ---- EquipCommandUpgradSubUILogic: upgrading a piece

void EquipCommandUpgradSubUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("Upper", head_);
  need("PropertyView", properties_);
  need("LevelUp1", levelUp1Expend_);
  need("LevelUp5", levelUp5Expend_);
  need("QualityUp", qualityUpExpend_);
  for (const auto& cost : {levelUp1Expend_, levelUp5Expend_, qualityUpExpend_}) rising_.Holds(cost->PayButton());
  levelUp5Expend_->SetQuiet();
  levelUp1Expend_->OnPay = {this, &EquipCommandUpgradSubUILogic::OnLevelUp};
  levelUp5Expend_->OnPay = {this, &EquipCommandUpgradSubUILogic::OnLevelsUp};
  qualityUpExpend_->OnPay = {this, &EquipCommandUpgradSubUILogic::OnStepUp};
  // The lambdas here and at ReplaceButton read OnPlace and OnReplace at the click, so the owner
  // may set them after this has run.
  for (const auto& [button, way] : {std::pair("LeftSprite", -1), {"RightSprite", 1}})
    need(button).click({*this, [this, way](const Ref<engine::Node>&) { OnPlace(Neighbour(way)); }});
  for (const auto& [button, steps] : {std::pair("LevelTab", false), {"QualityTab", true}})
    need(button).click({*this, [this, steps](const Ref<engine::Node>&) {
                          SoundReplace::PlayUISound("切换到升阶界面");
                          ShowMode(steps);
                        }});
  need("ReplaceButton").click({*this, [this](const Ref<engine::Node>&) { OnReplace(); }});
  need("TakeOffButton").click(this, &EquipCommandUpgradSubUILogic::OnTakeOff);
  need("ViewButton").click(this, &EquipCommandUpgradSubUILogic::OnClickView);
}

void EquipCommandUpgradSubUILogic::ShowUI(const Param& param) {
  // Each showing starts with levels. The room calls ShowMode(true) afterwards if the player comes
  // back to the steps.
  qualityRises_ = false;
  CommandRoomPanel::ShowUI(param);
}

void EquipCommandUpgradSubUILogic::ReloadDatas() {
  const auto piece = Worn();
  const StdCommandRoom* row = piece ? CommandRoomManager::GetStdCommandRoom(*piece) : nullptr;
  // Without a fitted piece nothing is redrawn. The room then swaps this panel for the list.
  if (!row) return;
  head_->Show(piece);
  UpdateLabel("TitleLabel", L(row->name));
  ShowRisen(Find<engine::Node>("RisenLight"), std::to_string(piece->inst_id), {int(piece->quality), int(piece->level)});
  UpdateLabel("StepNow", Format(L("ID_PieceStepOf"), piece->quality, row->TrenchNumber));
  // An arrow is hidden when its side has no piece. Its click would otherwise pass 0 to OnPlace,
  // which the room takes as no place and closes the panel.
  UpdateActive("LeftSprite", Neighbour(-1) != 0);
  UpdateActive("RightSprite", Neighbour(1) != 0);
  const int left = CommandRoomRules::LevelsLeft(*piece), many = CommandRoomRules::LevelsAtOnce();
  UpdateActive("LevelUp1", left > 0);
  UpdateActive("LevelUp5", left >= many);
  levelUp1Expend_->Show(CommandRoomRules::PriceOfLevels(*piece, 1), L("ID_Levelup"));
  // The price of several levels is asked for only when that many are left. With 3 left and 5 at
  // once, only the button for a single level is seen.
  if (left >= many)
    levelUp5Expend_->Show(CommandRoomRules::PriceOfLevels(*piece, many), Format(L("ID_Up_X_Level"), many));
  UpdateActive("QualityUp", CommandRoomRules::HasNextStep(*piece));
  qualityUpExpend_->Show(CommandRoomRules::PriceOfStep(*piece), L("ID_PieceStep"));
  // Keeps the tab the player is on, so a finished step doesn't throw him back to levels.
  ShowMode(qualityRises_);
}

void EquipCommandUpgradSubUILogic::ShowMode(bool steps) {
  const auto piece = Worn();
  if (!piece) return;
  qualityRises_ = steps;
  // The tab of the current mode is disabled, and the other one can be pressed.
  UpdateEnabled(Find<engine::Button>("LevelTab"), steps);
  UpdateEnabled(Find<engine::Button>("QualityTab"), !steps);
  UpdateActive("LevelGroup", !steps);
  UpdateActive("QualityGroup", steps);
  // Each mode has its own end: a piece can be out of levels and still have a step to take.
  UpdateActive("FullLabel", steps ? !CommandRoomRules::HasNextStep(*piece) : !CommandRoomRules::LevelsLeft(*piece));
  // Gains are asked for only with levels, as they tell what the next level adds.
  properties_.Show(ValuesOf(*piece, !steps), &PieceProperty::Show);
}

// Walks past empty places and doesn't wrap round. From place 2 with pieces in 2 and 5, way 1
// passes 3 and 4 and returns 5, while way -1 finds nothing and returns 0. The index is signed so
// that a step below 1 ends the loop.
std::uint32_t EquipCommandUpgradSubUILogic::Neighbour(int way) const {
  for (int place = int(mPlace) + way; place >= 1 && place <= int(CommandRoomRules::kPlaces); place += way)
    if (CommandRoomManager::Ins().GetCommandRoomCurSlotNewEquipped(mKind, std::uint32_t(place)))
      return std::uint32_t(place);
  return 0;
}

void EquipCommandUpgradSubUILogic::OnLevelUp() {
  SoundReplace::PlayUISound("点击升级");
  if (const auto piece = Worn())
    rising_.Send(TCM_COMMAND_ROOM_Level_Up{.inst_id = piece->inst_id, .mode = LEVEL_UP_NORMAL});
}
void EquipCommandUpgradSubUILogic::OnLevelsUp() {
  SoundReplace::PlayUISound("点击升级");
  // The request carries no number of levels, only the mode.
  if (const auto piece = Worn())
    rising_.Send(TCM_COMMAND_ROOM_Level_Up{.inst_id = piece->inst_id, .mode = LEVEL_UP_SPECIAL});
}
void EquipCommandUpgradSubUILogic::OnStepUp() {
  SoundReplace::PlayUISound("点击进阶");
  if (const auto piece = Worn()) rising_.Send(TCM_COMMAND_ROOM_Quality_Up{.inst_id = piece->inst_id});
}
void EquipCommandUpgradSubUILogic::OnTakeOff() {
  // The panel stays open until the server's update. Then the place is empty and the room shows the
  // list.
  if (const auto piece = Worn()) NetSubsystem::Send(TCM_COMMAND_ROOM_TAKE_OFF{.inst_id = piece->inst_id});
}
void EquipCommandUpgradSubUILogic::OnClickView() {
  if (const auto piece = Worn()) UISubsystem::PushUIPlugin<CommandRoomPropViewUILogic>(nullptr, *piece);
}

// ---- EquipCommandReplaceSubUILogic: choosing a piece

void EquipCommandReplaceItem::LoadUI() {
  CommandRoomPiece::LoadUI();
  need("PropertyGrid", properties_);
  // Sends the id the cell holds at the click, which ReloadData replaces with each new piece.
  need("FitButton").click({*this, [this](const Ref<engine::Node>&) { OnFit(piece_); }});
}

// Needs a piece: unlike Show, it has no empty state.
void EquipCommandReplaceItem::ReloadData(const Equip& equip) {
  piece_ = equip->inst_id;
  Show(equip);
  properties_.Show(ValuesOf(*equip), &PieceProperty::Show);
}

void EquipCommandReplaceSubUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("ReplaceView", replaceItems_);
  // Each new cell is wired once, and later data only changes its id.
  replaceItems_.OnNew(
      [this](EquipCommandReplaceItem& cell) { cell.OnFit = {this, &EquipCommandReplaceSubUILogic::OnClickReplace}; });
  need("DrawButton").click({*this, [](const Ref<engine::Node>&) {
                              UISubsystem::PushUIPlugin<ShopMainUILogic>(
                                  nullptr, Format("{0}|{1}", int(EShopShowType::ShopUI), DrawShopId::CommandRoom));
                            }});
}

void EquipCommandReplaceSubUILogic::ReloadDatas() {
  static constexpr const char* kTitles[] = {"ID_CommandRoom_FireControl_Desc", "ID_CommandRoom_KineticEnergy_Desc",
                                            "ID_CommandRoom_Tactices_Desc"};
  // Place 0 must stop here: mPlace is unsigned, so 0 - 1 would wrap and read far outside kTitles.
  if (!mPlace) return;
  // Two places share a title: 1 and 2 give index 0, 3 and 4 give 1, 5 and 6 give 2.
  UpdateLabel("TitleLabel", L(kTitles[(mPlace - 1) / 2]));
  auto pieces = CommandRoomManager::Ins().GetCommandRoomEquipbySlot(mPlace);
  // Asked before the list is moved away in the next step.
  for (const char* part : {"EmptyLabel", "DrawButton"}) UpdateActive(part, pieces.empty());
  replaceItems_.Show(std::move(pieces), &EquipCommandReplaceItem::ReloadData);
}

void EquipCommandReplaceSubUILogic::OnClickReplace(std::uint32_t piece) {
  TCM_COMMAND_ROOM_EQUIP request{.inst_id = piece};
  request.slot.Make() = {.vehicle_type = mKind, .slot_index = mPlace};
  NetSubsystem::Send(std::move(request));
  // Goes one step back without waiting for the answer. A filled place returns to its upgrade
  // panel, with the old piece until the update arrives, and an empty one returns to the sets.
  OnCloseUI({});
}
