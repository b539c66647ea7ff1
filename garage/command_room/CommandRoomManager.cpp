/*
 * Answers questions about a piece of command room equipment from its table row, found by std_id.
 * Pieces without a row are tolerated, so callers needn't check first.
 */
#include "garage/command_room/CommandRoomManager.h"

#include "base/Format.h"
#include "protocol/PROTO_COMMAND_ROOM.h"
#include "resources/GamePathHelper.h"
#include "tables/rows_commander.h"
#include "tables/store.h"

const StdCommandRoom* CommandRoomManager::GetStdCommandRoom(const Equip& equip) {
  return GetMetaData<StdCommandRoom>(equip.std_id);
}

bool CommandRoomManager::IsCanUpLevel(const Equip& equip) {
  const StdCommandRoom* row = GetStdCommandRoom(equip);
  // At a maximum of 10, level 9 can still rise and level 10 can't.
  return row && std::int64_t(equip.level) < row->LvMax;
}

std::string CommandRoomManager::GetIcon(const Equip& equip) {
  const StdCommandRoom* row = GetStdCommandRoom(equip);
  return row ? GamePathHelper::GetIconPath(row->Icon) : std::string();
}

std::string CommandRoomManager::GetModeIconSpriteName(const StdCommandRoom* row) {
  // Only the models 1 to 3 have a sprite: 2 gives "tp_zh_2", 0 or 4 an empty name.
  return row && row->Model >= 1 && row->Model <= 3 ? Format("tp_zh_{0}", row->Model) : std::string();
}
