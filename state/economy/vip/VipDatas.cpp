/*
 * Answers from the server's last VIP record what the packages of a level contain and whether
 * something can be claimed. HaveVipAwardCanGet asks Waits about each level, and Waits combines the
 * free package with the daily gift. Until the record arrives, the packages are empty and nothing
 * waits.
 */
#include "state/economy/vip/VipDatas.h"

#include "rules/economy/VipRewards.h"
#include "state/lobby/GuideDatas.h"

#include <algorithm>

using namespace PROTO_VIP;

const TVipInfo* VipDatas::GetTVipInfo(std::uint32_t level) const {
  if (!vipInfo) return nullptr;
  const auto found = std::ranges::find(vipInfo->list, level, &TVipInfo::level);
  return found == vipInfo->list.end() ? nullptr : &*found;
}

static Items ItemsOf(const std::vector<TItem>& sent) {
  Items items;
  for (const TItem& one : sent) items.push_back({one.ItemID, one.ItemCount});
  return items;
}
Items VipDatas::FreePackage(std::uint32_t level) const {
  const TVipInfo* info = GetTVipInfo(level);
  return info ? ItemsOf(info->FreeList) : Items();
}
Items VipDatas::SoldPackage(std::uint32_t level) const {
  const TVipInfo* info = GetTVipInfo(level);
  return info ? ItemsOf(info->BuyList) : Items();
}

bool VipDatas::DidVipAwardNotGet(std::uint32_t level) const {
  const TVipInfo* info = GetTVipInfo(level);
  // The player's level isn't compared here, so this can also be true for levels not reached yet.
  // Waits excludes those.
  return info && !(info->status & ePackage_Free) && !FreePackage(level).empty();
}

bool VipDatas::Waits(std::uint32_t level) const {
  if (level > GetVipLv()) return false;
  if (DidVipAwardNotGet(level)) return true;
  const StdVip* row = VipRewards::RowOf(level);
  return level == GetVipLv() && !mDayAwardTaken && row && !VipRewards::EachDay(*row).empty();
}

bool VipDatas::HaveVipAwardCanGet() const {
  if (!vipInfo || !GuideDatas::IsFinished()) return false;
  // The own level is asked separately because its daily gift can wait even if the list has no
  // entry for it.
  return Waits(vipInfo->level) ||
         std::ranges::any_of(vipInfo->list, [this](const TVipInfo& one) { return Waits(one.level); });
}
