#include "protocol/refusals.h"

#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/tables.h"

#include <algorithm>
#include <string_view>

namespace proto {

const Command& RefusalOf(std::uint32_t area) {
  for (const Area* one : Areas()) {
    // Claims of the activities' tasks have a number of their own, but are refused like the other requests there.
    if (std::ranges::none_of(one->commands, [area](const Command& row) { return row.type == area; })) continue;
    for (const Command& row : one->commands)
      if (row.sender == Sender::Server && row.record && !row.record->fields.empty() &&
          std::string_view(row.name).find("ERR") != std::string_view::npos &&
          row.record->fields[0].kind == Kind::Uint32)
        return row;
  }
  return RefusalOf(PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN);
}

}  // namespace proto
