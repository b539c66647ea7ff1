#pragma once

#include "economy/shop/screens/ShopCommonUILogic.h"

// The guild's shop, where its money buys.
class LegionShopSubUI final : public ShopCommonUILogic {
public:
  void ShowUI(const Param&) override {
    constexpr std::uint32_t kGuildShop = 1004;
    ShopCommonUILogic::ShowUI(kGuildShop);
  }
};
