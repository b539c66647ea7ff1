#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_VIP.h"
#include "rules/economy/Prices.h"

#include <optional>
#include <vector>

// The player's VIP state: a level that increases with every payment, its packages, its shop and a daily gift.
// rules/economy/VipRewards.h has the rewards of each level.
struct VipDatas : LoginDatas<VipDatas> {
  std::optional<PROTO_VIP::TSM_VIP_INFO> vipInfo;  // empty until the server has sent it
  std::vector<PROTO_VIP::TVipItem> vipItem;        // the shop of the player's own level
  bool mDayAwardTaken = false;

  bool mIsInitVipLevle() const { return vipInfo.has_value(); }
  std::uint32_t GetVipLv() const { return vipInfo ? vipInfo->level : 0; }
  std::uint32_t GetVipExp() const { return vipInfo ? vipInfo->exp : 0; }  // experience since the current level

  // the packages of the level; null until the server has sent them
  const PROTO_VIP::TVipInfo* GetTVipInfo(std::uint32_t level) const;
  // What a level's two packages contain. Only the server knows: other publishers' tables needn't say it.
  Items FreePackage(std::uint32_t level) const;
  Items SoldPackage(std::uint32_t level) const;
  bool DidVipAwardNotGet(std::uint32_t level) const;  // the level has a free package that isn't claimed yet
  // Whether the level has something to claim: its free package or, if it is the player's own level, today's gift.
  bool Waits(std::uint32_t level) const;
  bool HaveVipAwardCanGet() const;  // any level has
};

struct VipEvents : RunDatas<VipEvents> {
  VoidFunctionCallback onVipUpdate;   // the level or the progress to the next one has changed
  VoidFunctionCallback onVipChanged;  // packages, shop or the day's gift
};
