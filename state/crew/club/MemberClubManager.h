#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_MEMBER_CLUB.h"
#include "rules/crew/MemberGifts.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

// A member of the club, and the player's friendship with them.
struct MemberClubMemberData {
  const StdMember* mStdMember = nullptr;
  std::uint32_t mFriendProgress = 0;

  int GetFeelingPercent() const;  // 100 only for a friend
  bool IsFriend() const { return GetFeelingPercent() == 100; }
  std::int64_t StarSort() const;    // sort key: higher values first
  std::int64_t MakingSort() const;  // the same, closest friends first
};

// The members' club. Only the server's messages change it (ClubMessages.cpp).
struct MemberClubManager : LoginDatas<MemberClubManager> {
  using Member = std::shared_ptr<MemberClubMemberData>;

  MemberClubManager();
  std::vector<Member> mMemberClubInRoleInfos;  // all of them
  std::uint32_t mMemberGiveGiftNumber = 0;     // gifts that they may still give today
  std::optional<PROTO_MEMBER_CLUB::TSM_LOTTERY_INFO> mMemberClubLotteryData;

  Member GetSingleMemberClubInRoleInfo(std::uint32_t member) const;  // null: they aren't in the club
  void Update(const PROTO_MEMBER_CLUB::TMemberInfo& info);
  bool G_IsAllowFreeLottery() const;
  bool G_IsShowMemberClubRedPoint() const;  // a free gift is available, or a friend can join the crew
};

// For screens that show it.
struct MemberClubEvents : RunDatas<MemberClubEvents> {
  VoidFunctionCallback OnClubChanged;
  Callback<void(const PROTO_MEMBER_CLUB::TSM_MEMBER_RETURN_GIFTS&)> OnReturnGifts;
};
