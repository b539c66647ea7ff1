/*
 * Shows one gift at a time in a single set of widgets. ReloadDatas copies the gifts and gives
 * their number to the page turner, whose OnPage callback leads to ShowGift for the page in view.
 * Changes in the data manager come in through ReloadGiftData. mOpenAt carries a wanted page from
 * ShowUI or ReloadGiftData to the next reload, which uses it up.
 */
#include "economy/recharge/DailyRechargeUILogic.h"

#include "base/Format.h"
#include "resources/GamePathHelper.h"
#include "state/garage/items/ItemPicture.h"
#include "tables/rows_item.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <utility>

void DailyRechargeUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("Window", mPages);
  mPages->OnPage = {this, &DailyRechargeUILogic::ShowGift};
  need("Available", mItems);
  need("Vehicle", mVehicle);
  need("BuyButton", mBuy);
  need("Wallet", mWallet);
  need("Toggle", mNotToday);
}

void DailyRechargeUILogic::ShowUI(const Param& param) {
  Listen(DailyRechargeGiftDataManager::Ins().changed, &DailyRechargeUILogic::ReloadGiftData);
  const bool returns = IsCovered();  // from a vehicle in a gift
  if (!returns) mOpenAt = DailyRechargeGiftDataManager::Ins().GetFirstShowIndex();
  Screen::ShowUI(param);
  if (!returns) mNotToday->Show("PrefsType_DailyRecharge", param.Int() == 1);
}

void DailyRechargeUILogic::ReloadGiftData(bool others) {
  const DailyRechargeGiftDataManager& gifts = DailyRechargeGiftDataManager::Ins();
  // A purchase that raises the VIP level takes its page away.
  if (others || gifts.Shown().size() != mGifts.size()) mOpenAt = gifts.GetFirstShowIndex();
  ReloadDatas();
}

void DailyRechargeUILogic::ReloadDatas() {
  // A copy, so that the page numbers given to ShowGift fit the list whose size the turner got,
  // even if the manager has received others since.
  mGifts = DailyRechargeGiftDataManager::Ins().Shown();
  UpdateActive("TweenPage", !mGifts.empty());
  // The wish counts once: after opening at page 2, the next reload passes -1 unless a new page has
  // been set.
  mPages->Show(int(mGifts.size()), std::exchange(mOpenAt, -1));
}

void DailyRechargeUILogic::ShowGift(int page) {
  const auto& gift = mGifts[std::size_t(page)];
  const StdGift& row = *GetMetaData<StdGift>(gift.giftid);
  const Items items = ReadPairs(row, "itemid{}", "count{}", PairRule::SkipEmptyIds);
  // The first item stands for the whole gift: its picture serves when the row names no preview,
  // and its id goes to the vehicle view.
  const auto* best = items.empty() ? nullptr : GetMetaData<StdItem>(items[0].id);
  UpdateLabel("TitleLabel", L(row.name));
  UpdateLabel("DetailsInfoLabel", L(row.describe));
  // A rate of 2 is shown as 200, and 0 leaves the label empty.
  UpdateLabel("ProfitLabel", row.rate ? Format(L("ID_DayGiftEarnings"), row.rate * 100) : "");
  UpdateTexture("PreviewTexture", !row.preview.empty() ? GamePathHelper::GetFlashGiftTexturePath(row.preview)
                                  : best               ? PictureOfItem(*best)
                                                       : std::string());
  // The exchange stores the new name and compares the old one, so the particles are built again
  // only when the name differs, not on each reload or page with the same light.
  if (std::exchange(mLightName, row.previewParticle) != row.previewParticle) {
    UpdateActive("Light", mLightName.empty());
    mLight = mLightName.empty() ? nullptr
                                : std::make_unique<UIParticleAnimator>(GamePathHelper::GetUIParticlesPath(mLightName),
                                                                       Find<engine::Node>("PreviewTexture"));
  }
  mItems->RefreshAvailableInfo(items);
  mVehicle->Show(best ? std::uint32_t(best->id) : 0);
  if (gift.isBuy)
    mBuy->ShowDone(L("ID_OP_Bought"));
  else
    mBuy->Show({.tag = gift.chargeid});
}
