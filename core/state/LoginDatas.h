#pragma once

#include "core/state/GlobalDatas.h"

// Base of a store that lives for one login: one object, made on first use, gone with the player's state at logout.
//
//   struct ShopDatas : LoginDatas<ShopDatas> { … };
//   ShopDatas::Ins().GetShopCommonItems(7)
template <class S> struct LoginDatas : Tracked {
  static S& Ins() { return GlobalDatas::Datas().Of<S>(); }
};
