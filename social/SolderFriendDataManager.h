#pragma once

#include "core/state/LoginDatas.h"
#include "protocol/PROTO_SOLDER.h"

#include <optional>

// Veterans and the newcomers whom they invited.
struct SolderFriendDataManager : LoginDatas<SolderFriendDataManager> {
  std::optional<PROTO_SOLDER::TSM_SOLDER_BASE> base;  // nothing until the server has told

  bool IsHaveSolderInfo() const { return base.has_value(); }
};
