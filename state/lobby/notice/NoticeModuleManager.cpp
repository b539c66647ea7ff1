#include "state/lobby/notice/NoticeModuleManager.h"

#include "base/Archive.h"
#include "core/setting/GamePrefs.h"
#include "core/state/GlobalDatas.h"

#include <algorithm>
#include <functional>
#include <iterator>

namespace {

using Notice = NoticeModuleManager::Notice;

bool IsNow(const Notice& notice) {
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  return std::int64_t(notice.begin_time) <= now && now < std::int64_t(notice.end_time);
}

std::vector<Notice> OfNow(const std::vector<Notice>& all) {
  std::vector<Notice> current;
  std::ranges::copy_if(all, std::back_inserter(current), IsNow);
  return current;
}

std::string SeenKey() { return GlobalDatas::Datas().Uid + "PrefsType_NoticeSeen"; }

std::string HashOf(const std::vector<Notice>& notices) {
  std::string all;
  for (const Notice& notice : notices) all += std::string(notice.title) + '\n' + std::string(notice.content) + '\n';
  return GameUtil::GetStringMd5Hash(all);
}

}  // namespace

void NoticeModuleManager::AddNoticeList(const std::vector<Notice>& notices) {
  noticeList.clear();
  adsList.clear();
  for (const Notice& notice : notices) (notice.show_type == 0 ? noticeList : adsList).push_back(notice);
  std::ranges::stable_sort(noticeList, std::greater(), &Notice::sort);
  changed();
}

std::vector<Notice> NoticeModuleManager::GetNoticeList() const { return OfNow(noticeList); }
std::vector<Notice> NoticeModuleManager::GetAdsList() const { return OfNow(adsList); }

const Notice* NoticeModuleManager::GetNextAds(int& index) const {
  index = std::max(index, 0);
  for (int i = index; i < int(adsList.size()); ++i)
    if (IsNow(adsList[std::size_t(i)])) return &adsList[std::size_t(index = i)];
  return nullptr;
}

bool NoticeModuleManager::IsNews() const {
  const auto notices = GetNoticeList();
  const std::string seen = GamePrefs::GetStringValue(SeenKey());
  if (seen.empty()) Seen();
  return !notices.empty() && !seen.empty() && seen != HashOf(notices);
}
void NoticeModuleManager::Seen() const { GamePrefs::SetStringValue(SeenKey(), HashOf(GetNoticeList())); }
