/*
 * Looks up the states of the VIP tiers in OppoVipList; a tier that isn't listed counts as
 * kNothing, and an empty list has nothing to claim.
 */
#include "state/activities/phone/PhoneMakerDatas.h"

#include "rules/activities/PhoneMakers.h"

#include <algorithm>

using namespace PROTO_ACTIVITY;

std::uint32_t PhoneMakerDatas::GetOppoVipRewardState(std::uint32_t tier) const {
  const auto found = std::ranges::find(OppoVipList, tier, &TVIPList::vipLevel);
  return found == OppoVipList.end() ? std::uint32_t(PhoneMakers::kNothing) : found->status;
}

bool PhoneMakerDatas::CanRewardoppoTask() const {
  return std::ranges::count(OppoVipList, std::uint32_t(PhoneMakers::kClaimable), &TVIPList::status) > 0;
}
