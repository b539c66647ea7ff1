#pragma once

#include "engine/ui/controls/toggle.h"
#include "state/lobby/notice/NoticeModuleManager.h"
#include "ui/Screen.h"

// Shows the adverts of now, one after the other. The player can put one away for the rest of the day.
class LoginAdUILogic : public Screen {
public:
  static bool IsDue();  // there is one that they haven't put away

  bool IsHidePreUI() const override { return false; }
  bool CanReflesh() const override { return false; }  // would begin with the first one again
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void LoadNext();  // from mIndex on; after the last one the screen closes
  void LoadData(const NoticeModuleManager::Notice& advert);
  void OnClickCloseBut();
  void OnClickImage();
  void OnClickToggle(Ref<engine::UIToggle> toggle);

  Ref<engine::UIToggle> mShowToggle;
  int mIndex = 0;
  NoticeModuleManager::Notice mAdvert;  // the one shown; the server may send others meanwhile
};
