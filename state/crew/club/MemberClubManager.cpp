/*
 * Tracks the player's friendship with the club's members and derives percentages, sort keys and
 * the red dot from it. The constructor builds the records from the member table, and Update then
 * changes progress in place, so a shared pointer from a lookup sees later changes.
 */
#include "state/crew/club/MemberClubManager.h"

#include "tables/rows_crew.h"
#include "tables/store.h"

#include <algorithm>

int MemberClubMemberData::GetFeelingPercent() const {
  const auto full = std::int64_t(mStdMember->KnowValue);
  if (full <= 0 || mFriendProgress >= full) return 100;
  // Rounds up but stops at 99, so the first point already counts and an unfinished friendship
  // never reads 100. Of 300, progress 1 gives 399 / 300 = 1, and 299 gives 100, cut to 99.
  return int(std::min<std::int64_t>(99, (std::int64_t(mFriendProgress) * 100 + full - 1) / full));
}
std::int64_t MemberClubMemberData::StarSort() const { return mStdMember->memberstar + mStdMember->MemberSort; }
std::int64_t MemberClubMemberData::MakingSort() const {
  constexpr std::int64_t kPercent = 1'000'000;
  // A percent weighs a million, so it outranks stars and progress while their sum stays below
  // that.
  return mFriendProgress ? mStdMember->memberstar + mFriendProgress + GetFeelingPercent() * kPercent : StarSort();
}

MemberClubManager::MemberClubManager() {
  for (const StdMember& row : GetMetaDataMap<StdMember>())
    if (IsInClub(&row)) mMemberClubInRoleInfos.push_back(std::make_shared<MemberClubMemberData>(&row));
  std::ranges::sort(mMemberClubInRoleInfos, {}, [](const Member& one) { return one->mStdMember->memberid; });
}

MemberClubManager::Member MemberClubManager::GetSingleMemberClubInRoleInfo(std::uint32_t member) const {
  const auto found = std::ranges::find(mMemberClubInRoleInfos, std::int64_t(member),
                                       [](const Member& one) { return std::int64_t(one->mStdMember->memberid); });
  return found == mMemberClubInRoleInfos.end() ? nullptr : *found;
}

void MemberClubManager::Update(const PROTO_MEMBER_CLUB::TMemberInfo& info) {
  if (const Member member = GetSingleMemberClubInRoleInfo(info.memberId)) member->mFriendProgress = info.progress;
}

bool MemberClubManager::G_IsAllowFreeLottery() const {
  const auto& draw = mMemberClubLotteryData;
  return draw && draw->usedTimes < draw->totalTimes && !draw->lotteryMoney;
}

bool MemberClubManager::G_IsShowMemberClubRedPoint() const {
  return G_IsAllowFreeLottery() ||
         std::ranges::any_of(mMemberClubInRoleInfos, [](const Member& one) { return one->IsFriend(); });
}
