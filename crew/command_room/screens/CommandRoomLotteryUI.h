#pragma once

#include "economy/shop/ShopLotteries.h"
#include "ui/Screen.h"
#include "widgets/growth/CostView.h"

#include <array>

struct StdShopLotteryDrop;

inline constexpr std::uint32_t kCommandRoomLotteryID = 2005;  // the shop of its draws

// The shop's panel on which pieces for the command room are drawn: one, or ten at once.
class CommandRoomLotteryUI : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  struct Offer {
    int lotteryType;  // so many at once
    const char* object;
    int shown;  // the row of StdOther with the number on it
    const StdShopLotteryDrop* row = nullptr;
    std::shared_ptr<CostView> cost{};
  };
  void ShowOffer(const Offer& offer);
  void Draw(const Offer& offer);

  std::array<Offer, 2> mOffers{Offer{1, "LeftAnchor", 99}, Offer{10, "RightAnchor", 100}};
};
