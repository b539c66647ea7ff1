#pragma once

#include "lobby/notice/NoticeModuleManager.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

// The notice board: two pages of titles, and beside them the chosen notice as text or picture.
class NewNoticeUILogic : public Screen {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  class NoticeItem;
  enum ENoticePageType : std::uint32_t { NT_Choiceness = 1, NT_Daily = 2 };

  void OnClickChoicenessBut() { ShowPage(NT_Choiceness); }
  void OnClickDailyBut() { ShowPage(NT_Daily); }
  void ShowPage(ENoticePageType page);
  void OnClickNoticeItem(const NoticeModuleManager::Notice& notice);
  void OnClickLinkButton();

  CellList<NoticeItem> mNoticeList;
  NoticeModuleManager::Notice mLastChoicedNotice;
};
