#include "state/crew/science/SkillPageManager.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "tables/ids.h"
#include "tables/rows_science.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using PROTO_SCIENCE::TPAGE;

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

// The default name is the id of a text. Names by players are shown unchanged, also "300", which is the id of another.
std::string SkillPageManager::PageName(std::uint32_t page) const {
  const auto* row = GetMetaData<StdSciencePage>(page);
  const TPAGE* own = GetTpageInfoByPageIndex(page);
  if (own && !(row && own->name == row->Name)) return own->name;
  return row ? Format(L(row->Name), page % 100) : "";
}

void SkillPageManager::UpdateSciencePage(const TPAGE& page) { mSciencePages[page.page_idx] = page; }
