#include "state/crew/science/SkillPageManager.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "tables/ids.h"
#include "tables/rows_science.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using PROTO_SCIENCE::TPAGE;

// Other servers number the first pages 1, 2, 3 and 8.
std::uint32_t SkillPageManager::GetCurSelectScienePageIndexByVehicleType(int vehicleType) const {
  const auto used = mUsed.find(vehicleType);
  const std::uint32_t page = used == mUsed.end() ? 0 : used->second;
  if (page && (IsUnlockSciencePage(page) || !GetTpageInfoByPageIndex(page))) return page;
  for (const TPAGE& own : PagesOf(vehicleType))  // its time is over
    if (IsUnlockSciencePage(own.page_idx)) return own.page_idx;
  return std::uint32_t(SciencePageKey(vehicleType, 1));
}

std::vector<TPAGE> SkillPageManager::PagesOf(int vehicleType) const {
  std::vector<TPAGE> pages;
  for (const auto& [id, page] : mSciencePages)
    if (int(page.vehicle_type) == vehicleType) pages.push_back(page);
  return pages;
}

const TPAGE* SkillPageManager::GetTpageInfoByPageIndex(std::uint32_t page) const {
  const auto found = mSciencePages.find(page);
  return found == mSciencePages.end() ? nullptr : &found->second;
}

bool SkillPageManager::IsUnlockSciencePage(std::uint32_t page) const {
  const TPAGE* own = GetTpageInfoByPageIndex(page);
  return own && (own->expire == 0 || GlobalDatas::Datas().CurServerTime() < std::int64_t(own->expire));
}

// The default name is the id of a text, in which "{0}" is the page's number; without it, the number of an own page
// follows. Names by players are shown unchanged, also "300", which is the id of another text.
std::string SkillPageManager::PageName(std::uint32_t page) const {
  const auto* row = GetMetaData<StdSciencePage>(page);
  const TPAGE* own = GetTpageInfoByPageIndex(page);
  if (!own && !row) return "";
  const std::string name(own ? own->name : row->Name);
  if (!name.starts_with("ID_") && !(row && name == row->Name)) return name;
  const std::uint32_t number = own ? own->page_num : page % 100;
  const std::string text = L(name);
  if (text.find("{0}") != text.npos) return Format(text, number);
  return own ? Format("{0}{1}", text, number) : text;
}

void SkillPageManager::UpdateSciencePage(const TPAGE& page) { mSciencePages[page.page_idx] = page; }
