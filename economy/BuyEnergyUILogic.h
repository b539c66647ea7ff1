#pragma once

#include "ui/Screen.h"
#include "widgets/offers/PriceButton.h"

#include <cstdint>
#include <memory>

// The player's fuel, when it regenerates, and the offer to buy more.
class BuyEnergyUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

protected:
  void OnUpdate(float) override;

private:
  void OnClickBuy();
  void OnFuelUpdate();

  std::shared_ptr<PriceButton> mBuy;
  std::int64_t mShownSecond = -1;
  std::uint32_t mBought = 0;  // today
};
