/*
 * Ties each kind of team to the record that holds it and the screen that shows it, and picks an
 * entry by match mode or by which record has a team now.
 */
#include "match/team/TeamRooms.h"

#include "match/MatchDatas.h"
#include "match/team/TeamModuleManager.h"
#include "tables/enums.h"
#include "ui/UISubsystem.h"

#include <algorithm>

class MatchTeamUILogic;
class PVEInterminableInviteTeamUILogic;

namespace {
// Indices into kRooms, whose entries must stay in this order.
enum { kCommon, kEndless };
constexpr TeamRoomKind kRooms[] = {
    {[]() -> TeamRecord& { return MatchDatas::Ins().mTeamInfodata; }, [] { UISubsystem::PushUIPlugin<MatchTeamUILogic>(); }},
    {[]() -> TeamRecord& { return TeamModuleManager::Ins().team; },
     [] { UISubsystem::PushUIPlugin<PVEInterminableInviteTeamUILogic>(); }},
};
}  // namespace

std::span<const TeamRoomKind> TeamRooms() { return kRooms; }

const TeamRoomKind& TeamRoomOf(std::int64_t matchMode) {
  return kRooms[EMatchMode(matchMode) == EMatchMode::EMatchModeInfinite ? kEndless : kCommon];
}

const TeamRoomKind* OwnTeamRoom() {
  // The first room whose record converts to true wins.
  const auto own = std::ranges::find_if(kRooms, [](const TeamRoomKind& room) { return bool(room.team()); });
  return own == std::end(kRooms) ? nullptr : own;
}
