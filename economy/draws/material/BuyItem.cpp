/*
 * Shows one draw of materials as a cell that can be filled again with another row. Show looks up
 * the shop's current offer for the row, hides the cell if there is none, and otherwise passes the
 * offer to the button, the odds and the progress meter. The tap handlers read mRow when they run,
 * so they act on the row shown last.
 */
#include "economy/draws/material/BuyItem.h"

#include "base/Format.h"
#include "economy/draws/material/ShopMaterialNewLotteryManager.h"
#include "resources/GamePathHelper.h"
#include "rules/economy/Wishes.h"
#include "tables/rows_item.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

void BuyItem::LoadUI() {
  need("BuyButton", mBuyButton);
  need("OddsButton", mOdds);
  // A tap first goes through the question about vehicles the player already owns, and the draw
  // itself follows as its continuation.
  mBuyButton->OnDraw = {*this, [this] {
                          ShopMaterialNewLotteryManager::AskIfAllOwned(
                              std::uint32_t(mRow->id), {*mBuyButton, [this] { mBuyButton->DrawInShop(); }});
                        }};
  AddWidgetClickCallback(Part<engine::Node>("PictureButton"),
                         {*this, [this](const Ref<engine::Node>&) { OnSelect(mRow); }});
  AddWidgetClickCallback(Part<engine::Node>("WishListButton"),
                         {*this, [this](const Ref<engine::Node>&) { OnWish(mRow); }});
}

void BuyItem::Show(const StdShopLotteryDrop* row) {
  mRow = row;
  const auto* offer =
      row ? ShopLotteries::Ins().GetShopLottery(std::uint32_t(row->shopID), std::uint32_t(row->id)) : nullptr;
  UpdateActive(RootObj, offer != nullptr);
  if (!offer) return;
  mBuyButton->ShowOffer(offer->shop_id, offer->id);
  mOdds->Show(std::to_string(offer->id));
  UpdateLabel("SupplyLabel", ShopMaterialNewLotteryManager::NameOf(*row));
  // The list is sorted by ascending SortKey, so its front is the item with the lowest one. The old
  // picture stays if there is no such item.
  const auto best = ShopMaterialNewLotteryManager::GetStdPreviewDataList(ShopMaterialNewLotteryManager::KeyOf(*row));
  if (const auto* item = best.empty() ? nullptr : GetMetaData<StdItem>(best.front().ID))
    UpdateTexture("Picture", GamePathHelper::GetIconPath(item->item_icon));
  ShowProgress(*offer);
}

// The meter shows when an item is guaranteed: the best prize, or the player's wish. Other servers count luck,
// even beside a wish, and don't say what it brings.
void BuyItem::ShowProgress(const ShopLotteries::Offer& offer) {
  const bool vehicles = mRow->Subtypes == ShopMaterialNewLotteryManager::kVehicles;  // nobody can wish for these
  const StdShopLotteryWish* wish = vehicles ? nullptr : GetMetaData<StdShopLotteryWish>(mRow->wish_id);
  // A drop_circle of 0 means that no luck is counted; the text is then empty, and the share below
  // avoids a division by zero.
  const std::string luck =
      offer.drop_circle ? Format(L("ID_heartbeat_Lucky_value"), Format("{0}/{1}", offer.luck, offer.drop_circle)) : "";
  std::string text = DrawOffer::TextOfGuarantee(offer);
  if (text.empty()) text = luck;
  float share = offer.drop_circle ? float(offer.luck) / float(offer.drop_circle) : 0;
  // A draw with wishes replaces the guarantee's text. Until a chosen wish matches one of the row's
  // drops, the text asks for a choice while the slider still follows luck.
  if (wish) {
    text = L("ID_Wish_NotSelectd");
    if (offer.stDesire)
      for (const WishDrop& drop : WishesOf(*wish))
        if (drop.id == std::int32_t(offer.stDesire->unDropID)) {
          // With an upper_limit of 50 and a current value of 20, 30 draws are left and the slider
          // stands at 0.4. At least one draw is always left, so even a value of 50 gives 0.98, not
          // a full slider.
          const int left = std::max(1, int(wish->upper_limit) - int(offer.stDesire->unCurValue));
          text = DrawOffer::Guaranteed(left, L(drop.name));
          if (!luck.empty()) text += "\n" + luck;
          share = 1 - float(left) / float(std::max(1, int(wish->upper_limit)));
        }
  }
  UpdateLabel("ProgressText", text);
  UpdateValue(Part<engine::Slider>("Slider"), share);
  UpdateActive("LuckGlow", share >= ShopMaterialNewLotteryManager::kLuckGlows);
  UpdateActive("WishListButton", wish != nullptr);
  // Marks a draw where a wish is possible but none has been made.
  UpdateActive("WishListRedPoint", wish && !offer.stDesire);
}
