/*
 * Splits the server's messages into board notices and adverts, and filters them by server time
 * whenever they are read, so they appear and expire without a new message. What the player has
 * seen is kept in the preferences as a list of hashes, which Seen writes and News compares with.
 */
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
  // The end is exclusive: with 100 to 200, a notice shows at 100 but no longer at 200.
  return std::int64_t(notice.begin_time) <= now && now < std::int64_t(notice.end_time);
}

std::vector<Notice> OfNow(const std::vector<Notice>& all) {
  std::vector<Notice> current;
  std::ranges::copy_if(all, std::back_inserter(current), IsNow);
  return current;
}

std::string SeenKey() { return GlobalDatas::Datas().Uid + "PrefsType_NoticeSeen"; }

// Notices with a picture may have no text. The host in its address depends on the player's network.
std::string HashOf(const Notice& notice) {
  // Without a slash, rfind gives npos, and adding 1 wraps to 0, so the whole text is taken.
  const std::string picture = notice.background.substr(notice.background.rfind('/') + 1);
  return GameUtil::GetStringMd5Hash(std::string(notice.title) + '\n' + std::string(notice.content) + picture);
}

}  // namespace

void NoticeModuleManager::AddNoticeList(const std::vector<Notice>& notices) {
  noticeList.clear();
  adsList.clear();
  for (const Notice& notice : notices) (notice.show_type == 0 ? noticeList : adsList).push_back(notice);
  // Higher values come first, and equal ones keep the server's order. Adverts aren't sorted.
  std::ranges::stable_sort(noticeList, std::greater(), &Notice::sort);
  changed();
}

std::vector<Notice> NoticeModuleManager::GetNoticeList() const { return OfNow(noticeList); }
std::vector<Notice> NoticeModuleManager::GetAdsList() const { return OfNow(adsList); }

// The pointer leads into the list, so it is good only until the next AddNoticeList. To go on to
// the following advert, pass the index plus one.
const Notice* NoticeModuleManager::GetNextAds(int& index) const {
  index = std::max(index, 0);
  for (int i = index; i < int(adsList.size()); ++i)
    if (IsNow(adsList[std::size_t(i)])) return &adsList[std::size_t(index = i)];
  return nullptr;
}

std::optional<Notice> NoticeModuleManager::News() const {
  const std::string seen = GamePrefs::GetStringValue(SeenKey());
  // On the first call for a player, the present notices are stored as seen. The local copy stays
  // empty, so this call reports nothing.
  if (seen.empty()) Seen();
  const auto notices = GetNoticeList();
  const auto news = std::ranges::find_if(notices, [&seen](const Notice& one) {
    const bool isOnBoard = one.notice_type == NT_Choiceness || one.notice_type == NT_Daily;
    // The commas between the hashes keep a match from running across two of them.
    return isOnBoard && !seen.empty() && seen.find(HashOf(one)) == seen.npos;
  });
  return news == notices.end() ? std::nullopt : std::optional(*news);
}
void NoticeModuleManager::Seen() const {
  std::string all = ",";  // never empty, even without notices
  for (const Notice& notice : GetNoticeList()) all += HashOf(notice) + ",";
  GamePrefs::SetStringValue(SeenKey(), all);
}
