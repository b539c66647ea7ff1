#pragma once

#include "core/state/LoginDatas.h"
#include "protocol/PROTO_PAGEANT.h"

#include <optional>

// The contest of all players of a server.
struct PageantManager : LoginDatas<PageantManager> {
  std::optional<PROTO_PAGEANT::TSM_ACTIVITY_PAGEANT> info;  // nothing until the server has told

  bool IsShowPageant() const {
    const std::int64_t now = GlobalDatas::Datas().CurServerTime();
    return info && now >= info->activity_show_begin && now < info->activity_show_end;
  }
};
