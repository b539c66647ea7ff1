#include "crew/command_room/screens/CommandRoomPropViewUILogic.h"

#include "resources/looks/Quality.h"
#include "rules/crew/CommandRoomRules.h"
#include "tables/rows_commander.h"

void CommandRoomPropViewUILogic::ShowUI(const Param& param) {
  AttributeView::ShowUI(param);
  const auto piece = param.As<CommandRoomRules::Piece>();
  if (const StdCommandRoom* row = piece ? CommandRoomRules::RowOf(*piece) : nullptr)
    ShowKinds(LibraryOf<StdCommandRoomSkill>(row->AttributeLibrary), {});
}

engine::Color CommandRoomPropViewUILogic::InkOf(const AttributeKind& kind) const {
  const auto* row = GetMetaData<StdCommandRoomSkill>(kind.id);
  return UICommonUtil::GetColorByInt(row ? row->Colorlimit : 0);
}
