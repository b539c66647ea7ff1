#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/people/RecordLogItem.h"

// The medals that the player has given and accepted; the latest is at the end.
class MedalExchangeRecordUI : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void OnPerson(const std::string&) { ReloadDatas(); }
  CellList<RecordLogItem> mListItem;
};
