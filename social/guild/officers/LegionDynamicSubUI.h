#pragma once

#include "social/guild/screens/GuildScreen.h"
#include "ui/lists/CellList.h"

#include <string>

class LegionDynamicItem;

// The guild's log, day by day; the latest entry is at the end.
class LegionDynamicSubUI final : public GuildWindow {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void OnPerson(const std::string&) { mRows.Refresh(); }
  CellList<LegionDynamicItem> mRows;
};
