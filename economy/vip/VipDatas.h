#pragma once

#include "core/state/LoginDatas.h"
#include "protocol/PROTO_VIP.h"

#include <optional>

// The player's VIP state.
struct VipDatas : LoginDatas<VipDatas> {
  std::optional<PROTO_VIP::TSM_VIP_INFO> vipInfo;  // none until the server has told it

  bool mIsInitVipLevle() const { return vipInfo.has_value(); }
  std::uint32_t GetVipLv() const { return vipInfo ? vipInfo->level : 0; }
  std::uint32_t GetVipExp() const { return vipInfo ? vipInfo->exp : 0; }
};
