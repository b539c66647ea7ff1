#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_FRIEND.h"
#include "protocol/PROTO_ROLEABSTRACT.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

enum class FriendTab : std::int32_t { Friend, AddFriend, FriendApply, BlackList, Over };

// Friends, friend requests, and blocked players. It stores only roles: OtherRoles has their data. Each record of the
// server is applied as it arrives. The lists of friends, requests and blocked players add to what is known since the
// login; a list of gifts replaces the old one.
class FriendDataManager : public LoginDatas<FriendDataManager> {
public:
  using Roles = std::vector<std::string>;
  static constexpr std::size_t RecommendFriendNum = 5;

  VoidFunctionCallback changed;  // any of this, or what a friend does

  // Players in a battle first, then those who are online, then the others by the time of their last visit. Equal ones
  // stay in the server's order.
  Roles GetFriendList() const;
  Roles GetFriendApplyList() const;
  Roles GetBlackList() const;
  Roles GetRecommendFriendList() const;                      // the server's suggestions, five at most
  const Roles& GetFindFriendList() const { return mFound; }  // by their last search

  bool IsFriend(std::string_view role) const;
  bool IsBlocked(std::string_view role) const;
  bool IsAway(const std::string& role) const;  // a friend, or a member of the player's team, who is offline
  const PROTO_FRIEND::TFriendInfo* GetFriendData(std::string_view role) const;  // how they fight; null: no friend
  std::uint32_t MaxFriendCount = 0;

  // ---- fuel that friends give each other
  enum Gift : std::uint32_t { Waits = 0, Taken = 1, None = 2 };
  bool CheckFriendSendState(std::string_view role) const;  // the friend has received today's gift
  Gift CheckFriendReceState(std::string_view role) const;  // None also when no more can be taken today
  std::size_t GetCurrentReceiveCount() const;
  std::size_t GetMaxReceiveCount() const { return mMaxReceCount; }
  bool IsReceMaxcount() const { return GetCurrentReceiveCount() >= mMaxReceCount; }

  bool AnyGiftWaits() const;
  bool AnythingWaits() const { return !mAsking.empty() || AnyGiftWaits(); }  // gifts or requests for the player

  // ---- the list of players who can be added
  bool isSendAdd = false;                              // a friend request hasn't been answered yet
  void CheckRecommendData() const;                     // asks for more, until there are five
  void RemoveProposed(std::string_view role);          // the player has added or blocked them: asks for another one
  void ClearProposed();                                // when the screen is closed
  bool HasProposals() const { return mHasProposals; }  // the server has suggested players since then, or nobody

  // ---- messages of the server
  void BeginLogin();
  void Apply(const PROTO_FRIEND::TSM_FRIEND_LIST& message);
  void Apply(const PROTO_FRIEND::TSM_FRIEND_ADD& message);
  void Apply(const PROTO_FRIEND::TSM_FRIEND_DEL& message);
  void Apply(const PROTO_FRIEND::TSM_FRIEND_MAX_COUNT& message);
  void Apply(const PROTO_FRIEND::TSM_FRIEND_FIGHTINFO_UPDATE& message);
  void Apply(const PROTO_FRIEND::TSM_FRIEND_APPLY_LIST& message);
  void Apply(const PROTO_FRIEND::TSM_FRIEND_APPLY& message);
  void Apply(const PROTO_FRIEND::TSM_FRIEND_APPLY_DEL& message);
  void Apply(const PROTO_FRIEND::TSM_FRIEND_BLACK_LIST& message);
  void Apply(const PROTO_FRIEND::TSM_FRIEND_BLACK_ADD& message);
  void Apply(const PROTO_FRIEND::TSM_FRIEND_BLACK_DEL& message);
  void Apply(const PROTO_FRIEND::TSM_FRIEND_RECOMMEND& message);
  void Apply(const PROTO_FRIEND::TSM_FRIEND_SENDGIVE_LIST& message);
  void Apply(const PROTO_FRIEND::TSM_FRIEND_RECEGIVE_LIST& message);
  void Apply(const PROTO_FRIEND::TSM_FRIEND_SEND_GIVE& message);
  void Apply(const PROTO_FRIEND::TSM_FRIEND_RECE_GIVE& message);
  void Apply(const PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_NAME& message);

private:
  std::vector<PROTO_FRIEND::TFriendInfo> mFriends;
  Roles mAsking, mBlocked, mProposed, mFound, mGiven;
  std::vector<PROTO_FRIEND::stSendRole> mReceived;
  std::size_t mMaxReceCount = 0;
  bool mHasProposals = false;
};
