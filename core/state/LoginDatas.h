#pragma once

#include "base/Callback.h"
#include "core/state/GlobalDatas.h"
#include "core/state/RunDatas.h"

struct LoginEvents : RunDatas<LoginEvents> {
  VoidFunctionCallback begins;  // the server is about to send the player's data: after the login and each reconnect
  VoidFunctionCallback ends;    // logout, for what lives for the whole run
};

// Base of a store that lives for one login: one object, made on first use, gone with the player's state at logout.
//
//   struct ShopDatas : LoginDatas<ShopDatas> { … };
//   ShopDatas::Ins().GetShopCommonItems(7)
//
// After a reconnect the server sends everything again, to the same store. If its messages add to what it has instead of
// replacing it, or if it requests something only once, it has a public function that forgets that:
//
//   void BeginLogin() { badges.clear(); }
template <class S> struct LoginDatas : Tracked {
  LoginDatas() {
    if constexpr (requires(S& store) { store.BeginLogin(); })
      LoginEvents::Ins().begins += {*this, [this] { static_cast<S*>(this)->BeginLogin(); }};
  }
  static S& Ins() { return GlobalDatas::Datas().Of<S>(); }
};
