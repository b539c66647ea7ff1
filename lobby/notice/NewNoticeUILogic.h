#pragma once

#include "state/lobby/notice/NoticeModuleManager.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

#include <optional>
#include <vector>

// The notice board: two pages of titles, and beside them the chosen notice as text or picture.
class NewNoticeUILogic : public Screen {
public:
  bool CanReflesh() const override { return false; }  // would lead back to the first notice
  void LoadResource() override;
  void ReloadDatas() override;

protected:
  void EverySecond() override;
  virtual bool IsOn(ENoticePageType page, const NoticeModuleManager::Notice& notice) const {
    return notice.notice_type == page;
  }

private:
  class NoticeItem;

  void OnClickChoicenessBut() { ShowPage(NT_Choiceness); }
  void OnClickDailyBut() { ShowPage(NT_Daily); }
  std::vector<NoticeModuleManager::Notice> NoticesOn(ENoticePageType page) const;
  void ShowPage(ENoticePageType page);
  void OnClickNoticeItem(const NoticeModuleManager::Notice& notice);
  void OnClickLinkButton();

  CellList<NoticeItem> mNoticeList;
  ENoticePageType mPage = NT_Choiceness;
  std::vector<NoticeModuleManager::Notice> mNotices;  // on this page
  std::optional<NoticeModuleManager::Notice> mLastChoicedNotice;
};

// The same with all notices in one list.
class NoticeUILogic final : public NewNoticeUILogic {
  bool IsOn(ENoticePageType, const NoticeModuleManager::Notice&) const override { return true; }
};
