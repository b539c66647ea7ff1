#pragma once

#include "economy/draws/DrawOffer.h"
#include "ui/Screen.h"

#include <memory>

struct StdShopLotteryDrop;

// The shop's draws of points for blueprints: one on the left, ten on the right.
class BlueprintLotteryUI : public Screen {
public:
  static constexpr std::uint32_t mBlueprintLotteryID = 2004;  // the shop
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  struct Side {
    const char* object;
    int lotteryType, certain;  // a row of StdOther: what it brings for certain
    const StdShopLotteryDrop* row = nullptr;
    std::shared_ptr<DrawOffer> offer{};
  };
  Side mSides[2] = {{"LeftAnchor", 1, 87}, {"RightAnchor", 10, 88}};
};
