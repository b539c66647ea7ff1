#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"

// The server is about to send the player's data: after the login, and again after each reconnect.
struct LoginBegins : RunDatas<LoginBegins> {
  VoidFunctionCallback begins;
};

// Base of a store whose messages add to what it has instead of replacing it, or which requests something only once.
// After a reconnect the server sends everything again, to the same store. `BeginLogin` empties what is merged and
// forgets the request, so that nothing stays that the server no longer sends.
//
//   struct BadgeDatas : MergedDatas<BadgeDatas> {
//     std::vector<TBadge> badges;
//     void BeginLogin() { badges.clear(); }
//   };
template <class S> struct MergedDatas : LoginDatas<S> {
  MergedDatas() {
    LoginBegins::Ins().begins += {*this, [this] { static_cast<S*>(this)->BeginLogin(); }};
  }
};
