#pragma once

#include "economy/draws/DrawOdds.h"
#include "widgets/items/BuyConfirmParam.h"
#include "widgets/items/ItemDialogUILogic.h"

// Asks how many of an item the player wants to buy, and shows the price. UIHelper::ShowBuyConfirm opens it and passes
// the answer to its caller.
class BuyConfirmShopMaterialsBuyUILogic : public ItemDialogUILogic {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

protected:
  const BuyConfirmParam& Offer() const { return mBuy; }

private:
  std::shared_ptr<ItemData> DataOf(const Param& param) const override;
  void OnUpdateBuyCountCallback(std::uint32_t count) override;
  void OnClickFunctionButton() override;
  void OnGoods(std::uint32_t) { ReloadDatas(); }  // a shop's stock has changed
  std::string Description() const override;       // includes the effects of the item's content

  BuyConfirmParam mBuy;
  std::shared_ptr<OddsButton> mOdds;
};
