/*
 * Finds the piece's table row and shows the skills in that row's attribute library, coloured by
 * each skill's Colorlimit. Without a piece or a row, no kinds are passed on.
 */
#include "crew/command_room/screens/CommandRoomPropViewUILogic.h"

#include "rules/crew/CommandRoomRules.h"
#include "tables/rows_commander.h"

void CommandRoomPropViewUILogic::ShowUI(const Param& param) {
  AttributeView::ShowUI(param);
  const auto piece = param.As<CommandRoomRules::Piece>();
  if (const StdCommandRoom* row = piece ? CommandRoomRules::RowOf(*piece) : nullptr)
    ShowKinds(LibraryOf<StdCommandRoomSkill>(row->AttributeLibrary), {});
}

std::optional<int> CommandRoomPropViewUILogic::ColourOf(const AttributeKind& kind) const {
  const auto* row = GetMetaData<StdCommandRoomSkill>(kind.id);
  // A kind without a skill row gets colour 0, not an empty optional.
  return row ? row->Colorlimit : 0;
}
