#pragma once

#include "protocol/PROTO_TEAM.h"
#include "state/social/people/OtherRoles.h"
#include "ui/Screen.h"

#include <cstdint>
#include <optional>

// A place in a room: on one of its sides, or as a spectator.
struct RoomSeat {
  std::uint32_t group = 0, index = 0;  // a CampGroup, and the place there
  bool open = false;
  std::optional<PROTO_TEAM::stTeamMember> member;
};

class CustomTeamItem : public Cell<RoomSeat> {
public:
  using Cell<RoomSeat>::Cell;
  void LoadUI() override;
  void ReloadDatas(RoomSeat seat) override;

  const RoomSeat& Seat() const { return mTData; }
  TFunctionCallback<const CustomTeamItem&> OnTap;  // not on closed ones

private:
  void UpdatePlayerInfo(const OtherRoleInfo& who);
};

// The places of one group, in their order. Members beyond `places` are shown, too.
std::vector<RoomSeat> RoomSeats(std::uint32_t group, std::uint32_t open, std::uint32_t places);
