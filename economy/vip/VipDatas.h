#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_VIP.h"

#include <optional>
#include <vector>

// The player's VIP state: a level that rises with whatever is paid, its packages, its shop and a gift a day. What each
// level brings tells rules/economy/VipRewards.h.
struct VipDatas : LoginDatas<VipDatas> {
  std::optional<PROTO_VIP::TSM_VIP_INFO> vipInfo;  // none until the server has told it
  std::vector<PROTO_VIP::TVipItem> vipItem;        // the shop of the player's own level
  bool mDayAwardTaken = false;

  bool mIsInitVipLevle() const { return vipInfo.has_value(); }
  std::uint32_t GetVipLv() const { return vipInfo ? vipInfo->level : 0; }
  std::uint32_t GetVipExp() const { return vipInfo ? vipInfo->exp : 0; }  // from the level on

  const PROTO_VIP::TVipInfo* GetTVipInfo(std::uint32_t level) const;  // its packages; null: not told
  bool DidVipAwardNotGet(std::uint32_t level) const;                  // its free package waits
  bool HaveVipAwardCanGet() const;                                    // anything does
};

struct VipEvents : RunDatas<VipEvents> {
  VoidFunctionCallback onVipUpdate;   // the level, or the way to the next one
  VoidFunctionCallback onVipChanged;  // packages, shop or the day's gift
};
