#include "widgets/offers/Paying.h"

#include "economy/shop/GoodsSourceParam.h"
#include "garage/items/ItemManager.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "widgets/UIHelper.h"

bool PaysOrHears(const Items& price) {
  GoodsSourceParam missing;
  for (const ItemCount& one : price) {
    if (ItemManager::HowMany(std::uint32_t(one.id)) >= one.count) continue;
    if (const std::uint32_t money = CurrencyOf(GetMetaData<StdItem>(one.id)))
      return UIHelper::ShowCurrencyNotEnoughToast(money), false;
    missing.Items.push_back(ItemData::CreatItemData(std::uint32_t(one.id), std::uint32_t(one.count)));
  }
  if (!missing.Items.empty()) UISubsystem::ShowGoodsSource(missing);
  return missing.Items.empty();
}
