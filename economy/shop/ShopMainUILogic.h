#pragma once

#include "economy/draws/DrawOdds.h"
#include "economy/shop/ShopTab.h"
#include "state/economy/shop/ShopGoods.h"
#include "state/economy/shop/ShopLotteries.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"

#include <map>
#include <string_view>

// The shop: a frame for its tabs (economy/shop/ShopTab.h). Its parameter is an EShopShowType, or a text with up to
// three numbers, "type|shop|subtype": the EShopShowType, the shop whose tab is opened first, and the subtype of that
// tab.
class ShopMainUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool EnableGameCamera() const override { return false; }
  void OpenPreviewUI(int preview);  // the possible results of a draw, over the draw's panel: a row of StdPreview
  void ShowOdds(std::string draw, std::string_view help = {});  // behind the button above; see ShopTab

private:
  class ShopTabItem;
  void Read(const Param& param);
  void OnClickTab(std::int32_t index);
  void OnClickPlace(std::int32_t place);
  void OnClickStore();
  void OnClickStorage();
  void OnReceiveBuyResult(const std::vector<PROTO_SHOP::TItemInfo>& bought);
  void OnReceiveOffers();
  void OnReceiveShopItemUpdate(std::uint32_t shop);
  void Select(const ShopTab& tab);
  Ref<UIBase> PanelOf(const ShopTab& tab);
  void OnClickCloseButton();
  const ShopTab* Current() const;
  bool IsCanClose() const { return !Current() || !Current()->busy || !Current()->busy(); }

  EShopShowType mEShopShowType = EShopShowType::ShopUI;
  std::int32_t mIndex = 0;  // index of the StdShopRank row of the selected tab; 0 if there is none
  std::vector<ShopTab> mTabs;
  std::map<std::string_view, Ref<UIBase>> mPanels;  // by layout: shops that sell in the same way share one
  Ref<UIBase> mPreview;
  int mPreviewed = 0;  // its row of StdPreview: it opens again when the player returns from a vehicle in it
  CellList<ShopTabItem> mShopTabItems, mPlaceItems;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrencyUI;
  std::shared_ptr<OddsButton> mOdds;
};
