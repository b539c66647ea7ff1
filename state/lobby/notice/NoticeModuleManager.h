#pragma once

#include "base/Callback.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_ACTIVITY.h"

#include <optional>
#include <string>
#include <vector>

// Pages of the notice board. Notices of other types are on neither.
enum ENoticePageType : std::uint32_t { NT_Choiceness = 1, NT_Daily = 2 };

// Messages of the lobby server: notices for the board, and adverts. Both are shown for a limited time.
struct NoticeModuleManager : RunDatas<NoticeModuleManager> {
  using Notice = PROTO_ACTIVITY::TNOTICE;

  void AddNoticeList(const std::vector<Notice>& notices);  // instead of those that there are
  std::vector<Notice> GetNoticeList() const;               // of now, the most important first
  std::vector<Notice> GetAdsList() const;                  // of now

  // The first advert of now from there on, whose place `index` then is. Null: there is none.
  const Notice* GetNextAds(int& index) const;

  // The first notice on the board that this player hasn't seen there. A newcomer is left alone.
  std::optional<Notice> News() const;
  void Seen() const;

  VoidFunctionCallback changed;

private:
  std::vector<Notice> noticeList, adsList;
};
