/*
 * Scans the areas' tables in order; the first row that matches sender, type and command wins.
 */
#include "protocol/tables.h"

namespace proto {

const Command* FindCommand(Sender sender, CommandId id) {
  for (const Area* area : Areas())
    for (const Command& row : area->commands)
      if (row.sender == sender && row.type == id.type && row.command == id.command) return &row;
  return nullptr;
}

}  // namespace proto
