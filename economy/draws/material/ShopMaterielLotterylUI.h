#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "ui/tabs/CommonTabUILogic.h"

#include <memory>
#include <vector>

class BuyItem;
class ShopMaterialNewLotteryUILogic;
class ShopWishListUI;
struct StdShopLotteryDrop;

namespace ShopUI {

// The shop's draws for one type of vehicle: vehicles, weapons and plates side by side, or only one of them if the tab
// has that subtype. A tap opens the details of a draw.
class ShopMaterielLotterylUI : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  std::vector<const StdShopLotteryDrop*> Rows() const;
  void OnClickType(std::shared_ptr<CommonTabData> tab);
  void OnSelect(const StdShopLotteryDrop* row);
  void OnClickWishListCallback(const StdShopLotteryDrop* row);

  int mSubtype = 0;  // the only one that is shown; 0: all
  int mVehicleType = 0;
  const StdShopLotteryDrop* mSelected = nullptr;  // its details open again when the player returns from a vehicle
  CommonTabUILogic mTypes;
  CellList<BuyItem> mBuyItem;
  Ref<ShopMaterialNewLotteryUILogic> mDetails;
  Ref<ShopWishListUI> mWishList;
};

}  // namespace ShopUI
