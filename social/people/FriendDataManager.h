/*
 * Holds the friends' ids with an online flag, one entry per id. SetOnline calls onFriendDataUpdate
 * itself; AddFriend and Clear change the list silently, so a caller can fill it first and tell
 * listeners afterwards.
 */
#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"

#include <algorithm>
#include <string>
#include <vector>

struct FriendData {
  std::string RoleId;
  bool Online = false;
};

// Whom the player knows on this server.
struct FriendDataManager : LoginDatas<FriendDataManager> {
  VoidFunctionCallback onFriendDataUpdate;

  const std::vector<FriendData>& GetFriendList() const { return mFriends; }
  bool Knows(const std::string& roleId) const {
    return std::ranges::find(mFriends, roleId, &FriendData::RoleId) != mFriends.end();
  }
  // A stranger gives false, just like a friend who is online.
  bool IsAway(const std::string& roleId) const {  // as far as the player knows him
    const auto found = std::ranges::find(mFriends, roleId, &FriendData::RoleId);
    return found != mFriends.end() && !found->Online;
  }
  void AddFriend(const std::string& roleId) {
    // A new entry starts offline until SetOnline says otherwise.
    if (!Knows(roleId)) mFriends.push_back({roleId});
  }
  void Clear() { mFriends.clear(); }
  void SetOnline(const std::string& roleId, bool online) {
    const auto found = std::ranges::find(mFriends, roleId, &FriendData::RoleId);
    // News about strangers is dropped without a callback, so AddFriend has to come first.
    if (found == mFriends.end()) return;
    found->Online = online;
    onFriendDataUpdate();
  }

private:
  std::vector<FriendData> mFriends;
};
