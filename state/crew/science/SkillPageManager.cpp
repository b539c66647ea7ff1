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

// The default name is the id of a text, in which "{0}" is the page's number; without it, the number follows. Names by
// players are shown unchanged, also "300", which is the id of another text.
std::string SkillPageManager::PageName(std::uint32_t page) const {
  const auto* row = GetMetaData<StdSciencePage>(page);
  const TPAGE* own = GetTpageInfoByPageIndex(page);
  if (!own && !row) return "";
  const std::string name(own ? own->name : row->Name);
  if (!name.starts_with("ID_") && !(row && name == row->Name)) return name;
  const std::uint32_t number = own ? own->page_num : page % 100;
  const std::string text = L(name);
  return text.find("{0}") != text.npos ? Format(text, number) : Format("{0}{1}", text, number);
}

void SkillPageManager::UpdateSciencePage(const TPAGE& page) { mSciencePages[page.page_idx] = page; }
