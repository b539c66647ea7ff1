/*
 * Shows one unfitted piece, with its description, its effects and the currency it leaves when
 * broken. ShowUI takes its own copy of the piece from the param, ReloadDatas draws everything from
 * that copy, and the two buttons act on it. Breaking goes through the shared question in
 * CommandRoomText.
 */
#include "crew/command_room/screens/CommandRoomEquipInfoUILogic.h"

#include "base/Format.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "resources/looks/Currency.h"
#include "tables/rows_commander.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

class CommandRoomPropViewUILogic;

void CommandRoomEquipInfoUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("Head", mHead);
  need("PropertyView", mProperties);
  need("DecomposeButton").click(this, &CommandRoomEquipInfoUILogic::OnClickBreak);
  need("ViewButton").click(this, &CommandRoomEquipInfoUILogic::OnClickViewButton);
  UpdateSprite("MoneySprite", UICommonUtil::GetCurrencySpriteName(PROTO_ITEMPACK::CurrencyType_CommandRoom, false));
}

void CommandRoomEquipInfoUILogic::ShowUI(const Param& param) {
  // A param without a piece leaves the earlier mTEquip in place. It is set before the base ShowUI,
  // so whatever that draws already has the new piece.
  if (const auto piece = param.As<CommandRoomRules::Piece>())
    mTEquip = std::make_shared<const CommandRoomRules::Piece>(*piece);
  Screen::ShowUI(param);
}

void CommandRoomEquipInfoUILogic::ReloadDatas() {
  const StdCommandRoom* row = mTEquip ? CommandRoomManager::GetStdCommandRoom(*mTEquip) : nullptr;
  if (!row) return;
  mHead->Show(mTEquip);
  UpdateLabel("DescLabel", L("ID_PieceDesc_" + std::to_string(row->Trench)));
  mProperties.Show(ValuesOf(*mTEquip), &PieceProperty::Show);
  // Only the first item's count is shown. No result and an empty list both give "+0".
  const Items remains = CommandRoomRules::RemainsOf(*mTEquip).value_or(Items());
  UpdateLabel("MoneyLabel", Format("+{0}", remains.empty() ? 0 : remains.front().count));
}

void CommandRoomEquipInfoUILogic::OnClickBreak() {
  if (mTEquip) CommandRoomText::AskToBreak({mTEquip}, {*this, [this] { UISubsystem::CloseUI(this); }});
}

void CommandRoomEquipInfoUILogic::OnClickViewButton() {
  if (mTEquip) UISubsystem::PushUIPlugin<CommandRoomPropViewUILogic>(nullptr, *mTEquip);
}
