/*
 * Builds the list of pages that the store shows and tells which of them deserve the player's
 * attention. OpenStorePages calls the records gathered by the build, drops pages whose `open` says
 * no and sorts the rest; IsStoreRed then asks that list. What a player has seen lives in
 * GamePrefs: Visit stores the start time that IsNew compares with.
 */
#include "base/Format.h"
#include "core/setting/GamePrefs.h"
#include "core/state/GlobalDatas.h"
#include "economy/store/StorePage.h"
#include "state/activities/ActivityDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>

namespace {

constexpr ENewStoreType kOrder[] = {ENewStoreType::BlackGoldShop, ENewStoreType::RiChang,  ENewStoreType::XianShi,
                                    ENewStoreType::RenXuan,       ENewStoreType::DianFeng, ENewStoreType::Vehicle};

// The user id keeps the marks of several accounts apart. The page's name is part of the key too,
// so a renamed page loses its mark.
std::string SeenKey(const StorePage& page) { return Format("{0}_{1}", GlobalDatas::Datas().Uid, page.name); }

}  // namespace

std::vector<const StdShopSort*> StorePage::Tabs() const {
  std::vector<const StdShopSort*> tabs;
  for (const StdShopSort& row : GetMetaDataMap<StdShopSort>())
    if (row.type == std::int32_t(type) && row.labelNumber >= 1 && sells && sells(row.labelNumber)) tabs.push_back(&row);
  // Descending by `sort`, and with equal `sort` the lower ID first, hence the minus: (5, ID 12),
  // (5, ID 10), (7, ID 30) become 30, 10, 12.
  std::ranges::sort(tabs, std::greater(), [](const StdShopSort* row) { return std::pair(row->sort, -row->ID); });
  return tabs;
}

// Without its newest goods, a page has only older ones, which the player has seen.
bool StorePage::IsNew() const { return began && GamePrefs::GetIntValue(SeenKey(*this)) < int(began()); }
void StorePage::Visit() const {
  if (IsNew()) GamePrefs::SetIntValue(SeenKey(*this), int(began()));
}

std::int64_t EventBegan(std::uint32_t id) {
  const auto* event = ActivityDatas::Ins().Find(id);
  return event ? std::int64_t(event->start_time) : 0;
}

std::vector<StorePage> OpenStorePages() {
  std::vector<StorePage> pages;
  for (StorePageRecord* const record : AllStorePages()) {
    const StorePage page = record();
    if (!page.open || page.open()) pages.push_back(page);
  }
  // The key is the index in kOrder: RiChang 1, Vehicle 5. A type missing there gets 6 and lands
  // behind all listed ones.
  std::ranges::sort(pages, {}, [](const StorePage& page) { return std::ranges::find(kOrder, page.type) - kOrder; });
  return pages;
}

bool IsStoreRed() {
  return FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::TradeShop)) &&
         std::ranges::any_of(OpenStorePages(),
                             [](const StorePage& page) { return page.IsNew() || (page.red && page.red()); });
}
