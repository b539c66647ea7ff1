#pragma once

#include "social/guild/screens/GuildScreen.h"
#include "ui/lists/CellList.h"

#include <string>

class LegionDynamicItem;

// What has happened in the guild, day by day; the latest stands at the end.
class LegionDynamicSubUI final : public GuildWindow {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void OnPerson(const std::string&) { mRows.Refresh(); }
  CellList<LegionDynamicItem> mRows;
};
