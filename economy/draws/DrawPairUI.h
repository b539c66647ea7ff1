#pragma once

#include "ui/Screen.h"
#include "widgets/offers/DrawOffer.h"

#include <array>
#include <memory>

struct StdShopLotteryDrop;

// A panel of the shop with one draw on the left and several at once on the right: `DrawPairSide`s in the layout.
class DrawPairUI : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

protected:
  DrawPairUI(std::uint32_t shop, const char* several) : mShop(shop), mSeveral(several) {}
  virtual int NumberOf(bool ten) const = 0;  // number of guaranteed items, which the button shows

private:
  struct Side {
    const char* object;
    bool ten;
    const StdShopLotteryDrop* row = nullptr;
    std::shared_ptr<DrawOffer> offer{};
  };
  const std::uint32_t mShop;
  const char* const mSeveral;  // text of the button on the right: games differ in how many draws it buys
  std::array<Side, 2> mSides{Side{"LeftAnchor", false}, Side{"RightAnchor", true}};
};
