#include "state/crew/science/SkillPageManager.h"

#include "core/state/GlobalDatas.h"
#include "tables/ids.h"
#include "tables/rows_science.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using PROTO_SCIENCE::TPAGE;

namespace {

// Default names are text ids and get a number; names by players are shown unchanged.
std::string NameOf(const std::string& name, std::uint32_t number) {
  const std::string text = L(name);
  return text == name ? text : text + std::to_string(number);
}

}  // namespace

std::uint32_t SkillPageManager::GetCurSelectScienePageIndexByVehicleType(int vehicleType) const {
  const auto used = mUsed.find(vehicleType);
  const std::uint32_t first = std::uint32_t(SciencePageKey(vehicleType, 1));
  return used != mUsed.end() && IsUnlockSciencePage(used->second) ? used->second : first;
}

const TPAGE* SkillPageManager::GetTpageInfoByPageIndex(std::uint32_t page) const {
  const auto found = mSciencePages.find(page);
  return found == mSciencePages.end() ? nullptr : &found->second;
}

bool SkillPageManager::IsUnlockSciencePage(std::uint32_t page) const {
  const TPAGE* own = GetTpageInfoByPageIndex(page);
  return own && (own->expire == 0 || GlobalDatas::Datas().CurServerTime() < std::int64_t(own->expire));
}

std::string SkillPageManager::PageName(std::uint32_t page) const {
  if (const TPAGE* own = GetTpageInfoByPageIndex(page)) return NameOf(own->name, own->page_num);
  const auto* row = GetMetaData<StdSciencePage>(page);
  return row ? NameOf(row->Name, page % 100) : "";
}

void SkillPageManager::AddScienecePage(std::span<const TPAGE> pages) {
  mSciencePages.clear();
  for (const TPAGE& page : pages) mSciencePages[page.page_idx] = page;
}

void SkillPageManager::UpdateSciencePage(const TPAGE& page) { mSciencePages[page.page_idx] = page; }
